// The client as a program.
#include "engine/core/log.h"
#include "engine/core/property.h"
#include "engine/data/files.h"
#include "engine/data/text.h"
#include "engine/device/application.h"
#include "engine/scene/engine.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "engine/scene/time.h"

#include <cstdio>

using namespace tessel;

namespace {

// Turns its hand and says so; ends the program after four times.
class Ticker : public Component {
    PROPERTY(float, Every, 1)
public:
    void OnCreate() override { StartRoutine(Tick()); }
    Routine Tick()
    {
        for (int tick = 1; tick <= 4; ++tick) {
            co_await Seconds(m_Every);
            GetTransform()->SetLocalEuler({0, 0, 90.0f * float(tick)});
            Vec3 hand = GetTransform()->Find("Hand")->GetPosition();
            std::puts(Format("{0:0.00} s, frame {1}: the hand is at {2:0.0} {3:0.0}", Time::Now(), Time::Frame(), hand.x, hand.y)
                          .c_str());
        }
        Application::Quit();
    }
};

} // namespace

int main()
{
    Describe<Ticker, Component>("Ticker").Stored("Every", &Ticker::GetEvery, &Ticker::SetEvery);
    for (bool isVirtual : {true, false}) {
        std::puts(isVirtual ? "On the virtual clock:" : "On the real clock:");
        if (std::string error = Engine::Start({.m_VirtualClock = isVirtual}); !error.empty()) {
            std::fprintf(stderr, "%s\n", error.c_str());
            return 1;
        }
        Describe<Ticker, Component>("Ticker").Stored("Every", &Ticker::GetEvery, &Ticker::SetEvery);
        Template* scene = Template::FromText("ground", Files::Read("content/ground/scene.json").value_or(""));
        Scenes::s_Source = [scene](const std::string&) { return scene; };
        Scenes::Load("ground");
        if (int code = Engine::Run())
            return code;
        DestroyNow(scene);
        Graveyard::EndOfFrame();
    }
    return 0;
}
