// The launch screen: a status line, a progress bar, download figures and one message box, in the template
// "LaunchUI.prefab". It stays until the login closes it, also when the hot update is over: Open keeps it alive by
// itself.
#pragma once
#include "src/base/events/event_manager.h"
#include "src/hotupdate/launch/i_cs_callback_interface.h"
#include "src/hotupdate/launch/ui_cs_string_table.h"
#include "src/resource/res_request.h"

#include <memory>

namespace tessel {
class Slider;
class Text;
class Transform;
} // namespace tessel

namespace HotUpdate {

// What the buttons lead to.
struct ILaunchScreenActions {
    virtual ~ILaunchScreenActions() = default;
    virtual void RetryGetVersion() = 0;
    virtual void RetryDownload(bool notifyUI) = 0;
    virtual void FirstAppProcessorRetryDownload() = 0;
    virtual void InstallApp(const std::string& appPath) = 0;
    virtual void OpenStore() = 0;
};

class HotUpdateUICSCallback : public ICSCallBackInterface, public std::enable_shared_from_this<HotUpdateUICSCallback> {
public:
    enum class MessageBoxType { Invalid, Normal, System }; // a lower one never replaces a higher one

    static std::shared_ptr<HotUpdateUICSCallback> Open(ILaunchScreenActions& actions); // of a singleton
    void OnFinish();                                                                   // closes it

    void OnNotice(UpdateCallbackType cbType, const std::string& param, Click appUpdateConfirmCb) override;
    void OnNoticeGetManifestError(const std::string& param, Confirm confirmCb) override;
    void OnNoticeSpaceNotEnough(float sizeInMB) override;
    void OnNoticeNotUseWifi(float sizeInMB, Confirm confirmCb) override;
    void OnNoticeBeginDownload(float sizeInMB, Confirm confirmCb) override;
    void OnAppProgress(const std::string& msg, uint64_t nowDownloadInByte, uint64_t totalSizeInByte,
                       uint32_t curSpeedInByte, bool isDownloading) override;
    void OnAppInstallApk(const std::string& appPath) override;
    void OnAppUpdateMessageBox(const std::string& msg, uint32_t errCode) override;
    void OnAppProgressFinish() override { UpdateUIProgress(1); }
    void OnAppZipDownloadProgressInfo(UpdateCallbackType cbType, uint64_t nowSizeInByte, uint64_t totalSizeInByte,
                                      uint64_t curSpeedInByte, bool enableNative) override;
    void OnAppZipUnCompressInfo(UpdateCallbackType cbType, float progress) override;
    void OnHotupdateConfigProgressInfo(float downloadProgress) override { UpdateUIProgress(downloadProgress); }
    void OnManifestProgressInfo(float downloadProgress) override { UpdateUIProgress(downloadProgress); }
    void OnHighResProgressInfo(float downloadProgress) override { UpdateUIProgress(downloadProgress); }
    void OnPatchProgressInfo(float downloadProgress) override { UpdateUIProgress(downloadProgress); }
    std::string GetDownloadSpeedString(uint64_t speedInByte) const override;
    std::string GetDownloadSizeString(uint64_t totalSizeInByte) const override;

private:
    explicit HotUpdateUICSCallback(ILaunchScreenActions& actions) : m_Actions(actions) {}
    struct Button { // without a text it is not there
        std::string m_Text;
        Click m_Do;
    };
    void ShowMessageBox(MessageBoxType mbType, const std::string& strTextID, Button left, Button right = {},
                        bool closeAfterClickOK = true);
    void SetButton(const char* path, const Button& button, bool closes);
    void UpdateUIMessage(const std::string& text);
    void UpdateUIProgress(float value);
    void UpdateDownloadInfo(uint64_t now, uint64_t total, uint64_t speed);
    void SetProgressInfoVisible(bool visible);
    // By their path below the root; none when the screen is closed or its template lacks them.
    tessel::Transform* Part(const std::string& path) const;
    void SetText(const std::string& path, const std::string& text) const;
    void SetActive(const std::string& path, bool active) const;

    ILaunchScreenActions& m_Actions;
    UICSStringTable m_StringTable;
    ResRequestPtr m_ResRequest;
    tessel::Ref<tessel::SceneObject> m_LaunchRoot;
    MessageBoxType m_CurrentMsgBoxType = MessageBoxType::Invalid;
    EventManager::Handler m_LoginEventHandler;
};

} // namespace HotUpdate
