/*
 * Checks that UI instances give back their resources however they end, that clones keep their
 * sprites after the source is gone, that bad names are refused before a lookup, and that scripts
 * reach the helpers. The resource tests create through UIHelper, end the objects in different ways
 * and then ask ExpectEmpty whether anything is still loaded. The script test puts native objects
 * into Lua globals and compares what the scripts see with what the native side holds.
 */
#include "engine/ui/image.h"
#include "src/ui/core/components/blur.h"
#include "src/ui/core/ui_core_above.h"
#include "src/ui/core/ui_core_test_base.h"
#include "src/ui/core/ui_helper.h"

using namespace tessel;

class UIHelperTest : public UiCoreTest {
protected:
    UIHelperTest()
    {
        // Parent and child show the same sprite, so a clone of the child alone depends on the
        // resource as well.
        const std::string glow = R"("components": [{"type": "Image", "Sprite": {"asset": "ui_glow.sprite"}}])";
        PlaceTemplates({{"Coin.prefab", "{" + glow + R"(, "children": [{"name": "Shine", )" + glow + "}]}"}});
    }
};

TEST_F(UIHelperTest, AnInstanceGoesWithItsResources)
{
    SceneObject* panel = UIHelper::GetGameObject("LockPanel.prefab");
    ASSERT_TRUE(panel && panel->IsActiveInHierarchy());
    EXPECT_FALSE(Manager().GetABs().empty());
    UIHelper::DestroyGameObject(panel);
    // The entry has already left the book, so this second call must not dispose the request again.
    UIHelper::DestroyGameObject(panel);
    ExpectEmpty();

    auto* parent = new SceneObject; // destroyed together with its parent
    UIHelper::GetGameObject("LockPanel.prefab")->GetTransform()->SetParent(parent->GetTransform());
    // DestroyGameObject is never called for the panel, so its request can go only through the
    // sweep of ReleaseDestroyed.
    Destroy(parent);
    ExpectEmpty();

    auto* other = new SceneObject("other"); // not made here
    UIHelper::DestroyGameObject(other);
    Frames(1);
    EXPECT_EQ(Scenes::Find("other"), nullptr);
}

TEST_F(UIHelperTest, ClonesKeepWhatTheyAreMadeOf)
{
    SceneObject *coin = UIHelper::GetGameObject("Coin.prefab"), *purse = new SceneObject;
    // Covers a clone of the whole, of one part, of a clone, and below of a parent that was not
    // loaded itself.
    std::vector<SceneObject*> clones{Clone(*coin), Clone(*At(coin, "Shine"))};
    clones.push_back(Clone(*clones[0]));
    // The purse holds nothing of its own; its clone has the resource only through the coin inside.
    coin->GetTransform()->SetParent(purse->GetTransform());
    clones.push_back(Clone(*purse));
    UIHelper::DestroyGameObject(coin);
    // Lets the source end for good before the sprites of its clones are looked at.
    Frames(5);
    for (SceneObject* clone : clones) {
        const auto* image = clone->GetInChildren<Image>();
        ASSERT_TRUE(image);
        EXPECT_TRUE(image->GetSprite() && image->GetSprite()->GetTexture());
        // The clones are not in the book, so this only destroys them; the resource has to go with
        // the last of their holds.
        UIHelper::DestroyGameObject(clone);
    }
    ExpectEmpty();
}

TEST_F(UIHelperTest, ATemplateMayComeLater)
{
    auto request = std::make_shared<ResRequest>();
    TaskManager::Instance()->StartTask(UIHelper::AsyncGetGameObject("LockPanel.prefab", request));
    ASSERT_TRUE(WaitFor({request}));
    // The request may be ready before the routine has gone on to Track, which switches the panel
    // on.
    Frames(1);
    auto* panel = request->ObjAs<SceneObject>();
    ASSERT_TRUE(panel && panel->IsActiveInHierarchy());
    UIHelper::DestroyGameObject(panel);
    ExpectEmpty();
}

TEST_F(UIHelperTest, NamesThatLeadElsewhereAreRefused)
{
    EXPECT_EQ(UIHelper::GetGameObject("missing.prefab"), nullptr);
    EXPECT_EQ(TakeComplaints(), "can not find asset :missing.prefab\n UIHelper GetGameObject null  missing.prefab\n");
    for (const char* name : {"../LockPanel.prefab", "/LockPanel.prefab", "ui\\LockPanel.prefab", "ui/../../x", ""}) {
        EXPECT_EQ(UIHelper::SyncLoadAsset(name, LoadType::Text), nullptr);
        EXPECT_FALSE(UIHelper::HasResource(name));
        // A missing file complains with "can not find", as above; its absence here shows that the
        // name never reached the lookup.
        EXPECT_EQ(TakeComplaints().find("can not find"), std::string::npos) << name;
    }
    EXPECT_TRUE(UIHelper::HasResource("LockPanel.prefab"));
}

TEST_F(UIHelperTest, ScriptsUseItsServices)
{
    auto* canvas = new SceneObject("Canvas");
    canvas->Add<UiTransform>();
    canvas->Add<Canvas>();
    auto* box = new SceneObject("Box");
    auto* rect = box->Add<UiTransform>();
    rect->SetParent(canvas->GetTransform(), false);
    auto* camera = (new SceneObject("Camera"))->Add<Camera>();
    m_Lua->SetGlobal("box", box);
    m_Lua->SetGlobal("rect", rect);
    m_Lua->SetGlobal("camera", camera);
    rect->SetLocalEuler({0, 0, 45});
    // A rectangle whose width and height add up to 200 spans 200 * 0.7071 = 141.4 when it is
    // turned by 45 degrees.
    EXPECT_NEAR(UIHelper::GetBounds(rect).Size().x, 141.4f, 0.1f);
    EXPECT_EQ(UIHelper::GetBounds(nullptr).Size(), Vec3(0));
    rect->SetLocalEuler(Vec3(0));
    Run("UIHelper.SetRectTransformToFillFullScreen(rect)");
    // Extents are half the size, so 960 stands for a width of 1920.
    EXPECT_EQ(Run("return tostring(UIHelper.GetBounds(rect).extents.x)"), "960");
    EXPECT_EQ(Run("return tostring(UIHelper.ScreenPointToWorldPointInRectangle(rect, Vector2.New(10, 20), nil).y)"),
              "20");
    EXPECT_EQ(Run("UIHelper.SetActive(rect, false) return tostring(box.Active)"), "false");
    EXPECT_EQ(Run("UIHelper.SetActiveRecursively(true, { box }) return tostring(box.Active)"), "true");
    EXPECT_EQ(Run("return tostring(UIHelper.CreateEventSystemRaycastResultList().Count) .. UIHelper.GetDeviceModel()"),
              "0Nalvora Test Phone");

    Run("EventSystem.Current():RaycastAll(nil, UIHelper.CreateEventSystemRaycastResultList())"); // before any event
    EXPECT_EQ(Run("return tostring(InputHelper.New():IsPointerOverGameObject())"), "false");     // or on the class
    Run("SceneObject.New():Add('TLayerOrderComponent'):TLayerOrderManagerClearAll()");
    EXPECT_EQ(Run("return tostring(UIEventTriggerListener.Get(nil)) .. tostring(UILongPressTriggerListener.Get(nil))"),
              "nilnil");

    // Without this hook AddCameraBlur would find no component to set up and return.
    g_UiCoreAbove.m_AddCameraBlur = [](SceneObject& object) { return object.Add<ACameraBlur>(); };
    Run("UIHelper.AddCameraBlur(camera, 'scope', 0, 3, 0.5, 2) UIHelper.UpdateCameraBlurAlpha(camera, 0.25)");
    auto* blur = camera->GetOwner()->Get<ACameraBlur>();
    ASSERT_TRUE(blur);
    // The script asked for 0 and gets the full 1920, while the 800 below is kept as given.
    EXPECT_EQ(blur->SafeAreaWidth(), 1920);
    EXPECT_EQ(blur->alpha, 0.25f);
    Run("UIHelper.AddCameraBlur(camera, 'scope', 800, 3, 0.5, 2) UIHelper.EnableCameraBlur(camera, false)");
    EXPECT_EQ(blur->SafeAreaWidth(), 800); // the same one
    EXPECT_FALSE(blur->GetEnabled());
    Run("UIHelper.RemoveCameraBlur(camera)");
    Frames(1);
    EXPECT_EQ(camera->GetOwner()->Get<ACameraBlur>(), nullptr);
}
