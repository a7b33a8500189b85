// The sounds of AudioManager: clicks and one-shots on the UI source, the others on pooled players.
#include "src/audio/audio_manager.h"
#include "src/base/log/log_wrapper.h"
#include "src/ui/core/input/lua_event_listener.h"

using tessel::AudioClip, tessel::Routine;

namespace {
constexpr const char* kSoundNotLoaded = "播放音效资源失败，资源未加载 ";
}

void AudioManager::Initialize(const std::string& defaultButtonSoundName, const std::string& defaultBGMName)
{
    BeforeClickHook::playclickaudio = {this, &AudioManager::Button_OnClickAudioCallback};
    if (!defaultBGMName.empty())
        PlayBGM(defaultBGMName, 1);
    if (!defaultButtonSoundName.empty())
        m_Tasks.Start(LoadDefaultButtonSound(defaultButtonSoundName));
}

Routine AudioManager::LoadDefaultButtonSound(std::string name)
{
    const tessel::Turn turn = m_ButtonSoundLoads.Take();
    ResRequestPtr request = LoadAudioAsync(name, LoadType::Audio);
    co_await request;
    if (!request)
        LogWrapper::LogError("默认按钮音效资源加载失败");
    // Only the latest call may set the sound. After the swap request holds the sound that was
    // there before, otherwise the late one, and that is given back. A latest load that failed
    // leaves no default, so clicks without a clip of their own are silent.
    if (turn)
        std::swap(mDefaultButtonSoundRes, request);
    ReleaseRequest(request);
}

void AudioManager::Button_OnClickAudioCallback(AudioClip* clip)
{
    PlayUISfx(clip ? clip : ClipOf(mDefaultButtonSoundRes));
}

void AudioManager::PlayUISfx(AudioClip* clip)
{
    if (clip && uiSfxPlayer)
        uiSfxPlayer->PlayOnce(clip);
}

void AudioManager::RequestUISound(const std::string& res)
{
    m_Tasks.Start(m_UISoundClips.Request(res));
}

void AudioManager::RequestUISoundSync(const std::string& res)
{
    m_UISoundClips.RequestSync(res);
}

void AudioManager::ReleaseUISound(const std::string& res)
{
    m_UISoundClips.Release(res);
}

void AudioManager::PlayUISoundAutoRelease(const std::string& res)
{
    m_Tasks.Start(PlayUISoundOnce(res));
}

// res is a copy, as the routine goes on when the caller's string may be gone. It makes a request
// of its own and gives it back once the clip's time is over. For a clip that did not load, 0
// stands in for the length.
Routine AudioManager::PlayUISoundOnce(std::string res)
{
    co_await m_UISoundClips.Request(res);
    PlayUISfx(m_UISoundClips.Clip(res));
    co_await SoundSeconds(m_UISoundClips.Length(res, 0));
    ReleaseUISound(res);
}

int32_t AudioManager::PlayUISound(const std::string& res, bool loop)
{
    // Requested is enough; the clip may still be loading.
    if (!m_UISoundClips.IsCounted(res)) {
        LogWrapper::LogError(kSoundNotLoaded, res);
        return kNoPlay;
    }
    SimpleSfxPlayer* player = GetFreeSoundSfxPlayer(false);
    if (!player) {
        LogWrapper::LogError("没有足够的SimpleSfxPlayer，音效播放失败");
        return kNoPlay;
    }
    // The routine gets the id and not the player, which may be stopped and serve another play
    // before the clip is there.
    const int32_t playingId = player->playingId;
    m_Tasks.Start(PlayLoadingSound(res, playingId, loop));
    return playingId;
}

// With the clip there, it plays in its first step.
Routine AudioManager::PlayLoadingSound(std::string res, int32_t playingId, bool loop)
{
    // A waiting player has no clip yet and would look finished, so this mark keeps
    // UpdateActiveSoundPlayer from freeing it.
    m_Sounds.BeginWait(playingId);
    while (m_UISoundClips.IsLoading(res))
        co_await tessel::NextFrame{};
    // False when the play was stopped during the wait. The player is then no longer this
    // routine's, and Find must not be relied on for it.
    if (!m_Sounds.EndWait(playingId))
        co_return;
    SimpleSfxPlayer& player = *m_Sounds.Find(playingId);
    // The sound can have been released while this waited; the player then goes back unused.
    if (m_UISoundClips.IsEntered(res))
        player.Play(m_UISoundClips.Clip(res), loop);
    else
        FreeSoundSfxPlayer(player);
}

void AudioManager::RequestInnerGameSound(const std::string& soundRes)
{
    m_Tasks.Start(m_InnerSoundClips.Request(soundRes));
}

int32_t AudioManager::PlayInnerGameSfx(const std::string& soundName, bool isLoop, float scaler,
                                       const std::string& mixPath)
{
    AudioClip* clip = FindInGameClip(m_InnerSoundClips, soundName, kSoundNotLoaded);
    const int32_t playingId = clip ? PlayInnerGameClip(clip, isLoop, scaler, mixPath) : kNoPlay;
    // Only a play that got a player takes a place under its name.
    if (playingId != kNoPlay)
        mInnerPlayingAudioLimitCtrl.NotifySfxPlayerActive(soundName, playingId);
    return playingId;
}

int32_t AudioManager::PlayInnerGamePrioritySfx(const std::string& soundName, EAudioCategory category, int32_t priority,
                                               bool isLoop, float scaler, const std::string& mixPath)
{
    auto& limiter = m_InnerAudioByCategoryAndPriorityCtrl;
    AudioClip* clip = FindInGameClip(m_InnerSoundClips, soundName, kSoundNotLoaded);
    // Asked before a player is taken, so a refused play uses up nothing.
    if (!clip || !limiter.CheckCanPlay(category, priority))
        return kNoPlay;
    const int32_t playingId = PlayInnerGameClip(clip, isLoop, scaler, mixPath);
    // The new sound is recorded only once it plays, and the record names the one that must make
    // way: beside 5 and 7, a new 6 stops 7. With all players taken nothing is stopped. For an id
    // that is not playing StopInnerGameSfx does nothing.
    if (playingId != kNoPlay)
        StopInnerGameSfx(limiter.AddPlayableSfxPlayerRecord(category, playingId, priority));
    return playingId;
}

int32_t AudioManager::PlayInnerGameClip(AudioClip* clip, bool isLoop, float scaler, const std::string& mixPath)
{
    SimpleSfxPlayer* player = GetFreeSoundSfxPlayer(true);
    if (!player)
        return kNoPlay;
    player->Play(clip, isLoop, scaler, GetMixerGroup(mixPath), mInnerGameSoundPlaySpeed);
    return player->playingId;
}

bool AudioManager::StopInnerGameSfx(int32_t playingId)
{
    SimpleSfxPlayer* player = m_Sounds.Find(playingId);
    if (player)
        FreeSoundSfxPlayer(*player);
    return player != nullptr;
}

void AudioManager::StopRestInnerGameSfx(int32_t sfx)
{
    for (SimpleSfxPlayer* player : m_Sounds.InGame())
        if (player->playingId != sfx)
            FreeSoundSfxPlayer(*player);
}

void AudioManager::SetInnerGameSoundPlaySpeed(float speed)
{
    if (!AcceptSpeed(speed))
        return;
    // For sounds that start later; the loop changes those that play now.
    mInnerGameSoundPlaySpeed = speed;
    for (SimpleSfxPlayer* player : m_Sounds.InGame())
        player->SetPlaySpeed(speed);
}

SimpleSfxPlayer* AudioManager::GetFreeSoundSfxPlayer(bool isInGame)
{
    return m_Sounds.TakeNext(isInGame, AutoCreateSoundPlayer,
                             MakingUnder(SoundPlayerRoot, SoundLevel(), IsSoundMuted()));
}

void AudioManager::FreeSoundSfxPlayer(SimpleSfxPlayer& toFree)
{
    // The record goes while playingId is still this play's, and the player returns to the pool
    // last, when it has been stopped and can be taken again.
    m_Sounds.Deactivate(toFree);
    m_InnerAudioByCategoryAndPriorityCtrl.RemoveStopableSfxPlayerRecord(toFree.playingId);
    toFree.Stop();
    m_Sounds.PutBack(toFree);
}

void AudioManager::UpdateActiveSoundPlayer(float delta)
{
    for (SimpleSfxPlayer* player : m_Sounds.Active())
        if (player->IsOver() && !m_Sounds.IsWaiting(player->playingId))
            FreeSoundSfxPlayer(*player);
    mInnerPlayingAudioLimitCtrl.Update(delta);
}
