// What an actor can do: a controller's clips, of which one runs at a time. Nothing moves here.
#pragma once
#include "engine/animation/clip.h"

#include <deque>

namespace tessel {

class Controller : public Asset {
    PROPERTY(std::vector<Ref<Clip>>, Clips) // an animator begins with the first
    PROPERTY(std::vector<int>, IkLayers)    // the layers that have a pass of inverse kinematics
};

// For components on the animator's object, after each of its steps.
struct IAnimatorListener {
    virtual void OnAnimatorMove() {}
    virtual void OnAnimatorIk(int layer) { (void)layer; }

protected:
    ~IAnimatorListener() = default;
};

class Animator : public Component {
    PROPERTY(float, Speed, 1)
    PROPERTY(float, PlaybackTime, 0)            // the moment of the recording that a step shows during playback
    REFERENCE(Controller, Controller, Rebind()) // rebinds

public:
    void Rebind();                      // back to the beginning of the first clip; speed and recording stay
    bool Play(const std::string& clip); // from its beginning; false when the controller has no such clip
    Clip* GetClip() const { return m_State.m_Clip.Get(); }
    float GetTime() const { return m_State.m_Time; } // stays at the clip's length when it has ended
    void Step(float seconds);                        // the frame does this for those that are enabled

    // A new recording, whose time begins at 0. It keeps the last `frames` steps, all when that is below 1.
    void StartRecording(int frames);
    void StopRecording() { m_Recording = false; }
    float GetRecorderStart() const { return m_Moments.empty() ? -1 : m_Moments.front().m_At; }
    // Steps show the recording, and call nobody. Afterwards it goes on from the moment shown last.
    void StartPlayback();
    void StopPlayback() { m_InPlayback = false; }

    void OnEnable() override;
    void OnDisable() override;
    static void StepAll(); // for the frame

private:
    struct Moment {
        float m_At;
        Ref<Clip> m_Clip;
        float m_Time;
    };
    void Show(Clip* clip, float time);
    void ShowRecording();
    void Record(float seconds);
    void TellListeners();

    ClipState m_State;
    std::deque<Moment> m_Moments;
    int m_MostFrames = 0;
    bool m_Recording = false, m_InPlayback = false;
};

void DescribeAnimators();

} // namespace tessel
