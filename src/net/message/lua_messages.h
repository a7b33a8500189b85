// Messages that scripts define: the script registers a class id with a kind, flags and a name, and the message's body
// are the bytes that the codec of the scripts makes of a table. They fill the envelope to its end.
#pragma once
#include "engine/core/value.h"
#include "src/net/message/net_message.h"

#include <memory>

namespace BaseUtil {

enum class LuaEventType : int32_t {
    LMT_PushEvent = 0,
    LMT_SvrPushEvent = 1,
    LMT_CliPushEvent = 2,
    LMT_CallRequestEvent = 3,
    LMT_CallReplyEvent = 4,
    LMT_MatchPushEvent = 5
};

class LuaEventAttr { // what was registered
public:
    LuaEventAttr(int32_t clsid, LuaEventType type, bool encrypt, bool reliable, std::string name)
        : m_Clsid(clsid), m_Type(type), m_Encrypt(encrypt), m_Reliable(reliable), m_Name(std::move(name))
    {
    }
    int32_t Clsid() const { return m_Clsid; }
    LuaEventType Type() const { return m_Type; }
    bool Encrypt() const { return m_Encrypt; } // for the codec: the body is no block, so nobody scrambles it
    bool Reliable() const { return m_Reliable; }
    const std::string& Name() const { return m_Name; } // of the definition that the codec goes by

private:
    int32_t m_Clsid;
    LuaEventType m_Type;
    bool m_Encrypt, m_Reliable;
    std::string m_Name;
};

// The body. Encode and Decode run scripts: main thread only. False and a log line when it does not work out.
class LuaEvent {
public:
    explicit LuaEvent(std::shared_ptr<LuaEventAttr> attr); // throws without one
    virtual ~LuaEvent() = default;
    const LuaEventAttr& Attr() const { return *m_Attr; }
    bool Encode(const tessel::Script& table);
    bool Decode(const tessel::Script& table) const;

protected:
    void ReadBody(NetInStream& ins);
    void WriteBody(NetOutStream& outs) const;

private:
    const std::shared_ptr<LuaEventAttr> m_Attr;
    std::string m_Body;
};

// F: the family. The registration's flags hold in place of the family's.
template <class Self, class F>
class LuaMessage : public F, public LuaEvent {
public:
    using LuaEvent::LuaEvent;
    std::string ToString() const override { return Attr().Name() + ", " + F::ToString(); }
    int32_t CLSID() const override { return Attr().Clsid(); }
    bool Encrypt() const override { return Attr().Encrypt(); }
    bool Reliable() const override { return Attr().Reliable(); }
    std::shared_ptr<NetMessage> CopyForSending() const override
    {
        return std::make_shared<Self>(static_cast<const Self&>(*this));
    }
    void FromStream(NetInStream& ins) override
    {
        if constexpr (std::is_base_of_v<CCallEvent, F>)
            ins.Read(this->flag);
        ReadBody(ins);
    }
    void ToStream(NetOutStream& outs) const override
    {
        if constexpr (std::is_base_of_v<CCallEvent, F>)
            outs.Write(this->flag);
        WriteBody(outs);
    }
};

struct LuaPushEvent : LuaMessage<LuaPushEvent, CPushEvent> {
    using LuaMessage::LuaMessage;
};
struct LuaSvrPushEvent : LuaMessage<LuaSvrPushEvent, CSvrPushEvent> {
    using LuaMessage::LuaMessage;
};
struct LuaCliPushEvent : LuaMessage<LuaCliPushEvent, CCliPushEvent> {
    using LuaMessage::LuaMessage;
};
struct LuaCallRequestEvent : LuaMessage<LuaCallRequestEvent, CCallRequestEvent> {
    using LuaMessage::LuaMessage;
};
struct LuaCallReplyEvent : LuaMessage<LuaCallReplyEvent, CCallReplyEvent> {
    using LuaMessage::LuaMessage;
};
struct LuaMatchPushEvent : LuaMessage<LuaMatchPushEvent, CMatchPushEvent> {
    using LuaMessage::LuaMessage;
};

struct NetMessageFactoryLua { // any thread
    // In place of an earlier registration of the id.
    static void RegisterMessage(int32_t clsid, LuaEventType type, bool encrypt, bool reliable, const std::string& name);
    static std::shared_ptr<NetMessage> CreateMessage(int32_t clsid); // none and a log line for an unknown id
    static void Reset();
};

void DescribeLuaMessages();

} // namespace BaseUtil
