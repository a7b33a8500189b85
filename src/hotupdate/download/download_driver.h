// The thread behind a download service: it moves the HTTP client on, steps the workers, and runs what others give it to
// do.
#pragma once
#include "engine/http/http_client.h"
#include "src/hotupdate/download/thread_coroutines.h"

#include <thread>

class DownloadDriver {
public:
    // `onWake` runs on the thread when that goes on after a standstill: the phone slept, say.
    explicit DownloadDriver(std::function<void()> onWake) : m_OnWake(std::move(onWake)), m_Thread([this] { Run(); }) {}
    ~DownloadDriver() { Stop(); }
    void Stop(); // waits for the thread and drops its routines where they stand. Never from the thread itself

    void Post(std::function<void()> action); // any thread; in order

    // For what runs on the thread.
    tessel::HttpClient& Http() { return m_Http; }
    TesselEx::NativeNetwork::ThreadCoroutines& Coroutines() { return m_Coroutines; }
    // What began then, in nanoseconds of the clock, may have failed only because we stood still.
    bool IsExcused(int64_t begin) const { return begin < m_ExcusedUntil; }

private:
    void Run();
    void RunPosted();

    tessel::HttpClient m_Http;
    TesselEx::NativeNetwork::ThreadCoroutines m_Coroutines;
    const std::function<void()> m_OnWake;
    int64_t m_ExcusedUntil = 0; // of the thread
    std::atomic<bool> m_IsOver{false};
    std::mutex m_Lock; // guards the actions
    std::vector<std::function<void()>> m_Posted;
    std::thread m_Thread;
};
