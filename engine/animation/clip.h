// Clips, known by their length and their events, and the component that plays them.
#pragma once
#include "engine/core/asset.h"
#include "engine/core/property.h"
#include "engine/scene/component.h"

#include <list>
#include <vector>

namespace tessel {

// Calls the described operation of that name on every component of the object that has it, with Value when it takes
// one.
struct ClipEvent {
    float Time = 0;
    std::string Function;
    int Value = 0;
};

class Clip : public Asset {
    PROPERTY(float, Length, 0) // seconds
    PROPERTY(float, FrameRate, 30)
    PROPERTY(std::vector<ClipEvent>, Events)
};

struct ClipState {
    Ref<Clip> m_Clip;
    std::string m_Name;
    float m_Speed = 1; // at 0 it rests and still counts as playing
    float m_Time = 0;  // stays at the length when it has ended
};

class ClipPlayer : public Component {
    REFERENCE(Clip, DefaultClip)
    PROPERTY(bool, PlayAutomatically, true)

public:
    void AddClip(Clip* clip, const std::string& name = ""); // under its own name when none is given
    ClipState* Find(const std::string& name);               // stays valid as long as the player
    void Play(const std::string& name); // in place of the one that plays; one that had ended begins anew
    bool IsPlaying(const std::string& name = "") const; // any, without a name

    std::vector<Ref<Clip>> GetClips() const;
    void SetClips(const std::vector<Ref<Clip>>& clips);

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override; // stands still until it is enabled again
    static void StepAll();     // for the frame

private:
    void Step();

    std::list<ClipState> m_States;
    ClipState* m_Playing = nullptr;
};

void DescribeClips();

} // namespace tessel
