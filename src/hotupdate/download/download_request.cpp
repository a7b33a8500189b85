/*
 * Builds the address that a request goes to, reads from its HTTP request whether it was redirected
 * or the file is gone, and closes it with a result. The file's name is escaped alike when it is
 * put on the address and when it is looked for in a redirect's target.
 */
#include "src/hotupdate/download/download_request.h"

#include <cstring>

namespace {

// A name may hold what means something else in an address.
std::string Escape(std::string_view name)
{
    constexpr char digits[] = "0123456789ABCDEF";
    std::string text;
    for (const char c : name) {
        // Bytes of 0x80 and above fail one of the two bounds whether char is signed or not. A
        // slash passes, so folders in a name stay; a space, 0x20, becomes %20.
        if (c > ' ' && c < 0x7f && !std::strchr("#?%\"<>\\^`{|}", c))
            text += c;
        else
            text += {'%', digits[uint8_t(c) >> 4], digits[uint8_t(c) & 15]};
    }
    return text;
}

} // namespace

std::string DownloadRequest::FullUrl() const
{
    return m_RequestUrl + Escape(m_FileInfo->GetLongName());
}

bool DownloadRequest::IsRedirected() const
{
    return m_HttpRequest && m_HttpRequest->IsOver() && m_HttpRequest->m_FinalUrl != m_HttpRequest->m_Url;
}

bool DownloadRequest::IsGone() const
{
    const int status = m_HttpRequest ? m_HttpRequest->m_Status : 0;
    return status == 404 || status == 410 || status == 403; // the last one is what many stores of files answer
}

std::string DownloadRequest::RedirectedParentUrl() const
{
    if (!IsRedirected())
        return "";
    const size_t at = m_HttpRequest->m_FinalUrl.find(Escape(m_FileInfo->GetLongName()));
    return at == std::string::npos ? "" : m_HttpRequest->m_FinalUrl.substr(0, at);
}

void DownloadRequest::SetResult(DownloadErrorType type)
{
    m_File.reset();
    std::string().swap(m_Fragment);
    if (m_HttpRequest)
        std::string().swap(m_HttpRequest->m_Response);
    m_ResponseType = type;
    // Last, because whoever waits may read the result as soon as this is set.
    m_IsDone = true;
}

void DownloadRequest::SetDeltaDownloadedBytes(int64_t downloaded, int64_t length)
{
    // Takes a running total: 300 after 200 reports 100.
    const int64_t delta = downloaded - std::exchange(m_LastDownloadedBytes, downloaded);
    if (OnProgressChanged)
        OnProgressChanged(delta, length);
}

void DownloadRequest::SetStreamingDownloaded(int64_t downloaded)
{
    const int64_t delta = downloaded - m_Stream->DownloadedLen();
    m_Stream->SetDownloadedLen(downloaded);
    if (OnStreamingProgressChanged)
        OnStreamingProgressChanged(delta);
}
