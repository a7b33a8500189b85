// A caller that a script drives: what happens goes to functions of the script's table, and messages are tables.
//
// A function of the table takes the place of the caller's own. Where the script wants that too, for the state or the
// callbacks, it calls the Base_ operation of the same name: its "Init" calls Base_Init, its "HandleConnectDone"
// Base_HandleConnectDone.
#pragma once
#include "src/net/message/lua_messages.h"
#include "src/net/message/net_caller.h"

#include <map>

namespace BaseUtil {

class NetCallerLua : public NetCaller {
public:
    explicit NetCallerLua(std::string key) : NetCaller(std::move(key), typeid(NetCallerLua)) {}

    const tessel::Script& Lua() const { return m_Lua; }
    void SetLua(tessel::Script table) { m_Lua = std::move(table); }
    void Bind(tessel::Script table); // none: forgets the table, keeps its functions
    /// @calls BaseUtil.NetCallerLua.CreateMessage(clsid) -> table: of the table that BindStaticFunc got; a received
    /// message goes in.
    static void BindStaticFunc(const tessel::Script& table);
    static void RegisterEvents(int32_t clsid, LuaEventType type, bool encrypt, bool reliable, const std::string& name);

    void PushTable(const tessel::Script& msg);
    // Ends with "HandleCallDone"(table, id, result, reply), also when nothing can be sent.
    void CallTable(const tessel::Script& msg, int32_t id, bool sync, uint32_t timeout);

    /// @calls BaseUtil.NetCallerLua:HandleCallDone(id, result, message?): the end of each Call.
    /// @calls BaseUtil.NetCallerLua:HandlePush(message): the server sent a message by itself.
    /// @calls BaseUtil.NetCallerLua:Init(), :Reset(reason), :HandleConnectDone(), :HandleConnectFailed(reason),
    /// :HandleConnectClosed(reason), :HandleReceiveDone(message), :HandleCallBegin(message), :HandleCallEnd(message),
    /// :HandleCallTimelong(message), :HandleCallTimeout(): each calls the caller's Base_… of that name first.
    /// @calls BaseUtil.NetCallerLua:Dispose(): the caller has ended.
    void Init() override { Forward("Init"); }
    void Reset(const std::string& reason) override { Forward("Reset", reason); }
    void Dispose() override;

    void Base_Init();
    void Base_Reset(const std::string& reason) { NetCaller::Reset(reason); }
    void Base_HandleConnectDone() { NetCaller::HandleConnectDone(); }
    void Base_HandleConnectFailed(const std::string& reason) { NetCaller::HandleConnectFailed(reason); }
    void Base_HandleConnectClosed(const std::string& reason) { NetCaller::HandleConnectClosed(reason); }
    void Base_HandleReceiveDone(MessageRef msg) { NetCaller::HandleReceiveDone(Given(msg)); }
    void Base_HandleCallBegin(MessageRef msg) { NetCaller::HandleCallBegin(Given(msg)); }
    void Base_HandleCallEnd(MessageRef msg) { NetCaller::HandleCallEnd(Given(msg)); }
    void Base_HandleCallTimelong(MessageRef msg) { NetCaller::HandleCallTimelong(Given(msg)); }
    void Base_HandleCallTimeout() { NetCaller::HandleCallTimeout(); }

protected:
    void HandleCallDone(const std::shared_ptr<NetCallInfo>& callInfo) override;
    void HandleConnectDone() override { Forward("HandleConnectDone"); }
    void HandleConnectFailed(const std::string& reason) override;
    void HandleConnectClosed(const std::string& reason) override;
    void HandleReceiveDone(MessageRef msg) override { Forward("HandleReceiveDone", msg); }
    void HandleCallBegin(MessageRef msg) override { Forward("HandleCallBegin", msg); }
    void HandleCallEnd(MessageRef msg) override { Forward("HandleCallEnd", msg); }
    void HandleCallTimelong(MessageRef msg) override { Forward("HandleCallTimelong", msg); }
    void HandleCallTimeout() override { Forward("HandleCallTimeout"); }

private:
    static MessageRef Given(MessageRef msg); // throws for none
    // Its machine has ended. The next scripts take this caller over as it is, so it keeps its state by itself.
    bool IsLeft() const { return !m_Func.empty() && !m_Func.begin()->second->Alive(); }
    tessel::Script Find(std::string_view name) const; // does nothing once its machine has ended
    template <class... A>
    void Forward(const char* name, const A&... arguments); // with the table first; an error of the script ends here
    void HandlePush(const std::shared_ptr<CPushEvent>& msg);
    static tessel::Script CreateMessage(int32_t clsid);

    tessel::Script m_Lua;
    std::map<std::string_view, tessel::Script> m_Func; // of the table, as it was bound
    inline static tessel::Script s_CreateMessage;
};

void DescribeNetCallerLua();

} // namespace BaseUtil
