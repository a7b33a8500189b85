/*
 * Joins packets and buffers through a stream, while the packet's own methods decide the layout and
 * the result.
 */
#include "src/net/transport/connections/net_packet.h"

namespace BaseUtil {

bool NetPacket::Pack2Data(const INetPacket& pack, NetBuffer& data)
{
    data.Clear();
    NetOutStream outs(data);
    return pack.ToStream(outs);
}

bool NetPacket::Data2Pack(NetBuffer& data, INetPacket& pack)
{
    NetInStream ins(data);
    return pack.FromStream(ins);
}

} // namespace BaseUtil
