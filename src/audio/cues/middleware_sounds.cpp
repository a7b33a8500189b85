// The UI and in-game sounds of MiddlewareAudioManager: clicks and one-shots on a shared player, the others on pools.
#include "engine/data/text.h"
#include "src/audio/cues/cue_sheet_audio_loader.h"
#include "src/audio/middleware_audio_manager.h"
#include "src/base/log/log_wrapper.h"

namespace {
// Starting sizes only. GetFreeSoundSfxPlayer and GetFreeVoiceSfxPlayer add players to an exhausted
// pool when their caller allows it.
constexpr int kUiPlayers = 10, kInnerPlayers = 20, kVoicePlayers = 40;
}

void MiddlewareAudioManager::MakePlayers()
{
    for (int i = 0; i < kUiPlayers; ++i)
        AddSoundPlayer(false);
    for (int i = 0; i < kInnerPlayers; ++i)
        AddSoundPlayer(true);
    // Voice players get their fader here and keep it in the pool, since FreeVoiceSfxPlayer resets
    // them without detaching it. They follow the overall mute, not that of the sounds.
    for (int i = 0; i < kVoicePlayers; ++i)
        m_VoicePlayers.Add(std::make_unique<SimpleCuePlayer>(VoiceLevel(), mOverallMute)).AttachFader();
}

void MiddlewareAudioManager::AddSoundPlayer(bool bIsInnerPlayer)
{
    auto player = std::make_unique<SimpleCuePlayer>(SoundLevel(), IsSoundMuted());
    // SetInnerGameSoundPlaySpeed reaches just the players that exist at the time, so one added
    // later must pick up the speed here.
    if (bIsInnerPlayer)
        player->SetPlaySpeed(mInnerGameSoundPlaySpeed);
    SoundPlayers(bIsInnerPlayer).Add(std::move(player));
}

void MiddlewareAudioManager::LoadDefaultButtonSoundCue(const std::string& acb, const std::string& cue)
{
    m_DefaultAcbRes = LoadAudioSync(acb, LoadType::CueSheetAudio);
    const Sheet sheet = SheetOf(m_DefaultAcbRes);
    if (!sheet) {
        ReleaseRequest(m_DefaultAcbRes);
        return LogWrapper::LogError("默认按钮音效资源加载失败 acb:" + acb);
    }
    // Kept even if the cue check below fails: other cues of this sheet can still be played from
    // m_DefaultAcbRes.
    m_strDefaultAcb = acb;
    if (CheckCue(sheet, acb, cue, "LoadDefaultButtonSoundCue "))
        m_strDefaultCue = cue;
}

void MiddlewareAudioManager::DisposeDefaultSound()
{
    // Request and names go together. An empty cue name is what keeps the button callback silent
    // afterwards.
    ReleaseRequest(m_DefaultAcbRes);
    m_strDefaultAcb.clear();
    m_strDefaultCue.clear();
}

void MiddlewareAudioManager::Button_OnClickAudioCallback(tessel::AudioClip*)
{
    if (m_strDefaultCue.empty())
        return;
    m_pOneShotPlayer.SetCue(SheetOf(m_DefaultAcbRes), m_strDefaultCue);
    m_pOneShotPlayer.Start();
}

int32_t MiddlewareAudioManager::RequestUICueSheetSync(const std::string& acb)
{
    // The default sheet is held by m_DefaultAcbRes, outside this cache, so there is nothing to
    // load. 0 stands for success, as it does for SyncLoadAcb.
    return IsDefaultAcb(acb) ? 0 : pUISoundAcbResClass.SyncLoadAcb(acb, false);
}

void MiddlewareAudioManager::RequestUICueSheetAsync(const std::string& acb)
{
    if (!IsDefaultAcb(acb))
        m_Tasks.Start(pUISoundAcbResClass.AsyncLoadAcb(acb, false));
}

void MiddlewareAudioManager::SetAutoReleaseUICueSheet(const std::string& acb)
{
    // The default sheet took no reference from this cache in the request methods, so it has none
    // to give back.
    if (!IsDefaultAcb(acb))
        pUISoundAcbResClass.ReleaseAcb(acb, false);
}

void MiddlewareAudioManager::PlayUIAcbCueAutoRelease(const std::string& acb, const std::string& cue)
{
    m_Tasks.Start(BeginPlayCue(acb, cue));
}

void MiddlewareAudioManager::PlayUIAcbCueDontRelease(const std::string& acb, const std::string& cue)
{
    PlayUIAcbCueAutoRelease(acb, cue);
}

// Looks in the default sheet, then in the cache, and only then loads, with auto-release, so that
// no reference is left for anyone to give back. The names are copies, as the routine may outlive
// the call.
tessel::Routine MiddlewareAudioManager::BeginPlayCue(std::string acb, std::string cue)
{
    ResRequestPtr request = IsDefaultAcb(acb) ? m_DefaultAcbRes : pUISoundAcbResClass.GetResRequest(acb);
    if (!request) {
        co_await pUISoundAcbResClass.AsyncLoadAcb(acb, true);
        request = pUISoundAcbResClass.GetResRequest(acb);
    }
    const Sheet sheet = SheetOf(request);
    if (!sheet) {
        // Two cases: a request whose object is empty, or no request at all even after the load.
        LogWrapper::LogError((request ? "CueSheet 引用对象Obj为空 acb:" : "CueSheet 引用对象为空 acb:") + acb);
    } else if (CheckCue(sheet, acb, cue)) {
        m_pOneShotPlayer.SetCue(sheet, cue);
        m_pOneShotPlayer.Start();
    }
}

int32_t MiddlewareAudioManager::PlayUICue(const std::string& acb, const std::string& cue, bool isLoop, float scaler)
{
    return PlayCueByPlayer(false, acb, cue, isLoop, scaler);
}

int32_t MiddlewareAudioManager::PlayInnerCue(const std::string& acb, const std::string& cue, bool isLoop, float scaler)
{
    return PlayCueByPlayer(true, acb, cue, isLoop, scaler);
}

// Returns the id by which the sound can be stopped, or kNoPlay. Sheet and cue are checked before a
// player is taken, so a refused sound costs the pool nothing.
int32_t MiddlewareAudioManager::PlayCueByPlayer(bool bIsInnerPlayer, const std::string& acb, const std::string& cue,
                                                bool isLoop, float scaler)
{
    if (!AcceptCue(acb, cue))
        return kNoPlay;
    const Sheet sheet = FindSoundSheet(bIsInnerPlayer, acb);
    if (!sheet || !CheckCue(sheet, acb, cue))
        return kNoPlay;
    SimpleCuePlayer* player = GetFreeSoundSfxPlayer(AutoCreateSoundPlayer, bIsInnerPlayer);
    if (!player) {
        LogWrapper::LogError("没有足够的SimpleCuePlayer，音效播放失败");
        return kNoPlay;
    }
    player->Play(acb, sheet, cue, isLoop, scaler, 0);
    return player->playingId;
}

// A sheet that was not requested is an error; an in-game sound loads it all the same.
MiddlewareAudioManager::Sheet MiddlewareAudioManager::FindSoundSheet(bool bIsInnerPlayer, const std::string& acb)
{
    AcbResourceClass& cache = bIsInnerPlayer ? pInnerSoundAcbResClass : pUISoundAcbResClass;
    // The default sheet serves UI and in-game sounds alike, although neither cache holds it.
    if (Sheet sheet = SheetOf(IsDefaultAcb(acb) ? m_DefaultAcbRes : cache.GetResRequest(acb)))
        return sheet;
    const std::string which = tessel::Format("acb:{0} bIsInnerPlayer:{1}", acb, bIsInnerPlayer);
    LogWrapper::LogError("CueSheet 资源未预加载 引用对象为空 " + which);
    // A UI sound is given up here with a hint at the request that was needed. An in-game sound
    // goes on to a blocking load, which can be felt in the frame but lets the sound play.
    if (!bIsInnerPlayer) {
        TellSheetNotLoaded(acb, "RequestUICueSheetAsync");
        return nullptr;
    }
    cache.SyncLoadAcb(acb, false);
    Sheet sheet = SheetOf(cache.GetResRequest(acb));
    if (!sheet)
        LogWrapper::LogError("CueSheet 资源同步加载失败 引用对象为空 " + which);
    return sheet;
}

SimpleCuePlayer* MiddlewareAudioManager::GetFreeSoundSfxPlayer(bool autoCreate, bool bIsInnerPlayer)
{
    Pool& pool = SoundPlayers(bIsInnerPlayer);
    if (!pool.HasFree() && autoCreate)
        AddSoundPlayer(bIsInnerPlayer);
    // Both sound pools draw their ids from this one counter, while voices have their own, so a
    // sound's id must not be handed to StopVoice. Null means the pool is exhausted and was not
    // allowed to grow.
    return pool.HasFree() ? &pool.Take(NextId(mLastUsedSoundSfxPlayerIdx)) : nullptr;
}

// The two kinds end differently. A UI player is cut off and reset; an in-game one loses only its
// looping or paused playbacks, and a one-shot rings out while its player is already back in the
// pool.
void MiddlewareAudioManager::FreeSoundSfxPlayer(bool bIsInnerPlayer, SimpleCuePlayer& player)
{
    Pool& pool = SoundPlayers(bIsInnerPlayer);
    pool.Deactivate(player);
    if (bIsInnerPlayer) {
        player.StopEndless(); // without an id nobody could stop it later
        player.CleanRemovedCue();
    } else {
        player.ReSet(true, true);
    }
    pool.PutBack(player);
}

bool MiddlewareAudioManager::StopUICue(int32_t playingId)
{
    SimpleCuePlayer* player = m_UIPlayers.Find(playingId);
    if (player)
        FreeSoundSfxPlayer(false, *player);
    return player != nullptr;
}

void MiddlewareAudioManager::RequestInnerGameSoundSync(const std::vector<std::string>& acbs, int32_t)
{
    for (const std::string& acb : acbs)
        pInnerSoundAcbResClass.SyncLoadAcb(acb, false);
}

void MiddlewareAudioManager::RequestInnerGameSoundASync(const std::string& acb)
{
    m_Tasks.Start(pInnerSoundAcbResClass.AsyncLoadAcb(acb, false));
}

// Ends a loop or a paused sound. A running one-shot rings out, but its id is given up all the
// same.
bool MiddlewareAudioManager::StopInnerGameSfx(int32_t playingId)
{
    SimpleCuePlayer* player = m_InnerPlayers.Find(playingId);
    if (player)
        FreeSoundSfxPlayer(true, *player);
    return player != nullptr;
}

// Stops one cue and leaves the player active with its id, for the other cues it may be playing.
// PeekActivePlayer collects it once nothing is left.
bool MiddlewareAudioManager::StopInnerSfxCue(int32_t playingId, const std::string& cue)
{
    SimpleCuePlayer* player = m_InnerPlayers.Find(playingId);
    if (player)
        player->StopCue(cue);
    return player != nullptr;
}

void MiddlewareAudioManager::StopAllInnerGameSound()
{
    // The loop takes players out of the pool as it goes, so Active must yield a list that does not
    // change under it. The same holds for the other loops that free players.
    for (SimpleCuePlayer* player : m_InnerPlayers.Active())
        FreeSoundSfxPlayer(true, *player);
}

void MiddlewareAudioManager::PauseAllInnerGameSfx()
{
    // Remembers who was active at the pause, so that UnpauseAllSfx wakes these and not sounds
    // begun later.
    m_PlayerToPause = m_InnerPlayers.Active();
    for (SimpleCuePlayer* player : m_PlayerToPause)
        player->Pause();
}

void MiddlewareAudioManager::UnpauseAllSfx()
{
    // The list is emptied as it is read, so a second call without a new pause does nothing.
    for (SimpleCuePlayer* player : std::exchange(m_PlayerToPause, {}))
        player->UnPause();
}

void MiddlewareAudioManager::SetInnerGameSoundPlaySpeed(float speed)
{
    if (speed == mInnerGameSoundPlaySpeed || !AcceptSpeed(speed))
        return;
    mInnerGameSoundPlaySpeed = speed;
    // Free players are included because Play keeps the speed a player already has, and in-game
    // players are not reset on their way back to the pool.
    for (SimpleCuePlayer* player : m_InnerPlayers.ActiveAndFree())
        player->SetPlaySpeed(speed);
}

// The sounds are stopped before the cache drops their sheets. In-game voices and their sheets go
// too.
void MiddlewareAudioManager::ClearInnerGameAudio()
{
    StopAllInnerGameSound();
    pInnerSoundAcbResClass.ClearAllAcbResource();
    ClearInnerVoice();
}

// Ended playbacks are dropped and pending changes handed on before the player is judged. IsValid
// does not ask about a pause, so a paused sound is not collected while its player still counts as
// playing.
void MiddlewareAudioManager::PeekActivePlayer(bool bIsInnerPlayer)
{
    for (SimpleCuePlayer* player : SoundPlayers(bIsInnerPlayer).Active()) {
        player->CleanRemovedCue();
        player->UpdateAll();
        if (!player->IsValid())
            FreeSoundSfxPlayer(bIsInnerPlayer, *player);
    }
}

void MiddlewareAudioManager::LateUpdateSoundPlayer()
{
    // Reading the flag clears it, so changes reach the shared player once however many were made
    // in the frame.
    if (std::exchange(m_bPlayerNeedToUpAll, false))
        m_pOneShotPlayer.UpdateAll();
    PeekActivePlayer(true);
    PeekActivePlayer(false);
    for (SimpleCuePlayer* player : m_InnerPlayers.Free()) // they may still ring
        player->UpdateAll();
    // In-game sheets are not tended here: the loads in this file hold references to them until
    // ClearInnerGameAudio drops them together.
    pUISoundAcbResClass.LateUpkeep();
}
