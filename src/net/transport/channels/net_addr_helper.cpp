/*
 * Turns texts into numeric end points, either while the caller waits or through a detached helper
 * thread that posts to the network thread. Both ways use Ask for the blocking call and FirstUsable
 * to choose from its answer and log. Failures end in UnknownEndPoint, except that SplitAddr
 * throws. HostLookup and its helper share a Question, whose lock lets the destructor cut the tie
 * while the name server is still being asked.
 */
#include "src/net/transport/channels/net_addr_helper.h"

#include "src/net/transport/channels/sockets.h"
#include "src/net/transport/log_net.h"
#include "src/net/transport/net_thread_sync.h"

#include <charconv>
#include <stdexcept>

namespace BaseUtil {

namespace {

struct Answer {
    std::vector<std::string> m_Ips;
    std::string m_Error;
};

Answer Ask(const std::string& host) // blocks; touches nothing but its arguments, so that it may outlive everything
{
    Answer answer;
    ErrorCode error;
    asio::io_context io;
    // On an error the range is empty, so m_Ips stays empty and only m_Error is filled.
    for (const auto& entry : tcp::resolver(io).resolve(host, "", error))
        answer.m_Ips.push_back(entry.endpoint().address().to_string());
    if (error)
        answer.m_Error = error.message() + ": " + host;
    return answer;
}

IPEndPoint FirstUsable(const std::string& host, int32_t port, const Answer& answer)
{
    for (const std::string& ip : answer.m_Ips) {
        LogNet::Info("NetAddrHelper.HostToIpEndPoint try api ip: {0}", ip);
        // The resolver's order decides. A port out of range, such as 70000, fails with every
        // address and so ends in UnknownEndPoint.
        if (IPEndPoint endPoint = NetAddrHelper::ToIPEndPoint(ip, port); endPoint != NetAddrHelper::UnknownEndPoint)
            return endPoint;
    }
    if (!answer.m_Error.empty())
        LogNet::Error("NetAddrHelper.HostToIpEndPoint api exception {0}", answer.m_Error);
    else if (answer.m_Ips.empty())
        LogNet::Error("NetAddrHelper.HostToIpEndPoint GetHostAddresses empty {0}", host);
    return NetAddrHelper::UnknownEndPoint;
}

void LogLookup(const std::string& host, int32_t port)
{
    LogNet::Info("NetAddrHelper.HostToIpEndPoint host: {0}, port {1}", host, port);
}

} // namespace

const IPEndPoint NetAddrHelper::UnknownEndPoint;

std::string IPEndPoint::ToString() const
{
    return (IsIPv6() ? "[" + ip + "]:" : ip + ":") + std::to_string(port);
}

std::shared_ptr<NetAddrInfo> NetAddrHelper::HostToAddrInfo(std::string host, uint16_t port, NetworkProtocol protocol)
{
    auto address = std::make_shared<NetAddrInfo>(std::move(host), port, protocol);
    LogNet::Trace("NetAddrHelper.HostToAddrInfo host: {0}, port {1}, protocol {2}", address->host, port,
                  ToString(protocol));
    return address;
}

IPEndPoint NetAddrHelper::SplitAddr(const std::string& address)
{
    const size_t colon = address.rfind(':');
    const char* end = address.data() + address.size();
    IPEndPoint parts;
    if (colon != std::string::npos) {
        parts.ip = address.substr(0, colon);
        const auto [stop, error] = std::from_chars(address.data() + colon + 1, end, parts.port);
        // Demanding that the number reaches the end refuses "host:80x"; `error` catches "host:"
        // and numbers too large for int32. 70000 or -5 pass here and are refused by ToIPEndPoint.
        if (stop == end && error == std::errc())
            return parts;
    }
    throw std::invalid_argument("no host and port: " + address);
}

IPEndPoint NetAddrHelper::ToIPEndPoint(const std::string& ip, int32_t port)
{
    ErrorCode error;
    const auto address = asio::ip::make_address(ip, error);
    // The address is written anew, so that "0:0:0:0:0:0:0:1" becomes "::1" and end points can be
    // compared as text.
    if (!error && port >= 0 && port <= UINT16_MAX)
        return {address.to_string(), port};
    LogNet::Error([&] {
        return "NetAddrHelper.ToIPEndPoint exception " +
               (error ? error.message() + ": " + ip : "port out of range " + std::to_string(port));
    });
    return UnknownEndPoint;
}

IPEndPoint NetAddrHelper::HostToIpEndPoint(const std::string& host, int32_t port)
{
    LogLookup(host, port);
    return FirstUsable(host, port, Ask(host));
}

IPEndPoint NetAddrHelper::AddrToIPEndPoint(const std::string& address)
{
    const IPEndPoint parts = SplitAddr(address);
    return HostToIpEndPoint(parts.ip, parts.port);
}

struct HostLookup::Question {
    std::mutex m_Lock;
    NetThreadSync* m_Thread;                       // guarded by m_Lock; none when nobody waits any more
    std::function<void(const IPEndPoint&)> m_Done; // network thread
};

HostLookup::HostLookup(NetThreadSync& thread, IPEndPoint host, std::function<void(const IPEndPoint&)> done)
{
    LogLookup(host.ip, host.port);
    ErrorCode isName;
    asio::ip::make_address(host.ip, isName);
    // For a numeric host m_Question stays null, which the destructor checks. `done` runs before
    // the constructor has returned, so the caller does not hold the object yet.
    if (!isName) {
        done(NetAddrHelper::ToIPEndPoint(host.ip, host.port));
        return;
    }

    m_Question = std::make_shared<Question>();
    m_Question->m_Thread = &thread;
    m_Question->m_Done = std::move(done);
    // Nobody joins it: a name server may take half a minute, and the game must be able to end meanwhile.
    std::thread([question = m_Question, host] {
        // Asked without the lock, or the destructor would have to wait for the name server.
        Answer answer = Ask(host.ip);
        // Held during Post as well, so that the destructor cannot return between the check of
        // m_Thread and its use.
        std::lock_guard lock(question->m_Lock);
        if (question->m_Thread)
            question->m_Thread->Post([question, host, answer = std::move(answer)] {
                // Moved out before the call, because `tell` may destroy the HostLookup, whose
                // destructor clears m_Done and would otherwise destroy the function while it runs.
                if (auto tell = std::exchange(question->m_Done, nullptr))
                    tell(FirstUsable(host.ip, host.port, answer));
            });
    }).detach();
}

HostLookup::~HostLookup()
{
    if (!m_Question)
        return;
    std::lock_guard lock(m_Question->m_Lock);
    m_Question->m_Thread = nullptr;
    m_Question->m_Done = nullptr;
}

} // namespace BaseUtil
