/*
 * Turns a message and its numbers into the bytes of a frame and back. Writing takes the class id
 * from the message; reading hands the id to the maker, and the message it makes reads the body.
 * Both directions decide by the same cast to CCallEvent whether there is a serial, so they have to
 * change together.
 */
#include "src/net/message/event_packet.h"

#include "engine/data/text.h"
#include "src/net/transport/log_net.h"

using tessel::Format;

namespace BaseUtil {

bool EventPacket::ToStream(NetOutStream& outs) const
{
    if (!msg) {
        LogNet::Error("EventPacket.ToStream missing msg");
        return false;
    }
    return NetPacket::Try(outs, "EventPacket.ToStream", [&] {
        outs.Write(msg->CLSID());
        outs.Write(ack.load());
        outs.Write(seq.load());
        if (dynamic_cast<const CCallEvent*>(msg.get()))
            outs.Write(serial);
        msg->ToStream(outs);
        return true;
    });
}

bool EventPacket::FromStream(NetInStream& ins)
{
    return NetPacket::Try(ins, "EventPacket.FromStream", [&] {
        int32_t clsid = 0;
        // Read fills plain integers, while ack and seq are atomic, so the values take a detour.
        uint32_t numbers[2];
        ins.Read(clsid);
        ins.Read(numbers[0]);
        ins.Read(numbers[1]);
        ack = numbers[0];
        seq = numbers[1];
        msg = m_Maker(clsid);
        if (!msg) {
            LogNet::Error("EventPacket.FromStream create msg failed, clsid {0}", clsid);
            return false;
        }
        // Only the finished message tells whether a serial comes next, so it has to be made before
        // the rest is read.
        if (dynamic_cast<const CCallEvent*>(msg.get()))
            ins.Read(serial);
        msg->FromStream(ins);
        return true;
    });
}

std::string EventPacket::ToString() const
{
    if (!msg)
        return "msg <null>";
    if (dynamic_cast<const CCallEvent*>(msg.get()))
        return Format("ack {0}, seq {1}, serial {2}, msg {3}", ack.load(), seq.load(), serial, msg->ToString());
    return Format("ack {0}, seq {1}, msg {2}", ack.load(), seq.load(), msg->ToString());
}

SendPacket::SendPacket(std::shared_ptr<NetMessage> message)
    : FirstSendTick(tick_t(true)), LastSendTick(FirstSendTick.load())
{
    // Without a copy the message itself is sent. A null message stays null, and ToStream then
    // refuses the packet.
    auto copy = message ? message->CopyForSending() : nullptr;
    msg = copy ? std::move(copy) : std::move(message);
}

void SendPacket::SendOnce()
{
    ++SendTimes;
    LastSendTick = tick_t(true);
}

std::string SendPacket::ToString() const
{
    return Format("{0}, send times {1}, first send tick {2}, last send tick {3}", EventPacket::ToString(),
                  SendTimes.load(), FirstSendTick.load().ToString(), LastSendTick.load().ToString());
}

} // namespace BaseUtil
