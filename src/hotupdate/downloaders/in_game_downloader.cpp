#include "src/hotupdate/downloaders/in_game_downloader.h"

#include "engine/core/clock.h"
#include "src/base/tasks/task_manager.h"
#include "src/hotupdate/hot_update_manager.h"
#include "src/hotupdate/manifest_service.h"
#include "src/resource/settings/hot_update_config.h"

namespace {

bool DirtyManifestOnDownloadedOne(const DownloadablePtr& file)
{
    return HotUpdate::HotUpdateResVerify(*file) &&
           HotUpdate::ManifestService::DirtyManifestOnDownloadedOne(file->Name(), tessel::Digest::Hex(file->Md5()));
}

// Holds the service: a callback inside Update may dispose its owner.
tessel::Routine StepEveryFrame(std::shared_ptr<HotUpdate::DownloadService> service)
{
    for (int64_t last = tessel::Clock::Nanoseconds();;) {
        co_await tessel::NextFrame{};
        const int64_t now = tessel::Clock::Nanoseconds();
        service->Update(float(double(now - std::exchange(last, now)) / 1e6));
    }
}

} // namespace

void InGameDownloader::InjectArgs(const std::string& resUrl, int redirectOptimizePeriod)
{
    s_ResUrl = resUrl;
    s_RedirectOptimizePeriod = redirectOptimizePeriod;
}

InGameDownloader::InGameDownloader()
{
    m_DownloadService->onDownloadedOneCallback = DirtyManifestOnDownloadedOne;
}

void InGameDownloader::Dispose()
{
    if (TaskManager* tasks = TaskManager::Instance())
        if (const auto task = tasks->FindTask(std::exchange(m_CurrTaskID, -1)))
            task->Stop();
    m_LuaListener = nullptr;
    m_Turns.End();
    m_LastProgress = GetProgress();
    m_DownloadService->Dispose();
    LogWrapper::LogDebug("-----------> [InGameDownloader] Dispose ...");
}

void InGameDownloader::AddListener(const tessel::Script& luaFunction)
{
    if (!luaFunction)
        LogWrapper::LogDebug("-----------> [InGameDownloader] AddListener luaFunction is nil...");
    if (m_LuaListener)
        LogWrapper::LogDebug("-----------> [InGameDownloader] AddListener old m_LuaListener not nil...");
    m_LuaListener = luaFunction;
}

void InGameDownloader::StartDownload(const DownloadList& files)
{
    TaskManager* tasks = TaskManager::Instance();
    if (!tasks)
        return; // the program is ending
    m_LastProgress.reset();
    m_TotalBytes = std::to_string(CalculateSize(files));
    m_DownloadService->Reset(s_ResUrl, HotUpdate::HotUpdateConfig::HotUpdatePath(), s_RedirectOptimizePeriod, false, 0,
                             0);
    if (m_CurrTaskID < 0)
        m_CurrTaskID = tasks->StartTask(StepEveryFrame(m_DownloadService));
    m_DownloadService->StartDownload(files);
}
