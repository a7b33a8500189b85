// The half of the rich text that draws and takes clicks.
#include "src/ui/text/effects/glyph_motion.h"
#include "src/ui/text/rich/ui_rich_text.h"

using namespace tessel;

// The quads of the base call are thrown away and copied anew from the layout, where they can be
// moved or shrunk. The links come last because their boxes need the place where the count stopped.
void UIRichText::OnPopulate(VertexList& toFill)
{
    UILocalizationText::OnPopulate(toFill);
    toFill.Clear();
    const TextLayout& layout = GetLayout();
    DealHerfInfo(layout, OnPopulateVertsPosition(layout, toFill));
}

size_t UIRichText::OnPopulateVertsPosition(const TextLayout& layout, VertexList& toFill)
{
    const std::vector<Glyph>& glyphs = layout.GetGlyphs(); // none without a font
    std::array<std::optional<Vec2>, MAX_IMAGE_COUNT> pictures;
    auto span = m_AnimationInfos.begin();
    size_t i = 0;
    // shown starts at 0 and grows, so a negative count is never met and all glyphs pass.
    for (int32_t shown = 0; i < glyphs.size() && shown != m_ShowCharCount; ++i) {
        const Glyph& glyph = glyphs[i];
        // What has neither width nor quad, such as the units of a tag, does not count, apart from
        // line breaks.
        shown += glyph.m_Width != 0 || glyph.m_Quad >= 0 || m_Text[i] == '\n' || m_Text[i] == '\r';
        if (glyph.m_Quad < 0 || glyph.m_Line < 0)
            continue;
        Quad quad = layout.GetVertices().GetQuad(glyph.m_Quad);
        // The spans stand in text order and do not overlap, so one iterator can move along with i.
        while (span != m_AnimationInfos.end() && span->m_EndIndex <= i)
            ++span;
        // Comes before the corner is read below, so that a picture within a span moves with it.
        if (span != m_AnimationInfos.end() && span->m_StartIndex <= i)
            ApplyAnimation(quad, span->m_AnimationType);
        for (size_t slot = 0; slot < m_Placeholders.size(); ++slot)
            if (m_Placeholders[slot].m_Begin == i && m_Placeholders[slot].m_End > i) {
                // The corner is kept for the picture before the quad collapses to one point. It
                // still counts as a quad but covers nothing.
                pictures[slot] = Vec2(quad[3].m_Position);
                quad[3].m_Position = quad[0].m_Position;
                quad[0] = quad[1] = quad[2] = quad[3];
            }
        toFill.AddQuad(quad);
    }
    // A slot whose placeholder was not reached has no position, and Place hides it.
    for (size_t slot = 0; slot < m_Placeholders.size(); ++slot)
        m_Pictures.Place(slot, pictures[slot]);
    return i;
}

void UIRichText::ApplyAnimation(Quad& quadVertex, TextAnimationType animationType)
{
    if (animationType == TextAnimationType::Shake)
        GlyphMotion::Shake(quadVertex, 2);
    else if (animationType == TextAnimationType::Wave)
        GlyphMotion::Wave(quadVertex);
}

void UIRichText::DealHerfInfo(const TextLayout& layout, size_t shownEnd)
{
    // A link behind the count gets an end that is not past its begin, and so no boxes.
    for (HrefInfo& link : m_HrefInfos)
        link.m_Boxes = layout.BoxesOf(link.m_Begin, std::min(link.m_End, shownEnd));
}

void UIRichText::OnPointerClick(const PointerData& eventData)
{
    if (!eventData)
        return;
    // The boxes belong to the last mesh, so a changed text has to be built before they are
    // searched.
    RebuildIfDirty();
    const auto point = LocalPointOf(*eventData, *GetTransform());
    const auto hit = std::ranges::find_if(m_HrefInfos, [&](const HrefInfo& link) {
        return point && std::ranges::any_of(link.m_Boxes, [&](const Rect& box) { return box.Contains(*point); });
    });
    if (hit != m_HrefInfos.end() && onHrefClick)
        onHrefClick(std::string(hit->m_Name)); // the receiver may set another text
}
