// The load queue. A load that memory cannot answer awaits its turn here before each of its steps, so that a frame begins
// only a little of all that is asked for.
//
// Whatever has to be found on disk goes first, the newest before the others; then what is loaded from open bundles, the
// oldest before the others.
#pragma once
#include "engine/core/routine.h"
#include "src/base/lifetime/singleton.h"

#include <deque>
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
    std::shared_ptr<Step> AwaitFile();
    std::shared_ptr<Step> AwaitAssets();
    void Update(); // the frame step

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

    using Steps = std::deque<std::weak_ptr<Step>>; // in the order of asking
    static std::shared_ptr<Step> Join(Steps& steps);
    void GiveTurn(LoadMode mode);

    Steps m_Files, m_Assets;
    LoadTimes m_ABLoadTimes, m_ABAsyncLoadTimes;
};
