-- Fills every kind of list of Lists.prefab.
local soak = require "soak"

local lists = {}
local contents, began

local function row_of(list, index)
    local item = list:NewListViewItem("Row")
    item.UserObjectData = { index = index }
    return item
end

ResolutionManager.RealWidth = function() return 280 end -- the size of a page
ResolutionManager.RealHeight = function() return 400 end

function lists.open()
    local root = soak.show("Lists")
    local function part(path, class) return root.Transform:Find(path).Owner:Get(class) end
    local function hear() end

    for _, name in ipairs { "Plain", "Pages", "Snapping" } do
        local list = part(name, "UIDynamicScrollView")
        list.mOnEndDragAction, list.mOnSnapItemFinished = hear, hear
        list:InitListView(1000, row_of)
    end
    local grid = part("Grid", "K4VScrollView")
    grid.mOnShowItem, grid.mOnHideItem = hear, hear
    grid:Init(100, 1, 0, 0)
    part("Tower", "TowerScrollView"):Init(5000, 100, hear)
    part("Map", "ScalableScrollRect").OnContentPosChanged = hear
    part("Catcher", "PassEventComponent"):SetClickCallback(hear)

    contents, began = {}, {}
    for _, name in ipairs { "Plain", "Pages", "Snapping", "Grid", "Tower", "Map" } do
        contents[name] = root.Transform:Find(name .. "/Content")
        began[name] = contents[name].AnchoredPosition.y
    end
end

function lists.assert_all_moved()
    for name, content in pairs(contents) do
        assert(content.AnchoredPosition.y ~= began[name] and content:ChildCount() > 0, name)
    end
end

return lists
