// What a sound card would have been told: every start, stop and change of volume.
#pragma once
#include "engine/core/delegate.h"

#include <string>
#include <vector>

namespace tessel {

struct MediaRecord {
    enum Kind { Start, Stop, Volume }; // a sound that runs out is not stopped
    Kind m_Kind;
    std::string m_Name; // of the clip, the cue or the movie's file
    float m_Volume;     // with the mute, without fades
    double m_Time;      // of the media clock
};

struct MediaLog {
    static void Write(MediaRecord::Kind kind, const std::string& name, float volume);
    static std::vector<MediaRecord> Take(); // since the last call; of very many the newest

    inline static Event<const MediaRecord&> s_OnRecord; // emptied when the engine stops
};

} // namespace tessel
