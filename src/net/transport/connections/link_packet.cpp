/*
 * Cuts a received stream of bytes into frames with a length in front, and reads and writes these
 * frames and the link's control packets. LinkStream collects bytes and asks CanRead whether a
 * whole frame lies at its offset; only then does LinkPacket copy it out. The sign of the size
 * tells the kinds of frame apart and its magnitude gives the length.
 */
#include "src/net/transport/connections/link_packet.h"

#include <cstdlib>
#include <cstring>
#include <utility>

namespace BaseUtil {

bool LinkPacket::CanRead(const NetBuffer& buffer, int32_t from, int64_t& length)
{
    int32_t size = 0;
    length = 0;
    if (buffer.length() - from < int32_t(sizeof(size)))
        return false;
    // Copied, because a frame may begin at an address that is not aligned for an int32.
    std::memcpy(&size, buffer.bytes() + from, sizeof(size));
    // A size of -24 takes 28 bytes in all. The smallest int32 gives 2,147,483,652, which only fits
    // into 64 bits.
    length = std::abs(int64_t(size)) + int64_t(sizeof(size)); // the smallest int32 has no positive twin
    return length <= buffer.length() - from;
}

bool LinkPacket::FromStream(NetInStream& ins)
{
    return NetPacket::Try(ins, "LinkPacket.FromStream", [&] {
        ins.Read(size);
        ins.Read(data, static_cast<int32_t>(std::abs(int64_t(size)))); // the smallest int32 stays negative: refused
        return true;
    });
}

bool LinkPacket::ToStream(NetOutStream& outs) const
{
    return NetPacket::Try(outs, "LinkPacket.ToStream", [&] {
        // Compared before anything is written, since a wrong size would make the peer cut all
        // later frames in the wrong places.
        if (data.length() != std::abs(int64_t(size))) {
            LogNet::Warning("LinkPacket.ToStream invalid data, write {0} != size {1}", data.length(), size);
            return false;
        }
        outs.Write(size);
        outs.Write(data, false);
        return true;
    });
}

std::string LinkPacket::ToString() const
{
    return "BaseUtil.LinkPacket size " + std::to_string(size);
}

void LinkStream::Clear()
{
    m_Bytes.Clear();
    // Goes with the bytes: an old offset would point into whatever is appended next.
    m_Done = 0;
}

bool LinkStream::Next(LinkPacket& frame, int32_t longest)
{
    int64_t length = 0;
    const bool isWhole = LinkPacket::CanRead(m_Bytes, m_Done, length);
    // Judged even when the frame is not whole yet. With fewer than 4 bytes the length is 0, which
    // is not too long.
    m_IsTooLong = length > longest;
    if (!isWhole || m_IsTooLong) {
        // After frames of 28 and 12 bytes m_Done is 40: those 40 go, the rest moves to the front,
        // and counting starts again at 0.
        m_Bytes.Remove(0, std::exchange(m_Done, 0));
        return false;
    }
    NetInStream ins(m_Bytes);
    ins.SetOffset(m_Done);
    m_Done += static_cast<int32_t>(length); // first: a frame is taken once, whatever its handler does
    return frame.FromStream(ins);
}

bool InnerPacket::FromStream(NetInStream& ins)
{
    return NetPacket::Try(ins, "InnerPacket.FromStream", [&] {
        int32_t command = 0;
        ins.Read(command);
        // An unknown command is kept as its number, which ToString then prints.
        type = static_cast<InnerCommand>(command);
        ins.Read(p1_32);
        ins.Read(p2_32);
        ins.Read(p3_32);
        ins.Read(p4_64);
        return true;
    });
}

bool InnerPacket::ToStream(NetOutStream& outs) const
{
    return NetPacket::Try(outs, "InnerPacket.ToStream", [&] {
        // The same order as in FromStream: four int32 and one int64, 24 bytes.
        outs.Write(static_cast<int32_t>(type));
        outs.Write(p1_32);
        outs.Write(p2_32);
        outs.Write(p3_32);
        outs.Write(p4_64);
        return true;
    });
}

std::string InnerPacket::ToString() const
{
    return std::string("BaseUtil.InnerPacket type ") + (type == InnerCommand::PING ? "PING"
                                                        : type == InnerCommand::PONG
                                                            ? "PONG"
                                                            : std::to_string(static_cast<int32_t>(type)));
}

} // namespace BaseUtil
