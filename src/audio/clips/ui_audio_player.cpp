/*
 * Passes the component's sound name to AudioManager, or does nothing without one, and registers
 * the component with the engine.
 */
#include "src/audio/clips/ui_audio_player.h"

#include "src/audio/audio_manager.h"

void UIAudioPlayer::Play()
{
    if (AudioManager* manager = AudioManager::Instance())
        manager->PlayUISoundAutoRelease(soundResName);
}

void DescribeUIAudioPlayer()
{
    tessel::Describe<UIAudioPlayer, tessel::Component>("UIAudioPlayer")
        .Data("soundResName", &UIAudioPlayer::soundResName)
        .Method("Play", &UIAudioPlayer::Play);
}
