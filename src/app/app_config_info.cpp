#include "src/app/app_config_info.h"

#include "engine/core/type.h"

void DescribeAppConfigInfo()
{
    using tessel::Describe;
#define FIELD(type, name) .Data(#name, &type::name)
    Describe<BulletinConfigInfo>("BulletinConfigInfo") FIELD(BulletinConfigInfo, name) FIELD(BulletinConfigInfo, ip)
        FIELD(BulletinConfigInfo, port)
            .New<>();
    Describe<GameConfigInfo>("GameConfigInfo") FIELD(GameConfigInfo, Key) FIELD(GameConfigInfo, Value);
    Describe<SkerryConfigInfo>("SkerryConfigInfo") FIELD(SkerryConfigInfo, GameUpdateUrl)
        FIELD(SkerryConfigInfo, UpdateChannelId);
    Describe<InternationalSDKConfig>("InternationalSDKConfig") FIELD(InternationalSDKConfig, CirrelGameID)
        FIELD(InternationalSDKConfig, CirrelGameKey) FIELD(InternationalSDKConfig, SkerryConfig);
    Describe<SDKConfigInfo>("SDKConfigInfo") FIELD(SDKConfigInfo, EnableSkerryUpdateAndroid)
        FIELD(SDKConfigInfo, EnableSkerryUpdateIOS) FIELD(SDKConfigInfo, InlandConfig)
            FIELD(SDKConfigInfo, InternationalConfig);
    Describe<ChannelInfo>("ChannelInfo") FIELD(ChannelInfo, ChannelName) FIELD(ChannelInfo, eventName)
        FIELD(ChannelInfo, paramsKey) FIELD(ChannelInfo, reportType) FIELD(ChannelInfo, QovaType);
    Describe<UAReportEventInfo>("UAReportEventInfo") FIELD(UAReportEventInfo, UAEventName)
        FIELD(UAReportEventInfo, Channel) FIELD(UAReportEventInfo, UniParamsKey);
    Describe<CustomReportEventInfo>("CustomReportEventInfo") FIELD(CustomReportEventInfo, EventName)
        FIELD(CustomReportEventInfo, ParamNum);
    Describe<ChannelConfigInfo>("ChannelConfigInfo") FIELD(ChannelConfigInfo, Apple_MV)
        FIELD(ChannelConfigInfo, Apple_JX) FIELD(ChannelConfigInfo, Apple_Guest)
            FIELD(ChannelConfigInfo, Apple_Facebook) FIELD(ChannelConfigInfo, Apple_Apple)
                FIELD(ChannelConfigInfo, Apple_Line) FIELD(ChannelConfigInfo, Apple_Twitter)
                    FIELD(ChannelConfigInfo, Apple_CustomAccount) FIELD(ChannelConfigInfo, Apple_DMM)
                        FIELD(ChannelConfigInfo, Other_MV) FIELD(ChannelConfigInfo, Other_JX)
                            FIELD(ChannelConfigInfo, Other_Guest) FIELD(ChannelConfigInfo, Other_Facebook)
                                FIELD(ChannelConfigInfo, Other_Google) FIELD(ChannelConfigInfo, Other_Line)
                                    FIELD(ChannelConfigInfo, Other_Twitter)
                                        FIELD(ChannelConfigInfo, Other_CustomAccount)
                                            FIELD(ChannelConfigInfo, Other_DMM)
                                                .New<>();
    Describe<AppConfigInfo>("AppConfigInfo") FIELD(AppConfigInfo, TMPLoginSwitch) FIELD(AppConfigInfo, ChannelSign)
        FIELD(AppConfigInfo, DSRUrl) FIELD(AppConfigInfo, SAIchannel) FIELD(AppConfigInfo, SAIchannelId)
            FIELD(AppConfigInfo, SAIlangType) FIELD(AppConfigInfo, SAIaccountPlatType) FIELD(AppConfigInfo, OvInitHost)
                FIELD(AppConfigInfo, VersionServerIndex) FIELD(AppConfigInfo, EnableReportEvent)
                    FIELD(AppConfigInfo, BulletinConfig) FIELD(AppConfigInfo, SDKConfig)
                        FIELD(AppConfigInfo, GameConfig) FIELD(AppConfigInfo, CustomReportEvent)
                            FIELD(AppConfigInfo, UAReportEvent) FIELD(AppConfigInfo, ChannelConfig);
#undef FIELD
}
