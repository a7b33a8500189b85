// The files of one timed activity at a time, when the player opens it: the hot update leaves them out.
//
// A downloader serves one request. When it ends, ActivityLuaProxy has let go of it already, so that the scripts can ask
// for the next activity while they are being told.
#pragma once
#include "src/hotupdate/downloaders/in_game_downloader.h"
#include "src/resource/manifest/file_meta.h"

#include <map>

enum class ActivityDownloaderCallbackType : int32_t { DownloadError, FatalError, Finish, SpaceNotEnough, NotUseWifi };

class ActivityDownloader : public InGameDownloader, public std::enable_shared_from_this<ActivityDownloader> {
public:
    ActivityDownloader() { LookForMissing(); }

    // In place of the one that is there; while it is busy, beside it: whoever opened a panel of the same activity wants
    // to hear of the end, too.
    void AddListener(const tessel::Script& luaFunction);
    // The listener is called with an ActivityDownloaderCallbackType and the activity when it ends. Away from a local
    // network it is first asked with NotUseWifi, the activity, and a function that takes the player's answer.
    void StartDownload(uint16_t activityID);                                 // ignored while it is busy
    uint16_t ProcessingActivityID() const { return m_ProcessingActivityID; } // 0: idle
    std::string GetTotalSize(uint16_t activityId);                           // bytes that are missing; empty: none

private:
    void LookForMissing();
    void CheckBeforeDownload(const DownloadList& files);
    void ContinueUpdate(const DownloadList& files);
    void OnDownloadCallback(ActivityDownloaderCallbackType type);

    uint16_t m_ProcessingActivityID = 0;
    std::vector<tessel::Script> m_MoreListeners;          // that came while it was busy
    bool m_IsLastUndecided = false;                       // the last of them may yet ask for another activity
    std::map<uint16_t, DownloadList> m_ActivityModuleMap; // what was missing of each activity at the last look
    std::string m_ListVersion;                            // the release of that list
};

// What scripts see of it. The shared downloader is made when it is first needed.
struct ActivityLuaProxy {
    static std::shared_ptr<ActivityDownloader> Downloader();
    static bool HasDownloadList(uint16_t activityId) { return !GetTotalSize(activityId).empty(); }
    // It is called as f(type, activityId) when the download ends. Without Wi-Fi it first gets f(NotUseWifi, activityId,
    // answer), and must call answer(true) or answer(false): until then nothing else is downloaded.
    static void AddListener(const tessel::Script& luaFunction) { Downloader()->AddListener(luaFunction); }
    static bool IsDownloaderBusy() { return CurrProcessingActivityID() != 0; }
    static int CurrProcessingActivityID() { return Downloader()->ProcessingActivityID(); }
    static void StartDownload(uint16_t activityId) { Downloader()->StartDownload(activityId); }
    static float GetProgress() { return Measured()->GetProgress(); }
    static std::string GetTotalSize(uint16_t activityId) { return Downloader()->GetTotalSize(activityId); }
    static std::string GetDownloadedSize() { return Measured()->GetDownloadedSize(); }
    static std::string GetSpeed() { return Downloader()->GetSpeed(); }
    static void SaveManifestImmediately();
    static void Dispose();

private:
    friend class ActivityDownloader;
    // The one whose end the scripts are being told of, until they have asked for the next activity; else the shared
    // one.
    static std::shared_ptr<ActivityDownloader> Measured();

    inline static std::shared_ptr<ActivityDownloader> s_Downloader;
    inline static std::weak_ptr<ActivityDownloader> s_Ending;
};

void DescribeActivityDownloader();
