#include "src/app/app_config.h"

#include "engine/assets/package_reader.h"
#include "engine/core/log.h"
#include "engine/data/files.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/device/application.h"
#include "src/app/app_above.h"
#include "src/app/i_game_main.h"
#include "src/app/storage_config.h"
#include "src/base/bytes/lua_dll.h"
#include "src/base/log/debug_helper.h"
#include "src/base/log/invoked.h"
#include "src/base/log/log_wrapper.h"

using tessel::PackageReader;

namespace {

constexpr const char* kName = AppConfig::c_AppConfigName;

void Console(const std::string& text)
{
    tessel::Log::Write(tessel::LogKind::Message, "[AppConfig] " + text);
}

// The configuration is read before the boot component sets up the log: an error does it, so that it is written.
template <class... A>
void LogError(const A&... message)
{
    if (!DebugHelper::HasInited())
        DebugHelper::InitLogWrapper("debug");
    LogWrapper::LogError(message...);
}

// A whole file of the package, whose reader tells no sizes: larger buffers until it fits.
std::string ReadAsset(const std::string& fileName)
{
    constexpr int64_t kMiB = 1 << 20, kMost = 16 * kMiB;
    for (int64_t size = kMiB;; size *= 2) {
        std::string bytes(size, '\0');
        if (const int64_t got = PackageReader::ReadAsset(fileName, bytes.data(), size); got > 0) {
            bytes.resize(got);
            return bytes;
        }
        if (size >= kMost) {
            LogError(fileName, " is too big, more than 16M. size is ", size / kMiB, "M");
            throw std::runtime_error("it cannot be read, or is empty");
        }
    }
}

AppConfig* Boot()
{
    return IGameMain::Instance() ? IGameMain::Instance()->appConfig() : nullptr;
}

template <class T>
T FieldOfBoot(T AppConfigInfo::*field)
{
    AppConfig* config = Boot();
    return config && config->IsLoaded() ? config->Info()->*field : T{};
}

SDKConfigInfo SdkOfBoot()
{
    return FieldOfBoot(&AppConfigInfo::SDKConfig).value_or(SDKConfigInfo());
}

std::string FromSdk(const char* key)
{
    return g_AppAbove.m_SdkConfig ? g_AppAbove.m_SdkConfig("QOVA", key, "0") : "0";
}

} // namespace

AppConfig::AppConfig()
{
    try {
        Load(kName);
    } catch (const std::exception& error) {
        m_Failure += std::string(": ") + error.what();
        LogError("[AppConfig] " + m_Failure + "\n" + BaseUtil::Invoked::Stack());
    }
}

void AppConfig::Load(const std::string& name)
{
    m_Failure = name; // who reads the message wants to know which file
    Console("LoadAppConfig, " + name);
    bool isStream = false;
    const std::string path = GetAppConfigPath(name, isStream, m_IsManual);
    Console("GetAppConfigPath:" + path);
    if (path.empty())
        throw std::runtime_error("it is neither in " + StorageConfig::ManualPath() +
                                 " nor in the application package " + tessel::Application::GetDataPath());
    m_Failure = isStream ? StorageConfig::StreamingAssetsPath() + "/" + path : path;
    std::string bytes;
    if (isStream) {
        Console(name + ", ReadAsset");
        bytes = ReadAsset(path);
    } else {
        Console(path + ", File.OpenRead");
        std::string reason;
        auto read = tessel::Files::Read(path, &reason);
        if (!read)
            throw std::runtime_error(reason);
        bytes = std::move(*read);
    }
    if (!m_IsManual) {
        Console(name + ", decrypt");
        LuaDLL::encry_decrypt(StorageConfig::s_LuaKey, bytes, 0, int32_t(bytes.size()));
    }
    std::string reason;
    if (auto info = tessel::Json::Read<AppConfigInfo>(bytes, &reason))
        m_Config = std::make_shared<AppConfigInfo>(std::move(*info));
    if (!m_Config)
        throw std::runtime_error(reason);
    m_Failure.clear();
}

std::string AppConfig::GetAppConfigPath(const std::string& name, bool& isStream, bool& isManual)
{
    const std::string manual = StorageConfig::ManualPath() + "/" + name;
    isManual = tessel::Files::Exists(manual);
    isStream = !isManual;
    if (isManual)
        return manual;
    if (std::string asset = GetStreamAssetPath(StorageConfig::StreamingAssetsPath() + "/" + name); !asset.empty())
        return asset;
    std::string inExpansionFile = g_AppAbove.m_FindInExpansionFile ? g_AppAbove.m_FindInExpansionFile(name) : "";
    isStream = inExpansionFile.empty();
    return inExpansionFile;
}

std::string AppConfig::GetStreamAssetPath(const std::string& filePath)
{
    const std::string name = filePath.substr(filePath.rfind('/') + 1);
    return PackageReader::HasAsset(name) ? name : "";
}

const AppConfigInfo* AppConfig::Info() const
{
    if (!m_Config)
        LogError("AppConfig.Info Error, m_Config is null,", kName);
    return m_Config ? &*m_Config : nullptr;
}

std::optional<std::string> AppConfig::GetGameConfig(const std::string& key,
                                                    const std::optional<std::string>& defaultvalue) const
{
    if (!m_Config)
        return std::nullopt;
    for (auto& entry : m_Config->GameConfig)
        if (entry.Key == key)
            return entry.Value;
    return defaultvalue;
}

const BulletinConfigInfo* AppConfig::VersionServer() const
{
    auto* servers = m_Config && m_Config->BulletinConfig ? &*m_Config->BulletinConfig : nullptr;
    const int32_t index = m_Config ? m_Config->VersionServerIndex : 0;
    return servers && index >= 0 && size_t(index) < servers->size() ? &(*servers)[index] : nullptr;
}

const std::string& AppConfig::ServerVersionHost()
{
    if (!m_ServerVersionHost.empty())
        return m_ServerVersionHost;
    if (auto* server = VersionServer()) {
        m_ServerVersionHost = server->ip;
        LogWrapper::LogInfo(kName, "index:", m_Config->VersionServerIndex, " host:", m_ServerVersionHost);
        return m_ServerVersionHost;
    }
    if (m_Config)
        LogError(kName, ",config error, index=", m_Config->VersionServerIndex, ", use default,", c_DefaultServerName);
    else
        LogError(kName, ", config not found, use default,", c_DefaultServerName);
    return m_ServerVersionHost = c_DefaultServerName;
}

uint16_t AppConfig::ServerVersionPort()
{
    if (m_ServerVersionPort)
        return m_ServerVersionPort;
    if (auto* server = VersionServer())
        return m_ServerVersionPort = server->port;
    if (m_Config)
        LogError(kName, ",config error, index=", m_Config->VersionServerIndex, ", use default,",
                 c_DefaultServerVersionPort);
    else
        LogError(kName, ", config not found, use default,", c_DefaultServerVersionPort);
    return m_ServerVersionPort = c_DefaultServerVersionPort;
}

#define OF_CONFIG(type, getter, field)                                                                                 \
    std::optional<type> AppConfig::getter() const                                                                      \
    {                                                                                                                  \
        return m_Config ? m_Config->field : std::nullopt;                                                              \
    }
OF_CONFIG(std::vector<BulletinConfigInfo>, BulletinArray, BulletinConfig)
OF_CONFIG(ChannelConfigInfo, ChannelConfig, ChannelConfig)
OF_CONFIG(std::vector<UAReportEventInfo>, UAReportEventArray, UAReportEvent)
OF_CONFIG(std::vector<CustomReportEventInfo>, CustomReportEventArray, CustomReportEvent)
#undef OF_CONFIG

void AppConfig::IndexReports()
{
    if (!m_Config || !m_dicUAReportEventInfo.empty() || !m_dicCustomReportEventInfo.empty())
        return;
    if (m_Config->UAReportEvent)
        for (auto& event : *m_Config->UAReportEvent)
            m_dicUAReportEventInfo.emplace(event.UAEventName, &event);
    if (m_Config->CustomReportEvent)
        for (auto& event : *m_Config->CustomReportEvent)
            m_dicCustomReportEventInfo.emplace(event.EventName, &event);
}

const UAReportEventInfo* AppConfig::GetUAReportEventInfoByName(const std::string& eventName)
{
    IndexReports();
    auto found = m_dicUAReportEventInfo.find(eventName);
    return eventName.empty() || found == m_dicUAReportEventInfo.end() ? nullptr : found->second;
}

const CustomReportEventInfo* AppConfig::GetCustomReportEventInfoByName(const std::string& eventName)
{
    IndexReports();
    auto found = m_dicCustomReportEventInfo.find(eventName);
    return eventName.empty() || found == m_dicCustomReportEventInfo.end() ? nullptr : found->second;
}

std::string AppConfig::Setting(const std::string& key, const std::string& fallback)
{
    return Boot() ? Boot()->GetGameConfig(key, fallback).value_or(fallback) : fallback;
}

bool AppConfig::TMPLoginSwitch()
{
    auto value = Boot() ? Boot()->GetGameConfig("TMPLoginSwitch", "false") : std::nullopt;
    return value && *value != "false";
}

bool AppConfig::IsSkipAuth()
{
    AppConfig* config = Boot();
    const std::string value = config ? config->GetGameConfig("IsSkipAuth", "false").value_or("false") : "false";
    if (value == "false")
        return false;
    const bool isOn = value == "true" || value == "1";
    if (!isOn)
        LogWrapper::LogWarning(kName, ", IsSkipAuth is neither true nor false: accounts are checked");
    else if (config->m_IsManual && !tessel::Application::IsDevelopmentBuild())
        LogWrapper::LogWarning(kName, ", IsSkipAuth does not count in a manual copy: accounts are checked");
    else
        return true;
    return false;
}

int64_t AppConfig::PUDBTime()
{
    auto days = Boot() ? Boot()->GetGameConfig("PUDBTime", "180") : std::nullopt;
    return int32_t(uint32_t(tessel::ToNumber<int32_t>(days.value_or("180")).value_or(0)) *
                   86400u); // wraps as the servers count it
}

std::optional<std::string> AppConfig::GameVersion()
{
    return Boot() ? Boot()->GetGameConfig("GameVersion", QOVA_GV) : std::nullopt;
}

std::string AppConfig::GameID()
{
    std::string id = FromSdk("GAME_ID");
    LogWrapper::LogInfo(kName, "GAME_ID:", id);
    return id;
}

std::string AppConfig::QOVASDKKey()
{
    std::string key = FromSdk("SDK_KEY"); // signs requests: the log says only whether there is one
    LogWrapper::LogInfo(kName, "SDK_KEY:", key.empty() || key == "0" ? "not set" : "set");
    return key;
}

std::string AppConfig::ChannelSign()
{
    return FieldOfBoot(&AppConfigInfo::ChannelSign);
}
std::string AppConfig::DSRUrl()
{
    return FieldOfBoot(&AppConfigInfo::DSRUrl);
}
std::string AppConfig::SAIchannel()
{
    return FieldOfBoot(&AppConfigInfo::SAIchannel);
}
std::string AppConfig::SAIlangType()
{
    return FieldOfBoot(&AppConfigInfo::SAIlangType);
}
std::string AppConfig::OvInitHost()
{
    return FieldOfBoot(&AppConfigInfo::OvInitHost);
}
int32_t AppConfig::SAIchannelId()
{
    return FieldOfBoot(&AppConfigInfo::SAIchannelId);
}
int32_t AppConfig::SAIaccountPlatType()
{
    return FieldOfBoot(&AppConfigInfo::SAIaccountPlatType);
}
int32_t AppConfig::VRDPASSChannelId()
{
    return SAIchannelId();
}
std::string AppConfig::GameUpdateUrl()
{
    return SdkOfBoot().GameUpdateUrl();
}
uint32_t AppConfig::UpdateChannelId()
{
    return SdkOfBoot().UpdateChannelId();
}
bool AppConfig::EnableSkerryUpdate()
{
    return SdkOfBoot().EnableSkerryUpdate();
}
std::string AppConfig::CirrelGameKey()
{
    return SdkOfBoot().CirrelGameKey();
}
int64_t AppConfig::CirrelGameID()
{
    return tessel::ToNumber<int64_t>(SdkOfBoot().CirrelGameID()).value_or(0);
}
