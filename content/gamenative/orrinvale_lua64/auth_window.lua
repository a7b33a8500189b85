-- The login window: with an account and its password, or as a guest.
local panels = require "panels"

local API, Channel = QOVA.QOVAAPI, QOVA.QOVAChannel
local window = { module = "QOVAGN_Orrinvale", name = "AuthWindow", panel = "auth", bundle = "orrinvale" }
local part

local function say(text, is_waiting)
    part("Window/Status", "Text").Text = text
    part("Window/SignIn", "Button").Interactable = not is_waiting
    part("Window/Guest", "Button").Interactable = not is_waiting
end

local function sign_in()
    local account, password = part("Window/Account", "InputField").Text, part("Window/Password", "InputField").Text
    if account == "" or password == "" then return say("Enter your e-mail and password.") end
    say("Signing in...", true)
    API.LoginWithPassword(Channel.OV, account, password, "")
end

local function play_as_guest()
    say("Signing in...", true)
    API.Login(Channel.Guest)
end

function window.show(parts)
    part = parts
    part("Window/SignIn", "Button").OnClick = sign_in
    part("Window/Guest", "Button").OnClick = play_as_guest
    part("Window/Close", "Button").OnClick = function() panels.close(window) end
    part("Window/Terms", "HyperlinkText").onHrefClick:AddListener(function(page)
        Application.OpenUrl(GameNativeConfig.host .. "/" .. page)
    end)
end

function window.on_result(result)
    if not panels.is_open(window) then return end
    if result.RetCode ~= 0 then return say("That did not work (error " .. result.RetCode .. "). Try again.") end
    panels.close(window)
    API.EnterGame()
end

return window
