/*
 * Makes the types of the render folder known to the engine, by calling their Describe functions
 * one after another.
 */
#include "src/render/register.h"

#include "engine/core/type.h"
#include "src/render/cells/bound_view.h"
#include "src/render/cells/cell.h"
#include "src/render/cells/cell_render_manager.h"
#include "src/render/grass/grass_tools.h"
#include "src/render/grass/home_area.h"
#include "src/render/lightmaps/lightmap_data.h"
#include "src/render/lightmaps/tovrel_settings.h"
#include "src/render/postfx/post_processing.h"
#include "src/render/quality/lod_controller.h"
#include "src/render/quality/lod_debug_setting.h"
#include "src/render/quality/lod_manager.h"
#include "src/render/quality/scene_lod_controllers.h"
#include "src/render/shaders/graphic_utli.h"
#include "src/render/shaders/k4v_render_setting.h"
#include "src/render/shadows/register.h"
#include "src/render/tools/custom_light_helper.h"
#include "src/render/tools/scene_profiler.h"
#include "src/render/tools/surface_creater.h"

// RenderClientTest calls this after RegisterBase and before it installs bundles or creates the Lua
// state, so assets and scripts find the types by name. A new type that they are to use needs its
// call in this list.
void RegisterRenderQuality()
{
    DescribeLODSetting();
    DescribeLODController();
    DescribeLODManager();
    // Both types in here name LODController as their base, which has been described two lines
    // earlier.
    DescribeSceneLODControllers();
    DescribeGraphicUtli();
    RegisterShadows();
    DescribeBoundView();
    DescribePostProcessing();
    DescribeCellRenderManager();
    DescribeK4VRenderSetting();
    DescribeCell();
    DescribeOBB();
    DescribeBuildingArea();
    DescribeGrassTools();
    DescribeHomeArea();
    DescribeLightmapData();
    DescribeTovrelSettings();
    DescribeLODDebugSetting();
    DescribeSceneProfiler();
    DescribeCustomLightHelper();
    DescribeSurfaceCreater();
}
