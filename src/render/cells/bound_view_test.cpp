/*
 * Checks the _ScaleParam that reaches the cloak's material in a drawn frame: its numbers, which
 * camera they come from, and which renderers get it. Scripts change the offsets, while the tests
 * end, rest and add cameras between frames.
 */
#include "engine/device/screen.h"
#include "src/render/material_wishes.h"
#include "src/render/shaders/graphic_utli.h"
#include "src/render/shadows/shadows_test_base.h"

using namespace tessel;

namespace {

using BoundViewTest = ShadowsTest;

TEST_F(BoundViewTest, TheCloakLearnsItsPlaceOnTheScreen)
{
    EnterYard();
    Screen::SetResolution(800, 600, true);
    The<Camera>("YardCamera")->SetOrthographic(true);
    The<Camera>("YardCamera")->SetOrthographicSize(3); // 100 pixels a unit: the cloak spans 325…475, 250…350
    auto area = [] {
        DrawFrame();
        return The<Renderer>("Hero/hero_cloak")->GetSharedMaterial()->Get("_ScaleParam").To<Vec4>();
    };
    // 325 - 200, 250 - 200, and 350 + 200 - 50 for the height.
    EXPECT_THAT(area(), IsNear(Vec4(125, 50, 500, 0)));
    EXPECT_FALSE(The<Renderer>("Hero/hero_body")->GetSharedMaterial()->Has("_ScaleParam"));
    Run(R"(view = BoundView.Get(find('Hero'))
           assert(view == find('Hero'):Get('BoundView') and BoundView.Get(find('Stone')) and not BoundView.Get(nil))
           view.LeftOffest, view.RightOffset, view.UpOffset, view.DownOffset = -5, 999, 10, -20)");
    // 325 - 5, 250 - 20, and 350 + 10 - 230. The 999 on the right changes nothing.
    EXPECT_THAT(area(), IsNear(Vec4(320, 230, 130, 0)));
    // The height is no number now, so the last area has to stay.
    Run("view.UpOffset = 0/0");
    EXPECT_THAT(area(), IsNear(Vec4(320, 230, 130, 0)));

    DestroyNow(Scenes::Find("YardCamera"));
    // Two frames without a camera, yet one warning.
    Frames(2);
    EXPECT_EQ(TakeComplaints(), "The BoundView of \"Hero\" waits for a main camera.\n");
    MakeMainCamera()->GetTransform()->SetPosition({0, 1, -5});
    Run("view.UpOffset = 0");
    EXPECT_GT(area().z, 0);
    EXPECT_THAT(area(), testing::Not(IsNear(Vec4(320, 230, 130, 0))));
}

TEST_F(BoundViewTest, ACutsceneMeasuresWithItsOwnCamera)
{
    EnterYard();
    auto height = [] {
        DrawFrame();
        return The<Renderer>("Hero/hero_cloak")->GetSharedMaterial()->Get("_ScaleParam").To<Vec4>().z;
    };
    const float inTheGame = height();
    // No other main camera takes over, so the resting one goes on measuring.
    The<Camera>("YardCamera")->SetEnabled(false);
    EXPECT_EQ(height(), inTheGame);
    Camera* closeUp = MakeMainCamera();
    closeUp->GetTransform()->SetPosition({0, 1, -3});
    EXPECT_GT(height(), inTheGame + 100);
    // The close-up rests first, so that the view looks for a running camera and comes back to the
    // yard's.
    closeUp->SetEnabled(false);
    The<Camera>("YardCamera")->SetEnabled(true);
    EXPECT_EQ(height(), inTheGame);
}

TEST_F(BoundViewTest, AnActorThatWearsALookIsMeasuredToo)
{
    EnterYard();
    const Renderer* cloak = The<Renderer>("Hero/hero_cloak");
    Run("old = find('Hero'):Get('BoundView') old:Destroy()");
    Frames(2);
    Material& material = *cloak->GetSharedMaterial();
    // Clears what the old view wrote, so that the value found below must come from the new one.
    material.Unset("_ScaleParam");
    // Held until the end of the test: the new view starts while the material shows another shader.
    const Wish selected = MaterialWishes::Shader(material).Want(GraphicUtli::Find("K4V/Actor/Selected"));
    Run("BoundView.Get(find('Hero'))");
    DrawFrame();
    EXPECT_TRUE(material.GetValues().Has("_ScaleParam"));
}

} // namespace
