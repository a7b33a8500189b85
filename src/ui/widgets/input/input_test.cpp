/*
 * Checks what typing, tapping and dragging do to input fields, a polygon button and a dial.
 * Objects come from templates and events from simulated input or scripts; results are read from
 * the component or from what script listeners told. The validator is also called directly, without
 * a field. Waits that span frames need frames run before the check.
 */
#include "src/ui/core/ui_helper.h"
#include "src/ui/widgets/input/ui_input_field_validator_tmp.h"
#include "src/ui/widgets/widgets_test_base.h"

using namespace tessel;
using testing::HasSubstr;

namespace {

TEST_F(WidgetsTest, TypedTextsGetNoTags)
{
    auto* validator = dynamic_cast<UIInputFieldValidatorTMP*>(UIHelper::CreateTMPInputValidator());
    ASSERT_TRUE(validator);
    std::u16string text = u"ad";
    int32_t caret = 1;
    // Starting from "ad" with the caret at 1, b gives "abd" and 2. The < and the 0 are not put in,
    // then > gives 3 and 数 gives 4. What comes back is the unit itself, even when it was left out.
    for (char16_t unit : {u'b', u'<', char16_t(0), u'>', u'数'})
        EXPECT_EQ(validator->Validate(text, caret, unit), unit);
    EXPECT_EQ(text, u"ab>数d");
    EXPECT_EQ(caret, 4);

    Show(R"({ "name": "Chat", "rect": {}, "components": [ { "type": "InputField" } ] })");
    // The script gets three results: the unit (120 is x), the new text, and the caret moved from 2
    // to 3.
    EXPECT_EQ(Run(R"(local field = at('Chat', 'InputField')
                     field.Validator = UIInputFieldValidatorTMP.New()
                     field:Type('<b>')
                     return field.Text .. ' ' .. table.concat({ field.Validator:Validate('数bc', 2, 120) }, ' '))"),
              "b> 120 数bxc 3");
}

TEST_F(WidgetsTest, AFilteredFieldDropsWhatItsPatternsMatch)
{
    Show(R"({ "name": "Name", "rect": {}, "components": [ { "type": "EmojiFilteredInputField" } ] })");
    Run("field = at('Name', 'EmojiFilteredInputField') function typed(keys) field.Text = '' field:Type(keys) return "
        "field.Text end");
    // U+2701 lies just before the range of dingbats and stays; U+2702 and U+27B0 are its ends and
    // go. The last two are private use and unassigned.
    EXPECT_EQ(Run("return typed('a😀数\u2701\u2702\u2764\u27B0\uE000\u0378')"), "a数\u2701");
    // What joins a refused letter goes with it.
    EXPECT_EQ(Run(R"(local all = ''
                     for _, keys in ipairs { '❤️', '👨‍👩‍👧', '👩‍⚕️', '⛓️‍💥', 'a❤️\nb́' } do all = all .. typed(keys) end
                     return all)"),
              "⛓️ab́");
    // Clearing drops the first patterns too, so the emoji passes and the new pattern refuses the
    // digit alone.
    EXPECT_EQ(Run(R"(field:ClearPatterns('') field:AddPatterns('\\d') return typed('a1😀'))"), "a😀");
    EXPECT_THAT(ErrorOf("field:AddPatterns('[')"), HasSubstr("is no pattern"));
    // The faulty pattern left the list as it was: 1 is still refused.
    EXPECT_EQ(Run("return typed('[1')"), "[");
}

TEST_F(WidgetsTest, AClickLeavesItsCaretAndNoPlaceholder)
{
    Show(R"({ "name": "Name", "rect": {}, "components": [ { "type": "Text", "FontSize": 20 },
            { "type": "InputField", "Text": "abcdef", "CaretWidth": 3, "Label": { "ref": "Name", "type": "Text" },
              "Placeholder": { "ref": "Name/Hint", "type": "Text" } },
            { "type": "ClickSelectInputField" }, { "type": "ClearPlaceholderOnFocus" } ],
          "children": [ { "name": "Hint", "rect": {}, "components": [ { "type": "Text", "Text": "Your name" } ] } ] })");
    // Left of the middle, between b and c, as the typed dash shows below.
    Tap("Name", {-29, 0});
    // The field is selected anew one frame after the click, and its caret comes back at the end of
    // a frame.
    for (int frame = 0; frame < 3; ++frame)
        Engine::RunFrame();
    auto& field = Get<InputField>("Name");
    EXPECT_EQ(EventSystem::Current()->GetSelected(), field.GetOwner());
    // Back from the 0 that hid the caret in between.
    EXPECT_EQ(field.GetCaretWidth(), 3);
    field.Type(u"-");
    EXPECT_EQ(field.GetText(), u"ab-cdef");
    EXPECT_EQ(Get<Text>("Name/Hint").GetText(), u"");
}

TEST_F(WidgetsTest, OnlyTapsInsideThePolygonCount)
{
    Show(R"({ "name": "Sail", "rect": {}, "components": [ { "type": "Image" }, { "type": "Button" },
        { "type": "PolygonCollider", "Points": [ [-50, -50], [50, -50], [-50, 50] ] }, { "type": "PolygonImageCollider" } ] })");
    Run("at('Sail', 'Button').OnClick = function() tell('hit') end");
    // The slanted side runs where x + y = 0. This point, with a sum of 60, lies beyond it; the
    // next, with -60, lies inside.
    Tap("Sail", {30, 30});
    EXPECT_EQ(Told(), "");
    Tap("Sail", {-30, -30});
    EXPECT_EQ(Told(), "hit");
}

TEST_F(WidgetsTest, ADialTurnsInSteps)
{
    Show(R"({ "name": "Dial", "rect": { "SizeDelta": [600, 600] }, "components": [ { "type": "Image" },
            { "type": "UIEventTriggerListener" }, { "type": "UIRotater", "pointer": { "ref": "Dial/Hand", "type": "Transform" } } ],
          "children": [ { "name": "Hand", "rect": {} } ] })");
    Run("dial = at('Dial', 'UIRotater') dial.onAngleChanged = dial.onAngleChanged + tell");
    PointerPlayer::Drag(PointOf("Dial", {1, 200}), PointOf("Dial", {54, 200})); // to 15 degrees
    // The dial goes in steps of 10 and tells of each: 15 degrees end at 20.
    EXPECT_EQ(Told(), "10 20");
    const auto shown = [&] { return Repeat(Get<Transform>("Dial/Hand").GetEuler().z, 360); };
    // The hand turns the other way from the angle: 360 - 20 = 340.
    EXPECT_NEAR(shown(), 340, 0.01f);
    // Without a hand, 95 is still taken, as the step 100, and the hand shows it later: 360 - 100 =
    // 260. With a step of 0 the angle 10 is refused with a complaint. Listeners are not told of
    // angles set this way.
    Run("hand, dial.pointer = dial.pointer, nil dial:SetAngle(95) dial.pointer = hand dial.step = 0 dial:SetAngle(10)");
    EXPECT_NEAR(shown(), 260, 0.01f);
    EXPECT_EQ(Told(), "");
    EXPECT_THAT(TakeComplaints(), HasSubstr("a step that is not 0"));
}

} // namespace
