// The hot-update manager as its services know it, and who hears of its end.
#pragma once
#include "engine/core/delegate.h"
#include "src/hotupdate/version_service.h"

namespace HotUpdate {

enum class HotUpdateState : int32_t { Invalid, Init, NecessaryFinish, PatchFinish, Finish };
enum class HotUpdateVersionCheckResult : int32_t {
    Invalid,
    CloseHotUpdate,
    CannotEnter,
    UpdateApp,
    UpdatePatch,
    UpdateRes
};

struct IHotUpdateMgrInterface {
    virtual ~IHotUpdateMgrInterface() = default;
    virtual HotUpdateState State() const = 0;
    virtual ResVersionCheckResult ResCheckResult() const = 0;
    // True: go on. False: the player is asked, and `callback` comes when he agrees and there is room; or there is none.
    virtual bool CheckBeforeDownload(uint64_t downloadSizeInByte, uint64_t checkLocalSpaceSizeInByte,
                                     tessel::Delegate<void()> callback) = 0;
};

struct ILifecycleObserver {
    virtual ~ILifecycleObserver() = default;
    virtual void OnHotUpdateFinish(bool hadDownloadProgress) = 0;
};

} // namespace HotUpdate
