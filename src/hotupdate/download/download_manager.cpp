/*
 * Brings files from a server into a folder, where each gets its final name only after its
 * temporary file is complete. DownloadAsync joins requests for the same address; the first one
 * runs Transfer, which claims the path, sends the HTTP request and ends in SetResult for all that
 * wait. A plain file is collected in memory, checked and written at once by WriteFile. A resumable
 * one passes through BeginStreaming, ProcessStreaming and FinishStreaming, and what reached the
 * disk serves the next attempt unless it proves useless.
 */
#include "src/hotupdate/download/download_manager.h"

#include "engine/core/operation.h"
#include "engine/data/files.h"
#include "src/base/log/log_wrapper.h"

#include <algorithm>
#include <cctype>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <unistd.h>

using tessel::Files;
using tessel::HttpRequest;

namespace {

using Error = DownloadErrorType;

constexpr size_t kErrorPage = 1 << 20; // bytes that may come in place of a file

Error Fail(Error type, const char* what, const std::string& path)
{
    LogWrapper::LogError("[DownloadManager]", what, path);
    return type;
}

Error FailDisk(const char* what, const std::string& path) // the system said why
{
    // Reads errno, so nothing that could change it may come between the failed call and this one.
    LogWrapper::LogError("[DownloadManager]", what, path, ",", std::strerror(errno));
    return Error::IOError;
}

// Not flushed to the disk: that takes longer than the download. What a power cut damages the next start finds
// (src/resource/manifest/folder_check.h).
Error RenameFile(const std::string& path)
{
    const std::string temporary = path + DownloadConfig::s_DownloadFileSuffix;
    // Replaces a file of that name in one step: readers find the old one or the new one, never
    // half of it.
    if (std::rename(temporary.c_str(), path.c_str()) == 0) {
        LogWrapper::LogDebug("[DownloadManager] RenameFile end, ", temporary);
        return Error::None;
    }
    // Reported before the deletion below, which could overwrite errno.
    const Error error = FailDisk(errno == ENOENT ? "RenameFile Error, no tmp file" : "RenameFile Error,", temporary);
    Files::Delete(temporary);
    return error;
}

Error WriteFile(const DownloadRequest& request, const std::string& path)
{
    const std::string& body = request.m_HttpRequest->m_Response;
    const IDownloadableObj& file = *request.m_FileInfo;
    // While the bytes are at hand: nobody has to read the file again to check it.
    if (int64_t(body.size()) != file.Len() || tessel::Digest::Md5Of(body) != file.Md5())
        return Fail(Error::FailDownload, "the server's file is not the announced one,", path);
    const std::string temporary = path + DownloadConfig::s_DownloadFileSuffix;
    Files::MakeFolder(std::filesystem::path(path).parent_path().string());
    std::FILE* out = std::fopen(temporary.c_str(), "wbe");
    const bool written = out && std::fwrite(body.data(), 1, body.size(), out) == body.size();
    // The file is closed even after a short write, and a failed close counts as a failed write:
    // the last buffered bytes go out only there.
    if ((out && std::fclose(out) != 0) || !written) {
        const Error error = FailDisk("WriteFile Error,", path);
        Files::Delete(temporary);
        return error;
    }
    LogWrapper::LogDebug("[DownloadManager] WriteFile end, ", temporary);
    return RenameFile(path);
}

// A resumable file that cannot go on from what is there.
Error StartAnew(DownloadRequest& request, const std::string& path, Error type, const char* what)
{
    // Closed before it is deleted; with the lengths reset too, the next attempt begins at byte 0.
    request.m_File.reset();
    Files::Delete(path + DownloadConfig::s_DownloadFileSuffix);
    request.m_Stream->Reset();
    return Fail(type, what, path);
}

Error Truncate(DownloadRequest& request, const std::string& temporary, int64_t size)
{
    if (::ftruncate(fileno(request.m_File.get()), size) != 0)
        return FailDisk("truncate,", temporary);
    // The recorded length and the digest must follow the file whenever it is cut, because the next
    // fragment is counted on from here.
    request.SetStreamingDownloaded(size);
    request.m_Digest = GrowingDigest::Open(temporary);
    request.m_Digest->GrownTo(size);
    return Error::None;
}

// Looks what the temporary file holds; the request then asks for the rest.
Error BeginStreaming(DownloadRequest& request, const std::string& path)
{
    const std::string temporary = path + DownloadConfig::s_DownloadFileSuffix;
    Files::MakeFolder(std::filesystem::path(path).parent_path().string());
    // Opened for appending: each write goes to the end of the file, also after Truncate has moved
    // that, so nobody has to seek.
    request.m_File.reset(std::fopen(temporary.c_str(), "abe"));
    if (!request.m_File)
        return FailDisk("open,", temporary);
    // Without a buffer Files::Size sees each fragment as soon as it is written; FinishStreaming
    // measures the file before closing it.
    std::setvbuf(request.m_File.get(), nullptr, _IONBF, 0); // whole fragments come
    // A piece is added before the length is compared, so more than one fragment can gather here.
    request.m_Fragment.reserve(size_t(request.m_Stream->StreamFragmentSize()) * 2);
    const int64_t size = Files::Size(temporary);
    // More than the announced length cannot be the beginning of this file. Of 1000 bytes, 400 on
    // disk are kept and the request goes on from there; 1200 are cut to 0. Truncate is called even
    // if nothing is cut, for it also sets the length and opens the digest.
    return Truncate(request, temporary, size > request.m_FileInfo->Len() ? 0 : size);
}

Error WriteFragment(DownloadRequest& request, const std::string& path)
{
    const std::string temporary = path + DownloadConfig::s_DownloadFileSuffix;
    const std::string& fragment = request.m_Fragment;
    if (std::fwrite(fragment.data(), 1, fragment.size(), request.m_File.get()) != fragment.size()) {
        const Error error = FailDisk("ProcessStreaming Exception, path:", temporary);
        // Part of the fragment may have got through, so the disk is asked instead of adding up. A
        // size that cannot be read counts as 0.
        request.SetStreamingDownloaded(std::max<int64_t>(0, Files::Size(temporary)));
        return error;
    }
    request.SetStreamingDownloaded(request.m_Stream->DownloadedLen() + int64_t(fragment.size()));
    request.m_Digest->GrownTo(request.m_Stream->DownloadedLen());
    request.m_Fragment.clear(); // its memory serves the next one
    return Error::None;
}

// Before the first bytes of an answer are taken: do they go on from what is there?
Error CheckAnswer(DownloadRequest& request, const std::string& path)
{
    // Status 206 marks a partial answer; with any other one a known length has to be that of the
    // whole file.
    const HttpRequest& http = *request.m_HttpRequest;
    // A network's sign-in page, most likely. What is there stays for the real server.
    if (http.m_Status != 206 && http.m_BodyLength >= 0 && http.m_BodyLength != request.m_FileInfo->Len())
        return Fail(Error::FailDownload, "the answer has another length than the file,", http.m_Url);
    // Without a length nothing tells a page from the file yet. ProcessStreaming holds the bytes
    // back until enough have come, and the temporary file stays untouched so long.
    request.m_MayBePage = http.m_Status != 206 && http.m_BodyLength < 0;
    if (request.m_MayBePage)
        return Error::None;
    // With 400 bytes on disk, an answer that begins at 400 is appended, one that begins at 0
    // replaces them, and one that begins at 200 fits neither way.
    if (http.m_BodyBegin == request.m_Stream->DownloadedLen())
        return Error::None;
    if (http.m_BodyBegin != 0)
        return StartAnew(request, path, Error::FailDownload, "the server sends another part than asked for,");
    return Truncate(request, path + DownloadConfig::s_DownloadFileSuffix, 0); // it sends everything again
}

Error ProcessStreaming(DownloadRequest& request, const std::string& path, std::string_view piece)
{
    // Only with the first piece: later ones continue an answer that was already accepted.
    if (!std::exchange(request.m_Began, true))
        if (const Error error = CheckAnswer(request, path); error != Error::None)
            return error;
    request.m_Fragment += piece;
    if (request.m_MayBePage) {
        // A file of 300,000 bytes is held back until that many have come, one of 50,000,000 until
        // 1 MiB has. If the answer ends earlier, Transfer does not write the held bytes.
        if (request.m_Fragment.size() < std::min(kErrorPage, size_t(request.m_FileInfo->Len())))
            return Error::None;
        request.m_MayBePage = false;
        // This answer carries the file from its beginning, so what an earlier attempt left must go
        // before anything is appended.
        if (const Error error = Truncate(request, path + DownloadConfig::s_DownloadFileSuffix, 0); error != Error::None)
            return error;
    }
    // Counts the written and the held bytes: 900 on disk and 150 held are too many for a file of
    // 1000.
    if (request.m_Stream->DownloadedLen() + int64_t(request.m_Fragment.size()) > request.m_FileInfo->Len())
        return StartAnew(request, path, Error::FailDownload, "the server's file is longer than announced,");
    // Smaller amounts wait in memory; Transfer writes the last, incomplete fragment.
    return request.m_Fragment.size() < size_t(request.m_Stream->StreamFragmentSize()) ? Error::None
                                                                                      : WriteFragment(request, path);
}

Error FinishStreaming(DownloadRequest& request, const std::string& path)
{
    // What is there stays: the next request asks for the rest.
    if (Files::Size(path + DownloadConfig::s_DownloadFileSuffix) != request.m_FileInfo->Len())
        return Fail(Error::IOError, "the file is not complete,", path);
    // Released first, so that the owner does not close it a second time; fclose gives the file up
    // even if it fails.
    if (std::fclose(request.m_File.release()) != 0)
        return FailDisk("close,", path);
    request.m_Digest->Seal();
    const Error error = RenameFile(path);
    // RenameFile has deleted the temporary file, so the recorded lengths must not promise bytes
    // that are gone.
    if (error != Error::None)
        request.m_Stream->Reset();
    return error;
}

void HandleHttpError(const HttpRequest& http, Error type)
{
    if (type == Error::Abort)
        return LogWrapper::LogError("[DownloadManager] Download OnRequestFinish, aborted,  ", http.m_Url);
    if (!http.m_Error.empty())
        LogWrapper::LogError("[DownloadManager] LogHttpError, ", http.m_Error, ", ", http.m_FinalUrl);
    if (http.m_Status != 0)
        LogWrapper::LogError("[DownloadManager] LogHttpError, StatusCode", http.m_Status, ", ", http.m_FinalUrl);
    if (!http.m_Error.empty())
        LogWrapper::LogError("[DownloadManager] LogHttpError, end handle exception error,", NameOf(type));
}

Error ErrorOf(HttpRequest::State state) // of a request that brought no file
{
    switch (state) {
    // The exchange came to its end but did not succeed: the server answered with something else.
    case HttpRequest::State::Finished:
        return Error::FailDownload;
    case HttpRequest::State::ConnectTimedOut:
        return Error::ConnectionTimedout;
    case HttpRequest::State::TimedOut:
        return Error::Timedout;
    case HttpRequest::State::Aborted:
        return Error::Abort;
    default:
        return Error::Error;
    }
}

Error OnHttpRequestFinish(DownloadRequest& request, const std::string& path)
{
    const HttpRequest& http = *request.m_HttpRequest;
    // SetResult copies this to the other requests that waited for the same transfer.
    request.m_IsResponseSuccess = http.Succeeded();
    if (http.Succeeded())
        return request.m_Stream ? FinishStreaming(request, path) : WriteFile(request, path);
    const Error error = ErrorOf(http.m_State);
    HandleHttpError(http, error);
    // Status 416 says that the server has nothing from the requested byte on. Asking again from
    // there would fail the same way, so the temporary file is dropped.
    if (error == Error::FailDownload && http.m_Status == 416 && request.m_Stream)
        return StartAnew(request, path, error, "nothing follows what is there,");
    return error;
}

// Two services may want the same file, and it has one temporary file.
class Claim {
public:
    explicit Claim(std::string path) : m_Path(std::move(path)) {}
    Claim(const Claim&) = delete;
    ~Claim()
    {
        std::lock_guard lock(s_Lock);
        // A claim that was still waiting must not erase the entry of the one that holds the path.
        if (m_IsMine)
            s_Paths.erase(m_Path);
    }
    bool Take()
    {
        std::lock_guard lock(s_Lock);
        // Can be asked again and again: the insertion fails while another claim holds the path,
        // and once it succeeds the answer stays true.
        m_IsMine = m_IsMine || s_Paths.insert(m_Path).second;
        return m_IsMine;
    }

    inline static std::mutex s_Lock; // guards the next one
    inline static std::set<std::string> s_Paths;

private:
    const std::string m_Path;
    bool m_IsMine = false;
};

bool IsAbsolute(std::string_view url) // which schemes are spoken is the HTTP client's business
{
    // Without "://" find returns npos and the scheme becomes the whole text, which the comparison
    // below refuses: "files/a" is not absolute. Neither is "://a", whose scheme is empty.
    const std::string_view scheme = url.substr(0, url.find("://"));
    return !scheme.empty() && scheme != url &&
           std::ranges::all_of(scheme, [](uint8_t c) { return std::isalnum(c) || c == '+' || c == '-' || c == '.'; });
}

} // namespace

std::string DownloadManager::PathOf(const std::string& folder, const IDownloadableObj& file)
{
    const std::string block = file.GetBlockName();
    // A name that SafeJoin turns down gives an empty path, which DownloadAsync refuses before it
    // sends anything.
    return Files::SafeJoin(folder, (block.empty() ? "" : block + "/") + file.GetLongName()).value_or("");
}

std::set<std::string> DownloadManager::TemporaryNames()
{
    std::lock_guard lock(Claim::s_Lock);
    std::set<std::string> names;
    // The claims are shared by all managers in the process, so these are the names of all their
    // transfers; folders are left out.
    for (const std::string& path : Claim::s_Paths)
        names.insert(std::filesystem::path(path).filename().string() + DownloadConfig::s_DownloadFileSuffix);
    return names;
}

void DownloadManager::SetResult(const std::string& url, DownloadErrorType type)
{
    auto waiting = m_RequestTable.extract(url); // first: whoever asks from now on begins a new transfer
    for (const DownloadRequestPtr& request : waiting.mapped()) {
        // The first in the list made the transfer; the others have no HTTP answer of their own to
        // judge by.
        request->m_IsResponseSuccess = waiting.mapped()[0]->m_IsResponseSuccess;
        request->SetResult(type);
    }
}

// The arguments are taken by value because the routine outlives the call: a reference could dangle
// after the first wait.
tessel::Routine DownloadManager::DownloadAsync(std::string requestUrl, DownloadablePtr file, DownloadRequestPtr request)
{
    if (!file || file->GetLongName().empty() || PathOf(m_DownloadDir, *file).empty()) {
        request->SetResult(Error::Error);
        co_return;
    }
    request->m_RequestUrl = requestUrl;
    request->m_FileInfo = file;
    request->m_Stream = dynamic_cast<IUseStreamingDownload*>(file.get());
    const std::string url = request->FullUrl();
    if (!IsAbsolute(url)) {
        LogWrapper::LogError("[DownloadManager] CreateUri Error,", requestUrl.empty() ? "url is empty or null" : url);
        request->SetResult(Error::UrlUnLegal);
        co_return;
    }
    // The first request for an address makes the transfer and later ones only wait for its result.
    // The reference must not be used after the wait, since SetResult takes the entry out of the
    // table.
    auto& waiting = m_RequestTable[url];
    waiting.push_back(request);
    if (waiting.size() == 1)
        co_await Transfer(request, url);
    else
        co_await request;
}

tessel::Routine DownloadManager::Transfer(DownloadRequestPtr request, std::string url)
{
    DownloadRequest& r = *request;
    const std::string path = PathOf(m_DownloadDir, *r.m_FileInfo);
    // Lives until the routine ends, so the path is given free on every way out, and only after the
    // result is set.
    Claim claim(path);
    if (!claim.Take()) {
        tessel::Until free([&claim] { return claim.Take(); });
        co_await std::move(free);
        // The length is enough here: the path gets a file only through RenameFile, after the other
        // transfer has completed it.
        if (Files::Size(path) == r.m_FileInfo->Len()) { // the other one brought it
            SetResult(url, Error::None);
            co_return;
        }
    }
    const auto http = std::make_shared<HttpRequest>(url);
    r.m_HttpRequest = http;
    http->m_Timeout = r.m_TimeOut;
    http->m_OnProgress = [this, url](int64_t got, int64_t expected) {
        // Looked up afresh at each report, so that requests which joined after the start hear of
        // it too.
        for (const DownloadRequestPtr& waiting : m_RequestTable[url])
            waiting->SetDeltaDownloadedBytes(got, expected);
    };
    // A plain file gathers in m_Response and needs room for its length besides; a resumable one is
    // handed to m_OnBody piece by piece.
    http->m_MostBytes = kErrorPage + (r.m_Stream ? 0 : size_t(r.m_FileInfo->Len()));
    Error error = Error::None;
    if (r.m_Stream) {
        error = BeginStreaming(r, path);
        // Nothing is left to ask for. A request from behind the last byte could bring a 416, and
        // the complete file would be thrown away.
        if (error == Error::None && r.m_Stream->DownloadedLen() == r.m_FileInfo->Len()) {
            SetResult(url, FinishStreaming(r, path)); // an earlier run ended before it got its name
            co_return;
        }
        http->m_FirstByte = r.m_Stream->DownloadedLen();
        http->m_OnBody = [&r, &error, path](std::string_view piece) { // this routine waits as long as it may be called
            // The reason is kept outside the callback, because the HTTP request itself knows
            // nothing of a full disk or a wrong length.
            error = ProcessStreaming(r, path, piece);
            return error == Error::None;
        };
    }
    if (error == Error::None) {
        m_Http.Send(http);
        co_await http;
        // Also of a transfer that failed: the next one goes on behind it.
        if (error == Error::None && !r.m_Fragment.empty() && !r.m_MayBePage)
            error = WriteFragment(r, path);
    }
    constexpr size_t kMostInAFrame = 256 << 10; // a larger file is digested and written in the background
    if (!r.m_Stream && http->m_Response.size() > kMostInAFrame) {
        // Counts as failed until the work has stored its result, so the waiting requests never get
        // a success that nobody reported.
        const auto result = std::make_shared<Error>(Error::Error);
        const auto work =
            tessel::RunInBackground([request, path, result] { *result = OnHttpRequestFinish(*request, path); });
        // The claim is held during this wait: no other transfer can touch the temporary file while
        // it is written.
        co_await work;
        // Back in the routine, not in the background work: the request table is used without a
        // lock.
        SetResult(url, *result);
        co_return;
    }
    // An error of our own goes first, because the state of the HTTP request would not tell the
    // real cause.
    SetResult(url, error != Error::None ? error : OnHttpRequestFinish(r, path));
}
