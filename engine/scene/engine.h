// Starts, steps and stops the engine.
#pragma once
#include <functional>
#include <optional>
#include <string>

namespace tessel {

struct EngineOptions {
    std::string m_Package;   // the application package file
    std::string m_Storage;   // a folder of the application's own
    std::string m_FactsFile; // what the device tells; may be empty
    bool m_VirtualClock = false;
    std::optional<int64_t> m_WallStart; // milliseconds since 1970; virtual clock only, now by default
};

class Engine {
public:
    // An error text, or empty. The calling thread becomes the main thread.
    static std::string Start(const EngineOptions& options);

    // One frame. On the virtual clock `seconds` pass, on the real one as much as really did.
    static void RunFrame(float seconds = 1.0f / 60);

    // Frames at the target rate until the application quits or `goOn` says no; it is asked once more after the last
    // frame. Then, in order: preferences are saved, OnQuit of all, they are saved again, everything is destroyed,
    // threads are joined. Answers the exit code.
    static int Run(const std::function<bool()>& goOn = nullptr);

    // The same end for those who step the frames themselves; once. Answers the exit code.
    static int Stop();

    // Folders below this one let go of what they own, after everything in the scenes has ended. Counts for one run.
    static void AtStop(std::function<void()> function);
};

} // namespace tessel
