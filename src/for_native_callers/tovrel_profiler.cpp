#include "src/for_native_callers/tovrel_profiler.h"

#include <numeric>

using tessel::LogKind;

namespace GPUBaking {

void TovrelDebug::Print(std::string text)
{
    if (LogLevel == ETovrelLogLevel::DEBUG)
        tessel::Log::Write(LogKind::Message, std::move(text));
}

void TovrelDebug::Log(std::string text)
{
    if (LogLevel <= ETovrelLogLevel::INFO)
        tessel::Log::Write(LogKind::Message, std::move(text));
}

void TovrelDebug::LogWarning(std::string text)
{
    if (LogLevel <= ETovrelLogLevel::WARNING)
        tessel::Log::Warning(std::move(text));
}

void TovrelDebug::LogException(const std::exception_ptr& error)
{
    tessel::Log::Write(LogKind::Exception, tessel::TextOf(error), tessel::TracebackOf(error));
}

void TovrelProfilerSample::End()
{
    if (!m_Ended)
        m_Ended = tessel::Clock::Nanoseconds();
}

float TovrelProfilerSample::TakeTime() const
{
    const int64_t milliseconds = (m_Ended.value_or(tessel::Clock::Nanoseconds()) - m_Began) / 1'000'000;
    return static_cast<float>(milliseconds) / 1000;
}

void UnsafeTovrelProfiler::Add(TovrelProfilerSample sample)
{
    sample.End();
    m_Seconds[sample.Name].push_back(sample.TakeTime());
}

void UnsafeTovrelProfiler::Print(float threshold)
{
    for (const auto& [name, seconds] : std::exchange(m_Seconds, {})) {
        const float total = std::accumulate(seconds.begin(), seconds.end(), 0.0f);
        if (total < threshold)
            continue;
        if (seconds.size() > 1)
            TovrelDebug::LogFormat("TovrelProfiler {0}: cost({1}),count({2}),avg({3})", name, total, seconds.size(),
                                   total / static_cast<float>(seconds.size()));
        else
            TovrelDebug::LogFormat("TovrelProfiler {0}: cost({1}))", name, total);
    }
}

void ThreadSafeProfiler::Add(TovrelProfilerSample sample)
{
    sample.End(); // waiting for the lock is none of its time
    std::lock_guard lock(m_Lock);
    m_Samples.Add(std::move(sample));
}

void ThreadSafeProfiler::Print(float threshold)
{
    std::unique_lock lock(m_Lock);
    UnsafeTovrelProfiler taken = std::exchange(m_Samples, {});
    lock.unlock();
    taken.Print(threshold);
}

void TovrelProfiler::BeginSample(std::string eventName)
{
    if (Enable)
        s_Running.emplace_back(std::move(eventName));
}

void TovrelProfiler::EndSample()
{
    if (!Enable || s_Running.empty())
        return;
    s_OfMainThread.Add(std::move(s_Running.back()));
    s_Running.pop_back();
}

std::optional<TovrelProfilerSample> TovrelProfiler::BeginSampleAnyThread(std::string eventName)
{
    return Enable ? std::optional(TovrelProfilerSample(std::move(eventName))) : std::nullopt;
}

void TovrelProfiler::EndSampleAnyThread(std::optional<TovrelProfilerSample> sample)
{
    if (Enable && sample)
        s_OfAnyThread.Add(std::move(*sample));
}

void TovrelProfiler::Print()
{
    if (!Enable)
        return;
    s_OfMainThread.Print(ProfilingThreadhold);
    s_OfAnyThread.Print(ProfilingThreadhold);
}

} // namespace GPUBaking
