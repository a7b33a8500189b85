/*
 * Fills slots by load, by request and by copy, and checks what remains when they are cleared,
 * destroyed or cloned. Show builds a screen around the slot, scripts act on it through Run, and
 * Told gives back what they reported. Two tests step into the middle of a spawn through the
 * manager's load callback. The clone tests release the original first and then look at whether the
 * copy still has its pictures.
 */
#include "src/ui/widgets/ui_select_object_path.h"

#include "engine/ui/image.h"
#include "src/ui/core/ui_helper.h"
#include "src/ui/widgets/widgets_test_base.h"

using namespace tessel;
using testing::HasSubstr;

namespace {

TEST_F(WidgetsTest, ASlotReleasesAllThatWasPutIn)
{
    PlaceTemplates({{"Badge.prefab", R"({ "name": "Badge", "rect": {}, "children": [ { "name": "Star" } ] })"}});
    // Pattern starts inactive, so the later answers of true for its copies show that Attach
    // switches the child on.
    Show(R"({ "name": "Pattern", "active": false, "rect": {} },
        { "name": "Slot", "layer": "UI", "rect": { "SizeDelta": [300, 40] }, "components": [ { "type": "UISelectObjectPath",
          "m_ObjectName": "Badge.prefab", "m_auto_load": true, "selectObj": { "ref": "Pattern" } } ] })");
    const Transform& slot = Get<Transform>("Slot");
    // Enables the slot a second time; the count of one below shows that it does not fill itself
    // again.
    At(m_Screen, "Slot")->SetActive(false);
    At(m_Screen, "Slot")->SetActive(true);
    ASSERT_EQ(slot.ChildCount(), 1);
    // The width comes from the slot's SizeDelta of 300, as Badge has no size of its own and is
    // stretched.
    EXPECT_EQ(RectOf(slot.Child(0)->Place()).width, 300);
    // Star is a grandchild of the slot: the layer has to reach the whole tree below the child.
    EXPECT_EQ(slot.Child(0)->Child(0)->GetOwner()->GetLayer(), LayerByName("UI"));

    m_Lua->SetGlobal("request", Value::From(UIHelper::SyncLoadAsset("Badge.prefab", LoadType::SceneObject)));
    Run(R"(slot = at('Slot', 'UISelectObjectPath')
           tell(slot:CallAfterLoad('', request).Active)
           tell(slot:CallAfterLoad('', nil))
           slot:SetObjectName('')
           tell(slot:SpawnOneObject(''))
           slot.selectType = UISelectObjectPath.SelectType.selectByObject
           tell(slot:SpawnOneObject('').Active)
           tell(slot:CallAfterLoad('', nil).Active))");
    // In order: the request gives a child, the nil request and the empty name give none, and the
    // two copies of Pattern are active.
    EXPECT_EQ(Told(), "true nil nil true true");
    EXPECT_THAT(TakeComplaints(),
                testing::AllOf(HasSubstr("the ResRequest is Error:Badge.prefab this object can't add!-->Screen\\Slot"),
                               HasSubstr("object name is empty!Screen\\Slot")));
    // One automatic child, one from the request and two copies.
    EXPECT_EQ(slot.ChildCount(), 4);
    Run("slot:Clear()");
    Engine::RunFrame();
    EXPECT_EQ(slot.ChildCount(), 0);
    ExpectEmpty();

    EXPECT_EQ(UISelectObjectPath::GetABNameBySelectPath("ui/a_b/shop_main_prefab"), "shop_main.prefab");
    EXPECT_EQ(UISelectObjectPath::GetABCDPathBySelectPath("ui/a_b/shop_main_prefab"), "ui/a_b");
}

TEST_F(WidgetsTest, ASlotThatEndsWhileItIsFilledLeavesNothing)
{
    PlaceTemplates({{"Badge.prefab", R"({ "name": "Badge", "rect": {} })"}});
    Show(R"({ "name": "Slot", "rect": {}, "components": [ { "type": "UISelectObjectPath",
          "m_ObjectName": "Badge.prefab" } ] })");
    // Runs inside the load of SpawnOneObject. OnDestroy calls Clear while the new child is in no
    // list, so only the count of clears can tell the spawn to destroy it.
    Manager().m_OnLoadedResource = [&](const ResRequestPtr&) { DestroyNow(At(m_Screen, "Slot")); };
    Run("tell(at('Slot', 'UISelectObjectPath'):SpawnOneObject(''))");
    EXPECT_EQ(Told(), "nil");
    Manager().m_OnLoadedResource.Clear();
    ExpectEmpty();
    EXPECT_EQ(TakeComplaints(), "");
}

TEST_F(WidgetsTest, ASlotThatIsClearedWhileItIsFilledStaysEmpty)
{
    PlaceTemplates({{"Badge.prefab", R"({ "name": "Badge", "rect": {} })"}});
    Show(R"({ "name": "Slot", "rect": {}, "components": [ { "type": "UISelectObjectPath",
          "m_ObjectName": "Badge.prefab" } ] })");
    auto* slot = At(m_Screen, "Slot")->Get<UISelectObjectPath>();
    Manager().m_OnLoadedResource = [&](const ResRequestPtr&) { slot->Clear(); };
    EXPECT_FALSE(slot->SpawnOneObject(""));
    // The callback refers to the local slot, so it is taken off before anything else can load.
    Manager().m_OnLoadedResource.Clear();
    ExpectEmpty();
    EXPECT_EQ(TakeComplaints(), "");
}

TEST_F(WidgetsTest, ASlotThatHoldsItselfEndsWithOneLine)
{
    // The slot copies its own object. Nothing is in its lists while it does so, hence each copy
    // counts as not loaded and copies again, until the depth limit stops it.
    Show(R"({ "name": "Slot", "rect": {}, "components": [ { "type": "UISelectObjectPath", "m_auto_load": true,
        "selectType": 1, "selectObj": { "ref": "Slot" } } ] })");
    // The pattern has to match the whole log, so a second line on the way back out would fail.
    EXPECT_THAT(TakeComplaints(), testing::MatchesRegex("[^\n]*filled with itself[^\n]*\n"));
}

TEST_F(WidgetsTest, TheCloneOfAFilledSlotOwnsItsCopies)
{
    PlaceTemplates({{"Badge.prefab", R"({ "name": "Badge", "rect": {}, "components": [
        { "type": "RawImage", "Texture": { "asset": "ui_glow.png" } } ] })"}});
    Show(R"({ "name": "Slot", "rect": {}, "components": [ { "type": "UISelectObjectPath",
          "m_ObjectName": "Badge.prefab", "m_auto_load": true } ] })");
    m_Lua->SetGlobal("request", Value::From(UIHelper::SyncLoadAsset("Badge.prefab", LoadType::SceneObject)));
    // With the automatic one this makes three children: two recorded as objects, one as a request.
    Run("slot = at('Slot', 'UISelectObjectPath') slot:SpawnOneObject('') slot:CallAfterLoad('', request)");
    SceneObject* source = At(m_Screen, "Slot");
    SceneObject* twin = Clone(*source, m_Screen->GetTransform());
    // A copy of the copy, to show that records pass on through a clone that was itself cloned.
    SceneObject* second = Clone(*twin, m_Screen->GetTransform());
    Run("slot:Clear()");
    Engine::RunFrame();
    // The source is filled no more, so its clone starts with empty lists and loads one Badge.
    EXPECT_EQ(Clone(*source, m_Screen->GetTransform())->GetTransform()->ChildCount(), 1); // it has filled itself
    DestroyNow(source);
    DestroyNow(twin);
    // Frames pass before the check, so that a texture released late would be noticed as well.
    for (int frame = 0; frame < 5; ++frame)
        Engine::RunFrame();
    ASSERT_EQ(second->GetTransform()->ChildCount(), 3);
    for (const RawImage* image : second->AllInChildren<RawImage>())
        EXPECT_TRUE(image->GetTexture());
    second->Get<UISelectObjectPath>()->Clear();
    Engine::RunFrame();
    EXPECT_EQ(second->GetTransform()->ChildCount(), 0);
    // The clone made after Clear still holds its Badge under the screen, so the screen must go
    // before the check for leftovers.
    DestroyNow(m_Screen);
    ExpectEmpty();
}

TEST_F(WidgetsTest, TheCloneOfAWindowKeepsWhatFillsItsSlot)
{
    // Badge and Window lie in different bundles, so holding on to the window alone would not keep
    // the badge's picture.
    Install({{"bundles/badges/badge.png", Files::Read(ContentPath("ui/ui_glow.png")).value()},
             {"bundles/badges/Badge.prefab", R"({ "name": "Badge", "rect": {}, "components": [
                 { "type": "RawImage", "Texture": { "asset": "badge.png" } } ] })"},
             {"bundles/windows/Window.prefab", R"({ "name": "Window", "rect": {}, "components": [
                 { "type": "UISelectObjectPath", "m_ObjectName": "Badge.prefab", "m_auto_load": true } ] })"}});
    SceneObject* window = UIHelper::GetGameObject("Window.prefab");
    SceneObject* twin = Clone(*window);
    // From here on the picture must live through the twin's own record.
    UIHelper::DestroyGameObject(window);
    for (int frame = 0; frame < 5; ++frame)
        Engine::RunFrame();
    const auto* picture = twin->GetInChildren<RawImage>();
    EXPECT_TRUE(picture && picture->GetTexture());
    DestroyNow(twin);
    ExpectEmpty();
}

} // namespace
