-- Calls to the game server. The publisher's program stands in for one: it sends an EchoRequest back as an EchoReply, and
-- answers no other number.
local EchoRequest, EchoReply = 9000, 9001
local Caller, Kind = BaseUtil.NetCallerLua, BaseUtil.LuaEventType

DefineMessage("Echo", { { 1, "text", "text" } })
Caller.RegisterEvents(EchoRequest, Kind.LMT_CallRequestEvent, false, true, "Echo")
Caller.RegisterEvents(EchoReply, Kind.LMT_CallReplyEvent, false, true, "Echo")
Caller.BindStaticFunc({ CreateMessage = function(id) return { clsid = id } end })

local server = { waiting = {}, calls = 0 }
server.__index = server

function server.New(class, host)
    class.host = host
    host:Bind(class)
end

function server:Init() self.host:Base_Init() end
function server:Reset(reason) self.host:Base_Reset(reason) end
-- GainAuth comes at once, also where a login follows: what was asked before the connection was up waits for it.
function server:HandleConnectDone() self.host:Base_HandleConnectDone() self.host:GainAuth() end
function server:HandleConnectFailed(reason)
    print("the server cannot be reached: " .. reason)
    self.host:Base_HandleConnectFailed(reason)
    self.host:ResetCall(CallResultType.ConnectFailed)
end
-- Without this, nothing that is said over the next connection gets an answer: there the numbers of messages begin anew.
function server:HandleConnectClosed(reason)
    self.host:Base_HandleConnectClosed(reason)
    self.host:LostAuth()
    self.host:ResetCall(CallResultType.ConnectClosed)
end
function server:HandleReceiveDone(message) self.host:Base_HandleReceiveDone(message) end
function server:Dispose() end

function server:HandleCallDone(id, result, reply)
    local done = self.waiting[id]
    self.waiting[id] = nil
    done(reply and reply.text)
end

-- `done` gets the server's words, or nil when none came in time.
function server.say(text, done)
    server.calls = server.calls + 1
    server.waiting[server.calls] = done
    server.host:Call({ clsid = EchoRequest, text = text }, server.calls, false, 5000)
end

BaseUtil.NetCallCenter.GetInstance():AddCallerLua(server, "game")
server.host:Init()
local address = EngineGameHelper.GetBulletinConfig()[1] -- here the version server plays the game server too
server.host:SetLinkConn(BaseUtil.NetAddrInfo.New2(address.ip, address.port))

return server
