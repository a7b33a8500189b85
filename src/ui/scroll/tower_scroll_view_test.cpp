/*
 * Drives the tower view with drags, jumps and repeated set-ups and checks which rows its window
 * shows. The Lua function fill writes the index into the row's name, counts its calls and asserts
 * that the row already stands at index * height, so the tests can read the window back as a list
 * of names. A test with other row heights has to set the Lua variable height before Init. The
 * expected numbers rest on a view 600 high.
 */
#include "src/ui/scroll/scroll_test_base.h"

namespace {

class Tower : public ScrollViewTest {
protected:
    Tower()
    {
        ShowView(R"({ "type": "TowerScrollView", "itemGo": { "ref": "View/Row" } })");
        // Pivots and anchors go to zero because CheckLowerEdge warns about any other y.
        Run(R"(local zero, content = Vector2.New(0, 0), scroll.Content
            scroll.Viewport.Pivot, content.Pivot, content.AnchorMin, content.AnchorMax = zero, zero, zero, zero
            filled, height = 0, 100
            function fill(index, row)
                row.Name = index
                filled = filled + 1
                assert(row.Transform.LocalPosition.y == index * height)
            end)");
    }
    // Reads the children in sibling order, which ShowItem keeps with the highest row first.
    std::string Rows() const
    {
        std::string names;
        for (int i = 0; i < m_Scroll->GetContent()->ChildCount(); ++i)
            names += m_Scroll->GetContent()->Child(i)->GetOwner()->GetName() + " ";
        return names;
    }
};

TEST_F(Tower, ItsWindowFollowsDragsAndJumpsAndStaysInsideTheRows)
{
    Run("view:Init(5000, 100, fill) moves = 0 scroll.OnMoved = function() moves = moves + 1 end");
    Step();
    EXPECT_EQ(Rows(), "49 48 47 46 45 44 43 ");
    Push({0, 300}, 0);
    // The content has gone up from -4400 to -4100, so 41 is the lowest row in view.
    EXPECT_EQ(Rows(), "47 46 45 44 43 42 41 ");
    Run("filled = 0 view:FocusPosY(0, false)");
    Step();
    EXPECT_EQ(Rows(), "6 5 4 3 2 1 0 ");
    // A jump further than the window fills each of the 7 objects once and none of the rows
    // between.
    EXPECT_EQ(Ask("filled"), "7");
    Run("view:FocusPosY(2500, true)");
    Step(12);
    // The target is 300 - 2500 = -2200, and 12 steps are half of the 0.4 seconds: CubicOut is then
    // at 1 - 0.5 * 0.5 * 0.5 = 0.875 of the way from 0.
    EXPECT_NEAR(m_Scroll->GetContent()->GetAnchoredPosition().y, -2200 * 0.875f, 1); // half the time, cubic
    Step(14);
    EXPECT_EQ(Rows(), "28 27 26 25 24 23 22 ");
    EXPECT_GT(std::stoi(Ask("moves")), 25);
}

TEST_F(Tower, StaysUnderTheFingerWhenItGetsNewDataWhereItStands)
{
    Run("view:Init(5000, 100, fill) view:FocusPosY(1000, false)");
    Step();
    for (float way : {0.0f, 12.0f, 112.0f})
        Touch(kMiddle + Vec2(0, way));
    const float before = m_Scroll->GetContent()->GetAnchoredPosition().y;
    // Solves before = 300 - posY for posY, so the focus asks for the very place where the content
    // already is under the finger.
    Run("view:Init(5000, 100, fill) view:FocusPosY(300 - (" + std::to_string(before) + "), false)");
    Step();
    EXPECT_NEAR(m_Scroll->GetContent()->GetAnchoredPosition().y, before, 1);
    Touch(kMiddle + Vec2(0, 162));
    EXPECT_NEAR(m_Scroll->GetContent()->GetAnchoredPosition().y, before + 50, 1);
    Run("view:FocusPosY(3000, false)"); // sent elsewhere it goes there
    Touch(kMiddle + Vec2(0, 172));
    // The focus puts the content at 300 - 3000 = -2700, and the finger's way from 162 to 172 adds
    // 10.
    EXPECT_NEAR(m_Scroll->GetContent()->GetAnchoredPosition().y, -2690, 0.1f);
    Lift();
}

TEST_F(Tower, OpensAtAFloorWhereItWasBeforeOrBeforeItsFirstShow)
{
    for (int time = 0; time < 2; ++time) {
        // The velocity set before the focus must not carry the content away from 300 - 1000 =
        // -700, where row 7 is the lowest.
        Run("view:Init(5000, 100, fill) scroll.Velocity = Vector2.New(0, 9000) view:FocusPosY(1000, false)");
        Step();
        EXPECT_EQ(Rows(), "13 12 11 10 9 8 7 ");
    }
    for (const char* glides : {"false", "true"}) {
        Run(std::string("view.Owner.Active = false twin = view.Owner:Clone(root.Transform) "
                        "local tower = twin:Get('TowerScrollView') tower:Init(5000, 100, fill) "
                        "tower:FocusPosY(2500, ") +
            glides + ")");
        // More than the 0.4 seconds of the glide pass before the twin is switched on for the first
        // time.
        Step(30);
        Run("twin.Active = true");
        Step();
        EXPECT_EQ(Ask("twin:Get('ScrollRect').Content:Child(0).Owner.Name"), "28") << glides;
    }
}

TEST_F(Tower, RowsCoverTheViewWhereverItStands)
{
    const tessel::Ref<tessel::UiTransform> content = m_Scroll->GetContent();
    for (int height : {37, 100, 250, 599, 600, 1300}) // each set-up replaces the rows of the one before
        for (int total : {200, 600, 640, 5000}) {
            Run(tessel::Format("height = {0} view:Init({1}, height, fill)", height, total));
            Step();
            for (int below = std::max(total - 600, 0); below >= 0; below -= 17) {
                content->SetLocalPosition({content->GetLocalPosition().x, float(-below), 0});
                Step();
                int lowest = total, highest = -1;
                for (int i = 0; i < content->ChildCount(); ++i) {
                    const int index = std::stoi(content->Child(i)->GetOwner()->GetName());
                    lowest = std::min(lowest, index);
                    highest = std::max(highest, index);
                }
                // The indices have no gap, the lowest row begins at or below the view's lower
                // edge, and the highest reaches the view's upper edge or the column's end,
                // whichever is lower.
                ASSERT_EQ(highest - lowest + 1, content->ChildCount()) << height;
                ASSERT_LE(lowest * height, below) << height << " of " << total;
                ASSERT_GE((highest + 1) * height, std::min(below + 600, total))
                    << below << " below, rows of " << height;
            }
        }
    // height is still 1300 from the last round. A view of 3000 needs ceil(2.3) + 1 = 4 such rows,
    // which AddRows supplies from OnValueChanged, while the twin's column of 1300 has a single row
    // and must drop the rows it was cloned with.
    Run("scroll.Viewport:SetSize(1, 3000) twin = view.Owner:Clone(root.Transform):Get('TowerScrollView') "
        "twin:Init(1300, height, fill)");
    Step(2);
    EXPECT_GE(content->ChildCount(), 4);
    EXPECT_EQ(Ask("twin.Owner:Get('ScrollRect').Content:ChildCount()"), "1");
}

TEST_F(Tower, RefusesRowsWithoutAHeightAndShowsALowOneWhole)
{
    EXPECT_THAT(ErrorOf("view:FocusPosY(0, true)"), testing::HasSubstr("Init comes first"));
    Run("view:Init(5000, 0, fill)");
    ExpectOneComplaint("TowerScrollView on \"View\": cannot be set up, its rows need a height");
    Run("view:Init(250, 100, fill) view:FocusPosY(9000, false)");
    EXPECT_EQ(Rows(), "2 1 0 ");
    // 300 - 9000 is raised to 600 - 250 = 350 and then cut to 0, so a low column rests on the
    // lower edge.
    EXPECT_EQ(Ask("scroll.Content.LocalPosition.y"), "0");
}

} // namespace
