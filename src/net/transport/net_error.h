// Network error numbers and their texts. A failure travels as its text: the name of its code.
#pragma once
#include <cstdint>
#include <string>

namespace BaseUtil {

struct NetError {
    // Some are raised nowhere here, but a peer may send any of them.
    enum Code : int32_t {
        ERR_Normal = 0,
        ERR_MyErrorCode = 100000,
        ERR_RecvTimeout = 100001,
        ERR_NoPackTimeout = 100002,
        ERR_CallTimeout = 100003,
        ERR_SocketError = 101001,
        ERR_ConnectTimeout = 101002,
        ERR_PeerDisconnect = 101003,
        ERR_SocketCantSend = 101004,
        ERR_PacketParserError = 101005,
        ERR_KcpCantConnect = 102001,
        ERR_KcpChannelTimeout = 102002,
        ERR_KcpRemoteDisconnect = 102003,
        ERR_KcpWaitSendSizeTooLarge = 102004,
        ERR_WebsocketPeerReset = 103001,
        ERR_WebsocketMessageTooBig = 103002,
        ERR_WebsocketError = 103003,
        ERR_WebsocketConnectError = 103004,
        ERR_WebsocketSendError = 103005,
        ERR_WebsocketRecvError = 103006,
        ERR_Exception = 200000,
    };

    static bool IsRpcNeedThrowException(int32_t error) { return error != 0 && error <= ERR_Exception; }
    // 1 to 11004 are socket errors: "ConnectionReset". A number without a name gives its digits.
    static std::string ToString(int32_t error);
    static std::string OfSystem(int systemError); // the socket error's text for an errno
};

} // namespace BaseUtil
