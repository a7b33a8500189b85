/*
 * Keeps the keys of curves and gradients in the order of their times and works out the value
 * between them. Both classes share the templates below: Insert checks and places one key, InOrder
 * builds a whole list through it, and Evaluate clamps at the ends and hands the two neighbours to
 * a blending function, Hermite for numbers and Lerp for colours. Evaluate reads the first and the
 * last key, so each At answers for an empty list itself.
 */
#include "engine/animation/curve.h"

#include "engine/core/type.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace tessel {

namespace {

bool IsSound(const Curve::Key& key)
{
    // An infinite slope is allowed, as it marks a step; one that is not a number would slip past
    // Hermite's test for infinity and spoil the value.
    return std::isfinite(key.Time) && std::isfinite(key.Value) && !std::isnan(key.InSlope) && !std::isnan(key.OutSlope);
}

bool IsSound(const Gradient::Key& key)
{
    const Color& color = key.Value;
    // One infinite or NaN channel makes the whole sum so. Finite channels whose sum overflows are
    // refused too.
    return std::isfinite(key.Time) && std::isfinite(color.r + color.g + color.b + color.a);
}

template <class Key>
void Insert(std::vector<Key>& keys, const Key& key)
{
    if (!IsSound(key))
        throw std::invalid_argument("a key's time and value must be finite numbers");
    // Finds the first key that is not earlier: either one of the same time, to be replaced, or the
    // place that keeps the order. Times thus stay distinct, and Evaluate can divide by the span of
    // two neighbours.
    auto at = std::ranges::lower_bound(keys, key.Time, {}, &Key::Time);
    if (at != keys.end() && at->Time == key.Time)
        *at = key;
    else
        keys.insert(at, key);
}

template <class Key>
std::vector<Key> InOrder(const std::vector<Key>& keys)
{
    // A separate list, so that a throw on a bad key leaves the caller's keys as they were. Of two
    // keys with the same time the later one in the list wins.
    std::vector<Key> ordered;
    for (const Key& key : keys)
        Insert(ordered, key);
    return ordered;
}

// The value of the outer key beyond the ends, else what `between` makes of the two neighbours and the way from one to
// the other, 0…1.
template <class Key, class Between>
auto Evaluate(const std::vector<Key>& keys, float time, Between between)
{
    if (!(time > keys.front().Time)) // not a number too
        return keys.front().Value;
    if (time >= keys.back().Time)
        return keys.back().Value;
    // The clamps above leave a time behind the first key and before the last, so `to` is neither
    // the begin nor the end. A time right on a key makes that key `from`, with a way of 0.
    const auto to = std::ranges::upper_bound(keys, time, {}, &Key::Time), from = to - 1;
    return between(*from, *to, (time - from->Time) / (to->Time - from->Time));
}

float Hermite(const Curve::Key& from, const Curve::Key& to, float t)
{
    // Returns early because infinity times 0 would give NaN below. Exactly at the later key's time
    // Evaluate has already moved on to that key.
    if (std::isinf(from.OutSlope) || std::isinf(to.InSlope))
        return from.Value;
    const float span = to.Time - from.Time, rest = 1 - t;
    // Slopes are per unit of time, hence the span. From (1, 2) with out slope 3 to (3, 6) with in
    // slope -1, a quarter of the way: 2 + 4 * 0.15625 + 2 * 0.1875 * (2.25 + 0.25) = 3.5625.
    return from.Value + (to.Value - from.Value) * t * t * (3 - 2 * t) +
           span * t * rest * (from.OutSlope * rest - to.InSlope * t);
}

} // namespace

Curve Curve::Linear(float time0, float value0, float time1, float value1)
{
    // Equal times would divide by zero. The second key then replaces the first, and value1 holds
    // everywhere.
    const float slope = time0 == time1 ? 0 : (value1 - value0) / (time1 - time0);
    Curve curve;
    curve.SetKeys({{time0, value0, slope, slope}, {time1, value1, slope, slope}});
    return curve;
}

void Curve::Add(Key key)
{
    Insert(m_Keys, key);
}

void Curve::SetKeys(const std::vector<Key>& keys)
{
    m_Keys = InOrder(keys);
}

float Curve::At(float time) const
{
    return m_Keys.empty() ? 0 : Evaluate(m_Keys, time, Hermite);
}

void Gradient::Add(Key key)
{
    Insert(m_Keys, key);
}

void Gradient::SetKeys(const std::vector<Key>& keys)
{
    m_Keys = InOrder(keys);
}

Color Gradient::At(float time) const
{
    if (m_Keys.empty())
        return Color::Clear();
    return Evaluate(m_Keys, time,
                    [](const Key& from, const Key& to, float t) { return Lerp(from.Value, to.Value, t); });
}

void DescribeCurves()
{
    Describe<Curve::Key>("CurveKey")
        .Data("Time", &Curve::Key::Time)
        .Data("Value", &Curve::Key::Value)
        .Data("InSlope", &Curve::Key::InSlope)
        .Data("OutSlope", &Curve::Key::OutSlope);
    Describe<Curve>("Curve")
        .New<>()
        .Static("Linear", &Curve::Linear)
        .Stored("Keys", &Curve::GetKeys, &Curve::SetKeys)
        .Method("Add", &Curve::Add)
        .Method("At", &Curve::At);
    Describe<Gradient::Key>("GradientKey").Data("Time", &Gradient::Key::Time).Data("Value", &Gradient::Key::Value);
    Describe<Gradient>("Gradient")
        .New<>()
        .Stored("Keys", &Gradient::GetKeys, &Gradient::SetKeys)
        .Method("Add", &Gradient::Add)
        .Method("At", &Gradient::At);
}

} // namespace tessel
