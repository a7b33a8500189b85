/*
 * Finds the size that an object's content wishes for and sets it on the object's rectangle.
 * Rebuild leads to Apply, which can also be called directly; Apply calls Fit for each axis set to
 * Preferred, and Fit asks PreferredSize. An axis set to Free, or one without a wish, keeps its
 * size.
 */
#include "engine/ui/content_fitter.h"

#include "engine/ui/text.h"

#include <algorithm>

namespace tessel {

namespace {

float PreferredSize(const SceneObject& object, int axis) // negative: nobody has a wish
{
    // Taken axis by axis: with a stated wish of 200 x -1 the width is 200, while the height is
    // sought among the components below.
    if (auto* stated = object.Get<LayoutElement>(); stated && stated->IsRunning())
        if (const float size = stated->GetPreferredSize()[axis]; size >= 0)
            return size;
    // Wishes do not add up: 80 and 120 give 120. The result stays negative when nobody has one.
    float most = -1;
    for (Component* component : object.Components()) {
        if (!component->GetEnabled())
            continue;
        if (auto* text = dynamic_cast<Text*>(component))
            most = std::max(most, axis == 0 ? text->GetPreferredWidth() : text->GetPreferredHeight());
        else if (auto* element = dynamic_cast<ILayoutElement*>(component))
            most = std::max(most, element->GetPreferredSize()[axis]);
    }
    return most;
}

} // namespace

void ContentFitter::Apply()
{
    if (m_Horizontal == FitMode::Preferred) // first: the height of a text depends on its width
        Fit(0);
    if (m_Vertical == FitMode::Preferred)
        Fit(1);
}

void ContentFitter::Rebuild(LayoutStage stage)
{
    if (stage == LayoutStage::Before)
        Apply();
}

void ContentFitter::Fit(int axis)
{
    auto* rect = dynamic_cast<UiTransform*>(GetTransform());
    if (const float size = PreferredSize(*GetOwner(), axis); rect && size >= 0)
        rect->SetSize(axis, size);
}

void DescribeContentFitter()
{
    Describe<LayoutElement, Component>("LayoutElement")
        .Stored("PreferredWidth", &LayoutElement::GetPreferredWidth, &LayoutElement::SetPreferredWidth)
        .Stored("PreferredHeight", &LayoutElement::GetPreferredHeight, &LayoutElement::SetPreferredHeight);
    Describe<FitMode>("FitMode").Constant("Free", FitMode::Free).Constant("Preferred", FitMode::Preferred);
    Describe<ContentFitter, Component>("ContentFitter")
        .Stored("Horizontal", &ContentFitter::GetHorizontal, &ContentFitter::SetHorizontal)
        .Stored("Vertical", &ContentFitter::GetVertical, &ContentFitter::SetVertical)
        .Method("Apply", &ContentFitter::Apply);
}

} // namespace tessel
