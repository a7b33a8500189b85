// UILoginMain: the opening movie with its subtitles and its skip button, and the hint to turn the sound on.
#include "engine/audio/movie_player.h"
#include "src/audio/audio_manager.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/tasks/task_manager.h"
#include "src/login/login_manager.h"
#include "src/login/screens/main/ui_login_main.h"
#include "src/login/screens/ui_login_tips.h"
#include "src/resource/resource_manager.h"
#include "src/resource/settings/localization.h"

#include <bit>

using tessel::MovieStatus, tessel::Routine;

namespace {

void SetMusicPlaying(bool playing)
{
    // Without an audio manager the request is dropped.
    if (AudioManager* audio = AudioManager::HasInstance() ? AudioManager::Instance() : nullptr)
        playing ? audio->PlayMiddlewareDefaultBGM() : audio->StopMiddlewareBGM();
}

} // namespace

void UILoginMain::InitMovie()
{
    const auto onTap = [this] {
        // While the flag is set a tap on the movie starts no further routine, so the three seconds
        // run from the first tap.
        if (!mIsShowSkipBtn)
            mUIView->StartRoutine(ShowSkipBtn());
    };
    Show("SkipAudioBtn", false);
    RegisterButtonEvent(Part("PlayVideo"), nullptr, onTap);
    OnClick("SkipAudioBtn", {this, &UILoginMain::AskToSkip});
    OnClick("PlayAudioBtn", [this] { PlayAudio(false); });
    OnClick("VolumeTips", {this, &UILoginMain::VolumeTextOnClick});
}

void UILoginMain::PlayAudio(bool isFirst)
{
    Show("PlayVideo", true);
    // The holder is looked up only while there is no player. A replay therefore keeps the player
    // with its path and settings, and a missing holder leads to the error branch of PlayOpVideo.
    if (tessel::SceneObject* holder = mVideoPlayer ? nullptr : Part("VideoPlayer")) {
        mVideoPlayer = holder->Add<tessel::MoviePlayer>();
        mVideoPlayer->SetPath(ResourceManager::Instance()->LoadAsset("op.usme", LoadType::CueSheetAudio, true));
        mVideoPlayer->SetPlayOnStart(false);
        mVideoPlayer->SetLoop(false);
    }
    Show("VideoPlayer", true);
    // TaskManager runs the coroutine, so it does not depend on the screen's own routines and can
    // finish after the screen has gone.
    TaskManager::Instance()->StartTask(PlayOpVideo(isFirst));
}

// However the movie ends or fails to begin, a first start goes on to the login.
Routine UILoginMain::PlayOpVideo(bool isFirst)
{
    // `self` goes empty with the screen, and is tested after waiting and before members are used.
    // The player is copied for the same reason: the first loop needs no member.
    const tessel::Ref self = this;
    const auto player = mVideoPlayer;
    Show("Subtitle", true);
    // The loop also ends when the player is missing or stops running, and the branch below then
    // tells the two outcomes apart.
    while (player && player->IsRunning() && !player->IsStarted())
        co_await tessel::NextFrame{};
    if (!self)
        co_return;
    // The subtitle channel is the index of the language's lowest set bit, so a language value of 8
    // selects channel 3.
    if (player && player->IsRunning()) {
        // The movie has a channel for each language, in the order of their bits.
        player->SetSubtitleChannel(std::countr_zero(unsigned(Localization::GetCurLanguage())));
        player->m_OnSubtitle = {this, &UILoginMain::OnSubtitle};
        player->Play();
        SetMusicPlaying(false);
        // `self` must stand first, as IsMoviePlaying reads the screen's members.
        while (self && IsMoviePlaying())
            co_await tessel::NextFrame{};
    } else {
        LogWrapper::LogError("PlayOpVideo mVideoPlayer == null");
    }
    if (self) {
        PlayAudioComplete();
        // Also reached after the error branch, so a movie that cannot play does not hold up the
        // first start. A replay from the button passes false and stays on the panel.
        if (isFirst)
            LoginManager::OpUIEnd();
    }
    // Outside the test of `self`, so the music returns even if the screen was destroyed during the
    // movie.
    SetMusicPlaying(true);
}

bool UILoginMain::IsMoviePlaying() const
{
    if (!mVideoPlayer)
        return false;
    const MovieStatus status = mVideoPlayer->GetStatus();
    // The pause flag alone keeps this true, whatever status a paused player reports. The
    // comparison needs ReadingHeader to Playing to stay neighbours in MovieStatus.
    return mIsPauseAudio || (status >= MovieStatus::ReadingHeader && status <= MovieStatus::Playing);
}

void UILoginMain::PlayAudioComplete()
{
    if (mVideoPlayer) {
        mVideoPlayer->Stop();
        // The handler points to this screen, so it is taken off once the movie is over, and late
        // subtitles cannot fill the label again.
        mVideoPlayer->m_OnSubtitle.Clear();
    }
    SetLabel("Subtitle", "");
    for (const char* name : {"PlayVideo", "SkipAudioBtn", "Subtitle"})
        Show(name, false);
}

void UILoginMain::OnSubtitle(std::string_view bytes)
{
    // The bytes may carry a terminator and padding: five bytes with a zero as the fourth give
    // three characters. With no zero the whole view is kept.
    const std::string text(bytes.substr(0, bytes.find('\0')));
    SetLabel("Subtitle", text);
    LogWrapper::LogInfo(text);
}

Routine UILoginMain::ShowSkipBtn()
{
    Show("SkipAudioBtn", mIsShowSkipBtn = true);
    co_await tessel::Seconds(3);
    Show("SkipAudioBtn", mIsShowSkipBtn = false);
}

void UILoginMain::AskToSkip()
{
    const auto resume = [this] { SetMoviePaused(false); };
    const auto skip = [this] {
        // Lifted before the stop, because IsMoviePlaying stays true while the flag is set and the
        // coroutine would go on waiting.
        SetMoviePaused(false);
        if (mVideoPlayer)
            mVideoPlayer->Stop();
    };
    // The movie is paused by the result of Ask, so it halts only if that is true and the buttons
    // can resume it.
    SetMoviePaused(UILoginTips::Ask(GetString("str_login_play_op_animation_jump_desc"),
                                    {"str_login_cancel_btn_name", resume}, {"str_login_confirm_btn_name", skip}));
}

void UILoginMain::SetMoviePaused(bool paused)
{
    mIsPauseAudio = paused;
    if (mVideoPlayer)
        mVideoPlayer->Pause(paused);
}

void UILoginMain::VolumeTextOnClick()
{
    Show("VolumeTips", false);
    SetMusicPlaying(true);
    LoginManager::ShowPuOrOp();
}
