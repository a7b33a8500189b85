// What the first-application processor asks of a downloader.
#pragma once
#include "engine/core/delegate.h"
#include "src/hotupdate/download/download_list.h"

namespace TesselEx::NativeNetwork {

struct IFirstAppDownloadService {
    virtual ~IFirstAppDownloadService() = default;

    virtual void StartDownload(DownloadList fileList) = 0;
    virtual void CancelDownload(bool notify) = 0;
    virtual uint64_t GetDownloadedBytesByStreaming() const = 0;
    virtual uint64_t TotalDownloadBytes() const = 0;
    virtual uint64_t GetDeltaDownloadsInByte() = 0; // since the last call
    virtual void RetryDownload() = 0;
    virtual bool LacksFiles() const { return false; } // the last run failed because the server has not got all of them
    virtual void Reset(const std::string& url, const std::string& downloadDir, int redirectOptimizePeriod,
                       bool useStreaming, int customTimeOutSeconds, int requestTimeoutSeconds) = 0;
    // Asked about once a second: true once a minute has passed without a byte, when the downloader does not end such
    // requests itself.
    virtual bool CheckTimeOut(float deltaTime)
    {
        (void)deltaTime;
        return false;
    }
    // Bytes that are still to come, when the downloader knows it better than the list.
    virtual uint64_t NormalizedDownloadedSize(uint64_t size, const DownloadList& files)
    {
        (void)files;
        return size;
    }

    // On the main thread. Each run ends in one of the first three; the last one is asked about every file that came,
    // and false does not accept it.
    tessel::Delegate<void()> onFinishCallback, onFailCallback, onFatalCallback;
    tessel::Delegate<bool(const DownloadablePtr&)> onDownloadedOneCallback;
};

} // namespace TesselEx::NativeNetwork
