-- The frame: the six globals that the runtime calls. It starts the activity and hands commands to its module.
local json = require "json"
local calls = require "calls"
local panels = require "panels"

GameNativeConfig = { host = "", isTest = false }
GameNativeSDK = { engine = "", user = {}, modules = {} }

function GameNativeConfig.UpdateHost(host, isTest)
    GameNativeConfig.host, GameNativeConfig.isTest = host, isTest
end

function GameNativeSDK.SetEngineName(name)
    GameNativeSDK.engine = name
end

function GameNativeSDK.SetUserData(text)
    GameNativeSDK.user = json.decode(text)
end

function GameNativeSDK.Start(activity)
    -- In the next frame: by then the game has told the player's language.
    QOVAGameNative.TimerOnce("start", 0, function()
        QOVAGameNative.LoadDefaultActivityLuaBundle()
        local event = next(GameNativeSDK.modules) and "OnGameNativeSDKReady" or "OnGameNativeSDKDisabled"
        QOVAGameNative.CallGame(event, json.encode { activity = activity })
    end)
end

GameNativeSDK.OnSDKEvent = calls.answer

function QOVAGameNativeDispatch(text)
    local command = json.decode(text)
    if command.type == "DestroyByGame" then
        return panels.destroyed(command.content)
    end
    local module = GameNativeSDK.modules[command.content]
    if module and module[command.type] then
        module[command.type](command)
    end
end
