/*
 * Tests three widgets through what a user or script would notice: links heard after taps, the
 * points and mesh of a radar chart, and the rows under a scroll list's content. Each fixture
 * builds its widget from a JSON template on the canvas, and the tests then drive it by setters,
 * scripts, pointer input and frames. The list tests share a check that the viewport is covered by
 * rows in their right places.
 */
#include "engine/device/application.h"
#include "src/gamenative/game_native_test_base.h"
#include "src/gamenative/widgets/hyperlink_text.h"
#include "src/gamenative/widgets/radar_map.h"
#include "src/gamenative/widgets/waterfall_scroll_view_helper.h"

#include <random>

namespace {

using namespace tessel;
using testing::ElementsAre, testing::HasSubstr;

class HyperlinkTest : public GameNativeTest {
protected:
    HyperlinkText* m_Text = ShowTemplate(R"({ "rect": { "SizeDelta": [600, 40] }, "components": [
        { "type": "HyperlinkText", "FontSize": 20, "Text": "Read <a href=terms>Terms</a> or go",
          "onHrefClickCB": [ { "target": { "ref": "", "type": "HyperlinkText" }, "method": "OnHyperlinkTextInfo" } ] } ] })",
                                         m_Canvas->GetTransform())
                                ->Get<HyperlinkText>();

    // The rect is 600 wide about its centre, so it begins at -300 and the middle of unit 0 lies at
    // -295.
    void TapUnit(int unit) const // each is 10 wide
    {
        PointerPlayer::Tap(Vec2(m_Text->GetTransform()->ToWorld({-295 + 10 * unit, 8, 0})));
    }
};

TEST_F(HyperlinkTest, RangesCountUnitsWithoutTagsAndWithALabelsBlanks)
{
    EXPECT_EQ(m_Text->GetDealedText(u"Read <a href=policy>our policy</a>."),
              u"Read <color=#6D68F6>our policy</color>.");
    // Each counted unit takes 4 indices. Blanks outside a label do not count: "Read " gives 4 * 4
    // = 16, and the 10 units of "our policy" end at 56. In the second case the emoji is two UTF-16
    // units, so 3 units precede the label, and its line break counts as one of its own 3. A link
    // with a blank in its address is none.
    const std::pair<std::u16string, std::string> cases[] = {
        {u"Read <a href=policy>our policy</a>.", "policy 16 56;"},
        {u"<b>中\u3000😀</b><a href=a><b>x\ny</b></a> z<a href=b>q</a>", "a 12 24;b 28 32;"},
        {u"<quad size=1 width=2 /><a href=a>x</a>", "a 0 4;"},
        {u"<a href=a b>x</a>", ""}};
    for (const auto& [text, expected] : cases) {
        m_Text->SetText(text);
        std::string links;
        for (const HyperlinkInfo& link : m_Text->HrefInfos())
            links += Format("{0} {1} {2};", link.linkUrl, link.startIndex, link.endIndex);
        EXPECT_EQ(links, expected);
        Frames(1);
        EXPECT_EQ(m_Text->GetText(), text);
    }
    EXPECT_EQ(m_Errors, "");
}

TEST_F(HyperlinkTest, AnchorsTakeNoRoom)
{
    m_Text->GetRect()->SetSizeDelta({200, 40});
    // The 16 units need 160 of the 200, whereas the text with its tags would be far longer.
    EXPECT_EQ(m_Text->GetPreferredSize(), Vec2(m_Text->WidthOf(u"Read Terms or go"), 24));
}

TEST_F(HyperlinkTest, ATapReachesTheListenersOfScriptAndTemplate)
{
    Init();
    Run(R"(heard = {} function listen(text)
        text.onHrefClick:AddListener(function(href) heard[#heard + 1] = href end)
        text.onNormalTextClick = HyperlinkText.NormalTextClickEvent.New()
        text.onNormalTextClick:AddListener(function() heard[#heard + 1] = "plain" end) end)");
    LuaStateManager::CallQOVALuaFunction("listen", {m_Text});
    // The list of opened links is static, so entries from before would otherwise count here.
    Application::s_Opened.clear();
    // Units 5 and 9 are the first and last letters of "Terms"; 3 and 11 are letters of the words
    // on either side.
    for (const int unit : {3, 5, 9, 11})
        TapUnit(unit);
    EXPECT_EQ(TakeHeard(), "plain\nterms\nterms\nplain");
    EXPECT_THAT(Application::s_Opened, ElementsAre("terms", "terms"));
}

TEST_F(HyperlinkTest, EachLetterAndBlankOfALabelOpensItsOwnLink)
{
    Init();
    Run(R"(heard = {} function listen(text)
        text.onHrefClick:AddListener(function(href) heard[#heard + 1] = href end)
        text.onNormalTextClick:AddListener(function() heard[#heard + 1] = "-" end) end)");
    LuaStateManager::CallQOVALuaFunction("listen", {m_Text});
    m_Text->SetText(u"Accept the <a href=t>Terms of <b>Service</b></a> and <a href=p>Privacy Policy</a>.");
    const std::string shown = "Accept the Terms of Service and Privacy Policy.";
    std::string expected;
    for (size_t unit = 0; unit < shown.size(); ++unit) {
        // "Accept the " has 11 units and the first label 16, up to 27; " and " has 5, and the
        // second label's 14 run from 32 to 46.
        const bool inTerms = unit >= 11 && unit < 27, inPolicy = unit >= 32 && unit < 46;
        expected += inTerms ? "t\n" : inPolicy ? "p\n" : "-\n";
        TapUnit(int(unit));
    }
    EXPECT_EQ(TakeHeard() + "\n", expected);
}

class RadarTest : public GameNativeTest {
protected:
    RadarMap* m_Radar = ShowTemplate(R"({ "rect": {}, "components": [ { "type": "RadarMap", "segmentation": 4,
        "radius": 100, "offset": [10, 20, 0], "chartValues": [1, 0.5] } ] })",
                                     m_Canvas->GetTransform())
                            ->Get<RadarMap>();
};

TEST_F(RadarTest, CornersLieOnTheirAxesAndMissingValuesAtTheCentre)
{
    Frames(1);
    // The centre comes first, then value 1 on the axis to the right, 10 + 100 = 110, and 0.5 on
    // the upward one, 20 + 50 = 70. The two missing values fall on the centre.
    const Vec2 expected[] = {{10, 20}, {110, 20}, {10, 70}, {10, 20}, {10, 20}};
    ASSERT_EQ(m_Radar->DataPointList().size(), 5u);
    for (int i = 0; i < 5; ++i)
        EXPECT_LT(glm::distance(Vec2(m_Radar->DataPointList()[i]), expected[i]), 0.001f) << i;
    const VertexList& mesh = m_Radar->GetVertices();
    EXPECT_EQ(mesh.Count(), 4 + 3 * 4 + 5 + 8 * 4); // no line between the two at the centre
    EXPECT_EQ(mesh.Indices().size(), 3u * (2 + 3 * 2 + 4 + 8 * 2));
    // 4 + 12 + 5 = 21 vertices come before it. The spoke is 5 thick, so its corner lies 2.5 above
    // the centre's 20.
    EXPECT_EQ(mesh.Get(21).m_Position, Vec3(10, 22.5f, 0)); // the first spoke
    // 450 is stored as 450 - 360 = 90, which turns the first axis upwards.
    m_Radar->SetRotation(450);
    EXPECT_EQ(m_Radar->Rotation(), 90);
    EXPECT_LT(glm::distance(m_Radar->BasePointList()[1], Vec3(10, 120, 0)), 0.001f);
}

TEST_F(RadarTest, AScriptSetsValuesAndReadsThePoints)
{
    Init();
    // In the script ChartValues counts from 0 but the point lists from 1, so entry 2 is the first
    // axis: 10 + 50 = 60 on the plate and 10 + 50 * 0.5 = 35 on the chart.
    Run(R"(function draw(radar)
        radar:SetRadius(50) radar.ChartValues[0] = 0.5 radar:SetChartValue(1, 1)
        return radar.BasePointList[2].x .. " " .. radar.DataPointList[2].x end)");
    EXPECT_EQ(LuaStateManager::CallQOVALuaFunction("draw", {m_Radar}).To<std::string>(), "60.0 35.0");
}

TEST_F(RadarTest, RefusedValuesChangeNothingAndTheListStaysShared)
{
    const RadarMap::Values values({1, 1, 1, 1, 1});
    m_Radar->SetChartValues(values);
    m_Radar->SetSegmentation(3);
    m_Radar->SetSegmentation(4);
    // The last 0 shows that going down to 3 axes really cut the caller's own list, and going back
    // to 4 added a zero.
    EXPECT_THAT(values.Items(), ElementsAre(1, 1, 1, 0));
    // From here on each call is refused: axes outside 3 to 10, a negative radius, a value above 1
    // or NaN, an index past the fourth axis, no list at all. A single rebuild would change the
    // count.
    const int64_t rebuilds = Graphic::GetRebuildCount();
    m_Radar->SetSegmentation(2);
    m_Radar->SetSegmentation(11);
    m_Radar->SetRadius(-1.5f);
    m_Radar->SetChartValue(0, 1.01f);
    m_Radar->SetChartValue(0, NAN);
    m_Radar->SetChartValue(4, 1);
    m_Radar->SetChartValues(std::nullopt);
    EXPECT_EQ(m_Radar->GetChartValue(-1), 0);
    EXPECT_EQ(Graphic::GetRebuildCount(), rebuilds);
    EXPECT_THAT(m_Log, HasSubstr("[GameNative] RadarMap SetRadius, value not less than 0. Invalid Value : -1.5\n"));
}

class WaterfallTest : public GameNativeTest {
protected:
    WaterfallTest()
    {
        // Neither pool nor template is assigned, so the list must find both by their children's
        // names. The viewport is 450 high and the rows have a pitch of 100.
        SceneObject* object = ShowTemplate(R"({ "name": "List", "rect": { "SizeDelta": [300, 450] }, "components": [
            { "type": "Image" }, { "type": "WaterfallScrollViewHelper" },
            { "type": "ScrollRect", "Horizontal": false, "Content": { "ref": "Content", "type": "UiTransform" } } ],
          "children": [ { "name": "Container_pool", "rect": {} },
            { "name": "Content", "rect": { "AnchorMin": [0.5, 1], "AnchorMax": [0.5, 1], "Pivot": [0.5, 1] } },
            { "name": "itemTemplate", "rect": { "AnchorMin": [0.5, 1], "AnchorMax": [0.5, 1], "Pivot": [0.5, 1] } } ] })",
                                           m_Canvas->GetTransform());
        m_List = object->Get<WaterfallScrollViewHelper>();
        m_Content = At("List/Content")->Get<UiTransform>();
        // Called once for each new clone, so m_Objects counts objects made, not rows shown.
        m_List->SetItemInitDelegate([this](SceneObject*, int) { ++m_Objects; });
        m_List->SetItemFillDelegate([this](SceneObject*, int number) { m_Filled.push_back(number); });
        object->Get<ScrollRect>()->m_OnMoved = [](Vec2) {}; // as scripts do
    }

    float Offset() const { return m_Content->GetAnchoredPosition().y; }
    void ScrollTo(float offset)
    {
        m_Content->SetAnchoredPosition({0, offset});
        Frames(1);
    }
    // Goes from the row at the viewport's top to the last one beginning above its bottom: at
    // offset 15 these are indices 0 to 4, since 400 is below 465 and 500 is not.
    void ExpectCovered()
    {
        for (int index = int(Offset() / 100); index * 100.0f < Offset() + 450 && index < m_List->ItemCount(); ++index) {
            const Transform* row = m_Content->Find("item_" + std::to_string(index));
            ASSERT_TRUE(row) << index << " at " << Offset();
            ASSERT_EQ(static_cast<const UiTransform*>(row)->GetAnchoredPosition().y, -100.0f * index);
        }
    }

    WaterfallScrollViewHelper* m_List;
    UiTransform* m_Content;
    int m_Objects = 0;
    std::vector<int> m_Filled;
};

TEST_F(WaterfallTest, FillsWhatIsNearAndFollowsItsOwner)
{
    m_List->SetItemCount(50);
    m_List->Fill();
    ScrollTo(15);
    // Index 5 was made because index 4 begins at 400, and 400 + 20 is still less than 450.
    // Scrolling by 15 asks for nothing more.
    EXPECT_THAT(std::exchange(m_Filled, {}), ElementsAre(1, 2, 3, 4, 5, 6));
    // Numbers 0 and 51 are refused, and row 40 lies below the window, so these three calls fill
    // nothing.
    m_List->DeleteItem(0);
    m_List->DeleteItem(51);
    m_List->DeleteItem(40);
    m_List->RefreshLayout(5);
    m_List->DeleteItem(2);
    EXPECT_THAT(m_Filled, ElementsAre(5, 6, 1, 2, 3, 4, 5, 6, 6)); // the row below the viewport goes and comes again
    m_List->SliderToIndex(48);
    EXPECT_EQ(Offset(), 4800 - 450);
    ExpectCovered();
    while (m_List->ItemCount() > 0)
        m_List->DeleteItem(1);
    EXPECT_EQ(m_Content->ChildCount(), 0);
}

TEST_F(WaterfallTest, ACallBeforeItsFirstShowKeepsNoLaterOneFromFillingIt)
{
    m_List->GetOwner()->SetActive(false);
    // The clone is inactive, so its first Fill has to run OnCreate itself. Either way there must
    // be 6 rows in the end, neither none nor a second set.
    SceneObject* hidden = Clone(*m_List->GetOwner(), m_Canvas->GetTransform());
    auto* list = hidden->Get<WaterfallScrollViewHelper>();
    list->SetItemCount(50);
    list->Fill();
    hidden->SetActive(true);
    list->Fill();
    EXPECT_EQ(hidden->GetTransform()->Find("Content")->ChildCount(), 6);
}

TEST_F(WaterfallTest, TenThousandRowsCoverTheViewportWithAFewObjects)
{
    m_List->SetItemCount(10'000);
    m_List->Fill();
    // The fixed seed makes each run scroll alike. Steps within 20 pixels, the commonest, stay at
    // or below MOVE_DELTA, while the longest can cross the whole list.
    std::mt19937 random(1);
    for (int step = 0; step < 1500 && !HasFailure(); ++step) {
        const int reach = std::array{20, 20, 60, 900, 1'000'000}[random() % 5];
        ScrollTo(std::clamp(Offset() + float(int(random() % (2 * reach + 1)) - reach), 0.0f, 1e6f - 450));
        ExpectCovered();
    }
    EXPECT_LT(m_Objects, 20);
}

TEST_F(WaterfallTest, NeitherAPitchOfZeroNorAFarOffsetNorItsCallbacksHangIt)
{
    m_List->SetItemDefaultHeight(0);
    EXPECT_EQ(m_List->ItemDefaultHeight(), 100);
    m_List->SetItemCount(50);
    m_List->Fill();
    // Both offsets give row indices far beyond an int; RefreshLayout and DeleteItem meet them
    // directly, without waiting for a scroll event.
    for (const float offset : {1e30f, -1e30f}) {
        m_Content->SetAnchoredPosition({0, offset});
        m_List->RefreshLayout(1);
        m_List->DeleteItem(1);
    }
    m_List->SliderToIndex(20);
    ExpectCovered();
    // The first row's callback empties the list while SliderToIndex is still making rows, which
    // must then stop. Clear also resets isFill, without which the Fill below would return before
    // reaching its callback.
    m_List->SetItemFillDelegate([this](SceneObject*, int) { m_List->Clear(); });
    m_List->SliderToIndex(1);
    EXPECT_EQ(m_Content->ChildCount(), 0);
    m_List->SetItemFillDelegate([this](SceneObject*, int) { DestroyNow(At("List")); });
    m_List->Fill();
}

TEST_F(WaterfallTest, ARowThatFailsToFillSharesItsObjectWithNoOther)
{
    m_List->SetItemCount(50);
    m_List->Fill();
    m_List->SetItemFillDelegate([](SceneObject*, int number) {
        if (number == 21)
            throw std::runtime_error("a script's slip");
    });
    EXPECT_ANY_THROW(m_List->SliderToIndex(21));
    // At 2100 index 20 lies just above the viewport but is still kept, so the failed row and the
    // next one are in the window together.
    ScrollTo(2100);
    m_List->RecycleItemForIndex(20); // must not take the next row along
    ExpectCovered();
}

TEST_F(WaterfallTest, ALowerCountTakesTheRowsBeyondItAway)
{
    // Sliding to row 20 shows indices 18 to 23. A count of 22 cuts into that window, and the lower
    // ones leave the whole of it beyond the end.
    for (const int count : {22, 10, 3, 0}) {
        m_List->SetItemCount(50);
        m_List->Fill();
        m_List->SliderToIndex(20);
        m_Filled.clear();
        m_List->SetItemCount(count);
        m_List->RefreshLayout(1);
        Frames(240); // the scroll rect springs back
        ExpectCovered();
        EXPECT_FALSE(m_Content->Find("item_22")) << count;
        EXPECT_THAT(m_Filled, testing::Each(testing::Le(count)));
    }
}

TEST_F(WaterfallTest, RowsThatComeLaterAreShownAlsoWhileAllFit)
{
    m_List->Fill();
    // 2 and 4 rows take 200 and 400 of the 450 pixels, so nothing scrolls and the new rows depend
    // on SetItemCount telling the scroll rect's listeners.
    for (const int count : {2, 4, 50}) {
        m_List->SetItemCount(count);
        Frames(1);
        ExpectCovered();
    }
}

TEST_F(WaterfallTest, AListThatFitsItsViewportStaysAtTheTop)
{
    m_List->SetItemCount(2);
    m_List->Fill();
    // The content is 200 high, so the farthest offset is 200 - 450, raised to 0.
    m_List->SliderToIndex(2);
    EXPECT_EQ(Offset(), 0);
    ExpectCovered();
}

TEST_F(WaterfallTest, ADragBeyondAnEndIsTold)
{
    std::string reached;
    m_List->OnReachTop([&] { reached += "top "; });
    m_List->OnReachBottom([&] { reached += "bottom "; });
    m_List->SetItemCount(50);
    m_List->Fill();
    // Dragging down at the first row pulls the content below its top. The same drag at row 20
    // stays within the list and must tell nothing.
    PointerPlayer::Drag({960, 600}, {960, 400});
    m_List->SliderToIndex(20);
    PointerPlayer::Drag({960, 600}, {960, 400});
    m_List->SliderToIndex(50);
    PointerPlayer::Drag({960, 400}, {960, 600});
    EXPECT_EQ(reached, "top bottom ");
}

} // namespace
