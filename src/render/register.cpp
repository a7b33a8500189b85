#include "src/render/register.h"

#include "engine/core/type.h"
#include "src/render/cells/bound_view.h"
#include "src/render/cells/cell_render_manager.h"
#include "src/render/postfx/post_processing.h"
#include "src/render/quality/lod_controller.h"
#include "src/render/quality/lod_manager.h"
#include "src/render/quality/scene_lod_controllers.h"
#include "src/render/shaders/graphic_utli.h"
#include "src/render/shaders/k4v_render_setting.h"
#include "src/render/shadows/register.h"
#include "src/render/ui_material_property.h"

void RegisterRenderQuality()
{
    DescribeLODSetting();
    DescribeLODController();
    DescribeLODManager();
    DescribeSceneLODControllers();
    DescribeGraphicUtli();
    RegisterShadows();
    DescribeBoundView();
    DescribeUIMaterialProperty();
    DescribePostProcessing();
    DescribeCellRenderManager();
    DescribeK4VRenderSetting();
}
