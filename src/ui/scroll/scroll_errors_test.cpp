/*
 * Sets up the list, grid and tower views twice per case, first on a whole template, which must
 * draw no complaint, then on a spoilt one, which must draw exactly one. ShowView builds a new
 * canvas for each pass, so the damage of one does not reach the next. The order within a pass
 * matters: the template is spoilt and a frame is run before the set-up, because the set-up is what
 * makes the checks speak.
 */
#include "src/ui/scroll/scroll_test_base.h"

namespace {

// What a template lacks is told when the view is set up, and a whole one is set up without a word.
struct NeedCase {
    // component is template JSON, setUp and spoil are scripts, and complaint is a part of the
    // expected warning. name becomes the end of the test's name, so it must be unique among the
    // cases and may hold no spaces or dashes.
    const char *name, *component, *setUp, *spoil, *complaint;
};
class NeedOfTemplate : public ScrollViewTest, public testing::WithParamInterface<NeedCase> {};

TEST_P(NeedOfTemplate, IsToldWhereItIsNotMet)
{
    for (const bool isSpoilt : {false, true}) {
        ShowView(GetParam().component,
                 R"({ "type": "GridLayout", "CellSize": [100, 100], "Constraint": 1, "ConstraintCount": 6 })");
        Run(R"(
            function row_of(list) return list:NewListViewItem("Row") end
            if view.Owner:Get("TowerScrollView") then -- it counts from the lower edge
                local zero, content = Vector2.New(0, 0), scroll.Content
                scroll.Viewport.Pivot, content.Pivot, content.AnchorMin, content.AnchorMax = zero, zero, zero, zero
            end)");
        // Runs after the tower's pivots are set, so that TowerContent can put the content's pivot
        // back to [0, 1].
        Run(isSpoilt ? GetParam().spoil : "");
        Step();
        Run(GetParam().setUp);
        if (isSpoilt)
            ExpectOneComplaint(GetParam().complaint);
        else
            EXPECT_EQ(TakeComplaints(), "");
    }
}

constexpr const char* kList =
    R"({ "type": "UIDynamicScrollView", "mItemPrefabDataList": [ { "mItemPrefab": { "ref": "View/Row" } } ] })";
constexpr const char* kGrid = R"({ "type": "K4VScrollView", "m_item_prefab_name": "Cell" })";
constexpr const char* kTower = R"({ "type": "TowerScrollView", "itemGo": { "ref": "View/Row" } })";
// Switches off every Image it finds, since a single one that still takes hits would keep the
// warning away.
constexpr const char* kNoHits =
    "for _, image in ipairs(view.Owner:AllInChildren('Image', true)) do image.TakesHits = false end";
constexpr const char* kNoRaycaster = "root:Get('Raycaster'):Destroy()";

// ListSize: the viewport is stretched over the 600 unit view, so a SizeDelta x of -600 leaves a
// width of 0. ListRow: the complaint shows 1 for y although the script sets 0.5, so it is only
// about x. ListViewport: the same pivot passes while the viewport is stretched and draws the
// warning once its anchors meet in the middle.
INSTANTIATE_TEST_SUITE_P(
    Views, NeedOfTemplate,
    testing::Values(
        NeedCase{"ListRaycaster", kList, "view:InitListView(9, row_of)", kNoRaycaster,
                 "on \"View\": no finger can move it, since its canvas \"Root\" has no Raycaster"},
        NeedCase{"ListHits", kList, "view:InitListView(9, row_of)", kNoHits,
                 "nothing in it takes hits: give it an Image"},
        NeedCase{"ListSize", kList, "view:InitListView(9, row_of)", "scroll.Viewport.SizeDelta = Vector2.New(-600, 0)",
                 "nothing can be seen of it, its viewport measures 0 by 600"},
        NeedCase{"ListRow", kList, "view:InitListView(9, row_of)",
                 "root.Transform:Find('View/Row').Pivot = Vector2.New(0, 0.5)",
                 "\"Row\" stands aside, give it the pivot [0.5, 1] and not [0, 1]"},
        NeedCase{"ListViewport", kList, "view:InitListView(9, row_of)",
                 "local port, middle = scroll.Viewport, Vector2.New(0.5, 0.5) port.AnchorMin, port.AnchorMax = middle, "
                 "middle port.SizeDelta = Vector2.New(600, 600)",
                 "the viewport stands aside, give it the pivot [0.5, 1] and not [0.5, 0.5]"},
        NeedCase{"GridContent", kGrid, "view:Init(30, 1, 0, 0)", "scroll.Content.Pivot = Vector2.New(0.5, 0.5)",
                 "the content stands aside, give it the pivot [0, 1]"},
        NeedCase{"GridRaycaster", kGrid, "view:Init(30, 1, 0, 0)", kNoRaycaster, "has no Raycaster"},
        NeedCase{"GridAxis", kGrid, "view:Init(30, 1, 0, 0)", "scroll.Vertical = false", "switch on Vertical"},
        NeedCase{"TowerRaycaster", kTower, "view:Init(5000, 100, function() end)", kNoRaycaster, "has no Raycaster"},
        NeedCase{"TowerContent", kTower, "view:Init(5000, 100, function() end)",
                 "scroll.Content.Pivot = Vector2.New(0, 1)", "give it the pivot [0, 0] and not [0, 1]"}),
    [](const auto& c) { return c.param.name; });

} // namespace
