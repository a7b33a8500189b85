// Numbers of the downloads, and how one can end.
#pragma once
#include <cstdint>

enum class DownloadErrorType {
    None,
    UrlUnLegal,
    FailDownload, // the server answered, but not with the file
    IOError,      // it could not be written or moved into place
    ConnectionTimedout,
    Timedout,
    Error,
    Abort
};
const char* NameOf(DownloadErrorType type);

struct DownloadConfig {
    static constexpr int s_MaxConnectCount = 5; // connections to a server
    static constexpr const char* s_DownloadFileSuffix = ".tmp";
    static constexpr int FirstAppCustomRequestTimeoutSeconds = 60; // without any progress
    static constexpr int FirstAppRequestTimeoutSeconds = 480;
    static constexpr int SmallRequestTimeoutSeconds = 60, MiddleRequestTimeoutSeconds = 240;
    static constexpr int MinimumNetworkSpeed = 122880; // bytes a second, of all workers together
    // What comes within those time-outs at that speed, with all connections busy and 5 s to spare.
    static constexpr int SmallDownloadLen = MinimumNetworkSpeed * (SmallRequestTimeoutSeconds - 5) / s_MaxConnectCount;
    static constexpr int MiddleDownloadLen =
        MinimumNetworkSpeed * (MiddleRequestTimeoutSeconds - 5) / s_MaxConnectCount;

    static int GetAverageDownloadTime(int64_t downloadLen, int workerNum, int networkSpeed); // seconds
};
