#include "src/boot/register.h"

#include "engine/animation/register.h"
#include "engine/assets/register.h"
#include "engine/render/register.h"
#include "engine/ui/register.h"
#include "src/app/app_above.h"
#include "src/app/engine_game_helper.h"
#include "src/app/register.h"
#include "src/base/debug_helper.h"
#include "src/base/register.h"
#include "src/boot/app.h"
#include "src/boot/debug_overlays.h"
#include "src/boot/game_main.h"
#include "src/boot/smoking_test_agent.h"
#include "src/hotupdate/register.h"
#include "src/luahost/register.h"
#include "src/net/message/register.h"
#include "src/net/transport/register.h"
#include "src/render/register.h"
#include "src/resource/hot_update_config.h"
#include "src/resource/obb_wrapper.h"
#include "src/resource/register.h"
#include "src/resource/resource_manager.h"
#include "src/sdk/k4v_skerry_proxy.h"
#include "src/sdk/kervis_agent.h"
#include "src/sdk/qova_tools.h"
#include "src/sdk/register.h"
#include "src/sdk/ua_report_helper.h"
#include "src/ui/core/register.h"
#include "src/ui/scroll/ui_dynamic_scroll_view.h"
#include "src/ui/widgets/ui_input_field_validator_tmp.h"
#include "src/ui/widgets/ui_select_item.h"

namespace {

void ConnectLog()
{
    DebugHelper::Reset(); // of an earlier run in this process
    auto& above = DebugHelper::s_Above;
    above.m_StorageFolder = EngineGameHelper::StoragePath;
    above.m_Report = [](const std::string& message, const std::string& stack) {
        UAReportHelper::UAReportException(UAReportHelper::EXCEPTION_TYPE_LUA, "lua_exception", message, stack);
    };
}

ResourceManager* Resources() // none while there is no manager or no manifest
{
    auto* resources = BaseUtil::SingletonManager::TryGetSingleton<ResourceManager>();
    return resources && resources->IsReady() ? resources : nullptr;
}

void ConnectApp()
{
    using Text = std::optional<std::string>;
    g_AppAbove = AppAbove();
    g_AppAbove.m_LocalAppVersion = [] { return Resources() ? Text(Resources()->LocalAppVersion()) : Text(); };
    g_AppAbove.m_LocalResVersion = [] { return Resources() ? Text(Resources()->LocalManifest()->Version()) : Text(); };
    g_AppAbove.m_IsAppleVerify = [] { return Resources() && Resources()->IsAppleVerify; };
    g_AppAbove.m_AppleVerifyBulletin = [] { return Resources() ? Resources()->AppleVerifyBulletin : nullptr; };
    g_AppAbove.m_FindInExpansionFile = [](const std::string& name) {
        const auto file = LongNameCompose::MakeFromString(name);
        return file && OBBWrapper::IsAssetInOBB(*file) ? OBBWrapper::GetAssetOBBAccessPath(*file) : "";
    };
    g_AppAbove.m_IsEnableHotUpdate = HotUpdate::HotUpdateConfig::IsEnableHotUpdate;
    g_AppAbove.m_SdkConfig = [](const std::string& section, const std::string& key, const std::string& fallback) {
        return QOVA::QOVATools::GetConfig<std::string>(key, fallback, section);
    };
    K4VSkerryData::s_ProgramVersion = [] { return HotUpdate::HotUpdateConfig::s_SkerryAppVersion; };
    g_AppAbove.m_TestCrash = [](bool isNative) {
        isNative ? KervisAgent::TestNativeCrash() : KervisAgent::TestJavaCrash();
    };
}

} // namespace

void RegisterClient()
{
    ConnectLog();
    ConnectApp();
    tessel::RegisterAssets();
    tessel::RegisterRender();
    tessel::RegisterUi();
    tessel::RegisterAnimation();
    RegisterBase();
    RegisterApp();
    RegisterResource();
    RegisterLuaHost();
    RegisterSdk();
    BaseUtil::RegisterNetTransport();
    BaseUtil::RegisterNetMessage();
    RegisterEffects();
    RegisterUiCore();
    DescribeSelectItem();
    DescribeInputFieldValidator();
    DescribeDynamicScrollView();
    RegisterHotUpdate();
    DescribeGameMain();
    DescribeApp();
    DescribeDebugOverlays();
    DescribeSmokingTest();
}
