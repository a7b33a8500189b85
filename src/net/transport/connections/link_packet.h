// What travels on a direct link: frames, and in some of them the link's own control packet.
//
//   offset width
//   0      4      int32 size; the body has as many bytes as its magnitude
//   4      |size| size > 0: a payload. Its first 8 bytes are 0 in a router's pipe packet, never in a message envelope
//                 size < 0: an inner packet of 24 bytes: int32 type, p1, p2, p3, int64 p4
//                 size = 0: nothing; dropped
#pragma once
#include "src/net/transport/connections/net_packet.h"

namespace BaseUtil {

class LinkPacket : public INetPacket {
public:
    // Whether a whole frame lies at `from`, and the bytes it takes. `length` is set as soon as the size is there, so
    // that a frame which is too long can be refused before it has come.
    static bool CanRead(const NetBuffer& buffer, int32_t from, int64_t& length);

    bool FromStream(NetInStream& ins) override;
    bool ToStream(NetOutStream& outs) const override;
    std::string ToString() const override;

    int32_t size = 0;
    NetBuffer data;
};

// What a peer has sent, cut into frames. They are taken in place, and what is left moves to the front once: a frame
// costs the same however many are waiting.
class LinkStream {
public:
    void Append(const uint8_t* bytes, int32_t length) { m_Bytes.Append(bytes, length); }
    void Clear();
    // False: the next frame has not come as a whole, or takes more than `longest` bytes.
    bool Next(LinkPacket& frame, int32_t longest);
    bool IsTooLong() const { return m_IsTooLong; } // why Next said no

private:
    NetBuffer m_Bytes;
    int32_t m_Done = 0; // bytes of the frames that were taken
    bool m_IsTooLong = false;
};

enum class InnerCommand : int32_t { PING = 1, PONG = 2 };

class InnerPacket : public INetPacket {
public:
    bool FromStream(NetInStream& ins) override;
    bool ToStream(NetOutStream& outs) const override;
    std::string ToString() const override;

    InnerCommand type{};
    int32_t p1_32 = 0; // the sender's run tick; a PONG brings it back
    int32_t p2_32 = 0; // the round trip that the sender measured last, milliseconds
    int32_t p3_32 = 0;
    int64_t p4_64 = 0;
};

} // namespace BaseUtil
