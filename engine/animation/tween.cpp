#include "engine/animation/tween.h"

#include "engine/core/log.h"
#include "engine/scene/time.h"

#include <vector>

namespace tessel {

namespace {
std::vector<std::shared_ptr<Tween>> s_Running;
} // namespace

std::shared_ptr<Tween> Tween::Number(float from, float to, float seconds, std::function<void(float)> set)
{
    auto tween = std::make_shared<Tween>();
    tween->m_From = from;
    tween->m_To = to;
    tween->m_Seconds = seconds;
    tween->m_Set = std::move(set);
    s_Running.push_back(tween);
    return tween;
}

std::shared_ptr<Tween> Tween::MoveLocalY(Transform* transform, float end, float seconds)
{
    auto tween = Number(transform->GetLocalPosition().y, end, seconds, nullptr);
    std::weak_ptr<Tween> self = tween;
    tween->m_Set = [target = Ref<Transform>(transform), self](float y) {
        if (!target)
            return self.lock()->Kill();
        const Vec3 at = target->GetLocalPosition();
        target->SetLocalPosition({at.x, y, at.z});
    };
    return tween;
}

void Tween::Step()
{
    m_Passed += Time::Delta();
    const bool ends = m_Passed >= m_Seconds;
    const float left = ends ? 0 : 1 - m_Passed / m_Seconds;
    m_Set(ends ? m_To : m_From + (m_To - m_From) * (1 - left * left));
    if (!ends || m_Over)
        return;
    m_Over = true;
    if (m_OnComplete)
        m_OnComplete();
}

void Tween::StepAll()
{
    const size_t count = s_Running.size(); // callbacks may start others
    for (size_t i = 0; i < count; ++i) {
        const auto tween = s_Running[i];
        try {
            if (!tween->m_Over)
                tween->Step();
        } catch (...) {
            tween->m_Over = true;
            Log::CurrentException("a tween");
        }
    }
    std::erase_if(s_Running, [](auto& tween) { return tween->m_Over; });
}

void Tween::Clear()
{
    s_Running.clear();
}

} // namespace tessel
