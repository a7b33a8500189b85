// One file on its way from the server to the disk: what was asked, how far it is, how it ended. A routine waits for it.
#pragma once
#include "engine/http/http_client.h"
#include "src/hotupdate/download/download_config.h"
#include "src/hotupdate/download/download_list.h"
#include "src/hotupdate/download/growing_digest.h"

#include <cstdio>
#include <functional>

class DownloadRequest : public tessel::Wait {
public:
    bool IsOver(float = 0) override { return m_IsDone; }
    std::string FullUrl() const; // the address with the file's long name, escaped
    bool IsRedirected() const;
    std::string RedirectedUrl() const { return IsRedirected() ? m_HttpRequest->m_FinalUrl : ""; }
    bool IsGone() const; // the server says that it has no such file
    // Where redirects led, without the file's name: other files lie there too. Empty without a redirect.
    std::string RedirectedParentUrl() const;

    // Lets go of the body and the file: a paused application may leave hundreds of results waiting for a frame.
    void SetResult(DownloadErrorType type);
    void SetDeltaDownloadedBytes(int64_t downloaded, int64_t length);
    void SetStreamingDownloaded(int64_t downloaded); // bytes in the temporary file

    std::string m_RequestUrl;
    DownloadablePtr m_FileInfo;
    int m_Pass = 0;                                                       // the try that it belongs to
    IUseStreamingDownload* m_Stream = nullptr;                            // the same file when it comes in fragments
    int m_TimeOut = DownloadConfig::SmallRequestTimeoutSeconds;           // seconds
    std::function<void(int64_t delta, int64_t length)> OnProgressChanged; // bytes received
    std::function<void(int64_t delta)> OnStreamingProgressChanged; // bytes written, negative when it starts again

    std::shared_ptr<tessel::HttpRequest> m_HttpRequest;
    DownloadErrorType m_ResponseType = DownloadErrorType::None; // complete, like the rest, once it is over
    bool m_IsResponseSuccess = false;

    // Of a file that comes in fragments: its temporary file while it is open, what came behind that, and its digest.
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> m_File{nullptr, std::fclose};
    std::string m_Fragment;
    std::shared_ptr<GrowingDigest> m_Digest;
    bool m_Began = false;         // the answer's first bytes were looked at
    bool m_IsPartDamaged = false; // what an earlier run had left of the file: it has to come as a whole
    // An answer that announces no length may be a sign-in page: it stays in m_Fragment until it is longer than one, or
    // as long as the file.
    bool m_MayBePage = false;

private:
    std::atomic<bool> m_IsDone{false};
    int64_t m_LastDownloadedBytes = 0;
};
using DownloadRequestPtr = std::shared_ptr<DownloadRequest>;
