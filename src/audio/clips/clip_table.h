// Audio clips by name, each loaded at its first request and let go with its last release.
#pragma once
#include "src/resource/res_request.h"

namespace tessel {
class AudioClip;
}

class ClipTable {
public:
    enum class Kind {
        UISound,    // after a failed load the count stays
        UIVoice,    // a failed load gives up one reference
        InnerSound, // in-game names are entered also when their load failed, and leave by Clear only
        InnerVoice
    };
    explicit ClipTable(Kind kind) : m_Kind(kind) {}

    tessel::Routine Request(std::string res); // only the first one waits for the load; must not outlive the table
    void RequestSync(const std::string& res);
    void Release(const std::string& res);
    void Clear();

    bool IsCounted(const std::string& res) const { return m_Entries.contains(res); }
    bool IsLoading(const std::string& res) const { return IsIn(res, State::Loading); }
    bool IsEntered(const std::string& res) const { return IsIn(res, State::Entered); }
    tessel::AudioClip* Clip(const std::string& res) const; // may be none
    float Length(const std::string& res, float fallback) const;

private:
    enum class State { Loading, Entered, Failed };
    struct Entry {
        int32_t m_Count = 0;
        State m_State = State::Loading;
        ResRequestPtr m_Request;
    };
    bool IsIn(const std::string& res, State state) const;
    void Arrive(const std::string& res, ResRequestPtr request);
    void LogFailure(const std::string& res) const;

    const Kind m_Kind;
    std::map<std::string, Entry> m_Entries;
};
