#include "src/ui/core/register.h"

#include "engine/scene/engine.h"
#include "engine/scene/frame.h"
#include "src/app/app_above.h"
#include "src/luahost/app_lua_proxy.h"
#include "src/ui/core/a_transition_component.h"
#include "src/ui/core/active_delay_compnent.h"
#include "src/ui/core/anchor_area_panel.h"
#include "src/ui/core/blur.h"
#include "src/ui/core/game_object_helper.h"
#include "src/ui/core/input_manager.h"
#include "src/ui/core/load_alpha_post.h"
#include "src/ui/core/raw_image_loader.h"
#include "src/ui/core/t_layer_order.h"
#include "src/ui/core/template_loaders.h"
#include "src/ui/core/test_resource.h"
#include "src/ui/core/tween_helper.h"
#include "src/ui/core/ui_3d_manager.h"
#include "src/ui/core/ui_animation_event.h"
#include "src/ui/core/ui_helper.h"
#include "src/ui/core/ui_lock_manager_helper.h"
#include "src/ui/core/ui_screen_shot_component.h"
#include "src/ui/core/ui_view.h"

namespace {
void RaycastUI(tessel::Vec2 screenPoint, std::vector<tessel::SceneObject*>& hits)
{
    if (tessel::EventSystem::Current())
        for (auto& hit : tessel::EventSystem::HitsAt(screenPoint))
            hits.push_back(hit.m_Object.Get());
}

template <void (InputManager::*Bind)(InputManager::PinchListener)>
void BindPinch(InputManager::PinchListener listener)
{
    if (InputManager::HasInstance())
        (InputManager::Instance()->*Bind)(std::move(listener));
}
} // namespace

void RegisterUiCore()
{
    DescribeEventListeners();
    DescribeInput();
    DescribeUIView();
    DescribeBlurStandIns();
    DescribeUILayerManagerHelper();
    DescribeUILockManagerHelper();
    DescribeAnchorAreaPanel();
    DescribeUI3D();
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
    g_AppAbove.m_RaycastUI = RaycastUI;
    AppLuaProxy::s_BindPinchIn = BindPinch<&InputManager::BindPinchInListener>;
    AppLuaProxy::s_BindPinchOut = BindPinch<&InputManager::BindPinchOutListener>;
    tessel::Frame::Hook(tessel::Frame::Destruction, UIHelper::ReleaseDestroyed);
    tessel::Engine::AtStop(UIHelper::ReleaseDestroyed);
    tessel::Engine::AtStop(TLayerOrderManager::ClearAll);
}
