// The router's unit, carried as a payload of link frames.
//
//   offset width
//   0      8      int64 hash, always 0: tells it from a message envelope
//   8      1      uint8 flag
//   9      1      uint8 type, a PipeCommand
//   10     2      int16 conn_id
//   12     12     src, NetToken
//   24     12     des, NetToken
//   36     4      int32 seq
//   40     4      int32 size
//   44     size   data
#pragma once
#include "src/net/transport/connections/net_packet.h"
#include "src/net/transport/connections/net_token.h"

namespace BaseUtil {

enum class PipeCommand : uint8_t {
    PACK_CONN_START = 0,
    PACK_CONN_DATA = 1,
    PACK_CONN_DATA_NO_ACK = 2,
    PACK_CONN_ACK = 3,
    PACK_CONN_RST = 4,
    PACK_CONN_PING = 5,
    PACK_CONN_PONG = 6,
    PACK_CONN_PING_ERROR = 7,
    PACK_CONN_DPROTO = 9,
    PACK_CONN_END = 10,
    PACK_ROUTE_START = 50,
    PACK_ROUTE_TOKEN_REG = 51,  // both ways: an end point registers, the router confirms
    PACK_ROUTE_TOKEN_NEED = 52, // the router asks for a registration
    PACK_ROUTE_TOKEN_FOUND = 53,
    PACK_ROUTE_TOKEN_LOST = 54,
    PACK_ROUTE_TOKEN_ERROR = 55, // data: uint32 RouterError
    PACK_ROUTE_TIME_SYNC = 56,
    PACK_ROUTE_CLIENT_IP = 57, // a pipe announces itself to its service
    PACK_ROUTE_CRYPT_ID = 58,
    PACK_ROUTE_END = 59,
};
std::string ToString(PipeCommand command);

enum class RouterError : uint32_t {
    ROUTER_NO_ERROR = 0,
    ROUTER_CONNECT_ERROR = 1,
    ROUTER_VERIFY_ERROR = 2,
    ROUTER_DUPLICATED_ERROR = 3,
    ROUTER_REG_TIMEOUT_ERROR = 4,
};
std::string ToString(RouterError error);

class PipePacket : public INetPacket {
public:
    bool FromStream(NetInStream& ins) override;
    bool ToStream(NetOutStream& outs) const override;
    std::string ToString() const override;

    int64_t hash = 0;
    uint8_t flag = 0;
    PipeCommand type = PipeCommand::PACK_CONN_START;
    int16_t conn_id = 0;
    NetToken src, des;
    int32_t seq = 0;
    int32_t size = 0;
    NetBuffer data;
};

} // namespace BaseUtil
