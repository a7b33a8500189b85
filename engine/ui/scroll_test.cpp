/*
 * Drives a scroll view with simulated fingers and whole engine frames, and checks where its
 * content, bar, hits and pixels end up. The fixture builds the scene from a template anew for each
 * test. Most checks read the content's anchored y, which is 0 at the top end and 1600 at the
 * bottom end (2000 - 400). The last tests use the same scene for masks, groups and a grid.
 */
#include "engine/testing/ui_test_base.h"

#include "engine/device/input.h"
#include "engine/testing/picture.h"
#include "engine/ui/canvas_group.h"
#include "engine/ui/grid_layout.h"
#include "engine/ui/scroll_rect.h"

namespace tessel {

// A view of 400 x 400 in the middle of the screen (760…1160, 340…740), a content 2000 high, a bar at its right.
class ScrollTest : public UiTest {
protected:
    static void Frames(int count)
    {
        while (count-- > 0)
            Engine::RunFrame(PointerPlayer::kFrame);
    }
    // Runs a frame behind each place of the finger, so that every place counts as a step of its
    // own.
    static void Touch(float y, float x = 900)
    {
        Input::PutTouch(0, {x, y});
        Frames(1);
    }
    float Y() const { return m_Content->GetAnchoredPosition().y; }

    // The content hangs by its pivot from the top edge of the view, so scrolling down raises its
    // y.
    SceneObject* m_Root = ShowTemplate(R"({ "name": "Root", "rect": {},
        "components": [ { "type": "Canvas" }, { "type": "Raycaster" } ], "children": [
        { "name": "Scroll", "rect": { "SizeDelta": [400, 400] },
          "components": [ { "type": "ScrollRect", "Horizontal": false,
              "Content": { "ref": "Scroll/View/Content", "type": "UiTransform" },
              "Viewport": { "ref": "Scroll/View", "type": "UiTransform" },
              "VerticalBar": { "ref": "Scroll/Bar", "type": "Scrollbar" } } ], "children": [
          { "name": "View", "rect": { "SizeDelta": [400, 400] }, "components": [ { "type": "Mask" } ], "children": [
            { "name": "Content", "rect": { "AnchorMin": [0, 1], "AnchorMax": [1, 1], "Pivot": [0, 1], "SizeDelta": [0, 2000] },
              "components": [ { "type": "Image" } ] } ] },
          { "name": "Bar", "rect": { "SizeDelta": [20, 400], "AnchoredPosition": [210, 0] },
            "components": [ { "type": "Image" }, { "type": "Scrollbar", "Vertical": true,
                "Handle": { "ref": "Scroll/Bar/Handle", "type": "UiTransform" } } ],
            "children": [ { "name": "Handle", "rect": { "SizeDelta": [0, 0] } } ] } ] } ] })");
    // Looked up in m_Root, as m_Content is in m_Scroll: the three members must stay declared in
    // this order.
    ScrollRect* m_Scroll = m_Root->GetInChildren<ScrollRect>();
    UiTransform* m_Content = m_Scroll->GetContent();
};

TEST_F(ScrollTest, FollowsTheFingerAndKeepsATenthOfItsSpeedASecond)
{
    int moves = 0;
    m_Scroll->m_OnMoved.Add([&](Vec2) { ++moves; });
    Frames(2);
    EXPECT_EQ(moves, 0);
    // 300 in half a second makes the speed of 600 below.
    PointerPlayer::Drag({900, 400}, {900, 700}, 0.5f);
    const float speed = m_Scroll->GetVelocity().y;
    EXPECT_NEAR(speed, 600, 60);
    EXPECT_NEAR(Y(), 290, 25);
    moves = 0;
    Frames(60);
    // While it coasts, each frame moves the content and reports it once.
    EXPECT_EQ(moves, 60);
    EXPECT_NEAR(m_Scroll->GetVelocity().y, speed / 10, 0.1f);
}

TEST_F(ScrollTest, EndsStretchHoldOrLetGo)
{
    struct Case {
        ScrollEnds ends;
        float held, atRest;
    };
    m_Scroll->SetInertia(false);
    // The drag counts from 680, so the finger pulls the content 100 past its top end: Free follows
    // to -100, Elastic by half, Clamped not at all. Free comes last because it leaves the content
    // at -100, where a further case would start.
    for (Case c : {Case{ScrollEnds::Elastic, -50, 0}, {ScrollEnds::Clamped, 0, 0}, {ScrollEnds::Free, -100, -100}}) {
        m_Scroll->SetEnds(c.ends);
        for (float y : {700.0f, 680.0f, 580.0f})
            Touch(y);
        EXPECT_NEAR(Y(), c.held, 0.001f);
        Input::EndTouch(0);
        Frames(60);
        EXPECT_NEAR(Y(), c.atRest, 0.001f);
    }
}

TEST_F(ScrollTest, ANewBaseMovesNothingAlsoWhenStretched)
{
    for (float y : {700.0f, 680.0f, 580.0f})
        Touch(y);
    auto copy = std::make_shared<PointerEvent>();
    copy->m_Position = {900, 580};
    // A second start of the drag while the content is stretched to -50. With the next 2 units the
    // whole pull is 102, and half of it is 51. A base taken from the stretched -50 would make it
    // 52 and let the content jump to -26.
    m_Scroll->OnBeginDrag(copy);
    Touch(578);
    EXPECT_EQ(Y(), -51);
}

TEST_F(ScrollTest, AVeryLongContentReturnsToItsEndExactly)
{
    m_Content->SetSizeDelta({0, 8e6f});
    // 100 past the end. Floats of this size are half a unit apart, so the last small steps of a
    // return could be lost in rounding; the end must still be met exactly.
    m_Content->SetAnchoredPosition({0, 8e6f - 300});
    Frames(90);
    EXPECT_EQ(Y(), 8e6f - 400);
    EXPECT_EQ(m_Scroll->GetVelocity().y, 0);
}

TEST_F(ScrollTest, TheBarMovesTheContentAndShowsWhereItIs)
{
    Frames(1);
    // The handle is 80 high and starts at 660…740. Gripped 30 above its middle, it has its middle
    // at 540 when the finger is at 570: 160 of its way of 320, so the content is at half of 1600.
    for (float y : {730.0f, 570.0f}) // gripped above its middle, then half of its way
        Touch(y, 1170);
    EXPECT_NEAR(Y(), 800, 0.01f);
    Input::EndTouch(0);
    m_Scroll->SetVerticalPosition(0);
    // Must be ignored: the content stays at its bottom end, and the handle at 340…420.
    m_Scroll->SetVerticalPosition(NAN);
    Frames(1);
    EXPECT_NEAR(Y(), 1600, 0.01f);
    EXPECT_NEAR(m_Scroll->GetVerticalBar()->GetHandle()->GetPosition().y, 380, 0.01f);

    m_Scroll->SetVerticalBarMode(BarMode::HideAndWiden);
    // Now the content is lower than the view and nothing is left to scroll, so the bar goes and
    // the view takes over its 20 units, from 1160 to 1180.
    m_Content->SetSizeDelta({0, 100});
    Frames(90);
    EXPECT_EQ(m_Scroll->GetVerticalPosition(), 1);
    EXPECT_NEAR(Y(), 0, 0.001f);
    EXPECT_FALSE(m_Scroll->GetVerticalBar()->GetOwner()->GetActive());
    EXPECT_EQ(m_Scroll->GetView()->GetWorldCorners()[2].x, 1180);
    // These clones start from a view that is already widened, and must not add the 20 units again.
    const SceneObject* twin = Clone(*Clone(*m_Scroll->GetOwner(), m_Root->GetTransform()), m_Root->GetTransform());
    Frames(1);
    EXPECT_EQ(twin->Get<ScrollRect>()->GetView()->GetWorldCorners()[2].x, 1180);
}

TEST_F(ScrollTest, MasksAndGroupsCutHitsAndPictures)
{
    Frames(1);
    // The content reaches far below the view's lower edge at 340, so it is the mask that keeps 339
    // from being hit or painted.
    EXPECT_EQ(EventSystem::HitsAt({900, 341}).size(), 1u);
    EXPECT_TRUE(EventSystem::HitsAt({900, 339}).empty());
    const Picture whole = Picture::OfScreen();
    EXPECT_EQ(whole.At(900, 340), Color32(255, 255, 255));
    EXPECT_EQ(whole.At(900, 339), whole.At(0, 0));

    auto* group = m_Root->Add<CanvasGroup>();
    group->SetAlpha(0);
    group->SetTakesHits(false);
    Frames(1);
    EXPECT_TRUE(EventSystem::HitsAt({900, 341}).empty());
    EXPECT_EQ(Picture::OfScreen().At(900, 500), whole.At(0, 0));
}

TEST_F(ScrollTest, AGridFillsItsLines)
{
    auto* grid = m_Content->GetOwner()->Add<GridLayout>();
    grid->SetCellSize({100, 50});
    grid->SetSpacing({10, 5});
    grid->SetPadding(Padding{.m_Left = 7, .m_Top = 3});
    for (int i = 0; i < 5; ++i)
        (new SceneObject("Cell"))->Add<UiTransform>()->SetParent(m_Content, false);
    Frames(1);
    // Column 1, row 1: 7 + 110 + 50 to the right, 3 + 55 + 25 down.
    EXPECT_EQ(m_Content->Child(4)->GetLocalPosition(), Vec3(167, -83, 0)); // three fit into a row
    grid->SetConstraint(GridConstraint::Rows);
    LayoutQueue::RebuildNow(m_Content);
    // Two rows are filled column by column, which puts the fifth cell at the top of the third
    // column: 7 + 220 + 50 and 3 + 25.
    EXPECT_EQ(m_Content->Child(4)->GetLocalPosition(), Vec3(277, -28, 0));
    EXPECT_EQ(grid->GetPreferredSize(), Vec2(327, 108));

    grid->SetConstraint(GridConstraint::Free);
    // Three columns need 7 + 300 + 20 = 327. Without a tolerance only two would fit, and the
    // height would grow to 163.
    m_Content->SetSize(0, 326.9999f); // as the scale of a canvas may leave it
    EXPECT_EQ(grid->GetPreferredSize(), Vec2(327, 108));
}

} // namespace tessel
