/*
 * Runs the resource test scene from a start without templates to the closing by a key, and counts
 * what hangs below the canvas. The component waits until the templates are placed, so the first
 * frames must pass without a complaint.
 */
#include "engine/device/input.h"
#include "engine/testing/tree_dump.h"
#include "src/ui/core/components/test_resource.h"
#include "src/ui/core/ui_core_test_base.h"

using namespace tessel;

TEST_F(UiCoreTest, TheResourceTestSceneShowsItsTemplatesUntilAKey)
{
    auto* canvas = new SceneObject("Canvas");
    canvas->Add<UiTransform>();
    canvas->Add<Canvas>();
    (new SceneObject("Test"))->Add<TestResource>();
    Frames(2); // nothing to load from yet
    std::vector<SourceFile> templates;
    for (const char* name : {"UIDemoMainController", "UILoginController", "UIDemoMatchController",
                             "UIDemoTestUI2Controller", "UIDemoRewardMsgBox"})
        templates.push_back({std::string(name) + ".prefab", R"({"name": ")" + std::string(name) + R"(", "rect": {}})"});
    PlaceTemplates(templates);
    Frames(20);
    const std::string screen = TreeDump::Canvases();
    // Five templates make six children, because the reward box is loaded twice by the helper.
    EXPECT_EQ(canvas->GetTransform()->ChildCount(), 6) << screen;
    for (const char* name : {"Main", "Login", "Match", "TestUI2", "Reward"})
        EXPECT_NE(screen.find(name), std::string::npos) << screen;

    for (int press = 0; press < 2; ++press) { // the second one finds nothing
        Input::PutKey(Key::Space);
        // Leaves a few frames for the key to be seen and the objects to go.
        Frames(4);
        EXPECT_EQ(canvas->GetTransform()->ChildCount(), 0);
        ExpectEmpty();
    }
    EXPECT_EQ(TakeComplaints(), "");
}
