-- Shows and hides what tests/soak plays with, as a game would.
local screens = require "screens"

local soak = {}
local shown, scene_loader = {}, nil

-- "<name>.prefab" at the root of the scene, or below `parent`.
function soak.show(name, parent)
    local object = assert(UIHelper.GetGameObject(name .. ".prefab"))
    object.Transform:SetParent(parent, false)
    shown[#shown + 1] = object
    return object
end

function soak.hide_all()
    while #shown > 0 do UIHelper.DestroyGameObject(table.remove(shown)) end
end

function soak.load_scene(name)
    local last = scene_loader
    scene_loader = ResourceLoader.New()
    scene_loader:SyncLoadAsset(name .. ".tessel", LoadType.EngineObject)
    if last then last:Dispose() end
end

-- camp.lua opens its screen only once.
function soak.open_camp()
    require("chat").show(screens.open("CampView", require "camp").Transform:Find("UICanvas/Safe"))
end

local dispose = screens.dispose
function screens.dispose()
    soak.hide_all()
    dispose()
end

return soak
