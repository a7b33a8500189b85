#include "src/effects/register.h"

#include "src/effects/material/material_animation.h"
#include "src/effects/material/material_holders.h"
#include "src/effects/scene/animation_events.h"
#include "src/effects/scene/animation_holders.h"
#include "src/effects/scene/camera_shake.h"
#include "src/effects/scene/chuancanshu.h"
#include "src/effects/scene/rotations.h"
#include "src/effects/scene/show_lua_skill_result.h"
#include "src/effects/scene/skeleton_object.h"
#include "src/effects/scene/time_scale_anim.h"

void RegisterEffects()
{
    DescribeMaterialAnimationClips();
    DescribeMaterialAnimation();
    DescribeMaterialHolders();

    DescribeAnimationEvents();
    DescribeAnimationHolders();
    DescribeCameraShake();
    DescribeChuancanshu();
    DescribeRotations();
    DescribeShowLuaSkillResult();
    DescribeSkeletonObject();
    DescribeTimeScaleAnim();
}
