// The thread behind a download service: it moves the HTTP client on, steps the workers, and runs what others give it to
// do.
#pragma once
#include "engine/http/http_client.h"
#include "src/hotupdate/download/thread_coroutines.h"

#include <thread>

class DownloadDriver {
public:
    DownloadDriver() : m_Thread([this] { Run(); }) {}
    ~DownloadDriver() { Stop(); }
    void Stop(); // waits for the thread and drops its routines where they stand. Never from the thread itself

    void Post(std::function<void()> action); // any thread; in order

    // For what runs on the thread.
    tessel::HttpClient& Http() { return m_Http; }
    TesselEx::NativeNetwork::ThreadCoroutines& Coroutines() { return m_Coroutines; }

private:
    void Run();
    void RunPosted();

    tessel::HttpClient m_Http;
    TesselEx::NativeNetwork::ThreadCoroutines m_Coroutines;
    std::atomic<bool> m_IsOver{false};
    std::mutex m_Lock; // guards the actions
    std::vector<std::function<void()>> m_Posted;
    std::thread m_Thread;
};
