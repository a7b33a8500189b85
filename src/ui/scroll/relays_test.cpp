/*
 * Plays touches on a scrollable content and compares the text that the callbacks leave in the
 * script variable `heard`, together with how far the content has moved. One test drags on a button
 * whose UIDrag hands the movement to the scroll rect, the other works through a PassEventComponent
 * laid over it all. The fixture leaves that catcher inactive, so a test must switch it on.
 */
#include "src/ui/scroll/scroll_test_base.h"

namespace {

// A tall content with a button in the view's middle; a catcher may lie over all.
class Relays : public ScrollViewTest {
protected:
    Relays()
    {
        ShowView(R"({ "type": "CanvasGroup" })", "",
                 R"(, { "name": "Catcher", "active": false, "rect": { "SizeDelta": [600, 600] },
            "components": [ { "type": "Image" }, { "type": "PassEventComponent" } ] })");
        EXPECT_EQ(Run(R"(heard = ""
            scroll.Content:SetSize(1, 3000)
            button = root.Transform:Find("View/Row").Owner
            button.Active = true
            button.Transform:SetParent(scroll.Content)
            button:Add("Button").OnClick = function() heard = heard .. "pressed " end
            UIEventTriggerListener.Get(button).onClick = function(go) heard = heard .. go.Name .. " " end
            drag, catcher = button:Get("UIDrag"), root.Transform:Find("Catcher").Owner:Get("PassEventComponent")
            catcher:SetClickCallback(function() heard = heard .. "passed " end))"),
                  "");
        Step();
    }
    float Scrolled() const { return m_Scroll->GetContent()->GetAnchoredPosition().y; }
};

TEST_F(Relays, ADragThatBeginsOnAButtonScrollsAndDoesNotClick)
{
    Run("drag.mDrag = drag drag.mBeginDrag = button:Get('UIEventTriggerListener')"); // rings do no harm
    Run("UILongPressTriggerListener.Get(button).onLongPress = function() heard = heard .. 'held ' end");
    Push({0, 100}, 0);
    EXPECT_NEAR(Scrolled(), 100, 0.1f);
    // Nothing was heard, so the answer starts with the space that follows an empty string.
    EXPECT_EQ(Ask("heard, drag.ScrollViewRect == scroll, drag.DynamicScrollView, drag.ScalableSR"), " true nil nil");
    Run("drag.EnableClickWhenDrag = true");
    Push({0, 100}, 30);
    EXPECT_EQ(Ask("heard"), "held pressed ");
}

TEST_F(Relays, ACatcherPassesClicksAndDragsAsDeepAsItMay)
{
    Run("catcher.Owner.Active = true");
    tessel::PointerPlayer::Tap(kMiddle);
    tessel::PointerPlayer::Pinch(kMiddle, 100, 300);
    // Finger 1 takes over the relayed drag of finger 0; neither may click, even though finger 0
    // leaves last.
    for (int finger : {0, 1})
        for (float way : {0.0f, 20.0f})
            Touch(kMiddle + Vec2(way, 0), finger);
    Lift(1);
    Lift(0);
    Push({0, 100}, 30);
    EXPECT_EQ(Ask("heard"), "passed Row ");
    EXPECT_NEAR(Scrolled(), 100, 0.1f);

    // The catcher reaches from y 240 to 840, so only the way from 560 to 660 counts: 100 more
    // makes 200.
    for (float y : {540.0f, 560.0f, 660.0f, 900.0f, 950.0f}) { // leaving it ends the drag
        Touch({960, y});
        m_Scroll->SetInertia(false);
    }
    Lift();
    const float scrolled = Scrolled();
    EXPECT_NEAR(scrolled, 200, 0.1f);

    // Index 0 is the catcher itself, so a click finds no target; index 1 holds no scroll rect, so
    // a drag moves nothing.
    Run("catcher:SetCheckIdx(1, 0)");
    tessel::PointerPlayer::Tap(kMiddle);
    Push({0, 100}, 0);
    EXPECT_EQ(Ask("heard"), "passed Row ");
    EXPECT_EQ(Scrolled(), scrolled);
    EXPECT_THAT(ErrorOf("catcher:PassEvent(nil, 0)"), testing::HasSubstr("\"Catcher\": there is no pointer event"));
}

} // namespace
