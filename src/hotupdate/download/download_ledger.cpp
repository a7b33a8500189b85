#include "src/hotupdate/download/download_ledger.h"

namespace HotUpdate {

void DownloadLedger::Begin(DownloadList files)
{
    std::lock_guard lock(m_Lock);
    m_DownloadList = m_WorkerFileList = std::move(files);
    m_Index = 0;
    m_DownloadedList.clear();
    m_DownloadedCount = 0;
    m_DownloadedBytesByFile = 0;
}

void DownloadLedger::DropFiles()
{
    std::lock_guard lock(m_Lock);
    m_DownloadList.clear();
    m_WorkerFileList.clear();
    m_DownloadedList.clear();
}

bool DownloadLedger::BeginNextPass()
{
    std::lock_guard lock(m_Lock);
    m_WorkerFileList.clear();
    m_Index = 0;
    for (const DownloadablePtr& file : m_DownloadList) {
        if (!file || file->GetLongName().empty())
            return false;
        if (!m_DownloadedList.contains(file->GetLongName()))
            m_WorkerFileList.push_back(file);
    }
    return true;
}

std::optional<DownloadablePtr> DownloadLedger::FetchFile()
{
    std::lock_guard lock(m_Lock);
    if (m_Index >= m_WorkerFileList.size())
        return std::nullopt;
    return m_WorkerFileList[m_Index++];
}

void DownloadLedger::MarkDownloadOneSucc(const IDownloadableObj& file)
{
    std::lock_guard lock(m_Lock);
    m_DownloadedList.insert(file.GetLongName());
    ++m_DownloadedCount;
    m_DownloadedBytesByFile += uint64_t(file.Len());
}

DownloadLedger::Counts DownloadLedger::Count() const
{
    std::lock_guard lock(m_Lock);
    return {int(m_DownloadList.size()), int(m_WorkerFileList.size()), m_DownloadedCount, m_DownloadedBytesByFile};
}

DownloadList DownloadLedger::Files() const
{
    std::lock_guard lock(m_Lock);
    return m_DownloadList;
}

} // namespace HotUpdate
