/*
 * Lets messages that are defined in Lua travel through the same network code as the built-in ones.
 * A class id is registered with its attributes; for an arriving id the factory looks these up and
 * makes an event of the matching family, which keeps its body as raw bytes until Decode fills a
 * Lua table from them. On the way out Encode has to come first, as WriteBody only copies the bytes
 * that it left. Registry access is locked, whereas Encode and Decode depend on a Lua state being
 * there.
 */
#include "src/net/message/lua_messages.h"

#include "src/luahost/lua_message_codec.h"
#include "src/luahost/script_manager.h"
#include "src/net/transport/log_net.h"

#include <map>
#include <mutex>
#include <stdexcept>

namespace BaseUtil {

namespace {

std::mutex s_Lock;
// The attributes are shared with the messages made from them, so they outlive a Reset or a new
// registration of the id.
std::map<int32_t, std::shared_ptr<LuaEventAttr>> s_Clsid2EventAttr; // guarded by s_Lock

// Gives null while there is no script manager, so callers have to check the result.
tessel::LuaState* FindLuaState()
{
    auto* scripts = ScriptManager::Instance();
    return scripts ? scripts->GetLuaState() : nullptr;
}

} // namespace

LuaEvent::LuaEvent(std::shared_ptr<LuaEventAttr> attr) : m_Attr(std::move(attr))
{
    // Looks at the member, because the parameter has been moved from. Encode and Decode use the
    // attributes without checking them again.
    if (!m_Attr)
        throw std::invalid_argument("a message needs its LuaEventAttr");
}

// Puts the table's fields into m_Body, from where WriteBody sends them. Without a Lua state, or
// when the codec refuses the table, it logs the reason and returns false; the message should not
// be sent then.
bool LuaEvent::Encode(const tessel::Script& table)
{
    const std::string& name = m_Attr->Name();
    LogNet::Trace("{0}.Encode", name);
    auto* lua = FindLuaState();
    if (!lua)
        LogNet::Error("{0}.Encode, Encode fail, lua state is null", name);
    else if (LuaMessageCodec::LuaToStream(*lua, table, name, m_Attr->Encrypt(), m_Attr->Clsid(), m_Body))
        return true;
    else
        LogNet::Error("{0}.Encode, LuaToStream fail, {1}", name, name);
    return false;
}

// Fills the given table from the bytes that ReadBody kept. The codec gets the same name,
// encryption setting and class id as in Encode, so both ends must have registered the message
// alike.
bool LuaEvent::Decode(const tessel::Script& table) const
{
    const std::string& name = m_Attr->Name();
    LogNet::Trace("{0}.Decode", name);
    auto* lua = FindLuaState();
    if (!lua)
        LogNet::Error("{0}.Decode, Decode fail, lua state is null", name);
    else if (LuaMessageCodec::LuaFromStream(*lua, table, m_Body, name, m_Attr->Encrypt(), m_Attr->Clsid(),
                                            [](const std::string& reason) { LogNet::Error(reason); }))
        return true;
    else
        LogNet::Error("{0}.Decode, LuaFromStream fail name = {1}", name, name);
    return false;
}

void LuaEvent::ReadBody(NetInStream& ins)
{
    // The address has to be taken before Skip moves the offset. Everything that is left counts as
    // the body, so nothing may follow it in the frame.
    const auto* from = reinterpret_cast<const char*>(ins.Buffer().bytes()) + ins.Offset();
    m_Body.assign(from, ins.Skip(ins.BytesLeft()));
}

void LuaEvent::WriteBody(NetOutStream& outs) const
{
    // Encryption is the codec's part in Encode, so the bytes go out just as they are.
    outs.Write(reinterpret_cast<const uint8_t*>(m_Body.data()), static_cast<int32_t>(m_Body.size()), false);
}

void NetMessageFactoryLua::RegisterMessage(int32_t clsid, LuaEventType type, bool encrypt, bool reliable,
                                           const std::string& name)
{
    std::lock_guard lock(s_Lock);
    // Registering an id again replaces its attributes, where the factory of built-in messages
    // throws. Messages that already exist keep the old ones.
    s_Clsid2EventAttr[clsid] = std::make_shared<LuaEventAttr>(clsid, type, encrypt, reliable, name);
}

std::shared_ptr<NetMessage> NetMessageFactoryLua::CreateMessage(int32_t clsid)
{
    std::shared_ptr<LuaEventAttr> attr;
    {
        // The lock covers only the lookup. The copied pointer keeps the attributes alive while the
        // message is made, even if Reset runs meanwhile.
        std::lock_guard lock(s_Lock);
        if (auto found = s_Clsid2EventAttr.find(clsid); found != s_Clsid2EventAttr.end())
            attr = found->second;
    }
    if (!attr) {
        LogNet::Error("NetMessageFactoryLua.CreateMessage not find attr, clsid {0}", clsid);
        return nullptr;
    }
    // The family has to be a real C++ type, because other code asks for it by cast: EventPacket,
    // for one, reads a serial only if the message is a CCallEvent.
    switch (attr->Type()) {
    case LuaEventType::LMT_PushEvent:
        return std::make_shared<LuaPushEvent>(attr);
    case LuaEventType::LMT_SvrPushEvent:
        return std::make_shared<LuaSvrPushEvent>(attr);
    case LuaEventType::LMT_CliPushEvent:
        return std::make_shared<LuaCliPushEvent>(attr);
    case LuaEventType::LMT_CallRequestEvent:
        return std::make_shared<LuaCallRequestEvent>(attr);
    case LuaEventType::LMT_CallReplyEvent:
        return std::make_shared<LuaCallReplyEvent>(attr);
    case LuaEventType::LMT_MatchPushEvent:
        return std::make_shared<LuaMatchPushEvent>(attr);
    }
    // Reached when the registered type is none of the enumerators, such as a number cast to the
    // enum.
    LogNet::Error("NetMessageFactoryLua.CreateMessage invalid attr type, clsid {0}", clsid);
    return nullptr;
}

void NetMessageFactoryLua::Reset()
{
    LogNet::Trace("NetMessageFactoryLua.Reset");
    std::lock_guard lock(s_Lock);
    s_Clsid2EventAttr.clear();
}

namespace {
// T is the class that scripts create from a LuaEventAttr, F the family given as its base. T has to
// derive from LuaEvent as well, since Encode and Decode are taken from there.
template <class T, class F>
void DescribeLuaMessage(const char* name)
{
    tessel::Describe<T, F>(name)
        .template New<std::shared_ptr<LuaEventAttr>>()
        .Method("Encode", &LuaEvent::Encode)
        .Method("Decode", &LuaEvent::Decode);
}
} // namespace

// The strings are the names that scripts use, so renaming a C++ class leaves scripts working as
// long as its string stays. A new LuaEventType needs a constant and a description here, and a case
// in CreateMessage.
void DescribeLuaMessages()
{
    tessel::Describe<LuaEventType>("BaseUtil.LuaEventType")
        .Constant("LMT_PushEvent", LuaEventType::LMT_PushEvent)
        .Constant("LMT_SvrPushEvent", LuaEventType::LMT_SvrPushEvent)
        .Constant("LMT_CliPushEvent", LuaEventType::LMT_CliPushEvent)
        .Constant("LMT_CallRequestEvent", LuaEventType::LMT_CallRequestEvent)
        .Constant("LMT_CallReplyEvent", LuaEventType::LMT_CallReplyEvent)
        .Constant("LMT_MatchPushEvent", LuaEventType::LMT_MatchPushEvent);
    tessel::Describe<LuaEventAttr>("BaseUtil.LuaEventAttr")
        .New<int32_t, LuaEventType, bool, bool, std::string>()
        .Property("Clsid", &LuaEventAttr::Clsid)
        .Property("Type", &LuaEventAttr::Type)
        .Property("Encrypt", &LuaEventAttr::Encrypt)
        .Property("Reliable", &LuaEventAttr::Reliable)
        .Property("Name", &LuaEventAttr::Name);
    DescribeLuaMessage<LuaPushEvent, CPushEvent>("BaseUtil.LuaPushEvent");
    DescribeLuaMessage<LuaSvrPushEvent, CSvrPushEvent>("BaseUtil.LuaSvrPushEvent");
    DescribeLuaMessage<LuaCliPushEvent, CCliPushEvent>("BaseUtil.LuaCliPushEvent");
    DescribeLuaMessage<LuaCallRequestEvent, CCallRequestEvent>("BaseUtil.LuaCallRequestEvent");
    DescribeLuaMessage<LuaCallReplyEvent, CCallReplyEvent>("BaseUtil.LuaCallReplyEvent");
}

} // namespace BaseUtil
