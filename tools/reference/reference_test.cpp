#include "tools/reference/reference.h"

#include "engine/core/type.h"
#include "engine/scene/engine.h"
#include "src/boot/register.h"

#include <gmock/gmock.h>

namespace {

struct Bulb {};
struct Lamp {
    bool Dim(float, int&, bool) { return true; }
    static std::optional<std::string> Find(const std::vector<int>&) { return {}; }
    int Count() const { return 0; }
    std::vector<Bulb> m_Bulbs;
};

TEST(Reference, ScriptsCanUseEveryMemberOfTheClient)
{
    tessel::Engine::Start({.m_VirtualClock = true});
    RegisterClient();
    EXPECT_THAT(Reference::Unusable(), testing::IsEmpty());
    tessel::Engine::Stop();
}

TEST(Reference, ShowsEachMemberInItsFormAndFindsForgottenClasses)
{
    tessel::Describe<Lamp>("Lamp")
        .Constant("Most", 30)
        .Property("Count", &Lamp::Count)
        .Method("Dim", &Lamp::Dim, tessel::Defaults(true))
        .Static("Find", &Lamp::Find);
    EXPECT_EQ(Reference::Of("lamp"), "\nLamp\n"
                                     "  Lamp.Most = 30\n"
                                     "  .Count: integer, read-only\n"
                                     "  :Dim(number, integer&, bool = true) -> bool\n"
                                     "  Lamp.Find({integer}) -> text?\n");
    EXPECT_THAT(Reference::Unusable(), testing::IsEmpty());

    tessel::Describe<Lamp>("Lamp").Data("m_Bulbs", &Lamp::m_Bulbs);
    EXPECT_THAT(Reference::Unusable(), testing::ElementsAre(testing::ContainsRegex("Lamp.m_Bulbs: .*Bulb")));
}

} // namespace
