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
    EXPECT_EQ(FeltIn(4), "Buy! Buy! to 1360 to 760 to 1160 ");
    EXPECT_EQ(Input::GetTouchCount(), 1);
    EXPECT_EQ(FeltIn(2), "Buy! ");
}

TEST_F(FingerTest, TypesIntoTheFieldThatItHasTapped)
{
    const auto* field = m_Screen->GetTransform()->Find("Bag")->GetOwner()->Add<InputField>();
    ASSERT_EQ(Start(R"([ { "tap": "Bag" }, { "type": "Anx\bn 数" }, { "tap": "Bag" }, { "type": "!" } ])"), "");
    FeltIn(2);
    EXPECT_EQ(field->GetText(), u"Ann 数!");
}

TEST_F(FingerTest, TapsOutOfTurnWhileAStepWaits)
{
    ASSERT_EQ(Start(R"([ { "tap": "Buy" }, { "whenever": "Box" } ])"), "");
    EXPECT_EQ(FeltIn(0.7f), "Box! Box! ");
    Uncover();
    EXPECT_EQ(FeltIn(2), "Buy! ");
}

TEST_F(FingerTest, SaysWhatIsWrongWithAStep)
{
    for (auto [steps, fault] : {std::pair{R"([ {}, { "tab": "Buy" } ])", "step 2: FingerStep has no field \"tab\""},
                                {R"([ { "tap": 3 } ])", "neither the name"},
                                {R"([ { "tap": "Buy", "type": "x" } ])", "one thing"},
                                {R"([ { "drag": "Buy" } ])", "either"},
                                {R"([ { "seconds": "long" } ])", "does not fit"}})
        EXPECT_THAT(Start(steps), testing::HasSubstr(fault));
}

} // namespace
} // namespace tessel
