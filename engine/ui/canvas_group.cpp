/*
 * Works out what nested groups make of an object by walking from it up to the root of the tree. A
 * group that is not running counts as absent.
 */
#include "engine/ui/canvas_group.h"

#include "engine/scene/scene_object.h"

namespace tessel {

namespace {
const CanvasGroup* RunningOn(const Transform& at)
{
    const auto* group = at.GetOwner()->Get<CanvasGroup>();
    return group && group->IsRunning() ? group : nullptr;
}
} // namespace

float CanvasGroup::AlphaOf(const Transform& at)
{
    const CanvasGroup* group = RunningOn(at);
    // Each alpha is clamped to 0..1 before it is multiplied: 0.5 inside 0.5 gives 0.25.
    return (group ? Clamp01(group->m_Alpha) : 1) * (at.GetParent() ? AlphaOf(*at.GetParent()) : 1);
}

bool CanvasGroup::IsInteractable(const Transform& at)
{
    const CanvasGroup* group = RunningOn(at);
    // One running group with the switch off is enough, and no group further down can switch it on
    // again.
    return (!group || group->m_Interactable) && (!at.GetParent() || IsInteractable(*at.GetParent()));
}

void DescribeCanvasGroup()
{
    Describe<CanvasGroup, Component>("CanvasGroup")
        .Stored("Alpha", &CanvasGroup::GetAlpha, &CanvasGroup::SetAlpha)
        .Stored("Interactable", &CanvasGroup::GetInteractable, &CanvasGroup::SetInteractable)
        .Stored("TakesHits", &CanvasGroup::GetTakesHits, &CanvasGroup::SetTakesHits);
}

} // namespace tessel
