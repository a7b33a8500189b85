// What the publisher's scripts find in their machine, used by a script.
#include "engine/lua/lua_state.h"
#include "src/gamenative/game_native_test_base.h"

namespace {

using API = QOVAGameNativeAPI;
using testing::HasSubstr, testing::Not;

// Starts the runtime with two bundles: a frame that records what it hears, and a shop whose script
// sets activity to 7 // 2, that is 3. What was heard during the start is dropped, so tests see
// only their own messages. Errors left at the end fail the test, whichever test it is.
class BindingsTest : public GameNativeTest {
protected:
    BindingsTest() : GameNativeTest({kListeningFrame, {"gamenative/shop_lua64/shop.lua", "activity = 7 // 2"}})
    {
        Init();
        TakeHeard();
    }
    ~BindingsTest() override { EXPECT_EQ(m_Errors, ""); }
};

TEST_F(BindingsTest, TheEnginesClassesWork)
{
    // Every class name in the export lists must have a type description, or Export would have
    // logged this warning.
    EXPECT_THAT(m_Log, Not(HasSubstr("it is not described")));
    // The helper creates each component by name, asks again to see that the same one comes back,
    // then writes a field and reads it. Fractions such as 0.5 and 0.25 are exact in binary, so
    // comparing with == holds even if the engine stores floats. Changing the option in the cloned
    // dropdown must leave the first one at "one", which shows that clones do not share options.
    // The sum of 7 is 2 from y, 1 from x and 4 from the width.
    Run(R"lua(
        local function with(class, field, value)
            local object = SceneObject.New(class)
            object:Add("UiTransform")
            local component = object:AddComponentIfNotExist(class)
            assert(_G[class] and component == object:AddComponentIfNotExist(class), class)
            component[field] = value
            assert(component[field] == value, class)
            return component
        end
        with("Canvas", "SortingOrder", 3)            with("CanvasGroup", "Alpha", 0.5)
        with("Raycaster", "Enabled", false)          with("Button", "Interactable", false)
        with("Image", "FillMethod", FillMethod.Radial) with("Image", "FillOrigin", FillOrigin.Top)
        with("Image", "FillMethod", FillMethod.HalfRadial) with("Image", "FillMethod", FillMethod.CornerRadial)
        with("InputField", "ContentType", ContentType.Password)
        local letter = with("InputField", "MultiLine", true).Owner:Clone():Get("InputField")
        letter:Type("a\nb")
        assert(letter.Text == "a\nb")
        with("RawImage", "TakesHits", false)         with("Scrollbar", "Value", 0.25)
        with("ScrollRect", "Ends", ScrollEnds.Free)  with("Slider", "Value", 0.5)
        with("Text", "Style", FontStyle.Italic)      with("ToggleGroup", "Enabled", false)
        with("ContentFitter", "Vertical", FitMode.Preferred)
        with("LayoutElement", "PreferredWidth", 8)   with("StackLayout", "Spacing", 4)
        with("Animator", "Speed", 2)                 with("ClipPlayer", "Enabled", false)
        LayoutQueue.RebuildNow(with("GridLayout", "ConstraintCount", 3).Transform)

        local changed
        local toggle = with("Toggle", "On", false)
        toggle.OnChanged = toggle.OnChanged + function(on) changed = on end
        toggle.On = true
        assert(changed)
        local dropdown = with("Dropdown", "Interactable", true)
        local option = DropdownOption.New()
        option.Text = "one"
        dropdown.Options:Add(option)
        dropdown.Owner:Clone():Get("Dropdown").Options[0].Text = "of the clone"
        assert(#dropdown.Options == 1 and dropdown.Options[0].Text == "one")
        local material = Material.New(nil)
        material.RenderQueue = 7
        with("HyperlinkText", "Material", material):SetVerticesDirty()
        toggle.Transform.LocalPosition = Vector3.New(1, 2, 3)
        assert(toggle.Transform.LocalPosition.y + Vector2.New(1, 2).x + Rect.New(0, 0, 4, 4).width == 7)
        assert(Color.Parse("#FF0000").r == 1 and Color.Parse("red?") == nil and BuiltinStore.Load("nothing") == nil)
        Preferences.SetInt("seen", 3)
        assert(Preferences.GetInt("seen") == 3 and Screen.Width > 0 and SystemInfo.MemoryMb > 0 and Application.Version)
        local numbers = IntList.New()
        numbers:Add(4)
        assert(numbers[0] == 4)

        for _, record in ipairs { "QOVABaseResult", "QOVALBSIPInfoResult", "QOVAComplianceResult", "QOVAAccountResult",
                                  "QOVAAuthResult", "AccountProfile", "RewardsItem", "EventsInfoItem", "BindRewardResult" } do
            assert(QOVA[record].New():ToString(), record)
        end
        assert(QOVA.QOVAErrorCode.SUCCESS + QOVA.ComplianceParentCertificateStatus.UnKnown + QOVA.VerifyCodeType.Register == 0)
        assert(QOVA.QOVAAPIUtils.GetAccountType("a@b") == 1)
    )lua");
}

// The reference is 960 by 1080. Matching the height keeps 1080 units, which on a 16:9 screen makes
// the canvas 1920 wide; matching the width keeps 960. Such a screen is twice the reference in
// width relative to height, so the smaller ratio is the height's and the larger the width's.
TEST_F(BindingsTest, AScalerChoosesHowItsCanvasFollowsTheScreen)
{
    Run(R"(root = SceneObject.New("Root") rect = root:Add(UiTransform) root:Add(Canvas) scaler = root:Add(CanvasScaler)
           scaler.ReferenceSize = Vector2.New(960, 1080))");
    for (const auto& [match, width] :
         {std::pair{"Smaller", "1920"}, {"Larger", "960"}, {"Height", "1920"}, {"Width", "960"}}) {
        Run(std::string("scaler.Match = ScreenMatch.") + match);
        // The canvas is measured after a frame has run with the new setting.
        Frames(1);
        // In Lua 5.3 math.floor gives an integer, so the text is "1920" and not "1920.0".
        EXPECT_EQ(Run("return math.floor(rect.LocalRect.width)"), width) << match;
    }
}

TEST_F(BindingsTest, AFieldTakesOnlyWhatItsFilterAdmits)
{
    // The same keys go through every filter. Integer keeps a minus only in front, Decimal also the
    // first point, and Email one @ but neither the blank nor the é. The order of pairs is not
    // fixed, so each round empties the field before it sets the filter.
    Run(R"lua(
        local object = SceneObject.New("Field")
        object:Add(UiTransform)
        local field = object:Add(InputField)
        for filter, taken in pairs { Any = "-1-a.5.@ é@", Integer = "-15", Decimal = "-1.5", Alphanumeric = "1a5",
                                     Email = "-1-a.5.@" } do
            field.Text, field.Filter = "", CharacterFilter[filter]
            field:Type("-1-a.5.@ é@")
            assert(field.Text == taken, filter .. " took " .. field.Text)
        end
    )lua");
}

TEST_F(BindingsTest, ARowKeepsItsPaddingFree)
{
    // The preferred size is the box plus padding: 100 + 10 + 30 = 140 and 50 + 5 + 7 = 62. The row
    // runs from -200 to 200, which leaves -190 to 170 inside the padding; the box's centre is thus
    // at -140 on the left, -10 in the middle and 120 on the right. Stacked vertically from the top
    // it lies at 200 - 5 - 25 = 170.
    Run(R"lua(
        local row, box = SceneObject.New("Row"):Add(UiTransform), SceneObject.New("Box"):Add(UiTransform)
        box:SetParent(row, false)
        row.SizeDelta, box.SizeDelta = Vector2.New(400, 400), Vector2.New(100, 50)
        local stack = row.Owner:Add(StackLayout)
        stack.Padding.Left, stack.Padding.Right, stack.Padding.Top, stack.Padding.Bottom = 10, 30, 5, 7
        assert(stack.PreferredSize.x == 140 and stack.PreferredSize.y == 62)
        for alignment, x in pairs { [0] = -140, [0.5] = -10, [1] = 120 } do
            stack.Alignment = alignment
            LayoutQueue.RebuildNow(row)
            assert(box.LocalPosition.x == x, alignment .. ": " .. box.LocalPosition.x)
        end
        stack.Vertical, stack.Alignment = true, 0
        LayoutQueue.RebuildNow(row)
        assert(box.LocalPosition.y == 170)
    )lua");
}

TEST_F(BindingsTest, AMissingComponentIsAddedByTheRulesOfAdd)
{
    // Color and Material are described but are no components, and Nothing is no type at all; each
    // error must name the class asked for. Asking for Graphic afterwards returns the Image, since
    // a present component of a derived class will do.
    Run(R"lua(
        local object = SceneObject.New("Row")
        object:Add(UiTransform)
        for _, class in ipairs { "Color", "Material", "Nothing" } do
            local added, why = pcall(object.AddComponentIfNotExist, object, class)
            assert(not added and why:find(class), class .. ": " .. tostring(why))
        end
        local image = object:AddComponentIfNotExist(Image)
        assert(image == object:Get("Image") and image == object:AddComponentIfNotExist(Graphic))
    )lua");
}

TEST_F(BindingsTest, NothingOfTheGameIsThereAndNothingOfItsOwnInTheGames)
{
    // The "or" chain gives nil only if every one of these names is missing, so a single leaked
    // class changes the text.
    EXPECT_EQ(
        Run("return _VERSION .. tostring(Orrinvale or RadarMap or UAReportHelper or QOVA.QOVAPushResult or Scenes)"),
        "Lua 5.3nil");
    tessel::LuaState game;
    // The reverse direction: a machine with all the engine's exports must not contain the
    // functions bound for these scripts, nor a global that they set.
    game.ExportAll();
    for (const char* name : {"QOVAGameNative", "QOVA.QOVAAPI.GetConfig", "SceneObject.AddComponentIfNotExist", "heard"})
        EXPECT_TRUE(game.Global(name).IsNone()) << name;
}

TEST_F(BindingsTest, GetConfigReadsWhatItsDefaultIs)
{
    Script(kSdk, R"({ "get_config_adapter": { "results": { "N": "1" } } })");
    // The stored text "1" is read as a number, a text and a bool in turn; M has no stored value,
    // so its default of 5 returns.
    EXPECT_EQ(Run("local get = QOVA.QOVAAPI.GetConfig "
                  "return get('N', 0) == 1 and get('N', '') == '1' and get('N', false) == true and get('M', 5) == 5"),
              "true");
    // Drops the calls made so far, so the empty trace below speaks for the next script alone.
    TakeTrace(kSdk);
    // The first call gives nil, so "or" goes on to the second: both a table and a fraction are
    // refused, and neither reaches the SDK.
    EXPECT_EQ(Run("return QOVA.QOVAAPI.GetConfig('N', {}) or QOVA.QOVAAPI.GetConfig('N', 1.5)"), "nil");
    EXPECT_EQ(TakeTrace(kSdk), "");
}

// Runs one script three times: before any delegate is set, with all of them set, and after a close
// and a new start. The sound and the two item delegates survive the close; currency and widget
// fall back to their defaults.
TEST_F(BindingsTest, TheGamesFunctionsAreOptionalAndThreeOutliveAClose)
{
    // The id 4000000000 is above the largest signed 32-bit number, so it arrives intact only if it
    // is passed as unsigned.
    const std::string callAll = R"(local go = SceneObject.New("Go") go.Transform.LocalScale = Vector3.New(2, 2, 2)
        GN.PlaySound("ding") GN.CallShowItem(go, 4000000000, 2, true, "x") GN.CallShowItemIcon(go, 5, "y")
        GN.RefreshUserDataTokens()
        return GN.GetCurrency() .. tostring(GN.AddWidgetToNode("Path", go, "3")) .. go.Transform.LocalScale.x)";
    EXPECT_EQ(Run(callAll), "{}false2.0");

    std::string calls;
    using Text = const std::string&;
    API::SetPlaySoundDelegate([&](Text name) { calls += name; });
    API::SetShowItemDelegate([&](tessel::SceneObject* mount, uint32_t id, uint32_t count, bool tips, Text extra) {
        calls += tessel::Format(" {0} {1} {2} {3} {4}", mount->GetName(), id, count, tips, extra);
    });
    API::SetShowItemIconDelegate(
        [&](tessel::SceneObject*, uint32_t id, Text extra) { calls += " " + std::to_string(id) + extra; });
    API::SetGetAccountTokensDelegate([] { return std::string("fresh"); });
    API::SetGetCurrencyDelegate([] { return QOVAGameNative::Currencies{{"gold", "10"}, {"a\"b", "2"}}; });
    API::SetAddWidgetToNodeCallback(
        [](Text path, tessel::SceneObject*, Text depth) { return path + depth == "Path3"; });
    // The quote in the key a"b must be escaped in the JSON. The scale set to 2 has become 1 in the
    // run where the widget was added.
    EXPECT_EQ(Run(callAll), R"({"gold":"10","a\"b":"2"}true1.0)");
    EXPECT_THAT(TakeHeard(), HasSubstr(R"("token":"fresh")"));
    API::Close();
    Init();
    calls.clear();
    EXPECT_EQ(Run(callAll), "{}false2.0");
    // The scale stayed 2.0 although both item delegates ran, so they are not what resets it.
    EXPECT_EQ(calls, "ding Go 4000000000 2 True x 5y");
}

TEST_F(BindingsTest, TimersActivityAndPrintingWork)
{
    Run(R"(fired = 0
        GN.TimerOnce("once", 0.1, function() fired = fired + 100 end)
        loop = GN.TimerLoop("loop", 0.2, function() fired = fired + 1 end)
        GN.LoadDefaultActivityLuaBundle() print("a", 1, nil) warn("b"))");
    Frames(30);
    // 102 is 100 from the single timer and 2 from the loop, so the frames covered two intervals of
    // 0.2 seconds but not three. The first removal gives 1 and the second -1, which join to "1-1";
    // 3 comes from the shop's script.
    EXPECT_EQ(Run("return fired .. ' ' .. GN.RemoveTimerById(loop) .. GN.RemoveTimerById(loop) .. ' ' .. activity"),
              "102 1-1 3");
    API::Start();
    EXPECT_EQ(TakeHeard(), "start shop");
    // The prefix appears because no sink is set here, and nil is printed as a word. The two lines
    // must follow each other directly.
    EXPECT_THAT(m_Log, HasSubstr("[GameNative]: a\t1\tnil\n[GameNative]: b\n"));
}

} // namespace
