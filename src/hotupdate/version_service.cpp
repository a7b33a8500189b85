/*
 * Asks a version server which application and resources are current, and from its reply tells how
 * the local versions compare and where the files lie. Prepare has to finish first: it reads the
 * local versions, picks a server, sends the request and fills m_PrepareRet and, after a good
 * reply, m_ServerVersionInfo. The two checks and the address functions work on that stored state
 * and send nothing. Without a good reply the checks return their failure results and the addresses
 * are empty.
 */
#include "src/hotupdate/version_service.h"

#include "engine/device/application.h"
#include "engine/device/system_info.h"
#include "src/app/app_config.h"
#include "src/app/engine_game_helper.h"
#include "src/app/i_game_main.h"
#include "src/base/log/progress_line.h"
#include "src/hotupdate/hot_update_above.h"
#include "src/hotupdate/hot_update_log.h"
#include "src/hotupdate/hot_update_manager.h"
#include "src/net/message/ask_server.h"
#include "src/net/message/built_in_messages.h"
#include "src/net/transport/channels/net_addr_helper.h"
#include "src/resource/resource_manager.h"
#include "src/resource/settings/hot_update_config.h"

// The status may lie outside the enum, since Prepare casts the number in the reply unchecked. The
// names are found by value and must keep the enum's order: 2 gives the third name, while 7 gives
// "7".
std::string NameOf(HotUpdateStatus status)
{
    constexpr const char* names[] = {"HoutUpdateStatus_OK", "HoutUpdateStatus_Fail", "HoutUpdateStatus_Server_Maintain",
                                     "HoutUpdateStatus_IsVerifyVersion"};
    return status >= 0 && status < 4 ? names[status] : std::to_string(int(status));
}

namespace HotUpdate {

namespace {

// The player's choice counts only when all three conditions hold; otherwise the configured address
// is used. The result is empty when there is no game main or it has no configuration.
std::optional<HotUpdateAbove::Server> VersionServer()
{
    // After the login the player has chosen. Start types other than Normal begin without it.
    if (AppConfig::TMPLoginSwitch() && HotUpdateManager::Instance()->HasWaited() && g_HotUpdateAbove.m_SelectedZone)
        return g_HotUpdateAbove.m_SelectedZone();
    AppConfig* config = IGameMain::Instance() ? IGameMain::Instance()->appConfig() : nullptr;
    return config ? std::optional(HotUpdateAbove::Server{config->ServerVersionHost(), config->ServerVersionPort()})
                  : std::nullopt;
}

} // namespace

// The versions are parsed from m_Info, not from the reply, so m_Info has to stay declared before
// them: members are initialised in the order of their declaration.
ServerVersionInfo::ServerVersionInfo(const CEventReplyGetVersionInfo2& reply)
    : m_Info(reply.version_info),
      m_FirstAppCfgUrlSuffix(reply.first_app_cfg_url_suffix),
      m_EnableNativeDownload(reply.enable_native_download),
      m_MinimumCompatibleAppVersion(Version::Parse(m_Info.min_app_version)),
      m_AppVersion(Version::Parse(m_Info.app_version)),
      m_ResVersion(Version::Parse(m_Info.res_version)),
      m_ZipResVersion(Version::Parse(m_Info.zip_res_version))
{
}

// Replaces only what the resource manager knows. With an empty version or no manifest, the texts
// of an earlier call stay.
void VersionService::LoadLocalVersionInfo()
{
    const ResourceManager& resources = *ResourceManager::Instance();
    if (!resources.LocalAppVersion().empty())
        m_StrLocalAppVersion = resources.LocalAppVersion();
    if (resources.LocalManifest()) {
        m_StrLocalResVersion = resources.LocalManifest()->Version();
        m_StrLocalListVersion = resources.LocalManifest()->ListVersion();
    }
}

tessel::Routine VersionService::Prepare()
{
    LoadLocalVersionInfo();
    // Stands until a reply says otherwise, so having no server, or getting no reply at all, both
    // end as a failure.
    m_PrepareRet = HoutUpdateStatus_Fail;
    auto server = VersionServer();
    if (!server) {
        LogWrapper::LogError(kHotUpdateLog, "VersionService LoginManager.GetSelectZone() == null");
        co_return;
    }
    // The count covers all attempts, and a change to the verify server uses one up. With three, a
    // failed call, then the redirect, leave one attempt for the verify server.
    for (int attempt = 0; attempt < HotUpdateConfig::GetVersionRetryCount; ++attempt) {
        if (attempt > 0)
            co_await tessel::RealSeconds(1);
        // Built anew in each round, because a redirect may have replaced the server.
        const std::string address = server->m_Host + ":" + std::to_string(server->m_Port);
        LogWrapper::LogDebug(kHotUpdateLog, "VersionService: Begin Download Server Version Info,", address);
        const auto request = std::make_shared<CEventRequestGetVersionInfo2>();
        request->client_app_version = m_StrLocalAppVersion;
        request->client_res_version = m_StrLocalResVersion;
        request->device_model = tessel::SystemInfo::GetDeviceModel();
        request->operating_system = tessel::SystemInfo::GetOperatingSystem();
        const tessel::Platform platform = tessel::Application::GetPlatform();
        request->osId = platform == tessel::Platform::IPhone || platform == tessel::Platform::MacOs ? 2 : 1;
        const auto answer = BaseUtil::AskServer<CEventReplyGetVersionInfo2>(
            "VersionService.bulletin", *BaseUtil::NetAddrHelper::HostToAddrInfo(server->m_Host, server->m_Port),
            request, 8000);
        co_await answer;
        const auto reply = answer->m_Reply;
        // Without a reply m_PrepareRet keeps its value: a failure, or IsVerifyVersion if an
        // earlier round was redirected.
        if (!reply) {
            LogWrapper::LogError(kHotUpdateLog, "VersionService call failed,", answer->m_Reason, ",", address);
            continue;
        }
        m_PrepareRet = HotUpdateStatus(reply->ret);
        if (m_PrepareRet == HoutUpdateStatus_IsVerifyVersion) {
            server = {reply->verify_bulletin_info.host, reply->verify_bulletin_info.port};
            LogWrapper::LogDebug(kHotUpdateLog, "VersionService change to verify service:", server->m_Host,
                                 server->m_Port);
            // Both are set before the verify server has answered, and they stay set even if it
            // never does.
            ResourceManager::Instance()->AppleVerifyBulletin = tessel::Value::From(reply->verify_bulletin_info);
            ResourceManager::Instance()->IsAppleVerify = true;
            continue;
        }
        // A refusal such as maintenance is a real answer, so it is kept and the server is not
        // asked again.
        if (m_PrepareRet != HoutUpdateStatus_OK)
            break;
        try {
            m_ServerVersionInfo.emplace(*reply);
            LogWrapper::LogDebug(kHotUpdateLog, "VersionService: Download Server Version Info Success,", address);
            break;
        } catch (const std::exception& e) {
            // The server said OK, but a version in its reply could not be read. The status goes
            // back to a failure, and the loop goes on to the next attempt if one is left.
            m_ServerVersionInfo.reset();
            m_PrepareRet = HoutUpdateStatus_Fail;
            LogWrapper::LogError(kHotUpdateLog, "VersionService: ParseServerVersion ERROR:", e.what());
            LogWrapper::LogError(kHotUpdateLog, "VersionService, ParseServerVersion failed!", address);
        }
    }
}

// With a minimum of 1.3.0 and a current 1.5.0, a local 1.2.0 needs an update, 1.4.0 is normal
// although it is not the newest, and 1.6.0 is too high. A missing reply makes value() throw, which
// ends as Invalid, as does an unreadable local version.
AppVersionCheckResult VersionService::CheckAppUpdate() const
{
    LogWrapper::LogInfo("-----------> [HotUpdateManager],m_StrLocalAppVersion=", m_StrLocalAppVersion,
                        ",m_ServerMinimumCompatibleAppVersion=", ServerMinimumCompatibleAppVersion(),
                        ",m_ServerAppVersion=", ServerAppVersion());
    try {
        const Version local = Version::Parse(m_StrLocalAppVersion);
        const ServerVersionInfo& server = m_ServerVersionInfo.value();
        return local < server.m_MinimumCompatibleAppVersion ? AppVersionCheckResult::NeedUpdateApp
               : local > server.m_AppVersion                ? AppVersionCheckResult::LocalTooHigh
                                                            : AppVersionCheckResult::Normal;
    } catch (const std::exception& e) {
        LogWrapper::LogError(kHotUpdateLog, "VersionService: CheckAppUpdate ERROR:", e.what());
        return AppVersionCheckResult::Invalid;
    }
}

ResVersionCheckResult VersionService::CheckResUpdate() const
{
    ProgressLine::Log("-----------> [HotUpdateManager],m_StrLocalResVersion=", m_StrLocalResVersion,
                      ",serverResVersion=", ServerResVersion(), ",m_StrLocalListVersion=", m_StrLocalListVersion);
    try {
        const Version local = Version::Parse(m_StrLocalResVersion);
        const ServerVersionInfo& server = m_ServerVersionInfo.value();
        // The list version is parsed only when the local version equals the server's. If both are
        // 1.0.9 but the manifest lists 1.0.8, the result is still LocalTooLow.
        return local > server.m_ResVersion ? ResVersionCheckResult::LocalTooHigh
               : local < server.m_ResVersion || Version::Parse(m_StrLocalListVersion) != server.m_ResVersion
                   ? ResVersionCheckResult::LocalTooLow
                   : ResVersionCheckResult::Equal;
    } catch (const std::exception& e) {
        LogWrapper::LogError(kHotUpdateLog, "VersionService: CheckResUpdate ERROR:", e.what());
        // A missing server reply ends here too, through value(), so it cannot be told from
        // resources that are really old.
        return ResVersionCheckResult::LocalTooLow;
    }
}

// No slash is put between the first three parts, so res_url has to end in its own.
std::string VersionService::ResUrl() const
{
    return Has() ? m_ServerVersionInfo->m_Info.res_url + m_ServerVersionInfo->m_Info.res_root_name +
                       ResourceConfig::s_Plat + "/"
                 : "";
}

// The folder is named after the server's application version, not the local one, with a folder for
// each resource version below it.
std::string VersionService::ResManifestUrl() const
{
    if (!Has())
        return "";
    const HotUpdateVersionInfo& info = m_ServerVersionInfo->m_Info;
    return info.res_url + info.app_version + ResourceConfig::s_Plat + "/" + info.res_version + "/" +
           ResourceConfig::s_ManifestName;
}

// Here the version of the running application names the folder, unlike in ResManifestUrl.
std::string VersionService::FirstAppResUrl() const
{
    return Has() ? m_ServerVersionInfo->m_Info.res_url + EngineGameHelper::CurrentAppVersion() +
                       ResourceConfig::s_Plat + "/" + HotUpdateConfig::c_ZipDirName + "/"
                 : "";
}

std::string VersionService::FirstAppCfgUrl() const
{
    // Needed although FirstAppResUrl checks as well: its empty text would leave a bare file name
    // here.
    if (!Has())
        return "";
    const std::string& suffix = m_ServerVersionInfo->m_FirstAppCfgUrlSuffix;
    // The suffix brings its own slash, so an empty one leaves no double slash.
    return FirstAppResUrl() + (suffix.empty() ? "" : suffix + "/") + HotUpdateConfig::c_ConfigName;
}

} // namespace HotUpdate
