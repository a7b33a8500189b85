/*
 * Connects a caller to a script: events become calls of functions in the script's table, and
 * tables become messages and back. Bind collects the functions, and Forward invokes them by name
 * with the table as first argument, keeping script errors from the network code. On the way out,
 * PushTable and CallTable create a host message by its clsid and encode the table into it. On the
 * way in, HandlePush and HandleCallDone get an empty table from the script's CreateMessage and
 * decode into it. So RegisterEvents and BindStaticFunc have to come before any traffic.
 */
#include "src/net/message/net_caller_lua.h"

#include "src/net/transport/log_net.h"

using tessel::Script;

namespace BaseUtil {

namespace {

int32_t ClsidOf(const Script& msg)
{
    if (!msg)
        throw std::invalid_argument("a message is a table");
    return msg->Get("clsid").To<int32_t>();
}

} // namespace

// A script can hand nil to the Base_ operations that take a message. It gets an error here, before
// the base class sees the message.
NetCaller::MessageRef NetCallerLua::Given(MessageRef msg)
{
    if (!msg)
        throw std::invalid_argument("the message is missing: pass on the one that the handler got");
    return msg;
}

Script NetCallerLua::Find(std::string_view name) const
{
    const auto found = m_Func.find(name);
    return found != m_Func.end() ? found->second : nullptr;
}

// A function that is not bound is logged and the event goes no further: the base class's own
// handling does not step in for it.
template <class... A>
void NetCallerLua::Forward(const char* name, const A&... arguments)
{
    const Script func = Find(name), table = m_Lua; // the script may bind anew
    if (!func)
        return LogNet::Error("{0}.{1} not find func", *this, name);
    try {
        func->Invoke<void>(table, arguments...);
    } catch (...) { // what the caller is doing must go on
        LogNet::CurrentException(ToString(), name);
    }
}

// Without a table the functions stay bound. IsLeft needs them: it tells from the first of them
// whether their script machine has ended.
void NetCallerLua::Bind(Script table)
{
    m_Lua = table;
    if (!table)
        return;
    // Emptied first, so a function that the new table lacks is not left over from the old one.
    m_Func.clear();
    // The keys of m_Func are string views. They stay valid because these names are literals; a
    // name built at run time would have to be stored elsewhere.
    for (const char* name : {"Dispose", "Reset", "Init", "HandlePush", "HandleCallDone", "HandleConnectDone",
                             "HandleConnectFailed", "HandleConnectClosed", "HandleReceiveDone", "HandleCallBegin",
                             "HandleCallEnd", "HandleCallTimelong", "HandleCallTimeout"})
        if (auto func = table->Get(name).To<Script>(); func && func->Kind() == tessel::ScriptKind::Function)
            m_Func[name] = func;
}

void NetCallerLua::BindStaticFunc(const Script& table)
{
    if (!table)
        return LogNet::Error("NetCallerLua.BindStaticFunc not find table");
    // Shared by all callers of this class; binding again replaces it for each of them.
    s_CreateMessage = table->Get("CreateMessage").To<Script>();
}

void NetCallerLua::RegisterEvents(int32_t clsid, LuaEventType type, bool encrypt, bool reliable,
                                  const std::string& name)
{
    NetMessageFactoryLua::RegisterMessage(clsid, type, encrypt, reliable, name);
}

// Returns null if the function is not bound, its machine has ended, it throws or it gives nothing.
// HandleCallDone turns that into CreateMessageFailed, so the call ends all the same.
Script NetCallerLua::CreateMessage(int32_t clsid)
{
    if (!s_CreateMessage || !s_CreateMessage->Alive()) {
        LogNet::Error("NetCallerLua.CreateMessage not find func");
        return nullptr;
    }
    try {
        return s_CreateMessage->Invoke<Script>(clsid);
    } catch (...) { // whoever waits for a reply hears that there is no message
        LogNet::CurrentException("NetCallerLua", "CreateMessage");
        return nullptr;
    }
}

// The order matters: the base class goes first, while the functions are still bound, so the script
// hears how its open calls end and that the connection closed. Then comes its own "Dispose", and
// after that the functions are let go. A second call does nothing.
void NetCallerLua::Dispose()
{
    if (IsDisposed())
        return;
    NetCaller::Dispose();
    Forward("Dispose");
    m_Func.clear(); // script and caller hold each other
    m_Lua = nullptr;
}

void NetCallerLua::HandleConnectFailed(const std::string& reason)
{
    // Once the script's machine has ended its function cannot run, so the base class keeps the
    // state in order by itself.
    IsLeft() ? NetCaller::HandleConnectFailed(reason) : Forward("HandleConnectFailed", reason);
}

void NetCallerLua::HandleConnectClosed(const std::string& reason)
{
    if (!IsLeft())
        return Forward("HandleConnectClosed", reason);
    NetCaller::HandleConnectClosed(reason);
    LostAuth(); // or the next GainAuth would do nothing
}

void NetCallerLua::Base_Init()
{
    NetCaller::Init();
    // Push handlers are found by exact class, so each of the three Lua push types is registered. A
    // script whose Init does not call Base_Init gets no pushes through "HandlePush".
    for (const auto* type : {&typeid(LuaPushEvent), &typeid(LuaSvrPushEvent), &typeid(LuaMatchPushEvent)})
        RegisterPushHandler(*type, {this, &NetCallerLua::HandlePush});
}

void NetCallerLua::PushTable(const Script& msg)
{
    const int32_t clsid = ClsidOf(msg);
    const auto host = std::dynamic_pointer_cast<CPushEvent>(NetMessageFactoryLua::CreateMessage(clsid));
    // Null for an unknown clsid and also for one that is registered as something other than a
    // push.
    if (!host)
        return LogNet::Error("{0}.Push host create msg failed, clsid {1}", *this, clsid);
    // A server push is a CPushEvent too and passes the cast above, so it is refused here.
    if (dynamic_cast<CSvrPushEvent*>(host.get()))
        return LogNet::Error("{0}.Push invalid type, msg {1}", *this, *host);
    if (!dynamic_cast<LuaEvent&>(*host).Encode(msg))
        return LogNet::Error("{0}.Push encode failed, msg {1}", *this, *host);
    Push(host);
}

// Needs no task: the script chooses the id and gets it back in "HandleCallDone". If the message
// cannot be created or encoded, that comes before this returns, without "HandleCallBegin". A
// deleted caller or a nil table throws instead.
void NetCallerLua::CallTable(const Script& msg, int32_t id, bool sync, uint32_t timeout)
{
    ThrowIfDeleted();
    const int32_t clsid = ClsidOf(msg);
    const auto host = std::dynamic_pointer_cast<LuaCallRequestEvent>(NetMessageFactoryLua::CreateMessage(clsid));
    if (!host) {
        LogNet::Error("{0}.Call host create msg failed, clsid {1}", *this, clsid);
        return Forward("HandleCallDone", id, CallResultType::CreateMessageFailed);
    }
    host->flag = msg->Get("flag").To<int32_t>();
    if (!host->LuaEvent::Encode(msg)) {
        LogNet::Error("{0}.Call encode failed, msg {1}", *this, *host);
        return Forward("HandleCallDone", id, CallResultType::EncodeMessageFailed);
    }
    SendCallRequest(host, id, sync, timeout);
}

void NetCallerLua::HandlePush(const std::shared_ptr<CPushEvent>& msg)
{
    if (!Find("HandlePush"))
        return LogNet::Error("{0}.HandlePush not find func, msg {1}", *this, *msg);
    const Script table = CreateMessage(msg->CLSID());
    if (!table)
        return LogNet::Error("{0}.HandlePush lua create msg failed, msg {1}", *this, *msg);
    if (!dynamic_cast<const LuaEvent&>(*msg).Decode(table))
        return LogNet::Error("{0}.HandlePush decode failed, msg {1}", *this, *msg);
    Forward("HandlePush", table);
}

// Takes the place of waking a task. Nothing is marked as recovering, so HandleEvent can hand out
// the next message in the same frame.
void NetCallerLua::HandleCallDone(const std::shared_ptr<NetCallInfo>& callInfo)
{
    if (!Find("HandleCallDone"))
        return LogNet::Error("{0}.HandleCallDone not find func, call {1}", *this, *callInfo);
    const auto& reply = callInfo->RepMsg;
    // Calls that time out or are reset have no reply; the script then gets the id and the result
    // alone.
    if (!reply)
        return Forward("HandleCallDone", callInfo->Id, callInfo->CallRes);
    const auto* event = dynamic_cast<const LuaEvent*>(reply.get());
    const Script table = CreateMessage(reply->CLSID());
    if (table && event && event->Decode(table))
        return Forward("HandleCallDone", callInfo->Id, callInfo->CallRes, table);
    // The cases are tried in this order, so without a table the result is CreateMessageFailed
    // whatever the reply's type.
    const auto [result, why] = !table   ? std::pair(CallResultType::CreateMessageFailed, "lua create msg failed")
                               : !event ? std::pair(CallResultType::InvalidMessage, "invalid type")
                                        : std::pair(CallResultType::DecodeMessageFailed, "decode failed");
    LogNet::Error("{0}.HandleCallDone {1}, call {2}", *this, why, *callInfo);
    // Replaces the result the call came with: a reply that arrived but cannot be read does not
    // count as a success.
    callInfo->CallRes = result;
    Forward("HandleCallDone", callInfo->Id, callInfo->CallRes);
}

void DescribeNetCallerLua()
{
    using T = NetCallerLua;
    tessel::Describe<T, NetCaller>("BaseUtil.NetCallerLua")
        .Property("Lua", &T::Lua, &T::SetLua)
        .Method("Bind", &T::Bind)
        .Static("BindStaticFunc", &T::BindStaticFunc)
        // Each message of the game, sent or received. The name is that of DefineMessage; a reliable one is sent again
        // until the server has it.
        .Static("RegisterEvents", &T::RegisterEvents)
        .Method("Push", &T::PushTable) // one way; a table with the message's fields and its clsid
        // The id is yours. While a sync call runs the player waits: a slow one is told, and it outlives its timeout
        // (milliseconds) until ResetCall.
        .Method("Call", &T::CallTable)
        .Method("Base_Init", &T::Base_Init)
        .Method("Base_Reset", &T::Base_Reset)
        .Method("Base_HandleConnectDone", &T::Base_HandleConnectDone)
        .Method("Base_HandleConnectFailed", &T::Base_HandleConnectFailed)
        .Method("Base_HandleConnectClosed", &T::Base_HandleConnectClosed)
        .Method("Base_HandleReceiveDone", &T::Base_HandleReceiveDone)
        .Method("Base_HandleCallBegin", &T::Base_HandleCallBegin)
        .Method("Base_HandleCallEnd", &T::Base_HandleCallEnd)
        .Method("Base_HandleCallTimelong", &T::Base_HandleCallTimelong)
        .Method("Base_HandleCallTimeout", &T::Base_HandleCallTimeout);
}

} // namespace BaseUtil
