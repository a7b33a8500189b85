-- The account window: who is signed in, and the way out.
local panels = require "panels"

local API = QOVA.QOVAAPI
local window = {
    module = "QOVAGN_Orrinvale", name = "AccountSettingWindow", panel = "account_setting", bundle = "orrinvale" }

function window.show(part)
    local login = API.GetAuthResult()
    for _, field in ipairs { "UserName", "Email", "Channel", "OpenId" } do
        local value = login and login[field] or ""
        part("Window/" .. field .. "/Value", "Text").Text = value ~= "" and value or "-"
    end
    part("Window/Close", "Button").OnClick = function() panels.close(window) end
    local sign_out = part("Window/SignOut", "Button")
    sign_out.Interactable = login ~= nil
    sign_out.OnClick = function()
        panels.close(window)
        API.Logout()
    end
end

return window
