// The publisher SDK's own log lines; any thread.
#pragma once
#include <atomic>
#include <string>

namespace QOVA {

struct QOVALog {
    enum class Level { None, Log, Warning, Error }; // None lets everything through, as Log does

    static void SetLevel(Level l) { level = l; }
    static void Log(const std::string& message);
    static void LogWarning(const std::string& message);
    static void LogError(const std::string& message);
    static void FullLog(const std::string& message); // whatever the level, in slices of 512 characters

    inline static std::atomic<Level> level{Level::Log};
};

} // namespace QOVA
