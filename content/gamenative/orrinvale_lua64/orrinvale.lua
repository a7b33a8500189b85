-- The account activity: takes the game's commands, and hands the result of a sign-in back to the SDK.
local json = require "json"
local panels = require "panels"
local auth = require "auth_window"
local account = require "account_window"

local API, Method = QOVA.QOVAAPI, QOVA.QOVAMethodID
local MODULE = "QOVAGN_Orrinvale"
local windows = { auth = auth, account_setting = account }
local module = {}

function module.Open(command)
    panels.open(assert(windows[command.panel], "there is no such window"))
end

function module.AutoLogin()
    API.AutoLoginForOV()
end

local function on_auth_result(result)
    if result.MethodId == Method.QOVA_AUTH_LOGIN then
        auth.on_result(result)
    elseif result.MethodId == Method.QOVA_AUTH_AUTOLOGIN_FOR_OV then
        if result.RetCode ~= 0 then -- a copy: it changes the method, and others have yet to hear of this one
            return API.EnterGameFailed(QOVA.QOVAAuthResult.New(tostring(result)))
        end
        panels.close(auth) -- it may have opened meanwhile
        API.EnterGame()
    end
end

-- The game may start this machine again: the SDK is to answer once.
if not GameNativeSDK.modules[MODULE] then API.AddAuthResultObserver(on_auth_result) end
GameNativeSDK.modules[MODULE] = module
QOVAGameNative.CallGame("OnPanelReady", json.encode { module = MODULE, extraParams = { asset_version = "1.0.0" } })
