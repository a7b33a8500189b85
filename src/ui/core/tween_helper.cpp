#include "src/ui/core/tween_helper.h"

#include "engine/animation/tween.h"
#include "engine/core/type.h"

void TweenHelper::DoUpdateInt(int oldValue, int newValue, float duration, UpdateCallback updateCallback)
{
    DoUpdateFloat(float(oldValue), float(newValue), duration, [callback = std::move(updateCallback)](float value) {
        if (callback)
            callback(float(tessel::RoundHalfEven(value)));
    });
}

void TweenHelper::DoUpdateFloat(float oldValue, float newValue, float duration, UpdateCallback updateCallback)
{
    tessel::Tween::Number(oldValue, newValue, duration, [callback = std::move(updateCallback)](float value) {
        if (callback) // its script machine may have ended
            callback(value);
    });
}

void DescribeTweenHelper()
{
    tessel::Describe<TweenHelper>("TweenHelper")
        .Static("DoUpdateInt", &TweenHelper::DoUpdateInt)
        .Static("DoUpdateFloat", &TweenHelper::DoUpdateFloat);
}
