/*
 * Builds a root of five depths from the GlobalUIRoot template for each test and checks which
 * depths are drawn, which one takes a tap, how dark the masks are and where the blur shows. Views
 * come from an inline template and are mostly driven by Lua, as scripts would do it. A tapped
 * button adds its view's name to a Lua global, which the fixture reads and clears. The blur is
 * replaced by one that records its calls. The lock and black sides panels are tested over the same
 * root.
 */
#include "engine/testing/tree_dump.h"
#include "src/ui/core/anchor_area_panel.h"
#include "src/ui/core/components/blur.h"
#include "src/ui/core/ui_core_test_base.h"
#include "src/ui/core/ui_helper.h"
#include "src/ui/core/ui_lock_manager_helper.h"
#include "src/ui/core/ui_resolution_helper.h"
#include "src/ui/core/ui_view.h"

#include <random>

using namespace tessel;

namespace {
// Records calls as text, with the name of the depth whose camera the blur belongs to. It switches
// its image on because the dialog test takes an enabled image to mean that the blur shows. The
// trace is static and outlives a test, so a test that compares the whole text needs it empty at
// its start.
struct TracedBlur : AUIBlurHelper {
    Texture* RefreshBlurTexture() override
    {
        s_Trace += "refresh " + GetOwnerCamera()->GetTransform()->GetParent()->GetOwner()->GetName() + " ";
        GetOwner()->Get<RawImage>()->SetEnabled(true);
        return nullptr;
    }
    void CleanRenderTexture() override { s_Trace += "clean "; }
    inline static std::string s_Trace;
};
} // namespace

class UIRootTest : public UiCoreTest {
protected:
    UIRootTest()
    {
        PlaceTemplates();
        // Takes the place of the real component under the same name, so it has to be described
        // before a blur is first made.
        Describe<TracedBlur, Component>("K4VUIBlurHelper");
        m_Manager.emplace(5, Manager().SyncLoadAsset("GlobalUIRoot.prefab", LoadType::SceneObject));
        m_Lua->Run("views = {}", "=test");
    }
    ~UIRootTest() override { m_Manager->Dispose(); }

    // A view with a button over the whole screen that writes its name.
    UIView* View(const std::string& name)
    {
        SceneObject* object = ShowTemplate(R"({ "name": "View",
            "components": [ { "type": "UIView", "m_onClickListeners": [ { "m_name": "Button", "m_gameobject": { "ref": "UICanvas/Button" } } ] } ],
            "children": [
              { "name": "UICanvas", "layer": "UI", "rect": {}, "components": [ { "type": "Canvas" }, { "type": "Raycaster" } ], "children": [
                { "name": "Button", "rect": { "SizeDelta": [1920, 1080] }, "components": [ { "type": "Image" } ] } ] },
              { "name": "BGCanvas", "layer": "UIBackground", "rect": {}, "components": [ { "type": "Canvas" } ] } ] })");
        object->SetName(name);
        auto* view = object->Get<UIView>();
        // Each call overwrites this global, so a test with several views keeps them under names of
        // its own. The view is open from here on but lies in no depth until the test places it.
        m_Lua->SetGlobal("view", view);
        Run("clicked = '' view:SetShow(true, { ButtonOnClick = function(self, go) clicked = clicked .. '" + name +
            " ' end })");
        return view;
    }
    std::string Tap()
    {
        // Changes to cameras, canvases and views get 20 frames to settle before the tap in the
        // middle of the 1920 by 1080 screen. The answer has a space after each name, as in "Shop
        // ", and is empty if no button was hit. Reading it clears it for the next tap.
        for (int i = 0; i < 20; ++i)
            Engine::RunFrame();
        PointerPlayer::Tap({960, 540});
        return Run("local now = clicked clicked = '' return now");
    }
    // "0 bg* ui 1 bg ui": the depths that are drawn; a star clears.
    std::string Drawn()
    {
        // With depths 0 and 1 drawn and 0 clearing, this gives "0* 1 ". The UI camera tells
        // whether a depth is drawn, the background camera whether it clears. The loop goes by
        // place, but the number written is the depth's own.
        std::string text;
        for (int depth = 0; UIDepthCamera* record = m_Manager->GetUICameraByDepth(depth); ++depth)
            if (record->m_ui_camera->IsRunning())
                text += std::to_string(record->m_index) +
                        (m_Manager->GetClearDepth(record->m_bg_camera.Get()) ? "* " : " ");
        return text;
    }
    // Optional so that it can be made after the templates are placed, and so that a test can put
    // another manager in its place.
    std::optional<UILayerManagerHelper> m_Manager;
};

TEST_F(UIRootTest, FiveDepthsAreDrawnAndTheLowestClears)
{
    // Five depths up to 1 would be -3 to 1; only 0 and 1 exist, so 0 is the lowest and clears.
    m_Manager->SetTopDepth(1);
    EXPECT_EQ(Drawn(), "0* 1 ");
    // A depth's cameras come at ten times its number and nine above that: 10 and 19 for depth 1.
    // The special depths follow at 110 to 130, over all numbered ones, and only the lowest drawn
    // background clears depth.
    EXPECT_EQ(TreeDump::Cameras(), "-10 depth_notsee/Camera: clears nothing, shows nothing\n"
                                   "0 depth_0/BG_Camera: clears depth, shows UIBackground\n"
                                   "9 depth_0/Camera: clears nothing, shows UI\n"
                                   "10 depth_1/BG_Camera: clears nothing, shows UIBackground\n"
                                   "19 depth_1/Camera: clears nothing, shows UI\n"
                                   "110 depth_high/Camera: clears nothing, shows UI\n"
                                   "120 depth_message_box/Camera: clears nothing, shows UI\n"
                                   "130 depth_top/Camera: clears nothing, shows UI\n");
    // Two depths up to 4 are 3 and 4, so the clearing moves from 0 to 3.
    m_Manager->UpdateDepthCameras(4, 2);
    EXPECT_EQ(Drawn(), "3* 4 ");
    m_Manager->UpdateDepthCameras(4, 0);
    EXPECT_EQ(Drawn(), "");
    m_Manager->SetTopDepth(4);
    EXPECT_EQ(Drawn(), "0* 1 2 3 4 ");
    TakeComplaints();
    // One past the end and one below 0: both are refused with a complaint and the cameras stay as
    // they were. Looking up a depth below 0 gives the first one instead.
    m_Manager->SetTopDepth(5);
    m_Manager->SetTopDepth(-1);
    EXPECT_EQ(Drawn(), "0* 1 2 3 4 ");
    EXPECT_EQ(TakeComplaints(), " [UI] UILayerManager:UpdateDepthCameras, depth is valid,  5\n"
                                " [UI] UILayerManager:UpdateDepthCameras, depth is valid,  -1\n");
}

TEST_F(UIRootTest, ScriptsOpenViewsInSeveralDepthsAndTheTopOneTakesTheTap)
{
    // The pointer is made with an empty owner, so Lua can use the manager but never deletes it;
    // the fixture keeps it.
    m_Lua->SetGlobal("root", Value::From(std::shared_ptr<UILayerManagerHelper>(std::shared_ptr<void>(), &*m_Manager)));
    UIView *shop = View("Shop"), *map = View("Map");
    m_Lua->SetGlobal("shop", shop);
    m_Lua->SetGlobal("map", map);
    Run("root:ChangeUIDepth(map, 'Map', MaskType.MT_Default, 1) root:ChangeUIDepth(shop, 'Shop', "
        "MaskType.MT_MoreBlackMask, 3) "
        "root:SetTopDepth(3)");
    EXPECT_EQ(Tap(), "Shop ");
    EXPECT_EQ(m_Manager->GetUICameraByDepth(3)->m_mask_texture->GetTint().a, 0.85f);
    // Depth 3 is no longer drawn: its mask turns clear and lets the tap through to the map, while
    // the stored alpha stays for its return.
    Run("root:SetTopDepth(1)");
    EXPECT_EQ(Tap(), "Map ");
    EXPECT_EQ(m_Manager->GetUICameraByDepth(3)->m_mask_texture->GetTint().a, 0); // and comes back:
    Run("root:SetTopDepth(3) root:ShowLayer(3, false)");
    EXPECT_EQ(Run("return tostring(root:IsLayerShow(3)) .. tostring(root:IsLayerShow(1))"), "falsetrue");
    EXPECT_EQ(Tap(), ""); // the mask of depth 2 holds the tap off
    Run("root:SetDepthRaycast(2, false)");
    EXPECT_EQ(Tap(), "Map ");

    // Placing a view also gives its canvas the camera of the depth.
    EXPECT_EQ(At(shop->GetOwner(), "UICanvas")->Get<Canvas>()->GetWorldCamera(), m_Manager->GetCameraByDepth(3));
    // Layer 3 is still hidden, so the shop can be hit only because it has left that depth for the
    // message box.
    Run("root:SetMessageBoxParent(shop, 'Shop')");
    EXPECT_EQ(Tap(), "Shop ");
    EXPECT_EQ(shop->GetTransform()->GetParent()->GetOwner()->GetName(), "CommonMessageBox");
    // The shop stays open here. With the map closed and the masks letting clicks through, an empty
    // answer can only mean that the shop itself is not hit.
    Run("map:SetShow(false) root:SetInVisibleParent(shop, 'Shop') "
        "for depth = 0, 3 do root:SetDepthRaycast(depth, false) end"); // nothing holds the tap off
    EXPECT_EQ(Tap(), "");
}

TEST_F(UIRootTest, OnlyDepthsThatAreShownAndDrawnTakeHits)
{
    int top = 0;
    // The expected state: hiding a layer and moving the top are independent, and a layer hidden
    // while it is not drawn must still be hidden when it is drawn again. With top 2 and layer 1
    // hidden, depths 0 and 2 take hits and 1, 3 and 4 do not.
    bool isShown[5] = {true, true, true, true, true};
    m_Manager->SetTopDepth(top);
    // Default seeded, so every run takes the same 200 steps and a failing step can be found again.
    std::minstd_rand random;
    for (int step = 0; step < 200; ++step) {
        const int depth = int(random() % 5);
        if (random() % 2)
            m_Manager->SetTopDepth(top = depth);
        else
            m_Manager->ShowLayer(depth, isShown[depth] = random() % 2);
        for (int i = 0; i < 5; ++i) {
            const UIDepthCamera& record = *m_Manager->GetUICameraByDepth(i);
            // There is no lower bound to check: the five depths up to any top reach down to 0.
            ASSERT_EQ(record.m_ui_focus->IsFocus, i <= top && isShown[i]) << i << ", step " << step;
            ASSERT_EQ(record.m_mask_root_focus->GetEnabled(), i <= top && isShown[i]) << i << ", step " << step;
        }
    }
}

TEST_F(UIRootTest, ALayerThatIsShownTakesHitsAsSoonAsItsCameraIsOn)
{
    // Nobody has said yet which depths are drawn, so the camera's own switch decides, and it is
    // off at first.
    m_Manager->ShowLayer(0, true);
    EXPECT_FALSE(m_Manager->GetUICameraByDepth(0)->m_ui_focus->IsFocus);
    m_Manager->GetCameraByDepth(0)->SetEnabled(true); // as the root of a game may have it from its template
    m_Manager->ShowLayer(0, true);
    EXPECT_TRUE(m_Manager->GetUICameraByDepth(0)->m_ui_focus->IsFocus);

    m_Manager->ChangeUIDepth(View("Map"), "Map", MaskType::MT_None, 1);
    m_Manager->SetTopDepth(1);
    // Once SetTopDepth has drawn the depth, the gate must follow that and not the camera's switch.
    // Otherwise showing the layer while the camera is off would leave it closed after the camera
    // is back on.
    m_Manager->GetCameraByDepth(1)->SetEnabled(false); // hidden and shown while a script has it off
    m_Manager->ShowLayer(1, false);
    m_Manager->ShowLayer(1, true);
    m_Manager->GetCameraByDepth(1)->SetEnabled(true);
    EXPECT_EQ(Tap(), "Map ");
}

TEST_F(UIRootTest, AHiddenBackgroundIsNeitherDrawnNorHit)
{
    SceneObject* background = At(View("Shop")->GetOwner(), "BGCanvas");
    auto* raycaster = background->Add<Raycaster>();
    // Hidden first, so that the second pass shows that both the layer and the hits come back.
    for (bool isShown : {false, true}) {
        UILayerManagerHelper::ShowUIBackgroundCanvas(background->Get<Canvas>(), raycaster, isShown);
        EXPECT_EQ(background->GetLayer(), LayerByName(isShown ? "UIBackground" : "UIInvisible"));
        EXPECT_EQ(raycaster->GetEnabled(), isShown);
    }
}

TEST_F(UIRootTest, MasksKeepTheAlphaOfTheirType)
{
    UIView* view = View("Shop");
    struct {
        int depth, type;
        float alpha;
    } cases[] = {{2, 1, 0.75f}, {2, 3, 0.35f}, {2, 7, 0.35f}, {2, 4, 0}, {0, 1, 0}, {-1, 1, 0.75f}};
    // Types 1, 3 and 4 are the default, the less black and the blur mask. 7 is no MaskType and is
    // expected at 0.35, the value that the row before it left. Depths 0 and -1 reach the same
    // record, yet type 1 gives 0 for the first and 0.75 for the second: the depth asked for
    // decides, not the record found.
    for (auto& c : cases) {
        m_Manager->ChangeUIDepth(view, "Shop", MaskType(c.type), c.depth);
        EXPECT_EQ(m_Manager->GetUICameraByDepth(c.depth)->m_alpha, c.alpha) << c.depth << " " << c.type;
    }
    TakeComplaints();
    // Three ways to fail, each with its own complaint: no view, a depth past the end, and a view
    // that has lost its BGCanvas.
    m_Manager->ChangeUIDepth(nullptr, "Shop", MaskType::MT_None, 1);
    m_Manager->ChangeUIDepth(view, "Shop", MaskType::MT_None, 9);
    DestroyNow(At(view->GetOwner(), "BGCanvas"));
    m_Manager->ChangeUIDepth(view, "Shop", MaskType::MT_None, 1);
    EXPECT_EQ(TakeComplaints(),
              "[UI] UILayerManagerHelper:ChangeUIDepth, view is null\n"
              "[UI] UILayerManagerHelper:ChangeUIDepth, cant find depth camera 9\n"
              " [UI] UILayerManagerHelper:SetParent, UIController Prefab  Shop  Cannot Find BGCanvas!\n");
}

TEST_F(UIRootTest, TheBlurShowsWhatLiesBelowIt)
{
    m_Manager->UpdateDepthCameras(3, 1);
    // No view is open in depth 3, so the blur is held for the next one to open and shows already.
    m_Manager->RefreshBlurMask(3); // the lower depths must be drawn for it
    EXPECT_EQ(TracedBlur::s_Trace, "refresh depth_3 ");
    EXPECT_EQ(Drawn(), "0* 1 2 3 ");
    const Transform* mask = m_Manager->GetUICameraByDepth(3)->m_mask_root->GetTransform();
    // The blur is the last child of the mask's root, and it has to fill the screen.
    ASSERT_EQ(mask->ChildCount(), 2);
    auto* blur = dynamic_cast<UiTransform*>(mask->Child(1));
    EXPECT_EQ(blur->GetLocalRect().Size(), Vec2(1920, 1080));
    m_Manager->RefreshBlurMask(0);
    // Empties the trace too, so the next check sees only what a depth past the end causes, which
    // is nothing.
    EXPECT_EQ(std::exchange(TracedBlur::s_Trace, ""), "refresh depth_3 clean ");
    m_Manager->RefreshBlurMask(9);
    EXPECT_EQ(TracedBlur::s_Trace, "");
}

TEST_F(UIRootTest, TheBlurComesAndGoesWithTheDialogsThatAskedForIt)
{
    m_Lua->SetGlobal("root", Value::From(std::shared_ptr<UILayerManagerHelper>(std::shared_ptr<void>(), &*m_Manager)));
    for (const char* name : {"hero", "shop", "ranking"}) {
        m_Lua->SetGlobal(name, View(name));
        // A new view is open, and each step has to decide for itself when one opens.
        Run(std::string(name) + ":SetShow(false)");
    }
    // The blur is asked for last, when the view is already open in its depth, so it belongs to
    // that view. Closing lowers the top to the depth below.
    Run(R"(function open(view, depth, blurs)
               root:ChangeUIDepth(view, "", blurs and MaskType.MT_BlurMask or MaskType.MT_Default, depth)
               root:SetTopDepth(depth)
               view:SetShow(true)
               if blurs then root:RefreshBlurMask(depth) end
           end
           function close(view, depth) view:SetShow(false) root:SetTopDepth(depth - 1) end)");
    auto behind = [] { // which depth the player sees the blur
        const SceneObject* mask = Scenes::Find("BlurMask");
        if (!mask || !mask->Get<RawImage>()->GetEnabled())
            return std::string();
        // Two parents up: the blur lies in the mask's root, and that lies in the depth.
        return mask->GetTransform()->GetParent()->GetParent()->GetOwner()->GetName();
    };
    // Each row goes on from the state the rows before it left, so adding or moving one changes
    // what later ones test. In the fourth row hero asks for a blur in depth 1 and then shop in
    // depth 2; the later one has it. Closing shop in the fifth gives it back to depth 1, because
    // hero is still open and its request still stands.
    const std::pair<const char*, const char*> steps[] = {
        {"open(hero, 1, true)", "depth_1"},
        {"close(hero, 1) open(ranking, 1)", ""}, // the next window at the same place
        {"close(ranking, 1) open(hero, 1, true) close(hero, 1) open(ranking, 2)", ""}, // or above it
        {"close(ranking, 2) open(hero, 1, true) open(shop, 2, true)", "depth_2"},
        {"close(shop, 2)", "depth_1"},
        {"open(ranking, 2)", "depth_1"},
        {"root:SetTopDepth(0)", ""}, // everything is put aside for a while
        {"root:SetTopDepth(2)", "depth_1"},
        {"close(ranking, 2) open(shop, 2, true) root:ShowLayer(2, false)", "depth_1"},
        {"root:ShowLayer(2, true)", "depth_2"},
        {"root:RefreshBlurMask(0)", "depth_1"}, // the shop needs it no more
        {"hero:SetShow(false)", ""},
        {"hero:SetShow(true)", "depth_1"},
        // A tip in the dialog's depth neither takes its blur nor keeps it, whichever of them comes first.
        {"root:ChangeUIDepth(ranking, '', MaskType.MT_None, 1) ranking:SetShow(true)", "depth_1"},
        {"root:RefreshBlurMask(0)", ""},
        {"hero:SetShow(false) root:ChangeUIDepth(hero, '', MaskType.MT_BlurMask, 1) root:RefreshBlurMask(1)",
         "depth_1"},
        {"hero:SetShow(true) ranking:SetShow(false)", "depth_1"},
        {"ranking:SetShow(true)", "depth_1"},
        {"root:ChangeUIDepth(ranking, '', MaskType.MT_None, 1) hero:SetShow(false)", ""},
        {"hero:SetShow(true)", "depth_1"},
        {"close(ranking, 1) close(hero, 1) close(shop, 2) root:SetTopDepth(2) root:RefreshBlurMask(2)",
         "depth_2"}, // before it opens
        {"open(shop, 2)", "depth_2"},
        {"close(shop, 2)", ""},
        {"open(ranking, 2)", ""},
    };
    for (auto& [script, depth] : steps) {
        Run(script);
        // Views that open or close on their own are noticed in the next frame, so the blur is
        // looked at only after one.
        Frames(1);
        EXPECT_EQ(behind(), depth) << script;
    }
}

TEST_F(UIRootTest, ATemplateThatLacksADepthMovesTheLaterOnesDown)
{
    m_Manager->Dispose();
    ResRequestPtr request = Manager().SyncLoadAsset("GlobalUIRoot.prefab", LoadType::SceneObject);
    // The depth has to be gone from the instance before the manager is built over it.
    DestroyNow(At(request->ObjAs<SceneObject>(), "UICameras/depth_2"));
    TakeComplaints();
    m_Manager.emplace(4, request);
    EXPECT_EQ(TakeComplaints(), " [UI] UILayerManagerHelper, Cannot Find depth_2  in GlobalUIRoot\n");
    // A maximum of 4 takes depth_0 to depth_3. Without depth_2 the places 0, 1 and 2 hold the
    // numbers 0, 1 and 3, and place 3 is past the end.
    EXPECT_EQ(m_Manager->GetUICameraByDepth(2)->m_index, 3);
    EXPECT_EQ(m_Manager->GetUICameraByDepth(3), nullptr);
    m_Manager.emplace(4, nullptr); // nothing is built, and everything may be called
    m_Manager->SetTopDepth(0);
    m_Manager->ChangeUIDepth(View("Shop"), "Shop", MaskType::MT_None, 0);
    m_Manager->RefreshBlurMask(1);
}

TEST_F(UIRootTest, ALockTakesEveryTouch)
{
    m_Manager->ChangeUIDepth(View("Shop"), "Shop", MaskType::MT_None, 0);
    m_Manager->SetTopDepth(0);
    UILockManagerHelper lock(&*m_Manager);
    EXPECT_EQ(Tap(), "Shop ");
    lock.Lock();
    lock.Lock();
    EXPECT_EQ(Tap(), "");
    // One call ends both locks.
    lock.UnLock();
    EXPECT_EQ(Tap(), "Shop ");
    // Relies on the search passing over objects that are switched off, since the sign is in the
    // panel all along.
    auto isBusy = [] { return Scenes::Find("BusyEffect") != nullptr; };
    lock.SetHighDepthObjectActive(true, false);
    EXPECT_FALSE(isBusy());
    lock.SetHighDepthObjectActive(true, true);
    EXPECT_TRUE(isBusy());
    lock.Dispose();
    // The panel is looked for only after a frame, when its destruction has taken effect. The lock
    // object outlives it, and the call below must do no harm.
    Engine::RunFrame();
    EXPECT_EQ(Scenes::Find("LockPanel"), nullptr);
    lock.Lock();
}

TEST_F(UIRootTest, BlackSidesCoverWhatIsOutsideTheSafeArea)
{
    UIResolutionHelper resolution(&*m_Manager);
    // Sizes the image as a script would, through the transform it is handed, and looks for the
    // result on the canvas.
    resolution.GetRTOfLeftBlackImage()->SetSize(0, 40);
    EXPECT_NE(TreeDump::Canvases().find("imgLeft (0 0 68 1080)"), std::string::npos) << TreeDump::Canvases();
    resolution.SetBlackSideVisible(false);
    // The dump leaves out what is hidden, so even the name must be gone.
    EXPECT_EQ(TreeDump::Canvases().find("imgLeft"), std::string::npos);
    resolution.Dispose();
}
