// The load queue. A load that memory cannot answer awaits its turn here before each of its steps, so that a frame
// begins only a little of all that is asked for.
//
// The newest load and the oldest go by turns: what was asked for last is wanted on the screen now, and what was asked
// for long ago comes, however much is asked for behind it.
#pragma once
#include "engine/core/routine.h"
#include "src/base/lifetime/singleton.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

enum class LoadMode { Sync, Async }; // at once, or over some frames

class LocalLoader : public BaseUtil::ASingleton<LocalLoader> {
public:
    // To be awaited. Whoever lets go of it gives its turn up.
    struct Step : tessel::Wait {
        bool IsOver(float) override { return m_Mode.has_value(); }
        std::optional<LoadMode> m_Mode; // how it is to be done; none before its turn
    };
    uint32_t NewLoad() { return ++m_LastLoad; } // its number, in the order of asking
    std::shared_ptr<Step> Await(uint32_t load); // its next step
    void Update();                              // the frame step

    uint32_t m_SyncLoadNum = 0; // not 0: a step at once each frame, and others only while more than so many wait
    int32_t m_Loadn = 0;        // templates copied in this frame

    // Milliseconds of each opening by bundle, while speed statistics are on.
    using LoadTimes = std::map<std::string, std::vector<int64_t>>;
    const LoadTimes& ABLoadTimes() const { return m_ABLoadTimes; }
    const LoadTimes& ABAsyncLoadTimes() const { return m_ABAsyncLoadTimes; }
    void NoteOpening(const std::string& abname, int64_t begin, LoadMode mode); // begin: nanoseconds

private:
    friend class BaseUtil::NonPublicCtor<LocalLoader>;
    LocalLoader() = default;
    void GiveTurn(LoadMode mode);

    std::map<uint32_t, std::weak_ptr<Step>> m_Waiting; // by load: the oldest first
    uint32_t m_LastLoad = 0;
    bool m_IsOldestNext = false;
    LoadTimes m_ABLoadTimes, m_ABAsyncLoadTimes;
};
