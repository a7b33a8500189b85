#include "src/ui/core/register.h"

#include "src/app/app_above.h"
#include "src/luahost/lua_debug.h"
#include "src/ui/core/input_manager.h"
#include "src/ui/core/ui_event_trigger_listener.h"
#include "src/ui/core/ui_view.h"

namespace {
void RaycastUI(tessel::Vec2 screenPoint, std::vector<tessel::SceneObject*>& hits)
{
    if (tessel::EventSystem::Current())
        for (auto& hit : tessel::EventSystem::HitsAt(screenPoint))
            hits.push_back(hit.m_Object.Get());
}
} // namespace

void RegisterUiCore()
{
    g_AppAbove.m_RaycastUI = RaycastUI;
    DescribeLuaDebug();
    DescribeEventListeners();
    DescribeInput();
    DescribeUIView();
}
