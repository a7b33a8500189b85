// Another application package, when the installed one is out of date or newer than the server's: from the store, or
// through the publisher's update component.
#pragma once
#include "engine/core/routine.h"
#include "engine/core/turn.h"
#include "src/hotupdate/i_hot_update_mgr_interface.h"
#include "src/hotupdate/launch/i_cs_callback_interface.h"
#include "src/sdk/services/k4v_skerry_proxy.h"

namespace HotUpdate {

class AppDownloadService {
public:
    // Asks the player at once.
    AppDownloadService(IHotUpdateMgrInterface& hotupdateMgr, ICSCallBackInterface& callback,
                       AppVersionCheckResult appVersionCheckRes, std::string appUrl, uint64_t latestAppSize,
                       bool forceFullUpdate);

    void Update(); // every frame
    void CirrelInstallApp(const std::string& appPath);
    // Only web and store addresses: it comes from outside.
    void URLDownloadApp();

private:
    void ConfirmDownloadApp(tessel::SceneObject*);
    void ConfirmDownloadAppByUrl(tessel::SceneObject*) { URLDownloadApp(); }
    tessel::Routine CheckSkerryUpdate();
    void ContinueSkerryUpdate();

    IHotUpdateMgrInterface& m_HotUpdateMgr;
    ICSCallBackInterface& m_CallBack;
    AppUpdateInfo m_AppUpdateInfo;
    const std::string m_AppUrl;
    const uint64_t m_LatestAppSize;                // 0: not known
    const bool m_ForceFullUpdate;                  // from the store only
    std::unique_ptr<K4VSkerryProxy> m_SkerryProxy; // made when it is needed
    tessel::Turns m_Checks;                        // the box stays, and may be answered again
};

} // namespace HotUpdate
