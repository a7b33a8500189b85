-- The screen CampView.prefab. Its view calls <name>OnClick for every button that the template lists.
require "string_table"
local chat = require "chat"
local hero = require "hero"
local ranking = require "ranking"
local screens = require "screens"
local server = require "server"

local camp = {}
local view

function camp:GreetOnClick()
    print("the player greets the server")
    screens.set_busy(true)
    server.say("Welcome to the camp!", function(answer)
        screens.set_busy(false)
        print("the server says: " .. (answer or "nothing"))
        view:GetUIComponent("Text", "answer").Text = answer or "The server does not answer."
    end)
end

function camp:RankingOnClick()
    ranking.open()
end

function camp:HeroOnClick()
    hero.open()
end

function camp.open(player)
    if not view then
        view = screens.open("CampView", camp)
        chat.show(view.Transform:Find("UICanvas/Safe"))
    end
    view:GetUIComponent("Text", "answer").Text = ("Good evening, %s."):format(player)
end

return camp
