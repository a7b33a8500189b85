/*
 * Plays the opening movie in a coroutine that waits for the player, starts it, polls it until it
 * stops, and then clears the panel and brings the music back. Skipping does not end that coroutine
 * directly: the dialog stops the player, and the polling loop notices. While the dialog is open,
 * mIsPauseAudio keeps the loop waiting. The skip button is timed by a second coroutine, whose turn
 * in m_SkipBtn tells whether the button is still its own to hide.
 */
#include "src/login/screens/main/opening_movie.h"

#include "engine/audio/movie_player.h"
#include "src/audio/audio_manager.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/tasks/task_manager.h"
#include "src/login/login_manager.h"
#include "src/login/login_road.h"
#include "src/login/screens/ui_login_tips.h"
#include "src/resource/resource_manager.h"
#include "src/resource/settings/localization.h"

#include <bit>

using tessel::MovieStatus, tessel::Routine;

namespace {

void SetMusicPlaying(bool playing)
{
    if (AudioManager* audio = AudioManager::HasInstance() ? AudioManager::Instance() : nullptr)
        playing ? audio->PlayMiddlewareDefaultBGM() : audio->StopMiddlewareBGM();
}

} // namespace

void OpeningMovie::Init()
{
    const auto onTap = [this] {
        // Taps while the button shows start no second routine, so they do not prolong its three
        // seconds.
        if (!m_SkipBtn.IsTaken())
            m_Screen.StartRoutine(ShowSkipBtn());
    };
    m_Screen.Show("SkipAudioBtn", false);
    m_Screen.RegisterButtonEvent(m_Screen.Part("PlayVideo"), nullptr, onTap);
    m_Screen.OnClick("SkipAudioBtn", {this, &OpeningMovie::AskToSkip});
    m_Screen.OnClick("PlayAudioBtn", [this] { PlayAudio(false); });
    m_Screen.OnClick("VolumeTips", {this, &OpeningMovie::VolumeTextOnClick});
}

void OpeningMovie::PlayAudio(bool isFirst)
{
    m_Screen.Show("PlayVideo", true);
    // The player is built on the first play and reused by replays. If the holder is missing,
    // mVideoPlayer stays empty and PlayOpVideo logs it.
    if (tessel::SceneObject* holder = mVideoPlayer ? nullptr : m_Screen.Part("VideoPlayer")) {
        mVideoPlayer = holder->Add<tessel::MoviePlayer>();
        mVideoPlayer->SetPath(ResourceManager::Instance()->LoadAsset("op.usme", LoadType::CueSheetAudio, true));
        mVideoPlayer->SetPlayOnStart(false);
        mVideoPlayer->SetLoop(false);
    }
    m_Screen.Show("VideoPlayer", true);
    // The task runs under TaskManager and not under the screen, so it may still be running when
    // the screen is gone.
    TaskManager::Instance()->StartTask(PlayOpVideo(isFirst));
}

// However the movie ends or fails to begin, a first start goes on to the login.
Routine OpeningMovie::PlayOpVideo(bool isFirst)
{
    // This object refers to the screen by plain reference, so the coroutine holds a Ref of its own
    // and tests it after waiting, before it touches a member.
    const tessel::Ref screen = &m_Screen;
    const auto player = mVideoPlayer;
    m_Screen.Show("Subtitle", true);
    // A player that is missing or not running ends this wait at once and falls to the error branch
    // below, so a first start does not hang here.
    while (player && player->IsRunning() && !player->IsStarted())
        co_await tessel::NextFrame{};
    if (!screen)
        co_return;
    // The channel is the position of the lowest set bit in the language value: a value of 4 gives
    // channel 2.
    if (player && player->IsRunning()) {
        // The movie has a channel for each language, in the order of their bits.
        player->SetSubtitleChannel(std::countr_zero(unsigned(Localization::GetCurLanguage())));
        player->m_OnSubtitle = {this, &OpeningMovie::OnSubtitle};
        player->Play();
        SetMusicPlaying(false);
        // The screen is tested first, because IsPlaying reads members of this object.
        while (screen && IsPlaying())
            co_await tessel::NextFrame{};
    } else {
        LogWrapper::LogError("PlayOpVideo mVideoPlayer == null");
    }
    if (screen) {
        PlayAudioComplete();
        if (isFirst)
            LoginManager::OpUIEnd();
    }
    // Done even when the screen has gone, or the music stopped above would stay silent.
    SetMusicPlaying(true);
}

bool OpeningMovie::IsPlaying() const
{
    if (!mVideoPlayer)
        return false;
    const MovieStatus status = mVideoPlayer->GetStatus();
    // A paused movie counts as playing whatever its status, so the question about skipping does
    // not end it. The range test relies on the order of the MovieStatus values.
    return mIsPauseAudio || (status >= MovieStatus::ReadingHeader && status <= MovieStatus::Playing);
}

void OpeningMovie::PlayAudioComplete()
{
    if (mVideoPlayer) {
        mVideoPlayer->Stop();
        mVideoPlayer->m_OnSubtitle.Clear();
    }
    m_Screen.SetLabel("Subtitle", "");
    m_Screen.Show("PlayVideo", false);
    m_Screen.Show("Subtitle", false);
    HideSkipBtn();
}

void OpeningMovie::OnSubtitle(std::string_view bytes)
{
    // The text ends at the first zero byte: "Hi" followed by two zeros gives "Hi". Without a zero,
    // find returns npos and substr keeps the whole.
    const std::string text(bytes.substr(0, bytes.find('\0')));
    m_Screen.SetLabel("Subtitle", text);
    LogWrapper::LogInfo(text);
}

Routine OpeningMovie::ShowSkipBtn()
{
    const tessel::Turn turn = m_SkipBtn.Take();
    m_Screen.Show("SkipAudioBtn", true);
    co_await tessel::RealSeconds(3);
    // The turn is over if HideSkipBtn ran during the wait, as at the end of the movie. The button
    // is then left alone, since a later tap may have shown it anew.
    if (turn)
        HideSkipBtn();
}

void OpeningMovie::HideSkipBtn()
{
    m_SkipBtn.End();
    m_Screen.Show("SkipAudioBtn", false);
}

void OpeningMovie::AskToSkip()
{
    const auto resume = [this] { SetPaused(false); };
    const auto skip = [this] {
        // The pause must be lifted before the stop: with mIsPauseAudio still set, IsPlaying would
        // stay true and PlayOpVideo would not finish.
        SetPaused(false);
        if (mVideoPlayer)
            mVideoPlayer->Stop();
    };
    // The result of Ask decides the pause. If it is false the movie runs on, as no button would
    // come to resume it.
    SetPaused(UILoginTips::Ask(m_Screen.GetString("str_login_play_op_animation_jump_desc"),
                               {"str_login_cancel_btn_name", resume}, {"str_login_confirm_btn_name", skip}));
}

void OpeningMovie::SetPaused(bool paused)
{
    mIsPauseAudio = paused;
    if (mVideoPlayer)
        mVideoPlayer->Pause(paused);
}

void OpeningMovie::VolumeTextOnClick()
{
    m_Screen.Show("VolumeTips", false);
    SetMusicPlaying(true);
    LoginRoad::Begin(LoginStep::Movie);
}
