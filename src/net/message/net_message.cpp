/*
 * Gives messages their default body and text, and describes the message classes under their
 * "BaseUtil." names. Reading and writing go to ProtoBufMessage together with the class number,
 * which names the class on the wire; a call puts its flag in front of that block.
 */
#include "src/net/message/net_message.h"

#include "engine/data/text.h"
#include "src/net/message/proto_buf_message.h"

namespace BaseUtil {

std::string NetMessage::ToString() const
{
    // typeid on *this gives the real class, so a derived message shows its own name.
    return tessel::Format("type {0}, clsid {1}, encrypt {2}, reliable {3}", tessel::ClassName(typeid(*this)), CLSID(),
                          Encrypt(), Reliable());
}

void NetMessage::FromStream(NetInStream& ins)
{
    ProtoBufMessage::FromStream(ins, *this, CLSID());
}
void NetMessage::ToStream(NetOutStream& outs) const
{
    ProtoBufMessage::ToStream(outs, *this, CLSID());
}

void CCallEvent::FromStream(NetInStream& ins)
{
    // Same order as in ToStream: read after the block, the flag would be taken from the wrong
    // bytes.
    ins.Read(flag);
    NetMessage::FromStream(ins);
}

void CCallEvent::ToStream(NetOutStream& outs) const
{
    outs.Write(flag);
    NetMessage::ToStream(outs);
}

void DescribeNetMessages()
{
    // FromStream and ToStream are virtual, so a call through this base entry still handles the
    // flag of a CCallEvent.
    tessel::Describe<NetMessage>("BaseUtil.NetMessage")
        .Property("CLSID", &NetMessage::CLSID)
        .Property("Encrypt", &NetMessage::Encrypt)
        .Property("Reliable", &NetMessage::Reliable)
        .Method(
            "FromStream", +[](NetMessage& self, NetInStream* ins) { self.FromStream(Given(ins)); })
        .Method(
            "ToStream", +[](NetMessage& self, NetOutStream* outs) { self.ToStream(Given(outs)); })
        .Method("ToString", &NetMessage::ToString)
        .Method("__tostring", &NetMessage::ToString);
    tessel::Describe<CPushEvent, NetMessage>("BaseUtil.CPushEvent");
    tessel::Describe<CSvrPushEvent, CPushEvent>("BaseUtil.CSvrPushEvent");
    tessel::Describe<CCliPushEvent, CPushEvent>("BaseUtil.CCliPushEvent");
    tessel::Describe<CCallEvent, NetMessage>("BaseUtil.CCallEvent").Data("flag", &CCallEvent::flag);
    tessel::Describe<CCallRequestEvent, CCallEvent>("BaseUtil.CCallRequestEvent");
    tessel::Describe<CCallReplyEvent, CCallEvent>("BaseUtil.CCallReplyEvent");
}

} // namespace BaseUtil
