// The books of one run of downloads: which files wait for a worker, which failed, and how many the host has accepted.
// The workers take from it and the host enters into it, each on his thread: every operation takes the lock.
#pragma once
#include "src/hotupdate/download/download_list.h"

#include <deque>
#include <mutex>

namespace HotUpdate {

class DownloadLedger {
public:
    void Begin(DownloadList files);
    void DropFiles();            // what was accepted can still be counted
    DownloadablePtr FetchFile(); // in the list's order; none: no file waits
    void MarkDownloadOneSucc(const IDownloadableObj& file);
    void MarkFailed(DownloadablePtr file); // it waits for a retry
    void PutBack(DownloadablePtr file);    // it waits for the next worker
    void Retry();                          // puts back all that failed

    struct Counts {
        int m_Files = 0, m_Waiting = 0, m_Accepted = 0;
        uint64_t m_AcceptedBytes = 0;
    };
    Counts Count() const;
    DownloadList Files() const;

private:
    mutable std::mutex m_Lock;
    DownloadList m_DownloadList, m_Failed;
    std::deque<DownloadablePtr> m_WorkerFileList;
    int m_DownloadedCount = 0;
    uint64_t m_DownloadedBytesByFile = 0;
};

} // namespace HotUpdate
