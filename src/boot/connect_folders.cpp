/*
 * Fills the tables of callbacks through which lower folders call code in higher ones without
 * including it. Each Connect function resets one global table and then sets its entries, so
 * nothing set earlier remains. The entries look up managers when they are called, not here, so the
 * tables can be filled before those managers exist. Where a manager or component is absent, an
 * entry answers with an empty value or does nothing.
 */
#include "src/boot/connect_folders.h"

#include "src/app/app_above.h"
#include "src/app/engine_game_helper.h"
#include "src/audio/cues/cue_sheet_audio_loader.h"
#include "src/base/base_above.h"
#include "src/boot/debug_overlays.h"
#include "src/effects/blur/camera_blur.h"
#include "src/effects/scene/animation_events.h"
#include "src/effects/scene/camera_shake.h"
#include "src/hotupdate/hot_update_above.h"
#include "src/login/login_events.h"
#include "src/login/login_manager.h"
#include "src/luahost/luahost_above.h"
#include "src/luahost/script_manager.h"
#include "src/net/message/bulletin_zone_info.h"
#include "src/render/quality/lod_manager.h"
#include "src/render/render_above.h"
#include "src/resource/manifest/obb_wrapper.h"
#include "src/resource/resource_above.h"
#include "src/resource/resource_manager.h"
#include "src/resource/settings/hot_update_config.h"
#include "src/sdk/modules/qova_tools.h"
#include "src/sdk/reports/kervis_agent.h"
#include "src/sdk/reports/ua_report_helper.h"
#include "src/sdk/sdk_above.h"
#include "src/ui/core/anchor_area_panel.h"
#include "src/ui/core/bootui/ui_manager.h"
#include "src/ui/core/input/input_manager.h"
#include "src/ui/core/ui_core_above.h"
#include "src/ui/text/ui_localization_text.h"

namespace {

// Asked anew at each call, because the manager may appear, become ready or go away after the
// tables were filled.
ResourceManager* Resources() // none while there is no manager or no manifest
{
    auto* resources = BaseUtil::SingletonManager::TryGetSingleton<ResourceManager>();
    return resources && resources->IsReady() ? resources : nullptr;
}

void ConnectBase()
{
    // The assignment empties the global table and yields a reference to it, so `above` is the
    // global itself and not a copy. The other Connect functions do the same.
    auto& above = g_BaseAbove = {};
    above.m_StorageFolder = EngineGameHelper::StoragePath;
    // Reports a script error under a fixed type and name; just the message and the stack vary.
    above.m_Report = [](const std::string& message, const std::string& stack) {
        UAReportHelper::UAReportException(UAReportHelper::EXCEPTION_TYPE_LUA, "lua_exception", message, stack);
    };
    above.m_ShowBox = CSUI::UIManager::ShowException;
    above.m_FindShowException = ScriptManager::FindShowException;
}

// Without a ready ResourceManager both versions are empty optionals, which a caller can tell from
// an empty version text. The Apple check is then false and its bulletin null.
void ConnectApp()
{
    using Text = std::optional<std::string>;
    auto& above = g_AppAbove = {};
    above.m_LocalAppVersion = [] { return Resources() ? Text(Resources()->LocalAppVersion()) : Text(); };
    above.m_LocalResVersion = [] { return Resources() ? Text(Resources()->LocalManifest()->Version()) : Text(); };
    above.m_IsAppleVerify = [] { return Resources() && Resources()->IsAppleVerify; };
    above.m_AppleVerifyBulletin = [] { return Resources() ? Resources()->AppleVerifyBulletin : nullptr; };
    // The name must first parse as a LongNameCompose. A name that does not parse, or a file that
    // is not in the OBB, gives an empty path, so empty means "look elsewhere".
    above.m_FindInExpansionFile = [](const std::string& name) {
        const auto file = LongNameCompose::MakeFromString(name);
        return file && OBBWrapper::IsAssetInOBB(*file) ? OBBWrapper::GetAssetOBBAccessPath(*file) : "";
    };
    above.m_IsEnableHotUpdate = HotUpdate::HotUpdateConfig::IsEnableHotUpdate;
    // The order of arguments changes on the way: the entry takes section, key, fallback, while
    // GetConfig wants key, fallback, section. All three are strings, so the compiler would not
    // notice a mix-up.
    above.m_SdkConfig = [](const std::string& section, const std::string& key, const std::string& fallback) {
        return QOVA::QOVATools::GetConfig<std::string>(key, fallback, section);
    };
    above.m_TestCrash = [](bool isNative) { isNative ? KervisAgent::TestNativeCrash() : KervisAgent::TestJavaCrash(); };
    above.m_RaycastUI = InputHelper::RaycastUI;
    above.m_OnDefaultScreen = LODManager::OnDefaultScreen;
}

void ConnectSdk()
{
    auto& above = g_SdkAbove = {};
    // Read through a lambda so that a version set after this point is still seen.
    above.m_ProgramVersion = [] { return HotUpdate::HotUpdateConfig::s_SkerryAppVersion; };
}

void ConnectResource()
{
    auto& above = g_ResourceAbove = {};
    // Each call makes a new loader, which then belongs to the caller.
    above.m_MakeCueSheetLoader = [] { return std::make_unique<CueSheetAudioLoader>(); };
}

// Gives the script host access to input, camera shake, aircraft clip events and the FPS tool.
void ConnectLuaHost()
{
    auto& above = g_LuaHostAbove = {};
    above.m_BindPinchIn = [](InputManager::PinchListener listener) {
        // Without an InputManager the listener is dropped and not kept for later, so scripts have
        // to bind after the manager was made.
        if (InputManager::HasInstance())
            InputManager::Instance()->BindPinchInListener(std::move(listener));
    };
    above.m_BindPinchOut = [](InputManager::PinchListener listener) {
        if (InputManager::HasInstance())
            InputManager::Instance()->BindPinchOutListener(std::move(listener));
    };
    above.m_InitCameraShake = [] { CameraShakeManager::Init(); };
    above.m_DisposeCameraShake = CameraShakeManager::Dispose;
    // This entry and the two for removal and triggering look for an AircraftEventHandler on the
    // object itself. Most clip players need none, so its absence is no error.
    above.m_OnClipAdded = [](tessel::SceneObject& object, tessel::Clip* clip) {
        if (auto* handler = object.Get<AircraftEventHandler>())
            handler->OnClipAdded(clip);
    };
    above.m_OnClipRemoved = [](tessel::SceneObject& object, tessel::Clip* clip) {
        if (auto* handler = object.Get<AircraftEventHandler>())
            handler->OnClipRemoved(clip);
    };
    above.m_TriggerByTime = [](tessel::SceneObject& object, const std::string& clip, float time) {
        if (auto* handler = object.Get<AircraftEventHandler>())
            handler->TriggerByTime(clip, time);
    };
    // Each call adds another FPSTool to the root, so the caller decides how many there are.
    above.m_AddFpsTool = [](tessel::SceneObject& root) { root.Add<FPSTool>(); };
}

void ConnectRender()
{
    auto& above = g_RenderAbove = {};
    above.m_ReanchorPanels = [] { AnchorAreaPanel::onBangWidthChange(-1); }; // each finds the width itself
}

void ConnectUiCore()
{
    auto& above = g_UiCoreAbove = {};
    above.m_SetLocalizedText = UILocalizationText::SetTextOf;
    above.m_AddCameraBlur = CameraBlur::AddTo;
}

void ConnectHotUpdate()
{
    auto& above = g_HotUpdateAbove = {};
    // The return type is spelled out because the two returns, a Server and nullopt, differ in
    // type. Nothing is returned until a zone is selected.
    above.m_SelectedZone = []() -> std::optional<HotUpdateAbove::Server> {
        if (const auto zone = LoginManager::GetSelectZone())
            return HotUpdateAbove::Server{zone->domain_name, uint16_t(zone->port)};
        return std::nullopt;
    };
    above.m_LoginEventId = LoginEventArgs::EventId;
    // The cast to a reference throws std::bad_cast for an event of another class, so this may be
    // asked just about events that carry m_LoginEventId.
    above.m_ClosesLaunchUI = [](const BaseEventArgs& event) {
        return dynamic_cast<const LoginEventArgs&>(event).EventType == LoginEventType::CloseLaunchUI;
    };
}

} // namespace

// Each function fills a table of its own and reads none of the others, so their order does not
// matter. The call has to come before lower folders use their tables, and a repeated call sets the
// same entries again.
void ConnectFolders()
{
    ConnectBase();
    ConnectApp();
    ConnectSdk();
    ConnectResource();
    ConnectLuaHost();
    ConnectRender();
    ConnectUiCore();
    ConnectHotUpdate();
}
