// Where a server is and how it is spoken to. Making one resolves nothing.
#pragma once
#include <cstdint>
#include <memory>
#include <string>

namespace BaseUtil {

enum class NetworkProtocol : int32_t { TCP = 0, KCP = 1, WebSocket = 2 };
std::string ToString(NetworkProtocol protocol);

struct NetAddrInfo {
    NetAddrInfo(std::string host_ = "", uint16_t port_ = 0, NetworkProtocol protocol_ = NetworkProtocol::TCP)
        : host(std::move(host_)), port(port_), protocol(protocol_)
    {
    }

    bool operator==(const NetAddrInfo&) const = default; // exact: host names that differ in case are two hosts
    bool IsEmpty() const { return host.empty() || port == 0; }
    int32_t GetHashCode() const;
    std::string ToString() const; // "host a, port 80, protocol KCP"

    std::string host; // name or numeric address; for WebSocket with its scheme, "wss://game.example"
    uint16_t port;
    NetworkProtocol protocol;
};

void DescribeNetAddrInfo();

} // namespace BaseUtil
