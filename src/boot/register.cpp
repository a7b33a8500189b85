#include "src/boot/register.h"

#include "engine/assets/register.h"
#include "engine/render/register.h"
#include "engine/ui/register.h"
#include "src/app/app_above.h"
#include "src/app/engine_game_helper.h"
#include "src/app/register.h"
#include "src/base/debug_helper.h"
#include "src/base/register.h"
#include "src/boot/game_main.h"
#include "src/net/transport/register.h"
#include "src/resource/hot_update_config.h"
#include "src/sdk/ua_report_helper.h"
#include "src/ui/core/register.h"

namespace {

void ConnectLog()
{
    constexpr int kLuaException = 6; // how the usage reports count them
    DebugHelper::Reset();            // of an earlier run in this process
    auto& above = DebugHelper::s_Above;
    above.m_StorageFolder = EngineGameHelper::StoragePath;
    above.m_Report = [](const std::string& message, const std::string& stack) {
        UAReportHelper::UAReportException(kLuaException, "lua_exception", message, stack);
    };
}

void ConnectApp()
{
    g_AppAbove = AppAbove();
    g_AppAbove.m_IsEnableHotUpdate = HotUpdate::HotUpdateConfig::IsEnableHotUpdate;
}

} // namespace

void RegisterClient()
{
    ConnectLog();
    ConnectApp();
    tessel::RegisterAssets();
    tessel::RegisterRender();
    tessel::RegisterUi();
    RegisterBase();
    RegisterApp();
    BaseUtil::RegisterNetTransport();
    RegisterUiCore();
    DescribeGameMain();
}
