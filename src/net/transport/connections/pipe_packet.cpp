/*
 * Writes the router's packets as bytes, reads them back, and names commands and router errors for
 * log lines. FromStream and ToStream pass the same fields in the same order, so a change to one
 * needs the same change in the other. Both work inside NetPacket::Try and both hold size against
 * the data: the reader before it takes the data, the writer before it puts out its first byte.
 */
#include "src/net/transport/connections/pipe_packet.h"

namespace BaseUtil {

namespace {

// Searched by value, not indexed, since the numbers have gaps: nothing stands at 8 or between 10
// and 50. The macro takes number and text from one word, so the two cannot drift apart. A command
// without an entry here shows as its digits.
constexpr std::pair<PipeCommand, const char*> kCommands[] = {
#define COMMAND(name)                                                                                                  \
    {                                                                                                                  \
        PipeCommand::name, #name                                                                                       \
    }
    COMMAND(PACK_CONN_START),        COMMAND(PACK_CONN_DATA),         COMMAND(PACK_CONN_DATA_NO_ACK),
    COMMAND(PACK_CONN_ACK),          COMMAND(PACK_CONN_RST),          COMMAND(PACK_CONN_PING),
    COMMAND(PACK_CONN_PONG),         COMMAND(PACK_CONN_PING_ERROR),   COMMAND(PACK_CONN_DPROTO),
    COMMAND(PACK_CONN_END),          COMMAND(PACK_ROUTE_START),       COMMAND(PACK_ROUTE_TOKEN_REG),
    COMMAND(PACK_ROUTE_TOKEN_NEED),  COMMAND(PACK_ROUTE_TOKEN_FOUND), COMMAND(PACK_ROUTE_TOKEN_LOST),
    COMMAND(PACK_ROUTE_TOKEN_ERROR), COMMAND(PACK_ROUTE_TIME_SYNC),   COMMAND(PACK_ROUTE_CLIENT_IP),
    COMMAND(PACK_ROUTE_CRYPT_ID),    COMMAND(PACK_ROUTE_END),
#undef COMMAND
};

// Indexed by the error's number, so the order must follow RouterError from 0 without a gap.
constexpr const char* kRouterErrors[] = {"ROUTER_NO_ERROR", "ROUTER_CONNECT_ERROR", "ROUTER_VERIFY_ERROR",
                                         "ROUTER_DUPLICATED_ERROR", "ROUTER_REG_TIMEOUT_ERROR"};

} // namespace

std::string ToString(PipeCommand command)
{
    for (auto& [known, name] : kCommands)
        if (known == command)
            return name;
    return std::to_string(static_cast<int32_t>(command));
}

std::string ToString(RouterError error)
{
    const auto number = static_cast<uint32_t>(error);
    // 3 gives "ROUTER_DUPLICATED_ERROR"; 5, one past the table, gives "5".
    return number < std::size(kRouterErrors) ? kRouterErrors[number] : std::to_string(number);
}

bool PipePacket::FromStream(NetInStream& ins)
{
    // The fields are read straight into this packet. After a failure those read so far keep their
    // new values, so a packet that returned false is not to be used.
    return NetPacket::Try(ins, "PipePacket.FromStream", [&] {
        uint8_t command = 0;
        ins.Read(hash);
        ins.Read(flag);
        ins.Read(command);
        // Any byte becomes a type, also one that PipeCommand does not name; whoever switches on it
        // must expect that.
        type = static_cast<PipeCommand>(command);
        ins.Read(conn_id);
        src.FromStream(ins);
        des.FromStream(ins);
        ins.Read(seq);
        ins.Read(size);
        // The header takes 44 bytes. Of a packet of 50 bytes 6 are left here: a size of 6 is read,
        // a size of 7 is refused.
        if (ins.BytesLeft() < size) {
            LogNet::Warning("PipePacket.FromStream incomplete data, size {0}, bytes left {1}", size, ins.BytesLeft());
            return false;
        }
        ins.Read(data, size);
        return true;
    });
}

bool PipePacket::ToStream(NetOutStream& outs) const
{
    return NetPacket::Try(outs, "PipePacket.ToStream", [&] {
        // Checked before the first write, so a mismatch leaves no half packet in the stream.
        // Whoever fills data must set size as well.
        if (data.length() != size) {
            LogNet::Warning("PipePacket.ToStream invalid data, write {0} != size {1}", data.length(), size);
            return false;
        }
        outs.Write(hash);
        outs.Write(flag);
        outs.Write(static_cast<uint8_t>(type));
        outs.Write(conn_id);
        src.ToStream(outs);
        des.ToStream(outs);
        outs.Write(seq);
        outs.Write(size);
        outs.Write(data, false);
        return true;
    });
}

std::string PipePacket::ToString() const
{
    // The qualification is needed: inside the class the member ToString() hides the free functions
    // of that name.
    return "BaseUtil.PipePacket type " + BaseUtil::ToString(type) + ", src " + src.ToString() + ", des " +
           des.ToString() + ", size " + std::to_string(size) + ", data " + data.ToString();
}

} // namespace BaseUtil
