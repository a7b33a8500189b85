/*
 * Sends reads and writes either to the plain TCP socket or to a TLS stream laid over the same
 * socket. The constructor decides once, and afterwards the presence of m_Tls picks the way. On an
 * encrypted stream, Secure has to finish before data can pass.
 */
#include "src/net/transport/channels/either_stream.h"

#include <boost/asio/ssl/context.hpp>
#include <boost/asio/ssl/host_name_verification.hpp>
#include <boost/asio/ssl/stream.hpp>

namespace BaseUtil {

namespace ssl = boost::asio::ssl;

namespace {

ssl::context& Roots() // read once: it takes some milliseconds
{
    static ssl::context context = [] {
        ssl::context made(ssl::context::tls_client);
        made.set_default_verify_paths();
        made.set_verify_mode(ssl::verify_peer);
        return made;
    }();
    return context;
}

} // namespace

struct EitherStream::Tls : ssl::stream<tcp::socket&> {
    explicit Tls(tcp::socket& socket) : stream(socket, Roots()) {}
};

// Tls keeps a reference to m_Socket, so that member must stay declared before m_Tls.
EitherStream::EitherStream(tcp::socket socket, bool encrypted)
    : m_Socket(std::move(socket)), m_Tls(encrypted ? std::make_unique<Tls>(m_Socket) : nullptr)
{
}

// Defined here because the unique_ptr needs the complete Tls to delete it.
EitherStream::~EitherStream() = default;

void EitherStream::Secure(const std::string& host, std::function<void(const ErrorCode&)> done)
{
    // Without encryption the handler runs at once, inside this call.
    if (!m_Tls)
        return done(ErrorCode());
    // Set before the handshake, so that a server with several names can choose the right
    // certificate.
    SSL_set_tlsext_host_name(m_Tls->native_handle(), host.c_str());
    m_Tls->set_verify_callback(ssl::host_name_verification(host));
    m_Tls->async_handshake(ssl::stream_base::client, std::move(done));
}

void EitherStream::Read(const Buffers<asio::mutable_buffer>& buffers, Done done)
{
    m_Tls ? m_Tls->async_read_some(buffers, std::move(done)) : m_Socket.async_read_some(buffers, std::move(done));
}

void EitherStream::Write(const Buffers<asio::const_buffer>& buffers, Done done)
{
    m_Tls ? m_Tls->async_write_some(buffers, std::move(done)) : m_Socket.async_write_some(buffers, std::move(done));
}

} // namespace BaseUtil
