// Clips, known by their length and their events, and the component that plays them.
#pragma once
#include "engine/core/asset.h"
#include "engine/core/property.h"
#include "engine/scene/component.h"

#include <memory>
#include <vector>

namespace tessel {

// Calls the described operation of that name on every component of the object that has it, with Value when it takes a
// number, or a text to show: one that may be left out, and not that of "Play". One that needs something else is left
// out.
struct ClipEvent {
    bool operator==(const ClipEvent&) const = default;

    float Time = 0;
    std::string Function;
    int Value = 0;
};

class Clip : public Asset {
    PROPERTY(float, Length, 0) // seconds
    PROPERTY(float, FrameRate, 30)
    PROPERTY(std::vector<ClipEvent>, Events)
};

// One clip on one player. Scripts that hold it keep it beyond RemoveClip.
struct ClipState : std::enable_shared_from_this<ClipState> {
    // Moves the time on and calls the events on the way. At either end of the clip it is enabled no more.
    void Advance(float seconds, SceneObject& object);
    void CallEvents(float from, float until, SceneObject& object) const; // without those at `until` itself

    Ref<Clip> m_Clip;
    std::string m_Name;
    float m_Speed = 1;       // at 0 it rests and still counts as playing
    float m_Time = 0;        // stays at the length when it has ended
    float m_SampledTime = 0; // the moment whose pose the object would show
    bool m_Enabled = false;  // it plays
};

class ClipPlayer : public Component {
    REFERENCE(Clip, DefaultClip)
    PROPERTY(bool, PlayAutomatically, true)

public:
    // Under its own name when none is given, and in place of another clip of that name.
    void AddClip(Clip* clip, const std::string& name = "");
    void RemoveClip(Clip* clip);                      // under all its names; the others play on
    void RemoveName(const std::string& name);         // the default clip's comes back when it is asked for
    ClipState* Find(const std::string& name);         // valid until its clip is removed
    std::vector<std::shared_ptr<ClipState>> States(); // in the order of adding, the default clip's too

    // The default clip without a name. In place of those that play; one that does not play begins anew. False, and
    // nothing changes, when there is no such clip.
    bool Play(const std::string& name = "");
    void Stop();   // and back to the beginning
    void Sample(); // the pose follows the times at once, not in the next motion step; no events
    bool IsPlaying(const std::string& name = "") const; // any, without a name

    std::vector<Ref<Clip>> GetClips() const;
    void SetClips(const std::vector<Ref<Clip>>& clips);

    void OnCloned(Component& copy, CopyMap& copies) const override; // the clips' names, too
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override; // stands still until it is enabled again
    static void StepAll();     // for the frame

private:
    void Step();
    void Remove(const std::function<bool(const ClipState&)>& goes);

    std::vector<std::shared_ptr<ClipState>> m_States;
};

void DescribeClips();

} // namespace tessel
