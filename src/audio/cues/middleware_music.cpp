// The music of MiddlewareAudioManager. mPlaying is the wish, m_pBGMInfo what was last asked for, the player the truth.
#include "src/audio/audio_manager.h"
#include "src/audio/cues/cue_sheet_audio_loader.h"
#include "src/audio/middleware_audio_manager.h"
#include "src/base/log/log_wrapper.h"

#include <algorithm>

// Each missing name ends here with its own error line, so no load is started for it.
void MiddlewareAudioManager::InitializeAndPlayBGM(const std::string& acb, const std::string& cue, int32_t id)
{
    LogWrapper::LogInfo("InitializeAndPlayBGM acb:" + acb + " cue:" + cue);
    if (acb.empty())
        return LogWrapper::LogError("InitializeAndPlayBGM: the default music has no sheet name");
    if (cue.empty())
        return LogWrapper::LogError("InitializeAndPlayBGM: the default music has no cue name");
    LoadDefaultBGMCue(acb, cue, id);
}

// The load is synchronous, so the caller stands still until the sheet is there. PlayBGM then finds
// the request in the cache, and BeginPlayBGM has no load to wait for.
void MiddlewareAudioManager::LoadDefaultBGMCue(const std::string& acb, const std::string& cue, int32_t id)
{
    if (m_pBGMAcbResClass.SyncLoadAcb(acb, false) != 0)
        return LogWrapper::LogError("默认BGM资源加载失败");
    const Sheet sheet = SheetOf(m_pBGMAcbResClass.GetResRequest(acb));
    if (!sheet)
        return LogWrapper::LogError("LoadDefaultBGMCue CueSheet 引用对象为空 acb:" + acb);
    if (!CheckCue(sheet, acb, cue, "LoadDefaultBGMCue "))
        return;
    if (AudioManager::HasInstance() && AudioManager::Instance()->IsStopPlayMiddlewareBgm())
        return LogWrapper::LogInfo("LoadDefaultBGMCue: the login has stopped the music, so it does not start");
    PlayBGM(id, acb, cue, 0);
}

// Only notes the wish; the start itself is left to BeginPlayBGM. The same cue of the same sheet,
// asked for again while under way, changes nothing, not even the fade.
void MiddlewareAudioManager::PlayBGM(int32_t nBGMId, const std::string& strAcb, const std::string& strCue,
                                     float fadeTime)
{
    if (strAcb.empty() || strCue.empty())
        return LogWrapper::LogError("PlayBGM strAcb is empty:", strAcb.empty(), "strCue is empty:", strCue.empty());
    if (!m_pBGMPlayer)
        return LogWrapper::LogError("PlayBGM: there is no music player before the manager has woken");
    const SimpleCuePlayer& player = *m_pBGMPlayer;
    LogWrapper::LogInfo("PlayBGM id:", nBGMId, "acb:", strAcb, "cue:", strCue, "fade:", fadeTime,
                        "volume:", player.Volume(), "mute:", player.Mute());
    // Music fading to its stop does not count as under way: PlayBGM during the fade of a StopBGM
    // must start the same cue anew, or it would die away.
    const bool isUnderWay = (player.IsPlaying() || player.IsPrepare() || player.IsWaitingPlay()) &&
                            !player.IsFadingStop() &&
                            // Else its load has failed, and what plays is the music before it.
                            m_pBGMAcbResClass.GetResourceState(strAcb) != ResState::Invalid;
    if (isUnderWay && strAcb == m_pBGMInfo.m_strAcb && strCue == m_pBGMInfo.m_strCue)
        return;
    // Set before the routine starts, which reads both after its load. A StopBGM or PauseBGM during
    // the load thus still has the last word.
    mPlaying = true;
    m_bBGMPaused = false;
    // Must come before m_pBGMInfo is overwritten, as the old name is known only there. Another cue
    // of the same sheet keeps the reference.
    if (strAcb != m_pBGMInfo.m_strAcb)
        m_pBGMAcbResClass.ReleaseAcb(m_pBGMInfo.m_strAcb, false);
    m_pBGMInfo = {strAcb, strCue, nBGMId};
    m_Tasks.Start(BeginPlayBGM(strAcb, strCue, fadeTime));
}

// The names are taken by value because the caller's strings may be gone once the routine goes on
// after its wait. After the load it compares itself with m_pBGMInfo, mPlaying, its turn and
// m_bBGMPaused, since each may have changed meanwhile.
tessel::Routine MiddlewareAudioManager::BeginPlayBGM(std::string acb, std::string cue, float fadeTime)
{
    const tessel::Turn turn = m_BGMLoads.Take();
    AcbResourceClass& cache = m_pBGMAcbResClass;
    if (!cache.GetResRequest(acb)) {
        co_await cache.AsyncLoadAcb(acb, false);
        cache.ReleaseAcb(acb, false); // several may have waited for it: the one reference is taken below
    }
    const Sheet sheet = SheetOf(cache.GetResRequest(acb));
    if (!sheet) {
        LogWrapper::LogError("BeginPlayBGM 异步加载失败 acb:" + acb);
        co_return;
    }
    // PlayBGM was called for another sheet during the wait. This routine gives up before it
    // touches the player, which belongs to the later wish.
    if (acb != m_pBGMInfo.m_strAcb) {
        LogWrapper::LogWarning("BeginPlayBGM drops", acb, cue, "as", m_pBGMInfo.m_strAcb, m_pBGMInfo.m_strCue,
                               "was asked for meanwhile");
        cache.ReleaseAcb(acb, false);
        co_return;
    }
    // The music takes its reference only when the sheet would otherwise be let go. A sheet loaded
    // by LoadDefaultBGMCue still has one and gets no second here.
    if (cache.GetResourceState(acb) == ResState::AutoRelease) {
        LogWrapper::LogInfo("BeginPlayBGM takes the sheet out of the auto-release pool, acb:" + acb);
        cache.SyncLoadAcb(acb, false);
    }
    // Checked only after the reference is taken: m_pBGMInfo still names this sheet, and the next
    // PlayBGM for another one gives it back.
    if (!mPlaying) {
        LogWrapper::LogWarning("BeginPlayBGM: the music was stopped while its sheet loaded, acb:" + acb);
        co_return;
    }
    if (!turn || !CheckCue(sheet, acb, cue)) // without a turn another cue of the sheet was asked for meanwhile
        co_return;
    // Both times must be set before Play, which reads the fade-out to end the old music and the
    // fade-in to start the new.
    m_pBGMPlayer->SetFadeInTime(fadeTime);
    m_pBGMPlayer->SetFadeOutTime(fadeTime);
    // PauseBGM came during the load. The cue is only put in place, and UnpauseBGM starts it from
    // 0.
    if (m_bBGMPaused)
        co_return m_pBGMPlayer->PlayLater(acb, sheet, cue, true);
    m_pBGMPlayer->MakeWay(); // music loops: one left beside the new would never end
    m_pBGMPlayer->Play(acb, sheet, cue, true, 1, 0);
}

void MiddlewareAudioManager::StopBGM(float fadeTime)
{
    // Cleared even without a player, so that a BeginPlayBGM still loading finds the music
    // unwanted.
    mPlaying = m_bBGMPaused = false;
    if (!m_pBGMPlayer)
        return;
    // Comes before Stop, which fades by this time. A fadeTime of 0.5 gives 500 and a fade; 0 gives
    // -1 and a stop at once.
    const int32_t fadeOutMs = m_pBGMPlayer->SetFadeOutTime(fadeTime);
    m_pBGMPlayer->SetFadeInTime(fadeTime);
    m_pBGMPlayer->Stop(fadeOutMs < 1);
}

void MiddlewareAudioManager::PauseBGM()
{
    if (!m_pBGMPlayer || !mPlaying) // the end of a pause would start stopped music anew
        return;
    // Needed besides the player's own pause: while a sheet loads, only this flag tells
    // BeginPlayBGM to hold the new cue back.
    m_bBGMPaused = true;
    m_pBGMPlayer->Pause();
}

void MiddlewareAudioManager::UnpauseBGM()
{
    // Cleared whether or not the player is paused, so that music still loading starts as soon as
    // it arrives.
    m_bBGMPaused = false;
    if (m_pBGMPlayer && m_pBGMPlayer->IsPause())
        m_pBGMPlayer->UnPause();
}

void MiddlewareAudioManager::SetBGMControlValue(const std::string& name, float value)
{
    // Held within 0 and 1: 1.7 becomes 1 and -0.2 becomes 0. A NaN fails the comparison and
    // becomes 0 too.
    if (m_pBGMPlayer && !name.empty())
        m_pBGMPlayer->SetControlValue(name, value > 0 ? std::min(value, 1.0f) : 0);
}

int64_t MiddlewareAudioManager::GetPlayingBGMTimeSyncedWithAudio() const
{
    // PlayBGM fills in the cue name only after it has found a player, so the name is tested in the
    // player's place. -1 also comes back while the cue has no playback yet.
    return m_pBGMInfo.m_strCue.empty() ? -1 : m_pBGMPlayer->GetTimeSyncedWithAudio(m_pBGMInfo.m_strCue);
}

int64_t MiddlewareAudioManager::GetPlayingBGMTotalTimeMs() const
{
    return m_pBGMPlayer ? m_pBGMPlayer->GetTotalTimeMs() : 0;
}

void MiddlewareAudioManager::LateUpdateBGMPlayer()
{
    if (m_pBGMPlayer) {
        m_pBGMPlayer->CleanRemovedCue();
        m_pBGMPlayer->UpdateAll();
    }
    // Outside the check for a player, as the cache needs its upkeep with or without one.
    m_pBGMAcbResClass.LateUpkeep();
}
