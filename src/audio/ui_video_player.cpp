/*
 * Takes a movie component from request to end through one phase, from which both statuses told to
 * scripts are derived. PlayMovie only records the request and enters Preparing or Replacing. The
 * frames do the rest: they add a component once the old one is gone, begin when it has started,
 * and follow its status until Finish calls the end callback. Stop also only asks; its end is told
 * later, by a frame, by the task begun on entering Stopping, or on being enabled again.
 */
#include "src/audio/ui_video_player.h"

#include "engine/audio/movie_player.h"
#include "src/audio/audio_common.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/tasks/task_manager.h"
#include "src/resource/settings/localization.h"

#include <bit>

using tessel::MovieStatus;

namespace {

std::string Tag(const char* operation, const char* text)
{
    return std::string("[UIVideoPlayer::") + operation + "]" + text;
}

const char* NameOf(EVideoStatus status)
{
    // The enum value is the index, so the order must stay that of EVideoStatus: Preparing is 3 and
    // picks the fourth name.
    constexpr const char* names[] = {"None", "Stop", "PlayEnd", "Preparing", "Playing", "Paused", "Stoping"};
    return names[static_cast<int>(status)];
}

const char* NameOf(EPlayerStatus status)
{
    // Same rule for EPlayerStatus: Destorying is 7, the last name here.
    constexpr const char* names[] = {"None",    "Stop",   "PlayEnd",     "WaitPrepPlay",
                                     "Playing", "Paused", "StopPlaying", "Destorying"};
    return names[static_cast<int>(status)];
}

template <class S>
void LogChange(const char* operation, S before, S now)
{
    // A phase change may move just one of the two statuses: from Replacing to Preparing the video
    // status stays Preparing, and only the player's change is logged.
    if (before != now)
        LogWrapper::LogInfo(Tag(operation, " from: "), NameOf(before), " to: ", NameOf(now));
}

std::string MoviePath(const std::string& strResName) // empty, with an error line, when there is none
{
    std::string path = MediaFilePath(strResName);
    if (path.empty())
        LogWrapper::LogError("m_strResName is invalid m_strResName: ", strResName);
    return path;
}

} // namespace

UIVideoPlayer::Status UIVideoPlayer::StatusIn(Phase phase)
{
    switch (phase) {
    case Phase::Idle:
        return {EVideoStatus::None, EPlayerStatus::None};
    case Phase::Replacing:
        return {EVideoStatus::Preparing, EPlayerStatus::Destorying};
    case Phase::Preparing:
        return {EVideoStatus::Preparing, EPlayerStatus::WaitPrepPlay};
    case Phase::Playing:
        return {EVideoStatus::Playing, EPlayerStatus::Playing};
    case Phase::Paused:
        return {EVideoStatus::Paused, EPlayerStatus::Paused};
    case Phase::Stopping:
        return {EVideoStatus::Stoping, EPlayerStatus::StopPlaying};
    case Phase::Stopped:
        return {EVideoStatus::Stop, EPlayerStatus::Stop};
    case Phase::Ended:
        return {EVideoStatus::PlayEnd, EPlayerStatus::PlayEnd};
    }
    // Reached only with a value outside the enum; both members are then zero, which is None.
    return {};
}

void UIVideoPlayer::Enter(Phase phase)
{
    // The new phase is in place before anything is logged or started, and the old one is kept only
    // for the comparison.
    const Status before = StatusIn(std::exchange(m_Phase, phase)), now = StatusIn(phase);
    LogChange("ChangePlayerStatus", before.m_Player, now.m_Player);
    LogChange("ChangeVideoStatus", before.m_Video, now.m_Video);
    // Only Stopping needs the task. Without a task manager the end is left to OnFrame and
    // OnEnable.
    if (TaskManager* tasks = phase == Phase::Stopping ? TaskManager::Instance() : nullptr)
        tasks->StartTask(TellStopped(this));
}

// Also while it is hidden: else who shows it for the next movie would hear only then of the last one's end.
tessel::Routine UIVideoPlayer::TellStopped(tessel::Ref<UIVideoPlayer> self)
{
    co_await tessel::NextFrame{};
    // During the wait the object may have gone, or a frame may have finished the stop and its
    // callback begun another movie. The phase is then no longer Stopping, and there is nothing to
    // tell.
    if (self && self->m_Phase == Phase::Stopping)
        self->OnFrame();
}

bool UIVideoPlayer::PlayMovie(const std::string& strResName, bool bLoop, bool bPlayEndAutoStop,
                              SubtitleChangeCBDelegate pSubtitleCB, PlayEndOrStopCBDelegate pPlayOrStopCB)
{
    if (strResName.empty()) {
        LogWrapper::LogError(Tag("PlayMovie", " strResName invalid"));
        return false;
    }
    // A movie still stopping is refused too, so its end callback is not overwritten before it has
    // been called.
    if (!CanPlay()) {
        LogWrapper::LogWarning(Tag("PlayMovie", " not can play video status: "), NameOf(VideoStatus()),
                               " player status: ", NameOf(PlayerStatus()));
        return false;
    }
    if (MoviePath(strResName).empty()) // now: a change of movie adds its component too late to refuse
        return false;
    // The loop flag is given to a component only when it is added, so the same movie with another
    // loop flag needs a new component as well.
    const bool isSame = strResName == m_strResName && bLoop == m_bLoop;
    m_strResName = strResName;
    m_bLoop = bLoop;
    m_bPlayEndAutoStop = bPlayEndAutoStop;
    m_pSubTitleCallback = std::move(pSubtitleCB);
    m_pPlayEndOrStopCallback = std::move(pPlayOrStopCB);
    // Settings may be left from a replacement that was stopped before its component was added;
    // they belonged to that movie.
    m_ForNext.clear();
    if (m_pVideoPlayer && !isSame) {
        tessel::Destroy(m_pVideoPlayer.Get()); // the new one is added when it is gone
        Enter(Phase::Replacing);
        return true;
    }
    if (!m_pVideoPlayer && !AddMovieComponent())
        return false;
    Enter(Phase::Preparing);
    return true;
}

bool UIVideoPlayer::AddMovieComponent()
{
    // Checked again because a replacement gets here frames after PlayMovie made its own check.
    if (MoviePath(m_strResName).empty())
        return false;
    m_pVideoPlayer = GetOwner()->Add<tessel::MoviePlayer>();
    if (!m_pVideoPlayer) {
        LogWrapper::LogError(Tag("AddMovieComponent", " AddComponent Error"));
        return false;
    }
    // Begin calls Play itself, after the path and the subtitles are set.
    m_pVideoPlayer->SetPlayOnStart(false);
    m_pVideoPlayer->SetLoop(m_bLoop);
    // Applied in the order they were made, so of two volumes the later one holds. The list is
    // empty afterwards.
    for (const Setting& set : std::exchange(m_ForNext, {}))
        set(*m_pVideoPlayer);
    return true;
}

void UIVideoPlayer::Stop()
{
    if (m_Phase == Phase::Replacing) { // there will be nothing to stop
        // With the reference dropped, OnFrame goes straight to Finish, and Replace is not reached
        // to add the movie that was asked for.
        m_pVideoPlayer = nullptr;
        return Enter(Phase::Stopping);
    }
    if (!CanStop())
        return;
    if (!m_pVideoPlayer)
        return LogWrapper::LogError(Tag("Stop", " m_pVideoPlayer null"));
    m_pVideoPlayer->Stop();
    Enter(Phase::Stopping);
}

bool UIVideoPlayer::Pause(bool sw)
{
    if (!m_pVideoPlayer) {
        LogWrapper::LogError(Tag("Pause", " m_pVideoPlayer null"));
        return false;
    }
    // Pausing needs Playing and resuming needs Paused, so a second Pause(true) in a row fails and
    // changes nothing.
    if (m_Phase != (sw ? Phase::Playing : Phase::Paused)) {
        const char* text = sw ? " VideoStatus is not playing status: " : " VideoStatus is not Paused status: ";
        LogWrapper::LogError(Tag("Pause", text), NameOf(VideoStatus()));
        return false;
    }
    m_pVideoPlayer->Pause(sw);
    Enter(sw ? Phase::Paused : Phase::Playing);
    LogWrapper::LogInfo(Tag("Pause", " sw: "), sw);
    return true;
}

bool UIVideoPlayer::CanPlay() const
{
    return m_Phase == Phase::Idle || m_Phase == Phase::Stopped || m_Phase == Phase::Ended;
}

bool UIVideoPlayer::CanStop() const
{
    return m_Phase == Phase::Preparing || m_Phase == Phase::Playing || m_Phase == Phase::Paused;
}

void UIVideoPlayer::SetVolume(float volume)
{
    // The value is captured by copy, since the setting may be kept until the next component
    // exists.
    Set([=](tessel::MoviePlayer& player) { player.SetVolume(volume); });
}

void UIVideoPlayer::SetExtraAudioVolume(float volume)
{
    Set([=](tessel::MoviePlayer& player) { player.SetExtraVolume(volume); });
}

void UIVideoPlayer::SetSpeed(float fSpeed)
{
    Set([=](tessel::MoviePlayer& player) { player.SetSpeed(fSpeed); });
}

void UIVideoPlayer::Set(Setting setting)
{
    // This test comes first because the old component may still be there and would take a volume
    // meant for the next movie. In the other phases a setting made without a component is dropped.
    if (m_Phase == Phase::Replacing)
        m_ForNext.push_back(std::move(setting));
    else if (m_pVideoPlayer)
        setting(*m_pVideoPlayer);
}

void UIVideoPlayer::OnEnable()
{
    if (m_Phase == Phase::Stopping) // it was hidden right after its Stop: who shows it again may play at once
        OnFrame();
}

void UIVideoPlayer::OnFrame()
{
    // While replacing, a missing component is the signal to go on, so this comes before the null
    // test. Elsewhere only Stopping has something left to do without one. Paused is not followed
    // at all.
    if (m_Phase == Phase::Replacing)
        Replace();
    else if (!m_pVideoPlayer)
        return m_Phase == Phase::Stopping ? Finish(Phase::Stopped) : void();
    else if (m_Phase == Phase::Preparing)
        Begin();
    else if (m_Phase == Phase::Playing || m_Phase == Phase::Stopping)
        Follow();
}

void UIVideoPlayer::Replace()
{
    // Waits, over several frames if need be, until the reference reads null. If adding fails, Idle
    // lets another movie be asked for.
    if (!m_pVideoPlayer)
        Enter(AddMovieComponent() ? Phase::Preparing : Phase::Idle);
}

void UIVideoPlayer::Begin()
{
    constexpr const char* kOperation = "ProcessingPlayerWaitPrepPlay";
    // Tried again in each frame while the phase is Preparing.
    if (!m_pVideoPlayer->IsStarted())
        return;
    const auto flag = static_cast<uint32_t>(Localization::GetCurLanguage());
    // Turns the language's bit into its position: flag 1 gives channel 0, flag 4 has a width of 3
    // and gives 2, and flag 0 gives -1.
    const int channel = static_cast<int>(std::bit_width(flag)) - 1;
    m_pVideoPlayer->SetPath(MediaFilePath(m_strResName)); // its file may have come since the last play
    m_pVideoPlayer->SetSubtitleChannel(channel);
    // Added before Play, so that no subtitle comes ahead of the listener; Finish removes it again.
    m_pVideoPlayer->m_OnSubtitle.Add({this, &UIVideoPlayer::MovieSubtitleChangeCallback});
    LogWrapper::LogInfo(Tag(kOperation, " SetSubtitle End nLanguageType: "), flag, " nValue: ", channel);
    m_pVideoPlayer->Play();
    Enter(Phase::Playing);
    LogWrapper::LogInfo(Tag(kOperation, " Play"));
}

void UIVideoPlayer::Follow()
{
    // Runs while Playing and while Stopping, so a component that stops without our Stop is noticed
    // too.
    switch (m_pVideoPlayer->GetStatus()) {
    case MovieStatus::Stopped:
        return Finish(Phase::Stopped);
    case MovieStatus::Ended:
        return Finish(Phase::Ended);
    case MovieStatus::Error:
        // The end callback hears true for this, as for a stop.
        LogWrapper::LogError(Tag("ProcessingPlayerPlaying", " Player.Status.Error m_strResName: "), m_strResName);
        m_pVideoPlayer->Stop();
        return Finish(Phase::Stopped);
    case MovieStatus::Stopping:
        // Entering Stopping starts a task, so without this test each frame of a slow stop would
        // start another.
        if (m_Phase != Phase::Stopping)
            Enter(Phase::Stopping);
        return;
    default:
        return;
    }
}

void UIVideoPlayer::Finish(Phase how)
{
    // The phase changes before the callback runs, so CanPlay is already true when it asks for the
    // next movie.
    Enter(how);
    if (m_pVideoPlayer)
        m_pVideoPlayer->m_OnSubtitle.Remove({this, &UIVideoPlayer::MovieSubtitleChangeCallback});
    // Ended comes only from Follow, which has a component, so no null test is needed. The phase
    // stays Ended, and scripts still read PlayEnd after this stop.
    if (how == Phase::Ended && m_bPlayEndAutoStop)
        m_pVideoPlayer->Stop();
    // The member is emptied before the call: a PlayMovie inside the callback stores its own there,
    // and this one cannot come twice. The name is passed as a copy because that PlayMovie
    // overwrites m_strResName.
    if (const auto callback = std::exchange(m_pPlayEndOrStopCallback, nullptr))
        callback(how == Phase::Stopped, std::string(m_strResName));
}

void UIVideoPlayer::MovieSubtitleChangeCallback(std::string_view subtitle)
{
    // One copy serves both the callback and the log, which gets the text even when nobody listens.
    const std::string text(subtitle);
    if (m_pSubTitleCallback)
        m_pSubTitleCallback(text);
    LogWrapper::LogInfo(text);
}

void DescribeUIVideoPlayer()
{
    using P = UIVideoPlayer;
    using tessel::Defaults;
    // A method pointer carries no default arguments, so PlayMovie's four are repeated here and
    // must change together with those of its declaration. The two static functions return their
    // argument as it came: the conversion to the delegate type is their whole use.
    tessel::Describe<P, tessel::Component>("UIVideoPlayer")
        .Static(
            "SubtitleChangeCBDelegate", +[](P::SubtitleChangeCBDelegate function) { return function; })
        .Static(
            "PlayEndOrStopCBDelegate", +[](P::PlayEndOrStopCBDelegate function) { return function; })
        .Method("PlayMovie", &P::PlayMovie, Defaults(false, false, nullptr, nullptr))
        .Method("Stop", &P::Stop)
        .Method("Pause", &P::Pause)
        .Method("SetPlayEndAutoStop", &P::SetPlayEndAutoStop)
        .Method("CanPlay", &P::CanPlay)
        .Method("CanStop", &P::CanStop)
        .Method("CheckVideoStatus", &P::CheckVideoStatus)
        .Method("CheckPlayerStatus", &P::CheckPlayerStatus)
        .Method("GetVideoStatus", &P::GetVideoStatus)
        .Method("GetPlayerStatus", &P::GetPlayerStatus)
        .Method("SetVolume", &P::SetVolume)
        .Method("SetExtraAudioVolume", &P::SetExtraAudioVolume)
        .Method("SetSpeed", &P::SetSpeed)
        .Method("GetVideoTotalMS", &P::GetVideoTotalMS)
        .Method("GetCurPlayMS", &P::GetCurPlayMS)
        .Method("SetPlayTo", &P::SetPlayTo)
        .Method("SetSubAudioTrack", &P::SetSubAudioTrack)
        .Method("SetExtraAudioTrack", &P::SetExtraAudioTrack);
}
