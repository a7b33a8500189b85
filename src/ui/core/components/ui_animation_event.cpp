/*
 * Makes the clip event component and its enum known to scripts, which set a function and get the
 * values that clips pass to AnimCallBackEnum.
 */
#include "src/ui/core/components/ui_animation_event.h"

#include "engine/core/type.h"

void DescribeUIAnimationEvent()
{
    tessel::Describe<AnimType>("AnimType")
        .Constant("Begin", AnimType::Begin)
        .Constant("Middle", AnimType::Middle)
        .Constant("End", AnimType::End);
    tessel::Describe<UIAnimationEvent, tessel::Component>("UIAnimationEvent")
        .Method("SetCallBack", &UIAnimationEvent::SetCallBack)
        .Method("AnimCallBackEnum", &UIAnimationEvent::AnimCallBackEnum);
}
