-- The game's screens: a stack of views on the depths of the UI root, a lock over them, and the safe area around them.
local Depths = 10 -- as many as GlobalUIRoot.prefab has

local loader = ResourceLoader.New()
local layers = UILayerManagerHelper.New(Depths, loader:SyncLoadAsset("GlobalUIRoot.prefab", LoadType.SceneObject))
local lock = UILockManagerHelper.New(layers)
local sides = UIResolutionHelper.New(layers)

local screens = { layers = layers }
local stack = {}

-- Every AnchorAreaPanel asks these two for its anchors.
ResolutionManager = {}

function ResolutionManager.GeAnchorInfo()
    local safe, width, height = Screen.SafeArea, Screen.Width, Screen.Height
    return Vector4.New(safe.x / width, safe.y / height, (safe.x + safe.width) / width, (safe.y + safe.height) / height)
end

function ResolutionManager.GeFullScreenAnchorInfo()
    return Vector4.New(0, 0, 1, 1)
end

-- The client calls this when the screen has another size or its notch is elsewhere; then it tells all panels.
function ResolutionManager.CalculateBlack()
    local safe = ResolutionManager.GeAnchorInfo()
    sides:GetRTOfLeftBlackImage().AnchorMax = Vector2.New(safe.x, 1)
    sides:GetRTOfRightBlackImage().AnchorMin = Vector2.New(safe.z, 0)
    sides:GetRTOfBottomBlackImage().AnchorMax = Vector2.New(1, safe.y)
    sides:GetRTOfTopBlackImage().AnchorMin = Vector2.New(0, safe.w)
end

-- Opens "<name>.prefab" above all open screens. Its view calls <button>OnClick of `script`. `mask`: a MaskType.
-- Answers the view and its depth.
function screens.open(name, script, mask)
    local view = UIHelper.GetGameObject(name .. ".prefab"):Get("UIView")
    layers:ChangeUIDepth(view, name, mask or MaskType.MT_Default, #stack)
    layers:SetTopDepth(#stack)
    stack[#stack + 1] = view
    view:SetShow(true, script)
    return view, #stack - 1
end

-- Closes the topmost one.
function screens.close()
    local view = table.remove(stack)
    view:SetShow(false)
    UIHelper.DestroyGameObject(view)
    layers:SetTopDepth(math.max(#stack - 1, 0))
end

-- While the game waits for its server, no touch gets through.
function screens.set_busy(busy)
    if busy then lock:Lock() else lock:UnLock() end
    lock:SetHighDepthObjectActive(busy, true)
end

-- For the end of this script machine: the next one builds its own.
function screens.dispose()
    while #stack > 0 do screens.close() end
    sides:Dispose()
    lock:Dispose()
    layers:Dispose()
    loader:Dispose()
end

ResolutionManager.CalculateBlack()
UIHelper.InvokeBangWidthChangeListeners(-1)
return screens
