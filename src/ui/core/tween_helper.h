// Numbers on their way, for scripts. Once started they run to their end.
#pragma once
#include "engine/core/delegate.h"

struct TweenHelper {
    using UpdateCallback = tessel::Delegate<void(float)>; // hears of every value, the last one exactly `newValue`
    static void DoUpdateInt(int oldValue, int newValue, float duration, UpdateCallback updateCallback);
    static void DoUpdateFloat(float oldValue, float newValue, float duration, UpdateCallback updateCallback);
};

void DescribeTweenHelper();
