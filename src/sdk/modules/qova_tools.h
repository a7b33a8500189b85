// The SDK's assorted services: its configuration, stores and links, the notch, name and network tests, reward events.
#pragma once
#include "engine/data/text.h"
#include "src/sdk/adapter/qova_base_result.h"
#include "src/sdk/adapter/text_map.h"
#include "src/sdk/modules/result_events.h"

namespace QOVA {

// Every record here names its own type and its base in QOVA_RECORD; the matching s_Properties
// table is in qova_tools.cpp. A new field needs an entry there as well, or it has no JSON key.
struct RewardsItem : JsonSerializable {
    QOVA_RECORD(RewardsItem, JsonSerializable)
    Text Desc, Icon;
    int32_t ID = 0, Num = 0;
};

struct EventsInfoItem : JsonSerializable {
    QOVA_RECORD(EventsInfoItem, JsonSerializable)
    int32_t CanSend = 0;
    // Starts at -1, so a record nobody has filled differs from one that says 0. CanSend, which
    // starts at 0, cannot show that difference.
    int32_t IsSent = -1;
    int32_t EventId = 0;
    Text ImageUrl, Content;
    RecordList<std::shared_ptr<RewardsItem>> Rewards;
};

struct QOVAAccelerateNetworkInfo : JsonSerializable {
    QOVA_RECORD(QOVAAccelerateNetworkInfo, JsonSerializable)
    int32_t Index = 0, RecvCount = 0, SendCount = 0;
    double AverageDelayTime = 0, Jitter = 0, LossPacketRate = 0;
};

struct QOVACutoutRect : JsonSerializable {
    QOVA_RECORD(QOVACutoutRect, JsonSerializable)
    int32_t Top = 0, Bottom = 0, Left = 0, Right = 0;
};

struct QOVAToolsResult : QOVABaseResult {
    QOVA_RECORD(QOVAToolsResult, QOVABaseResult)
    Text Link, Url;
};

struct QOVACutoutInfo : QOVABaseResult {
    QOVA_RECORD(QOVACutoutInfo, QOVABaseResult)
    bool HasCutout = false, IsCutoutHidden = false;
    int32_t ScreenHeight = 0, ScreenWidth = 0, StatusBarHeight = 0;
    RecordList<std::shared_ptr<QOVACutoutRect>> CutoutRects;
    // Starts out null, unlike the plain fields above, so a reader has to check it before use.
    std::shared_ptr<QOVACutoutRect> SafeArea;
};

struct QOVADNSResult : QOVABaseResult {
    QOVA_RECORD(QOVADNSResult, QOVABaseResult)
    Text V4, V6, Host;
};

struct QOVADetectNetworkResult : QOVABaseResult {
    QOVA_RECORD(QOVADetectNetworkResult, QOVABaseResult)
    double Internet_router_time = 0, Local_router_time = 0;
    int32_t Internet_delay = 0;
};

struct QOVAStartUdpSocketResult : QOVABaseResult {
    QOVA_RECORD(QOVAStartUdpSocketResult, QOVABaseResult)
    int32_t Net_delay = 0;
    Text Ip;
    int32_t Port = 0;
};

struct BindRewardResult : QOVABaseResult {
    QOVA_RECORD(BindRewardResult, QOVABaseResult)
    Text ImageUrl, Content;
    int32_t CanSend = 0;
    int32_t IsSent = -1;
    int32_t EventId = 0;
    RecordList<std::shared_ptr<EventsInfoItem>> EventsList;
};

struct QOVAAccelerateNetworkResult : QOVABaseResult {
    QOVA_RECORD(QOVAAccelerateNetworkResult, QOVABaseResult)
    RecordList<std::shared_ptr<QOVAAccelerateNetworkInfo>> AccelerateNetworkInfoList;
    Text CaseName;
};

struct QOVAAcceleratorTestLog : QOVABaseResult {
    QOVA_RECORD(QOVAAcceleratorTestLog, QOVABaseResult)
    Text Log;
};

struct QOVABestIPInfo : JsonSerializable {
    QOVA_RECORD(QOVABestIPInfo, JsonSerializable)
    Text OptimalDomain, OptimalIP;
    int32_t OptimalIpPort = 0;
    Text SourceDomain, SourceIp;
    int32_t SourceIpPort = 0;
};

struct QOVABestIPResult : QOVABaseResult {
    QOVA_RECORD(QOVABestIPResult, QOVABaseResult)
    RecordList<std::shared_ptr<QOVABestIPInfo>> IPInfoList;
    Text Tag, ClientIp;
};

struct SourceIPInfo : JsonSerializable {
    QOVA_RECORD(SourceIPInfo, JsonSerializable)
    Text IdcID, Domain, Ip;
    int32_t Port = 0;
};

struct QOVASourceIPReqInfo : JsonSerializable {
    QOVA_RECORD(QOVASourceIPReqInfo, JsonSerializable)
    RecordList<std::shared_ptr<SourceIPInfo>> SourceIpInfoList;
};

// Static calls without an object; the state kept here is the event lists further down. Calls go
// out through the adapter, answers come back as records: ResultEvents::Answer makes one record
// from the JSON text and hands the same shared object to the observers in turn, so a change made
// by one can be seen by the next.
struct QOVATools {
    static bool IsAppInstalled(const Text& channel, const JsonText& extraJson = {});
    static void OpenDeepLink(const Text& link);
    static bool ConvertShortUrl(const Text& url, const Text& typeMark);
    static Text GetIpByHost(const Text& host);
    static void QueryIpByHost(const Text& host);
    static void RemoveHostCache(const Text& host);
    static void SetDNSRegion(const Text& region);
    static Text GetSDKVersion();
    static int32_t GetStoreChannel();
    static void LoadCutoutData();
    static bool StartDetectNetwork(const Text& id);
    static bool StartUdpSocket(const Text& id, uint32_t count, const Text& extraJson);
    static bool ShowRatingAlert();
    static void QueryBindRewardStatus(const Text& event_id);
    static void QueryBindRewardListStatus(const Text& event_id_list, const JsonText& extraJson = {});
    static void SendBindReward(const Text& event_id, const JsonText& extraJson = {});
    static void SetRewardExJson(const JsonText& extraJson = {});
    static Text GetRewardExJson();
    static bool UpdateConfig(const Text& key, const Text& val, const std::string& project);
    static bool UpdateConfigs(const TextMap& configsDic, const std::string& project);
    static Text GetChannelSDKVersion(const Text& channel);
    static int64_t GetBatteryLevel();
    static void ApplyPermission();

    // An empty value gives the default; for a truth value only "1" is true. Throws when it does not convert.
    template <class T>
    static T GetConfig(const std::string& key, const T& defValue, const std::string& project = "QOVA")
    {
        // T comes from defValue, so a string default must be a std::string: a bare literal would
        // make T an array, which cannot be returned. bool is tested first because it counts as an
        // integral type too and would be labelled Int32. The label serves the log line and has no
        // say in the conversion below.
        constexpr const char* type = std::is_same_v<T, bool> ? "Boolean" : std::is_integral_v<T> ? "Int32" : "String";
        const std::string text =
            ConfigText(key, project, tessel::Format(" defValue={0} typeof(T)={1}", defValue, type));
        // This comes before the conversions: with a default of true, an unset switch gives true,
        // while "0" gives false.
        if (text.empty())
            return defValue;
        if constexpr (std::is_same_v<T, bool>) {
            // Words do not count: "true" gives false here.
            return text == "1";
        } else if constexpr (std::is_same_v<T, std::string>) {
            return text;
        } else {
            // Numbers end up here: "30" goes into an int as 30. value starts at zero, but when the
            // conversion throws, neither it nor the default is returned.
            T value{};
            mapper::To(tessel::Value(text), value);
            return value;
        }
    }

    // Given the first text alone, a list logs an answer without observers as an error and writes
    // nothing about adding, removing or the JSON text. inline gives the whole program one such
    // list, however many files include the header.
    inline static ResultEvents<QOVAToolsResult> ToolsResultEvents{"No callback for ToolsResultEvents !"};
    inline static ResultEvents<QOVACutoutInfo> CutoutResultEvents{"No callback for CutoutResultEvents !"};
    inline static ResultEvents<BindRewardResult> BindRewardResultEvents{"No callback for BindRewardResultEvents !"};
    inline static ResultEvents<QOVADNSResult> DNSResultEvents{"No callback for DNSResultEvents !"};
    // LogError is the default already and is written out to reach the next parameter, the line
    // logged when an observer is added. The last two stay null, so neither a removal nor an
    // answer's text is logged.
    inline static ResultEvents<QOVADetectNetworkResult> DetectNetWortResultEvents{
        "No callback for DetectNetWortResultEvents !", QOVALog::LogError, "Add DetectNetworkResult Observer"};
    // All four texts are set, so adding, removing and Answer leave a line. The last text is a
    // prefix that the JSON follows directly, as in "OnStartUdpSocketResult  json= {"port":80}".
    inline static ResultEvents<QOVAStartUdpSocketResult> StartUdpSocketResultEvents{
        "No callback for StartUdpSocketResultEvents !", QOVALog::LogError, "Add StartUdpSocketResult Observer",
        "Remove StartUdpSocketResult Observer", "OnStartUdpSocketResult  json= "};
    inline static ResultEvents<QOVAAccelerateNetworkResult> AccelerateNetworkResultEvents{
        "No callback for AccelerateNetworkResultEvents !", QOVALog::LogError, "Add OnAccelerateNetworkResult Observer",
        "Remove OnAccelerateNetworkResult Observer", "OnAccelerateNetworkResult  json= "};
    inline static ResultEvents<QOVAAcceleratorTestLog> AcceleratorTestLogEvents{
        "No callback for AcceleratorTestLogEvents !", QOVALog::LogError, "Add AcceleratorTestLog Observer",
        "Remove AcceleratorTestLog Observer", "OnAccelerateTestLog  json= "};
    // These lines must come after the lists: the macro takes its parameter types from decltype of
    // the list, which has to be declared by then. The lock and the handling of empty handlers are
    // in ResultEvents, not here.
    QOVA_OBSERVERS(AddToolsResultObserver, RemoveToolsResultObserver, ToolsResultEvents)
    QOVA_OBSERVERS(AddCutoutInfoObserver, RemoveQOVACutoutInfoObserver, CutoutResultEvents)
    QOVA_OBSERVERS(AddBindRewardResultObserver, RemoveBindRewardResultObserver, BindRewardResultEvents)
    QOVA_OBSERVERS(AddDNSResultObserver, RemoveDNSResultObserver, DNSResultEvents)
    QOVA_OBSERVERS(AddDetectNetworkResultObserver, RemoveDetectNetworkResultObserver, DetectNetWortResultEvents)
    QOVA_OBSERVERS(AddStartUdpSocketResultObserver, RemoveStartUdpSocketResultObserver, StartUdpSocketResultEvents)
    QOVA_OBSERVERS(AddAccelerateNetworkResultObserver, RemoveAccelerateNetworkResultObserver,
                   AccelerateNetworkResultEvents)
    QOVA_OBSERVERS(AddAcceleratorTestLogObserver, RemoveAcceleratorTestLogObserver, AcceleratorTestLogEvents)

private:
    // Returns the raw text, in which an empty one stands for unset; callers outside get the
    // resolved value from GetConfig.
    static std::string ConfigText(const std::string& key, const std::string& project, const std::string& wanted);
};

} // namespace QOVA
