// Numbers on their way, for scripts. They run to their end, or until another one begins for the same function, in
// scaled time: while Time.Scale is 0 they stand.
#pragma once
#include "engine/core/delegate.h"

struct TweenHelper {
    using UpdateCallback = tessel::Delegate<void(double)>; // hears of every value, the last one exactly `newValue`
    static void DoUpdateInt(int64_t oldValue, int64_t newValue, float duration, UpdateCallback updateCallback);
    static void DoUpdateFloat(double oldValue, double newValue, float duration, UpdateCallback updateCallback);
};

void DescribeTweenHelper();
