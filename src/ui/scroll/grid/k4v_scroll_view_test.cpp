/*
 * Drives a paged scroll view with touches and Lua scripts, then checks where its content rests,
 * which cells exist and what the handlers were told. ShowGrid builds the view, installs the
 * bookkeeping handlers and runs the test's script, which calls Init; after that a test pushes,
 * touches or calls the view and reads the outcome back. Distances are taken along the way the grid
 * scrolls, so the same numbers serve both directions. Init and MovePanelToIndex count items from
 * 1, `shown` and PlaceOf from 0. The expected places rest on a viewport that is 600 long.
 */
#include "src/ui/scroll/scroll_test_base.h"

using testing::HasSubstr;

namespace {

// Lying (true) or standing. The marker is in the view's middle; `shown[index]` is the object of an item.
class Grid : public ScrollViewTest, public testing::WithParamInterface<bool> {
protected:
    // The script runs in the same chunk as the handlers and behind them, so its Init already
    // reports to them. They assert that no index is shown twice without being hidden between, and
    // that the object hidden is the one that was shown.
    void ShowGrid(int inLine, Vec2 cell, const std::string& script)
    {
        // A lying grid is held to a number of rows, a standing one to a number of columns, so
        // inLine is the number of cells across the scrolling in both. A page is two lines here
        // unless a script changes moveCountOnce.
        ShowView(
            R"({ "type": "K4VScrollView", "m_item_prefab_name": "Cell", "moveCountOnce": 2,
                      "_tranSnap": { "ref": "View", "type": "UiTransform" } })",
            tessel::Format(R"({{ "type": "GridLayout", "Spacing": [10, 10], "CellSize": [{0}, {1}], "Constraint": {2},
                                      "ConstraintCount": {3} }})",
                           cell.x, cell.y, GetParam() ? 2 : 1, inLine));
        m_Scroll->SetHorizontal(GetParam());
        m_Scroll->SetVertical(!GetParam());
        ASSERT_EQ(Run(R"(shown = {}
            view.mOnShowItem = function(index, object) assert(not shown[index]) shown[index] = object end
            view.mOnHideItem = function(index, object) assert(shown[index] == object) shown[index] = nil end )" +
                      script),
                  "");
        Step();
    }
    // The way a finger moves to advance the list: to the left when lying, upwards when standing.
    // The content goes with the finger, so its offset projected onto this grows from 0 at the
    // start.
    Vec2 Forward() const { return GetParam() ? Vec2(-1, 0) : Vec2(0, 1); }
    float Scrolled() const { return glm::dot(m_Scroll->GetContent()->GetAnchoredPosition(), Forward()); }
    Vec2 PlaceOf(int index) const
    {
        // Cells are named by their number from 1. One that is not there gives NaN, with which
        // every distance check fails instead of passing by chance.
        const tessel::Transform* cell = m_Scroll->GetContent()->Find(std::to_string(index + 1));
        return cell ? Vec2(cell->GetPosition()) : Vec2(NAN);
    }
};
INSTANTIATE_TEST_SUITE_P(LyingAndStanding, Grid, testing::Bool());

TEST_P(Grid, TurnsPagesAndReachesAPartlyFilledLine)
{
    ShowGrid(3, Vec2(190), "view:Init(31, 7, 0, 0)");
    EXPECT_NEAR(Scrolled(), 400, 0.1f); // the page of the seventh item
    // A page is 400 long. From 400 a push of 10 falls back and one of 30 turns to 800. The last
    // push stops at the end, which is no whole page: 31 items make 11 lines, 11 * 200 - 10 = 2190
    // long, and 2190 - 600 = 1590.
    for (auto [way, rest] : {std::pair(10.0f, 400), {30, 800}, {-30, 400}, {-30, 0}, {1500, 1590}}) {
        Push(Forward() * way);
        EXPECT_NEAR(Scrolled(), rest, 0.1f) << way;
    }
    // Index 30 is alone in the last line. Its middle lies at 2000 + 95 - 1590 = 505 in the view,
    // 205 past the middle at 300; across, it takes the first of three places, 205 before the
    // middle.
    EXPECT_LT(glm::distance(PlaceOf(30), kMiddle + (GetParam() ? Vec2(205, 205) : Vec2(-205, -205))), 0.1f);
    // At most seven lines of three: objects are reused and not made for all 31 items.
    EXPECT_LE(m_Scroll->GetContent()->ChildCount(), 21);

    Run("view.onMovePanelToIndex = function() arrived = true end view:MovePanelToIndex(1)");
    Step(40);
    EXPECT_NEAR(Scrolled(), 0, 0.1f);
    EXPECT_EQ(Ask("arrived, shown[0].Name, shown[30]"), "true 1 nil");
    Run("shown[0]:Clone(root.Transform) view:Dispose()");
    Step(20);
    EXPECT_EQ(m_Scroll->GetContent()->ChildCount(), 0);
    EXPECT_THAT(Manager().GetABs(), testing::Contains("ui.bundle")); // the copy of a cell still shows it
}

TEST_P(Grid, GoesWithTheLatestFinger)
{
    ShowGrid(3, Vec2(190), "view:Init(60, 1, 0, 0)");
    // Each finger adds only its last 50, from 12 to 62, which makes 100 for both. As long as one
    // finger is down no page turns; lifting the second one lets the list go on to 400.
    for (int finger : {0, 1})
        for (float way : {0.0f, 12.0f, 62.0f})
            Touch(kMiddle + Forward() * way, finger);
    Lift(0);
    Step(30);
    EXPECT_NEAR(Scrolled(), 100, 0.1f);
    Lift(1);
    Step(60);
    EXPECT_NEAR(Scrolled(), 400, 0.1f);

    Touch(kMiddle);
    Touch(kMiddle + Forward() * 20.0f);
    Run("view:MovePanelToIndex(60)");
    Step(40);
    Touch(kMiddle + Forward() * -50.0f);
    EXPECT_NEAR(Scrolled(), 3390, 0.1f);
    Lift();
}

TEST_P(Grid, FlatCellsCoverTheWholeView)
{
    // The cells are 50 along the list and 600 across, so a line takes 60. At 1230 the view reaches
    // from index 20, which covers 1200 to 1250, to index 30, which begins at 1800, before the
    // view's end at 1830.
    ShowGrid(1, GetParam() ? Vec2(50, 600) : Vec2(600, 50), "view.moveCountOnce = 0 view:Init(200, 1, 0, 0)");
    Push(Forward() * 1230.0f, 0);
    for (int index = 20; index <= 30; ++index)
        EXPECT_EQ(Ask("shown[" + std::to_string(index) + "] ~= nil"), "true") << index;
}

TEST_P(Grid, SnapsTheNearestItemOntoTheMarker)
{
    // The ends must be free, since the first cell reaches the marker only with the content 250
    // behind its start: its middle is at 50, the marker at 300.
    ShowGrid(1, Vec2(100), R"(ends, view.IsSnap, scroll.Ends, scroll.Inertia = "", true, ScrollEnds.Free, false
        view.mOnEndSnapping = function(index, object) ends = ends .. index .. ":" .. object.Name .. " " end
        view:Init(40, 1, 0, 0))");
    Step(150);
    // From -250 this leads to -50, where the marker is over 250 on the content. Index 2 has its
    // middle at 270, index 1 at 160, so index 2 is the nearest.
    Push(Forward() * 200.0f, 150);
    EXPECT_NEAR(glm::dot(PlaceOf(2) - kMiddle, Forward()), 0, 0.01f);
    Run(R"(window = view.Owner.Transform
        window.LocalPosition, window.LocalScale = Vector3.New(900, 900, 0), Vector3.New(0, 0, 0)
        view:MovePanelToIndex(31))");
    // The window is unfolded first and moved into place later, with steps between. The snap must
    // hold through both, and its end is reported once, as 30:31.
    for (const char* opens : {"LocalScale = Vector3.New(1, 1)", "LocalPosition = Vector3.New(0, 0, 0)"}) { // it is flat
        Step(5);
        Run(std::string("window.") + opens);
    }
    Step(150);
    EXPECT_NEAR(glm::dot(PlaceOf(30) - kMiddle, Forward()), 0, 0.01f);
    EXPECT_EQ(Ask("ends"), "0:1 2:3 30:31 ");

    // The marker may be a frame that goes with the chosen cell, also while the window slides in.
    Run(R"(view._tranSnap = SceneObject.New("Frame").Transform
        view._tranSnap:SetParent(scroll.Content:Find("31"), false) window.LocalPosition = Vector3.New(900, 900, 0)
        view:MovePanelToIndex(35))");
    for (int left = 9; left >= 0; --left) {
        // The factor applies to what the step before has left: 900, 800, 622 and so on, down to
        // exactly 0 at the last.
        Run("window.LocalPosition = window.LocalPosition * " + std::to_string(left / 9.0f));
        Step();
    }
    Step(150);
    EXPECT_NEAR(glm::dot(PlaceOf(34) - kMiddle, Forward()), 0, 0.01f);
}

TEST_P(Grid, OpensAnewWhereItIsToldWhateverRanBefore)
{
    ShowGrid(3, Vec2(190), R"(show, hide = view.mOnShowItem, view.mOnHideItem
        function open(index) view:Init(60, index, 0, 0) end
        open(1))");
    // Each entry opens the list again from a different state: scrolled, disposed, on its way to an
    // item, or thrown. All but the last open at 0, so that the next push of 1500 starts there and
    // rests on the nearest page, 1600.
    for (const char* again :
         {"open(1)", "view:Dispose() shown, view.mOnShowItem, view.mOnHideItem = {}, show, hide open(1)",
          "view:MovePanelToIndex(40) open(1)", "scroll.Velocity = Vector2.New(-900, 900) open(1)", "open(7)"}) {
        Push(Forward() * 1500.0f);
        EXPECT_NEAR(Scrolled(), 1600, 0.1f) << again;
        EXPECT_EQ(Run(again), "");
        const int first = again == std::string("open(7)") ? 6 : 0;
        // One step shows that it opens there at once, sixty that no earlier movement carries it
        // off again. The view holds three lines, so first + 8 is the last item in it.
        for (int wait : {1, 60}) {
            Step(wait);
            EXPECT_NEAR(Scrolled(), first == 0 ? 0 : 400, 0.1f) << again;
            for (int index : {first, first + 8})
                EXPECT_EQ(Ask("shown[" + std::to_string(index) + "].Active"), "true") << again << index;
        }
        EXPECT_LE(m_Scroll->GetContent()->ChildCount(), 21) << again;
    }
    // Without pages the list stays where the push leaves it, both when they are turned off while
    // it runs and after a new Init.
    for (const char* off : {"view.moveCountOnce = 0", "open(1)"}) {
        Run(off);
        const float before = Scrolled();
        Push(Forward() * 130.0f);
        EXPECT_NEAR(Scrolled(), before + 130, 0.1f) << off;
    }
    // The twin is cloned while the original shows its cells, and must end up with just its own
    // two.
    Run("twin = view.Owner:Clone(root.Transform):Get('K4VScrollView') twin:Init(2, 1, 0, 0)");
    Step();
    EXPECT_EQ(Ask("twin.Owner:Get('ScrollRect').Content:ChildCount()"), "2");
    Run("groups = '' view.mOnGroupChanged = function(group) groups = groups .. group .. ' ' end");
    Run("open(40)"); // without pages it opens at its start, and shows what is there
    Step();
    EXPECT_EQ(Ask("shown[0] ~= nil, shown[8] ~= nil, groups"), "true true 13 ");
    m_Scroll->SetPosition(GetParam() ? 0 : 1, 0.5f);
    Step();
    EXPECT_EQ(Ask("groups"), "13 8 ");
}

TEST_P(Grid, FollowsWhateverMovesIt)
{
    ShowGrid(3, Vec2(190), "view:Init(60, 1, 0, 0) scroll.OnMoved = function() moved = true end");
    const std::string halfWay = GetParam() ? " scroll.HorizontalPosition = 0.5" : " scroll.VerticalPosition = 0.5";
    // At 1695 the view ends at 2295, so index 30, in the line at 2000, is shown and index 0 is
    // not.
    for (const char* before : {"", "view:Init(60, 1, 0, 0)"}) { // the second time it is left where it was
        Run(before + halfWay);
        Step();
        EXPECT_EQ(Ask("shown[0], shown[30] ~= nil, moved"), "nil true true") << before;
    }
    Push(Forward() * -1500.0f);
    // The move is ordered while the whole tree is switched off, and must still be carried out once
    // it is on again.
    Run("root.Active = false view:MovePanelToIndex(31)");
    Step(40);
    Run("root.Active = true");
    Step(60);
    EXPECT_EQ(Ask("shown[0], shown[30] ~= nil"), "nil true");
}

TEST_P(Grid, SnapsOntoTheMarkerWithSeveralLinesAndAPadding)
{
    // Both paddings are set, so that one of them counts along the list in either direction. With
    // lines of 160, index 31 has its middle at 45 + 1600 + 75 = 1720 and rests at 1420; index 4
    // has it at 280 and rests at -20, before the start.
    ShowGrid(3, Vec2(150), R"(view.IsSnap, scroll.Ends, scroll.Inertia = true, ScrollEnds.Free, false
        local padding = scroll.Content.Owner:Get("GridLayout").Padding
        padding.Left, padding.Top = 45, 45
        view:Init(60, 1, 0, 0))");
    for (int index : {31, 4}) {
        Run("view:MovePanelToIndex(" + std::to_string(index + 1) + ")");
        Step(150);
        EXPECT_NEAR(glm::dot(PlaceOf(index) - kMiddle, Forward()), 0, 0.01f);
    }
}

TEST_P(Grid, FewItemsGiveNoPositionThatIsNotANumber)
{
    // Even three cells, 320 long, fit the view, so there is no way to divide by. NaN differs from
    // itself, which is what the handler's assert catches.
    for (const char* count : {"0", "1", "3", "-4"}) {
        ShowGrid(1, Vec2(100),
                 std::string("view.mOnValueChangedEvent = function(_, rate) assert(rate == rate) end ") + "view:Init(" +
                     count + ", 3, 0, 0) view:MovePanelToIndex(1)");
        Push(Forward() * 50.0f);
        EXPECT_NEAR(Scrolled(), 0, 0.1f) << count;
    }
}

TEST_P(Grid, FaultsAreReportedAndItCanBeSetUpAfterThem)
{
    // A cell size of (0, 0) stands for the grid's own, but 100 by 0 is a size without height.
    // After each fault the same view is set up again, so a state left half done would show in the
    // next step.
    ShowGrid(1, Vec2(100), "view:Init(9, 1, 100, 0)");
    ExpectOneComplaint("K4VScrollView on \"View\": cannot be set up, its cells need");
    EXPECT_THAT(ErrorOf("view:MovePanelToIndex(1)"), HasSubstr("Init comes first"));
    Run("root:Add('K4VScrollView'):Init(9, 1, 0, 0)");
    ExpectOneComplaint("ScrollRect");
    Run("local content = scroll.Content scroll.Content = scroll.Viewport view:Init(9, 1, 0, 0) scroll.Content = "
        "content");
    ExpectOneComplaint("needs a content with a GridLayout");
    Run("local grid = scroll.Content.Owner:Get('GridLayout') local constraint = grid.Constraint "
        "grid.Constraint = GridConstraint.Free view:Init(9, 1, 0, 0) view:Dispose() grid.Constraint = constraint");
    ExpectOneComplaint("needs the Constraint Columns or Rows");
    Run("view.IsSnap, view._tranSnap = true, nil view:SetCalcScale(true) view:Init(9, 1, 0, 0)");
    Push(Forward() * 50.0f);
    ExpectOneComplaint("need a marker");
    Run("view:Dispose() view.IsSnap, view.m_item_prefab_name = false, 'Nothing' view:Init(9, 1, 0, 0)");
    Push(Forward() * 50.0f);
    EXPECT_THAT(TakeComplaints(), HasSubstr("SyncLoadAsset error  Nothing"));
    // The handler disposes the view in the middle of showing its first cells, and none may stay
    // behind.
    Run("view:Dispose() view.m_item_prefab_name = 'Cell' view.mOnShowItem = function() view:Dispose() end "
        "view:Init(9, 1, 0, 0)");
    Step();
    EXPECT_EQ(m_Scroll->GetContent()->ChildCount(), 0);
}

// Tests written for Grid are not run again for this class; it only has those below, whose numbers
// hold for the lying direction.
class LyingGrid : public Grid {};
INSTANTIATE_TEST_SUITE_P(Lying, LyingGrid, testing::Values(true));

TEST_P(LyingGrid, AColumnThatJustComesIntoViewIsWhole)
{
    // Lines take 170 and the view ends at 685, so only 5 of the fifth column are visible. It holds
    // the indices 12 to 14, and the first and the last must both be there.
    ShowGrid(3, Vec2(160), "view.moveCountOnce = 0 view:Init(60, 1, 0, 0)");
    Push(Forward() * 85.0f, 0); // the fifth column begins at 680
    EXPECT_EQ(Ask("shown[12] ~= nil, shown[14] ~= nil"), "true true");
}

TEST_P(LyingGrid, ScriptsWriteTheGridsOwnPaddingAndNotItsClones)
{
    ShowGrid(1, Vec2(100), R"(grid = scroll.Content.Owner:Get("GridLayout")
        twin = scroll.Content.Owner:Clone():Get("GridLayout")
        grid.Padding.Left = 30 view:Init(9, 1, 0, 0))");
    // The cell's middle is at 30 + 50 = 80, while the clone keeps its padding of 0.
    EXPECT_EQ(Ask("shown[0].Transform.LocalPosition.x, twin.Padding.Left"), "80 0");
}

TEST_P(LyingGrid, ScalesAndReportsWhatPassesTheMarker)
{
    ShowGrid(1, Vec2(100), R"(passed, view.IsSnap, scroll.Ends = "", true, ScrollEnds.Free
        view.onItemPassSnapPos = function(index) passed = passed .. index end
        view:SetCalcScale(true) view:Init(40, 3, 0, 0))");
    for (const char* number : {"3", "5", "4"}) {
        Run(std::string("view:MovePanelToIndex(") + number + ")");
        Step(150);
    }
    // Item 3 opens at 220, with the marker over 520 and so on index 4. Snapping to index 2 passes
    // 4, 3, 2, the move to index 4 passes 3, 4, and the last one 3. Only the cell on the marker
    // stays enlarged.
    EXPECT_EQ(Ask("passed, shown[3].Transform.LocalScale.x > 2.49, shown[4].Transform.LocalScale.x"), "432343 true 1");
}

} // namespace
