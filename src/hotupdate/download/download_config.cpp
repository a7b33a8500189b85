/*
 * Works out how long a download may take, names the ways it can end, and adds up the sizes of file
 * lists.
 */
#include "src/hotupdate/download/download_config.h"

#include "src/base/log/log_wrapper.h"
#include "src/hotupdate/download/download_list.h"

const char* NameOf(DownloadErrorType type)
{
    // In the order of the enumerators, whose values are the indices: a new one needs its name at
    // the same place.
    constexpr const char* names[] = {"None",     "UrlUnLegal", "FailDownload", "IOError", "ConnectionTimedout",
                                     "Timedout", "Error",      "Abort"};
    return names[static_cast<int>(type)];
}

int DownloadConfig::GetAverageDownloadTime(int64_t downloadLen, int workerNum, int networkSpeed)
{
    if (downloadLen <= SmallDownloadLen)
        return SmallRequestTimeoutSeconds;
    if (downloadLen <= MiddleDownloadLen)
        return MiddleRequestTimeoutSeconds;
    // The speed is that of all workers together, so one gets its share of it. 10,000,000 bytes
    // with 5 workers at 122,880 a second: 82 s rounded up, times 5, plus 5 to spare, is 415.
    if (workerNum >= 1 && networkSpeed > 0)
        return int(workerNum * ((downloadLen + networkSpeed - 1) / networkSpeed)) + 5;
    LogWrapper::LogError("DownloadConfig.GetAverageDownloadTime error,workerNum=", workerNum,
                         ",networkSpeed=", networkSpeed);
    return MiddleRequestTimeoutSeconds;
}

uint64_t CalculateSize(const DownloadList& files)
{
    uint64_t size = 0;
    // An empty entry counts as 0 bytes.
    for (const DownloadablePtr& file : files)
        size += file ? uint64_t(file->Len()) : 0;
    return size;
}

uint64_t CalculateStreamingDownloadSize(const DownloadList& files)
{
    uint64_t size = CalculateSize(files);
    for (const DownloadablePtr& file : files)
        if (auto* stream = dynamic_cast<IUseStreamingDownload*>(file.get()))
            size -= uint64_t(stream->InitDownloadedLen());
    return size;
}
