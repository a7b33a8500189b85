// The launch screen, as everybody sees it who has something to tell the player before there are scripts. Main thread.
#pragma once
#include "engine/core/delegate.h"

#include <cstdint>
#include <string>

namespace tessel {
class SceneObject;
}

namespace HotUpdate {

// Values count up from 0 in the order written: FatalError is 0, Finish is 30. A type put in
// between moves the number of each one after it.
enum class UpdateCallbackType : int32_t {
    FatalError,
    RequestVersionServer,
    VersionServerError,
    VersionServerErrorMaintain,
    VersionServerErrorIsVerify,
    CheckVersion,
    LocalResTooHigh,
    NeedUpdateApp,
    LocalAppTooHigh,
    GetManifest,
    GetManifestError,
    NotUseWifi,
    SpaceNotEnough,
    StartDownloadFirstAppZips,
    DownloadFirstAppZipsError,
    EndDownloadFirstAppZips,
    StartUnZipFirstAppRes,
    EndUnZipFirstAppRes,
    GetHotupdateCfgError,
    TaskTimeOut,
    StartDownloadNecessaryRes,
    NecessaryResDownloadError,
    EndDownloadNecessaryRes,
    StartDownloadPatchRes,
    PatchDownloadError,
    PatchSaveError,
    EndDownloadPatchRes,
    PatchUpdateFinish,
    StartDownloadRes,
    DownloadError,
    Finish
};
const char* NameOf(UpdateCallbackType type);

struct ICSCallBackInterface {
    using Confirm = tessel::Delegate<void()>;
    using Click = tessel::Delegate<void(tessel::SceneObject*)>; // with the clicked object

    // Lets an implementation be destroyed through a pointer to this interface.
    virtual ~ICSCallBackInterface() = default;

    // The callback belongs to the boxes of NeedUpdateApp and LocalAppTooHigh. It can run more than
    // once, as those boxes stay open after a click; the screen test passes null for the other
    // types.
    virtual void OnNotice(UpdateCallbackType cbType, const std::string& param, Click appUpdateConfirmCb) = 0;
    // Boxes that ask: the confirming button runs the callback, the other one quits.
    virtual void OnNoticeGetManifestError(const std::string& param, Confirm confirmCb) = 0;
    virtual void OnNoticeSpaceNotEnough(float sizeInMB) = 0; // only quits
    // The size comes in megabytes, not bytes, and is shown with one decimal: 12.34 reads "12.3MB".
    virtual void OnNoticeNotUseWifi(float sizeInMB, Confirm confirmCb) = 0;
    virtual void OnNoticeBeginDownload(float sizeInMB, Confirm confirmCb) = 0;

    // The application's own update.
    virtual void OnAppProgress(const std::string& msg, uint64_t nowDownloadInByte, uint64_t totalSizeInByte,
                               uint32_t curSpeedInByte, bool isDownloading) = 0;
    virtual void OnAppInstallApk(const std::string& appPath) = 0;
    virtual void OnAppUpdateMessageBox(const std::string& msg, uint32_t errCode) = 0;
    virtual void OnAppProgressFinish() = 0;

    // Sizes are in bytes: 3 MB of 4 MB reads "75%". A total of 0 allows no percentage, and the
    // screen then keeps what it showed before.
    virtual void OnAppZipDownloadProgressInfo(UpdateCallbackType cbType, uint64_t nowSizeInByte,
                                              uint64_t totalSizeInByte, uint64_t curSpeedInByte, bool enableNative) = 0;
    // `progress` is a fraction, with 1 for done. Values above it are shown as "100%".
    virtual void OnAppZipUnCompressInfo(UpdateCallbackType cbType, float progress) = 0;
    virtual void OnHotupdateConfigProgressInfo(float downloadProgress) = 0;
    virtual void OnManifestProgressInfo(float downloadProgress) = 0;
    virtual void OnHighResProgressInfo(float downloadProgress) = 0;
    virtual void OnPatchProgressInfo(float downloadProgress) = 0;

    // The unit changes at 1048576 bytes: that speed gives "1.0MB/s", one byte less still gives
    // "1024.0KB/s".
    virtual std::string GetDownloadSpeedString(uint64_t speedInByte) const = 0;
    virtual std::string GetDownloadSizeString(uint64_t totalSizeInByte) const = 0;
};

} // namespace HotUpdate
