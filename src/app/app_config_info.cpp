#include "src/app/app_config_info.h"

#include "engine/core/type.h"

void DescribeAppConfigInfo()
{
    using tessel::Describe;
    Describe<BulletinConfigInfo>("BulletinConfigInfo")
        .Data("name", &BulletinConfigInfo::name)
        .Data("ip", &BulletinConfigInfo::ip)
        .Data("port", &BulletinConfigInfo::port)
        .New<>();
    Describe<GameConfigInfo>("GameConfigInfo").Data("Key", &GameConfigInfo::Key).Data("Value", &GameConfigInfo::Value);
    Describe<SkerryConfigInfo>("SkerryConfigInfo")
        .Data("GameUpdateUrl", &SkerryConfigInfo::GameUpdateUrl)
        .Data("UpdateChannelId", &SkerryConfigInfo::UpdateChannelId);
    Describe<InternationalSDKConfig>("InternationalSDKConfig")
        .Data("CirrelGameID", &InternationalSDKConfig::CirrelGameID)
        .Data("CirrelGameKey", &InternationalSDKConfig::CirrelGameKey)
        .Data("SkerryConfig", &InternationalSDKConfig::SkerryConfig);
    Describe<SDKConfigInfo>("SDKConfigInfo")
        .Data("EnableSkerryUpdateAndroid", &SDKConfigInfo::EnableSkerryUpdateAndroid)
        .Data("EnableSkerryUpdateIOS", &SDKConfigInfo::EnableSkerryUpdateIOS)
        .Data("InlandConfig", &SDKConfigInfo::InlandConfig)
        .Data("InternationalConfig", &SDKConfigInfo::InternationalConfig);
    Describe<ChannelInfo>("ChannelInfo")
        .Data("ChannelName", &ChannelInfo::ChannelName)
        .Data("eventName", &ChannelInfo::eventName)
        .Data("paramsKey", &ChannelInfo::paramsKey)
        .Data("reportType", &ChannelInfo::reportType)
        .Data("QovaType", &ChannelInfo::QovaType);
    Describe<UAReportEventInfo>("UAReportEventInfo")
        .Data("UAEventName", &UAReportEventInfo::UAEventName)
        .Data("Channel", &UAReportEventInfo::Channel)
        .Data("UniParamsKey", &UAReportEventInfo::UniParamsKey);
    Describe<CustomReportEventInfo>("CustomReportEventInfo")
        .Data("EventName", &CustomReportEventInfo::EventName)
        .Data("ParamNum", &CustomReportEventInfo::ParamNum);
    Describe<ChannelConfigInfo>("ChannelConfigInfo")
        .Data("Apple_MV", &ChannelConfigInfo::Apple_MV)
        .Data("Apple_JX", &ChannelConfigInfo::Apple_JX)
        .Data("Apple_Guest", &ChannelConfigInfo::Apple_Guest)
        .Data("Apple_Facebook", &ChannelConfigInfo::Apple_Facebook)
        .Data("Apple_Apple", &ChannelConfigInfo::Apple_Apple)
        .Data("Apple_Line", &ChannelConfigInfo::Apple_Line)
        .Data("Apple_Twitter", &ChannelConfigInfo::Apple_Twitter)
        .Data("Apple_CustomAccount", &ChannelConfigInfo::Apple_CustomAccount)
        .Data("Apple_DMM", &ChannelConfigInfo::Apple_DMM)
        .Data("Other_MV", &ChannelConfigInfo::Other_MV)
        .Data("Other_JX", &ChannelConfigInfo::Other_JX)
        .Data("Other_Guest", &ChannelConfigInfo::Other_Guest)
        .Data("Other_Facebook", &ChannelConfigInfo::Other_Facebook)
        .Data("Other_Google", &ChannelConfigInfo::Other_Google)
        .Data("Other_Line", &ChannelConfigInfo::Other_Line)
        .Data("Other_Twitter", &ChannelConfigInfo::Other_Twitter)
        .Data("Other_CustomAccount", &ChannelConfigInfo::Other_CustomAccount)
        .Data("Other_DMM", &ChannelConfigInfo::Other_DMM)
        .New<>();
    Describe<AppConfigInfo>("AppConfigInfo")
        .Data("TMPLoginSwitch", &AppConfigInfo::TMPLoginSwitch)
        .Data("ChannelSign", &AppConfigInfo::ChannelSign)
        .Data("DSRUrl", &AppConfigInfo::DSRUrl)
        .Data("SAIchannel", &AppConfigInfo::SAIchannel)
        .Data("SAIchannelId", &AppConfigInfo::SAIchannelId)
        .Data("SAIlangType", &AppConfigInfo::SAIlangType)
        .Data("SAIaccountPlatType", &AppConfigInfo::SAIaccountPlatType)
        .Data("OvInitHost", &AppConfigInfo::OvInitHost)
        .Data("VersionServerIndex", &AppConfigInfo::VersionServerIndex)
        .Data("EnableReportEvent", &AppConfigInfo::EnableReportEvent)
        .Data("BulletinConfig", &AppConfigInfo::BulletinConfig)
        .Data("SDKConfig", &AppConfigInfo::SDKConfig)
        .Data("GameConfig", &AppConfigInfo::GameConfig)
        .Data("CustomReportEvent", &AppConfigInfo::CustomReportEvent)
        .Data("UAReportEvent", &AppConfigInfo::UAReportEvent)
        .Data("ChannelConfig", &AppConfigInfo::ChannelConfig);
}
