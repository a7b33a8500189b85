// Finds out which files of the download folder are right, for ABManifest::CheckLocal: its marks only say what was there
// once.
//
// A marked file that has not changed since the manifest was last saved is taken as it is, so that most starts read
// nothing. What is younger is read: downloads are not flushed to the disk, and a power cut damages the last of them at
// unchanged length. So is a file without a mark: it may have come right before the process was killed.
#pragma once
#include "src/resource/manifest/manifest_index.h"
#include "src/resource/manifest/stream_list.h"

#include <atomic>
#include <set>

class FolderCheck {
public:
    static constexpr int64_t kFlushed = 120; // seconds after which the system has written a file to the disk

    // `shipped` may be none. `settled`: seconds since 1970, since when a change makes a file doubtful. `keep`: long
    // names of files that stay although no entry claims them.
    FolderCheck(std::shared_ptr<const ManifestIndex> index, std::shared_ptr<const StreamList> shipped, int64_t settled,
                std::set<std::string> keep);

    // On any thread, in this order; several may read at once.
    void List();
    size_t Doubtful() const { return m_Doubtful.size(); }
    void ReadDoubtful();

    // Then, on the main thread.
    bool IsComplete() const { return m_IsComplete; } // false: the folder cannot be read, and nothing is known
    bool IsRight(size_t entry) const { return m_IsRight[entry]; }
    bool WasMarked(size_t entry) const { return m_WasMarked[entry]; } // when the check began
    std::vector<std::string> Rest() const;                            // paths of files that nobody claims

private:
    struct File {
        std::string m_Path;
        size_t m_Entry;
    };
    void Judge(const std::string& path, const std::string& name, int64_t size, int64_t changed);

    const std::shared_ptr<const ManifestIndex> m_Index;
    const std::shared_ptr<const StreamList> m_Shipped;
    const int64_t m_Settled;
    const std::set<std::string> m_Keep;
    std::vector<char> m_WasMarked, m_IsRight; // by entry: several threads write, each its own
    std::vector<File> m_Doubtful;
    std::vector<std::string> m_Unclaimed;
    std::atomic<size_t> m_Next{0};
    bool m_IsComplete = false;
};
