/*
 * Sets the width of the neighbouring text on each enabling and keeps its height: with a limit of
 * 200, a preferred width of 260 becomes 200, and 120 stays 120.
 */
#include "src/ui/text/effects/ui_text_width_limit.h"

#include "engine/core/log.h"
#include "src/ui/text/effects/a_mesh_effect.h"

using namespace tessel;

void UITextWidthLimit::OnEnable()
{
    Log::Warning("UITextWidthLimit");
    const Text* _txt = TextBeside(*this);
    if (UiTransform* rect = _txt ? _txt->GetRect() : nullptr)
        rect->SetSizeDelta({std::min(_txt->GetPreferredWidth(), maxWidth), rect->GetSizeDelta().y});
}

void DescribeUITextWidthLimit()
{
    Describe<UITextWidthLimit, Component>("UITextWidthLimit").Data("maxWidth", &UITextWidthLimit::maxWidth);
}
