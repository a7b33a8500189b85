// What the three transports share of the socket library. Only their source files include it: it compiles slowly.
#pragma once
#include "src/net/transport/channels/net_addr_helper.h"
#include "src/net/transport/net_error.h"

#include <utility>

#include <boost/asio/error.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ip/udp.hpp>

namespace BaseUtil {

namespace asio = boost::asio;
using asio::ip::tcp;
using asio::ip::udp;
using ErrorCode = boost::system::error_code;

template <class Protocol> // tcp or udp; the end point is numeric and in range
typename Protocol::endpoint ToSystem(const IPEndPoint& endPoint)
{
    return {asio::ip::make_address(endPoint.ip), static_cast<uint16_t>(endPoint.port)};
}
template <class EndPoint>
IPEndPoint FromSystem(const EndPoint& endPoint)
{
    return {endPoint.address().to_string(), endPoint.port()};
}

inline std::string TextOf(const ErrorCode& error)
{
    if (error == asio::error::eof)
        return NetError::ToString(NetError::ERR_PeerDisconnect);
    if (error == asio::error::host_not_found)
        return "HostNotFound";
    return error.category() == boost::system::system_category() ? NetError::OfSystem(error.value()) : error.message();
}

// Of a failed connect: that nobody knows the host says more than what became of the try to reach it all the same.
inline ErrorCode ConnectError(const ErrorCode& error, const IPEndPoint& tried)
{
    return error && tried == NetAddrHelper::UnknownEndPoint ? ErrorCode(asio::error::host_not_found) : error;
}

} // namespace BaseUtil
