// One layer of a MaterialAnimation: the time of the clip that it plays.
#pragma once
#include "src/effects/material/material_clip_state.h"

class MaterialAnimation::ClipPlayer {
public:
    ClipPlayer(MaterialAnimation& owner, int layer) : m_Layer(layer), m_Animation(&owner) {}

    void Play(std::shared_ptr<ClipState> state, ClipRunWrapMode wrapMode); // nothing when the state is not valid
    void Stop();
    void Update(); // one frame's time; a clip that ends has its owner stop the layer
    void Sample(float time);
    void ReSetState(); // undoes what the clip did to the materials, and plays on

    bool isPlaying() const { return m_ClipState != nullptr; }
    bool IsPlayedClipName(const std::string& name) const;
    std::optional<std::string> playedClipName() const; // the asset's name
    float playedTime() const { return m_PlayedTime; }
    ClipRunWrapMode runWrapMode() const { return m_RunWrapMode; }

private:
    MaterialAnimationClip* PlayedClip() const { return m_ClipState ? m_ClipState->clip() : nullptr; }

    float m_PlayedClipDuration = 0, m_PlayedTime = 0, m_DelayTime = 0; // seconds
    ClipRunWrapMode m_RunWrapMode = ClipRunWrapMode::Defulat;
    int m_Layer;
    tessel::Ref<MaterialAnimation> m_Animation;
    std::shared_ptr<ClipState> m_ClipState;
};

void DescribeMaterialClipPlayer();
