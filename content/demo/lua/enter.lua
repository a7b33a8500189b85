-- The login hands the player over to the game.

-- The client calls this after the start button and the hot update. A game would now sign in at its own server with
-- LoginLuaHelper.GetToken(), and call LoginLuaHelper.ResetCanStartGame(true) should that fail.
function StarGameNew()
    local player = LoginLuaHelper.GetOpenId()
    print(("Welcome to %s, %s!"):format(LoginLuaHelper.GetZoneInfo().zone_name, player))
    LoginLuaHelper.CloseAllUI()
    require("camp").open(player)
end
