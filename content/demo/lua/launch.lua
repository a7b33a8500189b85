-- The game begins here: the client runs this script first, in every new script machine.
require "log"
local frames = require "frames"
local screens = require "screens"
require "enter"

print("Hello!")

AppLuaProxy.OnUpdate(frames.update)
AppLuaProxy.OnPause(function(paused) print(paused and "paused" or "resumed") end)
AppLuaProxy.OnFocus(function(focused) print(focused and "in front" or "in the background") end)
AppLuaProxy.OnQuit(function() print("Goodbye after " .. frames.count .. " frames") end)
AppLuaProxy.OnLuaDestroy(function()
    print("new scripts have come: this machine ends")
    screens.dispose()
end)

-- After the login the client calls this itself. When it is switched off nobody else would.
if CommonLuaHelper.New():GetConfig("TMPLoginSwitch", "false") == "false" then StarGameNew() end
