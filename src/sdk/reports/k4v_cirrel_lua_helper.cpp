/*
 * Passes events, crash notes, exceptions and funnel steps from scripts on to QOVAAPI, reads texts
 * and numbers out of script maps, and describes these calls to the script engine. The helper keeps
 * no state between calls. Its crash callback answers the crash library's questions with fixed
 * texts. Events go straight to QOVAAPI, so the configuration rows and the switch that
 * UAReportHelper consults are not asked here.
 */
#include "src/sdk/reports/k4v_cirrel_lua_helper.h"

#include "src/sdk/modules/qova_api.h"

using QOVA::QOVAAPI;

// Question 1012, ExtraMessage, gives "this is extra message.". An unknown number gives an empty
// text, which adds nothing when KervisAgent joins the answers of its callbacks.
std::string K4VCirrelLuaHelper::CrashCallBack::OnCrashBaseRetEvent(int32_t methodId, int32_t)
{
    switch (methodId) {
    case ExtraData:
        return "this is extra data.";
    case ExtraMessage:
        return "this is extra message.";
    case SetLogPath:
        return "this is set log path.";
    case LogUploadResult:
        return "this is log upload result.";
    default:
        return "";
    }
}

void K4VCirrelLuaHelper::ReportEvent(const std::string& eventName, const UAReportHelper::Params& param,
                                     const std::string& specificChannel, const std::string& extraJson)
{
    QOVAAPI::ReportEvent(eventName, param.OrEmpty(), specificChannel, extraJson);
}

std::shared_ptr<QOVA::QOVALocalNotification> K4VCirrelLuaHelper::GetVORSKLocalNotification(const std::string& json)
{
    return std::make_shared<QOVA::QOVALocalNotification>(json);
}

std::string K4VCirrelLuaHelper::GetStringInJsonMap(const tessel::Map& map, const std::string& key)
{
    QOVA::Text text;
    if (const tessel::Value* value = map.Find(key))
        QOVA::mapper::To(*value, text);
    // With a missing key, text never received a value, and value_or makes that an empty text.
    return text.value_or("");
}

// The number is read from a text: "42" gives 42. With a def_value of 7, a missing key or an empty
// text gives 7.
int64_t K4VCirrelLuaHelper::GetLongInJsonMap(const tessel::Map& map, const std::string& key, int64_t def_value)
{
    int64_t number = def_value;
    if (const std::string text = GetStringInJsonMap(map, key); !text.empty())
        QOVA::mapper::To(text, number);
    return number;
}

void K4VCirrelLuaHelper::ReportCrashAssistLog(const std::string& tag, const std::string& info)
{
    QOVAAPI::LogCrashInfo(QOVA::QOVACrashLevel::LogLevelInfo, tag, info);
}

void K4VCirrelLuaHelper::SetCrashAssistInfo(const std::string& key, const std::string& value)
{
    QOVAAPI::SetCrashUserValue(key, value);
}

// Goes out as type 6, since the exception types count on from 3.
void K4VCirrelLuaHelper::ReportLuaException(const std::string& crashName, const std::string& info,
                                            const std::string& stack, const UAReportHelper::Params& extraInfo)
{
    QOVAAPI::ReportException(UAReportHelper::EXCEPTION_TYPE_LUA, crashName, info, stack, extraInfo);
}

// Goes out as type 4. Scripts are not given this method, only the one for Lua exceptions.
void K4VCirrelLuaHelper::ReportCSException(const std::string& crashName, const std::string& info,
                                           const std::string& stack, const UAReportHelper::Params& extraInfo)
{
    QOVAAPI::ReportException(UAReportHelper::EXCEPTION_TYPE_CS, crashName, info, stack, extraInfo);
}

// The scene's name is not passed on: a call closes the session, whichever scene begins.
void K4VCirrelLuaHelper::RecordNewScene(const std::string&)
{
    QOVAAPI::MarkSessionClosed();
}
void K4VCirrelLuaHelper::ReportNetLatency(int32_t latencyMs)
{
    QOVAAPI::PostNetworkLatencyInSession(latencyMs);
}

// Login and Pay have calls of their own in QOVAAPI and return from within the switch. Other values
// leave it and are sent as steps of a custom event.
void K4VCirrelLuaHelper::ReportFunnelStepEvent(FunnelStepEvents evt, uint32_t step, const std::string& stepName,
                                               bool result, int32_t errorCode, const std::string& extraJson)
{
    switch (evt) {
    case FunnelStepEvents::Login:
        return QOVAAPI::ReportLoginStep(step, stepName, result, errorCode, extraJson);
    case FunnelStepEvents::Pay:
        return QOVAAPI::ReportPayStep(step, stepName, result, errorCode, extraJson);
    default:
        break;
    }
    // Test1 goes by its name. A value outside the enum, say 7, is still reported, under the name
    // "7".
    const std::string name = evt == FunnelStepEvents::Test1 ? "Test1" : std::to_string(static_cast<int32_t>(evt));
    QOVAAPI::ReportCustomEventStep(name, step, stepName, result, errorCode, extraJson);
}

void DescribeCirrelLuaHelper()
{
    tessel::Describe<VORSKStatus>("VORSKStatus")
        .Constant("VS_None", VORSKStatus::VS_None)
        .Constant("VS_Inland", VORSKStatus::VS_Inland)
        .Constant("VS_International", VORSKStatus::VS_International);
    using K = K4VCirrelLuaHelper;
    tessel::Describe<K::FunnelStepEvents>("K4VCirrelLuaHelper.FunnelStepEvents")
        .Constant("Login", K::FunnelStepEvents::Login)
        .Constant("Pay", K::FunnelStepEvents::Pay)
        .Constant("Test1", K::FunnelStepEvents::Test1);
    // Static entries are called on the class itself. Those added with Method need an object, which
    // scripts create by way of New.
    tessel::Describe<K>("K4VCirrelLuaHelper")
        .New<>()
        .StaticProperty("VorskStatus", &K::VorskStatus)
        .Static("ReportEvent", &K::ReportEvent)
        .Static("GetVORSKLocalNotification", &K::GetVORSKLocalNotification)
        .Static(
            "GetIPAddrByURL",
            +[](const std::string& /*url*/) { return std::string(); }) // the service behind it is gone
        .Static("SyncOpenID", &K::SyncOpenID)
        .Method("ReportCrashAssistLog", &K::ReportCrashAssistLog)
        .Method("SetCrashAssistInfo", &K::SetCrashAssistInfo)
        .Method("ReportLuaException", &K::ReportLuaException)
        .Method("RecordNewScene", &K::RecordNewScene)
        .Method("ReportNetLatency", &K::ReportNetLatency)
        .Method("ReportFunnelStepEvent", &K::ReportFunnelStepEvent);
}
