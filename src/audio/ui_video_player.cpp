#include "src/audio/ui_video_player.h"

#include "engine/audio/movie_player.h"
#include "src/audio/audio_common.h"
#include "src/base/log/log_wrapper.h"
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
    constexpr const char* names[] = {"None", "Stop", "PlayEnd", "Preparing", "Playing", "Paused", "Stoping"};
    return names[static_cast<int>(status)];
}

const char* NameOf(EPlayerStatus status)
{
    constexpr const char* names[] = {"None",    "Stop",   "PlayEnd",     "WaitPrepPlay",
                                     "Playing", "Paused", "StopPlaying", "Destorying"};
    return names[static_cast<int>(status)];
}

std::string MoviePath(const std::string& strResName) // empty, with an error line, when there is none
{
    std::string path = MediaFilePath(strResName);
    if (path.empty())
        LogWrapper::LogError("m_strResName is invalid m_strResName: ", strResName);
    return path;
}

} // namespace

bool UIVideoPlayer::PlayMovie(const std::string& strResName, bool bLoop, bool bPlayEndAutoStop,
                              SubtitleChangeCBDelegate pSubtitleCB, PlayEndOrStopCBDelegate pPlayOrStopCB)
{
    if (strResName.empty()) {
        LogWrapper::LogError(Tag("PlayMovie", " strResName invalid"));
        return false;
    }
    if (!CanPlay()) {
        LogWrapper::LogWarning(Tag("PlayMovie", " not can play video status: "), NameOf(m_eVideoStatus),
                               " player status: ", NameOf(m_ePlayerStatus));
        return false;
    }
    if (MoviePath(strResName).empty()) // now: a change of movie adds its component too late to refuse
        return false;
    const bool isSame = strResName == m_strResName && bLoop == m_bLoop;
    m_strResName = strResName;
    m_bLoop = bLoop;
    m_bPlayEndAutoStop = bPlayEndAutoStop;
    m_pSubTitleCallback = std::move(pSubtitleCB);
    m_pPlayEndOrStopCallback = std::move(pPlayOrStopCB);
    if (!m_pVideoPlayer) {
        if (!AddMovieComponent())
            return false;
    } else if (isSame) {
        ChangePlayerStatus(EPlayerStatus::WaitPrepPlay);
    } else {
        tessel::Destroy(m_pVideoPlayer.Get()); // the new one is added when it is gone
        ChangePlayerStatus(EPlayerStatus::Destorying);
    }
    ChangeVideoStatus(EVideoStatus::Preparing);
    return true;
}

bool UIVideoPlayer::AddMovieComponent()
{
    const std::string path = MoviePath(m_strResName);
    if (path.empty())
        return false;
    m_pVideoPlayer = GetOwner()->Add<tessel::MoviePlayer>();
    if (!m_pVideoPlayer) {
        LogWrapper::LogError(Tag("AddMovieComponent", " AddComponent Error"));
        return false;
    }
    m_pVideoPlayer->SetPath(path);
    m_pVideoPlayer->SetPlayOnStart(false);
    m_pVideoPlayer->SetLoop(m_bLoop);
    ChangePlayerStatus(EPlayerStatus::WaitPrepPlay);
    return true;
}

void UIVideoPlayer::Stop()
{
    if (!CanStop())
        return;
    if (!m_pVideoPlayer)
        return LogWrapper::LogError(Tag("Stop", " m_pVideoPlayer null"));
    m_pVideoPlayer->Stop();
    ChangePlayerStatus(EPlayerStatus::StopPlaying);
    ChangeVideoStatus(EVideoStatus::Stoping);
}

bool UIVideoPlayer::Pause(bool sw)
{
    if (!m_pVideoPlayer) {
        LogWrapper::LogError(Tag("Pause", " m_pVideoPlayer null"));
        return false;
    }
    if (m_eVideoStatus != (sw ? EVideoStatus::Playing : EVideoStatus::Paused)) {
        const char* text = sw ? " VideoStatus is not playing status: " : " VideoStatus is not Paused status: ";
        LogWrapper::LogError(Tag("Pause", text), NameOf(m_eVideoStatus));
        return false;
    }
    if (m_ePlayerStatus != (sw ? EPlayerStatus::Playing : EPlayerStatus::Paused)) {
        const char* text = sw ? " PlayerStatus is not playing status: " : " PlayerStatus is not Paused status: ";
        LogWrapper::LogError(Tag("Pause", text), NameOf(m_ePlayerStatus));
        return false;
    }
    m_pVideoPlayer->Pause(sw);
    ChangePlayerStatus(sw ? EPlayerStatus::Paused : EPlayerStatus::Playing);
    ChangeVideoStatus(sw ? EVideoStatus::Paused : EVideoStatus::Playing);
    LogWrapper::LogInfo(Tag("Pause", " sw: "), sw);
    return true;
}

bool UIVideoPlayer::CanPlay() const
{
    return m_eVideoStatus <= EVideoStatus::PlayEnd;
}

bool UIVideoPlayer::CanStop() const
{
    return m_eVideoStatus >= EVideoStatus::Preparing && m_eVideoStatus <= EVideoStatus::Paused &&
           m_ePlayerStatus >= EPlayerStatus::WaitPrepPlay && m_ePlayerStatus <= EPlayerStatus::Paused;
}

void UIVideoPlayer::SetVolume(float volume)
{
    if (m_pVideoPlayer)
        m_pVideoPlayer->SetVolume(volume);
}

void UIVideoPlayer::SetExtraAudioVolume(float volume)
{
    if (m_pVideoPlayer)
        m_pVideoPlayer->SetExtraVolume(volume);
}

void UIVideoPlayer::SetSpeed(float fSpeed)
{
    if (m_pVideoPlayer)
        m_pVideoPlayer->SetSpeed(fSpeed);
}

void UIVideoPlayer::OnFrame()
{
    if (m_ePlayerStatus == EPlayerStatus::Destorying)
        ProcessingPlayerDestorying();
    else if (!m_pVideoPlayer)
        return;
    else if (m_ePlayerStatus == EPlayerStatus::WaitPrepPlay)
        ProcessingPlayerWaitPrepPlay();
    else if (m_ePlayerStatus == EPlayerStatus::Playing)
        ProcessingPlayerPlaying();
    else if (m_ePlayerStatus == EPlayerStatus::StopPlaying)
        ProcessingPlayerStoping();
}

void UIVideoPlayer::ProcessingPlayerWaitPrepPlay()
{
    constexpr const char* kOperation = "ProcessingPlayerWaitPrepPlay";
    if (m_eVideoStatus != EVideoStatus::Preparing)
        return LogWrapper::LogError(Tag(kOperation, " EVideoStatus is not preparing status : "),
                                    NameOf(m_eVideoStatus));
    if (!m_pVideoPlayer->IsStarted())
        return;
    const auto flag = static_cast<uint32_t>(Localization::GetCurLanguage());
    const int channel = static_cast<int>(std::bit_width(flag)) - 1;
    m_pVideoPlayer->SetSubtitleChannel(channel);
    m_pVideoPlayer->m_OnSubtitle.Add({this, &UIVideoPlayer::MovieSubtitleChangeCallback});
    LogWrapper::LogInfo(Tag(kOperation, " SetSubtitle End nLanguageType: "), flag, " nValue: ", channel);
    m_pVideoPlayer->Play();
    ChangePlayerStatus(EPlayerStatus::Playing);
    ChangeVideoStatus(EVideoStatus::Playing);
    LogWrapper::LogInfo(Tag(kOperation, " Play"));
}

void UIVideoPlayer::ProcessingPlayerPlaying()
{
    switch (m_pVideoPlayer->GetStatus()) {
    case MovieStatus::Stopped:
        return Change2StopStatus();
    case MovieStatus::Ended:
        return PlayEndCallBack();
    case MovieStatus::Error:
        LogWrapper::LogError(Tag("ProcessingPlayerPlaying", " Player.Status.Error m_strResName: "), m_strResName);
        m_pVideoPlayer->Stop();
        return Change2StopStatus();
    case MovieStatus::Stopping:
        ChangePlayerStatus(EPlayerStatus::StopPlaying);
        return ChangeVideoStatus(EVideoStatus::Stoping);
    default:
        return;
    }
}

void UIVideoPlayer::ProcessingPlayerStoping()
{
    const MovieStatus status = m_pVideoPlayer->GetStatus();
    if (status == MovieStatus::Stopped)
        Change2StopStatus();
    else if (status == MovieStatus::Ended)
        PlayEndCallBack();
    else if (status != MovieStatus::Stopping)
        LogWrapper::LogError(Tag("ProcessingPlayerStoping", " MoviePlayer player status error : "), int(status));
}

void UIVideoPlayer::ProcessingPlayerDestorying()
{
    if (m_pVideoPlayer)
        return;
    ChangePlayerStatus(EPlayerStatus::None);
    if (m_eVideoStatus == EVideoStatus::Preparing && !AddMovieComponent())
        ChangeVideoStatus(EVideoStatus::None);
}

void UIVideoPlayer::PlayEndCallBack()
{
    ChangePlayerStatus(EPlayerStatus::PlayEnd);
    ChangeVideoStatus(EVideoStatus::PlayEnd);
    if (m_bPlayEndAutoStop)
        m_pVideoPlayer->Stop();
    Finish(false);
}

void UIVideoPlayer::Change2StopStatus()
{
    ChangePlayerStatus(EPlayerStatus::Stop);
    ChangeVideoStatus(EVideoStatus::Stop);
    Finish(true);
}

void UIVideoPlayer::Finish(bool bIsStop)
{
    m_pVideoPlayer->m_OnSubtitle.Remove({this, &UIVideoPlayer::MovieSubtitleChangeCallback});
    if (const auto callback = std::exchange(m_pPlayEndOrStopCallback, nullptr))
        callback(bIsStop, std::string(m_strResName));
}

void UIVideoPlayer::MovieSubtitleChangeCallback(std::string_view subtitle)
{
    const std::string text(subtitle);
    if (m_pSubTitleCallback)
        m_pSubTitleCallback(text);
    LogWrapper::LogInfo(text);
}

void UIVideoPlayer::ChangePlayerStatus(EPlayerStatus status)
{
    const EPlayerStatus before = std::exchange(m_ePlayerStatus, status);
    LogWrapper::LogInfo(Tag("ChangePlayerStatus", " from: "), NameOf(before), " to: ", NameOf(status));
}

void UIVideoPlayer::ChangeVideoStatus(EVideoStatus status)
{
    const EVideoStatus before = std::exchange(m_eVideoStatus, status);
    LogWrapper::LogInfo(Tag("ChangeVideoStatus", " from: "), NameOf(before), " to: ", NameOf(status));
}

void DescribeUIVideoPlayer()
{
    using P = UIVideoPlayer;
    using tessel::Defaults;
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
