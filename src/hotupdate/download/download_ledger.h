// The books of one run of downloads: its files, those of the present pass, and those that the host has accepted. The
// workers take from it and the host enters into it, each on his thread: every operation takes the lock.
#pragma once
#include "src/hotupdate/download/download_list.h"

#include <mutex>
#include <optional>
#include <string>
#include <unordered_set>

namespace HotUpdate {

class DownloadLedger {
public:
    void Begin(DownloadList files); // the first pass holds all of them
    void DropFiles();               // what was accepted can still be counted
    // The next pass holds what is not accepted yet. False when the list has a missing or nameless entry.
    bool BeginNextPass();
    std::optional<DownloadablePtr> FetchFile(); // each of the pass once, in the list's order
    void MarkDownloadOneSucc(const IDownloadableObj& file);

    struct Counts {
        int m_Files = 0, m_InPass = 0, m_Accepted = 0;
        uint64_t m_AcceptedBytes = 0;
    };
    Counts Count() const;
    DownloadList Files() const;

private:
    mutable std::mutex m_Lock;
    DownloadList m_DownloadList, m_WorkerFileList;    // of the run; of the pass
    size_t m_Index = 0;                               // the next one of the pass
    std::unordered_set<std::string> m_DownloadedList; // long names of accepted files
    int m_DownloadedCount = 0;
    uint64_t m_DownloadedBytesByFile = 0;
};

} // namespace HotUpdate
