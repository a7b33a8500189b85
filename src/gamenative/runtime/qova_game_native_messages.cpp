// What passes between the game and the scripts: commands, events, and results that the scripts wait for.
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "src/gamenative/runtime/json_body.h"
#include "src/gamenative/runtime/qova_game_native.h"
#include "src/gamenative/runtime/qova_game_native_config.h"
#include "src/gamenative/runtime/qovagn_logger.h"
#include "src/gamenative/scripts/lua_state_manager.h"

using tessel::Format;
using Config = QOVAGameNativeConfig;
using Log = QOVAGNLogger;

namespace {

// `value` is escaped and `name` is not, so names must be plain literals. A value such as a"b comes
// out as a\"b and cannot end its field early.
std::string Field(const std::string& name, std::string_view value)
{
    return '"' + name + "\":\"" + JsonBody(value) + '"';
}

// `more` begins with its comma: the commands differ in their blanks, and scripts may compare them as texts.
void Send(std::string_view type, std::string_view content, const std::string& more = "")
{
    // UpdatePlayerLevel(12) becomes {"type":"UpdatePlayerLevel", "content":"12"}. The code that
    // CmdToGameNative answers is dropped here, so a failure shows in the log or the report and not
    // to the caller.
    QOVAGameNative::CmdToGameNative("{" + Field("type", type) + ", " + Field("content", content) + more + "}");
}

} // namespace

// -1 stands for a missing machine alone. An exception from the dispatch is logged and the answer
// is still 0, so 0 does not prove that the scripts handled the command.
int QOVAGameNative::CmdToGameNative(Text json)
{
    Log::Log(" CmdToGameNative , json: " + Log::Masked(json));
    if (!LuaStateManager::IsInitialized()) {
        Log::LogWarning("main Lua state is null");
        ReportGameNativeSDKError("QOVAGameNative.CmdToGameNative", -1, "CmdToGameNative error, main Lua state is null");
        return ERROR_CODE::UNKNOWN;
    }
    try {
        LuaStateManager::CallQOVALuaFunction("QOVAGameNativeDispatch", {json});
    } catch (...) {
        Log::LogCurrentError();
    }
    return ERROR_CODE::SUCCESS;
}

// The outcome travels as the word success or fail, and `module` precedes `shareType`, the reverse
// of the parameters.
void QOVAGameNative::ShareResult(Text shareType, Text module, bool success)
{
    Send(Config::CALL_GAMENATIVE_SHARE_RESULT, success ? "success" : "fail",
         ", " + Field("module", module) + ", " + Field("shareType", shareType));
}

void QOVAGameNative::UpdatePlayerLevel(int playerLevel)
{
    Send(Config::CALL_GAMENATIVE_UPDATE_PLAYER_LEVEL, std::to_string(playerLevel));
}

// `extraParams` travels as a string within the command even when it holds JSON, so scripts that
// want its fields must decode it a second time.
void QOVAGameNative::InformGameEvent(Text eventName, Text extraParams)
{
    Send(Config::CALL_GAMENATIVE_INFORM_GAME_EVENT, eventName, ", " + Field("extend", extraParams));
}

void QOVAGameNative::IsPopPanelAllowedResult(Text module, bool allowed, Text activityClassification)
{
    Send(Config::CALL_GAMENATIVE_IS_POP_PANEL_ALLOWED_RESULT, allowed ? "1" : "0",
         "," + Field("module", module) + "," + Field("activityClassification", activityClassification));
}

void QOVAGameNative::NotifyGameTaskCompleted(Text taskName, Text extraParams)
{
    Send(Config::CALL_GAMENATIVE_NOTIFY_GAME_TASK_COMPLETED, taskName, ", " + Field("extend", extraParams));
}

void QOVAGameNative::CallGame(Text eventName, Text message)
{
    Log::Log(" CallGame , eventName :" + eventName + ", msg: " + Log::Masked(message));
    // Empty until the game sets a handler and again after a close; the event is then reported and
    // lost, not kept for later.
    if (s_onEventDelegate)
        s_onEventDelegate(eventName, message);
    else
        ReportGameNativeSDKError("QOVAGameNative.CallGame", -1, "call game call back havn't been set.");
}

void QOVAGameNative::ExecuteLuaCallback(Text callId, uint32_t retCode, Text content, Text reportName)
{
    // Masked once for both log lines; in this method the unmasked content goes to the script call
    // alone.
    const std::string shown = Log::Masked(content);
    const std::string line =
        Format("ExecuteLuaCallback callId = {0}, retCode = {1}, content = {2} ", callId, retCode, shown);
    if (!LuaStateManager::IsInitialized()) {
        Log::LogWarning(line);
        // `reportName` must not be empty, or ReportGameNativeSDKError refuses the report.
        return ReportGameNativeSDKError(reportName, -1, "GameNativeSDK not exists !!!");
    }
    Log::Log(line);
    try {
        LuaStateManager::Release(
            LuaStateManager::CallQOVALuaFunction("GameNativeSDK.OnSDKEvent", {callId, retCode, content}));
    } catch (const std::exception& error) {
        Log::LogError(Format("回调Lua出错了, callId = {0}, retCode = {1}, content = {2}, exception = {3}", callId,
                             retCode, shown, error.what()));
        ReportGameNativeSDKError(reportName, -1, "OnSDKEvent not exists !!!");
    }
}

void QOVAGameNative::ExecuteLuaCallback(Text callId, uint32_t retCode, const tessel::Map& content, Text reportName)
{
    // The scripts get the map as JSON text.
    ExecuteLuaCallback(callId, retCode, tessel::Json::Write(content), reportName);
}
