/*
 * Describes the effect types to the engine by calling one Describe function after another. The
 * strings given there are the names that data goes by: a prefab's component "type" of
 * "CameraShaker" finds the class described under that name. The calls keep no state here and
 * follow the folders of the headers above.
 */
#include "src/effects/register.h"

#include "src/effects/actor/bill_board_component.h"
#include "src/effects/actor/fade_component.h"
#include "src/effects/actor/ghost_component.h"
#include "src/effects/blur/blur_component.h"
#include "src/effects/blur/blur_images.h"
#include "src/effects/blur/camera_blur.h"
#include "src/effects/blur/composite_image_loaders.h"
#include "src/effects/blur/k4v_ui_blur.h"
#include "src/effects/blur/k4v_ui_blur_helper.h"
#include "src/effects/blur/mask_alpha_controllers.h"
#include "src/effects/blur/outline_component.h"
#include "src/effects/blur/ui_ext_mission_blur_loader.h"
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
#include "src/effects/screen/auto_lens_flare_intensity.h"
#include "src/effects/screen/effect_with_image_effect.h"
#include "src/effects/screen/focus_camera_effect.h"
#include "src/effects/screen/light_range_component.h"
#include "src/effects/screen/scene_camera_activer.h"
#include "src/effects/screen/scene_scan.h"
#include "src/effects/screen/screen_blurs.h"
#include "src/effects/screen/tyndall.h"
#include "src/effects/screen/tyndall_control.h"

void RegisterEffects()
{
    // The header material_animation.h stands for the first two calls. The other headers have one
    // call each, so a new header needs its include above and its call in the group of its folder.
    DescribeMaterialAnimationClips();
    DescribeMaterialAnimation();
    DescribeMaterialHolders();

    DescribeBillBoardComponent();
    DescribeFadeComponent();
    DescribeGhostComponent();

    DescribeBlurComponent();
    DescribeBlurImages();
    DescribeCameraBlur();
    DescribeCompositeImageLoaders();
    DescribeK4VUIBlur();
    DescribeK4VUIBlurHelper();
    DescribeMaskAlphaControllers();
    DescribeOutlineComponent();
    DescribeUIExtMissionBlurLoader();

    // Some of these describe more than components: DescribeAnimationEvents also covers an enum, a
    // record and two list types that the data of its component is made of, and
    // DescribeAnimationHolders adds a data asset and a list of curves.
    DescribeAnimationEvents();
    DescribeAnimationHolders();
    DescribeCameraShake();
    DescribeChuancanshu();
    DescribeRotations();
    DescribeShowLuaSkillResult();
    DescribeSkeletonObject();
    DescribeTimeScaleAnim();

    // Within a group the calls keep the alphabetical order of the headers, which makes a missing
    // one easy to spot.
    DescribeAutoLensFlareIntensity();
    DescribeEffectWithImageEffect();
    DescribeFocusCameraEffect();
    DescribeLightRangeComponent();
    DescribeSceneCameraActiver();
    DescribeSceneScan();
    DescribeScreenBlurs();
    DescribeTyndall();
    DescribeTyndallControl();
}
