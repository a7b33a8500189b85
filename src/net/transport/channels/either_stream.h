// A TCP socket with or without encryption, as one class: the WebSocket protocol over it is compiled once.
#pragma once
#include "src/net/transport/channels/sockets.h"

#include <array>
#include <functional>
#include <memory>
#include <string>

#include <boost/asio/buffer.hpp>
#include <boost/asio/post.hpp>
#include <boost/beast/core/bind_handler.hpp>
#include <boost/beast/core/role.hpp>

namespace BaseUtil {

class EitherStream {
public:
    EitherStream(tcp::socket socket, bool encrypted);
    ~EitherStream();
    tcp::socket& Socket() { return m_Socket; }

    // The client's part of the encryption, if there is any: the certificate must come from the system's roots, and name
    // the host.
    void Secure(const std::string& host, std::function<void(const ErrorCode&)> done);

    // What the protocol calls. Its handlers are of many types: wrapped in one, everything below is compiled once too.
    using executor_type = tcp::socket::executor_type;
    executor_type get_executor() { return m_Socket.get_executor(); }
    template <class Buffers, class Handler>
    void async_read_some(const Buffers& buffers, Handler&& handler)
    {
        Read(First<asio::mutable_buffer>(buffers), Wrap(std::forward<Handler>(handler)));
    }
    template <class Buffers, class Handler>
    void async_write_some(const Buffers& buffers, Handler&& handler)
    {
        Write(First<asio::const_buffer>(buffers), Wrap(std::forward<Handler>(handler)));
    }
    // When both ends have said good-bye. The channel closes the socket.
    template <class Handler>
    friend void async_teardown(boost::beast::role_type, EitherStream& stream, Handler&& handler)
    {
        ErrorCode ignored;
        stream.m_Socket.shutdown(tcp::socket::shutdown_send, ignored);
        asio::post(stream.get_executor(),
                   boost::beast::bind_front_handler(std::forward<Handler>(handler), ErrorCode()));
    }
    friend void beast_close_socket(EitherStream& stream)
    {
        ErrorCode ignored;
        stream.m_Socket.close(ignored);
    }

private:
    template <class Buffer>
    using Buffers = std::array<Buffer, 4>; // a frame's head and its data; what is beyond goes with the next call
    using Done = std::function<void(const ErrorCode&, size_t)>;

    template <class Buffer, class From>
    static Buffers<Buffer> First(const From& from)
    {
        Buffers<Buffer> to;
        size_t count = 0;
        const auto end = asio::buffer_sequence_end(from);
        for (auto buffer = asio::buffer_sequence_begin(from); buffer != end && count < to.size(); ++buffer)
            if (const Buffer next = *buffer; next.size() > 0)
                to[count++] = next;
        return to;
    }
    template <class Handler>
    static Done Wrap(Handler&& handler)
    {
        return [shared = std::make_shared<std::decay_t<Handler>>(std::forward<Handler>(handler))](
                   const ErrorCode& error, size_t length) { (*shared)(error, length); };
    }
    void Read(const Buffers<asio::mutable_buffer>& buffers, Done done);
    void Write(const Buffers<asio::const_buffer>& buffers, Done done);

    struct Tls;
    tcp::socket m_Socket;
    const std::unique_ptr<Tls> m_Tls; // none without encryption
};

} // namespace BaseUtil
