// One first-application zip: a line of the zip list, a file to download, and a job to unzip.
#pragma once
#include "src/base/bytes/md5_uint.h"
#include "src/hotupdate/download/download_list.h"
#include "src/resource/settings/hot_update_config.h"

#include <atomic>
#include <optional>

namespace HotUpdate {

// What the unzip service needs of a job.
struct IUnZippableObj {
    virtual ~IUnZippableObj() = default;
    virtual std::string Name() const = 0;
    virtual std::string GetLongName() const = 0;
    virtual int64_t Len() const = 0;
    virtual int FileCountInZip() const = 0;

    std::string m_Path;                        // of the zip while it is unzipped; set by the worker
    std::vector<std::string> m_FileNamesInZip; // what it wrote or found present
};
using UnZippablePtr = std::shared_ptr<IUnZippableObj>;

class ZipInfo : public IDownloadableObj, public IUseStreamingDownload, public IUnZippableObj {
public:
    ZipInfo(std::string name, MD5UInt md5, uint32_t length, uint8_t flag, int fileCount)
        : m_Name(std::move(name)), m_Md5(md5), m_Len(length), m_FileCountInZip(fileCount), m_Flag(flag)
    {
    }
    // "name|digest|length|flags|number of files". None when digest or length are none, or the name
    // would lead out of the folder.
    static std::shared_ptr<ZipInfo> Parse(std::string_view line);
    std::string ToString() const;

    std::string Name() const override { return m_Name; }
    std::string GetLongName() const override { return m_Md5.ToString() + "@" + m_Name; }
    std::string GetBlockName() const override { return ""; } // zips lie side by side
    int64_t Len() const override { return m_Len; }
    tessel::Md5 Md5() const override { return m_Md5.Bytes(); }
    tessel::Md5 ComputedMd5() const override { return m_ComputedMd5; }
    void SetComputedMd5(const tessel::Md5& digest) override { m_ComputedMd5 = digest; }
    int FileCountInZip() const override { return m_FileCountInZip; }

    int64_t InitDownloadedLen() const override { return m_InitDownloadedLen; }
    void SetInitDownloadedLen(int64_t length) override { m_InitDownloadedLen = length; }
    int64_t DownloadedLen() const override { return m_DownloadedLen; }
    void SetDownloadedLen(int64_t length) override { m_DownloadedLen = length; }
    int StreamFragmentSize() const override { return HotUpdateConfig::StreamFragmentSize; }
    bool HasFileInDisk() const override { return m_HasFileInDisk; }
    void SetHasFileInDisk(bool value) override { m_HasFileInDisk = value; }
    void Reset() override { m_HasFileInDisk = false, m_DownloadedLen = 0, m_InitDownloadedLen = 0; }

    // Survive a restart in the zip list. Any thread.
    bool Downloaded() const { return m_Flag & 1; }
    void SetDownloaded(bool value) { SetFlag(1, value); }
    bool UnZipped() const { return m_Flag & 2; }
    void SetUnZipped(bool value) { SetFlag(2, value); }

private:
    void SetFlag(uint8_t bit, bool value) { value ? m_Flag |= bit : m_Flag &= uint8_t(~bit); }

    const std::string m_Name;
    const MD5UInt m_Md5;
    const uint32_t m_Len;
    const int m_FileCountInZip;
    std::atomic<uint8_t> m_Flag;
    std::atomic<int64_t> m_InitDownloadedLen{0}, m_DownloadedLen{0};
    std::atomic<bool> m_HasFileInDisk{false};
    tessel::Md5 m_ComputedMd5{};
};
using ZipInfoPtr = std::shared_ptr<ZipInfo>;

} // namespace HotUpdate
