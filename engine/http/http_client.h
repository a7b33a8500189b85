// HTTP requests: ranges, redirects, bodies whole or piece by piece. Certificates and host names are verified, and a
// secure address never redirects to an insecure one.
//
// As elsewhere, "http_proxy" and its kin name a proxy, which this machine's own addresses don't need, and
// "SSL_CERT_FILE" the authorities to trust, here and for WebSocket alike.
//
//   auto request = std::make_shared<HttpRequest>(url);
//   HttpClient::Shared().Send(request);
//   co_await request;
//   if (request->Succeeded()) Use(request->m_Response);
#pragma once
#include "engine/core/routine.h"

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace tessel {

struct HttpTransfer;

class HttpRequest : public Wait {
public:
    enum class State { Initial, Queued, Processing, Finished, Error, Aborted, ConnectTimedOut, TimedOut };

    explicit HttpRequest(std::string url) : m_Url(std::move(url)) {}

    // Any thread may ask; what the request brought is complete once it is over.
    bool IsOver(float = 0) override { return m_State >= State::Finished; }
    bool Succeeded() const { return m_State == State::Finished && m_Status / 100 == 2; } // 404 is Finished too
    // Seconds of the clock from which its time-out counts. 0 while it waits for a free connection, at first or after a
    // redirect: those waits do not count.
    double StartedAt() const { return m_StartedAt; }
    void Abort() { m_AbortAsked = true; } // any thread; takes effect at the next pump

    // Set before it is sent; the time-out may also change while it runs.
    std::string m_Url, m_Method = "GET", m_Body;
    std::vector<std::string> m_Headers;  // "Name: value"
    int64_t m_FirstByte = 0;             // asks for the rest of the file from here
    size_t m_MostBytes = 256 << 20;      // that m_Response may take; a longer answer is an error
    std::atomic<double> m_Timeout{60};   // seconds from the connection's start
    std::atomic<double> m_Standstill{0}; // seconds without a byte that end it likewise; 0: it may stand still

    // Called by whoever pumps the client.
    std::function<void(int64_t got, int64_t expected)> m_OnProgress; // expected: -1 while nobody knows
    // Takes the body of a successful answer as it comes, in place of m_Response. False ends the request as an error.
    std::function<bool(std::string_view piece)> m_OnBody;

    std::atomic<State> m_State{State::Initial};
    int m_Status = 0;
    // Where the body begins in the file: a server may ignore m_FirstByte and send everything (0). -1: it did not say.
    int64_t m_BodyBegin = 0;
    int64_t m_BodyLength = -1; // as announced, known when the body begins. -1: it did not say
    std::string m_Response, m_Error;
    std::string m_FinalUrl; // where redirects led; m_Url without one

private:
    friend class HttpClient;
    friend struct HttpTransfer;

    std::atomic<double> m_StartedAt{0};
    std::atomic<bool> m_AbortAsked{false};
};

class HttpClient {
public:
    static constexpr int kConnectionsPerHost = 5; // further requests wait
    static constexpr int kConnectSeconds = 15;

    HttpClient();
    ~HttpClient(); // what still runs ends as aborted, without callbacks

    void Send(std::shared_ptr<HttpRequest> request); // any thread
    // Moves all requests on and runs their callbacks; at most one thread at a time. Waits up to `waitMs` for something
    // to do.
    void Pump(int waitMs = 0);
    void Wake(); // any thread: ends the wait of a running pump
    // For whoever pumps: requests that begin from now on use none of the present connections, which may be dead.
    void ForgetConnections();

    // Pumped in the second step of every frame. Main thread; lives until the engine stops.
    static HttpClient& Shared();

private:
    void StartQueued();
    void Perform();
    void TakeEnded();
    void CheckLimits();
    void End(HttpTransfer& transfer, HttpRequest::State state, std::string error);
    void TellProgress();

    void* m_Multi;
    std::vector<std::unique_ptr<HttpTransfer>> m_Running, m_Idle; // idle ones are used again
    std::optional<double> m_ForgottenAt;                          // seconds of the clock
    std::mutex m_Lock;                                            // guards the queue
    std::vector<std::shared_ptr<HttpRequest>> m_Queue;
};

} // namespace tessel
