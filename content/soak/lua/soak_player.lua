-- Talks to a game server as the demonstration does, hears its pushes too, and counts what happens.
local server = require "server"
local player = setmetatable({}, { __index = server })
BaseUtil.NetCallerLua.RegisterEvents(9002, BaseUtil.LuaEventType.LMT_SvrPushEvent, false, true, "Echo")

function player:HandlePush(message) self.news = self.news + 1 end
function player:HandleCallDone(id, result, reply) self.answers = self.answers + (reply and 1 or 0) end
function player:HandleConnectClosed(reason)
    server.HandleConnectClosed(self, reason)
    self.ends = self.ends + 1
end

function player:Enter(host, port, protocol)
    self.answers, self.news, self.ends = 0, 0, 0
    BaseUtil.NetCallCenter.GetInstance():AddCallerLua(self, "soak")
    self.host:Init()
    self.host:SetLinkConn(BaseUtil.NetAddrInfo.New3(host, port, protocol))
end
function player:Ask() self.host:Call({ clsid = 9000, text = "Any news?" }, 1, false, 60000) end
function player:Leave()
    BaseUtil.NetCallCenter.GetInstance():DelCaller("soak", "over")
    self.host = nil
end

return player
