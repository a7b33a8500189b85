// One player of the middleware, with what that lacks: a fade-out before the next cue starts, and a pause that fades out
// and later starts anew where it was. Changes reach running sounds at UpdateAll.
#pragma once
#include "engine/audio/cue_player.h"
#include "engine/core/turn.h"
#include "src/audio/audio_common.h"

class SimpleCuePlayer {
public:
    using Sheet = std::shared_ptr<tessel::CueSheet>; // never kept alive by the player

    SimpleCuePlayer(float volume, bool mute);

    // Without a fade-out time what plays goes on. `scaler` is this sound's own, from the next change of volume or mute.
    void Play(std::string acb, const Sheet& sheet, std::string cue, bool isLoop, float scaler, int64_t startTimeMs);
    void PlayLater(std::string acb, const Sheet& sheet, std::string cue, bool isLoop); // at the end of a pause
    void ImmediatePlay(std::string acb, const Sheet& sheet, std::string cue, bool isLoop, float scaler,
                       int64_t startTimeMs);
    void MakeWay(); // before Play: ends whatever that would leave sounding or paused beside the new cue
    void Stop(bool ignoresReleaseTime);
    void StopCue(const std::string& cue);
    void StopEndless(); // what loops or is paused; the rest rings out
    void Pause();
    void UnPause();
    void ReSet(bool ignoresReleaseTime, bool bDetachFader);

    void Prepare(std::string acb, const Sheet& sheet, std::string cue); // held back until PlayCue
    bool AllCueIsPreparePlaying() const;
    tessel::Routine PlayCue(std::string cue); // must not outlive the player

    bool IsPlaying() const;
    bool IsPrepare() const;
    bool IsPause() const { return m_Phase == Phase::Pauses || m_Player.IsPaused(); }
    bool IsWaitingPlay() const { return m_Phase == Phase::FadesOutFirst; }
    bool IsFadingStop() const { return (m_Phase == Phase::FadesToStop || m_Phase == Phase::Pauses) && IsFadingOut(); }
    bool IsValid() const; // its pool must not take it back

    const std::string& PlayAcb() const { return m_strPlayAcb; }
    const std::string& PlayCueName() const { return m_strPlayCue; }
    int64_t GetTimeSyncedWithAudio(const std::string& cue) const; // ms; -1 without a playback of it
    int64_t GetTotalTimeMs();                                     // 0 when it cannot be read

    float Volume() const { return m_Volume; }
    void SetVolume(float volume);
    bool Mute() const { return m_Mute; }
    void SetMute(bool mute);
    float PlaySpeed() const { return m_Pitch; }
    void SetPlaySpeed(float speed);
    void SetControlValue(const std::string& name, float value);
    void SetParam(bool isLoop, float scaler, float speed);

    void AttachFader();
    void DetachFader();
    int32_t SetFadeOutTime(float seconds); // answers the milliseconds it now uses, -1 for none
    void SetFadeInTime(float seconds);

    void UpdateAll();
    void CleanRemovedCue();

    int32_t playingId = 0;

private:
    // What was asked of it last. A cue that has run out leaves its phase as it is.
    enum class Phase {
        Free,
        FadesOutFirst, // then the current cue starts
        Plays,         // or is held by the middleware, which knows where to go on
        Pauses,        // faded out; starts anew at m_lFadePauseMs
        FadesToStop
    };
    void Enter(Phase phase);
    bool CanFadeOutFirst() const;
    tessel::Routine PlayTask(int64_t startTimeMs);
    void SetCurrent(std::string acb, const Sheet& sheet, std::string cue);
    void StartCurrent(int64_t startTimeMs);
    void Silence(bool atOnce);
    void FadeIntoPause();
    void RecordPlayback(std::shared_ptr<tessel::Playback> playback);
    std::shared_ptr<tessel::Playback> FindPlayback(const std::string& cue) const; // none with an error line
    bool IsFadingOut() const { return IsPlaying() && m_Player.IsFading(); }
    void CalPlayTotalTimeMs();

    tessel::CuePlayer m_Player;
    std::string m_strPlayAcb, m_strPlayCue;
    std::weak_ptr<tessel::CueSheet> m_pAcbObj;
    std::map<std::string, std::shared_ptr<tessel::Playback>> m_dicPlayback; // the last of each cue
    int64_t m_lTotalTimeMs = 0;                                             // 0: not read yet

    float m_Volume = 1, m_VolumeScaler = 1, m_Pitch = 1;
    bool m_Mute = false, m_bIsLoop = false, m_bNeedToUpAll = false;
    int32_t m_nFadeOutTimeMs = 0, m_nFadeInTimeMs = 0; // 0: none

    Phase m_Phase = Phase::Free;
    int64_t m_lFadePauseMs = 0;
    tessel::Turns m_Starts; // of the cue that waits for a fade-out
    OwnedTasks m_Tasks;
};
