// Taking over newer manifests, and keeping the marks of downloaded files true.
#include "src/resource/manifest/ab_manifest.h"

#include "engine/core/operation.h"
#include "engine/data/files.h"
#include "src/app/local_db.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/manifest/folder_check.h"
#include "src/resource/manifest/manual_folder.h"
#include "src/resource/manifest/stream_list.h"
#include "src/resource/settings/localization.h"

#include <atomic>
#include <ctime>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>

using tessel::Files;

namespace {

// Empty when the joined path is refused; Forget then clears the marks and deletes nothing.
std::string DownloadPath(const FileMeta& meta)
{
    return Files::SafeJoin(ResourceConfig::ABPath(), meta.GetBlockName() + "/" + meta.GetLongName()).value_or("");
}

// Being in the folder and being in use are separate marks. The second is what GetFlag(2) reads
// back.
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
    // Without a package list nothing counts as shipped.
    return m_Shipped && m_Shipped->Contains(meta.LongNameCompose());
}

void ABManifest::TakeOver(const ABManifest& other)
{
    // The index is shared, not copied: marks set on the other manifest's entries beforehand are
    // the marks seen here afterwards. The old index goes with this line, so comparing old with new
    // must be finished.
    m_Index = other.m_Index;
    m_ListVersion = other.m_Version;
    m_Languages = other.m_Languages;
    m_CurLanauages = other.m_CurLanauages;
}

// Starts with every old entry in the folder as stale and strikes out those the new list still has
// unchanged. Say a, b and c are downloaded, and the server has the same a, another digest for b,
// and no c: a keeps its marks, b is to be downloaded, and the old b and c are stale. The marks are
// written into the server's own entries, which TakeOver then shares.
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
        // An unchanged file that is not in the folder is answered too.
        if (old && meta->IsInLocalHotUpdateDir())
            stale.erase(meta->Name());
        else
            toDownload.push_back(std::move(meta));
    }
    // Asked before the shader bundle is struck out, so the answer covers all stale entries.
    for (auto& [name, meta] : stale)
        hasPatchDelete |= meta->IsPatch();
    // The old shader bundle is never handed over for deletion.
    stale.erase(ResourceConfig::s_ShaderABName);
    // With nothing stale, the caller's map keeps what it held.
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
            // A new application forgets which patches it has to load. They come again.
            const bool keep = compatibleVersionUpgrade && old->IsMd5Same(*meta) && !Ships(*meta) && !meta->IsPatch();
            // Only marks change here; no file is deleted. A file that the package ships loses its
            // marks, so that it is read from there.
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
        // The digest must match in either case. A file outside the folder passes only if the
        // caller allows it and the entry does not insist on being downloaded.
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

// Lists the folder and reads doubtful files in the background, then applies the result here. Both
// parameters are taken by value because the routine outlives the call that started it.
tessel::Routine ABManifest::CheckLocal(std::shared_ptr<ABManifest> manifest, std::set<std::string> keep)
{
    constexpr size_t kReaders = 8;
    const auto index = manifest->m_Index;
    // Taken before the listing, so that a file written during the check does not pass as settled
    // later.
    const int64_t begin = std::time(nullptr);
    // Must be asked before `keep` is moved away on the next line.
    const bool readsAll = keep.empty(); // the saved marks may be of files that are only kept
    const auto check = std::make_shared<FolderCheck>(index, manifest->m_Shipped, manifest->m_Settled, std::move(keep));
    const auto listing = tessel::RunInBackground([check] { check->List(); });
    co_await listing;
    // Three doubtful files get three readers, none get none. All are started before the first is
    // awaited, so they run side by side.
    std::vector<std::shared_ptr<tessel::AsyncOp>> readers(std::min(check->Doubtful(), kReaders));
    for (auto& reader : readers)
        reader = tessel::RunInBackground([check] { check->ReadDoubtful(); });
    for (const auto& reader : readers)
        co_await reader;
    // A merge during the waiting replaces the index, and the results are by position in the old
    // one. Then nothing is marked or deleted.
    if (!check->IsComplete() || manifest->m_Index != index) {
        LogWrapper::LogError("CheckLocal, the download folder cannot be checked");
        co_return;
    }
    for (size_t i = 0; i < manifest->Count(); ++i) {
        FileMeta& meta = index->m_Entries->m_FileMetas[i];
        // If DelAB cleared a mark during the waiting, the mark differs from the one at the start
        // and stays cleared, even if the file was found right before that.
        if (meta.IsInLocalHotUpdateDir() != check->WasMarked(i) || check->WasMarked(i) == check->IsRight(i))
            continue; // somebody knows better by now, or nothing is new
        SetDownloaded(meta, check->IsRight(i), check->IsRight(i));
        manifest->SetDirty();
    }
    for (const std::string& path : check->Rest()) {
        LogWrapper::LogDebug("CheckLocal Delete " + path);
        if (!Files::Delete(path))
            LogWrapper::LogError("CheckLocal cannot delete " + path);
    }
    Files::Delete(ResourceConfig::StreamListPath() + "/" + ResourceConfig::s_ManifestName); // left by the version check
    manifest->m_Settled = begin - FolderCheck::kFlushed;
    // Sets the manifest's file time to now without rewriting it. LoadLocal derives m_Settled from
    // that time, so files that have not changed since pass by size alone.
    if (check->Doubtful() > 0 && readsAll) // the next start need not read them again
        ::utimensat(AT_FDCWD, ResourceConfig::ManifestPath().c_str(), nullptr, 0);
}

std::vector<FileMetaPtr> ABManifest::Repair()
{
    // A file that cannot be deleted does not stop the rest, and its entry is answered all the
    // same.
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
    // The pointer shares ownership of the whole entry list, so it stays valid when a merge
    // replaces the index.
    m_Forgotten.push_back(Hold(found));
    SaveImmediately();
}

void ABManifest::DelDamaged(const std::string& abname, bool isDoubtful)
{
    const FileMeta* found = m_Index->Find(abname);
    if (!found || !found->GetFlag(2) || m_FoundRight.contains(abname))
        return;
    const std::string path = DownloadPath(*found);
    const bool isRead = found->IsAB() || isDoubtful;
    // The size is compared first, and the digest is computed only when it fits. A loose file
    // without doubt passes by size alone and is not remembered as right, since its content was not
    // read.
    if (Files::Size(path) == found->Len() && (!isRead || tessel::Digest::Md5OfFile(path) == found->Md5())) {
        if (isRead)
            m_FoundRight.insert(abname); // the publisher's own fault, which may show in every frame
        return;
    }
    LogWrapper::LogWarning("The download of " + abname + " is damaged. It is deleted and fetched again.");
    if (found->IsAB())
        return DelAB(abname);
    Forget(*Hold(found));
    m_Forgotten.push_back(Hold(found));
    SetDirty(); // a power cut may have left hundreds short: one save for all
}

bool ABManifest::IsRight(const std::string& abname)
{
    const FileMeta* found = m_Index->Find(abname);
    // Null answers false, and an entry already found right answers true without touching the disk.
    if (!found || m_FoundRight.contains(abname))
        return found;
    const std::string path = DownloadPath(*found);
    struct stat facts {};
    // The change time is used because, unlike the modification time, programs cannot simply set it
    // back. With m_Settled at 1000, a file changed at 999 passes by its size, and one changed at
    // 1000 is read.
    if (!found->GetFlag(2) || ::stat(path.c_str(), &facts) != 0 || facts.st_size != found->Len() ||
        (facts.st_ctim.tv_sec >= m_Settled && tessel::Digest::Md5OfFile(path) != found->Md5()))
        return false;
    m_FoundRight.insert(abname);
    return true;
}

std::vector<FileMetaPtr> ABManifest::TakeForgotten()
{
    std::vector<FileMetaPtr> forgotten = std::exchange(m_Forgotten, {});
    std::erase_if(forgotten, [this](const FileMetaPtr& meta) {
        // Pointers are compared, not names: after a merge the index holds other objects, so older
        // entries drop out. Merge has already answered them, as their marks were cleared.
        return meta->IsInLocalHotUpdateDir() || m_Index->Find(meta->LongNameCompose().Name) != meta.get();
    });
    return forgotten;
}

tessel::Routine ABManifest::ClearOldCacheInThread()
{
    auto cleared = std::make_shared<std::atomic<bool>>(false);
    auto work = tessel::RunInBackground([cleared, folder = ResourceConfig::ABPath()] {
        // Looks only at files directly in the folder; downloads lie one level down, in the folders
        // of their blocks.
        for (auto& entry : std::filesystem::directory_iterator(folder))
            if (entry.is_regular_file() && !IsOwnFile(entry.path().filename()))
                std::filesystem::remove(entry.path());
        *cleared = true;
    });
    co_await work;
    if (*cleared) // else the next start tries again
        LocalDB::SetInt(c_ClearedKey, 1);
}
