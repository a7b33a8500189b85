// What the version server says: which application and resources are current, and where the content server has them.
#pragma once
#include "engine/core/routine.h"
#include "src/app/version.h"
#include "src/net/message/hot_update_version_info.h"

#include <memory>
#include <optional>

class CEventReplyGetVersionInfo2;

enum HotUpdateStatus : int32_t {
    HoutUpdateStatus_OK,
    HoutUpdateStatus_Fail,
    HoutUpdateStatus_Server_Maintain,
    HoutUpdateStatus_IsVerifyVersion // the build is under review: the review server knows more
};
std::string NameOf(HotUpdateStatus status); // the number of an unknown one

namespace HotUpdate {

enum class AppVersionCheckResult : int32_t { Invalid, Normal, LocalTooHigh, NeedUpdateApp };
enum class ResVersionCheckResult : int32_t { Invalid, Equal, LocalTooHigh, LocalTooLow };

// One good reply, with its versions parsed.
struct ServerVersionInfo {
    explicit ServerVersionInfo(const CEventReplyGetVersionInfo2& reply); // throws for a text that is no version

    HotUpdateVersionInfo m_Info;
    std::string m_FirstAppCfgUrlSuffix;
    bool m_EnableNativeDownload;
    Version m_MinimumCompatibleAppVersion, m_AppVersion, m_ResVersion, m_ZipResVersion;
};

class VersionService {
public:
    virtual ~VersionService() = default;

    // Asks the server, up to three times, in a task. PrepareRet then says how it ended.
    virtual tessel::Routine Prepare();
    HotUpdateStatus PrepareRet() const { return m_PrepareRet; }

    AppVersionCheckResult CheckAppUpdate() const;
    // Too low are also a local version that cannot be read, and the unfinished list of a release that the server does
    // not name any more.
    ResVersionCheckResult CheckResUpdate() const;

    // Of the last good reply; empty or off without one.
    std::string AppUrl() const { return Has() ? m_ServerVersionInfo->m_Info.app_url_android : ""; }
    uint64_t AppSize() const { return Has() ? m_ServerVersionInfo->m_Info.app_size_android : 0; }
    bool AppForceFullUpdate() const { return Has() && m_ServerVersionInfo->m_Info.app_force_full_update; }
    std::string ServerResVersion() const { return Has() ? m_ServerVersionInfo->m_Info.res_version : ""; }
    std::string ServerAppVersion() const { return Has() ? m_ServerVersionInfo->m_Info.app_version : ""; }
    std::string ServerMinimumCompatibleAppVersion() const
    {
        return Has() ? m_ServerVersionInfo->m_Info.min_app_version : "";
    }
    std::string ServerResUrl() const { return Has() ? m_ServerVersionInfo->m_Info.res_url : ""; }
    Version ServerZipResVersion() const { return Has() ? m_ServerVersionInfo->m_ZipResVersion : Version{}; }
    // In milliseconds.
    int RedirectOptimizePeriod() const { return Has() ? m_ServerVersionInfo->m_Info.redirect_optimize_period : 0; }
    bool EnableMultiHotUpdate() const { return Has() && m_ServerVersionInfo->m_Info.enable_multi_hotupdate; }
    bool EnableFirstAppUpdate() const { return !Has() || m_ServerVersionInfo->m_Info.enable_first_app_update; }
    bool EnableNativeDownload() const { return Has() && m_ServerVersionInfo->m_EnableNativeDownload; }

    // Addresses on the content server; the folders end in a slash.
    std::string ResUrl() const, ResManifestUrl() const, FirstAppResUrl() const, FirstAppCfgUrl() const;

protected:
    std::optional<ServerVersionInfo> m_ServerVersionInfo;
    std::string m_StrLocalAppVersion, m_StrLocalResVersion;
    std::string m_StrLocalListVersion; // of the release that the local manifest lists
    HotUpdateStatus m_PrepareRet = HoutUpdateStatus_Fail;

private:
    bool Has() const { return m_ServerVersionInfo.has_value(); }
    void LoadLocalVersionInfo();
};

} // namespace HotUpdate
