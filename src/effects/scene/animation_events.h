// Components that show and hide objects when a clip's events "Show" and "Hide" call them.
#pragma once
#include "engine/animation/clip.h"
#include "engine/scene/scene_object.h"

#include <map>

// Adds the events for its steps to the clips of the player on its object.
class AircraftEventHandler : public tessel::Component {
public:
    enum class Opration { Show, Hide };

    struct MyAnimEvent {
        MyAnimEvent Copy() const { return *this; } // with the same list of targets

        tessel::SharedList<tessel::Ref<tessel::SceneObject>> targets;
        std::string clipName;
        float time = 0; // seconds
        Opration opration = Opration::Show;
    };

    void OnClipAdded(tessel::Clip* clip);   // once for a name; the events stay on the shared clip, each once
    void OnClipRemoved(tessel::Clip* clip); // forgets the name
    // The targets of that step. Another handler's events on a shared clip may name one that is not here: an error line.
    void Show(int idx) { Switch(idx, true); }
    void Hide(int idx) { Switch(idx, false); }
    void TriggerByTime(const std::string& clip, float time); // all steps before that time, in the order of the list

    void OnCreate() override; // a clip that plays at once moves before the start
    void OnStart() override;

    tessel::SharedList<tessel::SharedRecord<MyAnimEvent>> events;

private:
    void Switch(int idx, bool active);

    std::map<std::string, tessel::Ref<tessel::Clip>> addedClip; // one that has been unloaded counts no more
};

// For clips that carry their events already.
class AnimationEventHandler : public tessel::Component {
public:
    void Show();
    void Hide();

    std::vector<tessel::Ref<tessel::SceneObject>> hideParts;
};

void DescribeAnimationEvents();
