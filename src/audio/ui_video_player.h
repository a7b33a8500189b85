// Plays one movie after another in the UI, with the subtitles of the current language. It adds the engine's movie
// component to its own object, and follows that one's status in every frame.
#pragma once
#include "engine/core/delegate.h"
#include "engine/scene/component.h"

#include <functional>
#include <string>
#include <vector>

namespace tessel {
class MoviePlayer;
}

// What scripts are told: of the movie that was asked for, and of the movie component.
enum class EVideoStatus { None, Stop, PlayEnd, Preparing, Playing, Paused, Stoping };
enum class EPlayerStatus { None, Stop, PlayEnd, WaitPrepPlay, Playing, Paused, StopPlaying, Destorying };

class UIVideoPlayer : public tessel::Component {
public:
    using SubtitleChangeCBDelegate = tessel::Delegate<void(const std::string& strSubtitle)>;
    // Comes once, and may start the next movie. A broken movie counts as stopped.
    using PlayEndOrStopCBDelegate = tessel::Delegate<void(bool bIsStop, const std::string& strResName)>;

    bool PlayMovie(const std::string& strResName, bool bLoop = false, bool bPlayEndAutoStop = false,
                   SubtitleChangeCBDelegate pSubtitleCB = {}, PlayEndOrStopCBDelegate pPlayOrStopCB = {});
    void Stop();
    bool Pause(bool sw);
    void SetPlayEndAutoStop(bool bPlayEndAutoStop) { m_bPlayEndAutoStop = bPlayEndAutoStop; }

    bool CanPlay() const;
    bool CanStop() const;
    int32_t GetVideoStatus() const { return static_cast<int32_t>(VideoStatus()); }
    int32_t GetPlayerStatus() const { return static_cast<int32_t>(PlayerStatus()); }
    bool CheckVideoStatus(int32_t nStatus) const { return nStatus == GetVideoStatus(); }
    bool CheckPlayerStatus(int32_t nStatus) const { return nStatus == GetPlayerStatus(); }

    // Of the movie that was asked for last; another one begins without them.
    void SetVolume(float volume), SetExtraAudioVolume(float volume), SetSpeed(float fSpeed);

    // The player neither seeks nor has tracks: what scripts call for that does nothing.
    int64_t GetVideoTotalMS() const { return 0; }
    int64_t GetCurPlayMS() const { return 0; }
    void SetPlayTo(int64_t /*ms*/) {}
    void SetSubAudioTrack(int32_t /*track*/) {}
    void SetExtraAudioTrack(int32_t /*track*/) {}

    void OnEnable() override;
    void OnFrame() override;

private:
    enum class Phase {
        Idle,
        Replacing, // the component of another movie is still there
        Preparing,
        Playing,
        Paused,
        Stopping,
        Stopped,
        Ended
    };
    struct Status {
        EVideoStatus m_Video;
        EPlayerStatus m_Player;
    };
    static Status StatusIn(Phase phase);
    EVideoStatus VideoStatus() const { return StatusIn(m_Phase).m_Video; }
    EPlayerStatus PlayerStatus() const { return StatusIn(m_Phase).m_Player; }

    using Setting = std::function<void(tessel::MoviePlayer&)>;
    void Set(Setting setting);

    void Enter(Phase phase);
    bool AddMovieComponent();
    void Replace();
    void Begin();
    void Follow();
    void Finish(Phase how);
    static tessel::Routine TellStopped(tessel::Ref<UIVideoPlayer> self);
    void MovieSubtitleChangeCallback(std::string_view subtitle);

    Phase m_Phase = Phase::Idle;
    tessel::Ref<tessel::MoviePlayer> m_pVideoPlayer;
    std::vector<Setting> m_ForNext; // made while the component of another movie was still there
    std::string m_strResName;
    bool m_bLoop = false, m_bPlayEndAutoStop = false;
    SubtitleChangeCBDelegate m_pSubTitleCallback;
    PlayEndOrStopCBDelegate m_pPlayEndOrStopCallback;
};

void DescribeUIVideoPlayer();
