/*
 * Finds which files of an activity are missing on the device, fetches them and tells the scripts
 * how it ended. A request sets m_ProcessingActivityID, which marks the downloader as busy, sorts
 * the manifest by activity, passes the checks of space and network, and hands the list to the base
 * class. Its end goes through OnDownloadCallback, which makes the downloader idle before it calls
 * a listener. A request that the player declines, or that has nobody to ask, ends silently
 * instead.
 */
#include "src/hotupdate/downloaders/activity_downloader.h"

#include "engine/core/log.h"
#include "engine/core/main_thread.h"
#include "engine/core/type.h"
#include "engine/data/text.h"
#include "src/app/engine_game_helper.h"
#include "src/hotupdate/downloaders/activity_mod_helper.h"
#include "src/hotupdate/manifest_service.h"
#include "src/resource/resource_manager.h"
#include "src/resource/settings/hot_update_config.h"
#include "src/resource/settings/localization.h"
#include "src/sdk/reports/k4v_cirrel_helper.h"

#include <algorithm>

using CallbackType = ActivityDownloaderCallbackType;

namespace {

const char* NameOf(CallbackType type)
{
    // In the order of the enum, since its value is the index: Finish is 2, the third name.
    constexpr const char* names[] = {"DownloadError", "FatalError", "Finish", "SpaceNotEnough", "NotUseWifi"};
    return names[int(type)];
}

bool CheckLocalSpace(uint64_t sizeInByte)
{
    LogWrapper::LogDebug("-----------> [ActivityDownloader] CheckLocalSpace,sizeInByte=", sizeInByte,
                         ",sizeInMB=", EngineGameHelper::ConvertByteToMB(sizeInByte),
                         ",localFreeSpace=", EngineGameHelper::GetFreeSpace());
    if (EngineGameHelper::IsSpaceEnough(sizeInByte + 1))
        return true;
    K4VCirrelHelper::ReportCustomEvent("HotUpdate", "DiskSpaceIsFull");
    return false;
}

} // namespace

void ActivityDownloader::LookForMissing()
{
    m_ActivityModuleMap.clear();
    const ResourceManager& resources = *ResourceManager::Instance();
    const auto& manifest = resources.LocalManifest();
    m_ListVersion = manifest ? manifest->ListVersion() : "";
    for (size_t i = 0; manifest && i < manifest->Count(); ++i) {
        const FileMetaPtr meta = manifest->At(i);
        const auto& languages = manifest->m_Languages;
        const std::string language = meta->m_LanguageType < languages.size() ? languages[meta->m_LanguageType] : "";
        if (meta->m_ActivityID == 0)
            continue;
        // Made before the language is looked at: an activity with files in other languages only is
        // thus known, and StartDownload answers Finish rather than DownloadError.
        DownloadList& missing = m_ActivityModuleMap[meta->m_ActivityID]; // empty: all is there
        if (language != Localization::s_CurLanguage && language != Localization::s_DevelopLanguage)
            continue;
        if (!meta->IsInLocalHotUpdateDir() && !resources.IsInStreamAssets(meta->LongNameCompose()) && meta->Len() > 0)
            missing.push_back(meta);
    }
}

std::string ActivityDownloader::GetTotalSize(uint16_t activityId)
{
    const auto& manifest = ResourceManager::Instance()->LocalManifest();
    // Not while a request runs: LookForMissing would note the new version, and OnDownloadCallback
    // could no longer tell that a release has come since the download began.
    if (m_ProcessingActivityID == 0 && manifest && manifest->ListVersion() != m_ListVersion)
        LookForMissing();
    const auto found = m_ActivityModuleMap.find(activityId);
    DownloadList missing = found == m_ActivityModuleMap.end() ? DownloadList() : found->second;
    // The activity being fetched keeps its full list, so its total does not shrink as files
    // arrive. For the others a copy is thinned out, not the map.
    if (activityId != m_ProcessingActivityID) // the hot update may have brought some since
        std::erase_if(missing, [](const auto& file) {
            return std::static_pointer_cast<FileMeta>(file)->IsInLocalHotUpdateDir();
        });
    const uint64_t size = CalculateSize(missing);
    return size ? std::to_string(size) : "";
}

void ActivityDownloader::AddListener(const tessel::Script& luaFunction)
{
    if (m_ProcessingActivityID == 0)
        return InGameDownloader::AddListener(luaFunction);
    m_MoreListeners.push_back(luaFunction);
    // The next StartDownload settles it: while 12 is fetched, a listener followed by a request for
    // 7 is dropped, one followed by a request for 12 stays.
    m_IsLastUndecided = true;
}

void ActivityDownloader::StartDownload(uint16_t activityID)
{
    if (!HotUpdate::HotUpdateConfig::IsEnableHotUpdate())
        return;
    if (m_ProcessingActivityID != 0) {
        LogWrapper::LogWarning(tessel::Format("-----------> [ActivityDownloader] StartDownload of activity {0} is "
                                              "ignored: {1} is being downloaded",
                                              activityID, m_ProcessingActivityID));
        // The mark is cleared in either case, so a second request for another activity does not
        // remove a listener that came earlier.
        if (std::exchange(m_IsLastUndecided, false) && activityID != m_ProcessingActivityID)
            m_MoreListeners.pop_back(); // it was for that request
        return;
    }
    m_ProcessingActivityID = activityID;
    m_MoreListeners.clear(); // of a request that the player has declined
    LookForMissing();
    const auto found = m_ActivityModuleMap.find(activityID);
    // Activity 0 is never in the map, as LookForMissing skips it, and so goes on to Finish below.
    if (found == m_ActivityModuleMap.end() && activityID != 0) {
        OnDownloadCallback(CallbackType::DownloadError); // there is none of that number
    } else if (found == m_ActivityModuleMap.end() || found->second.empty()) {
        LogWrapper::LogDebug(tessel::Format("-----------> [ActivityModHelper] Activity {0} 已下载完成过", activityID));
        OnDownloadCallback(CallbackType::Finish);
    } else {
        LogWrapper::LogDebug("-----------> [ActivityDownloader] GetDownloadlist, DownloadCount=", found->second.size());
        CheckBeforeDownload(found->second);
    }
}

void ActivityDownloader::CheckBeforeDownload(const DownloadList& files)
{
    // Space comes first: the player is not asked about mobile data for files that would not fit.
    if (!CheckLocalSpace(CalculateSize(files)))
        return OnDownloadCallback(CallbackType::SpaceNotEnough);
    if (EngineGameHelper::GetNetworkConnectedState() == 2)
        return ContinueUpdate(files);
    // Nobody could answer, and the downloader would stay busy if the number were not reset.
    if (!m_LuaListener) {
        LogWrapper::LogWarning("-----------> [ActivityDownloader] there is no listener to ask about mobile data");
        m_ProcessingActivityID = 0;
        return;
    }
    const tessel::Turn turn = m_Turns.Take(); // the player may take his time, and tap twice
    const tessel::Delegate<void(bool)> answer = [this, turn](bool agreed) {
        if (!turn)
            return;
        // The first answer ends the turn, so a second call of the same function returns above and
        // changes nothing.
        m_Turns.End();
        K4VCirrelHelper::ReportCustomEvent("ActivityDownloader", "MobileNetHotupdate", {agreed ? "True" : "False"});
        if (agreed) {
            // This clears the map that the list in question belonged to. The new list leaves out
            // what the hot update has brought since.
            LookForMissing(); // he may have taken his time
            return ContinueUpdate(m_ActivityModuleMap[m_ProcessingActivityID]);
        }
        m_ProcessingActivityID = 0;
    };
    // A copy, because the script may decline inside this call and then set another listener in
    // place of the one that is running.
    const tessel::Script listener = m_LuaListener;
    listener->Invoke<void>(int(CallbackType::NotUseWifi), int(m_ProcessingActivityID), answer);
}

void ActivityDownloader::ContinueUpdate(const DownloadList& files)
{
    const auto end = [this](CallbackType type) { return [this, type] { OnDownloadCallback(type); }; };
    m_DownloadService->onFailCallback = end(CallbackType::DownloadError);
    m_DownloadService->onFatalCallback = end(CallbackType::FatalError);
    m_DownloadService->onFinishCallback = [this] {
        ResourceManager::Instance()->SetReplacedAside(); // or who loads anew would get the old files
        OnDownloadCallback(CallbackType::Finish);
    };
    InGameDownloader::StartDownload(files);
}

void ActivityDownloader::OnDownloadCallback(CallbackType type)
{
    // Keeps this object alive after the proxy has let go of it below. Without a shared_ptr as
    // owner, shared_from_this would throw.
    const std::shared_ptr<ActivityDownloader> self = shared_from_this();
    if (type == CallbackType::Finish) {
        const auto& manifest = ResourceManager::Instance()->LocalManifest();
        if (manifest && manifest->ListVersion() != m_ListVersion) { // a release has come meanwhile
            // A list made for 1.0.1 may be done when the manifest is already at 1.0.2: what that
            // one lacks is fetched first, and the scripts hear of one end only. The new version is
            // noted here, so the next Finish passes unless yet another release comes.
            LookForMissing();
            if (const DownloadList& missing = m_ActivityModuleMap[m_ProcessingActivityID]; !missing.empty())
                return ContinueUpdate(missing);
        }
        // The activity is recorded only once the manifest is saved; if that fails, the scripts get
        // FatalError.
        if (HotUpdate::ManifestService::SaveManifestImmediately(std::nullopt))
            ActivityModHelper::NotifyDownloadedActivityModFlag(m_ProcessingActivityID, true);
        else
            type = CallbackType::FatalError;
    }
    K4VCirrelHelper::ReportCustomEvent("ActivityDownloader", "OnDownloadCallback", {NameOf(type)});
    // Number and listeners go into locals before Dispose, and the calls below need nothing else of
    // this object. A function that was added twice is told once.
    const int activity = std::exchange(m_ProcessingActivityID, 0);
    std::vector<tessel::Script> listeners{m_LuaListener};
    for (const tessel::Script& more : std::exchange(m_MoreListeners, {}))
        if (std::ranges::none_of(listeners, [&](const auto& each) { return each && more && each->Same(*more); }))
            listeners.push_back(more);
    Dispose();
    if (ActivityLuaProxy::s_Downloader == self)
        ActivityLuaProxy::s_Downloader = nullptr;
    tessel::MainThread::Post([self] {}); // its service may be calling us
    // Puts the previous s_Ending back when the calls are over. They may nest: a listener asks for
    // an activity with nothing missing, and its end is told from within this loop.
    struct Telling {
        ~Telling() { ActivityLuaProxy::s_Ending = m_Before; }
        std::weak_ptr<ActivityDownloader> m_Before;
    } telling{std::exchange(ActivityLuaProxy::s_Ending, self)};
    for (const tessel::Script& each : listeners) {
        try {
            if (each)
                each->Invoke<void>(int(type), activity);
        } catch (...) { // it may belong to a panel that is gone, and the others still want to hear
            tessel::Log::CurrentException("the listener of an activity's download");
        }
    }
}

std::shared_ptr<ActivityDownloader> ActivityLuaProxy::Measured()
{
    const auto ending = s_Ending.lock();
    // s_Downloader is tested first because IsDownloaderBusy would create one. An idle new one does
    // not count, so a listener still reads the final figures of the download it is told about.
    return ending && !(s_Downloader && IsDownloaderBusy()) ? ending : Downloader();
}

std::shared_ptr<ActivityDownloader> ActivityLuaProxy::Downloader()
{
    if (!s_Downloader)
        s_Downloader = std::make_shared<ActivityDownloader>();
    return s_Downloader;
}

void ActivityLuaProxy::SaveManifestImmediately()
{
    if (s_Downloader)
        HotUpdate::ManifestService::SaveManifestImmediately(std::nullopt);
}

void ActivityLuaProxy::Dispose()
{
    // The shared pointer is emptied first: whoever asks for the downloader during Dispose gets a
    // new one.
    if (const auto downloader = std::exchange(s_Downloader, nullptr))
        downloader->Dispose();
}

void DescribeActivityDownloader()
{
    using P = ActivityLuaProxy;
    tessel::Describe<CallbackType>("ActivityDownloaderCallbackType")
        .Constant("DownloadError", CallbackType::DownloadError)
        .Constant("FatalError", CallbackType::FatalError)
        .Constant("Finish", CallbackType::Finish)
        .Constant("SpaceNotEnough", CallbackType::SpaceNotEnough)
        .Constant("NotUseWifi", CallbackType::NotUseWifi);
    using G = InGameDownloader;
    tessel::Describe<G>("InGameDownloader")
        .Method("AddListener", &G::AddListener)
        .Method("GetProgress", &G::GetProgress)
        .Method("GetDownloadedSize", &G::GetDownloadedSize)
        .Method("GetSpeed", &G::GetSpeed);
    using D = ActivityDownloader;
    // GetTotalSize stands twice, because in C++ the one that takes an activity hides the one of
    // the base class.
    tessel::Describe<D, G>("ActivityDownloader")
        .Property("ProcessingActivityID", &D::ProcessingActivityID)
        .Property(
            "IsBusy", +[](D& self) { return self.ProcessingActivityID() != 0; })
        .Method("StartDownload", &D::StartDownload)
        .Method("GetTotalSize", &D::GetTotalSize)
        .Method("GetTotalSize", &G::GetTotalSize);
    tessel::Describe<P>("ActivityLuaProxy")
        .StaticProperty("Downloader", &P::Downloader)
        .Static("HasDownloadList", &P::HasDownloadList)
        .Static("AddListener", &P::AddListener)
        .Static("IsDownloaderBusy", &P::IsDownloaderBusy)
        .Static("CurrProcessingActivityID", &P::CurrProcessingActivityID)
        .Static("StartDownload", &P::StartDownload)
        .Static("GetProgress", &P::GetProgress)
        .Static("GetTotalSize", &P::GetTotalSize)
        .Static("GetDownloadedSize", &P::GetDownloadedSize)
        .Static("GetSpeed", &P::GetSpeed)
        .Static("SaveManifestImmediately", &P::SaveManifestImmediately)
        .Static("Dispose", &P::Dispose);
}
