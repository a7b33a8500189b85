// Of the main screen: the opening movie with its subtitles and its skip button, and the hint to turn the sound on.
#pragma once
#include "engine/core/turn.h"
#include "src/login/screens/ui_login_base.h"

#include <string_view>

namespace tessel {
class MoviePlayer;
}

class OpeningMovie {
public:
    explicit OpeningMovie(UILoginBase& screen) : m_Screen(screen) {}
    void Init();
    void PlayAudio(bool isFirst); // a first start goes on when it has ended

private:
    tessel::Routine PlayOpVideo(bool isFirst);
    bool IsPlaying() const;
    void PlayAudioComplete();
    void OnSubtitle(std::string_view bytes);
    tessel::Routine ShowSkipBtn();
    void HideSkipBtn();
    void AskToSkip();
    void SetPaused(bool paused);
    void VolumeTextOnClick();

    UILoginBase& m_Screen;
    tessel::Ref<tessel::MoviePlayer> mVideoPlayer; // from the first play
    bool mIsPauseAudio = false;
    tessel::Turns m_SkipBtn; // taken while it shows
};
