// The application configuration: "app_config.json", plain in the manual folder, else enciphered in the application
// package or the expansion file. Read once, when the boot component starts.
#pragma once
#include "src/app/app_config_info.h"

#include <memory>
#include <unordered_map>

class AppConfig {
public:
    static constexpr const char *c_AppConfigName = "app_config.json", *c_DefaultServerName = "default";
    static constexpr uint16_t c_DefaultServerVersionPort = 8111;
    static constexpr const char *QOVA_GV = "qova", *USA_GV = "usa", *HMT_GV = "hmt"; // the editions

    AppConfig(); // finds and reads the file; without one every getter gives its answer for that case
    explicit AppConfig(const std::string& /*serverName*/) : AppConfig() {} // a package has one file for all servers
    explicit AppConfig(AppConfigInfo info) : m_Config(std::make_shared<AppConfigInfo>(std::move(info))) {}

    const AppConfigInfo* Info() const; // none, with an error entry, when nothing is loaded
    const std::shared_ptr<AppConfigInfo>& SharedInfo() { return m_Config; } // for scripts, which may change it
    bool IsLoaded() const { return m_Config != nullptr; }
    const std::string& Failure() const { return m_Failure; } // why nothing is loaded; names the file

    // The first entry with exactly this key, or the default. None when nothing is loaded: that equals neither "true"
    // nor "false".
    std::optional<std::string> GetGameConfig(const std::string& key,
                                             const std::optional<std::string>& defaultvalue) const;

    const std::string& ServerVersionHost(); // of the version server; "default" without one
    uint16_t ServerVersionPort();
    std::optional<std::vector<BulletinConfigInfo>> BulletinArray() const;
    std::optional<ChannelConfigInfo> ChannelConfig() const;
    std::optional<std::vector<UAReportEventInfo>> UAReportEventArray() const;
    std::optional<std::vector<CustomReportEventInfo>> CustomReportEventArray() const;
    bool EnableReportEvent() const { return !m_Config || m_Config->EnableReportEvent; }
    const UAReportEventInfo* GetUAReportEventInfoByName(const std::string& eventName);
    const CustomReportEventInfo* GetCustomReportEventInfoByName(const std::string& eventName);

    // Of the boot component's configuration. Without one: false, 0, an empty text, or what is said.
    static std::string Setting(const std::string& key, const std::string& fallback); // any entry of GameConfig
    static bool TMPLoginSwitch();                    // the login screens run before the hot update
    static bool IsSkipAuth();                        // the login does not check the account
    static int64_t PUDBTime();                       // seconds until agreements are asked again; 180 days
    static std::optional<std::string> GameVersion(); // the edition
    static std::string GameID(), QOVASDKKey();       // of the publisher's SDK; "0"
    static std::string ChannelSign(), DSRUrl(), SAIchannel(), SAIlangType(), OvInitHost();
    static int32_t SAIchannelId(), SAIaccountPlatType(), VRDPASSChannelId();
    static std::string GameUpdateUrl(), CirrelGameKey();
    static uint32_t UpdateChannelId();
    static bool EnableSkerryUpdate();
    static int64_t CirrelGameID();

    // Where a configuration file lies, without asking the manifest; empty when it is nowhere. `isStream`: to be read
    // through the package reader. `isManual`: not enciphered.
    static std::string GetAppConfigPath(const std::string& name, bool& isStream, bool& isManual);
    static std::string
    GetStreamAssetPath(const std::string& filePath); // the bare name when the package has the file, else empty

private:
    void Load(const std::string& name);
    const BulletinConfigInfo* VersionServer() const;
    void IndexReports();

    std::shared_ptr<AppConfigInfo> m_Config;
    std::string m_Failure;
    bool m_IsManual = false;         // a plain copy that anybody with the device may have written
    std::string m_ServerVersionHost; // empty, 0: not asked for yet
    uint16_t m_ServerVersionPort = 0;
    std::unordered_map<std::string, const UAReportEventInfo*> m_dicUAReportEventInfo; // filled at the first question
    std::unordered_map<std::string, const CustomReportEventInfo*> m_dicCustomReportEventInfo;
};
