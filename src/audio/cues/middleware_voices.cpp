// The voices of MiddlewareAudioManager. UI voices and in-game ones share one pool, and have a cache each.
#include "engine/audio/cue_sheet.h"
#include "src/audio/cues/cue_sheet_audio_loader.h"
#include "src/audio/middleware_audio_manager.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/random_helper.h"

namespace {

// Empty, with an error line, when there is none.
std::string GetRandomVoiceCue(const tessel::CueSheet& sheet, const std::string& acb)
{
    const auto& cues = sheet.Cues();
    if (cues.empty()) {
        LogWrapper::LogError("GetRandomVoiceCue pCueInfoList is null strAcbName:" + acb);
        return "";
    }
    // Relies on RandomNumber leaving out its upper bound: for 3 cues it is called with 0 and 3,
    // and only 0 to 2 are valid places.
    const std::string& cue = cues[BaseUtil::RandomHelper::RandomNumber(0, static_cast<int32_t>(cues.size()))].m_Name;
    LogWrapper::LogInfo("GetRandomVoiceCue strAcbName:" + acb + " random cue:" + cue);
    return cue;
}

} // namespace

SimpleCuePlayer* MiddlewareAudioManager::GetFreeVoiceSfxPlayer(bool autoCreate)
{
    // A player added here has no fader yet; SetFadeOutTime attaches one when StopVoice asks for a
    // fade.
    if (!m_VoicePlayers.HasFree() && autoCreate)
        m_VoicePlayers.Add(std::make_unique<SimpleCuePlayer>(VoiceLevel(), mOverallMute));
    return m_VoicePlayers.HasFree() ? &m_VoicePlayers.Take(NextId(mLastUsedVoiceSfxPlayerIdx)) : nullptr;
}

void MiddlewareAudioManager::FreeVoiceSfxPlayer(SimpleCuePlayer& player)
{
    // Must come before ReSet, which sets playingId to 0. It also keeps a rule ClearInnerVoice
    // needs: the set holds no id of a freed player.
    m_InnerActiveVoicePlayerIdSet.erase(player.playingId);
    m_VoicePlayers.Deactivate(player);
    player.ReSet(true, false);
    m_VoicePlayers.PutBack(player);
}

void MiddlewareAudioManager::RequestUIVoice(const std::string& acb, bool bAutoRelease)
{
    m_Tasks.Start(m_pUIVoiceAcbResClass.AsyncLoadAcb(acb, bAutoRelease));
}

void MiddlewareAudioManager::ReleaseUIVoice(const std::string& acb, bool bForceRelease)
{
    m_pUIVoiceAcbResClass.ReleaseAcb(acb, bForceRelease);
}

// The id may come back before anything is heard, as the sheet may still have to load. It can be
// given to StopVoice right away and then cancels the start.
int32_t MiddlewareAudioManager::PlayUIVoiceCue(const std::string& acb, const std::string& cue, bool bAutoRelease)
{
    return AcceptCue(acb, cue) ? BeginUIVoice(acb, cue, bAutoRelease) : kNoPlay;
}

int32_t MiddlewareAudioManager::PlayRandomUIVoiceCue(const std::string& acb)
{
    // The empty cue name makes StartUIVoice draw one, which has to wait until the sheet is loaded
    // and its cues are known.
    return acb.empty() ? kNoPlay : BeginUIVoice(acb, "", true);
}

// Takes the player first, because the caller needs an id at once even if the sheet is still to be
// loaded. A loaded sheet starts here, any other in PlayUIVoiceCueTask.
int32_t MiddlewareAudioManager::BeginUIVoice(const std::string& acb, const std::string& cue, bool bAutoRelease)
{
    SimpleCuePlayer* player = GetFreeVoiceSfxPlayer(false);
    if (!player) {
        LogWrapper::LogError("没有足够的SimpleCuePlayer，语音播放失败");
        return kNoPlay;
    }
    const int32_t playingId = player->playingId;
    if (const Sheet sheet = SheetOf(m_pUIVoiceAcbResClass.GetResRequest(acb)))
        return StartUIVoice(*player, sheet, acb, cue) ? playingId : kNoPlay;
    // Must precede the routine, which ends the wait. Until then it keeps LateUpdateVoicePlayer
    // from collecting a player that plays nothing yet.
    m_VoicePlayers.BeginWait(playingId);
    m_Tasks.Start(PlayUIVoiceCueTask(acb, cue, bAutoRelease, playingId));
    return playingId;
}

// Frees the player when there is nothing to play.
bool MiddlewareAudioManager::StartUIVoice(SimpleCuePlayer& player, const Sheet& sheet, const std::string& acb,
                                          const std::string& cue)
{
    const std::string chosen = cue.empty() ? GetRandomVoiceCue(*sheet, acb) : cue;
    if (chosen.empty() || !CheckCue(sheet, acb, chosen)) {
        FreeVoiceSfxPlayer(player);
        return false;
    }
    player.Play(acb, sheet, chosen, false, 1, 0);
    return true;
}

tessel::Routine MiddlewareAudioManager::PlayUIVoiceCueTask(std::string acb, std::string cue, bool bAutoRelease,
                                                           int32_t playingId)
{
    co_await m_pUIVoiceAcbResClass.AsyncLoadAcb(acb, bAutoRelease);
    const Sheet sheet = SheetOf(m_pUIVoiceAcbResClass.GetResRequest(acb));
    // Asked before the sheet is looked at, so the wait ends whatever the load brought. After a
    // failed load the player is neither waiting nor valid, and LateUpdateVoicePlayer collects it.
    const bool isWanted = m_VoicePlayers.EndWait(playingId);
    if (!sheet) {
        LogWrapper::LogError("加载 cuesheet :" + acb + " 失败");
    } else if (isWanted) {
        // A wait that was still on means the player has not been freed, which is why Find is used
        // without a check.
        StartUIVoice(*m_VoicePlayers.Find(playingId), sheet, acb, cue);
    } else {
        LogWrapper::LogInfo("CueSheet :" + acb + " Cue: " + cue + "被停止播放");
        if (!bAutoRelease) // else it holds no reference, and would take somebody else's
            m_pUIVoiceAcbResClass.ReleaseAcb(acb, false);
    }
}

void MiddlewareAudioManager::RequestInnerGameVoice(const std::string& acb)
{
    if (!acb.empty())
        m_Tasks.Start(m_pInnerVoiceAcbResClass.AsyncLoadAcb(acb, false));
}

// Loads nothing itself, unlike an in-game sound: RequestInnerGameVoice must have been called and
// its load finished, else the voice is refused with kNoPlay.
int32_t MiddlewareAudioManager::PlayCueInnerVoice(const std::string& acb, const std::string& cue, bool isLoop,
                                                  float scaler)
{
    if (!AcceptCue(acb, cue))
        return kNoPlay;
    const Sheet sheet = SheetOf(m_pInnerVoiceAcbResClass.GetResRequest(acb));
    if (!sheet) {
        LogWrapper::LogError("PlayCueInnerVoice CueSheet 资源未加载 acb:" + acb +
                             " state:" + NameOf(m_pInnerVoiceAcbResClass.GetResourceState(acb)));
        TellSheetNotLoaded(acb, "RequestInnerGameVoice");
        return kNoPlay;
    }
    // The cue is checked first, so that a wrong name takes no player out of the pool.
    SimpleCuePlayer* player = CheckCue(sheet, acb, cue) ? GetFreeVoiceSfxPlayer(AutoCreateVoicePlayer) : nullptr;
    if (!player)
        return kNoPlay;
    player->Play(acb, sheet, cue, isLoop, scaler, 0);
    // UI and in-game voices share the pool; this set is how ClearInnerVoice tells them apart.
    m_InnerActiveVoicePlayerIdSet.insert(player->playingId);
    return player->playingId;
}

void MiddlewareAudioManager::StopVoice(int32_t playingId, float fadeOutTime)
{
    SimpleCuePlayer* player = m_VoicePlayers.Find(playingId);
    if (!player)
        return;
    // fadeOutTime is in milliseconds, the player wants seconds: 500 becomes 0.5 and fades. 0.5 is
    // less than a whole millisecond, gives -1 and stops at once, as 0 does.
    const bool fades = fadeOutTime > 0 && player->SetFadeOutTime(fadeOutTime / 1000) > 0;
    player->Stop(!fades);
    // Cancels a start whose sheet still loads. The player is not freed here, so a fade can finish;
    // LateUpdateVoicePlayer collects it afterwards.
    m_VoicePlayers.EndWait(playingId);
}

// Cuts off UI and in-game voices alike, without a fade.
void MiddlewareAudioManager::StopAllVoice()
{
    for (SimpleCuePlayer* player : m_VoicePlayers.Active())
        FreeVoiceSfxPlayer(*player);
}

void MiddlewareAudioManager::ClearInnerVoice()
{
    // The set is emptied before the loop because FreeVoiceSfxPlayer erases from it, which would
    // break a walk over the set itself. Each id in it belongs to an active player, so Find is not
    // checked.
    for (int32_t playingId : std::exchange(m_InnerActiveVoicePlayerIdSet, {}))
        FreeVoiceSfxPlayer(*m_VoicePlayers.Find(playingId));
    m_pInnerVoiceAcbResClass.ClearAllAcbResource();
}

float MiddlewareAudioManager::GetPlayingVoiceSecLength(int32_t playingId) const
{
    const SimpleCuePlayer* player = m_VoicePlayers.Find(playingId);
    return player ? GetVoiceSecLength(player->PlayAcb(), player->PlayCueName()) : -1;
}

// Looks only in the cache of UI voices and loads nothing. -1 means that the sheet or the cue is
// not there.
float MiddlewareAudioManager::GetVoiceSecLength(const std::string& acb, const std::string& cue) const
{
    const Sheet sheet = SheetOf(m_pUIVoiceAcbResClass.GetResRequest(acb));
    const tessel::CueInfo* info = sheet ? sheet->Find(cue) : nullptr;
    // Integer division drops the rest: 2900 ms gives 2 and 999 ms gives 0.
    const int64_t wholeSeconds = info ? info->m_LengthMs / 1000 : -1;
    return static_cast<float>(wholeSeconds);
}

float MiddlewareAudioManager::GetVoiceSecLengthSyncReq(const std::string& acb, const std::string& cue)
{
    // Blocks until the sheet is loaded, and asks for auto-release, so the caller has no reference
    // to give back.
    if (!acb.empty() && !cue.empty())
        m_pUIVoiceAcbResClass.SyncLoadAcb(acb, true);
    return GetVoiceSecLength(acb, cue);
}

void MiddlewareAudioManager::LateUpdateVoicePlayer()
{
    for (SimpleCuePlayer* player : m_VoicePlayers.Active()) {
        player->CleanRemovedCue();
        // A player waiting for its sheet is not valid yet but must stay, or its id would be dead
        // before the voice starts.
        if (player->IsValid() || m_VoicePlayers.IsWaiting(player->playingId))
            player->UpdateAll();
        else
            FreeVoiceSfxPlayer(*player);
    }
    m_pUIVoiceAcbResClass.LateUpkeep();
}
