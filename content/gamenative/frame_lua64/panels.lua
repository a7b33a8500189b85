-- Opens and closes windows, and tells the game of it. A window is a table:
--   module, name   as the game knows it
--   panel, bundle  its template, without "_copy", and where that lies
--   show(part)     fills it; part("Window/Title", "Text") is a component of it
local json = require "json"
local calls = require "calls"

local panels = {}
local open, loading = {}, {} -- by panel

local function tell(event, window)
    QOVAGameNative.CallGame(event, json.encode { module = window.module, extraParams = { panel_name = window.name } })
end

function panels.is_open(window)
    return open[window.panel] ~= nil
end

function panels.close(window)
    if not open[window.panel] then return end
    open[window.panel] = nil
    QOVAGameNative.ClosePanel(window.panel, window.bundle, true)
    tell("OnPanelClosed", window)
end

local function on_created(window, status)
    loading[window.panel], open[window.panel] = nil, window
    local root = status == 0 and QOVAGameNative.GetPanel(window.panel)
    if not root or not QOVAGameNative.AddWidgetToNode("root", root, "0") then
        printerror("The window " .. window.name .. " cannot be shown, status " .. status)
        return panels.close(window) -- the game has locked its screen until it hears of the window
    end
    window.show(function(path, class) return root.Transform:Find(path).Owner:Get(class) end)
    tell("OnPanelCreated", window)
end

function panels.open(window)
    local panel = open[window.panel] and QOVAGameNative.GetPanel(window.panel) -- none: the game has just destroyed it
    if panel then
        QOVAGameNative.AddWidgetToNode("root", panel, "0") -- the game may have another root
        return tell("OnPanelCreated", window)
    end
    if loading[window.panel] then return end
    loading[window.panel] = true
    local id = calls.expect(function(status) on_created(window, status) end)
    QOVAGameNative.CreatePanel(id, window.panel, window.bundle)
end

-- It may mean an earlier window of this name. The next frame tells: then the one that is meant is gone.
function panels.destroyed(panel)
    if not open[panel] then return end
    QOVAGameNative.TimerOnce("destroyed", 0, function()
        if open[panel] and not QOVAGameNative.GetPanel(panel) then panels.close(open[panel]) end
    end)
end

return panels
