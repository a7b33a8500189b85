/*
 * Turns usage events into QOVAAPI calls, guided by the application configuration, and logs each
 * with its parameters. Event reports first move to the main thread. From there a custom event is
 * checked against its row and sent directly, a channel event is sent once for each matching
 * channel of its row, and UAReportEvent does both a direct report and the channel reports.
 * Exceptions skip all this and go straight to QOVAAPI.
 */
#include "src/sdk/reports/ua_report_helper.h"

#include "engine/core/main_thread.h"
#include "engine/core/type.h"
#include "src/app/app_config.h"
#include "src/app/game_immortal.h"
#include "src/base/log/log_wrapper.h"
#include "src/sdk/modules/qova_api.h"

using Params = UAReportHelper::Params;

namespace {

constexpr const char* kQova = "QOVA";

// Looked up afresh on each call, as reports may come while GameImmortal does not exist. Callers
// must expect null.
AppConfig* Config()
{
    auto* immortal = BaseUtil::SingletonManager::TryGetSingleton<GameImmortal>();
    return immortal ? immortal->AppConf() : nullptr;
}

// Without a configuration there is no switch to consult, and reports are sent.
bool EnableReportEvent()
{
    return !Config() || Config()->EnableReportEvent();
}

// For the log only: the pair level and 3 becomes "{Key:level, value:3},", with the comma kept
// after the last pair too.
std::string Pairs(const Params& params)
{
    std::string text;
    for (auto& [key, value] : params)
        text += "{Key:" + key + ", value:" + value + "},";
    return text;
}

void ReportCommonEvent(const std::string& name, const Params& params, const std::string& extraJson)
{
    // Asked once, so that the log line's opening agrees with what was done.
    const bool sends = EnableReportEvent();
    if (sends)
        QOVA::QOVAAPI::ReportEvent(name, params, kQova, extraJson);
    LogWrapper::LogInfo([&] {
        return std::string(sends ? "[UAReport] EnableReportEvent ReportQovaEvent QOVA QOVA.QOVAAPI.ReportEvent("
                                 : "[UAReport] ReportQovaEvent QOVA QOVA.QOVAAPI.ReportEvent(") +
               "\"" + name + "\",\"" + Pairs(params) + "\",\"QOVA\",\"" + extraJson + "\" )";
    });
}

// Cuts the parameters down to those the channel lists. With paramsKey a and b and the parameters
// b=2 and c=3, only b=2 goes out. A listed key that the caller did not give is left out, and the
// event is sent even if nothing remains.
void ReportQovaEvent(const ChannelInfo& channel, const Params& params, const std::string& extraJson)
{
    Params chosen;
    for (const std::string& key : channel.paramsKey)
        if (auto found = params.find(key); found != params.end())
            chosen[key] = found->second;
    const bool sends = EnableReportEvent();
    if (sends)
        QOVA::QOVAAPI::ReportEvent(channel.eventName, chosen, channel.ChannelName, extraJson);
    LogWrapper::LogInfo([&] {
        return std::string(sends ? "[UAReport]  bEnableReportEvent ReportQovaEvent " : "[UAReport] ReportQovaEvent ") +
               channel.reportType + " QOVA.QOVAAPI.ReportEvent(\"" + channel.eventName + "\",\"" + Pairs(chosen) +
               "\",\"" + channel.ChannelName + "\",\"" + extraJson + "\" )";
    });
}

void ReportQovaEventByConfig(const std::string& name, const Params& params, const std::string& extraJson)
{
    if (name.empty())
        return LogWrapper::LogError("[UAReport] Qova UAReportEvent Custom uaEventName invalid");
    // A name without a row is no error here, because UAReportEvent also passes events that are
    // only reported directly.
    const UAReportEventInfo* row = Config() ? Config()->GetUAReportEventInfoByName(name) : nullptr;
    if (!row)
        return;
    for (const ChannelInfo& channel : row->Channel)
        if (channel.QovaType == kQova)
            ReportQovaEvent(channel, params, extraJson);
}

// The configuration is the main thread's.
template <class F>
void OnMainThread(F report)
{
    // On the main thread the report is done before the caller goes on; from another thread it is
    // queued and runs later.
    tessel::MainThread::IsCurrent() ? report() : tessel::MainThread::Post(std::move(report));
}

} // namespace

// Needs neither the configuration nor its switch, and so does not move to the main thread.
void UAReportHelper::UAReportException(int32_t type, const std::string& exceptionName, const std::string& exceptionMsg,
                                       const std::string& exceptionStack, const Params& extInfo)
{
    QOVA::QOVAAPI::ReportException(type, exceptionName, exceptionMsg, exceptionStack, extInfo.OrEmpty());
}

void UAReportHelper::ReportCustomEvent(const std::string& strEventName, const std::string& strCustomEventName,
                                       const std::vector<std::string>& paramsList, const std::string& extraJson)
{
    // Captured by copy, since a queued report may run after the caller's texts are gone.
    OnMainThread([=] {
        if (strEventName.empty())
            return LogWrapper::LogError("[UAReport] Qova ReportCustomEvent strEventName invalid");
        if (strCustomEventName.empty())
            return LogWrapper::LogError("[UAReport] Qova ReportCustomEvent strCustomEventName invalid");
        const CustomReportEventInfo* row = Config() ? Config()->GetCustomReportEventInfoByName(strEventName) : nullptr;
        if (!row)
            return LogWrapper::LogError("[UAReport] Qova ReportCustomEvent not find EventName:", strEventName);
        // Too many parameters reject the event, while too few are filled up below. The size is
        // cast because comparing a signed with an unsigned number would go wrong for a negative
        // ParamNum.
        if (row->ParamNum < static_cast<int>(paramsList.size()))
            return LogWrapper::LogError("[UAReport] ReportCVustomEvent ParamNum Error config_num:", row->ParamNum,
                                        " paramNum:", paramsList.size());
        Params params;
        // Gives the event exactly as many parameters as its row says. With a ParamNum of 3 and the
        // list "a", param_1 is "a" and param_2 and param_3 are empty.
        for (int i = 0; i < row->ParamNum; ++i)
            params["param_" + std::to_string(i + 1)] = i < static_cast<int>(paramsList.size()) ? paramsList[i] : "";
        params["custom_event_name"] = strCustomEventName;
        ReportCommonEvent(strEventName, params, extraJson);
    });
}

// The last argument, isRealTime in the header, has no effect here or in UAReportEvent.
void UAReportHelper::UAReportChannelEvent(const std::string& uaEventName, const Params& paramsDic,
                                          const std::string& extraJson, bool)
{
    OnMainThread([=] { ReportQovaEventByConfig(uaEventName, paramsDic, extraJson); });
}

void UAReportHelper::UAReportEvent(const std::string& uaEventName, const Params& paramsDic,
                                   const std::string& extraJson, bool)
{
    OnMainThread([=] {
        // An event whose row has two QOVA channels is thus reported three times: here under its
        // own name with all parameters, then once for each channel with that channel's name and
        // selection.
        ReportCommonEvent(uaEventName, paramsDic.OrEmpty(), extraJson);
        ReportQovaEventByConfig(uaEventName, paramsDic, extraJson);
    });
}

void DescribeUAReportHelper()
{
    QOVA::DescribeParamsDic();
    using U = UAReportHelper;
    // Defaults fill the trailing arguments, so a script may call UAReportEvent with the name
    // alone. The two configuration getters give no value while there is no configuration.
    tessel::Describe<U>("UAReportHelper")
        .New<>()
        .Constant("EXCEPTION_TYPE_COCOA", U::EXCEPTION_TYPE_COCOA)
        .Constant("EXCEPTION_TYPE_CS", U::EXCEPTION_TYPE_CS)
        .Constant("EXCEPTION_TYPE_JS", U::EXCEPTION_TYPE_JS)
        .Constant("EXCEPTION_TYPE_LUA", U::EXCEPTION_TYPE_LUA)
        .Static(
            "GetUAReportEventInfoConfig", +[] { return Config() ? Config()->UAReportEventArray() : std::nullopt; })
        .Static(
            "GetCustomReportEventInfoConfig",
            +[] { return Config() ? Config()->CustomReportEventArray() : std::nullopt; })
        .Static(
            "GetParamsDic", +[] { return std::make_shared<QOVA::ParamsDic>(); })
        .Static(
            "GetParamsList", +[] { return tessel::SharedList<std::string>(); }) // scripts fill it with Add
        .Static("UAReportException", &U::UAReportException, tessel::Defaults(nullptr))
        .Static("ReportCustomEvent", &U::ReportCustomEvent, tessel::Defaults(nullptr, ""))
        .Static("UAReportChannelEvent", &U::UAReportChannelEvent, tessel::Defaults(nullptr, "", false))
        .Static("UAReportEvent", &U::UAReportEvent, tessel::Defaults(nullptr, "", false));
}
