/*
 * Runs the game clock and the tween clock at the speed of a curve. Each frame reads the curve at
 * the time gathered so far, multiplies it by the preference and writes the product to both clocks.
 * Enabled instances share a counter, so that only the last one to be disabled puts both back to 1.
 */
#include "src/effects/scene/time_scale_anim.h"

#include "engine/animation/tween.h"
#include "engine/core/log.h"
#include "engine/core/type.h"
#include "engine/data/text.h"
#include "engine/device/preferences.h"
#include "engine/scene/time.h"

using tessel::NumberText, tessel::Time;

namespace {

int s_EnabledAnims = 0;

void SetBothScales(float scale)
{
    Time::SetScale(scale);
    tessel::Tween::SetTimeScale(scale);
}

} // namespace

void TimeScaleAnim::OnEnable()
{
    ++s_EnabledAnims;
    curAnimTime = 0;
}

void TimeScaleAnim::OnFrame()
{
    const float value = fadeCurve->IsEmpty() ? 1 : fadeCurve->At(curAnimTime);
    const float scale = value * tessel::Preferences::GetFloat("TimeScale", 1);
    // Unscaled time, since at a curve value of 0 scaled time would stop and the curve could never
    // move on.
    curAnimTime += Time::UnscaledDelta();
    SetBothScales(scale);
    tessel::Log::Error("AnimValue:" + NumberText(scale) + ";curTime" + NumberText(curAnimTime) +
                       ";unscaleDelta:" + NumberText(Time::UnscaledDelta()));
}

void TimeScaleAnim::OnDisable()
{
    if (--s_EnabledAnims == 0)
        SetBothScales(1);
}

void DescribeTimeScaleAnim()
{
    tessel::Describe<TimeScaleAnim, tessel::Component>("TimeScaleAnim")
        .Data("fadeCurve", &TimeScaleAnim::fadeCurve)
        .Data("curAnimTime", &TimeScaleAnim::curAnimTime);
}
