// The floor under every round trip that is measured here: two threads with plain blocking calls on one loopback socket.
#pragma once
#include "src/net/transport/channels/sockets.h"

#include <benchmark/benchmark.h>

#include <thread>

#include <boost/asio/read.hpp>
#include <boost/asio/write.hpp>

namespace {

using namespace BaseUtil;

const std::string kMessage = "0123456789012345678901234567890123456789012345678901234567890123";

// Sends back what it gets, with plain blocking calls.
class EchoServer {
public:
    ~EchoServer() { m_Thread.join(); }
    tcp::endpoint Address() const { return m_Acceptor.local_endpoint(); }

private:
    void Serve()
    {
        tcp::socket socket = m_Acceptor.accept();
        socket.set_option(tcp::no_delay(true));
        char bytes[65536];
        ErrorCode over;
        while (const size_t length = socket.read_some(asio::buffer(bytes), over))
            boost::asio::write(socket, asio::buffer(bytes, length), over);
    }

    asio::io_context m_Io;
    tcp::acceptor m_Acceptor{m_Io, tcp::endpoint(asio::ip::address_v4::loopback(), 0)};
    std::thread m_Thread{[this] { Serve(); }};
};

void PlainPingPong(benchmark::State& state)
{
    EchoServer server;
    asio::io_context io;
    tcp::socket socket(io);
    socket.connect(server.Address());
    socket.set_option(tcp::no_delay(true));
    std::string answer(kMessage.size(), 0);
    for (auto _ : state) {
        boost::asio::write(socket, asio::buffer(kMessage));
        boost::asio::read(socket, asio::buffer(answer));
    }
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(PlainPingPong)->UseRealTime();

} // namespace
