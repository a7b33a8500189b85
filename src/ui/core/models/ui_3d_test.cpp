/*
 * Exercises the module pool, the order of shown modules, their input, camera and script bindings
 * with small templates. The fixture builds a canvas with two areas that can take drags; ShowHero
 * borrows a module, loads the hero and shows it over one of them. Many checks then read whether a
 * module's camera runs, whether an area takes input, and where the camera stands. Frames lets time
 * pass, after which destroyed objects are gone. TakeComplaints hands over what was logged and
 * empties the log, so some tests call it beforehand to drop older messages.
 */
#include "engine/device/input.h"
#include "src/ui/core/components/template_loaders.h"
#include "src/ui/core/input/empty_image.h"
#include "src/ui/core/input/input_manager.h"
#include "src/ui/core/models/ui_3d_manager.h"
#include "src/ui/core/ui_core_test_base.h"
#include "src/ui/core/ui_helper.h"
#include "src/ui/core/ui_layer_manager_helper.h"

#include <random>

using namespace tessel;

class UI3DTest : public UiCoreTest {
protected:
    UI3DTest()
    {
        // The eye stands 4 away from the target at the same height, so seen from above its start
        // direction is (0, -4); the turning tests count on both.
        PlaceTemplates({{"hero.prefab", R"({ "name": "Hero", "children": [ { "name": "Head" } ] })"},
                        {"hero_cam.prefab", R"({ "name": "Cam", "children": [
                            { "name": "Cam", "transform": { "LocalPosition": [0, 1, -4] } },
                            { "name": "Cam.Target", "transform": { "LocalPosition": [0, 1, 0] } } ] })"}});
        auto* canvas = new SceneObject("Canvas");
        canvas->Add<UiTransform>();
        canvas->Add<Canvas>()->SetWorldCamera((new SceneObject("UICamera"))->Add<Camera>());
        canvas->Add<Raycaster>();
        for (auto*& graphic : m_Graphics) {
            auto* object = new SceneObject("Area");
            object->Add<UiTransform>()->SetParent(canvas->GetTransform(), false);
            graphic = object->Add<EmptyImage>();
            object->Add<UIComponentFor3D>();
        }
    }
    static UI3DModule* Borrow() { return UIHelper::CreateUI3DModule("Shop"); }
    UI3DModule* ShowHero(int graphic = 0, std::optional<float> limit = {})
    {
        UI3DModule* module = Borrow();
        module->Init("hero.prefab", limit);
        module->Show("hero_cam.prefab", 30, m_Graphics[graphic], 3);
        return module;
    }
    static bool IsDrawn(UI3DModule* module) { return module->GetK4V3DViewControl()->m_3d_camera->IsRunning(); }
    bool TakesInput(int graphic) { return m_Graphics[graphic]->GetOwner()->Get<UIComponentFor3D>()->m_isCanOperation; }
    static Vec3 Eye(UI3DModule* module) { return module->GetK4V3DViewControl()->CamCtrl->CamTrans->GetLocalPosition(); }

    EmptyImage* m_Graphics[2];
};

TEST_F(UI3DTest, ThreeScreensBorrowAndAFourthGetsNone)
{
    UI3DModule* modules[] = {Borrow(), Borrow(), Borrow()};
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(modules[i]->ModuleIndex, i);
    TakeComplaints();
    EXPECT_EQ(Borrow(), nullptr);
    EXPECT_EQ(TakeComplaints(), "[ui] UI3DModule CreateUI3DModule Error for Shop\n"
                                "The screens share a few modules: call Release on each that is no longer needed\n");
    modules[1]->Release();
    EXPECT_EQ(Borrow(), modules[1]);
}

TEST_F(UI3DTest, OnlyTheLatestShownModuleIsDrawnAndTakesInput)
{
    UI3DModule *first = ShowHero(0), *second = ShowHero(1);
    EXPECT_FALSE(IsDrawn(first) || TakesInput(0));
    EXPECT_TRUE(IsDrawn(second) && TakesInput(1));
    EXPECT_EQ(first->GetK4V3DViewControl()->m_3d_camera->GetDepth(), 35);
    SceneObject* hero = At(second->GetOwner(), "Model/Hero");
    EXPECT_EQ(At(hero, "Head")->GetLayer(), LayerByName("UI3DModule1"));
    // What is loaded into the model later has to land in the module's layer as well, or its camera
    // would not draw it.
    hero->Add<EffectLoader>()->LoadNow("hero");
    EXPECT_EQ(At(hero, "Hero/Head")->GetLayer(), LayerByName("UI3DModule1"));
    second->Hide();
    EXPECT_TRUE(IsDrawn(first) && TakesInput(0));
    EXPECT_FALSE(IsDrawn(second) || TakesInput(1));
    EXPECT_EQ(hero->GetLayer(), LayerByName("UIInvisible"));
    Frames(1);
    EXPECT_EQ(Scenes::Find("Cam"), nullptr); // only its places were needed

    first->Show("hero_cam.prefab", 30, m_Graphics[1], 3); // moves over to another graphic
    EXPECT_FALSE(m_Graphics[0]->GetOwner()->Get<UIComponentFor3D>()->onDrag);
    EXPECT_TRUE(m_Graphics[1]->GetOwner()->Get<UIComponentFor3D>()->onDrag);
}

// Plays 500 steps against a plain model of the rules: shown mirrors the manager's list, in which a
// module shown again keeps its place. Of the seven choices, 0 to 3 show, 4 loads a new model, 5
// hides and 6 releases; 0 also borrows first while fewer than three are lent.
TEST_F(UI3DTest, InWhateverOrderModulesComeAndGoTheLatestShownOneIsDrawnAndTurned)
{
    struct Lent {
        UI3DModule* m_Module;
        int m_Graphic = -1; // hidden
    };
    std::vector<Lent> lent;
    std::vector<UI3DModule*> shown;
    std::minstd_rand random;
    for (int step = 0; step < 500; ++step) {
        const int choice = int(random() % 7), graphic = int(random() % 2);
        // With none lent, a module is borrowed whatever the choice is, since the rest of the step
        // needs one; with 6 it goes straight back.
        if (lent.empty() || (choice == 0 && lent.size() < 3)) {
            lent.push_back({Borrow()});
            lent.back().m_Module->Init("hero.prefab", {});
        }
        const size_t place = random() % lent.size();
        Lent& one = lent[place];
        if (choice < 4) {
            one.m_Module->Show("hero_cam.prefab", 30, m_Graphics[one.m_Graphic = graphic], 3);
            if (std::ranges::count(shown, one.m_Module) == 0)
                shown.push_back(one.m_Module);
        } else if (choice == 4) {
            one.m_Module->Init("hero.prefab", 100);
        } else {
            choice == 5 ? one.m_Module->Hide() : one.m_Module->Release();
            // Done before the erase below, after which the reference no longer stands for this
            // entry.
            one.m_Graphic = -1;
            std::erase(shown, one.m_Module);
            if (choice == 6)
                lent.erase(lent.begin() + long(place));
        }
        // A frame passes on every tenth step, so the checks also run while destroyed models may
        // still wait for the frame to end.
        if (step % 10 == 0)
            Frames(1);
        const UIComponentFor3D* input = nullptr;
        for (const Lent& each : lent) {
            const bool isOnTop = !shown.empty() && each.m_Module == shown.back();
            ASSERT_EQ(IsDrawn(each.m_Module), isOnTop) << step;
            // The last child is the newest model; replaced ones may still hang before it. Its
            // layer follows being shown, not being on top.
            const Transform* models = each.m_Module->m_model_parent.Get();
            ASSERT_EQ(models->Child(models->ChildCount() - 1)->GetOwner()->GetLayer(),
                      LayerByName(each.m_Graphic < 0 ? "UIInvisible" : each.m_Module->m_strNameKey))
                << step;
            if (!isOnTop)
                continue;
            K4V3DViewControl* control = each.m_Module->GetK4V3DViewControl();
            ASSERT_TRUE(control->m_2d_graphic->IsRunning()) << step;
            input = m_Graphics[each.m_Graphic]->GetOwner()->Get<UIComponentFor3D>();
            ASSERT_TRUE(input->onDrag == decltype(input->onDrag)(control, &K4V3DViewControl::RotatePlayer)) << step;
        }
        for (EmptyImage* area : m_Graphics) {
            auto* each = area->GetOwner()->Get<UIComponentFor3D>();
            ASSERT_EQ(each->m_isCanOperation, each == input) << step;
        }
    }
}

// The anchor is added after the button and lies in the same place. It would be hit first if its
// image took hits, and the button could not be pressed.
TEST_F(UI3DTest, AButtonInTheMiddleOfTheGraphicStaysInReach)
{
    auto* button = new SceneObject("Button");
    button->Add<UiTransform>()->SetParent(m_Graphics[1]->GetTransform(), false);
    button->Add<EmptyImage>();
    ShowHero(1);
    std::vector<SceneObject*> hits;
    InputHelper::RaycastUI({960, 540}, hits);
    ASSERT_FALSE(hits.empty());
    EXPECT_EQ(hits[0], button);
}

// Two heroes in one place: the old one goes when the new one is there.
TEST_F(UI3DTest, ModulesOverOneGraphicLeaveEachOtherAlone)
{
    // Drags by 40 along x over the shared area and tells whether the module's camera moved, so
    // false means that the drag went elsewhere or was not allowed.
    auto turnedByDrag = [this](UI3DModule* module) {
        const Vec3 before = Eye(module);
        PointerPlayer::Drag({700, 540}, {740, 540}); // beside the other graphic
        return Eye(module) != before;
    };
    UI3DModule *old = ShowHero(), *fresh = ShowHero();
    fresh->Show("hero_cam.prefab", 30, m_Graphics[0], 3);
    EXPECT_TRUE(turnedByDrag(fresh));
    EXPECT_FALSE(turnedByDrag(old));
    // The callbacks belong to the newer module by now, so UnregisterCallback of the old one has to
    // leave them.
    old->Release();
    EXPECT_TRUE(turnedByDrag(fresh));
    EXPECT_TRUE(fresh->GetK4V3DViewControl()->m_2d_graphic->IsRunning());

    UI3DModule* still = Borrow();
    still->Init("hero.prefab", {});
    // Turning is off for this one. The component is shared, so the flag must be set back when the
    // other module comes on top again.
    still->Show("hero_cam.prefab", 30, m_Graphics[0], 3, true, true, false);
    EXPECT_FALSE(turnedByDrag(still));
    still->Hide();
    EXPECT_TRUE(turnedByDrag(fresh)); // as it was shown
    EXPECT_TRUE(fresh->GetK4V3DViewControl()->m_2d_graphic->IsRunning());
    fresh->Hide();
    EXPECT_FALSE(turnedByDrag(fresh));
}

TEST_F(UI3DTest, AShownModuleShowsItsNewModelWithinTheNewLimit)
{
    UI3DModule* module = ShowHero();
    module->Init("hero.prefab", 100);
    EXPECT_EQ(module->m_model_parent->Child(module->m_model_parent->ChildCount() - 1)->GetOwner()->GetLayer(),
              LayerByName("UI3DModule0"));
    // 200 would turn far beyond the limit; 100 allows 35 degrees to each side.
    module->GetK4V3DViewControl()->RotatePlayer({200, 0});
    EXPECT_NEAR(std::abs(SignedAngle({0, -4}, {Eye(module).x, Eye(module).z})), 35, 0.01f);
    module->Hide();
    module->Init("hero.prefab", {});
    Frames(1);
    EXPECT_EQ(module->m_model_parent->Child(0)->GetOwner()->GetLayer(), LayerByName("UIInvisible"));
}

// What a script in the loaded template or another listener does.
TEST_F(UI3DTest, WhatHappensWhileItsTemplatesLoadCounts)
{
    Borrow()->Release();
    TakeComplaints();
    const auto during = [&](const char* name, const std::function<void(UI3DModule*)>& happens) {
        auto* module = Borrow();
        bool hasHappened = false;
        Manager().m_OnLoadedResource = [&](const ResRequestPtr& request) {
            if (request->m_Name == name && !std::exchange(hasHappened, true))
                happens(module);
        };
        module->Init("hero.prefab", {});
        module->Show("hero_cam.prefab", 30, m_Graphics[0], 3);
        // The handler refers to locals of this lambda and must not outlive them.
        Manager().m_OnLoadedResource.Clear();
        return module;
    };
    const auto models = [](UI3DModule* module) { return module->m_model_parent->ChildCount(); };

    UI3DModule* module = during("hero.prefab", [](UI3DModule* same) { same->Init("hero.prefab", 100); });
    EXPECT_EQ(models(module), 1);
    EXPECT_TRUE(IsDrawn(module));
    module->Release();
    module = during("hero_cam.prefab", [](UI3DModule* same) { same->Hide(); });
    EXPECT_FALSE(IsDrawn(module));
    module->Release();
    // The inner Show wins: when the outer one goes on, its turn is over and the first area gets
    // nothing.
    module = during("hero_cam.prefab", [&](UI3DModule* same) { same->Show("hero_cam.prefab", 30, m_Graphics[1], 3); });
    EXPECT_TRUE(IsDrawn(module) && TakesInput(1) && !TakesInput(0));
    module->Release();
    EXPECT_EQ(TakeComplaints(), "");
    // With the graphic gone, the second check in Show logs an error, and the camera object that
    // was loaded still has to go.
    during("hero_cam.prefab", [&](UI3DModule*) { DestroyNow(m_Graphics[0]->GetOwner()); });
    EXPECT_NE(TakeComplaints(), "");
    Frames(1);
    EXPECT_FALSE(Scenes::Find("Cam"));
}

TEST_F(UI3DTest, AfterATeardownALateReleaseEndsItsModule)
{
    Ref<UI3DModule> old = ShowHero();
    UIHelper::RemoveAllUI3DModules();
    EXPECT_FALSE(IsDrawn(old.Get()) || TakesInput(0));
    UI3DModule* fresh = ShowHero(1);
    EXPECT_EQ(fresh->ModuleIndex, 0);
    // The teardown emptied m_all, so the manager doesn't find this module there and destroys it
    // instead of pooling it.
    old->Release();
    Frames(2);
    EXPECT_FALSE(old);
    EXPECT_TRUE(IsDrawn(fresh));
    EXPECT_EQ(Borrow()->ModuleIndex, 1);
    EXPECT_EQ(Borrow()->ModuleIndex, 2);
    EXPECT_EQ(Borrow(), nullptr);
}

TEST_F(UI3DTest, ANewRootOfTheUIGetsNewModules) // scripts that start anew make one
{
    std::optional<UILayerManagerHelper> root;
    for (int start = 0; start < 3; ++start) {
        if (root)
            root->Dispose(); // ends with the frame
        root.emplace(5, Sync("GlobalUIRoot.prefab", LoadType::SceneObject));
        const Ref<UI3DModule> modules[] = {Borrow(), Borrow(), Borrow()};
        // The second round checks before the previous root has ended; the others let a frame pass
        // first, which the new modules must outlive.
        Frames(start == 1 ? 0 : 1);
        for (auto& module : modules) {
            ASSERT_TRUE(module) << start;
            EXPECT_TRUE(module->GetTransform()->IsChildOf(UILayerManagerHelper::UIRoot.Get())) << start;
        }
    }
    root->Dispose();
}

TEST_F(UI3DTest, DragsTurnTheCameraAroundTheModelWithinItsLimit)
{
    UI3DModule* module = ShowHero(0, 100); // 35 degrees to each side
    EXPECT_LT(glm::distance(Eye(module), Vec3(0, 1, -4)), 0.001f);
    K4V3DViewControl* control = module->GetK4V3DViewControl();
    auto turn = [&] { return SignedAngle({0, -4}, {Eye(module).x, Eye(module).z}); };
    control->RotatePlayer({10, 0});
    EXPECT_NEAR(std::abs(turn()), 7, 0.01f);
    // Which way counts as positive is left open: the sign of the first drag serves for the rest.
    const float side = turn() > 0 ? 1.0f : -1.0f;
    // The first 10 turned by 7 degrees, so 60 more would make 7 + 42 = 49, but it stops at 35.
    control->RotatePlayer({60, 0});
    EXPECT_NEAR(turn() * side, 35, 0.01f);
    control->RotatePlayer({10, 0});
    EXPECT_NEAR(turn() * side, 35, 0.01f);
    control->RotatePlayer({-200, 0});
    EXPECT_NEAR(turn() * side, -35, 0.01f);
    // Neither counts: the first is tiny, the second goes more along y than x. Turning by 0.5 * 0.7
    // = 0.35 would already fail the check.
    control->RotatePlayer({0.5f, 0});
    control->RotatePlayer({5, 8});
    EXPECT_NEAR(turn() * side, -35, 0.01f);
    EXPECT_NEAR(glm::distance(Eye(module), Vec3(0, 1, 0)), 4, 0.001f);

    control->CamCtrl->TargetTrans->SetLocalPosition({0, 1.6f, 0}); // a script looks him in the face
    for (float way : {10, -10, 10})
        control->RotatePlayer({way, 0});
    EXPECT_NEAR(Eye(module).y, 1.6f, 0.001f);
}

TEST_F(UI3DTest, PinchesZoomAndTheProjectionFollowsTheGraphic)
{
    UI3DModule* module = ShowHero();
    K4V3DViewControl* control = module->GetK4V3DViewControl();
    Camera* camera = control->m_3d_camera.Get();
    // Measures the projection without zoom, then puts the camera's own back, so zoom gives 1 for
    // an unzoomed picture.
    const float plain = [&] {
        Matrix bent = camera->GetProjection();
        camera->ResetProjection();
        const float height = camera->GetProjection()[1][1];
        camera->SetProjection(bent);
        return height;
    }();
    auto zoom = [&] { return camera->GetProjection()[1][1] / plain; };
    EXPECT_FLOAT_EQ(zoom(), 1);
    EXPECT_NEAR(camera->GetProjection()[2][0], 0, 0.001f);
    PointerPlayer::Pinch({960, 540}, 200, 170);
    EXPECT_NEAR(zoom(), 0.8f, 0.001f); // 0.3 smaller, held at the least
    PointerPlayer::Pinch({960, 540}, 200, 300);
    EXPECT_NEAR(zoom(), 1.513f, 0.001f);

    control->HandlePlayerUpDown(-1000);
    // Far less than 1000: the shift is held at a bound that depends on the zoom, here 287.47 + 160
    // = 447.47; at zoom 1 the same sum would be 350.
    EXPECT_NEAR(control->m_2d_graphic->GetTransform()->GetLocalPosition().y, 1.513f * 190 + 160, 0.01f);
    m_Graphics[0]->GetRect()->SetAnchoredPosition({480, 0}); // a quarter of the screen to the right
    Frames(1);
    // The screen's width spans 2 in projection units, so a quarter of it is 0.5.
    EXPECT_NEAR(camera->GetProjection()[2][0], -0.5f, 0.001f);
}

// Tests the input component with no module: the callbacks write a trace, and each drag takes out
// what it left there.
TEST_F(UI3DTest, DragsGoWhereTheirDirectionSays)
{
    std::string trace;
    auto* input = m_Graphics[0]->GetOwner()->Get<UIComponentFor3D>();
    input->m_isCanOperation = true;
    input->onDrag = [&](Vec2 delta) { trace += "turn " + NumberText(delta.x) + " "; };
    input->onPlayerUpDown = [&](float delta) { trace += "shift " + NumberText(delta) + " "; };
    auto drag = [&](Vec2 delta) {
        auto event = std::make_shared<PointerEvent>();
        event->m_Delta = delta;
        input->OnPointer(PointerKind::Drag, event);
        return std::exchange(trace, "");
    };
    // {3, 4} still turns though y is larger, while {1, 5} shifts. With turning off, the first is
    // dropped and not taken as a shift.
    EXPECT_EQ(drag({3, 4}), "turn 3 ");
    EXPECT_EQ(drag({1, 5}), "shift 5 ");
    EXPECT_EQ(drag({0.5f, 0.5f}), "turn 0.5 ");
    input->CanRot(false);
    EXPECT_EQ(drag({3, 4}), "");
    input->m_isCanOperation = false;
    EXPECT_EQ(drag({1, 5}), "");
}

TEST_F(UI3DTest, ScriptsLeaveOutWhatTheyDoNotNeed)
{
    m_Lua->SetGlobal("area", m_Graphics[0]);
    Run("module = UIHelper.CreateUI3DModule('Shop') module:Init('hero.prefab') "
        "module:Show('hero_cam.prefab', 30, area, 2) module:OnUIControllerDepthChange(4)");
    EXPECT_EQ(Run("return tostring(module.Params.m_LimitRotateAngle)"), "-1");
    auto* module = dynamic_cast<UI3DModule*>(m_Lua->Global("module").To<Component*>());
    ASSERT_TRUE(module);
    // The later depth counts: 4 * 10 + 5 = 45, in place of 25 from Show.
    EXPECT_EQ(module->GetK4V3DViewControl()->m_3d_camera->GetDepth(), 45);
    TakeComplaints();
    // Show is refused before it loads anything, so its one message comes first, then those of the
    // failed load.
    Run("module:Show('hero_cam.prefab', 30, nil, 2) module:Init('missing.prefab')");
    EXPECT_EQ(TakeComplaints(),
              "[UI3DModuleBase][Show] 2d_graphic is null\ncan not find asset :missing.prefab\n"
              " UIHelper GetGameObject null  missing.prefab\nUI3DModuleBase Init3DModel error:missing.prefab\n");
}
