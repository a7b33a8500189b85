/*
 * Fits texts and rectangles to each other at different stages. SpacingText moves the quads of a
 * finished mesh, UINoBreakSpace rewrites the source text when its vertices are marked, and
 * UITextWidthLimit resizes the rectangle on enabling. The functions of ExtendText change nothing:
 * they add up font advances and answer from the sum.
 */
#include "src/ui/text/effects/text_fitting.h"

#include "src/ui/text/ui_localization_text.h"

using namespace tessel;

void SpacingText::OnEnable()
{
    if (Text* text = TextBeside(*this)) {
        text->SetWrap(false);
        text->SetTruncate(true);
    }
    AMeshEffect::OnEnable();
}

void SpacingText::ModifyMesh(VertexList& vh)
{
    const int count = vh.QuadCount();
    if (!IsRunning() || count == 0)
        return;
    const Rect rect = RectOf(GetTransform()->Place());
    const float left = vh.Get(0).m_Position.x, right = vh.GetQuad(count - 1)[2].m_Position.x;
    // The width left over is shared among the count - 1 gaps. Four quads that span 70 in a
    // rectangle 100 wide get a gap of 10, so they move by 0, 10, 20 and 30 on top of the shift to
    // the left edge. A wider span makes the gap negative.
    const float gap = count > 1 ? (rect.width - (right - left)) / float(count - 1) : 0;
    for (int quad = 0; quad < count; ++quad)
        vh.MoveQuad(quad, {rect.x - left + gap * float(quad), 0});
}

void UINoBreakSpace::OnCreate()
{
    tex = TextBeside(*this);
    if (!tex)
        return;
    tex->m_OnVerticesDirty.Add({this, &UINoBreakSpace::ReplaceSpaces});
    if (tex->IsRunning()) // it was marked already; one that is still to be created needs its key as it is
        ReplaceSpaces();
}

void UINoBreakSpace::ReplaceSpaces()
{
    // Should SetText mark the text again, the second call finds no blank and ends here.
    if (!tex || tex->GetSourceText().find(' ') == std::u16string::npos)
        return;
    std::u16string text = tex->GetSourceText();
    std::ranges::replace(text, u' ', no_break_space);
    tex->SetText(std::move(text));
}

void UITextWidthLimit::OnEnable()
{
    Log::Warning("UITextWidthLimit");
    const Text* _txt = TextBeside(*this);
    if (UiTransform* rect = _txt ? _txt->GetRect() : nullptr)
        rect->SetSizeDelta({std::min(_txt->GetPreferredWidth(), maxWidth), rect->GetSizeDelta().y});
}

int64_t ExtendText::GetTextLeng(const UILocalizationText& text)
{
    int64_t sum = 0;
    for (char16_t unit : text.GetText())
        sum += Font::Advance(unit, text.GetFontSize());
    return sum;
}

bool ExtendText::StringEllipsis(UILocalizationText* text, int32_t maxWidth)
{
    if (!text)
        throw std::invalid_argument("ExtendText.StringEllipsis: there is no text");
    return GetTextLeng(*text) > maxWidth;
}

std::u16string ExtendText::StripLength(const UILocalizationText& text, int32_t width)
{
    const std::u16string& units = text.GetText();
    int64_t sum = 0;
    // The sum lives across the calls, as find_if visits the units in order. Advances of 10 and a
    // width of 25 give 10, 20, 30, so two units stay.
    const auto over = std::ranges::find_if(
        units, [&](char16_t unit) { return (sum += Font::Advance(unit, text.GetFontSize())) > width; });
    return {units.begin(), over};
}

void DescribeTextFitting()
{
    Describe<SpacingText, AMeshEffect>("SpacingText");
    Describe<UINoBreakSpace, Component>("UINoBreakSpace");
    Describe<UITextWidthLimit, Component>("UITextWidthLimit").Data("maxWidth", &UITextWidthLimit::maxWidth);
    Describe<ExtendText>("ExtendText").Static("StringEllipsis", &ExtendText::StringEllipsis);
}
