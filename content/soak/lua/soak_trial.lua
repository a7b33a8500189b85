-- Effects, looks, clips, scenes and quality levels in random order, on the main camera and one actor, as careless scripts
-- use them: switched, hidden, cloned and destroyed while they work.
local soak = require "soak"

local trial = { effects = { "Blurs", "ScreenEffects", "SceneParts", "Focus", "RichEye", "Actor" } }
local seed, roots

local function any(count) -- 1 to count
    seed = seed * 48271 % 2147483647
    return seed % count + 1
end
local function pick(list) return list[any(#list)] end

local function is_there(object) return pcall(object.Id, object) end

-- A component of something that was shown, if there is any.
local function some_part()
    for at = #trial.shown, 1, -1 do
        if not is_there(trial.shown[at]) then table.remove(trial.shown, at) end
    end
    return #trial.shown > 0 and pick(pick(trial.shown):AllInChildren("Component", true))
end
local function show(name) trial.shown[#trial.shown + 1] = soak.show(name) end

-- What effects put on an actor's own objects.
local guests = { "AutoLensFlareIntensity", "FadeComponent", "GhostComponent", "MaterialAnimation", "OutlineComponent" }
local function invite()
    local kind = pick(guests)
    local guest = pick { trial.actor, trial.body }:Add(kind)
    if kind == "FadeComponent" then guest.viewType = any(3) - 1 end
    if kind == "MaterialAnimation" then
        guest.clip = trial.player.allClips[any(2) - 1]
        guest:Play()
    end
    trial.guests[#trial.guests + 1] = guest
end
local function some_guest()
    local guest = #trial.guests > 0 and pick(trial.guests)
    return guest and is_there(guest) and guest
end

local steps = {
    -- effects
    function() show(pick(trial.effects)) end,
    function() show(pick { "Blurs", "ScreenEffects", "Focus" }) end,
    function() local part = some_part() if part then part.Enabled = not part.Enabled end end,
    function() local part = some_part() if part then part.Owner.Active = not part.Owner.Active end end,
    function() local part = some_part() if part then trial.shown[#trial.shown + 1] = part.Owner:Clone() end end,
    function() local part = some_part() if part then part.Owner:Destroy() end end,
    function()
        local part = some_part()
        if part and part ~= part.Transform then part:Destroy() end
    end,
    -- the actor
    function() trial.fade.viewType = any(3) - 1 end,
    function() trial.fade.viewType = any(3) - 1 end,
    function() trial.fade.IsGhost = any(2) == 1 end,
    function() trial.fade.isDotSelected = any(2) == 1 end,
    function() trial.fade.isEnableOutLine = any(2) == 1 end,
    function() trial.fade.Alpha = any(4) / 4 end,
    function() trial.fade:RimFlash(any(4) / 8) end,
    function() trial.fade:RefreshData() end,
    function() trial.player:Play(pick { "soak_glow", "soak_hit" }, any(3) - 1) end,
    function() trial.player:Play(pick { "soak_glow", "soak_hit" }, any(3) - 1) end,
    function() trial.player:StopLayer(any(3) - 1) end,
    function() trial.player.Enabled = not trial.player.Enabled end,
    function() trial.actor.Active = not trial.actor.Active end,
    invite,
    function() local guest = some_guest() if guest then guest.Enabled = not guest.Enabled end end,
    function() local guest = some_guest() if guest then guest:Destroy() end end,
    function() pick { trial.actor:Get("VolumeComponent"), trial.actor:Get("PlaneShadowComponent") }:SetDirty() end,
    function() trial.shown[#trial.shown + 1] = trial.actor:Clone() end,
    function() trial.shown[#trial.shown + 1] = trial.body:Clone() end,
    -- the camera
    function() UIHelper.AddCameraBlur(trial.camera, pick { "soak_moon", "soak_sun" }, 0, 2, 1, 5) end,
    function() UIHelper.RemoveCameraBlur(trial.camera) end,
    function() trial.shown[#trial.shown + 1] = trial.camera.Owner:Clone() end,
    function() K4VUIBlur.ReleaseRenderTexture(K4VUIBlur.CaptureScreenshot(Camera.All(), 32, 32, 1)) end,
    function() CommonLuaHelper.New():InitCameraShake() end,
    -- everything
    function() LODManager.Instance:SetLODLevel(any(3) - 1) end,
    function() Scenes.Load(pick { "SoakStage", "ShadowYard", "meadow", "SoakNothing" }, true) end,
}

function trial.begin(first_seed)
    seed, trial.shown, trial.guests = first_seed, {}, {}
    trial.camera, trial.actor = Camera.Main(), soak.show("Actor")
    trial.fade, trial.player = trial.actor:Get("FadeComponent"), trial.actor:Get("MaterialAnimation")
    trial.actor.Name, trial.body = "TrialActor", trial.actor.Transform:Find("Body").Owner
    trial.actor:Add("VolumeComponent")
    trial.actor:Add("PlaneShadowComponent")
    trial.actor:Get("GhostComponent").Enabled = false
    trial.actor:Get("OutlineComponent").Enabled = false
    trial.player:StopAll()
    roots = {}
    for _, root in ipairs(Scenes.Roots()) do roots[root:Id()] = true end
end

function trial.step() pick(steps)() end

function trial.finish()
    for _, root in ipairs(Scenes.Roots()) do
        -- The actor, when it is shown again, takes a new box for its shadow.
        if not roots[root:Id()] and root.Name ~= "TrialActor_volume" then root:Destroy() end
    end
    for _, guest in ipairs(trial.guests) do
        if is_there(guest) then guest:Destroy() end
    end
    CommonLuaHelper.New():CameraShakeDispose()
    UIHelper.RemoveCameraBlur(trial.camera)
    trial.player.Enabled, trial.actor.Active = true, true
    local fade = trial.fade
    fade.viewType, fade.IsGhost, fade.isDotSelected, fade.isEnableOutLine, fade.Alpha = 0, false, false, false, 1
    trial.player:StopAll()
end

return trial
