// Plays a view's entrance and exit as the two parts of one clip, split at a frame, in scaled time: while Time.Scale is
// 0 both stand. The entrance leaves the clip player disabled: it plays other clips once it is enabled.
#pragma once
#include "engine/animation/clip.h"

class ATransitionComponent : public tessel::Component {
public:
    float m_EndFrameOfAnimIn = 14;

    void ChangeAnim(const std::string& anim, float endFrame); // to another clip of the player
    void PlayEnterAnimation(bool playing);                    // not playing: at its end at once
    void PlayLeaveAnimation(bool playing);
    float EnterTime(); // milliseconds
    float RestTime();  // of the exit

    void OnCreate() override;
    void OnFrame() override;

private:
    enum class PlayState { Pause, Stage1, Stage2 }; // entering, leaving
    tessel::ClipState* State();                     // of the clip in use, or none
    void Rest(float time);
    void LogMoment(const char* what);

    PlayState m_PlayState = PlayState::Stage1;
    float m_EndTimeOfAnimIn = 0; // seconds
    tessel::Ref<tessel::ClipPlayer> m_Animation;
    std::string m_ClipName;
    bool m_BeginsNextFrame = false, m_IsPlayingAnimOut = false, m_HadPlayedAnimOut = false;
};

void DescribeATransitionComponent();
