/*
 * Moves the letters of a line that is too wide by an offset that grows each frame and starts again
 * after a full round. RefreshText decides whether the line rolls and sets alignment and wrapping
 * to suit; OnFrame advances the offset and marks the vertices, and ModifyMesh then shifts the
 * quads.
 */
#include "src/ui/text/effects/rolling_text.h"

#include "engine/scene/time.h"
#include "src/ui/text/ui_localization_text.h"

namespace {
constexpr int kMiddleLeft = 3;
} // namespace

void RollingText::OnCreate()
{
    // A second call must not read the settings again, since RefreshText may have changed them for
    // rolling by then.
    if (text || !(text = TextBeside(*this)))
        return;
    oldAlignment = text->GetAlignment();
    oldHorWrap = text->GetWrap();
}

void RollingText::OnCloned(tessel::Component& copy, tessel::CopyMap&) const
{
    // A clone made while the line rolls would otherwise take the rolling settings for its own.
    if (auto* label = text ? copy.GetOwner()->Get<tessel::Text>() : nullptr) {
        label->SetAlignment(oldAlignment);
        label->SetWrap(oldHorWrap);
    }
}

void RollingText::RefreshText(std::optional<std::u16string> content)
{
    if (content)
        OnCreate(); // scripts fill views before they show them
    if (text && content)
        UILocalizationText::SetTextOf(*text, std::move(*content));
    if (!text)
        return;
    rolling = text->GetPreferredWidth() > text->GetLocalRect().width;
    offset = 0;
    text->SetAlignment(rolling ? kMiddleLeft : oldAlignment);
    text->SetWrap(!rolling && oldHorWrap);
    text->SetVerticesDirty();
}

void RollingText::OnRectChanged()
{
    if (text)
        RefreshText(text->GetSourceText());
}

void RollingText::OnFrame()
{
    if (!rolling || !text)
        return;
    offset += tessel::Time::Delta() * float(Speed);
    // A negative Speed takes the offset below 0, where it is held.
    if (offset < 0 || offset > text->GetPreferredWidth() + float(Space))
        offset = 0;
    text->SetVerticesDirty();
}

void RollingText::ModifyMesh(tessel::VertexList& vh)
{
    if (!rolling || !text)
        return;
    const float left = text->GetLocalRect().x, round = text->GetPreferredWidth() + float(Space);
    for (int quad = 0; quad < vh.QuadCount(); ++quad) {
        // Vertex 1 is at the letter's right edge. With a left border of -100, a round of 250 and
        // an offset of 15, a letter from -100 to -90 has left, and its left edge goes to 135.
        const bool hasLeft = left > vh.Get(4 * quad + 1).m_Position.x - offset;
        vh.MoveQuad(quad, {hasLeft ? round - offset : -offset, 0});
    }
}

void DescribeRollingText()
{
    // It moves letters only: a text with pictures or links takes a RevolvingText, which moves a copy of the whole.
    tessel::Describe<RollingText, AMeshEffect>("RollingText")
        .Data("Speed", &RollingText::Speed)
        .Data("Space", &RollingText::Space)
        .Method("RefreshText", &RollingText::RefreshText, tessel::Defaults(nullptr));
}
