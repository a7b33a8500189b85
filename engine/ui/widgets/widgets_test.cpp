#include "engine/testing/screen_rect.h"
#include "engine/testing/tree_dump.h"
#include "engine/testing/ui_test_base.h"
#include "engine/ui/content_fitter.h"
#include "engine/ui/scrollbar.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/dropdown.h"
#include "engine/ui/widgets/input_field.h"
#include "engine/ui/widgets/slider.h"
#include "engine/ui/widgets/toggle.h"

#include <gmock/gmock.h>
#include <set>

using namespace tessel;
using testing::ElementsAre, testing::HasSubstr;

namespace {

class Widgets : public UiTest {
protected:
    // Takes the children as JSON objects with commas between them. The CanvasGroup on the root
    // lets a test forbid input to the whole screen.
    void Show(const std::string& children)
    {
        m_Root = ShowTemplate((R"({ "name": "Screen", "rect": {}, "components": [ { "type": "Canvas" },
            { "type": "Raycaster" }, { "type": "CanvasGroup" } ], "children": [)" +
                               children + "]}")
                                  .c_str());
    }
    template <class T>
    T& At(const std::string& path)
    {
        // Nothing is checked here: the path must exist and its object must have a T. A base class
        // will do, as Graphic does for an Image.
        return *m_Root->GetTransform()->Find(path)->GetOwner()->Get<T>();
    }
    // The point lies at half the height; across is a share of the width, and above 1 it lies
    // beyond the right edge.
    Vec2 PointOf(const std::string& path, float across = 0.5f)
    {
        const Rect rect = ScreenRect(At<UiTransform>(path).Place(), nullptr);
        return {rect.x + rect.width * across, rect.y + rect.height / 2};
    }
    void Tap(const std::string& path, float across = 0.5f) { PointerPlayer::Tap(PointOf(path, across)); }

    SceneObject* m_Root = nullptr;
};

TEST_F(Widgets, AButtonClicksOnlyWhileItTakesInput)
{
    Show(R"({ "name": "Go", "rect": {}, "components": [ { "type": "Image" },
        { "type": "Button", "Target": { "ref": "Go", "type": "Image" }, "Colors": { "Disabled": [1, 0, 0, 1] } } ] })");
    int clicks = 0;
    At<Button>("Go").m_OnClick.Add([&] { ++clicks; });
    Tap("Go");
    EXPECT_EQ(EventSystem::Current()->GetSelected(), At<Button>("Go").GetOwner());
    At<Button>("Go").SetInteractable(false);
    // The colour changes with SetInteractable itself, before any event arrives.
    EXPECT_EQ(At<Graphic>("Go").GetTint(), Color(1, 0, 0, 1));
    Tap("Go");
    At<Button>("Go").SetInteractable(true);
    // The button is interactable again, so it is now the group above it alone that holds the tap
    // back.
    Type::Find("CanvasGroup")->FindField("Interactable")->Set(static_cast<Object*>(m_Root->Get("CanvasGroup")), false);
    Tap("Go");
    // Of three taps only the first counts: the second met a disabled button, the third a group
    // that forbids input.
    EXPECT_EQ(clicks, 1);
}

TEST_F(Widgets, OneToggleOfAGroupIsOn)
{
    Show(R"({ "name": "A", "rect": {}, "components": [ { "type": "Image" }, { "type": "ToggleGroup" },
            { "type": "Toggle", "On": true, "Group": { "ref": "A", "type": "ToggleGroup" } } ] },
        { "name": "B", "rect": { "AnchoredPosition": [200, 0] }, "components": [ { "type": "Image" },
            { "type": "Toggle", "Group": { "ref": "A", "type": "ToggleGroup" }, "Mark": { "ref": "B/Mark", "type": "Image" } } ],
          "children": [ { "name": "Mark", "rect": {}, "components": [ { "type": "Image" } ] } ] })");
    std::vector<std::string> told;
    for (std::string name : {"A", "B"})
        At<Toggle>(name).m_OnChanged.Add([&told, name](bool on) { told.push_back(name + (on ? " on" : " off")); });
    EXPECT_FALSE(At<Graphic>("B/Mark").GetEnabled());
    Tap("B");
    // The second tap finds B on in a group without AllowNone, so it changes and tells nothing.
    Tap("B");
    // A is told first, since SetOn switches the others off before it raises its own event.
    EXPECT_THAT(told, ElementsAre("A off", "B on"));
    EXPECT_TRUE(At<Graphic>("B/Mark").GetEnabled());
    At<ToggleGroup>("A").SetAllowNone(true);
    // With AllowNone the same tap switches B off, and the group is left without an active toggle.
    Tap("B");
    EXPECT_EQ(At<ToggleGroup>("A").GetActive(), nullptr);
}

// Members join through SetGroup and not when they are enabled, so the rule of one choice must hold
// for hidden toggles too.
TEST_F(Widgets, TheLatestChoiceOfAGroupCountsAlsoWhenItWasMadeHidden)
{
    const auto option = [](const std::string& name, bool on) {
        return R"({ "name": ")" + name + R"(", "rect": {}, "components": [ { "type": "Toggle", "On": )" +
               (on ? "true" : "false") + R"(, "Group": { "ref": "Page", "type": "ToggleGroup" } } ] })";
    };
    Show(
        R"({ "name": "Page", "active": false, "rect": {}, "components": [ { "type": "ToggleGroup" } ], "children": [)" +
        option("Low", false) + "," + option("High", true) + "]}");
    auto &low = At<Toggle>("Page/Low"), &high = At<Toggle>("Page/High");
    std::vector<std::string> told;
    low.m_OnChanged.Add([&](bool on) { told.push_back(on ? "low" : "not low"); });
    high.m_OnChanged.Add([&](bool on) { told.push_back(on ? "high" : "not high"); });
    // The page is still hidden, yet this switches High off at once.
    low.SetOn(true);
    EXPECT_EQ(At<ToggleGroup>("Page").GetActive(), &low);
    // Enabling runs KeepOneOn for both toggles; it must keep Low, and not bring back High from the
    // template.
    At<ToggleGroup>("Page").GetOwner()->SetActive(true);
    EXPECT_TRUE(low.GetOn());
    EXPECT_FALSE(high.GetOn());
    low.GetOwner()->SetActive(false);
    high.SetOn(true);
    // Low was switched off while hidden, so its return must not take the choice from High.
    low.GetOwner()->SetActive(true);
    EXPECT_TRUE(high.GetOn());
    // Four events for two choices: showing and hiding the page or a toggle adds none.
    EXPECT_THAT(told, ElementsAre("not high", "low", "not low", "high"));
}

// The widgets hold their values before they have a part to show them with. Each setter of a part
// must therefore show the present value at once, without an event or a new frame.
TEST_F(Widgets, PartsThatComeAfterTheValueShowIt)
{
    Show(R"({ "name": "Part", "rect": {}, "components": [ { "type": "Text" } ] },
        { "name": "Own", "rect": {}, "components": [ { "type": "Slider", "Value": 0.25 }, { "type": "Toggle" },
            { "type": "Scrollbar", "Value": 1, "Size": 0.5 }, { "type": "InputField", "Text": "Ann" },
            { "type": "Dropdown", "Value": 1, "Options": [ { "Text": "a" }, { "Text": "b" } ] },
            { "type": "Button", "Interactable": false, "Colors": { "Disabled": [1, 0, 0, 1] } } ] })");
    auto& place = At<UiTransform>("Part");
    auto& text = At<Text>("Part");
    At<Slider>("Own").SetFill(&place);
    EXPECT_EQ(place.GetAnchorMax().x, 0.25f);
    At<Scrollbar>("Own").SetHandle(&place);
    // A handle half as long as the bar begins at 0.5 when the value is 1.
    EXPECT_EQ(place.GetAnchorMin(), Vec2(0.5f, 0));
    At<Scrollbar>("Own").SetVertical(true);
    EXPECT_EQ(place.GetAnchorMin(), Vec2(0, 0.5f));
    At<InputField>("Own").SetLabel(&text);
    EXPECT_EQ(text.GetText(), u"Ann");
    At<Dropdown>("Own").SetCaption(&text);
    EXPECT_EQ(text.GetText(), u"b");
    At<Button>("Own").SetTarget(&text);
    EXPECT_EQ(text.GetTint(), Color(1, 0, 0, 1));
    At<Toggle>("Own").SetMark(&text);
    EXPECT_FALSE(text.GetEnabled());
    // SetMark has just hidden the text, as the toggle is off. It is enabled again so that the next
    // check can only pass through SetPlaceholder.
    text.SetEnabled(true);
    At<InputField>("Own").SetPlaceholder(&text);
    EXPECT_FALSE(text.GetEnabled());
}

TEST_F(Widgets, ASliderFollowsAFingerToItsEnd)
{
    Show(R"({ "name": "Bar", "rect": { "SizeDelta": [400, 40] },
        "components": [ { "type": "Image", "FillAmount": 0.1 }, { "type": "Slider" } ] })");
    std::vector<float> told;
    At<Slider>("Bar").m_OnChanged.Add([&](float value) { told.push_back(value); });
    // The finger goes on to one and a half times the width; the value stops at 1.
    PointerPlayer::Drag(PointOf("Bar", 0.25f), PointOf("Bar", 1.5f));
    EXPECT_FLOAT_EQ(told.front(), 0.25f);
    // Further moves beyond the end give 1 again, which is no change and is not told.
    EXPECT_EQ(std::count(told.begin(), told.end(), 1.0f), 1);
    // The bar reaches from -200 to 200 and a tenth of it is 40 wide, so the drawn part ends at
    // -160. The press at a quarter, at -100, lay outside it and still counted.
    EXPECT_FLOAT_EQ(At<Graphic>("Bar").GetVertices().Get(2).m_Position.x, -160); // hits count beyond the fill
}

TEST_F(Widgets, ADropdownOpensOverItsNeighboursAndClosesAgain)
{
    Show(R"({ "name": "Day", "rect": { "SizeDelta": [200, 40] }, "components": [ { "type": "Text" },
            { "type": "Dropdown", "Value": 1, "Options": [ { "Text": "a" }, { "Text": "b" }, { "Text": "c" } ],
              "Caption": { "ref": "Day", "type": "Text" }, "List": { "ref": "Day/List", "type": "UiTransform" } } ],
          "children": [ { "name": "List", "active": false, "rect": { "Pivot": [0.5, 1], "AnchoredPosition": [0, -20] },
            "children": [ { "name": "Option", "rect": { "SizeDelta": [200, 30] },
                            "components": [ { "type": "Text" }, { "type": "Toggle" } ] } ] } ] },
        { "name": "Below", "rect": { "AnchoredPosition": [0, -300], "SizeDelta": [900, 500] },
          "components": [ { "type": "Image" }, { "type": "Button" } ] })");
    auto& day = At<Dropdown>("Day");
    std::vector<int> told;
    day.m_OnChanged.Add([&](int value) { told.push_back(value); });
    // The button's clicks go into the same list as -1, so a tap that falls through the open list
    // would show up among the choices.
    At<Button>("Below").m_OnClick.Add([&] { told.push_back(-1); });
    EXPECT_EQ(At<Text>("Day").GetText(), u"b");
    Tap("Day");
    // Three options and the pattern, which stays as the first child.
    ASSERT_EQ(day.GetOpenContent()->ChildCount(), 4);
    Tap("Day/Dropdown List/Option c");
    EXPECT_EQ(At<Text>("Day").GetText(), u"c");
    Tap("Day");
    Tap("Below"); // only closes
    EXPECT_EQ(day.GetOpenContent(), nullptr);
    Tap("Day");
    // Disabling the dropdown must close its list as well, so the next tap reaches the button.
    day.GetOwner()->SetActive(false);
    Tap("Below");
    // 2 is the choice of c, and the single -1 comes from the last tap, not from the one that
    // closed the list.
    EXPECT_THAT(told, ElementsAre(2, -1));
    // Only Day and Below remain: nothing that was opened is left under the root.
    EXPECT_EQ(m_Root->GetTransform()->ChildCount(), 2);
}

TEST_F(Widgets, AFieldTakesTypedTextAtItsCaretAndHidesPasswords)
{
    Show(R"({ "name": "Name", "rect": { "SizeDelta": [200, 40] }, "components": [ { "type": "Text", "FontSize": 20 },
            { "type": "InputField", "Label": { "ref": "Name", "type": "Text" }, "Placeholder": { "ref": "Name/Hint", "type": "Text" } } ],
          "children": [ { "name": "Hint", "rect": {}, "components": [ { "type": "Text", "TakesHits": false } ] } ] })");
    auto& field = At<InputField>("Name");
    field.m_OnValidate = [](const std::u16string&, int, char16_t unit) { return unit == u'!' ? u'\0' : unit; };
    // The validator drops "!", a field of one line drops the line feed, and U+0008 removes both
    // units of the emoji. What remains is "secet".
    field.Type(u"se!cet\n😀\b");
    EXPECT_FALSE(At<Text>("Name/Hint").GetEnabled());
    // 32 is nearest to the boundary at 30, so the caret is 3 and the "r" completes "secret".
    Tap("Name", 0.16f); // 32 units from the left edge: behind the third letter
    field.Type(u"r");
    EXPECT_EQ(field.GetText(), u"secret");
    field.SetContentType(ContentType::Password);
    EXPECT_THAT(TreeDump::Canvases(), HasSubstr("\"******\""));

    std::string ended;
    field.m_OnEndEdit.Add([&](std::string text) { ended = text; });
    // A tap beside the field deselects it, which ends the edit.
    PointerPlayer::Tap({5, 5});
    EXPECT_EQ(ended, "secret");
    field.Select();
    // Select has selected the whole text. A refused unit must leave it in place, whereas U+0008
    // then deletes it.
    field.Type(u"!");
    EXPECT_EQ(field.GetText(), u"secret");
    field.Type(u"\b");
    EXPECT_EQ(field.GetText(), u"");
    EXPECT_TRUE(At<Text>("Name/Hint").GetEnabled());
}

TEST_F(Widgets, AFieldTellsOnceOfWhatIsTypedTogetherAndTakesWholeLetters)
{
    Show(R"({ "name": "Chat", "rect": {}, "components": [ { "type": "InputField", "Text": "hi" } ] })");
    auto& field = At<InputField>("Chat");
    std::vector<std::string> told;
    field.m_OnChanged.Add([&](std::string text) {
        told.push_back(text);
        // Writing back the same text ends in SetText's comparison, so this handler is not called
        // again by it.
        field.SetText(ToUtf16(text)); // as scripts do
    });
    // Text set from the template leaves the caret at 0.
    field.SetCaret(2);
    field.Type(u"😀a\b👍");
    field.m_OnValidate = [](const std::u16string& text, int, char16_t unit) { return text.size() < 7 ? unit : u'\0'; };
    // The text has 6 units. The first half makes it 7, the second is refused, and the first is
    // taken out again, so nothing is told.
    field.Type(u"😀"); // there is room for half of it
    field.Type(u"!😀");
    EXPECT_THAT(told, ElementsAre("hi😀👍", "hi😀👍!"));
    field.SetSelectionAnchor(0);
    // The 7 selected units go first, which leaves room for exactly seven of the new ones; the
    // whole call tells once.
    field.Type(std::u16string(100'000, u'w'));
    EXPECT_EQ(field.GetText(), u"wwwwwww");
    EXPECT_EQ(told.size(), 3u);
}

TEST_F(Widgets, APressPutsTheCaretIntoItsLineAndNeverInsideAPair)
{
    Show(R"({ "name": "Letter", "rect": { "SizeDelta": [200, 60] }, "components": [ { "type": "Text", "FontSize": 20 },
            { "type": "InputField", "Label": { "ref": "Letter", "type": "Text" }, "MultiLine": true } ] })");
    auto& field = At<InputField>("Letter");
    // The tab is dropped even in a field of several lines. The emoji holds units 3 and 4, so 4
    // would be a caret inside it.
    field.Type(u"ab\n😀\t");
    ASSERT_EQ(field.GetText(), u"ab\n😀");
    // The field reaches 30 above its middle, so two lines of 24 end at -18. The tap at -28 lies
    // below them and counts for the last line.
    for (const auto& [up, expected] : {std::pair{20.0f, std::set{0, 1, 2}}, {-5.0f, {3, 5}}, {-28.0f, {3, 5}}}) {
        std::set<int> carets;
        for (float across = 0.01f; across < 0.3f; across += 0.02f) {
            PointerPlayer::Tap(PointOf("Letter", across) + Vec2(0, up));
            carets.insert(field.GetCaret());
        }
        EXPECT_EQ(carets, expected) << up;
    }
}

TEST_F(Widgets, ALineThatIsTooLongShowsWhereThePlayerTypes)
{
    Show(R"({ "name": "Name", "rect": { "SizeDelta": [100, 24] }, "components": [ { "type": "Text", "FontSize": 20 },
            { "type": "InputField", "Label": { "ref": "Name", "type": "Text" } } ] })");
    auto& field = At<InputField>("Name");
    const auto shown = [&] {
        // A moved caret or a new size is only noticed in OnLateFrame, so a frame must pass before
        // the label is read.
        Engine::RunFrame();
        return ToUtf8(At<Text>("Name").GetText());
    };
    field.Select();
    field.Type(u"abcdefghij");
    EXPECT_EQ(shown(), "abcdefghij");
    field.Type(u"klm no");
    // Ten letters fit into 100. The text has 16 with the caret at its end, so the part begins at
    // 6.
    EXPECT_EQ(shown(), "ghijklm no");
    field.Type(u"\b\b\b");
    // With 13 letters left, the part moves back to begin at 3, or three places would stay empty on
    // the right.
    EXPECT_EQ(shown(), "defghijklm");
    field.SetCaret(2);
    // The letter before the caret stays in view: the part begins at 1 and not at 2.
    EXPECT_EQ(shown(), "bcdefghijk");
    field.Type(u"\b\b");
    EXPECT_EQ(shown(), "cdefghijkl");
    Tap("Name", 0.99f); // from there on to the right
    // The label began at 0 of "cdefghijklm", so its right end is position 10. The letter behind
    // the caret must show too, which moves the part on by one.
    EXPECT_EQ(field.GetCaret(), 10);
    EXPECT_EQ(shown(), "defghijklm");
    At<UiTransform>("Name").SetSizeDelta({50, 24});
    // Half the width leaves room for five letters, here the last five.
    EXPECT_EQ(shown(), "ijklm");
    field.SetContentType(ContentType::Password);
    EXPECT_EQ(shown(), "*****");
    field.SetContentType(ContentType::Standard);
    field.SetText(u"1 2 3 4 5 6 7👍");
    // Without the selection the end of the text is shown, wherever the caret is.
    PointerPlayer::Tap({5, 5}); // it is no longer edited
    EXPECT_EQ(shown(), "6 7👍");
    // The label wraps, so its height counts: 48 takes two lines of 24, and more of the text fits.
    At<UiTransform>("Name").SetSizeDelta({50, 48}); // room for two lines
    EXPECT_EQ(shown(), "3 4 5 6 7👍");
    At<UiTransform>("Name").SetSizeDelta({200, 24});
    EXPECT_EQ(shown(), "1 2 3 4 5 6 7👍");
}

TEST_F(Widgets, AFitterFollowsItsTextUnlessASizeIsStated)
{
    Show(R"({ "name": "Line", "rect": {}, "components": [ { "type": "Text", "FontSize": 20, "Text": "four" },
        { "type": "LayoutElement" }, { "type": "ContentFitter", "Horizontal": 1, "Vertical": 1 } ] })");
    Engine::RunFrame();
    // Four letters of 10 make 40, in one line of 24.
    EXPECT_EQ(At<UiTransform>("Line").GetSizeDelta(), Vec2(40, 24));
    At<Text>("Line").SetText(u"four five");
    At<LayoutElement>("Line").SetPreferredWidth(50);
    Engine::RunFrame();
    // The stated width of 50 wins over the 90 that nine letters need; the text breaks into two
    // lines, and the height follows with 48.
    EXPECT_EQ(At<UiTransform>("Line").GetSizeDelta(), Vec2(50, 48));
}

} // namespace
