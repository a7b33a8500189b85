// Lets a timeline animate light shafts: a track that is bound to a volume blends its clips' values into that volume's
// own copy of the profile, where they stay.
#pragma once
#include "engine/animation/timeline.h"
#include "engine/core/geometry.h"

class Tyndall;

struct TyndallValues { // as in tyndall.h
    tessel::Vec2 center{0.5f};
    float intensity = 1;
    int samples = 10;
    float threshold = 0, range = 1;
    tessel::Vec3 radius{0.2f, 0.4f, 0.6f};
    tessel::Color color = tessel::Color::White();
    float noiseWeight = 0;
    bool blurOnlyMode = false;
};

class TyndallControlAsset : public tessel::TimelineClip, public TyndallValues {
public:
    int clipCaps() const { return 16; } // it can be blended
    std::unique_ptr<tessel::TimelineBehaviour> Create(tessel::Timeline&, tessel::SceneObject*) override;
};

class TyndallControlBehaviour : public tessel::TimelineBehaviour, public TyndallValues {
public:
    explicit TyndallControlBehaviour(const TyndallValues& values) : TyndallValues(values) {}
};

class TyndallControlTrack : public tessel::TimelineTrack {
public:
    std::unique_ptr<tessel::TimelineBehaviour> CreateMixer(tessel::Timeline& timeline, int) override;
};

// Finds the settings in its first frame, and writes them from the second on.
class TyndallControlMixerBehaviour : public tessel::TimelineBehaviour {
public:
    explicit TyndallControlMixerBehaviour(tessel::Timeline& timeline) : m_Timeline(&timeline) {}
    void OnPlay() override { tyndall = nullptr; }
    void PrepareFrame() override;
    void ProcessFrame(tessel::Object* playerData) override;

private:
    template <class Read>
    auto Blend(Read read) const;

    tessel::Ref<tessel::Timeline> m_Timeline;
    tessel::Ref<Tyndall> tyndall;
};

void DescribeTyndallControl();
