// One sound under way, of a source or a cue player. Position, fades and end are computed from the media clock.
#pragma once
#include <cstdint>
#include <map>
#include <optional>
#include <string>

namespace tessel {

enum class PlaybackStatus { Preparing, Playing, Removed }; // a paused or held one is Playing

class Playback {
public:
    struct Settings { // what can change while it runs
        float m_Volume = 1;
        double m_Speed = 1;
        bool m_Loop = false;
        std::map<std::string, float> m_Controls;
    };
    struct Beginning { // seconds
        double m_Position = 0;
        double m_FadeIn = 0;
        bool m_Held = false; // preparing for one frame, then silent until ResumePrepared
    };
    Playback(std::string name, double length, Settings settings, Beginning beginning);

    const std::string& Name() const { return m_Name; }
    PlaybackStatus Status() const;
    bool IsOver() const;
    bool IsPaused() const { return m_Paused && !IsOver(); }
    bool IsFadingOut() const { return m_FadeOut && !IsOver(); }
    int64_t TimeMs() const; // inside the recording; -1 once it is over
    float Volume() const;   // as it is heard now, with its fades
    const Settings& Current() const { return m_Settings; }

    void Apply(Settings settings);
    void SetPaused(bool paused); // fades stand still too
    void ResumePrepared();
    // Linear, from where a fade-in has got to. A fade-out under way keeps its pace; what is silent ends at once.
    void Stop(double fadeSeconds = 0);

private:
    struct FadeOut {
        double m_Age, m_Length, m_Level; // age and level at which it began
    };
    double Running() const; // seconds since m_Since, unless it stands
    double Position() const { return m_Position + Running() * m_Settings.m_Speed; }
    double Age() const { return m_Age + Running(); }
    double FadeLevel() const;
    void Settle(); // before the pace changes

    std::string m_Name;
    double m_Length;
    Settings m_Settings;
    double m_Position, m_Age = 0, m_Since; // the first two as they were at m_Since
    double m_FadeIn;
    std::optional<FadeOut> m_FadeOut;
    int m_ReadyFrame;
    bool m_Held, m_Paused = false, m_Stopped = false;
};

} // namespace tessel
