// The voices of AudioManager. Unlike a sound, a voice waits for its clip, and may fade out when it is stopped.
#include "src/audio/audio_manager.h"
#include "src/base/log/log_wrapper.h"

namespace {
constexpr const char* kVoiceNotLoaded = "播放语音资源失败，资源未加载 ";
}

void AudioManager::RequestUIVoice(const std::string& res)
{
    // Request must raise the count before its first wait, since a play that follows at once
    // refuses a name that is not counted.
    m_Tasks.Start(m_UIVoiceClips.Request(res));
}

void AudioManager::ReleaseUIVoice(const std::string& res)
{
    m_UIVoiceClips.Release(res);
}

int32_t AudioManager::RequestAndPlayUIVoiceAutoRelease(const std::string& res)
{
    RequestUIVoice(res);
    const int32_t playingId = PlayUIVoice(res, true);
    if (playingId == kNoPlay)
        ReleaseUIVoice(res); // the caller never will
    return playingId;
}

int32_t AudioManager::PlayUIVoice(const std::string& res, bool autoRelease)
{
    // A count is enough, loaded or not: PlayLoadingVoice waits for the clip, and the caller gets
    // the id at once.
    if (!m_UIVoiceClips.IsCounted(res)) {
        LogWrapper::LogError(kVoiceNotLoaded, res);
        return kNoPlay;
    }
    SimpleSfxPlayer* player = GetFreeVoiceSfxPlayer(false);
    if (!player) {
        LogWrapper::LogError("没有足够的SimpleSfxPlayer，语音播放失败");
        return kNoPlay;
    }
    m_Tasks.Start(PlayLoadingVoice(res, player->playingId, autoRelease));
    return player->playingId;
}

// With the clip there, it plays in its first step.
tessel::Routine AudioManager::PlayLoadingVoice(std::string res, int32_t playingId, bool autoRelease)
{
    // A player that waits has not been started, so IsOver is true for it. The mark keeps
    // UpdateActiveVoicePlayer from taking it back before its clip arrives.
    m_Voices.BeginWait(playingId);
    while (m_UIVoiceClips.IsLoading(res))
        co_await tessel::NextFrame{};
    m_Voices.EndWait(playingId);

    SimpleSfxPlayer* player = m_Voices.Find(playingId); // none: stopped while it waited
    const bool isLoaded = m_UIVoiceClips.IsEntered(res);
    if (player && isLoaded) {
        player->Play(m_UIVoiceClips.Clip(res));
        // The reference is kept for the length of the clip, so that it is not given back while the
        // clip sounds. Stopping the voice sooner does not shorten this wait.
        if (autoRelease)
            co_await SoundSeconds(m_UIVoiceClips.Length(res, 0));
    } else if (player) {
        FreeVoiceSfxPlayer(*player);
    }
    if (autoRelease || (isLoaded && !player))
        ReleaseUIVoice(res);
}

void AudioManager::StopUIVoice(int32_t playingID, float fadeOutTime)
{
    if (SimpleSfxPlayer* player = m_Voices.Find(playingID))
        FreeVoiceSfxPlayer(*player, fadeOutTime);
}

void AudioManager::StopAllUIVoice()
{
    // There is no filter on m_IsInGame here: in-game voices come from the same pool and stop too.
    for (SimpleSfxPlayer* player : m_Voices.Active())
        FreeVoiceSfxPlayer(*player);
}

float AudioManager::GetPlayingVoiceSecLength(int32_t playingID) const
{
    const SimpleSfxPlayer* player = m_Voices.Find(playingID);
    // Also -1 while the voice still waits, since the player gets its clip only in Play.
    return player ? player->GetClipLength() : -1;
}

void AudioManager::RequestInnerGameVoice(const std::string& voiceRes)
{
    m_Tasks.Start(m_InnerVoiceClips.Request(voiceRes));
}

int32_t AudioManager::PlayInnerGameVoice(const std::string& voiceName, bool isLoop, float scaler,
                                         const std::string& mixPath)
{
    // In-game voices do not wait for a load. The clip is looked up first so that a missing one
    // takes no player.
    tessel::AudioClip* clip = FindInGameClip(m_InnerVoiceClips, voiceName, kVoiceNotLoaded);
    SimpleSfxPlayer* player = clip ? GetFreeVoiceSfxPlayer(true) : nullptr;
    if (!player)
        return kNoPlay;
    player->Play(clip, isLoop, scaler, GetMixerGroup(mixPath));
    return player->playingId;
}

int32_t AudioManager::PlayInnerGamePriorityVoice(const std::string& voiceName, EAudioCategory, int32_t, bool isLoop,
                                                 float scaler, const std::string& mixPath)
{
    return PlayInnerGameVoice(voiceName, isLoop, scaler, mixPath);
}

bool AudioManager::StopInnerGameVoice(int32_t playingId)
{
    const bool isActive = CheckUIVoicePlaying(playingId);
    StopUIVoice(playingId);
    return isActive;
}

void AudioManager::StopRestInnerGameVoice(int32_t sfx)
{
    for (SimpleSfxPlayer* player : m_Voices.InGame())
        if (player->playingId != sfx)
            FreeVoiceSfxPlayer(*player);
}

SimpleSfxPlayer* AudioManager::GetFreeVoiceSfxPlayer(bool isInGame)
{
    return m_Voices.TakeNext(isInGame, AutoCreateVoicePlayer, MakingUnder(VoicePlayerRoot, VoiceLevel(), false));
}

void AudioManager::FreeVoiceSfxPlayer(SimpleSfxPlayer& toFree, float fadeOutTime)
{
    // Once inactive, the player is not found by its id, so a second stop cannot queue the same
    // fade twice. It is not free again until PutBack.
    m_Voices.Deactivate(toFree);
    if (fadeOutTime > 0)
        return mFadingOutPlayer.push_back({&toFree, fadeOutTime});
    toFree.Stop();
    m_Voices.PutBack(toFree);
}

void AudioManager::UpdateActiveVoicePlayer(float delta)
{
    for (SimpleSfxPlayer* player : m_Voices.Active())
        if (player->IsOver() && !m_Voices.IsWaiting(player->playingId))
            FreeVoiceSfxPlayer(*player);

    const float elapsedMs = delta * 1000;
    // The list is emptied first, so that fades which go on can be pushed back while the old
    // entries are walked.
    for (auto [player, remainingMs] : std::exchange(mFadingOutPlayer, {})) {
        if (player->IsPlaying() && elapsedMs < remainingMs) {
            // Scaling by the share of the time left gives a straight line: from volume 1 with 1000
            // ms left, frames of 250 ms give 0.75, 0.5 and 0.25, and the fourth stops it.
            player->SetVolume(player->Volume() * (1 - elapsedMs / remainingMs));
            mFadingOutPlayer.push_back({player, remainingMs - elapsedMs});
        } else {
            player->Stop();
            // The fade has lowered the level that the next Play would use. It is restored after
            // Stop so that the jump is not heard.
            player->SetVolume(VoiceLevel());
            m_Voices.PutBack(*player);
        }
    }
}
