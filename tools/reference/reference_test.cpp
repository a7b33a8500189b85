/*
 * Checks the text reference for script authors in two ways. The fixture starts the engine and
 * registers the client's classes, so its tests read the real descriptions and sources and fail
 * when a member cannot be used, a name or comment is missing, or an expected line changes. The
 * last test works without the fixture and describes a small class of its own, so the exact output
 * can be compared.
 */
#include "tools/reference/reference.h"

#include "engine/core/type.h"
#include "engine/scene/engine.h"
#include "src/boot/register.h"

#include <gmock/gmock.h>

namespace {

struct Bulb {};
// The signatures cover forms that the reference writes differently: a reference argument, an
// optional result, a list, and a getter without a setter.
struct Lamp {
    bool Dim(float, int&, bool) { return true; }
    static std::optional<std::string> Find(const std::vector<int>&) { return {}; }
    int Count() const { return 0; }
    std::vector<Bulb> m_Bulbs;
};

// GoogleTest builds a new fixture for each test, so the engine starts and stops around every one
// of them.
class ReferenceOfTheClient : public testing::Test {
protected:
    ReferenceOfTheClient()
    {
        tessel::Engine::Start({.m_VirtualClock = true});
        RegisterClient();
    }
    ~ReferenceOfTheClient() override { tessel::Engine::Stop(); }
};

TEST_F(ReferenceOfTheClient, HasEveryMemberThatScriptsCanUse)
{
    // A failure prints the entries themselves, which name the member and the class that lacks a
    // description.
    EXPECT_THAT(Reference::Unusable(), testing::IsEmpty());
}

TEST_F(ReferenceOfTheClient, KnowsTheNamesOfAllArgumentsAndEveryFunctionThatTheClientCalls)
{
    EXPECT_THAT(Reference::Untold(), testing::IsEmpty());
}

// Each comes from another kind of place in the sources.
TEST_F(ReferenceOfTheClient, TellsWhatStandsInTheSources)
{
    // The first text is the word given to Of, the second a part of the expected result. Of finds
    // every class whose name holds the word, so the result may contain more than one class.
    const std::pair<const char*, const char*> lines[] = {
        {"UIView", ":SetShow(b_show: bool, ui_table: table or function = nil)  -- The first table that is passed"},
        {"UIView", "calls :<name>OnClick(object)"},
        {"RegisterObjectClickOnView",
         ".m_ani: bool = true  -- shrinks while it is pressed"},          // a field and its start value
        {"UIHelper", "UIHelper.SetActive(cmp: Component, active: bool)"}, // the second of two
        {"UIHelper", "UIHelper.SetActiveRecursively(bActive: bool, objs: {SceneObject})"},
        {"QOVAAPI",
         "QOVA.QOVAAPI.Login(channel: text?, permissions: text = \"\", extraJson: JSON text = nil)"}, // inherited
        {"Camera", ".FieldOfView: number = 60  -- degrees, vertical"},                                // made by a macro
        {"Transform", ".LocalEuler: Vector3 = [0, 0, 0]"},                                            // a record
        {"Image", ".FillMethod: FillMethod = 0 Horizontal"},                                          // an enumeration
        {"StringMap", ":ContainsKey(key: text) -> bool"},                // described for many classes at once
        {"Vector3", "Vector3.New(x: number, y: number, z: number = 0)"}, // no constructor: by its fields
        {"BloomModel", ".settings: BloomModel.Settings, for scripts  -- A copy"},
        {"LoadType", "LoadType.SceneObject = 0  -- object template"},
        {"Dropdown", "logs: needs a List"},
        {"UIVideoPlayer", "pPlayOrStopCB: function(bIsStop: bool, strResName: text)"}, // of a callback that has a name
        {"InputField", ".OnValidate: function(text: text, at: integer, "},             // of one that has none
        {"LogWrapper", "and LogProf; false when it is in that"},                       // above and
                                                                                       // beside
    };
    // EXPECT lets the loop go on after a mismatch, so one run shows all lines that differ.
    for (const auto& [word, line] : lines)
        EXPECT_THAT(Reference::Of(word), testing::HasSubstr(line));
    EXPECT_THAT(Reference::Beginning(),
                testing::AllOf(testing::HasSubstr("  StarGameNew()  -- "), testing::HasSubstr("  requireall("),
                               testing::HasSubstr("\"ref\" is a path")));
}

TEST(Reference, ShowsEachMemberInItsFormAndFindsForgottenClasses)
{
    tessel::Describe<Lamp>("Lamp")
        .Constant("Most", 30)
        .Property("Count", &Lamp::Count)
        .Method("Dim", &Lamp::Dim, tessel::Defaults(true))
        .Static("Find", &Lamp::Find);
    // The whole text is compared, so no other described class may have "lamp" in its name.
    // Defaults(true) fills from the last argument: of Dim's three, only the bool gets "= true".
    EXPECT_EQ(Reference::Of("lamp"), "\nLamp\n"
                                     "  Lamp.Most = 30\n"
                                     "  .Count: integer, read-only\n"
                                     "  :Dim(number, integer&, bool = true) -> bool\n"
                                     "  Lamp.Find({integer}) -> text?\n");
    EXPECT_THAT(Reference::Unusable(), testing::IsEmpty());

    // Describing Lamp again adds to it. Bulb has no description, so the list of Bulbs makes this
    // member unusable.
    tessel::Describe<Lamp>("Lamp").Data("m_Bulbs", &Lamp::m_Bulbs);
    EXPECT_THAT(Reference::Unusable(), testing::ElementsAre(testing::ContainsRegex("Lamp.m_Bulbs: .*Bulb")));
}

} // namespace
