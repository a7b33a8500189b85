/*
 * Connects the game with the scripted login and account windows. Init starts the runtime and
 * registers OnGameNativeEvent, which turns the runtime's named events and their JSON into typed
 * ones; CallOVEvent hands these to the observers. The way back is short: the panel methods send
 * fixed JSON commands. GN_READY is held until both of its halves have come, which is_cdn_asset and
 * _gnparam remember between events. SetUIRoot has to come before a window opens, since widgets are
 * refused without a root.
 */
#include "src/gamenative/orrinvale.h"

#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/font.h"
#include "engine/ui/ui_transform.h"
#include "src/gamenative/orrinvale_report.h"
#include "src/gamenative/panel_event_params.h"
#include "src/gamenative/runtime/qova_game_native.h"
#include "src/gamenative/runtime/qova_game_native_config.h"
#include "src/gamenative/runtime/qovagn_logger.h"
#include "src/gamenative/scripts/lua_state_manager.h"
#include "src/sdk/modules/qova_api.h"

#include <algorithm>

using QOVA::QOVAAPI, tessel::Json;
using Log = QOVAGNLogger;

namespace {

// The commands below spell the same name in their "content"; events of other modules are ignored
// by comparing with it.
constexpr std::string_view kModule = "QOVAGN_Orrinvale";

// Set from the beginning of Init until Close, EndOfRun or a failed start. While it is set, another
// Init only raises GN_REPEAT.
bool _init = false;
tessel::Ref<tessel::SceneObject> _uiRoot;

// GN_READY needs two events of the scripts, in either order.
std::optional<bool> is_cdn_asset;               // of the runtime's: true when it is ready, false after its error
// Both halves are emptied when GN_READY is raised, so the next one needs both again. A half that
// comes twice before that replaces its earlier value.
std::optional<GNPanelReadyEventParam> _gnparam; // of this plugin's module

void Raise(OVEventType type, std::string extraJson = "")
{
    OrrinvaleEvent::CallOVEvent({type, std::move(extraJson)});
}

// The outcome is "1" for a ready runtime, "2" for its error, "3" when it is disabled and "-1" when
// it could not be set up.
void ReportEndOfLoading(const std::string& json, const char* outcome)
{
    OrrinvaleReport::ReportStep(ReportStep::EndLoadAssets, json, OrrinvaleReport::TimeStamp(), outcome);
}

void SetAccountInfo(const std::string& language)
{
    QOVAAPI::SetAccountInfo(OrrinvaleDefine::ChannelName, OrrinvaleDefine::ChannelId, language,
                            OrrinvaleDefine::AccountPlatType, "{}");
}

bool AddWidgetToRoot(const std::string&, tessel::SceneObject* widget, const std::string&)
{
    // False means that the widget was not moved. A hidden root, in contrast, brings only a
    // warning, and the widget is still attached.
    if (!_uiRoot) {
        Log::LogError("There is no place for " + widget->GetName() + ": call Orrinvale.SetUIRoot first");
        return false;
    }
    if (!_uiRoot->IsActiveInHierarchy()) // that of the login is, once the player is in the game
        Log::LogWarning("Nobody sees " + widget->GetName() + ": the object given to Orrinvale.SetUIRoot is hidden");
    // Its distances from its anchors stay as they are.
    auto* rect = widget->Get<tessel::UiTransform>();
    // Both values must be read before SetParent, which may change them, and are written back after
    // it. A widget without a UiTransform is only given its new parent.
    const tessel::Vec2 position = rect ? rect->GetAnchoredPosition() : tessel::Vec2(0);
    const tessel::Vec2 size = rect ? rect->GetSizeDelta() : tessel::Vec2(0);
    widget->GetTransform()->SetParent(_uiRoot->GetTransform(), true);
    if (rect) {
        rect->SetAnchoredPosition(position);
        rect->SetSizeDelta(size);
    }
    return true;
}

// Gives false both for an error code and for an exception, so Init has one way to handle a
// failure. The callbacks are set last, and thus not by an attempt that failed, but still before
// Init calls Start, so that events sent during the start find them.
bool StartRuntime(const std::string& host, const QOVAUserData& userData, const std::vector<tessel::Font*>& fonts,
                  bool isTest)
{
    try {
        if (QOVAGameNativeAPI::Init(host, isTest, OrrinvaleDefine::DefaultActivity) != ERROR_CODE::SUCCESS)
            return false;
        QOVAGameNativeAPI::AddFont(fonts);
        QOVAGameNativeAPI::SetUserData(userData);
    } catch (...) {
        Log::LogCurrentError();
        return false;
    }
    QOVAGameNativeAPI::SetEventDelegate(Orrinvale::OnGameNativeEvent);
    QOVAGameNativeAPI::SetAddWidgetToNodeCallback(AddWidgetToRoot);
    return true;
}

void RaiseWhenReady()
{
    // Tests whether the values are there, not what they are: an is_cdn_asset of false, left by the
    // runtime's error, passes as well. If the module reports first, _gnparam waits; the error
    // event then stores false, and GN_READY goes out with is_cdn_asset false in its JSON.
    if (!is_cdn_asset || !_gnparam)
        return;
    // Both are emptied before the event is raised, so an observer that causes further events from
    // its handler does not set off the same GN_READY again.
    GNPanelReadyEventParam ready = *std::exchange(_gnparam, std::nullopt);
    ready.extraParams.is_cdn_asset = *std::exchange(is_cdn_asset, std::nullopt);
    Raise(OVEventType::GN_READY, Json::WriteRecord(ready));
}

void NoteRuntimeOutcome(const std::string& json, const char* outcome)
{
    ReportEndOfLoading(json, outcome);
    Log::Log(std::string("====== On CALL_GAME_ON_GAME_NATIVE_SDK_READY ") + outcome);
}

void OnReadyAsset(const std::string& json)
{
    // The JSON is masked before it goes into the log.
    Log::Log("OnReadyAsset assetInfoJson:" + Log::Masked(json));
    std::string reason;
    auto ready = Json::Read<GNPanelReadyEventParam>(json, &reason);
    if (!ready)
        Log::LogError("On OnReadyAsset Error. msg:" + reason);
    else if (ready->module == kModule)
        _gnparam = std::move(ready);
    // Does nothing after an unreadable text or another module's event, as at least one half is
    // then missing.
    RaiseWhenReady();
}

// Takes the parameters of both the created and the closed event, which share the fields read here.
// A window with any other name raises nothing.
template <class Param>
void RaiseForWindow(const Param& event, OVEventType ofLogin, OVEventType ofAccountCenter)
{
    if (event.module != kModule)
        return;
    if (event.extraParams.panel_name == "AuthWindow")
        Raise(ofLogin);
    else if (event.extraParams.panel_name == "AccountSettingWindow")
        Raise(ofAccountCenter);
}

void OnPanelCreated(const std::string& json)
{
    std::string reason;
    if (const auto created = Json::Read<GNPanelCreatedEventParam>(json, &reason))
        RaiseForWindow(*created, OVEventType::OPEN_LOGIN, OVEventType::OPEN_ACCOUNT_CENTER);
    else
        Log::LogError("On CALL_GAME_ON_PANEL_CREATED Error. msg:" + reason);
}

void OnPanelClosed(const std::string& json)
{
    std::string reason;
    // Returns when the text could be read; what follows is the failure alone.
    if (const auto closed = Json::Read<GNPanelCloseEventParam>(json, &reason))
        return RaiseForWindow(*closed, OVEventType::CLOSE_LOGIN, OVEventType::CLOSE_ACCOUNT_CENTER);
    Log::LogError("On CALL_GAME_ON_PANEL_CLOSED Error. msg:" + reason);
    // OnPanelCreated only logs the same failure, so of the two just the closing can throw out of
    // OnGameNativeEvent.
    throw std::runtime_error(reason); // to the script that sent it
}

} // namespace

void OrrinvaleEvent::CallOVEvent(const OVBaseEventResult& result)
{
    // Those that are added meanwhile wait for the next event; those that are removed may be gone, and are not called.
    for (const OnOVEventResultHandler& handler : std::vector(OVBaseEvents)) {
        // The loop runs over a copy, so a handler may add or remove observers meanwhile; the
        // search in the real list notices removals. If the first of two handlers removes the
        // second, the second is skipped at once.
        if (!handler || std::ranges::find(OVBaseEvents, handler) == OVBaseEvents.end())
            continue;
        try {
            // Caught for each handler separately: one that throws is logged with its traceback,
            // and those after it are still called.
            handler(result);
        } catch (...) {
            const std::exception_ptr error = std::current_exception();
            tessel::Log::Write(tessel::LogKind::Error, tessel::TextOf(error), tessel::TracebackOf(error));
        }
    }
}

void Orrinvale::Init(const std::string& host, const QOVAUserData& userData, const std::vector<tessel::Font*>& fonts,
                     bool isTest)
{
    // The flag is set before anything else happens, so an Init called from within this one is also
    // answered with GN_REPEAT.
    if (std::exchange(_init, true))
        return Raise(OVEventType::GN_REPEAT);
    // A half left from an earlier run would otherwise pair with the first event of this one and
    // raise GN_READY too early.
    is_cdn_asset.reset();
    _gnparam.reset();
    Log::Log(tessel::Format("OV plugin version:{0}", Version));
    // Asked for, but these windows exist under one name only.
    QOVAAPI::GetConfig<std::string>(DefaultActivityKey, OrrinvaleDefine::DefaultActivity, "QOVA");
    // Clearing the flag allows another Init. This path leaves before the account information is
    // set.
    if (!StartRuntime(host, userData, fonts, isTest)) {
        ReportEndOfLoading("", "-1");
        _init = false;
        return;
    }
    if (QOVAGameNativeAPI::Start() == ERROR_CODE::SUCCESS)
        OrrinvaleReport::ReportStep(ReportStep::StartLoadAssets, "", OrrinvaleReport::TimeStamp(), "");
    else
        _init = false;
    // Reached even when Start failed. "en" holds until SetLanguage sends another.
    SetAccountInfo("en");
}

bool Orrinvale::IsStarted()
{
    // Asks the scripts only after a successful Init, thanks to the order of the two conditions.
    return _init && LuaStateManager::HasFunction("GameNativeSDK.Start"); // the runtime skips a missing one silently
}

void Orrinvale::Close()
{
    // The observers stay registered, so they also hear a later Init; EndOfRun is what drops them.
    QOVAGameNativeAPI::Close();
    _init = false;
}

void Orrinvale::EndOfRun()
{
    _init = false;
    OrrinvaleEvent::OVBaseEvents.clear();
}

void Orrinvale::SetLanguage(const std::string& language)
{
    SetAccountInfo(language);
    // Works on a copy of the cached data, so that all its other fields are sent again unchanged.
    QOVAUserData userData = QOVAGameNative::CacheUserData();
    userData.langType = language;
    QOVAGameNativeAPI::SetUserData(std::move(userData));
}

void Orrinvale::SetUIRoot(tessel::SceneObject* root)
{
    _uiRoot = root;
}

void Orrinvale::OpenLoginPanel()
{
    // Only sends the command. OPEN_LOGIN is raised later, when the runtime reports that a window
    // named AuthWindow was created.
    QOVAGameNativeAPI::CmdToGameNative(R"({"type":"Open", "content":"QOVAGN_Orrinvale", "panel":"auth"})");
}

void Orrinvale::OpenAccountCenter()
{
    // As with the login, OPEN_ACCOUNT_CENTER follows with the created event of
    // AccountSettingWindow.
    QOVAGameNativeAPI::CmdToGameNative(R"({"type":"Open", "content":"QOVAGN_Orrinvale", "panel":"account_setting"})");
}

void Orrinvale::AutoLogin()
{
    QOVAGameNativeAPI::CmdToGameNative(R"({"type":"AutoLogin", "content":"QOVAGN_Orrinvale", "parentPath":""})");
}

void Orrinvale::QueryBindRewardStatus(const std::string& event_id)
{
    QOVAAPI::QueryBindRewardStatus(event_id);
}

void Orrinvale::SendBindReward(const std::string& event_id, const std::string& extraJson)
{
    QOVAAPI::SendBindReward(event_id, extraJson);
}

void Orrinvale::AddOVEventObserver(OrrinvaleEvent::OnOVEventResultHandler handler)
{
    // One of a closed script machine would keep what is left of that machine.
    std::erase_if(OrrinvaleEvent::OVBaseEvents, [](const auto& other) { return !other; });
    // Duplicates are kept: a handler added twice is called twice for each event.
    OrrinvaleEvent::OVBaseEvents.push_back(std::move(handler));
}

void Orrinvale::RemoveOVEventObserver(const OrrinvaleEvent::OnOVEventResultHandler& handler)
{
    auto& handlers = OrrinvaleEvent::OVBaseEvents;
    // Removes one registration only, so a handler that was added twice needs two calls. An unknown
    // handler changes nothing.
    if (const auto first = std::ranges::find(handlers, handler); first != handlers.end())
        handlers.erase(first);
}

// The runtime's delegate, also open to scripts. Names that match no branch are ignored without a
// message.
void Orrinvale::OnGameNativeEvent(const std::string& eventName, const std::string& json)
{
    using Config = QOVAGameNativeConfig;
    const bool isReady = eventName == Config::CALL_GAME_ON_GAME_NATIVE_SDK_READY;
    if (isReady || eventName == Config::CALL_GAME_ON_GAME_NATIVE_SDK_ERROR) {
        NoteRuntimeOutcome(json, isReady ? "1" : "2");
        // Stores a value in both cases, and that value alone tells the observers whether the
        // runtime succeeded.
        is_cdn_asset = isReady;
        RaiseWhenReady();
    } else if (eventName == Config::CALL_GAME_ON_GAME_NATIVE_SDK_DISABLED) {
        // Leaves is_cdn_asset as it was, so being disabled does not count as a half of GN_READY;
        // observers get GN_DISABLED instead.
        NoteRuntimeOutcome(json, "3");
        Raise(OVEventType::GN_DISABLED);
    } else if (eventName == Config::CALL_GAME_ON_PANEL_READY) {
        Log::Log("====== On CALL_GAME_ON_PANEL_READY ======");
        OnReadyAsset(json);
    } else if (eventName == Config::CALL_GAME_ON_PANEL_CREATED) {
        OnPanelCreated(json);
    } else if (eventName == Config::CALL_GAME_ON_PANEL_CLOSED) {
        OnPanelClosed(json);
    }
}

// Describes the types under the names that scripts use, so renaming a text here breaks those
// scripts even though the C++ still compiles. IsStarted and EndOfRun are not described and stay
// with native callers.
void DescribeOrrinvale()
{
    using tessel::Describe;
    Describe<OVEventType>("OVEventType")
        .Constant("DEFAULT", OVEventType::DEFAULT)
        .Constant("GN_REPEAT", OVEventType::GN_REPEAT)
        .Constant("GN_DISABLED", OVEventType::GN_DISABLED)
        .Constant("GN_READY", OVEventType::GN_READY)
        .Constant("OPEN_LOGIN", OVEventType::OPEN_LOGIN)
        .Constant("CLOSE_LOGIN", OVEventType::CLOSE_LOGIN)
        .Constant("OPEN_ACCOUNT_CENTER", OVEventType::OPEN_ACCOUNT_CENTER)
        .Constant("CLOSE_ACCOUNT_CENTER", OVEventType::CLOSE_ACCOUNT_CENTER);
    Describe<OVBaseEventResult>("OVBaseEventResult")
        .New<OVEventType, std::string>()
        .Data("ovEventType", &OVBaseEventResult::ovEventType)
        .Data("extraJson", &OVBaseEventResult::extraJson);
    // A pointer to a function carries no default arguments, so the "{}" for the last parameter of
    // SendBindReward has to be given here.
    Describe<Orrinvale>("Orrinvale")
        .Constant("Version", Orrinvale::Version)
        .Constant("DefaultActivityKey", Orrinvale::DefaultActivityKey)
        .Static("Init", &Orrinvale::Init)
        .Static("SetLanguage", &Orrinvale::SetLanguage)
        .Static("SetUIRoot", &Orrinvale::SetUIRoot)
        .Static("Close", &Orrinvale::Close)
        .Static("OnGameNativeEvent", &Orrinvale::OnGameNativeEvent)
        .Static("OpenLoginPanel", &Orrinvale::OpenLoginPanel)
        .Static("OpenAccountCenter", &Orrinvale::OpenAccountCenter)
        .Static("AutoLogin", &Orrinvale::AutoLogin)
        .Static("QueryBindRewardStatus", &Orrinvale::QueryBindRewardStatus)
        .Static("SendBindReward", &Orrinvale::SendBindReward, tessel::Defaults("{}"))
        .Static("AddOVEventObserver", &Orrinvale::AddOVEventObserver)
        .Static("RemoveOVEventObserver", &Orrinvale::RemoveOVEventObserver);
}
