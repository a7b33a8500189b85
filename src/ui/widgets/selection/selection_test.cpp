/*
 * Drives the selection widgets through scenes written as JSON and through Lua scripts, and
 * compares states, colliders, looks and handler calls. Show builds a scene, Run executes a script
 * and Tap clicks on an object by its path. What scripts pass to tell is read back through Told as
 * one string, which checks both the calls and their order.
 */
#include "engine/scene/collider.h"
#include "engine/ui/text.h"
#include "src/ui/widgets/selection/ui_style_state_item.h"
#include "src/ui/widgets/widgets_test_base.h"

using namespace tessel;
using testing::HasSubstr;

namespace {

std::string Item(const std::string& name, int x)
{
    return R"({ "name": ")" + name + R"(", "rect": { "AnchoredPosition": [)" + std::to_string(x) +
           R"(, 0] }, "components": [ { "type": "Image" }, { "type": "BoxCollider" }, { "type": "UISelectItem" } ] })";
}

TEST_F(WidgetsTest, AGroupKeepsOneItemSelected)
{
    Show(R"({ "name": "Tabs", "rect": {}, "components": [ { "type": "UISelectOneComp" } ], "children": [)" +
         Item("A", -200) + "," + Item("B", 0) + "," + Item("C", 200) + "]}");
    // states() joins the state numbers in index order: 0 normal, 1 press, 2 selected, 3 disable.
    // Setting selectIndex for the first time is what numbers the items and hooks them to the
    // group.
    Run(R"(tabs = at('Tabs', 'UISelectOneComp')
           function states() local all = '' for i = 0, #tabs.selectItems - 1 do all = all .. tabs.selectItems[i].state end return all end
           tabs.onSeletItemTriggerHandler = tell
           tabs.selectIndex = 1
           at('Tabs/C', 'UISelectItem').state = UISelectItem.State.disable)");
    EXPECT_EQ(Run("return states()"), "023");
    EXPECT_FALSE(Get<Collider>("Tabs/B").GetEnabled());
    Tap("Tabs/A");
    // A is now 2, B returns to 0 with its collider on again, and C keeps 3 because the group
    // passes over disabled items.
    EXPECT_EQ(Run("return states()"), "203");
    EXPECT_TRUE(Get<Collider>("Tabs/B").GetEnabled());
    Tap("Tabs/C"); // tells of the click, and stays disabled
    EXPECT_EQ(Run("return states()"), "003");
    // Three items allow values up to 3; 4 throws before the group stores or tells anything.
    EXPECT_THAT(ErrorOf("tabs.selectIndex = 4"), HasSubstr("this index is wrong！value is4,but length is3"));
    // Reset makes the next assignment collect again, which sets even the disabled C to normal;
    // index 3 then matches none.
    EXPECT_EQ(Run("tabs:Reset() tabs.selectIndex = 3 return states()"), "000");
    EXPECT_EQ(Told(), "1 0 2 3");

    // A's handler asks for a new collection while the group is still walking its items, and then
    // removes itself.
    Run("at('Tabs/A', 'UISelectItem').onStateChange = function() tabs:Reset() at('Tabs/A', "
        "'UISelectItem').onStateChange = nil end");
    DestroyNow(At(m_Screen, "Tabs/B"));
    // Index 2 still means C in the old list, where B left an empty place, and sets off A's
    // handler. Index 1 then means C in the new list of A and C, hence 02.
    EXPECT_EQ(Run("tabs.selectIndex = 2 tabs.selectIndex = 1 return states()"), "02");
}

TEST_F(WidgetsTest, WhatATemplateSaysOfItemsAndGroupsHoldsInItsClones)
{
    const auto item = [](const std::string& fields) {
        return R"({ "name": "Tab", "rect": {}, "components": [ { "type": "BoxCollider" }, { "type": "UISelectItem")" +
               fields + " } ] }";
    };
    // The lone item keeps the index and state given here; the group numbers its two items 0 and 1
    // and selects the second.
    Show(
        item(R"(, "itemIndex": 7, "state": 3)") +
        R"(, { "name": "Tabs", "rect": {}, "components": [ { "type": "UISelectOneComp", "selectIndex": 1 } ], "children": [)" +
        item("") + "," + item("") + "] }");
    // The clone comes first because the click changes the screen itself. Index and state read 73
    // for the lone item, 00 and 12 for the group's; the last 0 shows that the click reached the
    // group of the same tree.
    for (const char* source : {"screen:Clone()", "screen"})
        EXPECT_EQ(Run("local all = ''  local root = " + std::string(source) + R"(
                       for _, each in ipairs(root:AllInChildren('UISelectItem')) do
                           all = all .. each.itemIndex .. each.state .. ' '
                       end
                       local tabs = root:GetInChildren('UISelectOneComp')
                       tabs.selectItems[0]:OnPointerClick(nil)
                       return all .. tabs.selectIndex)"),
                  "73 00 12 0")
            << source;
}

TEST_F(WidgetsTest, TheFieldsOfAnItemStandInAnyOrder)
{
    // The first two cases differ only in order: the index asks for a check at creation, and by
    // then isColliderItem is known whichever came first.
    const std::tuple<const char*, int, bool> cases[] = {
        // fields, its state, whether its collider is on
        {R"("itemIndex": 3, "isColliderItem": false)", UISelectItem::normal, true},
        {R"("isColliderItem": false, "itemIndex": 3)", UISelectItem::normal, true},
        {R"("state": 2, "disableWhenSelected": false)", UISelectItem::selected, true},
        {R"("state": 2)", UISelectItem::selected, false},
        {R"("state": 3, "disableWhenDisable": false)", UISelectItem::disable, true},
    };
    // Without a collider the same states are expected, since none of these cases lets the check
    // run.
    for (const auto& [fields, state, isOn] : cases)
        for (const char* collider : {R"(, { "type": "BoxCollider" })", ""}) {
            Show(R"({ "name": "Tab", "rect": {}, "components": [ { "type": "UISelectItem", )" + std::string(fields) +
                 " }" + collider + "] }");
            EXPECT_EQ(Get<UISelectItem>("Tab").state(), state) << fields;
            if (*collider) {
                EXPECT_EQ(Get<Collider>("Tab").GetEnabled(), isOn) << fields;
            }
        }
    Show(R"({ "name": "Tab", "rect": {}, "components": [ { "type": "UISelectItem", "itemIndex": 3 } ] })");
    EXPECT_EQ(Get<UISelectItem>("Tab").state(), UISelectItem::disable); // nothing can hit it
}

TEST_F(WidgetsTest, AnItemsLookFollowsItsState)
{
    // The empty third entry ends the pass before the fourth, which would hide Tab and Glow with
    // it.
    Show(R"({ "name": "Tab", "rect": {}, "components": [ { "type": "Image" }, { "type": "UISelectItem" },
        { "type": "UISelectItemState", "stateWidgets": [
            { "styleState": "normal", "widgetStyles": [ { "gameObject": { "ref": "Tab/Glow" } } ] },
            { "styleState": "press", "widgetStyles": [
                { "widget": { "ref": "Tab", "type": "Image" }, "widgetStyle": { "active": true, "width": 30, "height": 20, "tintColor": [1, 0, 0, 1] } },
                { "widget": { "ref": "Tab/Glow", "type": "Text" }, "widgetStyle": { "active": true, "x": 7, "width": 5, "fontSize": 33 } },
                {},
                { "gameObject": { "ref": "Tab" } } ] } ] } ],
        "children": [ { "name": "Glow", "rect": {}, "components": [ { "type": "Text" } ] } ] })");
    EXPECT_FALSE(At(m_Screen, "Tab/Glow")->GetActive());
    Run("at('Tab', 'UISelectItem'):OnPress(true)");
    EXPECT_EQ(Get<UiTransform>("Tab").GetSizeDelta(), Vec2(30, 20));
    EXPECT_EQ(Get<Graphic>("Tab").GetTint(), Color(1, 0, 0, 1));
    EXPECT_EQ(Get<Text>("Tab/Glow").GetFontSize(), 33);
    // A Text takes tint and font size, but not the width of 5.
    EXPECT_EQ(Get<UiTransform>("Tab/Glow").GetSizeDelta(), Vec2(100));
    EXPECT_EQ(Get<UiTransform>("Tab/Glow").GetLocalPosition().x, 7);
    EXPECT_TRUE(At(m_Screen, "Tab/Glow")->IsActiveInHierarchy()); // the empty entry has ended the pass

    auto& look = Get<UISelectItemState>("Tab");
    look.Init();
    // Init adds selected and disable to the two entries present.
    EXPECT_EQ(look.stateWidgets.size(), 4u);
    EXPECT_EQ(look.stateWidgets[1].widgetStyles.size(), 3u);
    // Back to normal first, as the check leaves a pressed item alone.
    Run("local item = at('Tab', 'UISelectItem') item:OnPress(false) item.itemIndex = 5"); // it has no collider
    EXPECT_EQ(look.styleState(), "disable");
}

TEST_F(WidgetsTest, ScriptsHearTogglesAndDropdowns)
{
    Show(R"({ "name": "Sound", "rect": { "AnchoredPosition": [-300, 0] },
              "components": [ { "type": "Image" }, { "type": "Toggle" }, { "type": "K4VToggle" } ] },
        { "name": "Ore", "rect": {}, "components": [ { "type": "Image" },
            { "type": "SmeltDropdown", "List": { "ref": "Ore/List", "type": "UiTransform" } } ],
          "children": [ { "name": "List", "active": false, "rect": { "AnchoredPosition": [300, 0] },
            "children": [ { "name": "Option", "rect": {}, "components": [ { "type": "Image" }, { "type": "Toggle" } ] } ] } ] })");
    // The K4VToggle call displaces the listener set just before it, so "other" is not told.
    Run(R"(at('Sound', 'Toggle').OnChanged = function() tell('other') end
           at('Sound', 'K4VToggle'):OnValueChanged(tell)
           local ore = at('Ore', 'SmeltDropdown')
           ore:AddOptions({ 'iron', 'gold' })
           ore.onShow, ore.onHide, ore.OnChanged = function() tell('show') end, function() tell('hide') end, tell)");
    Tap("Sound");
    Run("at('Sound', 'K4VToggle'):OnValueChanged(nil)");
    Tap("Sound");
    Tap("Ore");
    Tap("Ore/Dropdown List/Option gold");
    // The second tap on Sound adds nothing, and the list closes before the new value, gold at
    // index 1, is told.
    EXPECT_EQ(Told(), "true show hide 1");
}

} // namespace
