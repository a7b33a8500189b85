// Slow motion: while it is enabled, the game's time runs at the speed of a curve over real seconds, times the
// preference "TimeScale". Tweens go by that time and get its scale once more: they run at the square of the speed. A
// script that pauses the game must disable it first: it sets Time.Scale in every frame, and to 1 at its end.
#pragma once
#include "engine/animation/curve.h"
#include "engine/core/shared.h"
#include "engine/scene/component.h"

class TimeScaleAnim : public tessel::Component {
public:
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override; // with the last one both scales are 1 again

    tessel::SharedRecord<tessel::Curve> fadeCurve; // without keys it counts as 1: at 0 the game would stand still
    float curAnimTime = 0;
};

void DescribeTimeScaleAnim();
