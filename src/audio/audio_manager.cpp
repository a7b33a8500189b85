/*
 * Runs the scene's audio manager: start-up, the per-frame work, volume and mute changes, and the
 * table of what scripts can call. OnCreate picks one instance and initialises it; OnFrame then
 * brings up the middleware manager step by step once the game has reached its Inited state, and
 * advances music fade, sounds and voices. Volume changes arrive through Apply, which passes them
 * on to the sources and to both pools. Login music can be stopped and restarted by a flag that
 * also works before the middleware is ready.
 */
#include "src/audio/audio_manager.h"

#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"
#include "src/app/i_game_main.h"
#include "src/audio/middleware_audio_manager.h"
#include "src/base/log/log_wrapper.h"

using tessel::SceneObject;

// The reference turns empty when the manager is destroyed, and each call then writes an error.
// Code that merely wants to know should ask HasInstance.
AudioManager* AudioManager::Instance()
{
    if (!mInstance)
        tessel::Log::Error("Audio Manager is NOT Inited!");
    return mInstance.Get();
}

void AudioManager::OnCreate()
{
    if (!mInstance) // the first one stays the manager
        mInstance = this;
    // Called on the instance, not on `this`: a second manager leaves itself uninitialised, and the
    // first returns at once because it is already set up.
    mInstance->Init();
}

void AudioManager::Init()
{
    if (std::exchange(mInited, true))
        return;
    LogWrapper::LogInfo("AudioManager.Init");
    // The stored volumes must be read first, since every level below is computed from them.
    ReadStoredVolumes();
    Apply(Change::Overall);
    Apply(Change::Mutes);
    m_Sounds.SetUp(MakingUnder(SoundPlayerRoot, SoundLevel(), IsSoundMuted()));
    // Voices get their level here, as Apply(Change::Overall) covers music and sounds only.
    m_Voices.SetUp(MakingUnder(VoicePlayerRoot, VoiceLevel(), false));
}

// The root is taken by reference, so an object made here is stored in the manager's own field and
// is found there the next time.
SfxPool::Making AudioManager::MakingUnder(tessel::Ref<SceneObject>& root, float volume, bool mute)
{
    if (!root) { // one of its own: a pool takes every source under its root
        root = new SceneObject("PlayerRoot");
        root->GetTransform()->SetParent(GetTransform());
    }
    return {*root, volume, mute};
}

void AudioManager::OnFrame()
{
    if (!mInstance) // the one before it, which was still there when this one woke, is gone
        OnCreate();
    // A surplus manager stays idle here each frame for as long as the first one lives.
    if (!mInited)
        return;
    const IGameMain* boot = IGameMain::Instance();
    // Tried again each frame until StepBringUp reports the end through mInitLoginInfo; a missing
    // or unfinished game main just delays it.
    if (!mInitLoginInfo && boot && boot->State() >= EGameMainState::Inited)
        StepBringUp();
    const float delta = tessel::Time::UnscaledDelta(); // as the sounds themselves run
    UpdateBgmFade(delta);
    UpdateActiveSoundPlayer(delta);
    UpdateActiveVoicePlayer(delta);
}

void AudioManager::OnDestroy()
{
    // Goes first: the routines use this object, and none may resume on a table or request that is
    // released below.
    m_Tasks.StopAll();
    for (ClipTable* table : {&m_UISoundClips, &m_InnerSoundClips, &m_UIVoiceClips, &m_InnerVoiceClips})
        table->Clear();
    for (ResRequestPtr* request : {&mCurBgmRequest, &mNextBgmRequest, &mDefaultButtonSoundRes})
        ReleaseRequest(*request);
}

// Advances the bring-up by at most one stage per frame. The first call sets up decryption and
// creates the middleware manager, later calls wait until that one reports mInited, and the last
// hands it the login's default names and closes the sequence.
void AudioManager::StepBringUp()
{
    if (!mIsInitMiddlewareHandlerComponent) {
        InitMiddlewareHandlerComponent();
        LogWrapper::LogInfo("AudioManager.InitMiddlewareAudioManager");
        return InitMiddlewareAudioManager();
    }
    MiddlewareAudioManager* middleware = MiddlewareAudioManager::Instance();
    if (!middleware || !middleware->mInited)
        return;
    // Skipped when the middleware has been initialised already, for instance by another caller;
    // the bring-up still counts as finished.
    if (!MiddlewareAudioManager::IsInitialized())
        middleware->Initialize(m_strDefaultAcfName, m_strDefaultUIAcb, m_strDefaultUICue, m_strDefaultBGMAcb,
                               m_strDefaultBGMCue, m_nDefaultBGMId);
    mInitLoginInfo = true;
}

void AudioManager::InitMiddlewareHandlerComponent()
{
    // Not at the wake-up: the key is a setting, and the configuration is read after that.
    tessel::Media::InitDecrypter({MiddlewareAudioManager::C_ENCRYPT_KEY(), "", true, true});
    tessel::Media::ManagerObject()->KeepAcrossScenes();
    // StepBringUp creates the middleware manager only while this is false. Whoever calls this
    // method from outside must therefore call InitMiddlewareAudioManager too, or the bring-up
    // keeps waiting.
    mIsInitMiddlewareHandlerComponent = true;
}

void AudioManager::InitMiddlewareAudioManager()
{
    auto* object = new SceneObject("MiddlewareAudioManager");
    object->GetTransform()->SetParent(GetTransform());
    object->Add<MiddlewareAudioManager>();
}

void AudioManager::StopMiddlewareBGM()
{
    // The flag records the wish and is set even when there is no middleware to stop yet. Of two
    // stops in a row the second does nothing.
    if (std::exchange(m_bIsStopMiddlewareBgm, true))
        return;
    if (auto* middleware = mInitLoginInfo ? MiddlewareAudioManager::Instance() : nullptr)
        middleware->StopBGM(1);
}

void AudioManager::PlayMiddlewareDefaultBGM()
{
    // Clears the flag and goes on only if it was set, so stop, stop, play, play leads to one stop
    // and one start. Before the bring-up has finished, only the flag changes.
    if (!std::exchange(m_bIsStopMiddlewareBgm, false))
        return;
    if (auto* middleware = mInitLoginInfo ? MiddlewareAudioManager::Instance() : nullptr)
        middleware->PlayBGM(m_nDefaultBGMId, m_strDefaultBGMAcb, m_strDefaultBGMCue, 0);
}

void AudioManager::Apply(Change change)
{
    switch (change) {
    case Change::Overall:
        // An overall change is carried out as a music change and a sound change; voices are not
        // touched by it.
        Apply(Change::Bgm);
        return Apply(Change::Sound);
    case Change::Bgm:
        return ApplyBgmVolume();
    case Change::Sound:
        if (uiSfxPlayer)
            uiSfxPlayer->SetVolume(SoundLevel());
        // Free players are included, so that one taken up again later already has the current
        // level.
        for (SimpleSfxPlayer* player : m_Sounds.ActiveAndFree())
            player->SetVolume(SoundLevel());
        return;
    case Change::Voice:
        for (SimpleSfxPlayer* player : m_Voices.ActiveAndFree())
            player->SetVolume(VoiceLevel());
        return;
    case Change::Mutes: // voices are never muted
        if (bgmPlayer)
            bgmPlayer->SetMute(IsBgmMuted());
        if (uiSfxPlayer)
            uiSfxPlayer->SetMute(IsSoundMuted());
        for (SimpleSfxPlayer* player : m_Sounds.ActiveAndFree())
            player->SetMute(IsSoundMuted());
        return;
    }
}

// Answers from the cache where it can. An entry whose group has been destroyed counts as unknown
// and is looked up and overwritten; a path without a match is not remembered, so it is searched
// for again at each call.
tessel::AudioGroup* AudioManager::GetMixerGroup(const std::string& path)
{
    if (!m_Mixer || path.empty())
        return nullptr;
    if (const auto known = cachedAudioMixerGroup.find(path); known != cachedAudioMixerGroup.end() && known->second)
        return known->second.Get();
    const auto groups = m_Mixer->FindGroups(path);
    if (groups.empty())
        return nullptr;
    cachedAudioMixerGroup[path] = groups.front();
    return groups.front();
}

// None, with an error line unless the name is empty.
tessel::AudioClip* AudioManager::FindInGameClip(const ClipTable& table, const std::string& name, const char* notLoaded)
{
    if (name.empty())
        return nullptr;
    tessel::AudioClip* clip = table.Clip(name);
    // Tells two failures apart: a name that was never requested gets the caller's message, while
    // one that is entered but has no clip yet is reported as not ready.
    if (!table.IsEntered(name))
        LogWrapper::LogError(notLoaded, name);
    else if (!clip)
        tessel::Log::Error("Audio [" + name + "] is not ready!");
    return clip;
}

void AudioManager::ClearInnerGameAudio()
{
    // Players are stopped before their clips are cleared, for sounds and then for voices, so that
    // none is left on a clip that goes away. The two limiters are emptied as well, or they would
    // go on counting sounds that have ended. The clip tables of the UI are left alone.
    StopAllInnerGameSfx();
    m_InnerSoundClips.Clear();
    mInnerPlayingAudioLimitCtrl.CleanUp();
    m_InnerAudioByCategoryAndPriorityCtrl.CleanUp();
    StopAllInnerGameVoice();
    m_InnerVoiceClips.Clear();
}

// A pointer to a method carries no default arguments, so Defaults repeats those of the header,
// such as 1 second for PlayBGM; change both together. Entries made with Data expose the field
// itself, so a script that writes mBgmVolume goes past SetBgmVolume, while BgmVolume goes through
// it.
void DescribeAudioManager()
{
    using M = AudioManager;
    using tessel::Defaults;
    tessel::Describe<EAudioCategory>("EAudioCategory")
        .Constant("AC_NONE", EAudioCategory::AC_NONE)
        .Constant("AC_MonsterCollide", EAudioCategory::AC_MonsterCollide)
        .Constant("AC_MonsterHitFlyOrDead", EAudioCategory::AC_MonsterHitFlyOrDead)
        .Constant("AC_Born", EAudioCategory::AC_Born);
    // The game's sound lies in cue sheets, and those are MiddlewareAudioManager's.
    tessel::Describe<M, tessel::Component>("AudioManager")
        .StaticProperty("Instance", &M::Instance)
        .Constant("m_strDefaultAcfName", M::m_strDefaultAcfName)
        .Constant("m_strDefaultBGMAcb", M::m_strDefaultBGMAcb)
        .Constant("m_strDefaultBGMAwb", M::m_strDefaultBGMAwb)
        .Constant("m_strDefaultUIAcb", M::m_strDefaultUIAcb)
        .Data("m_Mixer", &M::m_Mixer)
        .Data("mOverallVolume", &M::mOverallVolume)
        .Data("mOverallMute", &M::mOverallMute)
        .Data("mBgmVolume", &M::mBgmVolume)
        .Data("mBgmMute", &M::mBgmMute)
        .Data("mSoundVolume", &M::mSoundVolume)
        .Data("mUiSfxMute", &M::mUiSfxMute)
        .Data("mVoiceVolume", &M::mVoiceVolume)
        .Data("bgmPlayer", &M::bgmPlayer)
        .Data("fadeSpeed", &M::fadeSpeed)
        .Data("uiSfxPlayer", &M::uiSfxPlayer)
        .Data("SoundPlayerRoot", &M::SoundPlayerRoot)
        .Data("AutoCreateSoundPlayer", &M::AutoCreateSoundPlayer)
        .Data("VoicePlayerRoot", &M::VoicePlayerRoot)
        .Data("AutoCreateVoicePlayer", &M::AutoCreateVoicePlayer)
        .Property("InitLoginInfoEnd", &M::InitLoginInfoEnd)
        .Property("IsStopPlayMiddlewareBgm", &M::IsStopPlayMiddlewareBgm)
        .Property("BgmResName", &M::BgmResName)
        .Property("OverallVolume", &M::OverallVolume, &M::SetOverallVolume)
        .Property("OverallMute", &M::OverallMute, &M::SetOverallMute)
        .Property("BgmVolume", &M::BgmVolume, &M::SetBgmVolume)
        .Property("BgmMute", &M::BgmMute, &M::SetBgmMute)
        .Property("SoundVolume", &M::SoundVolume, &M::SetSoundVolume)
        .Property("UiSfxMute", &M::UiSfxMute, &M::SetUiSfxMute)
        .Property("VoiceVolume", &M::VoiceVolume, &M::SetVoiceVolume)
        .Property("InnerGameSoundPlaySpeed", &M::InnerGameSoundPlaySpeed, &M::SetInnerGameSoundPlaySpeed)
        .Method("InitMiddlewareHandlerComponent", &M::InitMiddlewareHandlerComponent)
        .Method("InitMiddlewareAudioManager", &M::InitMiddlewareAudioManager)
        .Method("GetMixerGroup", &M::GetMixerGroup)
        .Method("ClearInnerGameAudio", &M::ClearInnerGameAudio)
        .Method("Initialize", &M::Initialize)
        .Method("PlayBGM", &M::PlayBGM, Defaults(1.0f))
        .Method("StopBGM", &M::StopBGM, Defaults(0.0f))
        .Method("PauseBGM", &M::PauseBGM)
        .Method("UnpauseBGM", &M::UnpauseBGM)
        .Method("SetBGMMixerGroup", &M::SetBGMMixerGroup)
        .Method("PlayUISoundAutoRelease", &M::PlayUISoundAutoRelease)
        .Method("RequestUISound", &M::RequestUISound)
        .Method("RequestUISoundSync", &M::RequestUISoundSync)
        .Method("ReleaseUISound", &M::ReleaseUISound)
        .Method("PlayUISound", &M::PlayUISound, Defaults(false))
        .Method("StopUISound", &M::StopUISound)
        .Method("RequestInnerGameSound", &M::RequestInnerGameSound)
        .Method("PlayInnerGameSfx", &M::PlayInnerGameSfx, Defaults(false, 1.0f, ""))
        .Method("PlayInnerGamePrioritySfx", &M::PlayInnerGamePrioritySfx, Defaults(false, 1.0f, ""))
        .Method("StopInnerGameSfx", &M::StopInnerGameSfx)
        .Method("StopAllInnerGameSfx", &M::StopAllInnerGameSfx)
        .Method("StopRestInnerGameSfx", &M::StopRestInnerGameSfx)
        .Method("PauseAllInnerGameSfx", &M::PauseAllInnerGameSfx)
        .Method("UnpauseAllSfx", &M::UnpauseAllSfx)
        .Method("IsInnerSfxPlaying", &M::IsInnerSfxPlaying)
        .Method("RequestAndPlayUIVoiceAutoRelease", &M::RequestAndPlayUIVoiceAutoRelease)
        .Method("GetPlayingVoiceSecLength", &M::GetPlayingVoiceSecLength)
        .Method("GetVoiceSecLength", &M::GetVoiceSecLength)
        .Method("RequestUIVoice", &M::RequestUIVoice)
        .Method("CheckUIVoicePlaying", &M::CheckUIVoicePlaying)
        .Method("PlayUIVoice", &M::PlayUIVoice, Defaults(false))
        .Method("StopUIVoice", &M::StopUIVoice, Defaults(0.0f))
        .Method("ReleaseUIVoice", &M::ReleaseUIVoice)
        .Method("StopAllUIVoice", &M::StopAllUIVoice)
        .Method("RequestInnerGameVoice", &M::RequestInnerGameVoice)
        .Method("PlayInnerGameVoice", &M::PlayInnerGameVoice, Defaults(false, 1.0f, ""))
        .Method("PlayInnerGamePriorityVoice", &M::PlayInnerGamePriorityVoice, Defaults(false, 1.0f, ""))
        .Method("StopInnerGameVoice", &M::StopInnerGameVoice)
        .Method("StopAllInnerGameVoice", &M::StopAllInnerGameVoice)
        .Method("StopRestInnerGameVoice", &M::StopRestInnerGameVoice)
        .Method("PauseAllInnerGameVoice", &M::PauseAllInnerGameVoice)
        .Method("UnpauseAllVoice", &M::UnpauseAllVoice)
        .Method("IsInnerVoicePlaying", &M::IsInnerVoicePlaying);
}
