// Turns a short name into the entry that holds it and the file to open: from the manual folder, the download folder, an
// expansion file, or the application package. The half of the resource manager that knows where things are.
//
// Main thread, but for the reading of whole files.
#pragma once
#include "engine/core/value.h"
#include "src/resource/loaders/i_can_load_resource.h"
#include "src/resource/manifest/ab_manifest.h"
#include "src/resource/manifest/stream_list.h"

class ManualFolder;
class ResourceManifest;

class ResourceLookup : public ICanLoadResource {
public:
    // Makes sure that there is a readable manifest, and learns what the package, the expansion files and the manual
    // folder hold. False, with an error line, when the client cannot start.
    bool StartUp();

    // The local manifest; none before start-up.
    const std::shared_ptr<ABManifest>& LocalManifest() const { return m_ABManifest; }
    void SetLocalManifest(std::shared_ptr<ABManifest> manifest);

    // Until the hot update has looked through the downloads, one that is damaged makes the client start like a new
    // phone, from the package alone: else the screens before the update might not open, and it could never mend them.
    void DoubtDownloads() { m_DoubtsDownloads = true; }
    void TrustDownloads() { m_DoubtsDownloads = false; }

    // The entry that holds the name; the path of a loose resource, as the built-in store loads it.
    std::string GetABPath(const std::string& name) override;
    std::string GetResourcePath(const std::string& name) override;
    bool HasResource(const std::string& name) override;
    void GetNames(const std::string& pattern, std::map<std::string, std::string>& files) override; // scripts
    void GetOtherNames(const std::string& pattern, std::map<std::string, std::string>& files) const;
    bool IsAtlas(const std::string& name) override { return m_ABManifest && m_ABManifest->IsAtlas(name); }

    // The file to open, by any name and by entry name. `isStream`: inside the application package, with or without the
    // package's own path in front.
    std::string GetFilePath(const std::string& name, bool& isStream, bool bDontSetAndroidStreamingPath) override;
    std::string GetEntryFilePath(const std::string& abname, bool& isStream, bool bDontSetAndroidStreamingPath);
    std::string GetFileName(const std::string& name) override; // as it is stored
    uint8_t GetOffset(const std::string& abname) const;        // where the bundle begins in that file
    bool HasManualFile(const std::string& name) const;
    bool HasManualLanguage(const std::string& language) const;
    // See engine/core/name_hints.h; looks through all names.
    std::string HintAt(const std::string& missing, LoadType loadType) const;
    std::string FindFileError(const std::string& fileName) const { return "no file '" + fileName; }

    // Whole files: of the application package, up to kLargestAsset; and enciphered ones on disk, deciphered. A missing
    // one on disk is none without a line in the log.
    static constexpr int64_t kLargestAsset = 16 << 20;
    std::optional<std::string> ReadAsset(const std::string& file) override;
    static std::optional<std::string> ReadFile(const std::string& path);

    // What the package says about itself, and whether it ships this very file.
    bool IsInStreamAssets(const LongNameCompose& file) const { return m_StreamList->Contains(file); }
    size_t StreamAssetsCount() const { return m_StreamList->Count(); }
    const std::string& LocalAppVersion() const { return m_StreamList->m_AppVersion; }
    bool HasFirstAppZips() const { return m_StreamList->m_HasFirstAppZips; }

    // Store-review mode and its server: kept here for whoever asks, set by the version query.
    bool IsAppleVerify = false;
    tessel::Value AppleVerifyBulletin;

private:
    void CheckBeforeUse(const std::string& abname);
    bool LoadMainfestFromLocal();
    bool CopyManifest(); // the package's over the local one
    void LoadStreamlist();
    bool HandleAppVersionChange();

    std::shared_ptr<ABManifest> m_ABManifest;
    std::shared_ptr<const ManualFolder> m_Manual;
    std::shared_ptr<const ResourceManifest> m_ResourceManifest;
    std::shared_ptr<const StreamList> m_StreamList = std::make_shared<StreamList>();
    bool m_DoubtsDownloads = false;
};
