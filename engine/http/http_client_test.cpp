/*
 * Runs HttpClient against servers on this machine: a ContentServer that serves a temporary folder
 * and can be told to misbehave for a path, and a small TLS server for the certificate cases. The
 * tests send requests, pump the client until something is over or has arrived, then read state,
 * status and body from the request. Time-out tests step a virtual clock and put the real one back
 * at their end. One system function, getaddrinfo, is replaced for the whole test program so that a
 * name lookup can be made to hang.
 */
#include "engine/core/clock.h"
#include "engine/data/digest.h"
#include "engine/data/files.h"
#include "engine/http/http_client.h"
#include "engine/scene/engine.h"
#include "tests/fixtures/deadline.h"
#include "tools/publisher/content_server.h"

#include <gtest/gtest.h>

#include <arpa/inet.h>
#include <dlfcn.h>
#include <filesystem>
#include <netdb.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace {
constexpr const char* kUnknownHost = "unknown.invalid";
// False makes the lookup of kUnknownHost hang. True releases it, and also tells the test that a
// lookup has returned, so both sides write it, from different threads.
std::atomic<bool> s_NameServerAnswers = true;
} // namespace

// In place of the system's, for the library: one name is asked for until a test has seen enough, or gives up.
extern "C" int getaddrinfo(const char* host, const char* service, const addrinfo* hints, addrinfo** found)
{
    if (host && std::string_view(host) == kUnknownHost) {
        // 50 waits of 100 ms: a lookup that nobody releases gives up after about 5 seconds.
        for (int tenths = 0; tenths < 50 && !s_NameServerAnswers; ++tenths)
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        // Set on the way out, so a test that still reads false knows that the lookup has not
        // returned yet.
        s_NameServerAnswers = true;
        return EAI_AGAIN;
    }
    // RTLD_NEXT finds the definition that comes after this one in the search order. Looked up the
    // ordinary way, the name would lead back here and recurse.
    static const auto s_System = reinterpret_cast<decltype(&getaddrinfo)>(::dlsym(RTLD_NEXT, "getaddrinfo"));
    return s_System(host, service, hints, found);
}

namespace tessel {
namespace {

using State = HttpRequest::State;

class HttpTest : public testing::Test {
protected:
    HttpTest()
    {
        // The second term makes neighbouring blocks of 256 bytes differ: byte 0 is 0 and byte 256
        // is 1 (1792 + 1, cut to 8 bits). With i * 7 alone the pattern would repeat every 256
        // bytes, and a body from a wrong offset could pass for the right one.
        for (int i = 0; i < 300'000; ++i)
            m_Big += char(i * 7 + i / 256);
        Files::WriteAtomic(m_Folder + "/big.bin", m_Big);
        Files::WriteAtomic(m_Folder + "/empty", "");
        Files::WriteAtomic(m_Folder + "/a/0123@x y.txt", "hello");
    }
    ~HttpTest() override { Files::DeleteFolder(m_Folder); }

    std::shared_ptr<HttpRequest> Make(const std::string& path)
    {
        // The server's address ends in a slash, so paths come without one, and already escaped: a
        // blank is written %20.
        return std::make_shared<HttpRequest>(m_Server.Url() + path);
    }
    void Run(const std::shared_ptr<HttpRequest>& request)
    {
        m_Client.Send(request);
        // A pump blocks for 100 ms at most, so the deadline is checked even when no byte arrives.
        for (const Deadline deadline; !request->IsOver(); deadline.Check())
            m_Client.Pump(100);
    }

    // The process number keeps test programs that run side by side out of each other's files.
    // Declared before m_Server, which is built from it.
    const std::string m_Folder =
        std::filesystem::temp_directory_path() / ("nalvora-http-" + std::to_string(::getpid()));
    std::string m_Big;
    ContentServer m_Server{m_Folder};
    // Declared last and so destroyed first: requests still running are ended while their server
    // exists.
    HttpClient m_Client;
};

struct AnswerCase {
    // GoogleTest finds this by argument type; without it a failing case would be printed as raw
    // bytes.
    friend void PrintTo(const AnswerCase& c, std::ostream* out) { *out << c.name; }
    const char* name;
    const char* path;
    ContentFault fault;
    int64_t firstByte;
    State state;
    int status;
    // Expected length of the body and its place in the file. Looked at only for a status below
    // 300.
    int64_t size, begin;
};
class HttpAnswer : public HttpTest, public testing::WithParamInterface<AnswerCase> {};

TEST_P(HttpAnswer, ComesAsTheServerSentIt)
{
    const AnswerCase& c = GetParam();
    m_Server.SetFault(c.path, c.fault);
    // Each case runs twice, first collected in m_Response, then handed to m_OnBody; both ways must
    // give the same bytes.
    for (bool inPieces : {false, true}) {
        SCOPED_TRACE(inPieces);
        auto request = Make(c.path);
        request->m_FirstByte = c.firstByte;
        std::string body;
        if (inPieces)
            request->m_OnBody = [&](std::string_view piece) { return !(body += piece).empty(); };
        Run(request);
        // Doubles nothing: a successful body goes either to m_OnBody or to m_Response. An error
        // page lands in m_Response in both rounds.
        body += request->m_Response;
        EXPECT_EQ(request->m_State, c.state) << request->m_Error;
        EXPECT_EQ(request->m_Status, c.status);
        // ShortBody is why the status alone is not enough: it has 200, but its state is Error.
        EXPECT_EQ(request->Succeeded(), c.state == State::Finished && c.status < 300);
        if (c.status < 300) {
            EXPECT_EQ(int64_t(body.size()), c.size);
            EXPECT_EQ(request->m_BodyBegin, c.begin);
            const bool same = body == m_Big.substr(size_t(c.begin), body.size());
            // The size lets "hello" through, which is no part of m_Big; the longer bodies must
            // match byte for byte.
            EXPECT_TRUE(same || c.size <= 5); // not EQ: it would print the bytes
        } else {
            EXPECT_FALSE(request->m_Response.empty()); // an error page is no part of a file
        }
    }
}
// Rest asks from 299'000 of 300'000 and gets the last 1000 bytes with 206. PastTheEnd asks from
// 300'000, one past the last byte 299'999, and gets 416. RangeIgnored asks like Rest but gets 200
// and everything, so its body begins at 0. ShortBody keeps the 70'000 bytes that came before the
// cut. The names become parts of test names, so they must be unique and free of blanks.
INSTANTIATE_TEST_SUITE_P(
    Cases, HttpAnswer,
    testing::Values(AnswerCase{"Whole", "big.bin", {}, 0, State::Finished, 200, 300'000, 0},
                    AnswerCase{"Empty", "empty", {}, 0, State::Finished, 200, 0, 0},
                    AnswerCase{"NameWithAt", "a/0123@x%20y.txt", {}, 0, State::Finished, 200, 5, 0},
                    AnswerCase{"Rest", "big.bin", {}, 299'000, State::Finished, 206, 1000, 299'000},
                    AnswerCase{
                        "RangeIgnored", "big.bin", {.m_IgnoreRange = true}, 299'000, State::Finished, 200, 300'000, 0},
                    AnswerCase{"PastTheEnd", "big.bin", {}, 300'000, State::Finished, 416, 0, 0},
                    AnswerCase{"Missing", "none", {}, 0, State::Finished, 404, 0, 0},
                    AnswerCase{"ServerError", "big.bin", {.m_Status = 503}, 0, State::Finished, 503, 0, 0},
                    AnswerCase{"ShortBody", "big.bin", {.m_CutAfter = 70'000}, 0, State::Error, 200, 70'000, 0}),
    [](const auto& c) { return std::string(c.param.name); });

TEST_F(HttpTest, FollowsRedirectsAndSaysWhere)
{
    // A fault applies to paths that begin with its key, and the rest of the path is added to the
    // target: old/0123… leads to a/0123….
    m_Server.SetFault("old/", {.m_Redirect = m_Server.Url() + "a/"});
    auto request = Make("old/0123@x%20y.txt");
    Run(request);
    EXPECT_EQ(request->m_Response, "hello");
    EXPECT_EQ(request->m_FinalUrl, m_Server.Url() + "a/0123@x%20y.txt");
    // Leads to itself, so the client has to give up by its own limit.
    m_Server.SetFault("round/", {.m_Redirect = m_Server.Url() + "round/"});
    request = Make("round/x");
    Run(request);
    EXPECT_EQ(request->m_State, State::Error);
}

TEST_F(HttpTest, MayBeSentAgain)
{
    Clock::UseVirtual(1);
    // Only the first answer is 503; the second run gets the file.
    m_Server.SetFault("a/", {.m_Status = 503, .m_Times = 1});
    auto request = Make("a/0123@x%20y.txt");
    Run(request);
    EXPECT_EQ(request->m_Status, 503);
    // 100 seconds, more than the default time-out of 60. If the start of the first run were still
    // counted, the second would time out at once.
    Clock::Advance(100'000'000'000); // its first minute is long over
    Run(request);
    EXPECT_EQ(request->m_Response, "hello") << request->m_Error;
    Clock::UseReal();
}

// A stalled answer ends when the time-out says so, also when somebody lowers it meanwhile; what came before is kept.
TEST_F(HttpTest, TimeOutCountsFromTheConnectionAndMayChange)
{
    Clock::UseVirtual(0);
    m_Server.SetFault("big", {.m_StallAfter = 1000});
    auto request = Make("big.bin");
    int64_t got = 0, expected = 0;
    request->m_OnProgress = [&](int64_t now, int64_t all) { got = now, expected = all; };
    EXPECT_EQ(request->StartedAt(), 0);
    m_Client.Send(request);
    // Waits for the stall itself: after 1000 bytes the server falls silent, and only the clock can
    // end the request.
    for (const Deadline deadline; got < 1000; deadline.Check())
        m_Client.Pump(100);
    EXPECT_EQ(expected, 300'000);
    // The virtual clock has not moved since the request was sent, so its start equals the present
    // time.
    EXPECT_EQ(request->StartedAt(), double(Clock::Nanoseconds()) / 1e9);
    Clock::Advance(59'000'000'000);
    m_Client.Pump();
    EXPECT_EQ(request->m_State, State::Processing);
    // 59 seconds have passed, within 60 but beyond 58.5. The next pump must use the new value, not
    // one fixed when the request began.
    request->m_Timeout = 58.5;
    m_Client.Pump();
    EXPECT_EQ(request->m_State, State::TimedOut);
    EXPECT_EQ(request->m_Response.size(), 1000u);
    Clock::UseReal();
}

TEST_F(HttpTest, TheWaitForAConnectionAfterARedirectDoesNotCount)
{
    Clock::UseVirtual(0);
    ContentServer gate(m_Folder);
    // The empty key matches every path, so whatever is asked of the gate is sent on to m_Server.
    gate.SetFault("", {.m_Redirect = m_Server.Url()});
    m_Server.SetFault("big", {.m_StallAfter = 1});
    const auto pumpUntil = [this](auto condition) {
        // Real time, because the engine's clock stands still here. Running out raises no error by
        // itself; the expectations further down show it.
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
        while (!condition() && std::chrono::steady_clock::now() < end)
            m_Client.Pump(10);
    };
    std::vector<std::shared_ptr<HttpRequest>> others;
    // Takes up every connection the client allows for m_Server. Each answer stalls after one byte,
    // and waiting for that byte makes sure that the connection is really in use.
    for (int i = 0; i < HttpClient::kConnectionsPerHost; ++i) {
        others.push_back(Make("big.bin"));
        // The clock will move by 100 + 61 seconds; with the default of 60 these would time out and
        // free their connections too early.
        others.back()->m_Timeout = 1000;
        m_Client.Send(others.back());
        pumpUntil([&] { return !others.back()->m_Response.empty(); });
    }
    // The gate has a port of its own and so a free connection; only the redirect to m_Server has
    // to wait.
    const auto request = std::make_shared<HttpRequest>(gate.Url() + "big.bin");
    m_Client.Send(request);
    pumpUntil([&] { return !gate.TakeServed().empty(); });
    // Back to 0 means that the redirect has been followed and the request is queued for a
    // connection.
    pumpUntil([&] { return request->StartedAt() == 0; });
    // Longer than the 60 seconds allowed, so the request survives only if the wait is left out.
    // The abort then frees one connection for it.
    Clock::Advance(100'000'000'000);
    others[0]->Abort();
    pumpUntil([&] { return request->IsOver() || !request->m_Response.empty(); });
    EXPECT_EQ(request->m_State, State::Processing);
    Clock::Advance(61'000'000'000); // with a connection its time runs again
    m_Client.Pump();
    EXPECT_EQ(request->m_State, State::TimedOut);
    Clock::UseReal();
}

TEST_F(HttpTest, AbortsFromAnotherThreadAndTakesRequestsFromMany)
{
    m_Server.SetFault("big", {.m_StallAfter = 0});
    auto stalled = Make("big.bin");
    m_Client.Send(stalled);
    std::vector<std::shared_ptr<HttpRequest>> small;
    for (int i = 0; i < 40; ++i)
        small.push_back(Make("a/0123@x%20y.txt"));
    std::vector<std::thread> senders;
    for (int t = 0; t < 4; ++t)
        senders.emplace_back([&, t] {
            // Thread t takes every fourth request from t on, thread 1 for example 1, 5, 9 up to
            // 37, so none is sent twice.
            for (int i = t; i < 40; i += 4)
                m_Client.Send(small[size_t(i)]);
        });
    // Pumps while the senders are still at work. A request not sent yet is in its initial state
    // and counts as not over.
    for (auto& request : small)
        while (!request->IsOver())
            m_Client.Pump(100);
    for (auto& sender : senders)
        sender.join();
    for (auto& request : small)
        EXPECT_EQ(request->m_Response, "hello");
    // Abort only sets a flag; the state changes in the pump that follows.
    std::thread([&] { stalled->Abort(); }).join();
    m_Client.Pump();
    EXPECT_EQ(stalled->m_State, State::Aborted);

    auto left = Make("big.bin");
    {
        // Destroyed at the end of the block with the request still unfinished, which must leave it
        // aborted rather than waiting for good.
        HttpClient gone;
        gone.Send(left);
        gone.Pump();
    }
    EXPECT_EQ(left->m_State, State::Aborted); // whoever waits for it goes on
}

TEST_F(HttpTest, CallbacksMaySendTheNextRequest)
{
    auto first = Make("a/0123@x%20y.txt"), second = Make("big.bin");
    // Runs inside Pump, so Send has to work while the client is busy with its running requests,
    // and the exception must not leave Pump.
    first->m_OnProgress = [&](int64_t, int64_t) {
        m_Client.Send(second);
        throw std::runtime_error("a fault of the caller's"); // stays with its callback
    };
    m_Client.Send(first);
    while (!second->IsOver())
        m_Client.Pump(100);
    EXPECT_EQ(second->m_Response.size(), 300'000u);
}

TEST_F(HttpTest, NobodyHasToTakeMoreThanHeWants)
{
    auto bounded = Make("big.bin"), refused = Make("big.bin"), throwing = Make("big.bin");
    // One byte less than the file. Further down exactly 300'000 is accepted, so the limit itself
    // is still allowed.
    bounded->m_MostBytes = 299'999;
    refused->m_OnBody = [](std::string_view) { return false; };
    throwing->m_OnBody = [](std::string_view) -> bool { throw std::runtime_error("a fault of the receiver's"); };
    for (const auto& [request, error] : {std::pair{bounded, "the answer is longer than allowed"},
                                         {refused, "its receiver ended it"},
                                         {throwing, "its receiver failed"}}) {
        Run(request);
        EXPECT_EQ(request->m_State, State::Error);
        EXPECT_EQ(request->m_Error, error);
        EXPECT_LT(request->m_Response.size(), 300'000u);
    }
    bounded = Make("big.bin");
    bounded->m_MostBytes = 300'000;
    Run(bounded);
    EXPECT_EQ(bounded->m_Response, m_Big);
}

// The address is taken by value because a coroutine outlives the call that made it; the string
// behind `to` must live until the routine has finished.
Routine Fetch(std::string url, std::string* to)
{
    auto request = std::make_shared<HttpRequest>(url);
    HttpClient::Shared().Send(request);
    co_await request;
    *to = request->m_Response;
}

TEST_F(HttpTest, FramesPumpTheSharedClient)
{
    for (int run = 0; run < 2; ++run) { // the engine's next start has a client of its own
        ASSERT_EQ(Engine::Start({.m_VirtualClock = true}), "");
        std::string got;
        Routine routine = Fetch(m_Server.Url() + "a/0123@x%20y.txt", &got);
        routine.Advance();
        // RunFrame moves the shared client on, while the test resumes the routine itself. The
        // bound turns a lost answer into a failed expectation instead of a hang.
        for (int i = 0; i < 10'000 && !routine.Finished(); ++i) {
            Engine::RunFrame();
            if (routine.IsReady(0))
                routine.Advance();
        }
        EXPECT_EQ(got, "hello");
        Engine::Stop();
    }
}

// The destructor removes the variable; it does not bring back an earlier value. The name is kept
// as a pointer, so it has to outlive the object.
struct Setting { // of the environment, for a while
    Setting(const char* name, const std::string& value) : m_Name(name) { ::setenv(name, value.c_str(), 1); }
    ~Setting() { ::unsetenv(m_Name); }
    const char* const m_Name;
};

TEST_F(HttpTest, AsksNoProxyForThisMachine)
{
    // m_Client was made before this, so the test also needs the environment to be read later than
    // in the client's constructor.
    const Setting proxy("http_proxy", "http://127.0.0.1:1"); // nobody is there
    for (const char* others : {"", "office.example"}) {
        const Setting noProxy("no_proxy", others);
        for (const char* host : {"127.0.0.1", "localhost"}) {
            auto request = Make("empty");
            request->m_Url.replace(request->m_Url.find("127.0.0.1"), 9, host);
            Run(request);
            EXPECT_EQ(request->m_Status, 200) << host << " " << request->m_Error;
        }
    }
    // The counter-check: a foreign name does go to the proxy, and the error names its address.
    // Without this the loop above would also pass if the proxy were ignored altogether.
    const auto elsewhere = std::make_shared<HttpRequest>("http://game.invalid/");
    Run(elsewhere);
    EXPECT_NE(elsewhere->m_Error.find("127.0.0.1 port 1"), std::string::npos) << elsewhere->m_Error;
}

// After a sleep the phone may be in another network. What was connected is dead then, and nobody says so.
TEST_F(HttpTest, AForgottenConnectionIsUsedNoMore)
{
    // Leaves an idle connection behind that the next request would like to use again.
    Run(Make("empty"));
    int silence[2];
    ::socketpair(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK, 0, silence);
    // Finds the client's end of that connection by the server's port and puts one end of a silent
    // socket pair in its place. Writing to it still works, but no answer and no close ever comes,
    // just as on a dead line.
    for (int socket = 0; socket < 256; ++socket) {
        sockaddr_in peer{};
        socklen_t size = sizeof peer;
        if (::getpeername(socket, reinterpret_cast<sockaddr*>(&peer), &size) == 0 && peer.sin_family == AF_INET &&
            ntohs(peer.sin_port) == m_Server.Port())
            ::dup2(silence[0], socket);
    }
    m_Client.ForgetConnections();
    const auto request = Make("empty");
    // Real seconds here: a request sent into the silent socket would end as timed out.
    request->m_Timeout = 5;
    Run(request);
    EXPECT_EQ(request->m_State, State::Finished) << request->m_Error;
    for (int socket : silence)
        ::close(socket);
}

// The phone's router is there, and its line is dead.
TEST_F(HttpTest, TheEndOfARequestDoesNotWaitForTheNameServer)
{
    s_NameServerAnswers = false;
    const auto request = std::make_shared<HttpRequest>(std::string("http://") + kUnknownHost);
    // Over as soon as its time counts, while the lookup is still hanging.
    request->m_Timeout = 0;
    Run(request);
    // Still false: Run came back before the lookup did. Had the end waited for it, the lookup
    // would have set this to true.
    EXPECT_FALSE(s_NameServerAnswers);
    s_NameServerAnswers = true;
}

// Answers one fixed text over TLS, with a certificate that it made itself for 127.0.0.1.
class TlsServer {
public:
    // Writes its certificate to the given file, which a test can then name in SSL_CERT_FILE. A
    // second server with the same path replaces the first one's certificate there.
    explicit TlsServer(const std::string& certificate, std::string answer) : m_Answer(std::move(answer))
    {
        EVP_PKEY* key = EVP_EC_gen("P-256");
        X509* x = X509_new();
        ASN1_INTEGER_set(X509_get_serialNumber(x), 1);
        // Versions count from zero, so 2 is X.509 version 3, the one that has extensions.
        X509_set_version(x, 2);
        X509_gmtime_adj(X509_getm_notBefore(x), -3600);
        X509_gmtime_adj(X509_getm_notAfter(x), 3600);
        X509_set_pubkey(x, key);
        X509_NAME_add_entry_by_txt(X509_get_subject_name(x), "CN", MBSTRING_ASC,
                                   reinterpret_cast<const unsigned char*>("test"), -1, -1, 0);
        // Issuer and subject are the same: the certificate vouches for itself and is trusted only
        // by who has the file.
        X509_set_issuer_name(x, X509_get_subject_name(x));
        X509_EXTENSION* names = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "IP:127.0.0.1");
        // Adds a copy, so the extension made here is freed right after.
        X509_add_ext(x, names, -1);
        X509_EXTENSION_free(names);
        // After everything else is set, because the signature covers it all.
        X509_sign(x, key, EVP_sha256());
        std::FILE* file = std::fopen(certificate.c_str(), "w");
        PEM_write_X509(file, x);
        std::fclose(file);
        m_Context = SSL_CTX_new(TLS_server_method());
        SSL_CTX_use_certificate(m_Context, x);
        SSL_CTX_use_PrivateKey(m_Context, key);
        SSL_CTX_set_alpn_select_cb(m_Context, &TakeVersion2, nullptr);
        // The context holds references of its own to certificate and key.
        X509_free(x);
        EVP_PKEY_free(key);
        m_Listener = ::socket(AF_INET, SOCK_STREAM, 0);
        // Port 0 lets the system pick a free one, which is read back below.
        sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
        socklen_t size = sizeof address;
        ::bind(m_Listener, reinterpret_cast<sockaddr*>(&address), size);
        ::listen(m_Listener, 8);
        ::getsockname(m_Listener, reinterpret_cast<sockaddr*>(&address), &size);
        m_Port = ntohs(address.sin_port);
        m_Thread = std::thread([this] { Serve(); });
    }
    ~TlsServer()
    {
        ::shutdown(m_Listener, SHUT_RDWR);
        // The shutdown above makes a blocked accept fail, which ends the loop in Serve. Socket and
        // context may go only after the thread has, since it uses both.
        m_Thread.join();
        ::close(m_Listener);
        SSL_CTX_free(m_Context);
    }
    std::string Url(const std::string& host) const { return "https://" + host + ":" + std::to_string(m_Port) + "/"; }

private:
    static int TakeVersion2(SSL*, const unsigned char** taken, unsigned char* size, const unsigned char* offered,
                            unsigned count, void*) // of HTTP, which it does not speak: nobody should offer it
    {
        // The list holds one name with its length in front: the byte 2, then "h2", 3 bytes in all.
        // A client that offered it would be told version 2, get a version 1.1 answer and fail its
        // test.
        return SSL_select_next_proto(const_cast<unsigned char**>(taken), size,
                                     reinterpret_cast<const unsigned char*>("\2h2"), 3, offered,
                                     count) == OPENSSL_NPN_NEGOTIATED
                   ? SSL_TLSEXT_ERR_OK
                   : SSL_TLSEXT_ERR_NOACK;
    }
    void Serve()
    {
        ::signal(SIGPIPE, SIG_IGN);
        // One connection at a time, until accept fails.
        for (int socket; (socket = ::accept(m_Listener, nullptr, nullptr)) >= 0; ::close(socket)) {
            SSL* ssl = SSL_new(m_Context);
            SSL_set_fd(ssl, socket);
            char head[4096];
            // A client that rejects the certificate breaks off here; it gets no answer and the
            // next one is served. What was asked is read but not looked at.
            if (SSL_accept(ssl) == 1 && SSL_read(ssl, head, sizeof head) > 0) {
                SSL_write(ssl, m_Answer.data(), int(m_Answer.size()));
                SSL_shutdown(ssl);
            }
            SSL_free(ssl);
        }
    }
    std::string m_Answer;
    SSL_CTX* m_Context;
    int m_Listener, m_Port;
    std::thread m_Thread;
};

TEST_F(HttpTest, VerifiesCertificatesAndStaysSecure)
{
    const std::string pem = m_Folder + "/ca.pem";
    TlsServer good(pem, "HTTP/1.1 200 OK\r\nContent-Length: 2\r\nConnection: close\r\n\r\nok");
    auto get = [](HttpClient& client, const std::string& url) {
        auto request = std::make_shared<HttpRequest>(url);
        client.Send(request);
        while (!request->IsOver())
            client.Pump(100);
        return request;
    };
    EXPECT_EQ(get(m_Client, good.Url("127.0.0.1"))->m_State, State::Error); // nobody vouches for it
    const Setting trust("SSL_CERT_FILE", pem);
    EXPECT_EQ(get(m_Client, good.Url("127.0.0.1"))->m_Response, "ok");
    // The same server and a trusted certificate, but that one names only the address 127.0.0.1.
    EXPECT_EQ(get(m_Client, good.Url("localhost"))->m_State, State::Error); // another name than the certificate's

    TlsServer leaving(pem, "HTTP/1.1 302 Found\r\nLocation: " + m_Server.Url() +
                               "empty\r\nContent-Length: 0\r\nConnection: close\r\n\r\n");
    HttpClient second; // the first one remembers the file
    EXPECT_EQ(get(second, leaving.Url("127.0.0.1"))->m_State, State::Error);
    // The rule has to hold at each hop: judged by its first address alone, which is insecure, this
    // request would be let through.
    m_Server.SetFault("by/", {.m_Redirect = leaving.Url("127.0.0.1")}); // insecure, secure, insecure
    EXPECT_EQ(get(second, m_Server.Url() + "by/x")->m_State, State::Error);
    // The path "empty" must not appear: the insecure address is refused before anything is sent to
    // it.
    for (auto& served : m_Server.TakeServed())
        EXPECT_EQ(served.m_Path, "by/x");
}

// Servers write the header with as many blanks as they like.
TEST_F(HttpTest, FindsWhereARangeBegins)
{
    const std::string pem = m_Folder + "/ca.pem";
    const Setting trust("SSL_CERT_FILE", pem);
    // The two differ in letter case, blanks after the colon and a blank at the end. Both mean
    // bytes 10 to 11 of 12. The request itself asks for no range, so the 10 can come only from
    // this header.
    for (const char* header : {"Content-Range:bytes 10-11/12", "content-range:  bytes 10-11/12 "}) {
        TlsServer server(pem,
                         std::string("HTTP/1.1 206 Partial Content\r\n") + header + "\r\nContent-Length: 2\r\n\r\nok");
        // Each round has a server with a new certificate, and a client remembers the file it has
        // read.
        HttpClient client;
        auto request = std::make_shared<HttpRequest>(server.Url("127.0.0.1"));
        client.Send(request);
        while (!request->IsOver())
            client.Pump(100);
        EXPECT_EQ(request->m_BodyBegin, 10) << header << request->m_Error;
    }
}

} // namespace
} // namespace tessel
