// Downloads manifest entries while the game runs, for the scripts. Each one that came is marked in the manifest.
#pragma once
#include "engine/core/value.h"
#include "src/hotupdate/download/download_service.h"

class InGameDownloader {
public:
    static void InjectArgs(const std::string& resUrl,
                           int redirectOptimizePeriod); // by the hot update, once it knows them
    static bool CanDownload() { return !s_ResUrl.empty(); }

    InGameDownloader();
    virtual ~InGameDownloader() { Dispose(); }
    void Dispose(); // also from inside a callback

    void AddListener(const tessel::Script& luaFunction); // in place of the one that is there

    float GetProgress() const { return m_LastProgress.value_or(m_DownloadService->GetProgress()); }
    std::string GetTotalSize() const { return m_TotalBytes; } // bytes, in decimal, like the next two
    std::string GetDownloadedSize() const { return std::to_string(m_DownloadService->GetDownloadedBytesByFile()); }
    std::string GetSpeed() const { return std::to_string(m_DownloadService->GetDeltaDownloadsInByte()); }

protected:
    void StartDownload(const DownloadList& files);

    const std::shared_ptr<HotUpdate::DownloadService> m_DownloadService =
        std::make_shared<HotUpdate::DownloadService>();
    tessel::Script m_LuaListener;
    tessel::Turns m_Turns; // end when it is disposed

private:
    inline static std::string s_ResUrl;
    inline static int s_RedirectOptimizePeriod = 0; // milliseconds
    int m_CurrTaskID = -1;                          // steps the service; -1: none
    std::string m_TotalBytes;
    std::optional<float> m_LastProgress; // once it is disposed, and the service has forgotten its list
};
