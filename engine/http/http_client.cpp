#include "engine/http/http_client.h"

#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "engine/scene/frame.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <curl/curl.h>
#include <strings.h>

namespace tessel {

namespace {

// Bytes of one read. The library allocates them anew for each transfer: with the large size, thousands of small files
// make the heap give its pages back and fetch them again all the time.
constexpr long kStreamBufferSize = 256 << 10, kBufferSize = 32 << 10;
constexpr int64_t kPumpNanoseconds = 1'000'000; // a pump goes on while data is there, at most this long
constexpr size_t kFirstReserve = 64 << 20;      // an announced length is only believed up to here
double Now()
{
    return double(Clock::Nanoseconds()) / 1e9;
}

const char* Setting(const char* name) // of the environment; none when it is empty, too
{
    const char* value = std::getenv(name);
    return value && *value ? value : nullptr;
}
// The hosts that are reached without a proxy: this machine, and those of the setting that the library would read.
std::string NoProxy()
{
    const char* given = Setting("no_proxy") ? Setting("no_proxy") : Setting("NO_PROXY");
    const std::string hosts = given ? given : "";
    return hosts == "*" ? hosts : "localhost,127.0.0.0/8,::1," + hosts;
}

bool IsSecure(const char* url)
{
    return url && ::strncasecmp(url, "https:", 6) == 0;
}

} // namespace

// One request on its way through the library, which calls the static functions inside a pump.
struct HttpTransfer {
    HttpTransfer() : m_Easy(curl_easy_init()) {}
    ~HttpTransfer()
    {
        curl_slist_free_all(m_Headers);
        curl_easy_cleanup(m_Easy);
    }

    void Begin(std::shared_ptr<HttpRequest> request, std::optional<double> forgottenAt)
    {
        m_Request = std::move(request);
        m_Secure = false;
        m_Got = m_Told = 0;
        m_LastByte = 0;
        m_Spent = 0;
        m_RedirectsServed = 0;
        m_ErrorText[0] = '\0';
        m_Refused = nullptr;
        HttpRequest& r = *m_Request;
        Set(CURLOPT_URL, r.m_Url.c_str());
        Set(CURLOPT_PRIVATE, this);
        Set(CURLOPT_ERRORBUFFER, m_ErrorText);
        Set(CURLOPT_NOSIGNAL, 1L);
        Set(CURLOPT_QUICK_EXIT, 1L); // its end does not wait for the name server
        // Version 2 would put all requests of a host on one connection, and new ones on it when that is dead.
        Set(CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1));
        if (forgottenAt) { // an age counts in whole seconds, and at first misses what was opened just before
            const double passed = Now() - *forgottenAt;
            Set(CURLOPT_FRESH_CONNECT, long(passed < 2));
            Set(CURLOPT_MAXLIFETIME_CONN, std::max(1L, long(passed) - 1));
        }
        Set(CURLOPT_PROTOCOLS_STR, "http,https");
        Set(CURLOPT_REDIR_PROTOCOLS_STR, IsSecure(r.m_Url.c_str()) ? "https" : "http,https");
        Set(CURLOPT_FOLLOWLOCATION, 1L);
        Set(CURLOPT_MAXREDIRS, 10L);
        Set(CURLOPT_CONNECTTIMEOUT, long(HttpClient::kConnectSeconds));
        Set(CURLOPT_BUFFERSIZE, r.m_OnBody ? kStreamBufferSize : kBufferSize);
        Set(CURLOPT_NOPROXY, NoProxy().c_str());
        if (const char* authorities = Setting("SSL_CERT_FILE"))
            Set(CURLOPT_CAINFO, authorities);
        if (r.m_FirstByte > 0)
            Set(CURLOPT_RANGE, (std::to_string(r.m_FirstByte) + "-").c_str());
        if (r.m_Method == "HEAD")
            Set(CURLOPT_NOBODY, 1L);
        else if (r.m_Method == "POST" || !r.m_Body.empty()) {
            Set(CURLOPT_POSTFIELDS, r.m_Body.c_str());
            Set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(r.m_Body.size()));
        }
        if (r.m_Method != "GET" && r.m_Method != "HEAD" && r.m_Method != "POST")
            Set(CURLOPT_CUSTOMREQUEST, r.m_Method.c_str());
        if (!r.m_Body.empty())
            m_Headers =
                curl_slist_append(m_Headers, "Expect:"); // no question before a long body: many servers let it wait
        for (const std::string& header : r.m_Headers)
            m_Headers = curl_slist_append(m_Headers, header.c_str());
        Set(CURLOPT_HTTPHEADER, m_Headers);
        Set(CURLOPT_WRITEFUNCTION, &TakeBody);
        Set(CURLOPT_WRITEDATA, this);
        Set(CURLOPT_OPENSOCKETFUNCTION, &OpenSocket);
        Set(CURLOPT_OPENSOCKETDATA, this);
        Set(CURLOPT_PREREQFUNCTION, &BeforeRequest);
        Set(CURLOPT_PREREQDATA, this);
    }

    void Reset() // ready for the next request; the library keeps the connection
    {
        curl_easy_reset(m_Easy);
        curl_slist_free_all(std::exchange(m_Headers, nullptr));
        m_Request.reset();
    }

    template <class T>
    void Set(CURLoption option, T value)
    {
        curl_easy_setopt(m_Easy, option, value);
    }

    long Redirects() const // followed so far
    {
        long count = 0;
        curl_easy_getinfo(m_Easy, CURLINFO_REDIRECT_COUNT, &count);
        return count;
    }
    void NoteStart()
    {
        m_RedirectsServed = Redirects();
        if (m_Request->m_StartedAt == 0)
            m_Request->m_StartedAt = Now() - m_Spent;
    }
    void NoteWait(double now) // a redirect puts it in the line for a connection again
    {
        if (m_Request->m_StartedAt != 0 && Redirects() > m_RedirectsServed)
            m_Spent = now - m_Request->m_StartedAt.exchange(0);
    }
    static curl_socket_t OpenSocket(void* self, curlsocktype, curl_sockaddr* address)
    {
        static_cast<HttpTransfer*>(self)->NoteStart();
        return ::socket(address->family, address->socktype | SOCK_CLOEXEC, address->protocol);
    }

    // Before every request of a chain of redirects: insecure → secure → insecure is refused as well.
    static int BeforeRequest(void* self, char*, char*, int, int)
    {
        auto& transfer = *static_cast<HttpTransfer*>(self);
        transfer.NoteStart();
        char* url = nullptr;
        curl_easy_getinfo(transfer.m_Easy, CURLINFO_EFFECTIVE_URL, &url);
        if (transfer.m_Secure && !IsSecure(url))
            return CURL_PREREQFUNC_ABORT;
        transfer.m_Secure = IsSecure(url);
        return CURL_PREREQFUNC_OK;
    }

    void TakeStatus() // the facts of the answer, known when its body begins
    {
        long status = 0;
        curl_easy_getinfo(m_Easy, CURLINFO_RESPONSE_CODE, &status);
        m_Request->m_Status = int(status);
        m_Request->m_BodyBegin = status == 206 ? RangeBegin() : 0;
        curl_off_t length = -1;
        curl_easy_getinfo(m_Easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
        m_Request->m_BodyLength = length;
    }

    int64_t RangeBegin() const // "bytes 100-199/200" → 100; -1 without such a header
    {
        curl_header* range = nullptr;
        long long begin = -1;
        if (curl_easy_header(m_Easy, "Content-Range", 0, CURLH_HEADER, -1, &range) == CURLHE_OK)
            std::sscanf(range->value, "bytes %lld-", &begin);
        return begin;
    }

    static size_t TakeBody(char* bytes, size_t, size_t size, void* self)
    {
        auto& transfer = *static_cast<HttpTransfer*>(self);
        if (transfer.m_Got == 0)
            transfer.TakeStatus();
        transfer.m_Got += int64_t(size);
        transfer.m_LastByte = Now();
        transfer.m_Refused = transfer.Take({bytes, size});
        return transfer.m_Refused ? CURL_WRITEFUNC_ERROR : size;
    }

    const char* Take(std::string_view piece) // why not; none: it is taken
    {
        HttpRequest& r = *m_Request;
        if (r.m_OnBody && r.m_Status / 100 == 2) {
            try {
                return r.m_OnBody(piece) ? nullptr : "its receiver ended it";
            } catch (...) {
                Log::CurrentException("receiver of an HTTP body");
                return "its receiver failed";
            }
        }
        if (r.m_Response.size() + piece.size() > r.m_MostBytes)
            return "the answer is longer than allowed";
        if (r.m_Response.empty() && r.m_BodyLength > 0)
            r.m_Response.reserve(std::min({size_t(r.m_BodyLength), r.m_MostBytes, kFirstReserve}));
        r.m_Response.append(piece);
        return nullptr;
    }

    std::shared_ptr<HttpRequest> m_Request;
    CURL* m_Easy;
    curl_slist* m_Headers = nullptr;
    char m_ErrorText[CURL_ERROR_SIZE] = {};
    bool m_Secure = false;
    int64_t m_Got = 0, m_Told = 0;
    double m_LastByte = 0;           // when it came
    double m_Spent = 0;              // seconds of its time-out that were used before the present wait
    long m_RedirectsServed = 0;      // that got their connection
    const char* m_Refused = nullptr; // why the body was not taken
};

HttpClient::HttpClient()
{
    static const CURLcode s_Started = curl_global_init(CURL_GLOBAL_DEFAULT); // once, whatever thread comes first
    (void)s_Started;
    m_Multi = curl_multi_init();
    curl_multi_setopt(m_Multi, CURLMOPT_MAX_HOST_CONNECTIONS, long(kConnectionsPerHost));
}

HttpClient::~HttpClient()
{
    for (auto& transfer : m_Running) {
        curl_multi_remove_handle(m_Multi, transfer->m_Easy);
        transfer->m_Request->m_State = HttpRequest::State::Aborted;
    }
    for (auto& request : m_Queue)
        request->m_State = HttpRequest::State::Aborted;
    m_Running.clear();
    m_Idle.clear();
    curl_multi_cleanup(m_Multi);
}

HttpClient& HttpClient::Shared()
{
    static std::weak_ptr<HttpClient> s_Shared; // owned by the frame, which drops it when the engine stops
    auto client = s_Shared.lock();
    if (!client) {
        client = std::make_shared<HttpClient>();
        s_Shared = client;
        // A virtual frame takes no time: without the wait a request would run into its time-out while the server
        // answers.
        Frame::Hook(Frame::HandOver, [client] { client->Pump(Clock::IsVirtual() ? 1 : 0); });
    }
    return *client;
}

void HttpClient::Send(std::shared_ptr<HttpRequest> request)
{
    request->m_StartedAt = 0; // it may have been sent before
    request->m_Response.clear();
    request->m_State = HttpRequest::State::Queued;
    {
        std::lock_guard lock(m_Lock);
        m_Queue.push_back(std::move(request));
    }
    Wake();
}

void HttpClient::Wake()
{
    curl_multi_wakeup(m_Multi);
}

void HttpClient::ForgetConnections()
{
    m_ForgottenAt = Now();
}

void HttpClient::Pump(int waitMs)
{
    StartQueued();
    if (waitMs > 0)
        curl_multi_poll(m_Multi, nullptr, 0, waitMs, nullptr);
    StartQueued(); // what came while it waited
    if (m_Running.empty())
        return;
    Perform();
    TakeEnded();
    CheckLimits();
    TellProgress();
}

void HttpClient::StartQueued()
{
    std::vector<std::shared_ptr<HttpRequest>> queue;
    {
        std::lock_guard lock(m_Lock);
        queue.swap(m_Queue);
    }
    for (auto& request : queue) {
        if (m_Idle.empty())
            m_Idle.push_back(std::make_unique<HttpTransfer>());
        m_Running.push_back(std::move(m_Idle.back()));
        m_Idle.pop_back();
        request->m_State = HttpRequest::State::Processing;
        m_Running.back()->Begin(std::move(request), m_ForgottenAt);
        curl_multi_add_handle(m_Multi, m_Running.back()->m_Easy);
    }
}

// The library reads once a connection and call: a pump that comes once a frame would be slow with only one.
void HttpClient::Perform()
{
    const auto begin = std::chrono::steady_clock::now();
    int running = 0, ready = 0;
    do {
        curl_multi_perform(m_Multi, &running);
        if (std::chrono::steady_clock::now() - begin > std::chrono::nanoseconds(kPumpNanoseconds))
            return;
        curl_multi_poll(m_Multi, nullptr, 0, 0, &ready);
    } while (running && ready);
}

void HttpClient::TakeEnded()
{
    int left = 0;
    while (CURLMsg* message = curl_multi_info_read(m_Multi, &left)) {
        if (message->msg != CURLMSG_DONE)
            continue;
        const CURLcode code = message->data.result;
        HttpTransfer* transfer = nullptr;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
        const char* text = transfer->m_Refused        ? transfer->m_Refused
                           : transfer->m_ErrorText[0] ? transfer->m_ErrorText
                                                      : curl_easy_strerror(code);
        End(*transfer,
            code == CURLE_OK ? HttpRequest::State::Finished
            : code == CURLE_OPERATION_TIMEDOUT
                ? HttpRequest::State::ConnectTimedOut // the only limit that the library keeps
                : HttpRequest::State::Error,
            code == CURLE_OK ? "" : text);
    }
}

void HttpClient::CheckLimits()
{
    const double now = Now();
    for (auto& transfer : m_Running) {
        HttpRequest& r = *transfer->m_Request;
        if (r.IsOver())
            continue;
        transfer->NoteWait(now);
        if (r.m_AbortAsked)
            End(*transfer, HttpRequest::State::Aborted, "aborted");
        else if (r.m_StartedAt != 0 ? now - r.m_StartedAt > r.m_Timeout : r.m_Timeout <= 0)
            End(*transfer, HttpRequest::State::TimedOut, "timed out");
        else if (r.m_StartedAt != 0 && r.m_Standstill > 0 &&
                 now - std::max<double>(r.m_StartedAt, transfer->m_LastByte) > r.m_Standstill)
            End(*transfer, HttpRequest::State::TimedOut, "nothing came for a while");
    }
}

void HttpClient::End(HttpTransfer& transfer, HttpRequest::State state, std::string error)
{
    HttpRequest& r = *transfer.m_Request;
    transfer.TakeStatus();
    char* url = nullptr;
    curl_easy_getinfo(transfer.m_Easy, CURLINFO_EFFECTIVE_URL, &url);
    r.m_FinalUrl = url && transfer.Redirects() > 0 ? url : r.m_Url; // the library spells it in its own way
    r.m_Error = std::move(error);
    curl_multi_remove_handle(m_Multi, transfer.m_Easy);
    r.m_State = state;
}

// Last, over copies: a callback may send further requests, or drop its own.
void HttpClient::TellProgress()
{
    struct Progress {
        std::shared_ptr<HttpRequest> m_Request;
        int64_t m_Got, m_Expected;
    };
    std::vector<Progress> news;
    for (size_t i = 0; i < m_Running.size();) {
        HttpTransfer& transfer = *m_Running[i];
        if (std::exchange(transfer.m_Told, transfer.m_Got) != transfer.m_Got && transfer.m_Request->m_OnProgress)
            news.push_back({transfer.m_Request, transfer.m_Got, transfer.m_Request->m_BodyLength});
        if (!transfer.m_Request->IsOver()) {
            ++i;
            continue;
        }
        transfer.Reset();
        m_Idle.push_back(std::move(m_Running[i]));
        m_Running.erase(m_Running.begin() + ptrdiff_t(i));
    }
    for (const auto& [request, got, expected] : news) {
        try {
            if (const auto tell = request->m_OnProgress) // a copy: its owner may lose interest at any time
                tell(got, expected);
        } catch (...) {
            Log::CurrentException("callback of an HTTP request");
        }
    }
}

} // namespace tessel
