#include "src/ui/text/effects/ui_no_break_space.h"

#include "src/ui/text/effects/a_mesh_effect.h"
#include "src/ui/text/rich/ui_rich_text.h"

using namespace tessel;

namespace {

std::u16string WithoutBreaks(const Text& label) // tags keep their blanks
{
    std::u16string text = label.GetSourceText();
    std::vector<MarkedText::Unit> units = MarkedText::Read(text, {}, label.GetMarkup()).m_Units;
    if (dynamic_cast<const UIRichText*>(&label))
        for (const std::u16string_view tag : RichTextMarkup::FindOwnTags(text))
            std::fill_n(units.begin() + (tag.data() - text.data()), tag.size(), MarkedText::Unit());
    for (size_t i = 0; i < text.size(); ++i)
        if (units[i].m_Kind == MarkedText::Kind::Blank)
            text[i] = UINoBreakSpace::no_break_space;
    return text;
}

} // namespace

void UINoBreakSpace::OnCreate()
{
    tex = TextBeside(*this);
    if (!tex)
        return;
    tex->m_OnVerticesDirty.Add({this, &UINoBreakSpace::ReplaceSpaces});
    ReplaceSpaces();
}

void UINoBreakSpace::ReplaceSpaces()
{
    // One that is still to be created needs its key as it is, and marks itself again when it begins to run.
    if (!tex || !tex->IsRunning() || tex->GetSourceText().find(' ') == std::u16string::npos)
        return;
    if (std::u16string text = WithoutBreaks(*tex); text != tex->GetSourceText())
        tex->SetText(std::move(text));
}

void DescribeUINoBreakSpace()
{
    Describe<UINoBreakSpace, Component>("UINoBreakSpace");
}
