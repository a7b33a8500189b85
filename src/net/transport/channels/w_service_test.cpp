// WebSocket against a server of the test's own, also an encrypted one.
#include "src/net/transport/channels/w_service.h"

#include "src/net/transport/net_test_base.h"

#include <filesystem>
#include <fstream>

#include <boost/asio/ssl.hpp>
#include <boost/beast/core/buffers_to_string.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>

#include <openssl/pem.h>
#include <openssl/x509v3.h>
#include <semaphore>

using namespace BaseUtil;
namespace websocket = boost::beast::websocket;
namespace ssl = boost::asio::ssl;
using Texts = std::vector<std::string>;
using Plain = websocket::stream<tcp::socket>;
using Tls = websocket::stream<ssl::stream<tcp::socket>>;

namespace {

// Returns one whole message, however many frames it came in. Once the client has gone it throws,
// which ends the script, and Server catches that.
std::string Read(auto& socket)
{
    boost::beast::flat_buffer buffer;
    socket.read(buffer);
    return boost::beast::buffers_to_string(buffer.data());
}

// Serves one client on a thread of its own.
class Server {
public:
    using Script = std::function<void(tcp::socket)>;
    explicit Server(Script script)
        : m_Thread([this, script = std::move(script)] {
              try {
                  tcp::socket client = m_Acceptor.accept();
                  // Taken before the socket moves into the script, so that the destructor can
                  // still reach the connection.
                  m_Client = client.native_handle();
                  script(std::move(client));
              } catch (const boost::system::system_error&) { // the client has left
              }
          })
    {
    }
    ~Server()
    {
        // After a failure the script may be stuck in accept or in a read that nobody will answer.
        // Shutting both sockets down wakes it, so that the join returns. In a good run the script
        // ends by itself and is left alone.
        if (std::uncaught_exceptions() > 0 || testing::Test::HasFailure()) // the client steps no more
            for (const int socket : {m_Acceptor.native_handle(), m_Client.load()})
                ::shutdown(socket, SHUT_RDWR);
        m_Thread.join();
    }
    std::string Port() const { return std::to_string(m_Acceptor.local_endpoint().port()); }

private:
    asio::io_context m_Io;
    // Port 0 lets the system choose a free one. It listens from here on, so a client may connect
    // before the thread has reached accept.
    tcp::acceptor m_Acceptor{m_Io, tcp::endpoint(asio::ip::address_v4::loopback(), 0)};
    std::atomic<int> m_Client = -1;
    // Declared last, because the thread starts at once and uses the members above.
    std::thread m_Thread;
};
Server::Script OnWeb(std::function<void(Plain&)> script)
{
    // When the script returns, the stream goes and the connection with it. A script that needs the
    // client to stay connected therefore ends with a Read.
    return [script](tcp::socket socket) {
        Plain web(std::move(socket));
        web.accept();
        script(web);
    };
}

// Turns what the session reports into texts in one list: "done", "got " with the bytes, or the
// text of an error. A test takes them in order with Next, so it checks the sequence as well as the
// content.
class WServiceTest : public NetTest {
protected:
    WServiceTest()
    {
        m_Net.ConnectDoneCallback.Add([this](NetSession&) { m_Events.push_back("done"); });
        m_Net.ErrorCallback.Add([this](NetSession&, const std::string& why) { m_Events.push_back(why); });
        m_Net.RecvDoneCallback.Add([this](NetSession&, const uint8_t* bytes, int32_t length) {
            m_Events.push_back("got " + std::string(bytes, bytes + length));
        });
    }
    ~WServiceTest() override { m_Net.Dispose(); }

    void Open(const std::string& address)
    {
        m_Session = m_Net.AddSession(address);
        m_Session->Start();
    }
    void Send(const std::string& text)
    {
        m_Session->Send(reinterpret_cast<const uint8_t*>(text.data()), static_cast<int32_t>(text.size()));
    }
    std::string Next()
    {
        // The client makes its progress in here, while the test waits.
        PassUntil([&] { return !m_Events.empty(); });
        const std::string first = m_Events.front();
        m_Events.erase(m_Events.begin());
        return first;
    }

    NetContext m_RealContext{.NTSync = m_Thread, .Stat = m_Stat};
    NetInterface m_Net{m_RealContext, NetworkProtocol::WebSocket};
    std::shared_ptr<NetSession> m_Session;
};

TEST_F(WServiceTest, EverySendIsAMessage)
{
    Server server(OnWeb([](Plain& web) {
        // Needs two messages: were the two sends joined into one, the second Read would wait in
        // vain.
        const std::string first = Read(web), second = Read(web);
        web.binary(true);
        web.write(asio::buffer(first + "," + second));
        web.close(websocket::close_code::normal);
    }));
    Open("ws://127.0.0.1:" + server.Port());
    Send("early"); // before the connect is done
    Send("bird");
    EXPECT_EQ(Next(), "done");
    EXPECT_EQ(Next(), "got early,bird");
    // The server closed in good order, and that is reported as a reset all the same.
    EXPECT_EQ(Next(), "ERR_WebsocketPeerReset");
}

// Only what still waits counts against a peer, however much he has taken before.
TEST_F(WServiceTest, GoesOnAfterMoreThanMayWait)
{
    const std::string megabyte(1 << 20, 'x');
    // The division rounds down and one is added, so the total is always above the limit, although
    // no more than one message waits at a time.
    constexpr int kMessages = AChannel::kMostUnsent / (1 << 20) + 1;
    Server server(OnWeb([](Plain& web) {
        for (int message = 0; message < kMessages; ++message) {
            Read(web);
            // The answer sets the pace: the client sends the next megabyte only after this one was
            // read.
            web.write(asio::buffer(std::string("next")));
        }
        Read(web); // until the client goes
    }));
    Open("ws://127.0.0.1:" + server.Port());
    EXPECT_EQ(Next(), "done");
    for (int message = 0; message < kMessages; ++message) {
        Send(megabyte);
        ASSERT_EQ(Next(), "got next") << message;
    }
    // Ends the server's last Read. Without it the server's destructor, which runs before the
    // fixture's, would wait in its join.
    m_Session->Dispose();
}

TEST_F(WServiceTest, ALargeMessageMayComeInPieces)
{
    std::counting_semaphore<> taken(0);
    bool hasWaited = false;
    // Optional, so that the test can end the server's thread before it looks at hasWaited.
    std::optional<Server> server;
    server.emplace(OnWeb([&](Plain& web) {
        const unsigned char head[] = {0x82, 127, 0, 0, 0, 0, 0, 1, 0x20, 0}; // one frame of 9 times 8192 bytes
        asio::write(web.next_layer(), asio::buffer(head));
        for (int piece = 0; piece < 9; ++piece) {
            // All pieces make 73,728 bytes, more than one receive may bring, but each goes out
            // only after the one before was taken. The limit is for a receive, not for a message.
            asio::write(web.next_layer(), asio::buffer(std::string(8192, 'x')));
            if (!taken.try_acquire_for(std::chrono::seconds(30)))
                return;
        }
        const unsigned char closing[] = {0x88, 0};
        // Written by hand, because web.close would also end the connection. Here the client has to
        // report the close message while the connection still stands.
        asio::write(web.next_layer(), asio::buffer(closing));
        hasWaited = taken.try_acquire_for(std::chrono::seconds(30)); // and the connection stays
    }));
    Open("ws://127.0.0.1:" + server->Port());
    EXPECT_EQ(Next(), "done");
    size_t received = 0;
    std::string event;
    // A piece may arrive in several receives, so the server is released only at full multiples:
    // after 5000 bytes not yet, after 3192 more it is. The 4 taken off are the length of "got ".
    while ((event = Next()).starts_with("got x"))
        if ((received += event.size() - 4) % 8192 == 0)
            taken.release();
    EXPECT_EQ(received, 9 * 8192u);
    EXPECT_EQ(event, "ERR_WebsocketPeerReset");
    taken.release();
    // Joins the server's thread, after which hasWaited is final.
    server.reset();
    EXPECT_TRUE(hasWaited);
}

TEST_F(WServiceTest, RefusesAReceiveTooBigAndSaysWhy)
{
    // Written on the server's thread and read after the inner block, whose end joins that thread.
    std::string reason;
    {
        Server server(OnWeb([&](Plain& web) {
            web.write(asio::buffer(std::string(200'000, 'x'))); // in many small frames
            // From here on each message is a single frame. The next one, of 65,535 bytes, is the
            // longest that may arrive in one receive.
            web.auto_fragment(false);
            web.write(asio::buffer(std::string(65535, 'x')));
            web.write(asio::buffer(std::string(32 << 20, 'y'))); // some of it arrives faster than it is taken
            ErrorCode closed;
            boost::beast::flat_buffer buffer;
            // Returns when the client's close arrives, and only then does the stream know its code
            // and reason.
            web.read(buffer, closed);
            reason = std::to_string(web.reason().code) + " " + std::string(web.reason().reason.c_str());
        }));
        Open("ws://127.0.0.1:" + server.Port());
        EXPECT_EQ(Next(), "done");
        size_t received = 0; // in as many runs as it takes
        std::string event;
        while ((event = Next()).starts_with("got ")) {
            ASSERT_LT(event.size() - 4, 65536u);
            // Some of the 'y' may be passed on before a receive is too big, so only 'x' is
            // counted; "got " contains none.
            received += std::ranges::count(event, 'x');
        }
        // 200,000 and 65,535: both messages before the big one must arrive in full.
        EXPECT_EQ(received, 265'535u);
        EXPECT_EQ(event, "ERR_WebsocketMessageTooBig");
    }
    // How long the refused receive was depends on timing, so only the start of the text is
    // compared.
    EXPECT_TRUE(reason.starts_with("1009 message too big: ")) << reason;
}

// It is our fault that so much comes at once: it was held, or the player was in another application.
class WServicePile : public WServiceTest, public testing::WithParamInterface<bool> {};

TEST_P(WServicePile, TakesWhatHasPiledUpWhileItReadNothing)
{
    // False holds the session, true lets the whole process stand still; the same pile has to get
    // through in both cases.
    const bool isAsleep = GetParam();
    constexpr size_t kMessage = 60'000, kMessages = 200,
                     kPile = 100'000; // after the first ones it fits into the socket
    std::counting_semaphore<> isHeld(0), isWritten(0);
    Server server(OnWeb([&](Plain& web) {
        // One frame for each message, so that the pile of 100,000 bytes could fill a receive
        // beyond the limit of 65,536.
        web.auto_fragment(false);
        for (size_t i = 0; i < kMessages; ++i)
            web.write(asio::buffer(std::string(kMessage, 'x')));
        // The pile must not be written before the client has stopped reading, or it would be taken
        // bit by bit.
        if (!isHeld.try_acquire_for(std::chrono::seconds(30)))
            return;
        web.write(asio::buffer(std::string(kPile, 'y')));
        isWritten.release();
        Read(web); // until the client goes
    }));
    Open("ws://127.0.0.1:" + server.Port());
    EXPECT_EQ(Next(), "done");
    const auto take = [&](size_t length) {
        size_t taken = 0;
        // The length is compared before Next is called, so that it does not wait for one event too
        // many. An error ends the loop early, and the count then falls short.
        for (std::string event; taken < length && (event = Next()).starts_with("got ");)
            taken += event.size() - 4;
        return taken;
    };
    EXPECT_EQ(take(kMessages * kMessage), kMessages * kMessage);
    m_Session->Hold(!isAsleep);
    isHeld.release();
    const size_t first = isAsleep ? 0 : take(1); // the receive that was under way
    if (isAsleep) {
        // Blocks the test's own thread, so the client takes no step while the pile gathers in its
        // socket.
        ASSERT_TRUE(isWritten.try_acquire_for(std::chrono::minutes(1)));
        StandStill(60'000);
    } else {
        // Here the client goes on stepping, and only the hold keeps it from reading.
        PassUntil([&] { return isWritten.try_acquire(); });
    }
    m_Session->Hold(false);
    // The receive that was under way may have brought the start of the pile, so only the rest is
    // awaited.
    EXPECT_EQ(first + take(kPile - first), kPile);
    m_Session->Dispose();
}
INSTANTIATE_TEST_SUITE_P(, WServicePile, testing::Bool());

TEST_F(WServiceTest, ReportsAddressesItCannotReach)
{
    Open("127.0.0.1:1"); // no scheme
    EXPECT_EQ(Next(), "OperationNotSupported");
    Server server([](tcp::socket socket) {
        // A proper HTTP answer, but no upgrade. The text of the error is left open; it just must
        // not count as connected.
        boost::asio::write(socket, asio::buffer(std::string("HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\n\r\n")));
    });
    Open("ws://127.0.0.1:" + server.Port());
    EXPECT_NE(Next(), "done");
}

struct Identity { // a certificate for a host, signed by itself
    explicit Identity(const std::string& host)
        : m_Key(EVP_EC_gen("P-256"), EVP_PKEY_free), m_Certificate(X509_new(), X509_free)
    {
        X509* x = m_Certificate.get();
        // Versions count from zero: 2 is X.509 version 3, the one that has extensions.
        X509_set_version(x, 2);
        ASN1_INTEGER_set(X509_get_serialNumber(x), 1);
        // Valid from a minute ago until an hour from now.
        X509_gmtime_adj(X509_getm_notBefore(x), -60);
        X509_gmtime_adj(X509_getm_notAfter(x), 3600);
        X509_set_pubkey(x, m_Key.get());
        X509_NAME* name = X509_get_subject_name(x);
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const uint8_t*>(host.c_str()), -1, -1, 0);
        // Issuer and subject are the same, as the certificate vouches for itself.
        X509_set_issuer_name(x, name);
        X509_EXTENSION* names = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, ("DNS:" + host).c_str());
        X509_add_ext(x, names, -1);
        // The certificate took a copy, so this one is still ours to free.
        X509_EXTENSION_free(names);
        // Last, because the signature covers everything set above.
        X509_sign(x, m_Key.get(), EVP_sha256());
    }
    std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY*)> m_Key;
    std::unique_ptr<X509, void (*)(X509*)> m_Certificate;
};

class WssTest : public WServiceTest {
protected:
    static void SetUpTestSuite() // before anybody reads the system's roots, which happens once
    {
        // When the tests are repeated in one process, the roots have been read already, so the
        // first identity has to stay: a new one would not be trusted.
        if (s_Trusted)
            return;
        s_Trusted = std::make_unique<Identity>("localhost");
        // The process id keeps test processes that run side by side from sharing a file.
        const std::string file = testing::TempDir() + "wss_test_root_" + std::to_string(getpid()) + ".pem";
        FILE* out = fopen(file.c_str(), "w");
        PEM_write_X509(out, s_Trusted->m_Certificate.get());
        fclose(out);
        // OpenSSL takes its default root file from this variable, so the test's own certificate
        // becomes a root.
        setenv("SSL_CERT_FILE", file.c_str(), 1);
    }
    static void TearDownTestSuite() { std::filesystem::remove(getenv("SSL_CERT_FILE")); }

    static Server::Script Encrypted(const Identity& identity)
    {
        // Holds the identity by reference, so it has to outlive the server: s_Trusted is static,
        // and the forged one is declared before its server.
        return [&](tcp::socket socket) {
            ssl::context context(ssl::context::tls_server);
            SSL_CTX_use_certificate(context.native_handle(), identity.m_Certificate.get());
            SSL_CTX_use_PrivateKey(context.native_handle(), identity.m_Key.get());
            Tls web(std::move(socket), context);
            // Throws when the client breaks off over the certificate; Server catches it and its
            // thread ends.
            web.next_layer().handshake(ssl::stream_base::server);
            web.accept();
            web.write(asio::buffer(Read(web)));
            Read(web); // until the client goes
        };
    }
    inline static std::unique_ptr<Identity> s_Trusted;
};

TEST_F(WssTest, TrustsOnlyTheRightServer)
{
    // The same name but another key, and not among the roots: the name alone must not be enough.
    const Identity forged("localhost");
    {
        Server server(Encrypted(*s_Trusted));
        Open("wss://localhost:" + server.Port());
        EXPECT_EQ(Next(), "done");
        Send("secret");
        EXPECT_EQ(Next(), "got secret");
        m_Session->Dispose();
    }
    {
        Server server(Encrypted(forged));
        Open("wss://localhost:" + server.Port());
        EXPECT_THAT(Next(), testing::StartsWith("certificate verify failed"));
        m_Session->Dispose();
    }
    {
        Server server(Encrypted(*s_Trusted)); // good, but for another name
        Open("wss://127.0.0.1:" + server.Port());
        EXPECT_THAT(Next(), testing::StartsWith("certificate verify failed"));
        m_Session->Dispose();
    }
}

} // namespace
