-- The screen CampView.prefab. Its view calls <name>OnClick for every button that the template lists.
local server = require "server"

local view = UIHelper.GetGameObject("CampView.prefab"):Get("UIView")
local camp = {}

function camp:GreetOnClick()
    print("the player greets the server")
    server.say("Welcome to the camp!", function(answer)
        print("the server says: " .. (answer or "nothing"))
        view:GetUIComponent("Text", "answer").Text = answer or "The server does not answer."
    end)
end

view:SetShow(true, camp)
