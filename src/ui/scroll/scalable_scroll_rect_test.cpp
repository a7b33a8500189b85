/*
 * Drives a 1000 unit wide Land inside a 600 unit wide Map with simulated touches and checks its
 * scale, its position and how often the callbacks ran. The tests lean on the defaults, a range of
 * 0.5 to 2 and a damping of 0.25, so 250 units of spread add 1 to the scale.
 */
#include "src/ui/scroll/scroll_test_base.h"

namespace {

class Zoom : public ScrollViewTest {
protected:
    Zoom()
    {
        Show(R"({ "name": "Map", "rect": { "SizeDelta": [600, 600] },
            "components": [ { "type": "ScalableScrollRect", "m_Content": { "ref": "Map/Land", "type": "UiTransform" } } ],
            "children": [ { "name": "Land", "rect": { "SizeDelta": [1000, 1000] }, "components": [ { "type": "Image" } ] } ] })");
        Run(R"(view = root:GetInChildren("ScalableScrollRect") land, scales, moves = view.content, 0, 0
            view.onContentScaleChanged = function() scales = scales + 1 end
            view.OnContentPosChanged = function() moves = moves + 1 end)");
        Step();
    }
    static std::string Land() { return Ask("land.AnchoredPosition.x, land.AnchoredPosition.y"); }
};

TEST_F(Zoom, TwoFingersZoomToTheLimitAndOneGoesOnWithoutAJump)
{
    for (Vec2 at : {Vec2(900, 540), Vec2(880, 540)})
        Touch(at, 0);
    for (float x : {1000.0f, 1125.0f}) // the first finger rests
        Touch({x, 540}, 1);
    EXPECT_EQ(Ask("view:IsScaling(), land.LocalScale.x"), "true 1.5");
    for (float x : {1400.0f, 1500.0f})
        Touch({x, 540}, 1);
    // Opening by 275 would add 1.1, which the limit cuts to 2; the next 100 change nothing, so
    // only two scalings were reported.
    EXPECT_EQ(Ask("land.LocalScale.x, scales, moves"), "2 2 0");
    Lift(0);
    // This move sets the new anchor, so only the 50 and 20 of the next one count.
    Touch({1490, 540}, 1);
    EXPECT_EQ(Land(), "0 0");
    Touch({1440, 560}, 1);
    EXPECT_EQ(Land(), "-50 20");
    Lift(1);
    tessel::PointerPlayer::Pinch(kMiddle, 560, 20);
    EXPECT_EQ(Ask("land.LocalScale.x"), "0.5");
    EXPECT_EQ(Land(), "0 0"); // smaller than the view: it rests by its pivot
}

TEST_F(Zoom, StopsAtTheEdgesAndPansAgainAfterADragThatWasCutOff)
{
    Run("icon = land.Owner:Clone(land) icon:Add('UIDrag')");
    Step();
    // The first end disables the view in mid drag, the second destroys the icon; either way the
    // count must return to 0, or the push below would not pan.
    for (const char* ends : {"root.Active = false", "Object.Destroy(icon)"}) {
        Touch(kMiddle);
        Touch(kMiddle + 20.0f);
        Run(ends);
        Step(); // the finger is still down
        Lift();
        Run("root.Active = true");
    }
    Push({-70, 30}, 2);
    EXPECT_EQ(Land(), "-70 30");
    // An end without a drag and a scale that is not a number must both leave the state as it is.
    Run("view:OnEndDrag(nil) view.horizontal = false view:UpdateContentScale(0 / 0)");
    Push({400, 300}, 2);
    EXPECT_EQ(Land(), "-70 200");
}

} // namespace
