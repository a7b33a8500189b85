// The records of "app_config.json". Keys are the field names; an unknown key is ignored, an absent one keeps its start
// value, and one value of a wrong type fails the whole file.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

struct BulletinConfigInfo {
    std::string name, ip; // shown in the list of servers; host name or address
    uint16_t port = 0;
};

struct GameConfigInfo {
    std::string Key, Value;
};

struct SkerryConfigInfo {
    std::string GameUpdateUrl;
    uint32_t UpdateChannelId = 0;
};

struct InternationalSDKConfig {
    std::string CirrelGameID, CirrelGameKey; // the id is a whole number
    SkerryConfigInfo SkerryConfig;
};

struct SDKConfigInfo {
    bool EnableSkerryUpdateAndroid = false; // whole-application update through the publisher's update component
    bool EnableSkerryUpdateIOS = false;     // this and the inland settings serve other builds of the same file
    InternationalSDKConfig InlandConfig, InternationalConfig;

    // What counts for this build.
    bool EnableSkerryUpdate() const { return EnableSkerryUpdateAndroid; }
    const std::string& GameUpdateUrl() const { return InternationalConfig.SkerryConfig.GameUpdateUrl; }
    uint32_t UpdateChannelId() const { return InternationalConfig.SkerryConfig.UpdateChannelId; }
    const std::string& CirrelGameID() const { return InternationalConfig.CirrelGameID; }
    const std::string& CirrelGameKey() const { return InternationalConfig.CirrelGameKey; }
};

struct ChannelInfo {
    std::string ChannelName, eventName, reportType;
    std::vector<std::string> paramsKey; // which of the caller's parameters are passed on
    std::string QovaType;               // only "QOVA" is reported through the SDK
};

struct UAReportEventInfo {
    std::string UAEventName; // as callers name it
    std::vector<ChannelInfo> Channel;
    std::vector<std::string> UniParamsKey;
};

struct CustomReportEventInfo {
    std::string EventName;
    int32_t ParamNum = 0;
};

struct ChannelConfigInfo { // which login buttons are there: Apple_… on Apple's devices, Other_… elsewhere
    bool Apple_MV = false, Apple_JX = false, Apple_Guest = false, Apple_Facebook = false, Apple_Apple = false,
         Apple_Line = false, Apple_Twitter = false, Apple_CustomAccount = false, Apple_DMM = false;
    bool Other_MV = false, Other_JX = false, Other_Guest = false, Other_Facebook = false, Other_Google = false,
         Other_Line = false, Other_Twitter = false, Other_CustomAccount = false, Other_DMM = false;
};

struct AppConfigInfo {
    bool TMPLoginSwitch = false; // the entry of the same name in GameConfig is the one that counts
    std::string ChannelSign, DSRUrl, SAIchannel, SAIlangType, OvInitHost;
    int32_t SAIchannelId = 0, SAIaccountPlatType = 0;
    int32_t VersionServerIndex = 0; // into BulletinConfig
    bool EnableReportEvent = false;
    std::optional<std::vector<BulletinConfigInfo>> BulletinConfig;
    std::optional<SDKConfigInfo> SDKConfig;
    std::vector<GameConfigInfo> GameConfig; // of two equal keys the first one counts
    std::optional<std::vector<CustomReportEventInfo>> CustomReportEvent;
    std::optional<std::vector<UAReportEventInfo>> UAReportEvent;
    std::optional<ChannelConfigInfo> ChannelConfig;
};

void DescribeAppConfigInfo();
