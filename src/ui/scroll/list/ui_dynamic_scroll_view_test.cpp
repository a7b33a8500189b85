/*
 * Drives scroll lists from script text and simulated touches, lets frames pass with Step, and
 * compares the rows on screen, the objects made and the logged complaints with what is expected. A
 * list test calls ShowList, if its fixture has not done so, and then InitListView with a script
 * handler that fills the rows; the script globals size and before, which several tests replace,
 * alter what that handler answers. LongList repeats its tests for each direction and measures
 * along m_Forward, while a ListTest case keeps to the direction it names or the default. One test
 * takes the position manager by itself, without a list.
 */
#include "src/ui/scroll/list/list_test_base.h"

#include "engine/scene/time.h"

#include <random>

using testing::HasSubstr;

namespace {

class LongList : public ListInEachDirection {
protected:
    void SetUp() override { ShowList(GetParam()); }
    // A positive way drags towards the later rows. Each of the 100 frames after the drag is
    // checked, since a hole may show only while the list coasts. The assertion leaves just this
    // helper, not the test that called it.
    void Fling(float way)
    {
        tessel::PointerPlayer::Drag(kMiddle - m_Forward * way / 2.0f, kMiddle + m_Forward * way / 2.0f, 0.1f);
        for (int frame = 0; frame < 100; ++frame, Step())
            ASSERT_TRUE(IsWhole(true)) << "in frame " << frame;
    }
    // A share of 0 lies half a side along m_Forward from the middle, 1 just as far the other way.
    // The 320 units lead sideways past the 300 of half a view onto the bar.
    Vec2 OnBar(float share) const // from the list's start
    {
        const Vec2 middle = kMiddle + (m_Direction.m_Axis == 1 ? Vec2(320, 0) : Vec2(0, -320));
        return middle + m_Forward * (0.5f - share) * kSide;
    }
};
INSTANTIATE_TEST_SUITE_P(Directions, LongList, ListInEachDirection::All());

TEST_P(LongList, StaysWholeWhateverMovesIt)
{
    ASSERT_EQ(Run("view:InitListView(100000, handler)"), "");
    EXPECT_TRUE(IsWhole());
    Step();
    Fling(500);
    EXPECT_GT(First(), 15);
    Touch(OnBar(0.01f));
    for (float share : {0.1f, 0.7f, 0.3f, 0.5f}) {
        Touch(OnBar(share));
        ASSERT_TRUE(IsWhole());
        EXPECT_NEAR(First(), share * 100000, 2000);
    }
    Lift();
    Fling(-500); // into rows that were never measured

    const int inView = First() + 5;
    const float start = StartOf(inView);
    EXPECT_EQ(Run("view:RefreshAllShownItem() view:RefreshItemByItemIndex(" + std::to_string(inView) + ")"), "");
    EXPECT_NEAR(StartOf(inView), start, 0.51f);
    // The script resizes the row without the handler's part; OnItemSizeChanged has to move the
    // next row to the end of the 333 units plus the gap.
    Run("local item = view:GetShownItemByIndex(5) item.CachedRectTransform:SetSize(view.IsVertList and 1 or 0, 333) "
        "view:OnItemSizeChanged(item.ItemIndex)");
    EXPECT_NEAR(StartOf(inView + 1), start + 333 + kGap, 1);
    EXPECT_TRUE(IsWhole());

    Run("view:MovePanelToItemIndex(2000000, 0)");
    EXPECT_TRUE(IsWhole());
    EXPECT_EQ(SpanOf(m_List->GetShownItemByItemIndex(99999)).m_End, kSide);
    Fling(300);
    EXPECT_TRUE(IsWhole());
    EXPECT_EQ(Ask("view:CheckAtLast()"), "true");

    Run("view:SetListItemCount(500, false)");
    EXPECT_EQ(SpanOf(m_List->GetShownItemByItemIndex(499)).m_End, kSide);
    for (float way : {-400.0f, 500.0f, 500.0f})
        Fling(way);
    EXPECT_TRUE(IsWhole());
    // Three views are 1800 units, between 24 and 25 rows of 74, so 32 leaves a few to spare.
    EXPECT_LT(Objects(), 32); // three views of rows 74 long, while it jumps
}

TEST_P(LongList, EndsWithItsLastRowWhateverGapsFormerOnesHad)
{
    // Indices divisible by three get a template with 150 units behind it. The content must leave
    // out the last row's own gap, whichever template that is.
    ASSERT_EQ(Run(R"(
        far = view.ItemPrefabDataList[0].mItemPrefab:Clone()
        far.Name = "Far"
        view.ItemPrefabDataList:Add({ mItemPrefab = far, mPadding = 150 })
        view:InitListView(40, function(list, index)
            local item = list:NewListViewItem(index % 3 == 0 and "Far" or "Row")
            item.CachedRectTransform:SetSize(list.IsVertList and 1 or 0, 50)
            return item
        end))"),
              "");
    // The last rows are 39, 35, 33, 38 and 11: the first and third are Far, the others Row. The
    // count also grows once, from 34 to 39.
    for (int count : {40, 36, 34, 39, 12}) {
        Run("view:SetListItemCount(" + std::to_string(count) + ", false)");
        m_Scroll->SetVelocity(m_Forward * 9000.0f);
        Step(200);
        EXPECT_NEAR(StartOf(count - 1), kSide - 50, 0.51f) << count;
    }
}

TEST_P(LongList, SurvivesRandomUse)
{
    std::mt19937 random(7);
    auto upTo = [&](int most) { return std::to_string(random() % unsigned(most)); };
    for (const char* bar : {"true", "false"}) {
        ShowList(GetParam(), std::string(R"("mSupportScrollBar": )") + bar + ",");
        Run("view:InitListView(300, handler)");
        for (int i = 0; i < 60; ++i) {
            const std::string calls[] = {"view:SetListItemCount(30 + " + upTo(400) + ", false)",
                                         "view:MovePanelToItemIndex(" + upTo(400) + ", " + upTo(700) + ")",
                                         "view:RefreshAllShownItemWithFirstIndex(" + upTo(400) + ")",
                                         "view:OnItemPrefabChanged('Row')",
                                         "view:GetShownItemByIndex(" + upTo(5) + ").Owner:Destroy()"};
            const std::string& call = calls[random() % std::size(calls)];
            ASSERT_EQ(Run(call), "") << call;
            m_Scroll->SetVelocity(m_Forward * (float(random() % 8000) - 4000));
            Step(15);
            m_Scroll->Stop();
            Step(45);
            ASSERT_TRUE(IsWhole()) << call << ", with a bar: " << bar;
        }
        EXPECT_LT(Objects(), 40);
    }
}

TEST_P(LongList, TheRowUnderTheFingerStaysThereAndTheSpeedIsTheFingers)
{
    Run("view:InitListView(100000, handler) view:MovePanelToItemIndex(50000, 300)");
    Step();
    Touch(kMiddle);
    // The first 20 units only begin the drag: after the loop's first touch, 40 units away, the row
    // has moved from 300 to 320.
    Touch(kMiddle - m_Forward * 20.0f);
    for (int i = 1; i <= 40; ++i) { // each new row above is larger than its guess, and the layout jumps
        Touch(kMiddle - m_Forward * float(20 + 20 * i));
        Run("view:OnItemSizeChanged(50000)");
        ASSERT_NEAR(StartOf(50000), 300 + 20 * i, 0.51f);
    }
    // From here on the handler asks for two layouts each time a row is requested; these jumps must
    // not enter the speed.
    Run("before = function() view:OnItemSizeChanged(50000) view:OnItemSizeChanged(50000) end");
    for (int i = 41; i <= 60; ++i)
        Touch(kMiddle - m_Forward * float(20 + 20 * i));
    EXPECT_NEAR(StartOf(50000), 1500, 0.51f); // nothing is given back during a drag
    Lift();
    // 20 units a frame are 1200 a second at 60 frames, and negative as the finger moves against
    // m_Forward.
    EXPECT_NEAR(glm::dot(m_Scroll->GetVelocity(), m_Forward), -1200, 200);
}

TEST_P(LongList, RowsThatAreAskedForAnewKeepTheirObjects)
{
    Run("view:InitListView(100, handler)");
    // Each pair names the row to start from and the call. In the second the last row goes while
    // the others stay; in the fourth the list is emptied in between.
    for (const auto& [first, call] :
         std::initializer_list<std::pair<int, std::string>>{{99, "RefreshAllShownItem()"},
                                                            {99, "SetListItemCount(99, false)"},
                                                            {99, "MovePanelToItemIndex(90, 0)"},
                                                            {0, "SetListItemCount(0) view:SetListItemCount(100)"}}) {
        Run("view:SetListItemCount(100) view:MovePanelToItemIndex(" + std::to_string(first) + ", 0)");
        Step();
        Run("rows = {} view:DoActionForEachShownItem(function(row) rows[row.ItemIndex] = row end)");
        EXPECT_EQ(Run("view:" + call), "");
        // Rows are compared by index: a different object under a known index is listed in other.
        // More than four known rows are required, or a list that shows other indices altogether
        // would pass.
        EXPECT_EQ(Run("local other, known = '', 0 view:DoActionForEachShownItem(function(row) "
                      "if rows[row.ItemIndex] then known = known + 1 end "
                      "if (rows[row.ItemIndex] or row) ~= row then other = other .. row.ItemIndex .. ' ' end end) "
                      "return known > 4 and other or 'too few'"),
                  "")
            << call;
    }
}

TEST_P(LongList, TheOnlyRowComesBackFromFarAway)
{
    for (const char* bar : {"true", "false"}) {
        ShowList(GetParam(), std::string(R"("mSupportScrollBar": )") + bar + ",");
        Run("view:InitListView(1, handler)");
        Step();
        Push(m_Forward * 1100.0f);
        EXPECT_NEAR(StartOf(0), 0, 0.51f) << bar;
    }
}

TEST_P(LongList, SnapsToTheNearestItemOrTheOneItIsTold)
{
    ShowList(GetParam(), R"("mItemSnapEnable": true, "mViewPortSnapPivot": [0.5, 0.5], "mItemSnapPivot": [0.5, 0.5],)");
    // With rows of 96 the middles meet at a start of 300 - 48 = 252. The jump to 240 leaves 12
    // units for the snap.
    Run("size = function() return 96 end ends = '' "
        "view.mOnSnapItemFinished = function(list, item) ends = ends .. item.ItemIndex .. ' ' end "
        "view:InitListView(100000, handler, UIDynamicScrollViewInitParam.CopyDefaultInitParam()) "
        "view:MovePanelToItemIndex(90000, 240)");
    Step(180);
    EXPECT_NEAR(StartOf(90000), 252, 0.3f);
    // The push takes row 90001 from 352 to 282 and row 90000 to 182, so the later one is 30 from
    // its snap point against 70 and wins.
    Push(m_Forward * 70.0f, 180);
    EXPECT_NEAR(StartOf(90001), 252, 0.3f);
    Run("view:SetSnapTargetItemIndex(90003)");
    Step(180);
    EXPECT_NEAR(StartOf(90003), 252, 0.3f);
    // No Step follows: the finish has to happen within the script's call. The text in ends closes
    // with a space of its own, which makes two before the index.
    Run("view:SetSnapTargetItemIndex(90001) view:FinishSnapImmediately()");
    EXPECT_EQ(Ask("ends, view.CurSnapNearestItemIndex"), "90000 90001 90003 90001  90001");
}

TEST_P(LongList, SharesItsTemplateWithOneThatRunsTheOtherWay)
{
    // Both lists take the same template object, and the second is set up while the first, with a
    // count of 0, has not yet shown a row. What the other does to the template must not show in
    // this list's rows.
    Run("view:InitListView(0, handler) other = view.Owner:Clone(root.Transform):Get('UIDynamicScrollView') "
        "other.ItemPrefabDataList[0].mItemPrefab = view.ItemPrefabDataList[0].mItemPrefab other.ArrangeType = " +
        std::to_string(int(GetParam()) ^ 1) + " other:InitListView(9, handler) view:SetListItemCount(9)");
    EXPECT_TRUE(IsWhole());
}

TEST_F(ListTest, ScriptsSeeItsItemsAndItsOwnLists)
{
    ShowList();
    EXPECT_EQ(Ask("view:GetVisibleItemIDsInScrollView(), view.ShownItemCount, view:CheckAtLast()"), "nil 0 false");
    ASSERT_EQ(Run(R"(size = function() return 196 end
        local param = UIDynamicScrollViewInitParam.New()
        param.mItemDefaultWithPaddingSize = 200
        view:InitListView(50, UIDynamicScrollView.GetItemByIndexHandler(handler), param)
        item, visible, data = view:GetShownItemByItemIndex(1), view:GetVisibleItemIDsInScrollView(), {}
        item.UserObjectData = data
        names = ""
        view:DoActionForEachShownItem(function(each, mark) names = names .. each.ItemIndex .. mark end, "|"))"),
              "");
    EXPECT_EQ(
        Ask("item.TopY, item.BottomY, item.LeftX, item.ItemSizeWithPadding, item.ItemPrefabName, "
            "item.ParentListView == view, item.CachedCanvasGroup, item.UserStringData1, item.UserObjectData == data"),
        "-200 -396 0 200 Row true nil nil true");
    EXPECT_EQ(Ask("names, view:GetIndexInShownItemList(item), view:GetIndexInShownItemList(nil), view.ViewPortSize, "
                  "view.ContainerTrans.SizeDelta.y, view:GetItemCornerPosInViewPort(item).y, "
                  "view:GetItemCornerPosInViewPort(item, ItemCornerEnum.LeftTop).y"),
              "0|1|2|3|4|5|6| 1 -1 600 9996 -396 -200");
    // A padding of 104 makes the stride 300, so that row 2 starts at 600, just outside the view.
    // The variable visible was fetched before and is read again below: the list is refilled rather
    // than replaced, even at a scale of zero.
    Run("view.ItemPrefabDataList[0].mPadding = 104 view:GetItemPrefabConfData('Row').mStartPosOffset = 9 "
        "view:OnItemPrefabChanged('Row') view.Transform.LocalScale = Vector3.New(0, 0, 0) "
        "view:GetVisibleItemIDsInScrollView()");
    EXPECT_EQ(Ask("table.concat(visible:ToTable(), ','), view:GetShownItemByIndex(1).Transform.LocalPosition.x"),
              "0,1 9");
}

TEST_F(ListTest, TheScrollBarMayBeSwitchedOnLaterUnderEitherName)
{
    for (const char* name : {"mSupportScrollBar", "SupportScrollBar"}) {
        ShowList(ListItemArrangeType::TopToBottom, R"("mSupportScrollBar": false,)");
        Run(std::string("view:InitListView(1000, handler) view.") + name + " = true");
        Push(m_Forward * 1000.0f);
        EXPECT_TRUE(IsWhole()) << name;
        // Without a bar only the shown rows count towards the content, so more than 10000 units
        // prove that the switch has reached the position manager.
        EXPECT_GT(m_List->ContainerTrans()->GetSizeDelta().y, 10000) << name;
    }
}

TEST_F(ListTest, MeasuringAllMakesTheContentExactWithOneObject)
{
    ShowList();
    Run("view.SetContentSizeInTime = true view:InitListView(1000, handler)");
    // 1000 strides of 74 less the last gap of 4. Measuring so many rows must not leave as many
    // objects, hence the limit in the next check.
    EXPECT_EQ(Ask("view.ContainerTrans.SizeDelta.y"), "73996");
    EXPECT_LT(Objects(), 20);
    // A row without an item ends the measuring with a message that names it; an error in the
    // handler is told in its own words instead.
    Run("before = function(index) return index < 1500 end view:SetListItemCount(2000)");
    ExpectOneComplaint("\"View\": no item 1500 to measure");
    Run("before = function(index) assert(index < 900, 'no data') end view:SetListItemCount(3000)");
    ExpectOneComplaint("no data");
    EXPECT_TRUE(IsWhole());
}

TEST_F(ListTest, WrongCallsAreScriptErrorsAndChangeNothing)
{
    ShowList();
    for (const char* early : {"SetListItemCount(3)", "MovePanelToItemIndex(0, 0)", "RefreshAllShownItem()",
                              "ResetListView()", "UpdateListView(3, 3, 2, 2)", "InitListView(3, nil)"})
        EXPECT_THAT(ErrorOf(std::string("view:") + early), HasSubstr("UIDynamicScrollView on \"View\": ")) << early;
    Run("view:InitListView(100, handler)");
    for (const char* wrong : {"GetShownItemByIndexWithoutCheck(99)", "GetItemCornerPosInViewPort(nil)",
                              "GetItemCornerPosInViewPort(view:GetShownItemByIndex(0), 4)", "SetListItemCount(nil)",
                              "RefreshAllShownItemWithFirstIndexAndPos(0, Vector3.New(0, 0 / 0, 0))"})
        EXPECT_NE(ErrorOf(std::string("view:") + wrong), "") << wrong;
    // These are let through without a script error. 2147483647 is the largest int32_t, where
    // adding one to an index or count would overflow.
    for (const char* odd : {"MovePanelToItemIndex(50, 0 / 0)", "OnBeginDrag(nil)", "DoActionForEachShownItem(nil)",
                            "NewListViewItem(nil)", "RefreshItemByItemIndex(-5)", "SetListItemCount(2147483647)",
                            "MovePanelToItemIndex(2147483647, 0)", "RefreshAllShownItemWithFirstIndex(2147483647)"}) {
        EXPECT_EQ(Run(std::string("view:") + odd), "") << odd;
        Step(60);
        EXPECT_TRUE(IsWhole()) << odd;
    }
    ExpectOneComplaint("it has no template \"\" for an item; there are \"Row\"");
}

TEST_F(ListTest, FaultySetUpsAreReportedOnce)
{
    // Each script spoils one part of a set-up. InitListView then raises nothing; the complaint
    // comes once and is not repeated in the five frames after it.
    const std::pair<const char*, const char*> cases[] = {
        {"scroll.Content = nil", "needs a content"},
        {"view = root:Add('UIDynamicScrollView')", "\"Root\": cannot be set up, the object has no ScrollRect"},
        {"view.ItemPrefabDataList:Add({})", "has no template object"},
        {"view.ItemPrefabDataList:Add(view.ItemPrefabDataList[0])", "\"Row\" exists already"},
        {"view.ItemPrefabDataList:Add({ mItemPrefab = SceneObject.New('Flat') })", "\"Flat\" has no UiTransform"},
        {"scroll.VerticalBarMode = BarMode.HideAndWiden", "vertical scroll bar may not"},
        {"view.ItemPrefabDataList:Clear() function handler(list) return list:NewListViewItem('Row') end",
         "\"View\": it has no template \"Row\" for an item: its mItemPrefabDataList is empty"}};
    for (const auto& [spoil, complaint] : cases) {
        ShowList();
        EXPECT_EQ(Run(spoil + std::string(" view:InitListView(100, handler)")), "") << spoil;
        Step(5);
        ExpectOneComplaint(complaint);
    }
}

TEST_F(ListTest, ASecondSetUpWithTheSameCountShowsWhatItsHandlerFills)
{
    ShowList();
    // The first handler stops after index 2, which marks the end of the list there. The second
    // set-up has the same count, and must ask beyond that mark all the same.
    Run("view:InitListView(1000, function(list, index) return index < 3 and handler(list, index) or nil end) "
        "view:InitListView(1000, handler)");
    EXPECT_THAT(TakeComplaints(), HasSubstr("can be called only once"));
    EXPECT_TRUE(IsWhole());
}

TEST_F(ListTest, ASecondSetUpWithTheSameCountStillScrolls)
{
    ShowList();
    Run("view:InitListView(1000, handler) view:MovePanelToItemIndex(500, 0) view:InitListView(1000, handler)");
    EXPECT_THAT(TakeComplaints(), HasSubstr("can be called only once"));
    Step();
    Push(m_Forward * 1000.0f);
    EXPECT_TRUE(IsWhole());
    EXPECT_NEAR(First(), 10, 3);
}

TEST_F(ListTest, TheCloneOfAListThatHasRunIsSetUpWithoutTheCopiesOfItsRows)
{
    ShowList();
    Run("view:InitListView(100, handler) view:MovePanelToItemIndex(50, 0) twin = "
        "view.Owner:Clone(root.Transform):Get('UIDynamicScrollView') twin:InitListView(4, handler)");
    Step(3);
    // Four children and four shown rows mean that the copies of the original's rows, which the
    // clone took along, are gone. The original's own first row stays active.
    EXPECT_EQ(Ask("twin.ContainerTrans:ChildCount(), twin.ShownItemCount, view:GetShownItemByIndex(0).Owner.Active"),
              "4 4 true");
}

TEST_F(ListTest, AHandlerThatFailsEndsTheListThereAndLeavesNothingBehind)
{
    ShowList();
    Run("size = function(index) assert(index ~= 3, 'row 3 is broken') return 50 end view:InitListView(100, handler)");
    Step(5);
    ExpectOneComplaint("row 3 is broken");
    // Rows 0 to 2 are shown, and the handler was asked four times in all: after the failure on row
    // 3, five frames bring no new question. Three item components mean that row 3's object is not
    // left over.
    EXPECT_EQ(Ask("view.ShownItemCount, asked, #view.ContainerTrans.Owner:AllInChildren('UIDynamicScrollViewItem')"),
              "3 4 3");
    Run("size = function() return 50 end view:SetListItemCount(101)");
    EXPECT_TRUE(IsWhole());

    ShowList();
    Run("view:InitListView(100, function(list) local item = list:NewListViewItem('Row') return item.Owner end)");
    Step(5);
    EXPECT_EQ(
        TakeComplaints(),
        "test:1: this function answers with SceneObject, the client takes UIDynamicScrollViewItem\n"
        "UIDynamicScrollView on \"View\": the handler for item 0 failed: it took an item and did not return it\n");
}

TEST_F(ListTest, AnItemThatWasTakenAndNotReturnedGoesBack)
{
    ShowList();
    // Each request takes an item that it drops, and returns the one from handler. The dropped one
    // has to go back, or each refresh would leave more behind.
    Run("view:InitListView(100, function(list, index) list:NewListViewItem('Row') return handler(list, index) end)");
    for (int time = 0; time < 3; ++time) {
        Run("view:RefreshAllShownItem()");
        EXPECT_TRUE(IsWhole());
    }
}

TEST_F(ListTest, AHandlerMayChangeOrEndTheListWhileItIsAsked)
{
    for (const char* deed : {"view:RefreshAllShownItem()", "view:RefreshItemByItemIndex(index - 1)",
                             "view:SetListItemCount(index - 2, false)", "view:SetListItemCount(500, false)",
                             "view:SetListItemCount(0) view:SetListItemCount(90)", "view:MovePanelToItemIndex(70, 0)",
                             "view:OnItemPrefabChanged('Row')", "end_now()"})
        for (const char* cause : {"scroll.Velocity = Vector2.New(0, 2000)", "view:RefreshAllShownItem()",
                                  "view:RefreshItemByItemIndex(42)", "view:MovePanelToItemIndex(60, 0)",
                                  "view.SetContentSizeInTime = true view:SetListItemCount(99, false)"}) {
            ShowList();
            // Calling end_now destroys the whole tree in the middle of a request, after which
            // m_List is empty and there is nothing left to check for holes.
            Lua().SetGlobal("end_now",
                            tessel::Value::From(tessel::Delegate<void()>([&] { DestroyNow(m_Root.Get()); })));
            // The hook waits for an index above 41, and removes itself before the deed, since a
            // deed may ask for rows again. That before is nil afterwards proves that it ran.
            Run("view:InitListView(100, handler) view:MovePanelToItemIndex(40, 0) before = function(index) "
                "if index > 41 then before = nil " +
                std::string(deed) + " return not IsDestroyed(view) end end");
            EXPECT_EQ(Run(cause), "") << deed << " in " << cause;
            Step(90);
            EXPECT_EQ(Ask("before"), "nil");
            EXPECT_TRUE(!m_List ? testing::AssertionSuccess() : IsWhole()) << deed << " in " << cause;
            EXPECT_EQ(TakeComplaints(), "") << deed << " in " << cause;
        }
}

TEST_F(ListTest, AHandlerThatAlwaysCallsItselfIsStopped)
{
    ShowList();
    Run("before = function() view:MovePanelToItemIndex(0, 0) end view:InitListView(1, handler)");
    EXPECT_THAT(TakeComplaints(), HasSubstr("keeps making the list call it again"));
}

TEST_F(ListTest, ItemsWithoutASizeEndThePassAtItsLimit)
{
    ShowList(ListItemArrangeType::LeftToRight, "", "UIDynamicScrollView", 0);
    Run("size = function() return 0 end view:InitListView(-1, handler)");
    // Once 1001 rows share no length at all, IsCrowded ends the pass, long before the 9999 steps
    // that the message names. Later frames complain again but make no more rows.
    const int made = Objects();
    EXPECT_LT(made, 2000);
    for (int frame = 0; frame < 3; ++frame) {
        ExpectOneComplaint("UpdateListView  Horizontal while loop 9999 times! something is wrong!");
        Step();
    }
    EXPECT_EQ(Objects(), made);
    TakeComplaints();
    Run("size = function() return 50 end view:SetListItemCount(20)");
    EXPECT_EQ(StartOf(3), 150);
}

TEST_F(ListTest, AContentThatIsFoldedAwayMakesNoEndOfItems)
{
    ShowList();
    Run("view:InitListView(100000, handler)");
    // Both a scale of zero and a quarter turn leave the rows no length along the viewport's axis,
    // so that they would never fill it; the check for crowding ends the pass soon after 1000 rows.
    for (const char* fold : {"LocalScale = Vector3.New(0, 0, 1)", "LocalEuler = Vector3.New(0, 0, 90)"}) {
        EXPECT_EQ(Run(std::string("view.ContainerTrans.") + fold), "");
        Step(2);
        EXPECT_LT(Objects(), 1100) << fold;
        EXPECT_THAT(TakeComplaints(), HasSubstr("something is wrong!"));
        Run("view.ContainerTrans.LocalScale, view.ContainerTrans.LocalEuler = Vector3.New(1, 1, 1), Vector3.New(0, 0, "
            "0)");
        Step(60); // the scroll rect brings it back
        EXPECT_TRUE(IsWhole()) << fold;
    }
}

TEST_F(ListTest, DragsWhileTimeStandsStillAndForgetsThoseThatCannotEnd)
{
    ShowList();
    Run("view:InitListView(100, handler) view.mOnDragingAction = function() view:RefreshAllShownItem() end");
    tessel::Time::SetScale(0);
    Step();
    Push(m_Forward * 250.0f);
    EXPECT_TRUE(IsWhole());
    EXPECT_NEAR(StartOf(0), -250, 1);
    // A drag whose end does not arrive would keep RecycleAt from giving anything back. Hiding the
    // list or emptying it therefore has to end the drag.
    for (const char* hide : {"root.Active = false root.Active = true", "view:SetListItemCount(0)"}) {
        Touch(kMiddle);
        Touch(kMiddle + Vec2(0, 50));
        EXPECT_TRUE(m_List->IsDraging());
        Run(hide);
        EXPECT_FALSE(m_List->IsDraging()) << hide;
        Lift();
    }
}

TEST_F(ListTest, FillsAViewThatHasGrown)
{
    ShowList();
    Run("view:InitListView(100, handler) view.Transform:SetSize(1, 3000)");
    Step();
    EXPECT_GT(m_List->ShownItemCount(), 40);
    Run("view.Transform:SetSize(1, 300) view:MovePanelToItemIndex(99, 0)");
    Step();
    // The view now reaches from 150 to 450 in the measure of StartOf, and the last row is 85 long.
    EXPECT_NEAR(StartOf(99), 450 - 85, 0.51f); // the view keeps its middle
}

TEST(ItemPositions, FollowSizesAndCounts)
{
    UIDynamicScrollViewItemPosMgr positions;
    positions.SetItemMaxCount(250);
    // Items without a set size count 20: 248 of them and two of 50 make 5060. Sizes set outside 0
    // to 249 change nothing.
    positions.SetItemSize(150, 50);
    positions.SetItemSize(220, 50);
    for (int outside : {-1, 250, 299, 5000})
        positions.SetItemSize(outside, 77);
    EXPECT_EQ(positions.TotalSize(), 5060);
    EXPECT_EQ(positions.GetItemPos(151), 3050);
    EXPECT_EQ(positions.GetItemPos(221), 4480);
    EXPECT_EQ(positions.GetItemIndexAndPosAtGivenPos(1000).m_Index, 49); // the boundary: probed first
    EXPECT_EQ(positions.GetItemIndexAndPosAtGivenPos(3049).m_Pos, 3000);
    // A position beyond the total gives index 0, which is why StartList limits its own.
    EXPECT_EQ(positions.GetItemIndexAndPosAtGivenPos(5061).m_Index, 0);
    positions.SetItemMaxCount(120);
    positions.SetItemMaxCount(250); // the second group kept its sizes, the third is new
    // Item 150 still counts 50 and item 220 is back at 20: 249 times 20, and 50.
    EXPECT_EQ(positions.TotalSize(), 5030);
    EXPECT_EQ(positions.GetItemPos(249), 5010);
}

TEST_F(ListTest, AWrongTemplateNameIsToldOnceThoughTheListAsksInEveryFrame)
{
    ShowList();
    // The list stays empty, so StartList asks in each pass with no flag to hold it back; the
    // message must still come only once.
    Run("view:InitListView(5, function(list) return list:NewListViewItem('Rwo') end)");
    Step(5);
    ExpectOneComplaint("it has no template \"Rwo\" for an item; did you mean \"Row\"?");
}

} // namespace
