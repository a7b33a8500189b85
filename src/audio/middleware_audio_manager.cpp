/*
 * Runs the shared core of the cue-sheet audio: it decides which manager object is in charge,
 * registers the middleware project, and passes volume and mute changes on to the players. The
 * first object to wake claims the static instance and gets its music player; Initialize then
 * registers the project, makes the player pools if none were made yet, and starts music and click
 * sound. From then on the frame callbacks count seconds and update sounds, music and voices in
 * turn. The registered path and the initialized flag are static, so they outlive a single manager,
 * and a successor builds on them. At the end all of it is bound to script names.
 */
#include "src/audio/middleware_audio_manager.h"

#include "engine/audio/cue_sheet.h"
#include "engine/core/log.h"
#include "engine/core/name_hints.h"
#include "engine/scene/time.h"
#include "src/app/app_config.h"
#include "src/base/log/log_wrapper.h"
#include "src/ui/core/input/lua_event_listener.h"

using tessel::Media;

MiddlewareAudioManager* MiddlewareAudioManager::Instance()
{
    // A caller that may run before the first wake-up has to check for null; the warning alone
    // stops nothing.
    if (!mInstance)
        LogWrapper::LogWarning("Middleware Audio Manager is NOT Inited!");
    return mInstance.Get();
}

std::string MiddlewareAudioManager::C_ENCRYPT_KEY()
{
    // A replaced key wins by being set, not by its content: even an empty one keeps the setting
    // from being read.
    return s_ReplacedKey ? *s_ReplacedKey : AppConfig::Setting("SoundEncryptKey", "");
}

// Statics survive the scene objects. A path left over would make RegisterProject skip the
// registration after a restart, and a flag left at true would make the next manager build its
// pools before Initialize.
void MiddlewareAudioManager::ResetStatics()
{
    mInstance = nullptr;
    s_ReplacedKey.reset();
    s_bInitialize = false;
    s_strAcfAllPath.clear();
}

void MiddlewareAudioManager::OnCreate()
{
    LogWrapper::LogInfo("MiddlewareAudioManager wakes");
    // A surplus manager leaves here without a music player, which is why Apply tests m_pBGMPlayer.
    // InternalUpdate calls OnCreate again once the instance is gone.
    if (mInstance)
        return; // the first one stays the manager
    mInstance = this;
    InternalInitialize();
}

void MiddlewareAudioManager::InternalInitialize()
{
    // Has to come before the music player is made, since BgmLevel is handed to its constructor.
    ReadStoredVolumes();
    LogWrapper::LogInfo("MiddlewareAudioManager SoundVolume:", mSoundVolume, "BgmVolume:", mBgmVolume,
                        "VoiceVolume:", mVoiceVolume);
    m_pBGMPlayer = std::make_unique<SimpleCuePlayer>(BgmLevel(), IsBgmMuted());
    m_pBGMPlayer->AttachFader();
    ApplyOneShotVolume();
    if (s_bInitialize) // an earlier manager was: whoever made this one need not know
        MakePlayers();
    mInited = true;
}

void MiddlewareAudioManager::InternalFinalize()
{
    // Tasks go first, so that none resumes while the caches below are being emptied.
    m_Tasks.StopAll();
    DisposeDefaultSound();
    for (AcbResourceClass* cache : {&m_pBGMAcbResClass, &pUISoundAcbResClass, &pInnerSoundAcbResClass,
                                    &m_pUIVoiceAcbResClass, &m_pInnerVoiceAcbResClass})
        cache->ClearAllAcbResource();
    // The middleware is shared: a surplus manager that is destroyed must not shut it down under
    // the one in charge. s_bInitialize stays true here, so that a successor makes its own pools on
    // waking.
    if (mInstance != this)
        return;
    Media::Shutdown();
    s_strAcfAllPath.clear();
}

void MiddlewareAudioManager::Initialize(const std::string& strDefaultAcf, const std::string& strDefaultCommonAcb,
                                        const std::string& strDefaultBtnCue, const std::string& strDefaultBGMAcb,
                                        const std::string& DefaultBGMCue, int32_t nBGMAudioID)
{
    const std::string acfPath = MediaFilePath(strDefaultAcf);
    LogWrapper::LogInfo("MiddlewareAudioManager.Initialize acf path: " + acfPath);
    // Returns before any state changes. Running music goes on, and a later call with a good path
    // still counts as the first.
    if (acfPath.empty())
        return LogWrapper::LogError("MiddlewareAudioManager.Initialize: there is no project file " + strDefaultAcf);
    // The flag belongs to this object, unlike s_bInitialize. A new manager therefore starts its
    // music even if an earlier one was initialized.
    if (std::exchange(m_bStarted, true)) {
        m_pBGMInfo = {m_pBGMInfo.m_strAcb, "", 0}; // its sheet is still held: the music may yet load, or be paused
        StopAllVoice();
        DisposeDefaultSound();
        RegisterProject(acfPath);
        return LoadDefaultButtonSoundCue(strDefaultCommonAcb, strDefaultBtnCue);
    }
    RegisterProject(acfPath);
    // Clicks go to the manager that last made its first Initialize call; waking alone does not
    // take them over.
    BeforeClickHook::playclickaudio = {this, &MiddlewareAudioManager::Button_OnClickAudioCallback};
    // True already if an earlier manager was initialized. This one then got its pools in
    // InternalInitialize, and making them again would double them.
    if (!std::exchange(s_bInitialize, true))
        MakePlayers();
    InitializeAndPlayBGM(strDefaultBGMAcb, DefaultBGMCue, nBGMAudioID);
    LoadDefaultButtonSoundCue(strDefaultCommonAcb, strDefaultBtnCue);
}

// The same path again does nothing, so a repeated Initialize does not disturb the project. Another
// path first unregisters the old one.
void MiddlewareAudioManager::RegisterProject(const std::string& path)
{
    if (path == s_strAcfAllPath)
        return;
    if (!s_strAcfAllPath.empty()) {
        LogWrapper::LogInfo("MiddlewareAudioManager unregisters the project " + s_strAcfAllPath);
        Media::UnregisterProject();
    }
    LogWrapper::LogInfo("MiddlewareAudioManager registers the project " + path);
    // Only a success is remembered. After a failure the path is empty, so the next call tries
    // again and has nothing to unregister.
    s_strAcfAllPath = Media::RegisterProject(path) ? path : "";
}

void MiddlewareAudioManager::InternalUpdate()
{
    if (!mInstance) // the one before it, which was still there when this one woke, is gone
        OnCreate();
    m_fUpdateDeltaTime += tessel::Time::Delta();
    // The remainder is dropped, not carried over. Frames of 0.3 s add up to 0.3, 0.6, 0.9 and 1.2,
    // so a tick then takes 1.2 s, and one frame of 5 s still gives a single tick.
    if (m_fUpdateDeltaTime >= 1) {
        ++m_nUpdateSecTick;
        m_fUpdateDeltaTime = 0;
    }
}

void MiddlewareAudioManager::InternalLateUpdate()
{
    LateUpdateSoundPlayer();
    LateUpdateBGMPlayer();
    LateUpdateVoicePlayer();
}

// Pushes the current levels to the players after AudioVolumes has changed. Free players are
// included because a freed one may still ring out, and because its next sound starts from the
// level stored in it.
void MiddlewareAudioManager::Apply(Change change)
{
    switch (change) {
    case Change::Bgm:
        if (m_pBGMPlayer)
            m_pBGMPlayer->SetVolume(BgmLevel());
        return;
    case Change::Overall: // reaches the music when its own volume is next set
    case Change::Sound:
        ApplyOneShotVolume();
        for (Pool* pool : {&m_UIPlayers, &m_InnerPlayers})
            for (SimpleCuePlayer* player : pool->ActiveAndFree())
                player->SetVolume(SoundLevel());
        return;
    case Change::Voice:
        for (SimpleCuePlayer* player : m_VoicePlayers.ActiveAndFree())
            player->SetVolume(VoiceLevel());
        return;
    case Change::Mutes:
        if (m_pBGMPlayer)
            m_pBGMPlayer->SetMute(IsBgmMuted());
        ApplyOneShotVolume();
        for (Pool* pool : {&m_UIPlayers, &m_InnerPlayers})
            for (SimpleCuePlayer* player : pool->ActiveAndFree())
                player->SetMute(IsSoundMuted());
        for (SimpleCuePlayer* player : m_VoicePlayers.ActiveAndFree()) // voices have no mute of their own
            player->SetMute(mOverallMute);
        return;
    }
}

void MiddlewareAudioManager::ApplyOneShotVolume()
{
    // Muting is done through the volume here, so a change of either has to come through this
    // method.
    m_pOneShotPlayer.SetVolume(IsSoundMuted() ? 0 : SoundLevel());
    m_bPlayerNeedToUpAll = true;
}

// Needs a sheet that is not null. The names of the sheet are gathered only on a miss, to suggest
// what the caller may have meant.
bool MiddlewareAudioManager::CheckCue(const Sheet& sheet, const std::string& acb, const std::string& cue,
                                      const char* caller)
{
    if (sheet->Has(cue))
        return true;
    // The parentheses matter: without them two character pointers would be added, which does not
    // compile.
    LogWrapper::LogError(caller + ("CueSheet :" + acb + " 不存在Cue: " + cue));
    std::vector<std::string> names;
    for (const tessel::CueInfo& known : sheet->Cues())
        names.push_back(known.m_Name);
    tessel::Log::Once(tessel::LogKind::Warning,
                      "The cue sheet \"" + acb + "\" has no cue \"" + cue + "\"" + tessel::WhatThereIs(cue, names));
    return false;
}

// Hands out the counter and moves it on without ever overflowing. After INT32_MAX - 1 the counter
// holds INT32_MAX, and the next call answers 1 and leaves 2. So -1, the answer of a failed play,
// never comes from here.
int32_t MiddlewareAudioManager::NextId(int32_t& counter)
{
    if (counter == INT32_MAX)
        counter = 1;
    return counter++;
}

// Callers pick by position, such as 0 for music and 1 for UI sounds, so the order has to stay.
std::array<const AcbResourceClass*, 5> MiddlewareAudioManager::Caches() const
{
    return {&m_pBGMAcbResClass, &pUISoundAcbResClass, &pInnerSoundAcbResClass, &m_pUIVoiceAcbResClass,
            &m_pInnerVoiceAcbResClass};
}

void DescribeMiddlewareAudioManager()
{
    using M = MiddlewareAudioManager;
    using tessel::Defaults;
    // Scripts reach the members by these strings, so a renamed string breaks them. A member
    // pointer carries no default arguments, hence Defaults repeats those of the header: PlayUICue
    // has false and 1.0f for isLoop and scaler. Change both together.
    tessel::Describe<M, tessel::MediaDriver>("MiddlewareAudioManager")
        .StaticProperty("Instance", &M::Instance)
        .StaticProperty("C_ENCRYPT_KEY", &M::C_ENCRYPT_KEY, &M::SetC_ENCRYPT_KEY)
        .Data("AutoCreateSoundPlayer", &M::AutoCreateSoundPlayer)
        .Data("AutoCreateVoicePlayer", &M::AutoCreateVoicePlayer)
        .Property("OverallVolume", &M::OverallVolume, &M::SetOverallVolume)
        .Property("SoundVolume", &M::SoundVolume, &M::SetSoundVolume)
        .Property("BgmVolume", &M::BgmVolume, &M::SetBgmVolume)
        .Property("VoiceVolume", &M::VoiceVolume, &M::SetVoiceVolume)
        .Property("OverallMute", &M::OverallMute, &M::SetOverallMute)
        .Property("BgmMute", &M::BgmMute, &M::SetBgmMute)
        .Property("UiSfxMute", &M::UiSfxMute, &M::SetUiSfxMute)
        .Property("InnerGameSoundPlaySpeed", &M::InnerGameSoundPlaySpeed, &M::SetInnerGameSoundPlaySpeed)
        .Method("Initialize", &M::Initialize)
        .Method("GetBGMAudioId", &M::GetBGMAudioId)
        .Method("PlayBGM", &M::PlayBGM, Defaults(1.0f)) // the id is yours: GetBGMAudioId answers it
        .Method("StopBGM", &M::StopBGM, Defaults(1.0f))
        .Method("SetBGMControlValue", &M::SetBGMControlValue)
        .Method("BGMPlayerIsPlaying", &M::BGMPlayerIsPlaying)
        .Method("PauseBGM", &M::PauseBGM)
        .Method("UnpauseBGM", &M::UnpauseBGM)
        .Method("GetPlayingBGMTimeSyncedWithAudio", &M::GetPlayingBGMTimeSyncedWithAudio)
        .Method("GetPlayingBGMTotalTimeMs", &M::GetPlayingBGMTotalTimeMs)
        .Method("RequestUICueSheetSync", &M::RequestUICueSheetSync)
        .Method("RequestUICueSheetAsync", &M::RequestUICueSheetAsync)
        .Method("SetAutoReleaseUICueSheet", &M::SetAutoReleaseUICueSheet)
        .Method("PlayUIAcbCueAutoRelease", &M::PlayUIAcbCueAutoRelease)
        .Method("PlayUIAcbCueDontRelease", &M::PlayUIAcbCueDontRelease)
        .Method("PlayUICue", &M::PlayUICue, Defaults(false, 1.0f)) // of a sheet that was requested
        .Method("StopUICue", &M::StopUICue)
        .Method("StopUIPlayer", &M::StopUIPlayer)
        .Method("RequestInnerGameSoundSync", &M::RequestInnerGameSoundSync, Defaults(0))
        .Method("RequestInnerGameSoundASync", &M::RequestInnerGameSoundASync)
        .Method("PlayInnerCue", &M::PlayInnerCue, Defaults(false, 1.0f))
        .Method("StopInnerGameSfx", &M::StopInnerGameSfx)
        .Method("StopInnerSfxCue", &M::StopInnerSfxCue)
        .Method("StopAllInnerGameSound", &M::StopAllInnerGameSound)
        .Method("PauseAllInnerGameSfx", &M::PauseAllInnerGameSfx)
        .Method("UnpauseAllSfx", &M::UnpauseAllSfx)
        .Method("ClearInnerGameAudio", &M::ClearInnerGameAudio)
        .Method("RequestUIVoice", &M::RequestUIVoice, Defaults(false))
        .Method("ReleaseUIVoice", &M::ReleaseUIVoice, Defaults(false))
        .Method("PlayUIVoiceCue", &M::PlayUIVoiceCue, Defaults(false))
        .Method("PlayRandomUIVoiceCue", &M::PlayRandomUIVoiceCue)
        .Method("RequestInnerGameVoice", &M::RequestInnerGameVoice)
        .Method("PlayCueInnerVoice", &M::PlayCueInnerVoice, Defaults(false, 1.0f))
        .Method("StopVoice", &M::StopVoice, Defaults(0.0f))
        .Method("StopAllVoice", &M::StopAllVoice)
        .Method("CheckUIVoicePlaying", &M::CheckUIVoicePlaying)
        .Method("GetPlayingVoiceSecLength", &M::GetPlayingVoiceSecLength)
        .Method("GetVoiceSecLength", &M::GetVoiceSecLength)
        .Method("GetVoiceSecLengthSyncReq", &M::GetVoiceSecLengthSyncReq);
}
