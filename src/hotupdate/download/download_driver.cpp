#include "src/hotupdate/download/download_driver.h"

#include "engine/core/clock.h"
#include "engine/core/log.h"

void DownloadDriver::Stop()
{
    if (!m_Thread.joinable())
        return;
    m_IsOver = true;
    m_Http.Wake();
    m_Thread.join();
    m_Coroutines.StopAllCoroutines();
}

void DownloadDriver::Post(std::function<void()> action)
{
    {
        std::lock_guard lock(m_Lock);
        m_Posted.push_back(std::move(action));
    }
    m_Http.Wake();
}

void DownloadDriver::RunPosted()
{
    std::vector<std::function<void()>> posted;
    {
        std::lock_guard lock(m_Lock);
        posted.swap(m_Posted);
    }
    for (auto& action : posted) {
        try {
            action();
        } catch (...) {
            tessel::Log::CurrentException("StartThreadCoroutineDriver");
        }
    }
}

void DownloadDriver::Run()
{
    constexpr int kWaitMs = 16; // routines that wait for time or for background work are asked at least this often
    constexpr int64_t kStandstill = 5'000'000'000;
    // The phone's comes later than we do, and what hangs by then is given up and asked for again within this time.
    constexpr int64_t kNetworkWakes = 15'000'000'000;
    int64_t last = tessel::Clock::Nanoseconds();
    while (!m_IsOver) {
        m_Http.Pump(kWaitMs);
        RunPosted();
        const int64_t now = tessel::Clock::Nanoseconds(), passed = now - std::exchange(last, now);
        if (passed > kStandstill && !tessel::Clock::IsVirtual()) { // a virtual one jumps
            m_ExcusedUntil = now + kNetworkWakes;
            m_Http.ForgetConnections(); // the phone may be in another network
            m_OnWake();
        }
        m_Coroutines.OnDriver(float(double(passed) / 1e9));
    }
}
