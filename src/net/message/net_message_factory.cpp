/*
 * Keeps the makers of the compiled-in messages in one table by class id, and asks the scripts'
 * factory for ids that are not there. RegisterEvents fills the table, CreateMessage looks ids up
 * in it, and Reset empties both factories. The static map has no lock, so it must not change while
 * CreateMessage may run.
 */
#include "src/net/message/net_message_factory.h"

#include "engine/data/text.h"
#include "src/net/message/built_in_messages.h"
#include "src/net/message/lua_messages.h"
#include "src/net/transport/log_net.h"

#include <algorithm>
#include <map>

using tessel::Format;

namespace BaseUtil {

namespace {
struct Entry {
    // Points to what typeid yields, which lives until the program ends.
    const std::type_info* m_Type;
    std::shared_ptr<NetMessage> (*m_Make)();
};
std::map<int32_t, Entry> s_Clsid2Event;
} // namespace

void NetMessageFactory::Register(int32_t clsid, const std::type_info& type, Maker make)
{
    // The class is looked for before the id, so registering it again, even under its own id, only
    // warns and keeps the first entry.
    if (std::ranges::any_of(s_Clsid2Event, [&](auto& entry) { return *entry.second.m_Type == type; })) {
        LogNet::Warning("NetMessageFactory.RegisterMessage type conflict, clsid {0}", clsid);
        return;
    }
    if (!s_Clsid2Event.try_emplace(clsid, Entry{&type, make}).second)
        throw std::invalid_argument(Format("clsid {0} has another class", clsid));
}

std::shared_ptr<NetMessage> NetMessageFactory::CreateMessage(int32_t clsid)
{
    auto found = s_Clsid2Event.find(clsid);
    // The built-in table goes first, so scripts cannot take over an id in it.
    return found == s_Clsid2Event.end() ? NetMessageFactoryLua::CreateMessage(clsid) : found->second.m_Make();
}

void NetMessageFactory::Reset()
{
    s_Clsid2Event.clear();
    NetMessageFactoryLua::Reset();
}

void MessageRegister::RegisterEvents()
{
    NetMessageFactory::RegisterMessage<CEventPushAlive_>(11);
    NetMessageFactory::RegisterMessage<CEventPushAck_>(12);
    NetMessageFactory::RegisterMessage<CEventReplyGetVersionInfo>(2011);
    NetMessageFactory::RegisterMessage<CEventReplyZoneInfo>(2013);
    NetMessageFactory::RegisterMessage<CEventReplyGetVersionInfo2>(2017);
}

} // namespace BaseUtil
