-- The screen RankingView.prefab: a hundred thousand players in a list that has objects for a screenful.
local screens = require "screens"

local Players = 100000
local Names = { "Ann", "Bo", "Cleo", "Dario", "Edda", "Finn", "Greta" }

local ranking = {}

local function row_of(list, index)
    local item = list:NewListViewItem("Row")
    if not item.IsInitHandlerCalled then
        item.IsInitHandlerCalled = true
        local function part(name) return item.Transform:Find(name).Owner:Get("Text") end
        item.UserObjectData = { name = part("Name"), points = part("Points"), back = item.Owner:Get("Image") }
    end
    local row, tenth = item.UserObjectData, index % 10 == 0
    row.name.Text = ("%d. %s"):format(index + 1, Names[index % #Names + 1])
    row.points.Text = ("%d points"):format(3 * (Players - index))
    row.back.Tint = tenth and Color.New(0.62, 0.42, 0.16, 1) or Color.New(0.25, 0.31, 0.43, 1)
    item.CachedRectTransform:SetSize(1, tenth and 72 or 44)
    return item
end

function ranking:CloseOnClick()
    screens.close()
end

function ranking.open()
    local list = screens.open("RankingView", ranking):GetUIComponent("UIDynamicScrollView", "List")
    list.mOnEndDragAction = function()
        print(("the ranking is flung at %d units a second, with %d objects for %d players")
            :format(list.ScrollRect.Velocity.y, list.ContainerTrans:ChildCount(), list.ItemTotalCount))
    end
    local param = UIDynamicScrollViewInitParam.New()
    param.mItemDefaultWithPaddingSize = 53
    list:InitListView(Players, row_of, param)
end

return ranking
