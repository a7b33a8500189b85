-- Sets the components of the picture and the effects to work. Each function finds its scene loaded.
local soak = require "soak"

local effects = {}

function effects.meadow()
    CellRenderManager.DrawRangeImmediate({ Vector3.New(0, 0, 0), Vector3.New(1, 0, 2) })
    local tile = soak.show("Tile")
    tile:Get("Cell"):SetState(1)
    soak.show("LODDebugPanel").Transform:Find("Settings").Owner.Active = true
end

function effects.yard() end

function effects.post_processing()
    soak.show("RichEye")
end

function effects.actor()
    local actor = soak.show("Actor")
    actor:Get("FadeComponent").viewType = ActorViewType.Ghost
    actor:Get("FadeComponent"):RimFlash(9)
    actor:Get("GhostComponent"):CreateGhoust()
end

function effects.blurs()
    local blurs = soak.show("Blurs")
    local function part(class) return blurs:GetInChildren(class) end
    part("K4VUIBlurHelper").OwnerCamera = Camera.Main()
    part("K4VUIBlurHelper"):RefreshBlurTexture()
    part("BlurComponent").blurCamera = Camera.Main()
    part("BlurColorLightLoader"):Load("soak_moon")
    part("MultiplyImageLoader"):Load("soak_moon", "soak_sun")
    part("BlurMultiplyImageLoader"):Load("soak_moon")
    part("OutlineBlurLoader"):Load("soak_moon", "soak_sun")
    part("UIExtMissionBlurLoader"):LoadImage("soak_moon")
    part("UIExtMissionBlurLoader"):AsyncLoadImage("soak_sun")
    part("BlurAlphaController").Alpha, part("MaskAlphaController").Alpha = 0.5, 0.5
end

function effects.screen_effects()
    soak.show("ScreenEffects")
    local focus = soak.show("Focus"):Get("FocusCameraEffect")
    focus:Initialize(Camera.Main())
    focus:SetTargetBrightness(0.3, 0.5)
end

function effects.scene_parts()
    CommonLuaHelper.New():InitCameraShake()
    local parts = soak.show("SceneParts")
    parts:GetInChildren("ShowLuaSkillResult"):AddEffectResultData(1, 1, "damage", 12)
end

return effects
