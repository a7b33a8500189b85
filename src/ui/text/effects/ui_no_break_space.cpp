#include "src/ui/text/effects/ui_no_break_space.h"

#include "src/ui/text/effects/a_mesh_effect.h"

#include <algorithm>

using namespace tessel;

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
    if (!tex || tex->GetSourceText().find(' ') == std::u16string::npos)
        return;
    std::u16string text = tex->GetSourceText();
    std::ranges::replace(text, u' ', no_break_space);
    tex->SetText(std::move(text));
}

void DescribeUINoBreakSpace()
{
    Describe<UINoBreakSpace, Component>("UINoBreakSpace");
}
