/*
 * Hands out the files of a run and records what became of them. A fetched file is in neither the
 * queue nor the failed list until its holder enters it again with PutBack or MarkFailed, so no two
 * workers get the same entry.
 */
#include "src/hotupdate/download/download_ledger.h"

#include <utility>

namespace HotUpdate {

void DownloadLedger::Begin(DownloadList files)
{
    std::lock_guard lock(m_Lock);
    // Copied before the next line moves the list away.
    m_WorkerFileList.assign(files.begin(), files.end());
    m_DownloadList = std::move(files);
    m_Failed.clear();
    m_DownloadedCount = 0;
    m_DownloadedBytesByFile = 0;
}

void DownloadLedger::DropFiles()
{
    std::lock_guard lock(m_Lock);
    m_DownloadList.clear();
    m_WorkerFileList.clear();
    m_Failed.clear();
}

DownloadablePtr DownloadLedger::FetchFile()
{
    std::lock_guard lock(m_Lock);
    if (m_WorkerFileList.empty())
        return nullptr;
    DownloadablePtr file = std::move(m_WorkerFileList.front());
    m_WorkerFileList.pop_front();
    return file;
}

void DownloadLedger::MarkDownloadOneSucc(const IDownloadableObj& file)
{
    std::lock_guard lock(m_Lock);
    ++m_DownloadedCount;
    // The announced length, whatever was really transferred.
    m_DownloadedBytesByFile += uint64_t(file.Len());
}

void DownloadLedger::MarkFailed(DownloadablePtr file)
{
    std::lock_guard lock(m_Lock);
    m_Failed.push_back(std::move(file));
}

void DownloadLedger::PutBack(DownloadablePtr file)
{
    std::lock_guard lock(m_Lock);
    // At the end: the files already waiting go first.
    m_WorkerFileList.push_back(std::move(file));
}

void DownloadLedger::Retry()
{
    std::lock_guard lock(m_Lock);
    for (DownloadablePtr& file : std::exchange(m_Failed, {}))
        m_WorkerFileList.push_back(std::move(file));
}

DownloadLedger::Counts DownloadLedger::Count() const
{
    std::lock_guard lock(m_Lock);
    // Read under one lock, so that the four numbers belong to the same moment.
    return {int(m_DownloadList.size()), int(m_WorkerFileList.size()), m_DownloadedCount, m_DownloadedBytesByFile};
}

DownloadList DownloadLedger::Files() const
{
    std::lock_guard lock(m_Lock);
    // A copy, which the caller can walk through without the lock.
    return m_DownloadList;
}

} // namespace HotUpdate
