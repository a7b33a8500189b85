// Clips on tracks that begin, blend and end with time. What they do is their classes' business.
//
//   dawn.asset   { "type": "TimelineTrack",
//                  "Clips": [{ "Clip": { "asset": "rise.asset" }, "Start": 1, "Duration": 2 }] }
//   component    { "type": "Timeline", "Tracks": [{ "Track": { "asset": "dawn.asset" }, "Bound": { "ref": "Sky" } }],
//                  "References": [{ "Name": "hero", "Target": { "ref": "Hero", "type": "Animator" } }] }
#pragma once
#include "engine/assets/data_asset.h"

namespace tessel {

class Timeline;

// What a clip, or the mixer of a track, does while its timeline plays. In each frame all get PrepareFrame, then all
// ProcessFrame: the clips that are under way, and after them their mixer.
class TimelineBehaviour {
public:
    virtual ~TimelineBehaviour() = default;
    virtual void OnPlay() {}  // a clip: the time entered it; a mixer: the timeline began to play
    virtual void OnPause() {} // the time left it, or the timeline paused or stopped
    virtual void PrepareFrame() {}
    virtual void ProcessFrame(Object* bound) { (void)bound; } // what its track is bound to, or none

    // Of a mixer: the clips of its track. Weights are 0 outside a clip and add up to 1 where clips cross.
    int InputCount() const { return static_cast<int>(m_Inputs.size()); }
    float InputWeight(int input) const { return m_Inputs.at(input)->m_Weight; }
    TimelineBehaviour* Input(int input) const { return m_Inputs.at(input).get(); }

private:
    friend class Timeline;
    std::vector<std::unique_ptr<TimelineBehaviour>> m_Inputs;
    float m_Weight = 0;
    bool m_Playing = false;
};

class TimelineClip : public DataAsset {
public:
    virtual std::unique_ptr<TimelineBehaviour> Create(Timeline& timeline, SceneObject* owner);
};

class TimelineTrack : public DataAsset {
public:
    struct Placed {
        Ref<TimelineClip> Clip;
        double Start = 0, Duration = 0;
        double EaseIn = 0, EaseOut = 0; // seconds in which its weight rises from 0 and falls to it
    };
    PROPERTY(std::vector<Placed>, Clips)

public:
    virtual std::unique_ptr<TimelineBehaviour> CreateMixer(Timeline& timeline, int inputs);
};

class Timeline : public Component {
public:
    struct BoundTrack {
        Ref<TimelineTrack> Track;
        Ref<Object> Bound;
    };
    struct Reference {
        std::string Name;
        Ref<Object> Target;
    };
    PROPERTY(std::vector<BoundTrack>, Tracks)
    PROPERTY(std::vector<Reference>, References) // assets cannot point into a scene: their clips name these
    PROPERTY(bool, PlayOnEnable, true)
    PROPERTY(double, Time, 0) // scaled seconds

public:
    void Play(); // from its time; after a stop the behaviours are made anew. It stops at the end of its last clip
    void Pause();
    void Stop(); // and back to 0
    bool IsPlaying() const { return m_Playing; }
    Object* Resolve(const std::string& name) const; // none when it has no such reference

    void OnEnable() override;
    void OnDisable() override; // stops
    static void StepAll();     // for the frame

private:
    struct Graph;
    std::shared_ptr<Graph> Build();
    void Step();
    void Evaluate(const std::shared_ptr<Graph>& graph);
    void PauseAll(const std::shared_ptr<Graph>& graph);
    void Switch(TimelineBehaviour& behaviour, bool playing);

    std::shared_ptr<Graph> m_Graph; // shared with the calls under way: a behaviour may stop its timeline
    bool m_Playing = false;
};

void DescribeTimelines();

} // namespace tessel
