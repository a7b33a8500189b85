/*
 * Runs number tweens and hands their values to a callback. Both entry points go through Start and
 * differ only in how they round. Start ends an earlier tween of the same callback and keeps the
 * new one in s_Running, which is emptied when the engine stops.
 */
#include "src/ui/core/tween_helper.h"

#include "engine/animation/tween.h"
#include "engine/core/type.h"
#include "engine/scene/engine.h"

#include <vector>

namespace {

struct Running {
    TweenHelper::UpdateCallback m_Callback;
    std::shared_ptr<tessel::Tween> m_Tween;
};
std::vector<Running> s_Running;

// `asRead`: makes what the callback hears of the tween's value.
void Start(double from, double to, float duration, const TweenHelper::UpdateCallback& callback,
           double (*asRead)(double))
{
    // Finished tweens are dropped here as well, so the list is tidied whenever a new one starts.
    std::erase_if(s_Running, [&](const Running& running) {
        if (running.m_Callback == callback)
            running.m_Tween->Kill();
        return running.m_Tween->IsOver(0);
    });
    const auto set = [callback, asRead](double value) {
        if (callback) // its script machine may have ended
            callback(asRead(value));
    };
    s_Running.push_back({callback, tessel::Tween::Number(from, to, duration, set)});
}

} // namespace

void TweenHelper::DoUpdateInt(int64_t oldValue, int64_t newValue, float duration, UpdateCallback updateCallback)
{
    // Halves go to the even neighbour: 2.5 is heard as 2, and 3.5 as 4.
    Start(oldValue, newValue, duration, updateCallback, tessel::RoundHalfEven);
}

void TweenHelper::DoUpdateFloat(double oldValue, double newValue, float duration, UpdateCallback updateCallback)
{
    Start(oldValue, newValue, duration, updateCallback, [](double value) { return value; });
}

void DescribeTweenHelper()
{
    tessel::Engine::AtStop([] { s_Running.clear(); });
    tessel::Describe<TweenHelper>("TweenHelper")
        .Static("DoUpdateInt", &TweenHelper::DoUpdateInt)
        .Static("DoUpdateFloat", &TweenHelper::DoUpdateFloat);
}
