// Brings the local manifest up to date with the server's, and derives from it what has to be downloaded. Main thread.
#pragma once
#include "engine/core/routine.h"
#include "src/hotupdate/download/download_list.h"
#include "src/resource/manifest/ab_manifest.h"

#include <optional>

namespace HotUpdate {

class VersionService;
struct ICSCallBackInterface;

class ManifestService {
public:
    ManifestService(VersionService& versionService, ICSCallBackInterface& callback)
        : m_VersionService(versionService), m_CallBack(callback)
    {
    }

    // In a task; ends only with a manifest of that version. After three failures the player is asked before more.
    tessel::Routine RequestServerManifest(std::string serverResVersion);

    // Marks without a file and files without a mark go. Before a merge.
    static void CheckLocalManifest();

    // Entries that the game needs before it starts, of any language, go into `highDownloadList`; the answer holds the
    // others that this player needs. Files that the application package ships are in neither. Both throw when the
    // manifest is unusable.
    DownloadList MergeWithServerManifest(DownloadList& highDownloadList, bool& hasPatchDelete);
    static DownloadList GetDownloadlist(DownloadList& highDownloadList);
    static DownloadList GetPatchUpdate(const DownloadList& fileList); // the script patches of it

    // A file is there and verified. `md5`: which one, when the manifest may know a newer one by now; empty: its own.
    // False only without a manifest.
    static bool DirtyManifestOnDownloadedOne(const std::string& name, const std::string& md5 = "");
    // False when it could not be written.
    static bool SaveManifestImmediately(const std::optional<std::string>& newResVersion);

    // Between the two no save reaches the disk: the file keeps telling of the files that are there, also of those that
    // the end deletes because the merge replaced them.
    static void OnNecessaryUpdateStart() { ResourceConfig::s_ManifestNoSave = true; }
    bool OnNecessaryUpdateEnd();

private:
    static void Filter(const std::vector<FileMetaPtr>& changed, DownloadList& high, DownloadList& normal);

    VersionService& m_VersionService;
    ICSCallBackInterface& m_CallBack;
    std::shared_ptr<ABManifest> m_ServerManifest;
    std::map<std::string, FileMetaPtr> m_ToDeleteName2FMs;
    int m_TriedCount = 0; // since the player last confirmed
};

} // namespace HotUpdate
