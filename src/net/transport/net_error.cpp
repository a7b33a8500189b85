/*
 * Ties error numbers to their names through two tables: socket errors in Windows numbering with
 * the platform's errno beside them, and this network's own codes. ToString chooses the table by
 * the number's range, and OfSystem searches the first table by errno. Both give a text for
 * whatever number comes in, so a caller need not check for an unknown one.
 */
#include "src/net/transport/net_error.h"

#include <cerrno>

namespace BaseUtil {

namespace {

// An entry without a matching errno keeps 0 in m_System, which OfSystem must not take for a match.
// The network's own codes leave it at 0 too.
struct Named {
    int32_t m_Code;
    const char* m_Name;
    int m_System = 0; // errno
};

// The numbers are those of Windows sockets, on every platform: servers and scripts know them.
constexpr Named kSocketErrors[] = {
    {995, "OperationAborted", ECANCELED},
    {997, "IOPending"},
    {10004, "Interrupted", EINTR},
    {10013, "AccessDenied", EACCES},
    {10014, "Fault", EFAULT},
    {10022, "InvalidArgument", EINVAL},
    {10024, "TooManyOpenSockets", EMFILE},
    {10035, "WouldBlock", EWOULDBLOCK},
    {10036, "InProgress", EINPROGRESS},
    {10037, "AlreadyInProgress", EALREADY},
    {10038, "NotSocket", ENOTSOCK},
    {10039, "DestinationAddressRequired", EDESTADDRREQ},
    {10040, "MessageSize", EMSGSIZE},
    {10041, "ProtocolType", EPROTOTYPE},
    {10042, "ProtocolOption", ENOPROTOOPT},
    {10043, "ProtocolNotSupported", EPROTONOSUPPORT},
    {10044, "SocketNotSupported", ESOCKTNOSUPPORT},
    {10045, "OperationNotSupported", EOPNOTSUPP},
    {10046, "ProtocolFamilyNotSupported", EPFNOSUPPORT},
    {10047, "AddressFamilyNotSupported", EAFNOSUPPORT},
    {10048, "AddressAlreadyInUse", EADDRINUSE},
    {10049, "AddressNotAvailable", EADDRNOTAVAIL},
    {10050, "NetworkDown", ENETDOWN},
    {10051, "NetworkUnreachable", ENETUNREACH},
    {10052, "NetworkReset", ENETRESET},
    {10053, "ConnectionAborted", ECONNABORTED},
    {10054, "ConnectionReset", ECONNRESET},
    {10055, "NoBufferSpaceAvailable", ENOBUFS},
    {10056, "IsConnected", EISCONN},
    {10057, "NotConnected", ENOTCONN},
    {10058, "Shutdown", EPIPE},
    {10060, "TimedOut", ETIMEDOUT},
    {10061, "ConnectionRefused", ECONNREFUSED},
    {10064, "HostDown", EHOSTDOWN},
    {10065, "HostUnreachable", EHOSTUNREACH},
    {10067, "ProcessLimit"},
    {10091, "SystemNotReady"},
    {10092, "VersionNotSupported"},
    {10093, "NotInitialized"},
    {10101, "Disconnecting"},
    {10109, "TypeNotFound"},
    {11001, "HostNotFound"},
    {11002, "TryAgain"},
    {11003, "NoRecovery"},
    {11004, "NoData"},
};

// Number and text come from the same word, so they agree. A code added to the enum but not here is
// shown as digits.
constexpr Named kCodes[] = {
#define CODE(name)                                                                                                     \
    {                                                                                                                  \
        NetError::name, #name                                                                                          \
    }
    CODE(ERR_Normal),
    CODE(ERR_MyErrorCode),
    CODE(ERR_RecvTimeout),
    CODE(ERR_NoPackTimeout),
    CODE(ERR_CallTimeout),
    CODE(ERR_SocketError),
    CODE(ERR_ConnectTimeout),
    CODE(ERR_PeerDisconnect),
    CODE(ERR_SocketCantSend),
    CODE(ERR_PacketParserError),
    CODE(ERR_KcpCantConnect),
    CODE(ERR_KcpChannelTimeout),
    CODE(ERR_KcpRemoteDisconnect),
    CODE(ERR_KcpWaitSendSizeTooLarge),
    CODE(ERR_WebsocketPeerReset),
    CODE(ERR_WebsocketMessageTooBig),
    CODE(ERR_WebsocketError),
    CODE(ERR_WebsocketConnectError),
    CODE(ERR_WebsocketSendError),
    CODE(ERR_WebsocketRecvError),
    CODE(ERR_Exception),
#undef CODE
};

// A template over the length, because the two tables differ in size. The search goes entry by
// entry, so gaps and order in a table do not matter.
template <size_t N>
std::string NameIn(const Named (&table)[N], int32_t code)
{
    for (const Named& entry : table)
        if (entry.m_Code == code)
            return entry.m_Name;
    // A number without a name survives as text: 5 gives "5".
    return std::to_string(code);
}

} // namespace

std::string NetError::ToString(int32_t error)
{
    // 10054 is looked up among the socket errors and gives "ConnectionReset". 0, negative numbers
    // and everything above 11004 go to the other table: 102001 gives "ERR_KcpCantConnect", while
    // 11005 is found in neither and gives "11005".
    return error >= 1 && error <= 11004 ? NameIn(kSocketErrors, error) : NameIn(kCodes, error);
}

// Goes from the platform's errno directly to the name, without passing through the Windows number:
// ECONNREFUSED gives "ConnectionRefused" whatever its value is on this system.
std::string NetError::OfSystem(int systemError)
{
    // The test against 0 keeps entries without an errno out. Without it, 0 would match the first
    // of them and give "IOPending". Should two errno names share a value on some platform, the
    // earlier entry wins.
    for (const Named& entry : kSocketErrors)
        if (entry.m_System == systemError && systemError != 0)
            return entry.m_Name;
    // Unlike ToString, this drops the number; a caller who wants it must log it before.
    return "SocketError";
}

} // namespace BaseUtil
