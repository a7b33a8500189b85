/*
 * Gives an address its hash and its texts, and describes the type to tessel under its BaseUtil
 * names. The texts go through ToString of the protocol, and the described functions work on the
 * same public fields as the C++ side.
 */
#include "src/net/transport/channels/net_addr_info.h"

#include "engine/core/type.h"
#include "src/net/transport/channels/net_addr_helper.h"

namespace BaseUtil {

std::string ToString(NetworkProtocol protocol)
{
    switch (protocol) {
    case NetworkProtocol::TCP:
        return "TCP";
    case NetworkProtocol::KCP:
        return "KCP";
    case NetworkProtocol::WebSocket:
        return "WebSocket";
    }
    // A number outside the enum is shown as it is, 7 as "7".
    return std::to_string(static_cast<int32_t>(protocol));
}

int32_t NetAddrInfo::GetHashCode() const
{
    // A plain sum cut to 32 bits: the same host with port 80 and KCP collides with port 81 and
    // TCP. Equal hashes therefore still need the comparison.
    return static_cast<int32_t>(std::hash<std::string>()(host) + port + static_cast<uint32_t>(protocol));
}

std::string NetAddrInfo::ToString() const
{
    return "host " + host + ", port " + std::to_string(port) + ", protocol " + BaseUtil::ToString(protocol);
}

void DescribeNetAddrInfo()
{
    tessel::Describe<NetworkProtocol>("BaseUtil.NetworkProtocol")
        .Constant("TCP", NetworkProtocol::TCP)
        .Constant("KCP", NetworkProtocol::KCP)
        .Constant("WebSocket", NetworkProtocol::WebSocket);
    // New2 is a lambda because a pointer to HostToAddrInfo, as New3 uses, loses the default
    // protocol. Reset assigns into the existing object, so whoever shares it sees the new address.
    // Equals is false for null and for values of other types.
    tessel::Describe<NetAddrInfo>("BaseUtil.NetAddrInfo")
        .New<std::string, uint16_t, NetworkProtocol>(tessel::Defaults("", 0, NetworkProtocol::TCP))
        .New<NetAddrInfo>()
        .Static(
            "New2", +[](std::string host, uint16_t port) { return NetAddrHelper::HostToAddrInfo(host, port); })
        .Static("New3", &NetAddrHelper::HostToAddrInfo)
        .Method(
            "Reset", +[](NetAddrInfo& self, const NetAddrInfo& other) { self = other; })
        .Method(
            "Reset", +[](NetAddrInfo& self, std::string host, uint16_t port,
                         NetworkProtocol protocol) { self = NetAddrInfo(std::move(host), port, protocol); })
        .Method("GetHashCode", &NetAddrInfo::GetHashCode)
        .Method(
            "Equals", +[](NetAddrInfo& self, const NetAddrInfo* other) { return other && self == *other; })
        .Method(
            "Equals", +[](NetAddrInfo&, tessel::Value /*other*/) { return false; })
        .Method("ToString", &NetAddrInfo::ToString)
        .Method("__tostring", &NetAddrInfo::ToString)
        .Property("IsEmpty", &NetAddrInfo::IsEmpty)
        .Data("host", &NetAddrInfo::host)
        .Data("port", &NetAddrInfo::port)
        .Data("protocol", &NetAddrInfo::protocol);
}

} // namespace BaseUtil
