// The envelope of every message between a caller and a server:
//
//   offset   width
//   0        4      int32 class id of the message
//   4        4      uint32 ack: the last reliable number that the sender has received in order; 0: none
//   8        4      uint32 seq: the reliable number of this message; 0: not reliable
//   12       4      uint32 serial of the call; only in requests and replies
//   12 or 16        the message's body, up to the end of the frame
#pragma once
#include "src/base/time/time_helper.h"
#include "src/net/message/net_message_factory.h"
#include "src/net/transport/connections/net_packet.h"

#include <atomic>

namespace BaseUtil {

class EventPacket : public INetPacket {
public:
    using Maker = std::function<std::shared_ptr<NetMessage>(int32_t clsid)>;
    explicit EventPacket(Maker maker = NetMessageFactory::CreateMessage) : m_Maker(std::move(maker)) {}

    bool FromStream(NetInStream& ins) override; // makes the message; of an unknown class only the numbers are read
    bool ToStream(NetOutStream& outs) const override;
    std::string ToString() const override;

    // Written on the network thread; the log lines of the main thread show them.
    std::atomic<uint32_t> ack = 0, seq = 0;
    uint32_t serial = 0;
    std::shared_ptr<NetMessage> msg;

private:
    const Maker m_Maker;
};

// One that is sent, and remembers when: a reliable one may be sent more than once.
class SendPacket : public EventPacket {
public:
    explicit SendPacket(std::shared_ptr<NetMessage> message);
    void SendOnce(); // it is being handed to the connection
    std::string ToString() const override;

    std::atomic<uint32_t> SendTimes = 0;
    std::atomic<tick_t> FirstSendTick, LastSendTick; // at first both are the time it was made
};

} // namespace BaseUtil
