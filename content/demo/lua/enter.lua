-- The way into the game.

-- The client calls this after the start button and the hot update; launch.lua does when there is no login. A game would
-- now sign in at its own server with LoginLuaHelper.GetToken(), and call LoginLuaHelper.ResetCanStartGame(true) should
-- that fail.
function StarGameNew()
    local zone, player = LoginLuaHelper.GetZoneInfo(), LoginLuaHelper.GetOpenId() -- nil and "" without a login
    if player == "" then player = "stranger" end
    print(("Welcome to %s, %s!"):format(zone and zone.zone_name or "the game", player))
    LoginLuaHelper.CloseAllUI()
    require("camp").open(player)
end
