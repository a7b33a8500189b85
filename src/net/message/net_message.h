// What callers and servers say to each other. The family of a message decides how it travels: scrambled or in the
// clear, and reliably (numbered, kept until acknowledged, sent again) or once.
#pragma once
#include "src/net/message/proto_buf_fields.h"
#include "src/net/transport/streams/net_in_stream.h"
#include "src/net/transport/streams/net_out_stream.h"

namespace BaseUtil {

class NetMessage {
public:
    virtual ~NetMessage() = default;
    virtual std::string ToString() const;
    virtual int32_t CLSID() const = 0; // names the class on the wire
    virtual bool Encrypt() const = 0;
    virtual bool Reliable() const = 0;
    // The body, by default the block of proto_buf_message.h. Both throw when it does not work out.
    virtual void FromStream(NetInStream& ins);
    virtual void ToStream(NetOutStream& outs) const;

    // Of a message that its sender may change while the network thread reads it; else none.
    virtual std::shared_ptr<NetMessage> CopyForSending() const { return nullptr; }

    // The fields inside the block. Messages with another body have none.
    virtual void SaveFields(NetOutStream&) const {}
    virtual void LoadFields(NetInStream&) {}

    using Fields = ProtoBufLevel<void>;
};

class CPushEvent : public NetMessage { // one way
public:
    bool Encrypt() const override { return true; }
    bool Reliable() const override { return false; }
    using Fields = ProtoBufLevel<NetMessage>;
};

class CSvrPushEvent : public CPushEvent {
public:
    bool Reliable() const override { return true; }
    using Fields = ProtoBufLevel<CPushEvent>;
};

class CCliPushEvent : public CPushEvent {
public:
    using Fields = ProtoBufLevel<CPushEvent>;
};

class CMatchPushEvent : public CPushEvent { // quick and often: in the clear
public:
    bool Encrypt() const override { return false; }
    using Fields = ProtoBufLevel<CPushEvent>;
};

class CCallEvent : public NetMessage { // one half of a remote call; its envelope carries the call's serial number
public:
    bool Encrypt() const override { return true; }
    bool Reliable() const override { return true; }
    void FromStream(NetInStream& ins) override;
    void ToStream(NetOutStream& outs) const override;
    using Fields = ProtoBufLevel<NetMessage>;

    int32_t flag = 0; // travels before the block; the server's
};

class CCallRequestEvent : public CCallEvent {
public:
    using Fields = ProtoBufLevel<CCallEvent>;
};

class CCallReplyEvent : public CCallEvent {
public:
    using Fields = ProtoBufLevel<CCallEvent>;
};

void DescribeNetMessages();

} // namespace BaseUtil
