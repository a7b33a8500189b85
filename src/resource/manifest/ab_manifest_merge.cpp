// Taking over newer manifests, and keeping the marks of downloaded files true.
#include "src/resource/manifest/ab_manifest.h"

#include "engine/core/operation.h"
#include "engine/data/files.h"
#include "src/app/local_db.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/manifest/manual_folder.h"
#include "src/resource/manifest/stream_list.h"
#include "src/resource/settings/localization.h"

#include <atomic>
#include <filesystem>

using tessel::Files;

namespace {

std::string DownloadPath(const FileMeta& meta)
{
    return Files::SafeJoin(ResourceConfig::ABPath(), meta.GetBlockName() + "/" + meta.GetLongName()).value_or("");
}

void SetDownloaded(FileMeta& meta, bool inFolder, bool inUse)
{
    meta.SetIsInLocalHotUpdateDir(inFolder);
    meta.SetIsLoaded(inUse);
}

void Forget(FileMeta& meta)
{
    SetDownloaded(meta, false, false);
    if (const std::string path = DownloadPath(meta); !path.empty())
        Files::Delete(path);
}

// The package's list, the manifest itself, and whatever stands beside it while it is saved.
bool IsOwnFile(const std::string& name)
{
    return name == ResourceConfig::s_StreamName || name.starts_with(ResourceConfig::s_ManifestName);
}

} // namespace

bool ABManifest::Ships(const FileMeta& meta) const
{
    return m_Shipped && m_Shipped->Contains(meta.LongNameCompose());
}

void ABManifest::TakeOver(const ABManifest& other)
{
    m_Index = other.m_Index;
    m_Languages = other.m_Languages;
    m_CurLanauages = other.m_CurLanauages;
}

std::vector<FileMetaPtr> ABManifest::Merge(const ABManifest& server, bool& hasPatchDelete,
                                           std::map<std::string, FileMetaPtr>& toDeletes)
{
    Localization::TrySwitchDefaultIfServerCurLanguageInvalid(server, m_Manual.get());
    hasPatchDelete = false;
    std::vector<FileMetaPtr> toDownload;
    std::map<std::string, FileMetaPtr> stale;
    for (size_t i = 0; i < Count(); ++i)
        if (auto meta = At(i); meta->IsInLocalHotUpdateDir())
            stale.emplace(meta->Name(), meta);
    for (size_t i = 0; i < server.Count(); ++i) {
        auto meta = server.At(i);
        const FileMeta* old = m_Index->Find(meta->LongNameCompose().Name);
        if (!old)
            LogWrapper::LogDebug([&] { return "New Resource" + meta->Name(); });
        else if (old->IsMd5Same(*meta))
            SetDownloaded(*meta, old->IsInLocalHotUpdateDir(), old->GetFlag(2));
        else
            SetDownloaded(*meta, false, false);
        if (old && meta->IsInLocalHotUpdateDir())
            stale.erase(meta->Name());
        else
            toDownload.push_back(std::move(meta));
    }
    for (auto& [name, meta] : stale)
        hasPatchDelete |= meta->IsPatch();
    stale.erase(ResourceConfig::s_ShaderABName);
    if (!stale.empty())
        toDeletes = std::move(stale);
    TakeOver(server);
    return toDownload;
}

void ABManifest::MergeApp(const ABManifest& inApp, bool compatibleVersionUpgrade)
{
    Localization::TrySwitchDefaultIfServerCurLanguageInvalid(inApp, m_Manual.get());
    for (size_t i = 0; i < inApp.Count(); ++i) {
        auto meta = inApp.At(i);
        if (const FileMeta* old = m_Index->Find(meta->LongNameCompose().Name)) {
            const bool keep = compatibleVersionUpgrade && old->IsMd5Same(*meta) && !Ships(*meta);
            SetDownloaded(*meta, keep && old->IsInLocalHotUpdateDir(), keep && old->GetFlag(2));
        }
    }
    TakeOver(inApp);
    m_Version = inApp.m_Version;
}

std::vector<FileMetaPtr> ABManifest::Diff(const ABManifest& other, bool canDoFirstAppUpdate) const
{
    std::vector<FileMetaPtr> missing;
    for (size_t i = 0; i < other.Count(); ++i) {
        auto meta = other.At(i);
        const FileMeta* own = m_Index->Find(meta->LongNameCompose().Name);
        const bool satisfied = own && own->IsMd5Same(*meta) &&
                               (own->IsInLocalHotUpdateDir() || (canDoFirstAppUpdate && !own->IsHotUpdateNecessary()));
        if (!satisfied)
            missing.push_back(std::move(meta));
    }
    return missing;
}

std::vector<FileMetaPtr> ABManifest::GetFilesNotInHotUpdateDir() const
{
    std::vector<FileMetaPtr> files;
    for (size_t i = 0; i < Count(); ++i)
        if (auto meta = At(i); !meta->IsInLocalHotUpdateDir())
            files.push_back(std::move(meta));
    return files;
}

void ABManifest::CheckLocal()
{
    std::map<std::string, std::string> unclaimed; // file name to path
    for (const std::string& path : Files::List(ResourceConfig::ABPath())) {
        const std::string name = std::filesystem::path(path).filename();
        const bool isOwn = name == ResourceConfig::s_ManifestName || name == ResourceConfig::s_ManifestTmp ||
                           name == ResourceConfig::s_StreamName;
        if (!CheckRubbishFile(name) && !isOwn)
            unclaimed[name] = ResourceConfig::ABPath() + "/" + path;
    }
    for (size_t i = 0; i < Count(); ++i) {
        auto meta = At(i);
        if (!meta->IsInLocalHotUpdateDir())
            continue;
        auto file = unclaimed.find(ResourceConfig::s_UseDevelopAB ? meta->Name() : meta->GetLongName());
        // Downloads are not flushed to the disk: a power cut may have left one short.
        if (file != unclaimed.end() && !Ships(*meta) && Files::Size(file->second) == meta->Len())
            unclaimed.erase(file);
        else
            SetDownloaded(*meta, false, false);
    }
    for (auto& [name, path] : unclaimed) {
        LogWrapper::LogDebug("CheckLocal Delete " + path);
        if (!Files::Delete(path))
            LogWrapper::LogError("CheckLocal cannot delete " + path);
    }
    Files::Delete(ResourceConfig::StreamListPath() + "/" + ResourceConfig::s_ManifestName); // left by the version check
}

std::vector<FileMetaPtr> ABManifest::Repair()
{
    for (const std::string& path : Files::List(ResourceConfig::ABPath()))
        if (!Files::Delete(ResourceConfig::ABPath() + "/" + path))
            LogWrapper::LogError("ABManifestBase.Repair File.Delete Exception," + path);
    std::vector<FileMetaPtr> all;
    for (size_t i = 0; i < Count(); ++i)
        all.push_back(At(i));
    return all;
}

void ABManifest::DelAB(const std::string& abname)
{
    const FileMeta* found = m_Index->Find(abname);
    if (!found)
        return;
    Forget(*Hold(found));
    SaveImmediately();
}

void ABManifest::DelDamaged(const std::string& abname)
{
    const FileMeta* found = m_Index->Find(abname);
    if (!found || !found->GetFlag(2))
        return;
    const std::string path = DownloadPath(*found);
    if (Files::Size(path) == found->Len() && (!found->IsAB() || tessel::Digest::Md5OfFile(path) == found->Md5()))
        return;
    LogWrapper::LogWarning("The download of " + abname + " is damaged. It is deleted and fetched again.");
    if (found->IsAB())
        return DelAB(abname);
    Forget(*Hold(found));
    SetDirty(); // a power cut may have left hundreds short: one save for all
}

tessel::Routine ABManifest::ClearOldCacheInThread()
{
    auto cleared = std::make_shared<std::atomic<bool>>(false);
    auto work = tessel::RunInBackground([cleared, folder = ResourceConfig::ABPath()] {
        for (auto& entry : std::filesystem::directory_iterator(folder))
            if (entry.is_regular_file() && !IsOwnFile(entry.path().filename()))
                std::filesystem::remove(entry.path());
        *cleared = true;
    });
    co_await work;
    if (*cleared) // else the next start tries again
        LocalDB::SetInt(c_ClearedKey, 1);
}
