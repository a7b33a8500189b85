// The lightmap baker's log filter and its stopwatches.
#pragma once
#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "engine/data/text.h"

#include <atomic>
#include <map>
#include <mutex>
#include <optional>

namespace GPUBaking {

enum class ETovrelLogLevel { DEBUG, INFO, WARNING, ERROR, FAIL };

// Writes to the engine's log. Errors pass at every level.
struct TovrelDebug {
    static void Print(std::string text);
    static void Log(std::string text);
    static void LogWarning(std::string text);
    static void LogError(std::string text) { tessel::Log::Error(std::move(text)); }
    static void LogException(const std::exception_ptr& error);

    static void LogFormat(std::string_view pattern, const auto&... values) { Log(tessel::Format(pattern, values...)); }
    static void LogWarningFormat(std::string_view pattern, const auto&... values)
    {
        LogWarning(tessel::Format(pattern, values...));
    }
    static void LogErrorFormat(std::string_view pattern, const auto&... values)
    {
        LogError(tessel::Format(pattern, values...));
    }
    static void AssertFormat(bool, std::string_view, const auto&...) {} // only an editor checks

    inline static std::atomic<ETovrelLogLevel> LogLevel = ETovrelLogLevel::INFO;
};

// Runs from its making.
class TovrelProfilerSample {
public:
    explicit TovrelProfilerSample(std::string name) : Name(std::move(name)) {}
    void End();
    float TakeTime() const; // seconds, in whole milliseconds

    std::string Name;

private:
    int64_t m_Began = tessel::Clock::Nanoseconds();
    std::optional<int64_t> m_Ended;
};

// Samples by name, for one thread.
class UnsafeTovrelProfiler {
public:
    void Add(TovrelProfilerSample sample); // ends it
    void Print(float threshold);           // and forgets them

private:
    std::map<std::string, std::vector<float>> m_Seconds;
};

class ThreadSafeProfiler {
public:
    void Add(TovrelProfilerSample sample);
    void Print(float threshold);

private:
    std::mutex m_Lock;
    UnsafeTovrelProfiler m_Samples;
};

// Nothing happens unless it is enabled. Main thread, but for the two that say otherwise.
class TovrelProfiler {
public:
    static void BeginSample(std::string eventName);
    static void EndSample(); // the newest
    static std::optional<TovrelProfilerSample> BeginSampleAnyThread(std::string eventName);
    static void EndSampleAnyThread(std::optional<TovrelProfilerSample> sample);
    static void Print();

    inline static std::atomic<bool> Enable = false;
    inline static float ProfilingThreadhold = 0.01f; // names that took fewer seconds in all are not printed

private:
    inline static std::vector<TovrelProfilerSample> s_Running;
    inline static UnsafeTovrelProfiler s_OfMainThread;
    inline static ThreadSafeProfiler s_OfAnyThread;
};

} // namespace GPUBaking
