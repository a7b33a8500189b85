-- The dialog HeroView.prefab, over a blur: a 3D view of an actor with a shadow and a material clip.
local screens = require "screens"

local hero = {}
local view, stage

function hero:BlessOnClick()
    assert(stage.Owner:GetInChildren("MaterialAnimation"):Play())
    view:GetUIComponent("Text", "Mood").Text = "He begins to glow."
    print("the hero is blessed")
end

function hero:LeaveOnClick()
    print("the hero leaves the stage")
    stage:Release()
    screens.close()
end

function hero.open()
    local depth
    view, depth = screens.open("HeroView", hero, MaskType.MT_BlurMask)
    screens.layers:RefreshBlurMask(depth)
    stage = UIHelper.CreateUI3DModule("HeroView")
    stage:Init("CampHero.prefab")
    stage:Show("CampHeroCamera.prefab", 30, view:GetUIComponent("EmptyImage", "Stage"), depth)
    -- Else the cameras of all screens would draw a shadow map for his sun.
    stage.Owner:GetInChildren("Light").CullingMask = stage.Owner:GetInChildren("Camera").CullingMask
end

return hero
