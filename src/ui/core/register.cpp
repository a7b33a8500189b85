/*
 * Runs the describe functions of the core UI in a row and then ties the clean-up of shared state
 * to the engine's life. The sweep of the UI object book runs in the destruction part of a frame
 * and once more when the engine stops, where TLayerOrderManager::ClearAll is called, too.
 * DescribeTweenHelper adds a stop handler of its own during the row.
 */
#include "src/ui/core/register.h"

#include "engine/scene/engine.h"
#include "engine/scene/frame.h"
#include "src/ui/core/anchor_area_panel.h"
#include "src/ui/core/components/a_transition_component.h"
#include "src/ui/core/components/active_delay_compnent.h"
#include "src/ui/core/components/load_alpha_post.h"
#include "src/ui/core/components/raw_image_loader.h"
#include "src/ui/core/components/t_layer_order.h"
#include "src/ui/core/components/template_loaders.h"
#include "src/ui/core/components/test_resource.h"
#include "src/ui/core/components/ui_animation_event.h"
#include "src/ui/core/components/ui_screen_shot_component.h"
#include "src/ui/core/game_object_helper.h"
#include "src/ui/core/input/empty_image.h"
#include "src/ui/core/input/input_manager.h"
#include "src/ui/core/input/ui_event_pass_down.h"
#include "src/ui/core/input/ui_long_press_trigger_listener.h"
#include "src/ui/core/models/ui_3d_module.h"
#include "src/ui/core/tween_helper.h"
#include "src/ui/core/ui_helper.h"
#include "src/ui/core/ui_lock_manager_helper.h"
#include "src/ui/core/ui_resolution_helper.h"
#include "src/ui/core/ui_view.h"

void RegisterUiCore()
{
    DescribeEventListeners();
    DescribeUILongPressTriggerListener();
    DescribeUIEventPassDown();
    DescribeEmptyImage();
    DescribeInput();
    DescribeUIView();
    DescribeUILayerManagerHelper();
    DescribeUILockManagerHelper();
    DescribeUIResolutionHelper();
    DescribeAnchorAreaPanel();
    DescribeK4V3DViewControl();
    DescribeUIComponentFor3D();
    DescribeUI3DModule();
    DescribeATransitionComponent();
    DescribeActiveDelayCompnent();
    DescribeUIScreenShotComponent();
    DescribeUIAnimationEvent();
    DescribeTLayerOrder();
    DescribeUIHelper();
    DescribeGameObjectHelper();
    DescribeTweenHelper();
    DescribeRawImageLoader();
    DescribeLoadAlphaPost();
    DescribeTemplateLoaders();
    DescribeTestResource();
    // The sweep knows ended objects by references that have become empty, so it has to come after
    // the objects have ended; earlier it would leave their requests for the next round.
    tessel::Frame::Hook(tessel::Frame::Destruction, UIHelper::ReleaseDestroyed);
    // Catches objects that ended after the last sweep of a frame.
    tessel::Engine::AtStop(UIHelper::ReleaseDestroyed);
    tessel::Engine::AtStop(TLayerOrderManager::ClearAll);
}
