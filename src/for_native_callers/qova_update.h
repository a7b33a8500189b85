// The SDK's own resource-update service. Here the hot update does that work: every operation answers that nothing was
// done, and no answer of the adapter is routed to the observers.
#pragma once
#include "src/sdk/adapter/qova_base_result.h"
#include "src/sdk/modules/result_events.h"

namespace QOVA {

// The input of UpdateStart. Both types start at -1, so a blank record can be told from one set to
// 0; RepoID starts at 0 and gives no such sign.
struct QOVAUpdateInitInfo : JsonSerializable {
    QOVA_RECORD(QOVAUpdateInitInfo, JsonSerializable)
    int32_t ActionType = -1, ResourceCopyType = -1;
    Text ResourceSavePath, FirstResourceDirPath;
    int64_t RepoID = 0;
};

// Has the same keys as QOVAUpdateStartRepoNewVersionInfo, but the size is NeedDownloadSize here
// and NeedDownLoadSize there, so code written for one does not compile with the other.
struct QOVAUpdateNewVersionInfo : JsonSerializable {
    QOVA_RECORD(QOVAUpdateNewVersionInfo, JsonSerializable)
    int32_t MethodID = 0;
    int32_t ActionType = -1, NewVersionType = -1;
    Text Version;
    uint64_t NeedDownloadSize = 0;
    Text GameDefinedStr;
};

struct QOVAUpdateStartRepoNewVersionInfo : JsonSerializable {
    QOVA_RECORD(QOVAUpdateStartRepoNewVersionInfo, JsonSerializable)
    int32_t MethodID = 0;
    int32_t ActionType = -1, NewVersionType = -1;
    Text Version;
    uint64_t NeedDownLoadSize = 0;
    Text GameDefinedStr;
};

// What UpdateProgressEvents carries. UpdateStep and ActionType start at -1, the other numbers at
// 0.
struct QOVAUpdateProgress : JsonSerializable {
    QOVA_RECORD(QOVAUpdateProgress, JsonSerializable)
    int32_t MethodID = 0;
    int32_t UpdateStep = -1;
    // 64 bits wide, since a value such as 5,000,000,000 is beyond the 4,294,967,295 that 32 bits
    // hold.
    uint64_t FinishedSize = 0, TotalSize = 0, Speed = 0;
    int32_t RemainTime = 0;
    double StepProgress = 0, TotalProgress = 0;
    Text ErrorMsg;
    int64_t RepoID = 0;
    int32_t ActionType = -1;
    int32_t TaskID = 0;
};

// Built on QOVABaseResult, so it has that record's fields besides these three; the second argument
// of QOVA_RECORD names the same base.
struct QOVAUpdateResult : QOVABaseResult {
    QOVA_RECORD(QOVAUpdateResult, QOVABaseResult)
    int32_t ActionType = -1;
    int64_t RepoID = 0;
    int32_t TaskID = 0;
};

struct QOVAUpdateOptionalRepoInitResult : QOVABaseResult {
    QOVA_RECORD(QOVAUpdateOptionalRepoInitResult, QOVABaseResult)
    int32_t ActionType = -1;
    int64_t RepoID = 0;
};

// The element type of the list from CheckOptionalRepoFiles, and not the record of an event.
struct QOVAUpdateOptionalRepoFilesStatus : JsonSerializable {
    QOVA_RECORD(QOVAUpdateOptionalRepoFilesStatus, JsonSerializable)
    Text FilePath;
    int32_t TotalFileNum = 0, VaildFileNum = 0;
    uint64_t NeedDownLoadSize = 0;
};

// The operations ignore their arguments and keep no state, so they can be called in any order.
// Callers learn that nothing happened from the value alone: false, an empty text, an empty list or
// -1. The events below do keep state, shared by the whole program.
struct QOVAUpdate {
    static bool UpdateStart(const QOVAUpdateInitInfo&) { return false; }
    static bool UpdateContiue(int64_t) { return false; }
    static bool UpdateStop(int64_t, int32_t) { return false; }
    static bool ModifyDownloadPriority(int64_t, int32_t, int32_t) { return false; }
    static std::string GetCurrentAppVersion() { return ""; }
    static std::string GetCurrentResourceVersion() { return ""; }
    // A loop over the result does nothing, but a caller cannot tell this from a check that found
    // no files.
    static std::vector<QOVAUpdateOptionalRepoFilesStatus> CheckOptionalRepoFiles(int64_t,
                                                                                 const std::vector<std::string>&)
    {
        return {};
    }
    // Answers -1 and not 0, which is the value TaskID has in a blank record.
    static int32_t DownLoadOptionalRepoFiles(int64_t, int32_t, const std::vector<std::string>&) { return -1; }
    static bool ToggleBackgroundUpdate(bool) { return false; }
    static void SetBackgroundUpdateNotificationContentTitle(const std::string&) {}

    // An inline static member is one object for the whole program and needs no definition in a
    // .cpp file, though many files include this header.
    inline static ResultEvents<QOVAUpdateResult> UpdateEvents{"No callback for UpdateEvents !"};
    inline static ResultEvents<QOVAUpdateStartRepoNewVersionInfo> UpdateStartRepoNewVersionInfoEvents{
        "No callback for UpdateNewVersionInfoEvents !"};
    // The text says UpdateBaseEvents, so look for that name and not the member's when searching
    // for the message.
    inline static ResultEvents<QOVAUpdateProgress> UpdateProgressEvents{"No callback for UpdateBaseEvents !"};
    inline static ResultEvents<QOVAUpdateOptionalRepoInitResult> UpdateOptionalRepoInitEvent{
        "No callback for UpdateOptionalRepoInitEvent !"};
    QOVA_OBSERVERS(AddUpdateResultObserver, RemoveUpdateResultObserver, UpdateEvents)
    QOVA_OBSERVERS(AddUpdateStartRepoNewVersionInfoObserver, RemoveUpdateStartRepoNewVersionInfoObserver,
                   UpdateStartRepoNewVersionInfoEvents)
    QOVA_OBSERVERS(AddUpdateProgressObserver, RemoveUpdateProgressObserver, UpdateProgressEvents)
    QOVA_OBSERVERS(AddUpdateOptionalRepoInitResultObserver, RemoveUpdateOptionalRepoInitResultObserver,
                   UpdateOptionalRepoInitEvent)

    static void OnUpdateStartRepoNewVersionInfo(const std::string& json)
    {
        // The JSON is passed on as it came; which record it stands for is settled by the template
        // argument of the event.
        UpdateStartRepoNewVersionInfoEvents.Answer(json);
    }
    static void OnUpdateProgress(const std::string& json) { UpdateProgressEvents.Answer(json); }
    static void OnUpdateResult(const std::string& json) { UpdateEvents.Answer(json); }
    static void OnUpdateOptionalRepoinitResult(const std::string& json) { UpdateOptionalRepoInitEvent.Answer(json); }
};

} // namespace QOVA
