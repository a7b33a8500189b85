// Plays a movie on a canvas: status, position and subtitles, and no picture. It stands still while it is not running.
#pragma once
#include "engine/audio/media_files.h"
#include "engine/core/delegate.h"
#include "engine/ui/graphic.h"

namespace tessel {

// Our files need no preparation: ReadingHeader leads to Playing or Error in the next frame.
enum class MovieStatus {
    Stopped,
    ReadingHeader,
    Waiting,
    Preparing,
    Ready,
    Playing, // also while paused
    Ended,
    Error,
    Stopping,
    ReadyToDraw
};

class MoviePlayer : public Graphic {
    PROPERTY(std::string, Path) // of a file as media_files.h has it
    PROPERTY(bool, Loop, false)
    PROPERTY(bool, PlayOnStart, true)
    PROPERTY(float, ExtraVolume, 1)
    PROPERTY(int, SubtitleChannel, 0)

public:
    float GetVolume() const { return m_Volume; }
    void SetVolume(float volume);
    float GetSpeed() const { return m_Speed; }
    void SetSpeed(float speed); // one that is not above 0 is refused with a warning entry
    MovieStatus GetStatus() const { return m_Status; }
    bool IsStarted() const { return m_IsStarted; } // its OnStart has run

    void Play(); // from the beginning, in every status
    void Stop(); // a playing movie is Stopping until the next frame, any other Stopped at once
    void Pause(bool paused) { m_Paused = paused; }

    Event<std::string_view> m_OnSubtitle; // in step 1; an empty text when one ends, or its movie, and no other follows

    void OnStart() override;
    void OnDestroy() override { Stop(); }

    static void StepAll();

protected:
    void OnPopulate(VertexList& vertices) override; // black, where the picture would be

private:
    void Step();
    void Open();
    void Advance();
    void ShowSubtitle();

    float m_Volume = 1, m_Speed = 1;
    MovieStatus m_Status = MovieStatus::Stopped;
    bool m_IsStarted = false, m_Paused = false;
    MovieFile m_File;
    double m_PositionMs = 0;
    int m_Subtitle = -1; // index of the one that shows
};

void DescribeMoviePlayer();

} // namespace tessel
