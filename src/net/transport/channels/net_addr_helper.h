// Turns address texts into IP end points, through the system's resolver where they hold a name.
#pragma once
#include "src/net/transport/channels/net_addr_info.h"

#include <functional>
#include <vector>

namespace BaseUtil {

class NetThreadSync;

struct IPEndPoint {
    bool operator==(const IPEndPoint&) const = default;
    bool IsIPv6() const { return ip.find(':') != std::string::npos; }
    std::string ToString() const; // "127.0.0.1:7000", "[::1]:7000"

    std::string ip = "0.0.0.0"; // numeric
    int32_t port = 0;
};

struct NetAddrHelper {
    static const IPEndPoint UnknownEndPoint; // what every failure gives

    static std::shared_ptr<NetAddrInfo> HostToAddrInfo(std::string host, uint16_t port,
                                                       NetworkProtocol protocol = NetworkProtocol::TCP);
    // "host:port", split at the last colon. Throws std::invalid_argument when there is none, or no number behind it.
    static IPEndPoint SplitAddr(const std::string& address); // `ip` may still be a name
    enum class AddressFamily { IPv4, IPv6 };
    static AddressFamily GetAddressFamily(const IPEndPoint& endPoint)
    {
        return endPoint.IsIPv6() ? AddressFamily::IPv6 : AddressFamily::IPv4;
    }
    static IPEndPoint ToIPEndPoint(const std::string& ip, int32_t port);
    // Blocks for as long as the resolver takes.
    static IPEndPoint HostToIpEndPoint(const std::string& host, int32_t port);
    static IPEndPoint AddrToIPEndPoint(const std::string& address);
};

// One resolution for the network thread, which must never wait for a name server: a helper thread asks it.
class HostLookup {
public:
    // `done` comes once, on the network thread: inside this call for a numeric address, else later, and never after the
    // destructor.
    HostLookup(NetThreadSync& thread, IPEndPoint host, std::function<void(const IPEndPoint&)> done);
    ~HostLookup();

private:
    struct Question;
    std::shared_ptr<Question> m_Question;
};

} // namespace BaseUtil
