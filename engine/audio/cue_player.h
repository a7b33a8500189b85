// Plays cues, any number at once. Volume, pitch, loop and controls reach new playbacks at once, running ones at
// UpdateAll.
#pragma once
#include "engine/audio/playback.h"

#include <memory>
#include <vector>

namespace tessel {

class CueSheet;

enum class PlayerStatus { Stopped, Preparing, Playing, Ended, Error };

class CuePlayer {
public:
    CuePlayer() = default;
    CuePlayer(const CuePlayer&) = delete;
    ~CuePlayer() { Stop(true); }

    void SetCue(const std::shared_ptr<CueSheet>& sheet, std::string cue); // does not keep the sheet alive
    void SetVolume(float volume);
    void SetPitchCents(float cents); // 1200 double the speed
    void SetLoop(bool loop);
    // Of the next playbacks only: those that run keep theirs. A scaler counts from the next change of volume on.
    void SetNext(bool loop, float scaler);
    void SetStartTime(int64_t ms) { m_StartMs = ms; }
    void SetControl(const std::string& name, float value); // a warning entry for one that the project does not name
    void UpdateAll();

    // Neither ends an earlier playback. None, and the status Error, when the sheet is gone or lacks the cue.
    std::shared_ptr<Playback> Start() { return Begin(false); }
    std::shared_ptr<Playback> Prepare() { return Begin(true); }

    // These three act on the playbacks that there are. With a fader, a stop that is not `atOnce` fades out.
    void Stop(bool atOnce);
    void Pause();
    void Resume();

    PlayerStatus Status() const;                              // Playing also while paused and until a fade-out ends
    bool IsPaused() const;                                    // it has playbacks, and all are paused
    bool IsFading() const;                                    // one of them fades out
    std::vector<std::shared_ptr<Playback>> Playbacks() const; // that are not over, oldest first

    void AttachFader() { m_HasFader = true; }
    void DetachFader(); // forgets both times
    void SetFadeIn(int ms) { m_FadeInMs = ms; }
    void SetFadeOut(int ms) { m_FadeOutMs = ms; }

private:
    struct Sound {
        std::shared_ptr<Playback> m_Playback;
        bool m_Loop;
        float m_Scaler, m_Volume;
    };
    std::shared_ptr<Playback> Begin(bool held);
    double FadeSeconds(int ms) const { return m_HasFader ? ms / 1000.0 : 0; }

    std::weak_ptr<CueSheet> m_Sheet;
    std::string m_Cue;
    Playback::Settings m_Settings;
    int64_t m_StartMs = 0;
    int m_FadeInMs = 0, m_FadeOutMs = 0;
    bool m_HasFader = false;
    PlayerStatus m_WhenSilent = PlayerStatus::Stopped;
    float m_Scaler = 1;
    std::vector<Sound> m_Sounds;
};

} // namespace tessel
