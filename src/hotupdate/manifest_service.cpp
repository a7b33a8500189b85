/*
 * Fetches the server's manifest, merges it into the local one and derives the download lists from
 * the result. RequestServerManifest has to succeed before MergeWithServerManifest, which in turn
 * fills the set of replaced files that CheckLocalManifest spares and OnNecessaryUpdateEnd deletes.
 * Finished downloads are marked in the local manifest, which ResourceManager owns and the rest of
 * the game shares. Between the start and the end of the necessary update that manifest changes in
 * memory only, so giving up can go back to the copy on disk.
 */
#include "src/hotupdate/manifest_service.h"

#include "engine/core/operation.h"
#include "engine/data/files.h"
#include "src/app/version.h"
#include "src/base/log/progress_line.h"
#include "src/hotupdate/download/download_manager.h"
#include "src/hotupdate/downloaders/activity_mod_helper.h"
#include "src/hotupdate/hot_update_log.h"
#include "src/hotupdate/launch/i_cs_callback_interface.h"
#include "src/hotupdate/version_service.h"
#include "src/hotupdate/web_fetch.h"
#include "src/resource/resource_manager.h"
#include "src/resource/settings/hot_update_config.h"
#include "src/resource/settings/localization.h"

#include <algorithm>

namespace HotUpdate {

namespace {

// Asked for on each use and not kept in the service, because merging and giving up can both put
// another manifest in its place. Null until there is one.
const std::shared_ptr<ABManifest>& Local()
{
    return ResourceManager::Instance()->LocalManifest();
}

// Compares parsed versions, not their text. A version that cannot be parsed counts as different,
// so a bad one leads to another try and not to an exception in the routine.
bool IsVersion(const std::string& version, const std::string& expected)
{
    try {
        return Version::Parse(version) == Version::Parse(expected);
    } catch (const std::exception&) {
        return false;
    }
}

} // namespace

// The version is taken by value: the routine goes on across frames, when a reference to the
// caller's string might no longer hold. After the last failure m_ServerManifest is left as it was,
// and HasServerManifest tells the caller.
tessel::Routine ManifestService::RequestServerManifest(std::string serverResVersion)
{
    const std::string url = m_VersionService.ResManifestUrl();
    ProgressLine::Log(kHotUpdateLog, "ManifestService: RequestServerManifest, ", url);
    for (int tried = 0; tried < HotUpdateConfig::GetManifestRetryCount; ++tried) {
        ProgressLine::Log(kHotUpdateLog, "ManifestService: Begin Download Server Manifest, ", url);
        const auto request = WebFetch(url, ABManifest::c_LargestText,
                                      [this](float progress) { m_CallBack.OnManifestProgressInfo(progress); });
        co_await request;
        if (request->Succeeded()) {
            ProgressLine::Log(kHotUpdateLog, "ManifestService: Download Server Manifest Success,", request->m_FinalUrl);
            // It is long: unpacking and reading it would hold the frame up.
            const auto parsed = std::make_shared<std::shared_ptr<ABManifest>>();
            // Both results are shared with the background job, so they stay valid for it even if
            // the routine is dropped while it runs. They are read only after the job has been
            // awaited.
            const auto reason = std::make_shared<std::string>();
            const auto parse = tessel::RunInBackground([request, parsed, reason] {
                *parsed = ABManifest::ParseManifest(std::move(request->m_Response), reason.get());
            });
            co_await parse;
            // A manifest that parses but has another version is refused like a broken one and
            // fetched again, since its file list would not fit the version being installed.
            if (*parsed && IsVersion((*parsed)->Version(), serverResVersion)) {
                m_ServerManifest = *parsed;
                co_return;
            }
            if (*parsed)
                LogWrapper::LogError(kHotUpdateLog, "ManifestService, Get Manifest version, ", (*parsed)->Version(),
                                     ", is not same with server res version,", serverResVersion);
            else
                LogWrapper::LogError(kHotUpdateLog, "ManifestService: Parse Error, ", *reason);
            LogWrapper::LogError(kHotUpdateLog,
                                 "ManifestService, manifest解析出错，主要是服务器配置有问题，等待1s后重试");
        } else {
            LogWrapper::LogError(kHotUpdateLog, "ManifestService,", request->m_Status, request->m_Error);
        }
        // Waits after the last failure too, so the routine ends a second after its final error
        // line.
        co_await tessel::RealSeconds(1);
    }
}

// Needs a server manifest: m_ServerManifest is dereferenced on both paths without a check.
void ManifestService::MergeWithServerManifest(bool& hasPatchDelete)
{
    hasPatchDelete = false;
    size_t changed = 0;
    if (Local()) {
        // Has to come before the merge, which may replace the shader's entry and with it the long
        // name of the file now open.
        if (const auto shader = Local()->GeFileMetaByName(ResourceConfig::s_ShaderABName))
            m_OldShader = shader->GetLongName();
        changed = Local()->Merge(*m_ServerManifest, hasPatchDelete, m_ToDeleteName2FMs).size();
        m_HasReplacedDownloads = // patches aside: they reach scripts that run
            std::ranges::any_of(m_ToDeleteName2FMs, [](const auto& old) { return !old.second->IsPatch(); });
    } else {
        // Without a local manifest the server's own object becomes the local one. Nothing is
        // replaced, so there is nothing to delete later.
        ResourceManager::Instance()->SetLocalManifest(m_ServerManifest);
        changed = m_ServerManifest->Repair().size();
    }
    LogWrapper::LogDebug("MergeWithServerManifest, DownloadCount=", changed,
                         ", Asset in apk=", ResourceManager::Instance()->StreamAssetsCount());
}

tessel::Routine ManifestService::CheckLocalManifest()
{
    std::set<std::string> keep = DownloadManager::TemporaryNames(); // an activity's, while the game runs
    if (!m_OldShader.empty())
        keep.insert(m_OldShader); // the manifest on disk still tells of it, and of the others
    // These files are superseded but may be deleted only in OnNecessaryUpdateEnd, once the merged
    // manifest is on disk.
    for (const auto& [name, meta] : m_ToDeleteName2FMs)
        keep.insert(meta->GetLongName());
    if (Local())
        co_await ABManifest::CheckLocal(Local(), std::move(keep));
    ProgressLine::Log(kHotUpdateLog, "资源升级 CheckLocalManifest");
}

// Sorts the entries that are not in the download directory. A necessary bundle goes to
// `highDownloadList`, a necessary patch to the answer, both whatever their language. Any other
// entry has to pass the language and the activity test to get into the answer. Entries are
// appended to `highDownloadList`, which is not cleared first.
DownloadList ManifestService::GetDownloadlist(DownloadList& highDownloadList)
{
    DownloadList normal;
    if (!Local())
        return normal;
    const ResourceManager& resources = *ResourceManager::Instance();
    const std::vector<std::string>& languages = Local()->m_Languages;
    const std::set<uint16_t> activities = ActivityModHelper::GetDownloadedActivityModSet();
    for (const FileMetaPtr& meta : Local()->GetFilesNotInHotUpdateDir()) {
        if (resources.IsInStreamAssets(meta->LongNameCompose()))
            continue;
        if (meta->IsHotUpdateNecessary()) {
            // Patches have a pass of their own, before the game as well.
            (meta->IsPatch() ? normal : highDownloadList).push_back(meta);
            continue;
        }
        // The type is an index into the manifest's languages. With two of them, type 2 gives an
        // empty name instead of a read past the end.
        const std::string language = meta->m_LanguageType < languages.size() ? languages[meta->m_LanguageType] : "";
        // Both halves must hold: a text bundle in the player's language is still left out while
        // its activity is not among the downloaded ones.
        if ((language == Localization::s_CurLanguage || language == Localization::s_DevelopLanguage) &&
            activities.contains(meta->m_ActivityID))
            normal.push_back(meta);
    }
    LogWrapper::LogDebug(kHotUpdateLog, "GetDownloadlist, DownloadCount=", normal.size(),
                         ", Asset in apk=", resources.StreamAssetsCount());
    return normal;
}

// The cast is unchecked, so the list may hold only FileMeta entries, as those from GetDownloadlist
// do.
DownloadList ManifestService::GetPatchUpdate(const DownloadList& fileList)
{
    DownloadList patches;
    std::copy_if(fileList.begin(), fileList.end(), std::back_inserter(patches),
                 [](const DownloadablePtr& file) { return std::static_pointer_cast<FileMeta>(file)->IsPatch(); });
    return patches;
}

bool ManifestService::DirtyManifestOnDownloadedOne(const std::string& name, const std::string& md5)
{
    const auto& manifest = Local();
    if (!manifest)
        return false;
    const FileMetaPtr meta = manifest->GeFileMetaByName(name);
    if (!meta) {
        // An unknown name or another md5 is no failure for the caller: the entry stays unmarked
        // and the answer is still true. That happens when a file was fetched for an entry that a
        // merge has since replaced.
        LogWrapper::LogWarning(kHotUpdateLog, "DirtyManifestOnDownloadedOne, 要标记的资源找不到,", name);
    } else if (!md5.empty() && MD5UInt::Parse(md5) != MD5UInt(meta->Md5())) {
        LogWrapper::LogWarning(kHotUpdateLog, "DirtyManifestOnDownloadedOne, 要标记的资源的md5和最新manifest不一致,",
                               name);
    } else {
        meta->SetIsInLocalHotUpdateDir(true);
        meta->SetIsLoaded(true);
        manifest->SetDirty();
        manifest->Save();
    }
    return true;
}

bool ManifestService::SaveManifestImmediately(const std::optional<std::string>& newResVersion)
{
    const auto& manifest = Local();
    if (!manifest)
        return false;
    // Set just before writing, so that the new version and the entries reach the disk in the same
    // save.
    if (newResVersion)
        manifest->SetVersion(*newResVersion);
    return manifest->SaveImmediately();
}

// The order matters. The flag is cleared first, or the save would not reach the disk; the manifest
// is written before the old files go, so that a break in between leaves files too many and not a
// manifest that tells of deleted ones. If writing fails, nothing is deleted and the set is kept.
bool ManifestService::OnNecessaryUpdateEnd()
{
    ResourceConfig::s_ManifestNoSave = false;
    if (!SaveManifestImmediately(std::nullopt))
        return false;
    // The exchange empties the member, so a second call deletes nothing twice.
    for (const auto& [name, meta] : std::exchange(m_ToDeleteName2FMs, {})) {
        const std::string path = DownloadManager::PathOf(ResourceConfig::ABPath(), *meta);
        if (path.empty())
            continue;
        if (ResourceConfig::s_LoaderLogSwitch)
            LogWrapper::LogDebug(kHotUpdateLog, "Delete old Resource:", path);
        // A file that cannot be deleted gets a warning, and the update still counts as ended.
        if (!tessel::Files::Delete(path))
            LogWrapper::LogWarning(kHotUpdateLog, "OnNecessaryUpdateEnd File.Delete exception,the file ", path,
                                   " may had loaded into memory, it doesn't matter, just wait for next CheckLocal.");
    }
    return true;
}

void ManifestService::OnNecessaryUpdateGivenUp()
{
    // The exchange makes this work only between start and end; at other times it does nothing. If
    // no manifest can be loaded from disk, the one in memory stays.
    if (std::exchange(ResourceConfig::s_ManifestNoSave, false))
        if (auto saved = ABManifest::LoadLocal())
            ResourceManager::Instance()->SetLocalManifest(std::move(saved));
}

} // namespace HotUpdate
