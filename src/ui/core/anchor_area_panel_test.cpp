/*
 * Checks that panels take their anchors from the scripts' ResolutionManager, both when created and
 * when the notch changes. A small Lua table plays that manager and keeps the last width in known,
 * so each expected anchor follows from the width sent.
 */
#include "src/ui/core/anchor_area_panel.h"

#include "src/luahost/lua_host_test_base.h"
#include "src/ui/core/register.h"

namespace {

class AnchorAreaPanelTest : public LuaHostTest {
protected:
    AnchorAreaPanelTest() { RegisterUiCore(); }

    // The object is inactive while it is put together, because OnCreate asks for the anchors at
    // once and must already find anchorType set.
    static tessel::UiTransform* Panel(AnchorAreaPanel::AnchorType type)
    {
        auto* object = new tessel::SceneObject("Panel");
        object->SetActive(false);
        auto* rect = object->Add<tessel::UiTransform>();
        object->Add<AnchorAreaPanel>()->anchorType = type;
        object->SetActive(true);
        return rect;
    }
};

TEST_F(AnchorAreaPanelTest, FollowsTheNotchAsScriptsSay)
{
    ASSERT_EQ(Launch(R"(
        known = nil
        ResolutionManager = {
            GeAnchorInfo = function(width)
                if width == 0 then return Vector4.New(0, 0, 0, 0) end
                if not known then error("no screen yet") end
                if width > 0 then known = width / 1000 end
                return Vector4.New(known, 0, 1 - known, 1)
            end,
            GeFullScreenAnchorInfo = function() return Vector4.New(0, 0.25, 1, 0.75) end,
        })"),
              "null");
    const tessel::UiTransform* early = Panel(AnchorAreaPanel::AnchorType::AnchorTypeSafeArea); // the script fails
    // Creation asks with width -1, which leaves known as it is, so the next safe panel starts at
    // 0.1.
    Lua().Run("known = 0.1", "=test");
    const tessel::UiTransform* safe = Panel(AnchorAreaPanel::AnchorType::AnchorTypeSafeArea);
    const tessel::UiTransform* full = Panel(AnchorAreaPanel::AnchorType::AnchorTypeFullScreen);
    EXPECT_EQ(safe->GetAnchorMin(), tessel::Vec2(0.1f, 0));
    EXPECT_EQ(full->GetAnchorMin(), tessel::Vec2(0, 0.25f));

    // 250 / 1000 gives 0.25 as the least x and 1 - 0.25 = 0.75 as the greatest.
    Lua().Run("UIHelper.InvokeBangWidthChangeListeners(250)", "=test");
    EXPECT_EQ(safe->GetAnchorMin(), tessel::Vec2(0.25f, 0));
    EXPECT_EQ(safe->GetAnchorMax(), tessel::Vec2(0.75f, 1));
    EXPECT_EQ(early->GetAnchorMax(), tessel::Vec2(0.75f, 1)); // it heard all the same
    EXPECT_EQ(full->GetAnchorMax(), tessel::Vec2(1, 0.75f));
    Lua().Run("UIHelper.InvokeBangWidthChangeListeners(0)", "=test"); // no answer: as before
    EXPECT_EQ(safe->GetAnchorMin(), tessel::Vec2(0.25f, 0));
}

} // namespace
