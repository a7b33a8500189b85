// Anything that a connection can carry, and the two steps between such an object and a buffer.
#pragma once
#include "src/net/transport/log_net.h"
#include "src/net/transport/streams/net_in_stream.h"
#include "src/net/transport/streams/net_out_stream.h"

namespace BaseUtil {

// Neither operation throws: a failure is logged, leaves the stream where it was and answers false.
class INetPacket {
public:
    virtual ~INetPacket() = default;
    virtual bool FromStream(NetInStream& ins) = 0;
    virtual bool ToStream(NetOutStream& outs) const = 0;
    virtual std::string ToString() const = 0;
};

struct NetPacket {
    static bool Pack2Data(const INetPacket& pack, NetBuffer& data); // the buffer then holds this packet only
    static bool Data2Pack(NetBuffer& data, INetPacket& pack);       // read from the buffer's start

    // How packets keep their word: `work` reads or writes, and answers whether it could.
    template <class F>
    static bool Try(NetStreamBase& stream, const char* what, const F& work)
    {
        const int32_t begin = stream.Offset();
        try {
            if (work())
                return true;
        } catch (const std::exception& error) {
            LogNet::Error("{0} exception {1}", what, error.what());
        }
        stream.SetOffset(begin);
        return false;
    }
};

} // namespace BaseUtil
