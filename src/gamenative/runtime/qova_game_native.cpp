// Start, restart and close, and what is reported of them.
#include "src/gamenative/runtime/qova_game_native.h"

#include "engine/assets/builtin_store.h"
#include "engine/core/main_thread.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/device/application.h"
#include "engine/ui/font.h"
#include "src/gamenative/runtime/asset_manager.h"
#include "src/gamenative/runtime/loom.h"
#include "src/gamenative/runtime/native_component.h"
#include "src/gamenative/runtime/panel_components.h"
#include "src/gamenative/runtime/panel_manager.h"
#include "src/gamenative/runtime/qovagn_logger.h"
#include "src/gamenative/scripts/lua_state_manager.h"

using tessel::Format;
using Log = QOVAGNLogger;

namespace {

constexpr const char* kUserDataStep = "game_native_user_data_set";
constexpr const char* kStartStep = "game_native_sdk_started";

// Any thread.
void HandToScripts(const char* callback, const char* textName, uint32_t code, const char* seq_id,
                   const char* text) noexcept
{
    // The task runs after this function has returned, so it gets copies of its own. Null becomes
    // an empty text, because a std::string cannot be built from null.
    std::string id = seq_id ? seq_id : "", content = text ? text : "";
    Log::Log(Format("{0} code = {1}, seq_id = {2}, {3} = {4}", callback, code, id, textName, Log::Masked(content)));
    // `callback` goes along as a bare pointer, so callers must pass a literal. The line above is
    // written at once, on the calling thread: an answer is logged even if a close drops it from
    // the queue.
    Loom::QueueOnMainThread([callback, code, id = std::move(id), content = std::move(content)] {
        QOVAGameNative::ExecuteLuaCallback(id, code, content, std::string("QOVAGameNative.") + callback);
    });
}

void OnPostCallback(uint32_t code, const char* seq_id, const char* resp)
{
    HandToScripts("OnPostCallback", "resp", code, seq_id, resp);
}

void OnDownloadCallback(uint32_t code, const char* seq_id, const char* file_path)
{
    HandToScripts("OnDownloadCallback", "file_path", code, seq_id, file_path);
}

void UnregisterCallbacks()
{
    // A throw ends here, so that InternalClose goes on to the panels, the assets and the machine.
    try {
        NativeComponent::SetPostCallback(nullptr);
        NativeComponent::SetDownloadCallback(nullptr);
    } catch (const std::exception& error) {
        Log::LogError(Format("------------CloseLuaVM Exception error is {0}", error.what()));
    }
}

// The panels hold on to their pictures until the end of the frame, which may be yet to begin.
void UnloadUnusedWhenPanelsAreGone()
{
    tessel::MainThread::Post([] { tessel::MainThread::Post(tessel::BuiltinStore::UnloadUnused); });
}

} // namespace

// The order counts: the native library is handed the machine's raw handle, so the machine comes
// first, and both callbacks stand before the frame's scripts run. The answer is that of
// UpdateHost: a blank host gives 3, UPDATEHOST_ERROR, though the machine is up and Start would
// work.
int QOVAGameNative::Init(Text host, bool isTest, Text defaultActivityName)
{
    Log::Log(" Init : QOVAGameNative SDK " + defaultActivityName);
    // Checked before anything is made, so a refusal leaves no object behind and keeps the name of
    // an earlier Init.
    if (defaultActivityName.empty()) {
        Log::LogError("defaultActivityName is null or empty.");
        return ERROR_CODE::INVALID_ARGS;
    }
    // On a restart the argument is this very field; assigning a string to itself leaves it as it
    // is. The same holds for the host in UpdateHost.
    _defaultActivityName = defaultActivityName;
    GetGameNativeObject()->KeepAcrossScenes();
    AssetManager::Init();
    PanelManager::Init();
    TextManager::GetFont = GetFont;
    LuaStateManager::Initialize();
    NativeComponent::Init(LuaStateManager::RawHandle());
    NativeComponent::SetPostCallback(OnPostCallback);
    NativeComponent::SetDownloadCallback(OnDownloadCallback);
    AssetManager::LoadFrameAssetBundle();
    LuaStateManager::DoFile("GameNativeMain");
    try {
        LuaStateManager::CallQOVALuaFunction("GameNativeSDK.SetEngineName", {"Tessel"});
    } catch (const std::exception& error) {
        Log::LogWarning(Format("The scripts cannot be told the engine's name: {0}", error.what()));
        throw;
    }
    ReportGameNativeSDKEvent(SDKEventStep::kGameNativeSDKInitialized, "game_native_sdk_initialised", true, 0, "");
    return UpdateHost(host, isTest);
}

int QOVAGameNative::UpdateHost(Text host, bool isTest)
{
    // Both refusals come before the cache is written, so a restart goes on with the last host that
    // passed them.
    if (host.find_first_not_of(" \t\r\n\v\f") == host.npos) {
        Log::LogWarning("host can not be empty, use default host value");
        return ERROR_CODE::UPDATEHOST_ERROR;
    }
    if (!LuaStateManager::IsInitialized()) {
        Log::LogWarning("call lua function [GameNativeConfig.UpdateHost] failed. s_lua is null");
        return ERROR_CODE::UPDATEHOST_ERROR;
    }
    cacheHost = host;
    cacheIsTest = isTest;
    Log::Log(Format("ready to call lua function [GameNativeConfig.UpdateHost] and host = {0}, {1} in test environment",
                    host, isTest ? "is" : "is not"));
    // An error raised inside the script function does not arrive here, nor does a missing
    // GameNativeConfig; the catch is for something in the function's place that cannot be called,
    // such as UpdateHost = true.
    try {
        LuaStateManager::CallQOVALuaFunction("GameNativeConfig.UpdateHost", {host, isTest});
    } catch (const std::exception& error) {
        Log::LogWarning(Format("call lua function [GameNativeConfig.UpdateHost] failed.{0}", error.what()));
        return ERROR_CODE::UPDATEHOST_ERROR;
    }
    return ERROR_CODE::SUCCESS;
}

int QOVAGameNative::SetUserData(QOVAUserData userData)
{
    // Tells the native side twice, as a failed step and as an error, both with code 1, which is
    // also the value of NOT_INITIALIZE.
    auto fail = [](Text message, Text extra) {
        ReportGameNativeSDKEvent(SDKEventStep::kGameNativeUserDataSet, kUserDataStep, false, 1, message);
        ReportGameNativeSDKError("QOVAGameNative.SetUserData", 1, message, extra);
        return ERROR_CODE::NOT_INITIALIZE;
    };
    if (!LuaStateManager::IsInitialized())
        return fail("----------QOVAGameNative SetUserData error, s_lua is null", "");
    // Below 1 counts as not set: on Windows 0 becomes 5. On a platform that GetPlatform does not
    // know it becomes -1.
    if (userData.os < 1)
        userData.os = GetPlatform();
    // Kept before the call, so that a restart brings this user back even when the call below
    // throws.
    cacheUserData = std::move(userData);
    try {
        LuaStateManager::CallQOVALuaFunction("GameNativeSDK.SetUserData", {tessel::Json::WriteRecord(cacheUserData)});
    } catch (const std::exception& error) {
        const std::string message = Format(
            "----------QOVAGameNative SetUserData error, GameNativeSDK.SetUserData not a function. {0}", error.what());
        Log::LogWarning(message);
        fail(message, "extra");
        throw;
    }
    ReportGameNativeSDKEvent(SDKEventStep::kGameNativeUserDataSet, kUserDataStep, true, 0, "");
    return ERROR_CODE::SUCCESS;
}

int QOVAGameNative::Start()
{
    // The error's name tells the two failures apart: QOVAGameNative.Start without a machine,
    // QOVAGameNative::Start when the call threw. Unlike SetUserData, Start turns the exception
    // into a code.
    auto fail = [](Text errorName, Text message) {
        ReportGameNativeSDKEvent(SDKEventStep::kGameNativeSDKStarted, kStartStep, false, 1, message);
        ReportGameNativeSDKError(errorName, 1, message);
        return ERROR_CODE::NOT_INITIALIZE;
    };
    if (!LuaStateManager::IsInitialized())
        return fail("QOVAGameNative.Start", "----------QOVAGameNative Start error, s_lua is null");
    Log::Log(" Start : game call GameNativeSDK to start running business logic");
    try {
        LuaStateManager::CallQOVALuaFunction("GameNativeSDK.Start", {_defaultActivityName});
    } catch (const std::exception& error) {
        const std::string message = "----------QOVAGameNative Start error, GameNativeSDK.Start not a function";
        Log::LogWarning(message + ". " + error.what());
        return fail("QOVAGameNative::Start", message);
    }
    ReportGameNativeSDKEvent(SDKEventStep::kGameNativeSDKStarted, kStartStep, true, 0, "");
    return ERROR_CODE::SUCCESS;
}

void QOVAGameNative::RestartLuaVM()
{
    Log::LogWarning(Format("----------Restart LuaVM Begin--- retry count {0}", s_restartCounter));
    // The count goes up when a restart is asked for, whether or not it succeeds: calls with 0, 1
    // and 2 pass, the fourth finds 3 and is refused until ForgetGame sets it back.
    if (s_restartCounter >= GAME_NATIVE_MAX_RESTART)
        return Log::LogError("----------RestartLuaVM reached GAME_NATIVE_MAX_RESTART");
    ++s_restartCounter;
    // Queued, because the caller may be a script, and Restart destroys the machine it runs in.
    Loom::QueueOnMainThread(Restart);
}

// Skips ForgetGame and Loom::CloseQueue, so handlers, fonts, the count and waiting answers pass to
// the new machine. The codes of Init, SetUserData and Start are not looked at, so a refused host
// does not stop the rest; an exception does.
void QOVAGameNative::Restart()
{
    try {
        InternalClose();
        Init(cacheHost, cacheIsTest, _defaultActivityName);
        SetUserData(cacheUserData);
        Start();
        Log::LogWarning("----------Restart LuaVM Finish---");
    } catch (const std::exception& error) {
        Log::LogError(Format("------------RestartLuaVM Exception error is {0}", error.what()));
    }
}

int QOVAGameNative::CloseLuaVM()
{
    Log::LogWarning("-----------Close LuaVM!!!");
    // Here lies the difference from a restart: the game must register its handlers and fonts anew,
    // and CloseQueue drops the tasks that still wait.
    ForgetGame();
    InternalClose();
    Loom::CloseQueue();
    UnloadUnusedWhenPanelsAreGone();
    return ERROR_CODE::SUCCESS;
}

// The sound and item handlers and the cached user stay; EndOfRun drops these too.
void QOVAGameNative::ForgetGame()
{
    s_restartCounter = 0;
    s_onEventDelegate = nullptr;
    s_funcAddWidgetToNode = nullptr;
    s_getAccountTokensDelegate = nullptr;
    s_getCurrencyDelegate = nullptr;
    s_defaultCurrency.clear();
    _fontDict.clear();
}

void QOVAGameNative::InternalClose()
{
    UnregisterCallbacks(); // first: no answer may meet a runtime that is half gone
    PanelManager::DestroyAll();
    AssetManager::RemoveCacheAsset();
    LuaStateManager::Destory();
    // Not at the end of the frame: until then its dispatcher would run beside that of a restart.
    tessel::DestroyNow(s_gameNativeObject.Get());
}

void QOVAGameNative::EndOfRun()
{
    if (LuaStateManager::IsInitialized())
        UnregisterCallbacks();
    Loom::CloseQueue();
    LuaStateManager::EndOfRun();
    // Init forgets the panels without destroying them or logging, unlike DestroyAll.
    PanelManager::Init();
    AssetManager::Init();
    ForgetGame();
    _playSoundDelegate = nullptr;
    _showItemDelegate = nullptr;
    _showItemIconDelegate = nullptr;
    cacheUserData = {};
}

// An empty reference is filled, be the name new or its font destroyed since; a font that still
// lives is not replaced.
void QOVAGameNative::AddFont(tessel::Font* font)
{
    if (!font)
        Log::LogError("QOVAGameNative::SetFont failed, the font is null");
    else if (tessel::Ref<tessel::Font>& known = _fontDict[font->GetName()]; !known)
        known = font;
}

void QOVAGameNative::AddFont(const std::vector<tessel::Font*>& fonts)
{
    if (fonts.empty())
        Log::LogError("Call SetFont failed, the array of font is null");
    for (tessel::Font* font : fonts)
        AddFont(font);
}

tessel::Font* QOVAGameNative::GetFont(Text name)
{
    const auto found = _fontDict.find(name);
    if (found == _fontDict.end())
        return nullptr;
    // The game may have unloaded it since: a panel in another font is better than one without texts.
    return found->second ? found->second.Get() : tessel::Font::Find(tessel::Font::kBuiltin);
}

int QOVAGameNative::GetPlatform()
{
    switch (tessel::Application::GetPlatform()) {
    case tessel::Platform::Android:
        return 1;
    case tessel::Platform::IPhone:
        return 2;
    case tessel::Platform::Windows:
        return 5;
    case tessel::Platform::MacOs:
        return 7;
    default:
        return -1;
    }
}

tessel::SceneObject* QOVAGameNative::GetGameNativeObject()
{
    // The reference is empty before the first call and after InternalClose has destroyed the
    // object, so the next Init gets a fresh Loom.
    if (!s_gameNativeObject) {
        s_gameNativeObject = new tessel::SceneObject(GAMENATIVE_OBJECT_NAME);
        s_gameNativeObject->Add<Loom>();
        s_gameNativeObject->KeepAcrossScenes();
    }
    return s_gameNativeObject.Get();
}

void QOVAGameNative::GetFramePath(void (*callback)(const char*))
{
    try {
        NativeComponent::GetFramePath(callback);
    } catch (const std::exception& error) {
        Log::LogError(Format("GetFramePath error,detail is {0}", error.what()));
    }
}

void QOVAGameNative::ReportGameNativeSDKEvent(SDKEventStep step, Text step_name, bool result, int error_code,
                                              Text error_msg)
{
    if (step_name.empty())
        return Log::LogError("Failed to call ReportGameNativeSDKEvent , step_name is invalid");
    // Nothing thrown may leave here: reports are also sent from failure paths, where a second
    // exception would hide the first.
    try {
        NativeComponent::ReportEvent(static_cast<int32_t>(step), step_name.c_str(), result, error_code,
                                     error_msg.c_str());
    } catch (...) {
        Log::LogCurrentError();
    }
}

void QOVAGameNative::ReportGameNativeSDKError(Text error_name, int error_code, Text error_msg, Text extra_json)
{
    if (error_name.empty() || error_msg.empty())
        return Log::LogError(Format("Failed to call ReportGameNativeSDKError , {0} is invalid",
                                    error_name.empty() ? "error_name" : "error_msg"));
    try {
        NativeComponent::ReportError(error_name.c_str(), error_code, error_msg.c_str(), extra_json.c_str());
    } catch (...) {
        Log::LogCurrentError();
    }
}
