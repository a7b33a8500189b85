/*
 * Passes UDP datagrams between clients and one server, giving Mishaps a hand in both directions.
 * The front socket takes what clients send, and each client's address gets a back socket of its
 * own, whose replies leave through the front again. Every receive handler starts the next receive
 * and holds the socket set alive, so that the set outlives the relay until Close has made the
 * pending handlers give up.
 */
#include "tools/publisher/datagram_relay.h"

#include "src/net/transport/channels/sockets.h"
#include "src/net/transport/net_thread_sync.h"

#include <map>

#include <boost/asio/buffer.hpp>

using namespace BaseUtil;

struct DatagramRelay::Sockets : std::enable_shared_from_this<DatagramRelay::Sockets> {
    struct Way { // a socket, and where it sends what it receives
        explicit Way(asio::io_context& io, uint16_t port = 0) : m_Socket(io, {asio::ip::address_v4::loopback(), port})
        {
        }
        udp::socket m_Socket;
        udp::endpoint m_Sender;
        char m_Datagram[8192];
    };

    Sockets(asio::io_context& io, uint16_t port, const udp::endpoint& server, Odds odds)
        : m_Io(io), m_Server(server), m_Mishaps(odds), m_Front(std::make_shared<Way>(io, port))
    {
    }

    void Send(const std::shared_ptr<Way>& way, const udp::endpoint& to, std::string datagram)
    {
        // The datagram and the socket are held by value, so they stay valid however late Mishaps
        // runs this. A send on a socket closed by then just fails, and the error is dropped.
        m_Mishaps.Pass([way, to, datagram = std::move(datagram)] {
            ErrorCode ignored;
            way->m_Socket.send_to(asio::buffer(datagram), to, 0, ignored);
        });
    }

    // Every client gets a socket of its own towards the server, which tells them apart by it.
    const std::shared_ptr<Way>& Back(const udp::endpoint& client)
    {
        // A new client's entry starts out null and is filled below. It stays until the relay goes,
        // so a client keeps one address towards the server.
        auto& way = m_Back[client];
        if (!way) {
            way = std::make_shared<Way>(m_Io);
            Receive(way, [client](Sockets& self, std::string datagram) {
                self.Send(self.m_Front, client, std::move(datagram));
            });
        }
        return way;
    }

    void Receive(std::shared_ptr<Way> way, std::function<void(Sockets&, std::string)> pass)
    {
        way->m_Socket.async_receive_from(asio::buffer(way->m_Datagram), way->m_Sender,
                                         [self = shared_from_this(), way, pass](const ErrorCode& error, size_t length) {
                                             // Close ends the loop here: its aborted receives find
                                             // the socket closed. Other errors lose one datagram
                                             // and receiving goes on.
                                             if (!way->m_Socket.is_open())
                                                 return;
                                             if (!error)
                                                 pass(*self, std::string(way->m_Datagram, length));
                                             self->Receive(way, pass);
                                         });
    }

    void Close()
    {
        ErrorCode ignored;
        m_Front->m_Socket.close(ignored);
        for (auto& [client, way] : m_Back)
            way->m_Socket.close(ignored);
    }

    asio::io_context& m_Io;
    const udp::endpoint m_Server;
    Mishaps m_Mishaps;
    const std::shared_ptr<Way> m_Front;
    std::map<udp::endpoint, std::shared_ptr<Way>> m_Back; // by client
};

DatagramRelay::DatagramRelay(NetThreadSync& thread, uint16_t port, const IPEndPoint& server, Odds odds)
    : m_Sockets(std::make_shared<Sockets>(thread.Io(), port, ToSystem<udp>(server), odds))
{
    // Started here and not in the constructor of Sockets, where shared_from_this does not work
    // yet.
    m_Sockets->Receive(m_Sockets->m_Front, [](Sockets& self, std::string datagram) {
        self.Send(self.Back(self.m_Front->m_Sender), self.m_Server, std::move(datagram));
    });
}

DatagramRelay::~DatagramRelay()
{
    m_Sockets->Close();
}

void DatagramRelay::Update()
{
    m_Sockets->m_Mishaps.Update();
}
