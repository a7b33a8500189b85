// The resource manifest: every file that can be loaded by name, its digest and state, what it needs, and the atlas
// of each sprite.
//
// Any thread may read one from its stored form; from then on it belongs to the main thread. Names are found in any
// letter case. An entry taken from here stays valid after a merge, but then belongs to the past.
#pragma once
#include "engine/core/routine.h"
#include "src/resource/manifest/i_manifest.h"
#include "src/resource/manifest/manifest_index.h"

#include <functional>
#include <optional>
#include <set>

class ManualFolder;
class StreamList;

class ABManifest : public IManifest {
public:
    // None, with a reason, when the manifest contradicts itself.
    static std::shared_ptr<ABManifest> Make(ABManifestArgs args, std::string* reason = nullptr);

    // The three stored forms: plain text; the server's, packed, then enciphered; the client's own, only enciphered.
    static std::shared_ptr<ABManifest> ParseText(std::string text, std::string* reason = nullptr);
    static std::shared_ptr<ABManifest> ParseManifest(std::string bytes, std::string* reason = nullptr);
    static constexpr size_t c_LargestText = 64 << 20;                      // some 500,000 entries
    static std::shared_ptr<ABManifest> LoadLocal(const std::string& file); // logs why there is none
    static std::shared_ptr<ABManifest> LoadLocal();                        // the saved one, or its older temporary copy
    std::string ToString() const;                                          // the text, in the order it was read

    // Where else files come from: put in by hand, shipped with the application. Both may be none.
    void SetSources(std::shared_ptr<const ManualFolder> manual, std::shared_ptr<const StreamList> shipped);

    const std::string& Version() const { return m_Version; }
    void SetVersion(std::string version) { m_Version = std::move(version); }
    // The release that the entries are of. After a merge it is ahead of the version, which follows when all has come.
    const std::string& ListVersion() const { return m_ListVersion; }

    // Entry names by the name of an entry, of a file in it, or of a sprite in it. Empty: none.
    std::string GetPath(const std::string& name) const override;
    std::string GetABName(const std::string& name) const { return GetPath(name); }
    void GetNames(const std::string& pattern, std::map<std::string, std::string>& files) const override; // scripts only
    void GetOtherNames(const std::string& pattern, std::map<std::string, std::string>& files) const;     // sprites too
    void ListOtherNames(std::vector<std::string_view>& names) const; // all of those, as long as the manifest stays
    bool IsAtlas(const std::string& name) const { return m_Index->m_Atlas.contains(name); } // exactly this sprite
    std::string GetAtlasOf(const std::string& sprite) const;                                // empty: it is in none

    static bool CheckRubbishFile(std::string_view name); // what people and their tools leave in folders

    FileMetaPtr GetFileMeta(const std::string& name) const;          // by any name; logs when there is none
    FileMetaPtr GetFileMetaByAb(const std::string& abname) const;    // by entry name; logs when there is none
    FileMetaPtr GeFileMetaByName(const std::string& metaName) const; // by entry name, silent
    size_t Count() const { return m_Index->m_Entries->m_FileMetas.size(); }
    FileMetaPtr At(size_t index) const { return Hold(&m_Index->m_Entries->m_FileMetas[index]); }

    // By entry name.
    std::string GetLongName(const std::string& abname) const;      // empty, with an error line, when there is none
    std::string GetFileBlockName(const std::string& abName) const; // its folder among the downloads; empty: none
    std::string GetABNameByPath(const std::string& path) const;    // the name again, or empty when it is no entry's
    std::string GetLanguage(const std::string& abname) const;      // empty: it serves every language
    bool IsLoadedAb(const std::string& abname) const;              // a copy outside the package is in use
    uint8_t GetOffset(const std::string& abname) const;            // where the bundle begins in its file
    std::vector<std::string> GetDepend(const std::string& abname) const { return NamesOf(m_Index->m_Depends, abname); }
    std::vector<std::string> GetDepended(const std::string& abname) const
    {
        return NamesOf(m_Index->m_Dependrs, abname);
    }
    // By any name.
    bool IsLoaded(const std::string& name) const { return IsLoadedAb(GetPath(name)); }
    int64_t GetSize(const std::string& name) const;

    std::string GetFileName(const std::string& abName) const; // as it is stored
    // Its path in the download folder, or else in the package (`isStream`), there with or without the package's path.
    std::string GetFilePath(const std::string& abName, bool& isStream, bool bDontSetAndroidStreamingPath) const;

    // Saving: the file on disk is always a whole manifest, the old one or the new one.
    void SetDirty();
    bool IsDirty() const { return m_Dirty != 0; }
    void Save();            // when something changed at least ten seconds ago
    bool SaveImmediately(); // false, and still to be saved, when it could not be written

    // Takes over everything of a newer manifest except its version, and the download state of files that stayed the
    // same. Answers what has to be downloaded. Old downloads that nobody needs any more go into `toDeletes` by name.
    std::vector<FileMetaPtr> Merge(const ABManifest& server, bool& hasPatchDelete,
                                   std::map<std::string, FileMetaPtr>& toDeletes);
    // The same with the manifest of a new application package, version included; what the package ships is read from
    // there. Other downloads stay in use only when the versions are compatible.
    void MergeApp(const ABManifest& inApp, bool compatibleVersionUpgrade);
    // Entries of another manifest that are still missing here.
    std::vector<FileMetaPtr> Diff(const ABManifest& other, bool canDoFirstAppUpdate) const;
    std::vector<FileMetaPtr> GetFilesNotInHotUpdateDir() const;
    // Brings the marks and the download folder's files in line: whatever is there and right counts, the rest goes.
    // `keep`: long names of files that stay although no entry claims them.
    static tessel::Routine CheckLocal(std::shared_ptr<ABManifest> manifest, std::set<std::string> keep);
    std::vector<FileMetaPtr> Repair();     // empties the download folder and answers all entries
    void DelAB(const std::string& abname); // forgets one broken download
    // The same if it is one. A loose file is only read when there is a reason for doubt; else its size tells.
    void DelDamaged(const std::string& abname, bool isDoubtful = false);
    bool HasForgotten() const { return !m_Forgotten.empty(); }
    // It is on disk as announced. Read when it has changed since the manifest was last saved.
    bool IsRight(const std::string& abname);
    std::vector<FileMetaPtr> TakeForgotten(); // what the last two forgot since the last call, and is still missing
    static tessel::Routine ClearOldCacheInThread(); // files of an older folder layout

    // The announced size of a file by its long name; none when the list has no such file. Any thread may ask, and goes
    // on with this list after a merge.
    using Sizes = std::function<std::optional<int64_t>(const std::string& longName)>;
    Sizes GetSizes() const;

    static constexpr const char* c_ClearedKey = "k4v_old_abs_cache_clear_finish"; // local-store key: it is done

    std::vector<std::string> m_Languages, m_CurLanauages; // all, and those on offer

private:
    FileMetaPtr Hold(const FileMeta* meta) const { return {m_Index->m_Entries, const_cast<FileMeta*>(meta)}; }
    std::vector<std::string> NamesOf(const EntryLinks& links, const std::string& abname) const;
    bool Ships(const FileMeta& meta) const; // the application package holds exactly this file
    void TakeOver(const ABManifest& other);
    static bool SaveFile(const std::string& path, std::string contents, std::string* reason);

    std::string m_Version, m_ListVersion;
    std::shared_ptr<const ManifestIndex> m_Index;
    std::shared_ptr<const ManualFolder> m_Manual;
    std::shared_ptr<const StreamList> m_Shipped;
    int64_t m_Dirty = 0;                // wall clock of the first change since the last save; 0: none
    int64_t m_Settled = 0;              // downloads that have not changed since then are right; seconds since 1970
    std::set<std::string> m_FoundRight; // in spite of doubts, in this run
    std::vector<FileMetaPtr> m_Forgotten;
};
