/*
 * Moves numbers from a start to an end value over time and passes each value to a setter. The
 * factories put a tween into s_Running, which keeps it alive even if the caller drops it; StepAll
 * advances those in the list once a frame and then removes the ones that are over. Killing or
 * completing a tween just marks it, so it stays listed until the next StepAll.
 */
#include "engine/animation/tween.h"

#include "engine/core/log.h"
#include "engine/render/material.h"
#include "engine/scene/time.h"
#include "engine/ui/scroll_rect.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace tessel {

namespace {
std::vector<std::shared_ptr<Tween>> s_Running;
float s_TimeScale = 1;

// Of the length: the frames' times are rounded, and their sum may stay so far behind the end.
constexpr double kRounding = 1e-6;

constexpr float kMostDelta = 1.0f / 3; // of real time, as Time::Delta has it: a stall skips no toast

// Maps the elapsed part, from 0 to 1, onto the way covered. Half the time gives 0.5 for Linear,
// 0.75 for QuadraticOut and 0.875 for CubicOut.
double Eased(Ease ease, double part)
{
    const double left = 1 - part;
    return ease == Ease::Linear ? part : ease == Ease::QuadraticOut ? 1 - left * left : 1 - left * left * left;
}
} // namespace

std::shared_ptr<Tween> Tween::Number(double from, double to, float seconds, std::function<void(double)> set)
{
    auto tween = std::make_shared<Tween>();
    tween->m_From = from;
    tween->m_To = to;
    tween->m_Seconds = seconds;
    tween->m_Set = std::move(set);
    s_Running.push_back(tween);
    return tween;
}

std::shared_ptr<Tween> Tween::Of(Object* target, float from, float to, float seconds, std::function<void(double)> set)
{
    auto tween = Number(from, to, seconds, std::move(set));
    // An unset target means that the tween depends on no object; one that is set but refers to
    // nothing any more makes Step kill it. The setters hold raw pointers, so this check has to
    // come before they are called.
    tween->m_Target.emplace(target);
    return tween;
}

std::shared_ptr<Tween> Tween::MoveLocal(Transform* transform, int axis, float end, float seconds)
{
    return Of(transform, transform->GetLocalPosition()[axis], end, seconds, [transform, axis](float value) {
        // The position is read anew at each step and just one axis replaced, so tweens on other
        // axes can run at the same time.
        Vec3 at = transform->GetLocalPosition();
        at[axis] = value;
        transform->SetLocalPosition(at);
    });
}

std::shared_ptr<Tween> Tween::MoveLocalX(Transform* transform, float end, float seconds)
{
    return MoveLocal(transform, 0, end, seconds);
}

std::shared_ptr<Tween> Tween::MoveLocalY(Transform* transform, float end, float seconds)
{
    return MoveLocal(transform, 1, end, seconds);
}

std::shared_ptr<Tween> Tween::AnchoredY(UiTransform* rect, float end, float seconds)
{
    return Of(rect, rect->GetAnchoredPosition().y, end, seconds, [rect](float y) {
        rect->SetAnchoredPosition({rect->GetAnchoredPosition().x, y});
    });
}

std::shared_ptr<Tween> Tween::ScrollTo(ScrollRect* scroll, int axis, float position, float seconds)
{
    return Of(scroll, scroll->GetPosition(axis), position, seconds,
              [scroll, axis](float value) { scroll->SetPosition(axis, value); });
}

std::shared_ptr<Tween> Tween::MaterialColor(Material* material, const std::string& name, Color end, float seconds)
{
    // The tween itself runs from 0 to 1, and the start colour is captured now. At 1 the end colour
    // is passed as it is, free of the rounding in Lerp.
    return Of(material, 0, 1, seconds, [material, name, end, from = material->Get(name).To<Color>()](float part) {
        material->Set(name, part < 1 ? Lerp(from, end, part) : end);
    });
}

// An infinite step lands on the end value whatever the length. A loop has to be kept out, because
// the remainder of infinity is not a number.
void Tween::Complete()
{
    if (!m_Over && !m_Loops)
        Step(INFINITY);
}

float Tween::GetTimeScale()
{
    return s_TimeScale;
}

void Tween::SetTimeScale(float scale)
{
    // A negative scale becomes 0, and so does one that is not a number, as it fails the
    // comparison.
    s_TimeScale = scale > 0 ? scale : 0;
}

void Tween::Step(float seconds)
{
    if (m_Target && !*m_Target)
        return Kill();
    m_Passed += seconds;
    // What goes beyond a round is carried into the next: with a length of 2 seconds, 1.9 plus 0.3
    // goes on at 0.2.
    if (m_Loops && m_Seconds > 0)
        m_Passed = std::fmod(m_Passed, m_Seconds);
    // Written as a negation so that a length of 0 arrives at once and the division below is not
    // reached. With 0.5 seconds, arrival counts from 0.4999995.
    const bool arrives = !(m_Passed < m_Seconds * (1 - kRounding)), ends = arrives && !m_Loops;
    m_Set(arrives ? m_To : m_From + (m_To - m_From) * Eased(m_Ease, m_Passed / m_Seconds));
    // The setter may have killed the tween, in which case nothing completes.
    if (!ends || m_Over)
        return;
    // Marked before the callback, so that a Complete from inside it does nothing.
    m_Over = true;
    if (m_OnComplete)
        m_OnComplete();
}

void Tween::StepAll()
{
    // Tweens started by a callback are appended and wait for the next call. The loop goes by index
    // because appending may move the vector's storage, and its copy of the pointer survives that.
    const size_t count = s_Running.size(); // callbacks may start others
    for (size_t i = 0; i < count; ++i) {
        const auto tween = s_Running[i];
        try {
            if (!tween->m_Over)
                tween->Step(tween->m_IsReal ? std::min(Time::UnscaledDelta(), kMostDelta)
                                            : Time::Delta() * s_TimeScale);
        } catch (...) {
            // A tween that throws is ended without completing; otherwise it could throw again in
            // every frame.
            tween->m_Over = true;
            Log::CurrentException("a tween");
        }
    }
    for (const auto& tween : s_Running)
        if (tween->m_Over)
            tween->m_OnComplete = nullptr; // a script's callback may hold its tween
    std::erase_if(s_Running, [](auto& tween) { return tween->m_Over; });
}

// Drops the tweens without running their completion callbacks.
void Tween::Clear()
{
    s_Running.clear();
    s_TimeScale = 1;
}

void DescribeTween()
{
    Describe<Ease>("Ease")
        .Constant("Linear", Ease::Linear)
        .Constant("QuadraticOut", Ease::QuadraticOut)
        .Constant("CubicOut", Ease::CubicOut);
    Describe<Tween>("Tween")
        .Method("SetEase", &Tween::SetEase)
        .Method("LoopForever", &Tween::LoopForever)
        .Method("OnComplete", &Tween::OnComplete)
        .Method("Complete", &Tween::Complete)
        .Method("Kill", &Tween::Kill);
}

} // namespace tessel
