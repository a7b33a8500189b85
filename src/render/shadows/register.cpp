/*
 * Makes the shadow components known to the engine by calling their describe functions one after
 * another; a class that is added to this folder and has to be known by name needs its include and
 * its call here.
 */
#include "src/render/shadows/register.h"

#include "src/render/shadows/depth_component.h"
#include "src/render/shadows/k4v_cascade_shadow.h"
#include "src/render/shadows/plane_shadow.h"
#include "src/render/shadows/shadow_volume.h"
#include "src/render/shadows/shadowmap_check_point.h"
#include "src/render/shadows/volume_component.h"
#include "src/render/shadows/volume_shadow_setting.h"
#include "src/render/shadows/water_depth_cmd.h"

void RegisterShadows()
{
    DescribeVolumeShadowSetting();
    K4V::DescribeShadowVolume();
    K4V::DescribeVolumeComponent();
    K4V::DescribeDepthComponent();
    DescribePlaneShadow();
    DescribeK4VCascadeShadow();
    DescribeShadowmapCheckPoint();
    DescribeWaterDepthCmd();
}
