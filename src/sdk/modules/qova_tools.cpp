/*
 * Ties the fields of the records to their JSON keys and forwards the QOVATools calls to the
 * platform adapter, each under the name of an adapter function. Getters pass Adapter::Ask a value
 * of their own return type along with the arguments; plain commands go through Adapter::Guarded. A
 * command has no result to hand back, so records such as QOVADNSResult reach the game through the
 * event lists in the header, and only observers present at that moment hear them. Configuration is
 * read by ConfigText, whose text the GetConfig template turns into the wanted type.
 */
#include "src/sdk/modules/qova_tools.h"

namespace QOVA {

// The first string repeats the member's name, the second is the key in the JSON text. Whoever
// renames a member may change the first, but the second has to stay as the other side spells it,
// or the field is no longer matched.
const Properties RewardsItem::s_Properties = {
    Prop<&RewardsItem::Desc>("Desc", "desc"),
    Prop<&RewardsItem::Icon>("Icon", "icon"),
    Prop<&RewardsItem::ID>("ID", "id"),
    Prop<&RewardsItem::Num>("Num", "num"),
};
const Properties EventsInfoItem::s_Properties = {
    Prop<&EventsInfoItem::CanSend>("CanSend", "can_send"), Prop<&EventsInfoItem::IsSent>("IsSent", "is_sent"),
    Prop<&EventsInfoItem::EventId>("EventId", "event_id"), Prop<&EventsInfoItem::ImageUrl>("ImageUrl", "image"),
    Prop<&EventsInfoItem::Content>("Content", "content"),  Prop<&EventsInfoItem::Rewards>("Rewards", "rewards"),
};
const Properties QOVAAccelerateNetworkInfo::s_Properties = {
    Prop<&QOVAAccelerateNetworkInfo::Index>("Index", "index"),
    Prop<&QOVAAccelerateNetworkInfo::RecvCount>("RecvCount", "recv_count"),
    Prop<&QOVAAccelerateNetworkInfo::SendCount>("SendCount", "send_count"),
    Prop<&QOVAAccelerateNetworkInfo::AverageDelayTime>("AverageDelayTime", "average_delay"),
    Prop<&QOVAAccelerateNetworkInfo::Jitter>("Jitter", "jitter"),
    Prop<&QOVAAccelerateNetworkInfo::LossPacketRate>("LossPacketRate", "loss_rate"),
};
const Properties QOVACutoutRect::s_Properties = {
    Prop<&QOVACutoutRect::Top>("Top", "top"),
    Prop<&QOVACutoutRect::Bottom>("Bottom", "bottom"),
    Prop<&QOVACutoutRect::Left>("Left", "left"),
    Prop<&QOVACutoutRect::Right>("Right", "right"),
};
// Just the members this record adds are listed; those it takes over from QOVABaseResult are not
// repeated, here or in the other results below.
const Properties QOVAToolsResult::s_Properties = {
    Prop<&QOVAToolsResult::Link>("Link", "link"),
    Prop<&QOVAToolsResult::Url>("Url", "url"),
};
// The underscore at the end belongs to the key, and so does the camel case, unlike the snake case
// of the tables around it. Tidying them up would cut the fields off from their JSON.
const Properties QOVACutoutInfo::s_Properties = {
    Prop<&QOVACutoutInfo::HasCutout>("HasCutout", "hasCutout_"),
    Prop<&QOVACutoutInfo::IsCutoutHidden>("IsCutoutHidden", "isCutoutHidden_"),
    Prop<&QOVACutoutInfo::ScreenHeight>("ScreenHeight", "screenHeight_"),
    Prop<&QOVACutoutInfo::ScreenWidth>("ScreenWidth", "screenWidth_"),
    Prop<&QOVACutoutInfo::StatusBarHeight>("StatusBarHeight", "statusBarHeight_"),
    Prop<&QOVACutoutInfo::CutoutRects>("CutoutRects", "cutoutRects_"),
    Prop<&QOVACutoutInfo::SafeArea>("SafeArea", "safeArea_"),
};
const Properties QOVADNSResult::s_Properties = {
    Prop<&QOVADNSResult::V4>("V4", "v4"),
    Prop<&QOVADNSResult::V6>("V6", "v6"),
    Prop<&QOVADNSResult::Host>("Host", "host"),
};
const Properties QOVADetectNetworkResult::s_Properties = {
    Prop<&QOVADetectNetworkResult::Internet_router_time>("Internet_router_time", "internet_router_time"),
    Prop<&QOVADetectNetworkResult::Local_router_time>("Local_router_time", "local_router_time"),
    Prop<&QOVADetectNetworkResult::Internet_delay>("Internet_delay", "internet_delay"),
};
const Properties QOVAStartUdpSocketResult::s_Properties = {
    Prop<&QOVAStartUdpSocketResult::Net_delay>("Net_delay", "net_delay"),
    Prop<&QOVAStartUdpSocketResult::Ip>("Ip", "ip"),
    Prop<&QOVAStartUdpSocketResult::Port>("Port", "port"),
};
// Five keys are the same as in EventsInfoItem, one level down. From
// {"event_id":7,"events":[{"event_id":8}]} the result has EventId 7 and its only EventsList entry
// has EventId 8.
const Properties BindRewardResult::s_Properties = {
    Prop<&BindRewardResult::ImageUrl>("ImageUrl", "image"),
    Prop<&BindRewardResult::Content>("Content", "content"),
    Prop<&BindRewardResult::CanSend>("CanSend", "can_send"),
    Prop<&BindRewardResult::IsSent>("IsSent", "is_sent"),
    Prop<&BindRewardResult::EventId>("EventId", "event_id"),
    Prop<&BindRewardResult::EventsList>("EventsList", "events"),
};
const Properties QOVAAccelerateNetworkResult::s_Properties = {
    Prop<&QOVAAccelerateNetworkResult::AccelerateNetworkInfoList>("AccelerateNetworkInfoList",
                                                                  "accelerator_test_info_list"),
    Prop<&QOVAAccelerateNetworkResult::CaseName>("CaseName", "case_name"),
};
const Properties QOVAAcceleratorTestLog::s_Properties = {
    Prop<&QOVAAcceleratorTestLog::Log>("Log", "log"),
};
const Properties QOVABestIPInfo::s_Properties = {
    Prop<&QOVABestIPInfo::OptimalDomain>("OptimalDomain", "optimal_domain"),
    Prop<&QOVABestIPInfo::OptimalIP>("OptimalIP", "optimal_ip"),
    Prop<&QOVABestIPInfo::OptimalIpPort>("OptimalIpPort", "optimal_ip_port"),
    Prop<&QOVABestIPInfo::SourceDomain>("SourceDomain", "source_domain"),
    Prop<&QOVABestIPInfo::SourceIp>("SourceIp", "source_ip"),
    Prop<&QOVABestIPInfo::SourceIpPort>("SourceIpPort", "source_ip_port"),
};
// QOVASourceIPReqInfo uses the key "lists" as well, but for SourceIPInfo elements: the record that
// is read decides the element type, not the key.
const Properties QOVABestIPResult::s_Properties = {
    Prop<&QOVABestIPResult::IPInfoList>("IPInfoList", "lists"),
    Prop<&QOVABestIPResult::Tag>("Tag", "tag"),
    Prop<&QOVABestIPResult::ClientIp>("ClientIp", "client_ip"),
};
const Properties SourceIPInfo::s_Properties = {
    Prop<&SourceIPInfo::IdcID>("IdcID", "idc_id"),
    Prop<&SourceIPInfo::Domain>("Domain", "domain"),
    Prop<&SourceIPInfo::Ip>("Ip", "ip"),
    Prop<&SourceIPInfo::Port>("Port", "port"),
};
const Properties QOVASourceIPReqInfo::s_Properties = {
    Prop<&QOVASourceIPReqInfo::SourceIpInfoList>("SourceIpInfoList", "lists"),
};

bool QOVATools::IsAppInstalled(const Text& channel, const JsonText& extraJson)
{
    return Adapter::Ask("IsAppInstalled", false, "is_app_installed_adapter", channel, extraJson);
}
void QOVATools::OpenDeepLink(const Text& link)
{
    // A Text may hold no string, and value_or turns that into "" for the log line. The adapter
    // gets the Text as it came, so a missing link is not made an empty one on this side.
    QOVALog::Log("OpenDeepLink link=" + link.value_or(""));
    Adapter::Guarded("OpenDeepLink", "open_deep_link_adapter", link);
}
bool QOVATools::ConvertShortUrl(const Text& url, const Text& typeMark)
{
    return Adapter::Ask("ConvertShortUrl", false, "convert_short_url_adapter", url, typeMark);
}
Text QOVATools::GetIpByHost(const Text& host)
{
    return Adapter::Ask("GetIpByHost", Text(""), "get_ip_by_host_adapter", host);
}
void QOVATools::QueryIpByHost(const Text& host)
{
    Adapter::Guarded("QueryIpByHost", "query_ip_by_host_adapter", host);
}
void QOVATools::RemoveHostCache(const Text& host)
{
    Adapter::Guarded("RemoveHostCache", "remove_host_cache_adapter", host);
}
void QOVATools::SetDNSRegion(const Text& region)
{
    Adapter::Guarded("SetDNSRegion", "set_dns_region_adapter", region);
}
Text QOVATools::GetSDKVersion()
{
    // The adapter's name has an extra "current": these names cannot be derived from the method
    // names and have to be kept literally.
    return Adapter::Ask("GetSDKVersion", Text(""), "get_current_sdk_version_adapter");
}
int32_t QOVATools::GetStoreChannel()
{
    return Adapter::Ask("GetStoreChannel", -1, "get_store_channel_adapter");
}
void QOVATools::LoadCutoutData()
{
    Adapter::Guarded("LoadCutoutData", "load_cutout_data_adapter");
}
bool QOVATools::ShowRatingAlert()
{
    QOVALog::Log("ShowRatingAlert");
    return Adapter::Ask("ShowRatingAlert", false, "show_rating_alert_adapter");
}
void QOVATools::QueryBindRewardStatus(const Text& event_id)
{
    QOVALog::Log("QueryBindRewardStatus event_id = " + event_id.value_or(""));
    Adapter::Guarded("QueryBindRewardStatus", "query_bind_reward_status_adapter", event_id);
}
// The list is a single Text that passes through unsplit, so its format is a matter between the
// caller and the adapter.
void QOVATools::QueryBindRewardListStatus(const Text& event_id_list, const JsonText& extraJson)
{
    QOVALog::Log("QueryBindRewardListStatus event_id_list = " + event_id_list.value_or(""));
    Adapter::Guarded("QueryBindRewardListStatus", "query_reward_list_status_adapter", event_id_list, extraJson);
}
void QOVATools::SendBindReward(const Text& event_id, const JsonText& extraJson)
{
    QOVALog::Log("SendBindReward event_id = " + event_id.value_or("") + ", extrajson = " + extraJson);
    Adapter::Guarded("SendBindReward", "send_bind_reward_adapter", event_id, extraJson);
}
void QOVATools::SetRewardExJson(const JsonText& extraJson)
{
    QOVALog::Log("SetRewardExJson extrajson = " + extraJson);
    // This name and the one in GetRewardExJson lack the _adapter ending that the other calls here
    // have. Adding it for uniformity would ask for another function.
    Adapter::Guarded("SetRewardExJson", "SetRewardExtraJson", extraJson);
}
Text QOVATools::GetRewardExJson()
{
    QOVALog::Log("GetRewardExJson");
    return Adapter::Ask("GetRewardExJson", Text(""), "GetRewardExtraJson");
}
bool QOVATools::UpdateConfig(const Text& key, const Text& val, const std::string& project)
{
    // The line names the key and leaves out the value, the same rule that ConfigText follows.
    QOVALog::Log("UpdateConfig key = " + key.value_or(""));
    return Adapter::Ask("UpdateConfig", false, "update_config_adapter", key, val, project);
}
// The map is written as one JSON object, so the adapter receives a single text such as
// {"a":"1","b":"2"} and the project, in one call rather than one per key.
bool QOVATools::UpdateConfigs(const TextMap& configsDic, const std::string& project)
{
    return Adapter::Ask("UpdateConfigs", false, "update_configs_adapter", WriteJson(configsDic), project);
}
Text QOVATools::GetChannelSDKVersion(const Text& channel)
{
    return Adapter::Ask("GetChannelSDKVersion", Text(""), "get_channel_version_adapter", channel);
}
int64_t QOVATools::GetBatteryLevel()
{
    // The cast gives this argument the type that the method returns: a bare -1 is an int, which
    // suits the int32_t of GetStoreChannel but not an int64_t.
    return Adapter::Ask("GetBatteryLevel", int64_t(-1), "get_battery_level_adapter");
}
void QOVATools::ApplyPermission()
{
    Adapter::Guarded("ApplyPermission", "apply_permission_adapter");
}

// The bool is what Guarded reports for the call, not a verdict on the network. Measured times are
// fields of QOVADetectNetworkResult and go to the observers of DetectNetWortResultEvents.
bool QOVATools::StartDetectNetwork(const Text& id)
{
    return Adapter::Guarded("StartDetectNetwork", "start_detect_network_adapter", id);
}

bool QOVATools::StartUdpSocket(const Text& id, uint32_t count, const Text& extraJson)
{
    QOVALog::Log("StartUdpSocket id = " + id.value_or(""));
    return Adapter::Guarded("StartUdpSocket", "start_udp_socket_adapter", id, count, extraJson);
}

// The part of GetConfig that does not depend on its type. wanted starts with a blank and is joined
// straight to the key: for key "fps" and default 30 the line reads "GetConfig key=fps defValue=30
// typeof(T)=Int32". Call is given no default here; choosing it for an empty text is left to
// GetConfig.
std::string QOVATools::ConfigText(const std::string& key, const std::string& project, const std::string& wanted)
{
    // Without the value: some are secrets.
    tessel::Log::Write(tessel::LogKind::Message, "GetConfig key=" + key + wanted);
    return Adapter::Call<std::string>("get_config_adapter", key, project);
}

} // namespace QOVA
