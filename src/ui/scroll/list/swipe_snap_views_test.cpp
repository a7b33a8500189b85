/*
 * Swipes page lists and lists with a snap condition and checks which item they come to rest on.
 * The fixture runs its tests in each list direction, with ways along m_Forward, so that a positive
 * way leads towards the higher indexes. Script globals collect the items that mOnSnapItemFinished
 * reports, and the tests compare this trail with the expected one. Positions are starts of items,
 * measured from the start edge of a viewport 600 long.
 */
#include "src/ui/scroll/list/list_test_base.h"

#include "src/base/log/log_wrapper.h"

using testing::HasSubstr;

namespace {

class Swipes : public ListInEachDirection {
protected:
    // The template is made 10 by 10, so that a page can get its full length only from the
    // ResolutionManager, which has to be there before InitListView.
    void ShowPages(const std::string& fields, int count, int size = 600)
    {
        ShowList(GetParam(),
                 R"("mItemSnapEnable": true, "mViewPortSnapPivot": [0.5, 0.5], "mItemSnapPivot": [0.5, 0.5],)" + fields,
                 "UIDynamicPageScrollView", 0);
        ASSERT_EQ(Run("page = " + std::to_string(size) + R"( size, pages = nil, ""
            ResolutionManager = { RealWidth = function() return page end, RealHeight = function() return page end }
            view.ItemPrefabDataList[0].mItemPrefab.Transform.SizeDelta = Vector2.New(10, 10)
            view.mOnSnapItemFinished = function(_, item) pages = pages .. item.ItemIndex last = item end
            view:InitListView()" +
                      std::to_string(count) + ", handler)"),
                  "");
        Step();
    }
    void Swipe(float way)
    {
        Push(m_Forward * way);
        const auto* page = Lua().Global("last").To<UIDynamicScrollViewItem*>();
        ASSERT_TRUE(page);
        EXPECT_NEAR(SpanOf(page).m_Start, 0, 0.01f);
    }
};
INSTANTIATE_TEST_SUITE_P(Directions, Swipes, ListInEachDirection::All());

TEST_P(Swipes, TurnPagesHoweverShortTheyAre)
{
    ShowPages("", 4);
    for (float way : {30.0f, 30.0f, -30.0f})
        Swipe(way);
    // The finger ends 240 ahead of where it began, but its last step leads from 250 back to 240:
    // the trail gains a 1, not a 2.
    for (float way : {0.0f, 20.0f, 250.0f, 240.0f}) // the last movement decides
        Touch(kMiddle + m_Forward * way);
    Step(60);
    Lift();
    Step(120);
    EXPECT_EQ(Ask("pages"), "1211");
}

TEST_P(Swipes, EndOnAPageAlsoWhenSomethingComesBetween)
{
    for (auto [pages, between, last] :
         {std::tuple(1, "view:SetListItemCount(2, false)", 0), {3, "view:MovePanelToItemIndex(-1, 0)", 1}}) {
        ShowPages("", pages);
        Push(m_Forward * 250.0f, 2);
        Run(between);
        Step(120);
        EXPECT_NEAR(StartOf(last), 0, 0.01f) << between;
    }
}

TEST_P(Swipes, PagesThatAreNarrowerThanTheViewTurnOneByOne)
{
    // A page of 599 in a view of 600 rests with 0.5 free on either side. Page 0 stays at the
    // list's start instead, hence 0 there and 0.5 for page 2.
    ShowPages("", 9, 599);
    for (float way : {30.0f, 30.0f, -30.0f, -30.0f, -200.0f})
        Push(m_Forward * way);
    EXPECT_NEAR(StartOf(0), 0, 0.01f); // back from the stretched start
    Push(m_Forward * 30.0f);
    Run("view:SetSnapTargetItemIndex(2)");
    Step(120);
    EXPECT_EQ(Ask("pages"), "1210012");
    EXPECT_NEAR(StartOf(2), 0.5f, 0.01f);
}

TEST_P(Swipes, WrapRoundInALoop)
{
    // With three pages, two swipes back lead from 0 to 2 and 1, and three forward to 2, 0 and 1. A
    // single page follows itself.
    for (auto [count, pages] : {std::pair(3, "21201"), {2, "10101"}, {1, "00000"}}) {
        ShowPages(R"("m_ScrollLoopMode": true,)", count);
        for (float way : {-30.0f, -30.0f, 30.0f, 30.0f, 30.0f})
            Swipe(way);
        EXPECT_EQ(Ask("pages, view.ItemTotalCount"), pages + std::string(" -1"));
    }
}

TEST_P(Swipes, SnapToTheItemThatCameInFarEnough)
{
    ShowList(GetParam(), R"("mItemSnapEnable": true, "mItemSnapConditionPivot": [0.5, 0.5],
        "mViewPortSnapPivot": [0.5, 0.5], "mItemSnapPivot": [0.5, 0.5],)",
             "UIDynamicScrollViewWithSnapCondition");
    Run("size = function() return 596 end view:InitListView(9, handler) view:MovePanelToItemIndex(3, 2)");
    Step();
    // Half of 596 is 298: 250 is too little and item 3 returns, 350 is enough for item 4. Centred,
    // either starts at (600 - 596) / 2 = 2.
    Push(m_Forward * 250.0f, 200);
    EXPECT_NEAR(StartOf(3), 2, 0.01f);
    Push(m_Forward * 350.0f, 2);
    Run("view:FinishSnapImmediately()");
    EXPECT_NEAR(StartOf(4), 2, 0.01f);
    Run("view:MovePanelToItemIndex(6, 100)"); // no swipe, no snap
    Step(60);
    EXPECT_NEAR(StartOf(6), 100, 0.01f);
}

TEST_P(Swipes, AShortOneMovesSmallItemsOnceAndEndsWithTheList)
{
    ShowList(GetParam(), R"("mItemSnapEnable": true, "mViewPortSnapPivot": [0.5, 0.5], "mItemSnapPivot": [0.5, 0.5],)",
             "UIDynamicScrollViewWithSnapCondition");
    Run("size = function() return 96 end ends = '' view:InitListView(60, handler) view:MovePanelToItemIndex(10, 0) "
        "view.mOnSnapItemFinished = function(_, item) ends = ends .. item.ItemIndex .. ' ' end");
    Step();
    Push(m_Forward * 60.0f, 400);
    // Item 16 starts at 6 * 96 = 576, the push brings it to 516, and the snap centres it at (600 -
    // 96) / 2 = 252.
    EXPECT_NEAR(StartOf(16), 252, 0.2f);
    Run("view:MovePanelToItemIndex(53, 0)");
    Step();
    Push(m_Forward * 20.0f, 200);
    EXPECT_EQ(Ask("ends"), "16 59 ");
    for (float way : {0.0f, 90.0f}) { // that swipe is over, and a jump ends the next one on its way
        if (way > 0)
            Push(m_Forward * way, 1);
        Run("view:MovePanelToItemIndex(20, 0)");
        Step(100);
        EXPECT_NEAR(StartOf(20), 0, 0.01f) << way;
    }
    Run("view:SetListItemCount(5)");
    Push(m_Forward * 90.0f);
    Run("view:SetListItemCount(7, false)");
    Step(100);
    EXPECT_NEAR(StartOf(0), 0, 0.01f);
}

TEST_F(ListTest, PagesTellTheDebugLogOfTheirSnaps)
{
    ShowList(ListItemArrangeType::TopToBottom, R"("mItemSnapEnable": true,)", "UIDynamicPageScrollView", 0);
    Run("size = nil view:InitListView(3, handler)");
    LogWrapper::SetLevel(LogWrapper::Level::Debug);
    Step();
    Push(m_Forward * 30.0f);
    const std::string log = TakeDebug();
    // Page 1 starts at -600, and the push of 30 leaves it at -570. The remaining 570 at 8 shares a
    // second make 570 * 8 / 60 = 76 in a frame of a sixtieth of a second.
    for (const char* line : {"viewport=-600 item=-570 curDist=30 i=1 scroll toTop", "curIndex=1 isDraggind=True",
                             "Lerp mCurSnapData.mCurSnapVal=76", "** Set SnapMoveFinish"})
        EXPECT_THAT(log, HasSubstr(std::string("UIDynamicScrollViewWithSnapCondition:") + line));
}

} // namespace
