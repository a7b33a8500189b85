/*
 * Turns the steps of a handler into events on the clips of its player, and switches the targets
 * when those events come back. OnCreate and OnStart feed each clip to OnClipAdded, which writes
 * the step's time, a function name and the step's index into the clip. The event then calls Show
 * or Hide with that index, and Switch looks the step up again, so the order of the list must not
 * change while clips carry its indexes. TriggerByTime takes the same way without a clip.
 */
#include "src/effects/scene/animation_events.h"

#include "engine/core/log.h"
#include "engine/scene/component_faults.h"

using tessel::Log, tessel::Ref, tessel::SceneObject;

namespace {

// The list by value: what is switched on may run scripts that change it.
void SwitchAll(std::vector<Ref<SceneObject>> objects, bool active, const std::string& whenMissing)
{
    // A missing object costs one error line and the rest are still switched.
    for (const auto& object : objects)
        if (object)
            object->SetActive(active);
        else
            Log::Error(whenMissing);
}

// The names must equal those under which DescribeAnimationEvents lists the two methods, because
// the clip's event finds its method by name.
const char* FunctionOf(AircraftEventHandler::Opration opration)
{
    using enum AircraftEventHandler::Opration;
    return opration == Show ? "Show" : opration == Hide ? "Hide" : "";
}

} // namespace

void AircraftEventHandler::OnCreate()
{
    // A state without a clip passes silently here, since OnClipAdded ignores null. OnStart reports
    // it.
    if (auto* anim = GetOwner()->Get<tessel::ClipPlayer>())
        for (const auto& state : anim->States())
            OnClipAdded(state->m_Clip.Get());
}

void AircraftEventHandler::OnStart()
{
    // Without this, OnClipAdded would return at once for the names it noted at the creation, and
    // later steps would get no event.
    addedClip.clear(); // scripts may have added steps since the creation
    if (auto* anim = GetOwner()->Get<tessel::ClipPlayer>())
        for (const auto& state : anim->States()) {
            if (state->m_Clip)
                OnClipAdded(state->m_Clip.Get());
            else
                Log::Error("找不到动画片段:" + state->m_Name);
        }
}

void AircraftEventHandler::OnClipAdded(tessel::Clip* clip)
{
    // Looking a name up also creates an empty entry, which counts as not added. The entry is
    // filled only when a step matches, so a clip without steps is searched again at the next call.
    if (!clip || addedClip[clip->GetName()])
        return;
    // Works on a copy of the clip's events and hands the whole list back at the end, so events
    // that are not from this handler stay.
    std::vector<tessel::ClipEvent> all = clip->GetEvents();
    for (int i = 0; i < events.Count(); ++i)
        if (const auto step = events.Get(i); step->clipName == clip->GetName()) {
            // The step at index 2 with time 0.5 and Hide becomes {0.5, "Hide", 2}.
            const tessel::ClipEvent event{step->time, FunctionOf(step->opration), i};
            std::erase(all, event); // else the shared clip grows with every object that plays it
            all.push_back(event);
            addedClip[clip->GetName()] = clip;
        }
    clip->SetEvents(all);
}

void AircraftEventHandler::OnClipRemoved(tessel::Clip* clip)
{
    // The next OnClipAdded for this name goes through the steps again.
    if (clip)
        addedClip.erase(clip->GetName());
}

void AircraftEventHandler::Switch(int idx, bool active)
{
    const std::string &name = GetOwner()->GetName(), index = std::to_string(idx);
    if (idx < 0 || idx >= events.Count())
        return LogFault(*this, "has no step " + index + " to " + (active ? "show" : "hide") + ", it has " +
                                   std::to_string(events.Count()));
    const char* missing = active ? "风船显示目标物体为空，需要立即修复：" : "风船隐藏目标物体为空，需要立即修复：";
    SwitchAll(events.Get(idx)->targets.Items(), active, missing + name + "，索引：" + index);
}

// Runs steps strictly before the time: with 1.0, those at 0.2 and 0.9 run and one at 1.0 does not.
// Nothing is remembered, so a second call runs them again. Alive and the count are asked anew in
// each round, because switching a target may run scripts that destroy this handler or change its
// list.
void AircraftEventHandler::TriggerByTime(const std::string& clip, float time)
{
    for (int i = 0; Alive() && i < events.Count(); ++i) {
        const auto step = events.Get(i);
        if (step->clipName != clip || !(step->time < time))
            continue;
        if (step->opration == Opration::Show)
            Show(i);
        else if (step->opration == Opration::Hide)
            Hide(i);
    }
}

void AnimationEventHandler::Show()
{
    // Show and Hide share the one list, despite its name.
    SwitchAll(hideParts, true, "动画显示事件目标物体为空，需要立即修复：" + GetOwner()->GetName());
}

void AnimationEventHandler::Hide()
{
    SwitchAll(hideParts, false, "动画隐藏事件目标物体为空，需要立即修复：" + GetOwner()->GetName());
}

void DescribeAnimationEvents()
{
    using H = AircraftEventHandler;
    tessel::Describe<H, tessel::Component>("AircraftEventHandler")
        .Data("events", &H::events)
        .Method("OnClipAdded", &H::OnClipAdded)
        .Method("OnClipRemoved", &H::OnClipRemoved)
        .Method("Show", &H::Show)
        .Method("Hide", &H::Hide)
        .Method("TriggerByTime", &H::TriggerByTime);
    tessel::Describe<H::Opration>("AircraftEventHandler.Opration")
        .Constant("Show", H::Opration::Show)
        .Constant("Hide", H::Opration::Hide);
    tessel::Describe<H::MyAnimEvent>("AircraftEventHandler.MyAnimEvent")
        .New<>()
        .Data("targets", &H::MyAnimEvent::targets)
        .Data("clipName", &H::MyAnimEvent::clipName)
        .Data("time", &H::MyAnimEvent::time)
        .Data("opration", &H::MyAnimEvent::opration)
        .Method("Copy", &H::MyAnimEvent::Copy);
    // The list types behind targets and events need names of their own.
    tessel::DescribeSharedList<Ref<SceneObject>>("SceneObjectList");
    tessel::DescribeSharedList<tessel::SharedRecord<H::MyAnimEvent>>("MyAnimEventList");
    tessel::Describe<AnimationEventHandler, tessel::Component>("AnimationEventHandler")
        .Data("hideParts", &AnimationEventHandler::hideParts)
        .Method("Show", &AnimationEventHandler::Show)
        .Method("Hide", &AnimationEventHandler::Hide);
}
