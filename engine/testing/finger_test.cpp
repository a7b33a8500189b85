/*
 * Plays step lists against a small shop screen and compares what its objects felt. Feeler appends
 * clicks and drag ends to s_Felt; FeltIn runs frames of 0.02 s, then returns and empties that
 * text, so an expectation covers just its own stretch of time. The cases cover order and waiting,
 * typing, taps out of turn, giving up, and faults in a list. Buy starts out covered by Box, which
 * has the same place and comes later among the children, until Uncover hides it.
 */
#include "engine/testing/finger.h"

#include "engine/data/json.h"
#include "engine/device/input.h"
#include "engine/testing/ui_test_base.h"
#include "engine/ui/widgets/input_field.h"

#include <gmock/gmock.h>

namespace tessel {
namespace {

std::string s_Felt;

struct Feeler : Component, IPointerHandler {
    unsigned PointerKinds() const override { return PointerKind::Click | PointerKind::Drag | PointerKind::EndDrag; }
    void OnPointer(PointerKind kind, const PointerData& event) override
    {
        // One "!" for each click in a row, so a double click would read "Buy!!".
        if (kind == PointerKind::Click)
            s_Felt += GetOwner()->GetName() + std::string(event->m_ClickCount, '!') + " ";
        else if (kind == PointerKind::EndDrag)
            s_Felt += "to " + std::to_string(int(event->m_Position.x)) + " ";
    }
};

class FingerTest : public UiTest {
protected:
    FingerTest()
    {
        s_Felt.clear();
        Describe<Feeler, Component>("Feeler");
        m_Screen = ShowTemplate(R"json({ "name": "Shop(Clone)", "rect": {},
            "components": [ { "type": "Canvas" }, { "type": "Raycaster" } ], "children": [
            { "name": "Buy", "rect": {}, "components": [ { "type": "Image" }, { "type": "Feeler" } ] },
            { "name": "Bag", "rect": { "AnchoredPosition": [400, 0] }, "components": [ { "type": "Image" } ] },
            { "name": "Box", "rect": {}, "components": [ { "type": "Image" }, { "type": "Feeler" } ] } ] })json");
    }
    static std::string Start(const char* steps) { return Finger::Start(*Json::Parse(steps)); }
    static std::string FeltIn(float seconds)
    {
        for (int i = 0; i < seconds * 50; ++i)
            Engine::RunFrame(0.02f);
        return std::exchange(s_Felt, "");
    }
    void Uncover() { m_Screen->GetTransform()->Find("Box")->GetOwner()->SetActive(false); }

    SceneObject* m_Screen;
};

TEST_F(FingerTest, WaitsUntilItsAimCanBeHitAndKeepsTheOrder)
{
    ASSERT_EQ(Start(R"([ { "tap": "Shop/Buy" }, { "tap": "Buy" }, { "drag": "Buy", "to": "Bag" },
                         { "pinch": "Buy", "widths": [20, 400] }, { "hold": [960, 540], "seconds": 3 } ])"),
              "");
    EXPECT_EQ(FeltIn(1), "");
    Uncover();
    // The middle of the screen is x = 960. The drag ends on Bag at 960 + 400 = 1360, the pinch at
    // 960 - 200 = 760 and 960 + 200 = 1160. The single "!" marks show that the rest after a touch
    // keeps two taps from becoming a double click.
    EXPECT_EQ(FeltIn(4), "Buy! Buy! to 1360 to 760 to 1160 ");
    // The earlier steps take a little over 2 s of the 4, so the hold of 3 s is still down here and
    // is felt in the next stretch.
    EXPECT_EQ(Input::GetTouchCount(), 1);
    EXPECT_EQ(FeltIn(2), "Buy! ");
}

TEST_F(FingerTest, TypesIntoTheFieldThatItHasTapped)
{
    const auto* field = m_Screen->GetTransform()->Find("Bag")->GetOwner()->Add<InputField>();
    // In the raw string "\b" is the JSON escape for a backspace, which takes back the x.
    ASSERT_EQ(Start(R"([ { "tap": "Bag" }, { "type": "Anx\bn 数" }, { "tap": "Bag" }, { "type": "!" } ])"), "");
    FeltIn(2);
    EXPECT_EQ(field->GetText(), u"Ann 数!");
}

TEST_F(FingerTest, TapsOutOfTurnWhileAStepWaits)
{
    ASSERT_EQ(Start(R"([ { "tap": "Buy" }, { "whenever": "Box" } ])"), "");
    // A tap with its rest takes about 0.4 s, so two begin within 0.7 s, while the step for Buy
    // keeps waiting.
    EXPECT_EQ(FeltIn(0.7f), "Box! Box! ");
    Uncover();
    EXPECT_EQ(FeltIn(2), "Buy! ");
}

struct VainCase {
    const char *name, *step, *reason;
};
class VainWait : public FingerTest, public testing::WithParamInterface<VainCase> {};

TEST_P(VainWait, EndsSoonAndSaysWhyAndWhatCouldBeHit)
{
    m_Screen->GetTransform()->Find("Bag")->GetOwner()->Add<Feeler>();
    ShowTemplate(R"json({ "name": "Deaf", "rect": {}, "components": [ { "type": "Canvas" } ], "children": [
        { "name": "Mute", "rect": { "AnchoredPosition": [0, 300] }, "components": [ { "type": "Image" } ] } ] })json");
    for (const char* other : {R"json({ "name": "Off", "active": false, "rect": {} })json",
                              R"json({ "name": "Far", "rect": { "AnchoredPosition": [5000, 0] },
                                       "components": [ { "type": "Image" } ] })json"})
        ShowTemplate(other, m_Screen->GetTransform());
    // The last step shows that giving up ends the play: Bag has a Feeler by now and would be felt.
    ASSERT_EQ(Start((R"([ { "within": 2, )" + std::string(GetParam().step) + R"( }, { "tap": "Bag" } ])").c_str()), "");
    FeltIn(1.8f);
    EXPECT_FALSE(Finger::HasGivenUp());
    FeltIn(1);
    EXPECT_TRUE(Finger::HasGivenUp() && !Finger::IsDone());
    ASSERT_EQ(m_Errors.size(), 1u);
    // Buy has a Feeler too but is left out, as its middle hits Box.
    EXPECT_THAT(m_Errors[0],
                testing::AllOf(testing::HasSubstr("at step 1 after 2 s: "), testing::HasSubstr(GetParam().reason),
                               testing::HasSubstr("It could hit Box, Bag.")));
    EXPECT_EQ(FeltIn(1), ""); // it plays no more
}
INSTANTIATE_TEST_SUITE_P(
    Aims, VainWait,
    testing::Values(VainCase{"Covered", R"("tap": "Buy")", R"("Buy" is covered by "Shop/Box")"},
                    VainCase{"Misspelt", R"("wait": "Shop/Bux")", R"("Shop/Bux" is not there)"},
                    VainCase{"DeafCanvas", R"("hold": "Mute")", R"(its canvas "Deaf" has no running Raycaster)"},
                    VainCase{"Outside", R"("drag": "Bag", "to": "Far")", R"("Far" lies outside the screen)"},
                    VainCase{"Hidden", R"("tap": "Off")", R"("Off" is hidden)"},
                    VainCase{"NoField", R"("type": "x")", "no field is selected"}),
    [](const auto& c) { return c.param.name; });

TEST_F(FingerTest, SaysWhatIsWrongWithAStep)
{
    // The empty first step is valid and counts, which is why the fault is at step 2. Start returns
    // before it hooks anything, so no frame has to run.
    for (auto [steps, fault] : {std::pair{R"([ {}, { "tab": "Buy" } ])", "step 2: FingerStep has no field \"tab\""},
                                {R"([ { "tap": 3 } ])", "neither the name"},
                                {R"([ { "tap": "Buy", "type": "x" } ])", "one thing"},
                                {R"([ { "drag": "Buy" } ])", "either"},
                                {R"([ { "seconds": "long" } ])", "does not fit"}})
        EXPECT_THAT(Start(steps), testing::HasSubstr(fault));
}

} // namespace
} // namespace tessel
