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

    // Both in a task. The first ends without one after three failures.
    tessel::Routine RequestServerManifest(std::string serverResVersion);
    bool HasServerManifest() const { return m_ServerManifest != nullptr; }
    void MergeWithServerManifest(bool& hasPatchDelete);
    // What the scripts hold may be out of date although nothing has to come: the package's own files count again.
    bool HasReplacedDownloads() const { return m_HasReplacedDownloads; }
    // Afterwards the manifest knows what is there and right: also what came before a run was broken off.
    tessel::Routine CheckLocalManifest();

    // What is missing. Entries that the game needs before it starts, of any language, go into `highDownloadList`; the
    // answer holds the others that this player needs. Files that the application package ships are in neither.
    static DownloadList GetDownloadlist(DownloadList& highDownloadList);
    static DownloadList GetPatchUpdate(const DownloadList& fileList); // the script patches of it

    // A file is there and verified. `md5`: which one, when the manifest may know a newer one by now; empty: its own.
    // False only without a manifest.
    static bool DirtyManifestOnDownloadedOne(const std::string& name, const std::string& md5 = "");
    // False when it could not be written.
    static bool SaveManifestImmediately(const std::optional<std::string>& newResVersion);

    // Between the two no save reaches the disk: the file keeps telling of the files that are there, also of those that
    // the end deletes because the merge replaced them. A run that is given up in between leaves the manifest as it is
    // on disk.
    static void OnNecessaryUpdateStart() { ResourceConfig::s_ManifestNoSave = true; }
    bool OnNecessaryUpdateEnd();
    static void OnNecessaryUpdateGivenUp();

private:
    VersionService& m_VersionService;
    ICSCallBackInterface& m_CallBack;
    std::shared_ptr<ABManifest> m_ServerManifest;
    std::map<std::string, FileMetaPtr> m_ToDeleteName2FMs;
    bool m_HasReplacedDownloads = false;
    std::string m_OldShader; // its long name: that bundle is open, and its file stays until the next start
};

} // namespace HotUpdate
