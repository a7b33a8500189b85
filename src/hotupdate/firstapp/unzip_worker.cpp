/*
 * Unpacks zips on a worker's own thread: Work fetches jobs from the service until it gets none or
 * one fails, and reports the outcome back. UnZip resolves the zip's path and goes through its
 * entries. A wanted entry is claimed, written to a temporary file, compared with the digest in its
 * name and only then renamed to its target, which is why a target that exists is skipped. Errors
 * travel up to Work as Result values; a bad zip is deleted on the way, and a lack of space carries
 * the size that was wanted.
 */
#include "src/hotupdate/firstapp/unzip_worker.h"

#include "engine/data/files.h"
#include "engine/data/zip.h"
#include "src/app/engine_game_helper.h"
#include "src/hotupdate/download/download_config.h"
#include "src/hotupdate/firstapp/unzip_service.h"
#include "src/hotupdate/hot_update_log.h"

#include <cerrno>
#include <cstring>
#include <filesystem>

using tessel::Files;

namespace HotUpdate {

namespace {

constexpr size_t kBuffer = 200 << 10;

// Ties the claim on a target to a scope, so that a return or an exception releases it as well as
// the normal end.
struct Claim {
    Claim(IUnZipSharedProxyInMultiThread& shared, std::string target) : m_Shared(shared), m_Target(std::move(target))
    {
        m_Shared.ClaimFile(m_Target);
    }
    ~Claim() { m_Shared.ReleaseFile(m_Target); }
    // A copy would release the same target twice.
    Claim(const Claim&) = delete;

    IUnZipSharedProxyInMultiThread& m_Shared;
    const std::string m_Target;
};

// At least 1, because 0 in m_SpaceWanted means that space was not the problem: an empty entry
// gives 1, one of 5000 bytes gives 5000.
UnZipWorker::Result NoSpace(const tessel::ZipEntry& entry)
{
    return {.m_Error = "no space for " + entry.m_Name, .m_SpaceWanted = std::max<uint64_t>(1, uint64_t(entry.m_Size))};
}

UnZipWorker::Result CannotWrite(const tessel::ZipEntry& entry, const std::string& path) // the system said why
{
    // Taken first, since later library calls may change errno.
    const int why = errno;
    if (why == ENOSPC || why == EDQUOT)
        return NoSpace(entry);
    return {"cannot write " + path + ": " + std::strerror(why)};
}

UnZipWorker::Result WriteEntry(tessel::ZipReader& zip, size_t index, const std::string& target,
                               const std::string& temporary, std::string& buffer,
                               const IUnZipSharedProxyInMultiThread& shared)
{
    const tessel::ZipEntry& entry = zip.Entries()[index];
    if (!shared.Fits(uint64_t(entry.m_Size)))
        return NoSpace(entry);
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(temporary.c_str(), "wbe"), std::fclose);
    if (!file)
        return CannotWrite(entry, temporary);
    if (!zip.Begin(index))
        return {zip.Error(), true};
    // The data comes in pieces of up to 200 KiB, so stdio's own buffer would gain little; without
    // it a full disk shows at the fwrite that met it, while errno is fresh.
    std::setvbuf(file.get(), nullptr, _IONBF, 0);
    tessel::Md5Stream digest;
    int64_t got;
    while ((got = zip.Read(buffer.data(), buffer.size())) > 0) {
        if (shared.IsStopping())
            return {"stopped"};
        digest.Add({buffer.data(), size_t(got)});
        if (std::fwrite(buffer.data(), 1, size_t(got), file.get()) != size_t(got))
            return CannotWrite(entry, temporary);
    }
    if (got < 0)
        return {zip.Error(), true};
    // Closed by hand before the rename, because fclose can still report a failed write; release()
    // keeps the unique_ptr from closing it again.
    if (std::fclose(file.release()) != 0)
        return CannotWrite(entry, temporary);
    std::string md5, name;
    EngineGameHelper::GetNameAndMd5OfLongName(entry.m_Name, md5, name);
    // A name without a digest skips the check. A digest that does not parse is an empty optional,
    // which differs from the computed value and so counts as a mismatch.
    if (const auto expected = MD5UInt::Parse(md5); !md5.empty() && expected != MD5UInt(digest.Finish()))
        return {"the content is not what the name says: " + entry.m_Name, true};
    if (std::rename(temporary.c_str(), target.c_str()) != 0)
        return {"rename file failed"};
    return {};
}

// The temporary file has the name that a download of this entry would use: whoever brings the entry after a kill takes
// over what was left.
UnZipWorker::Result WriteZipFileInMultiThread(std::unique_ptr<tessel::ZipReader>& zip, const std::string& zipFilePath,
                                              size_t index, const std::string& target, std::string& buffer,
                                              IUnZipSharedProxyInMultiThread& shared)
{
    const std::string temporary = target + DownloadConfig::s_DownloadFileSuffix;
    Files::MakeFolder(std::filesystem::path(target).parent_path().string());
    // With a MaxRetryCount of 2 the attempts are 0, 1 and 2, so three tries. Damage in the zip is
    // retried like a failed write, and the caller gets the last result.
    for (int attempt = 0;; ++attempt) {
        shared.Rest(false);
        UnZipWorker::Result result = WriteEntry(*zip, index, target, temporary, buffer, shared);
        if (result.m_Error.empty())
            return result;
        Files::Delete(temporary);
        if (shared.IsStopping())
            return result;
        LogWrapper::LogError("[WriteZipFileInMultiThread] GetError Sleep ", " retry_count:", attempt,
                             ",zipFilePath:", zipFilePath, ",", result.m_Error);
        if (attempt >= shared.MaxRetryCount())
            return result;
        shared.Rest(true);
        std::string reason;
        auto fresh = tessel::ZipReader::Open(zipFilePath, "", &reason);
        // The index is used again on the fresh reader, so both need the same number of entries;
        // with fewer it could point past the end.
        if (!fresh || fresh->Entries().size() != zip->Entries().size())
            return {fresh ? zipFilePath + " has changed" : reason, true};
        zip = std::move(fresh);
    }
}

} // namespace

UnZipWorker::Result UnZipWorker::UnzipFileInBlocksWithMultiThread(const std::string& zipFilePath,
                                                                  const std::string& outPath,
                                                                  IUnZipSharedProxyInMultiThread& shared,
                                                                  std::set<std::string>& fileNamesInZip)
{
    if (zipFilePath.empty() || outPath.empty())
        return {"param error"};
    if (!Files::Exists(zipFilePath))
        return {zipFilePath + " does not exist"};
    std::string reason, buffer(kBuffer, '\0');
    auto zip = tessel::ZipReader::Open(zipFilePath, "", &reason);
    if (!zip)
        return {reason, true};
    for (size_t i = 0; i < zip->Entries().size(); ++i) {
        // A copy, since a retry below may replace the reader, and a reference into the old entries
        // would dangle.
        const std::string name = zip->Entries()[i].m_Name;
        if (name.empty())
            continue;
        const std::string block = name.ends_with('/') ? "" : EngineGameHelper::GetBlockNameOfLongName(name);
        // An entry n of block b goes to b/n below outPath; without a block, as for a folder, it
        // goes to n.
        const auto target = Files::SafeJoin(outPath, (block.empty() ? "" : block + "/") + name);
        if (!target)
            return {"an entry leads out of the folder: " + name, true};
        if (name.ends_with('/')) {
            Files::MakeFolder(*target);
            continue;
        }
        if (block.empty())
            LogWrapper::LogError(kHotUpdateLog, "UnzipFileInBlocksWithMultiThread GetBlockNameOfLongName Failed,", name,
                                 ",", zipFilePath);
        // A few bytes of a zip may claim to be gigabytes, and a release may have replaced the file since.
        if (const ABManifest::Sizes& sizes = shared.WantedSizes()) {
            const auto size = sizes(name);
            if (size && *size != zip->Entries()[i].m_Size)
                return {"an entry has another size than the manifest says: " + name, true};
            // Not in the manifest, so not wanted: it counts as done, but its name stays out of
            // fileNamesInZip.
            if (!size) {
                shared.OnWriteOneFile();
                continue;
            }
        }
        // Claimed before looking for the file: a worker that had to wait for the same target then
        // finds it written and skips it.
        const Claim claim(shared, *target);
        if (!Files::Exists(*target))
            if (Result result = WriteZipFileInMultiThread(zip, zipFilePath, i, *target, buffer, shared);
                !result.m_Error.empty())
                return result;
        shared.OnWriteOneFile();
        fileNamesInZip.insert(name);
    }
    return {};
}

// The thread starts during initialisation; m_Thread is declared last, so Work finds the other
// members ready. The destructor joins, so the service must outlive the worker.
UnZipWorker::UnZipWorker(int guid, UnZipService& service)
    : m_Guid(guid), m_UnZipService(service), m_Thread([this] { Work(); })
{
}

// Only sets the flag. Work does not read it but hands the worker to FetchJob, and ends when that
// returns no job.
void UnZipWorker::Dispose()
{
    LogWrapper::LogDebug(kHotUpdateLog, "[UnZip] UnZipWorker ", m_Guid, " Dispose");
    m_Disposed = true;
}

UnZipWorker::Result UnZipWorker::UnZip(IUnZippableObj& file)
{
    const auto path = Files::SafeJoin(m_UnZipService.dirOfSrcZip(), file.GetLongName());
    if (!path)
        return {"a zip's name leads out of the folder: " + file.GetLongName()};
    file.m_Path = *path;
    std::set<std::string> names;
    Result result = UnzipFileInBlocksWithMultiThread(*path, m_UnZipService.targetUnZipDir(), m_UnZipService, names);
    // Filled after a failed Result too, with the names reached before it.
    file.m_FileNamesInZip.assign(names.begin(), names.end());
    if (result.m_IsBadZip)
        Files::Delete(*path); // the next start fetches it anew
    return result;
}

void UnZipWorker::Work()
{
    LogWrapper::LogDebug(kHotUpdateLog, "[UnZip] new UnZipWorker ", m_Guid);
    while (const UnZippablePtr job = m_UnZipService.FetchJob(*this)) {
        LogWrapper::LogDebug(kHotUpdateLog, "[UnZip] UnZipWorker ", m_Guid, " start unzip,", job->Name());
        Result result;
        // An exception leaving the thread's function would end the process, so it becomes an
        // ordinary failure with m_SpaceWanted 0.
        try {
            result = UnZip(*job);
        } catch (const std::exception& e) {
            result.m_Error = e.what();
        }
        if (result.m_Error.empty()) {
            LogWrapper::LogDebug(kHotUpdateLog, "[UnZip] UnZipWorker ", m_Guid, " unzip,", job->Name(), ",success");
            m_UnZipService.AddFinishJob(job);
            continue;
        }
        if (!m_UnZipService.IsStopping())
            LogWrapper::LogError(kHotUpdateLog, "[UnZip] UnZipWorker ", m_Guid, " unzip failed,", job->Name(), ",",
                                 result.m_Error);
        m_UnZipService.SetFailed(result.m_SpaceWanted);
        break;
    }
    LogWrapper::LogDebug(kHotUpdateLog, "[UnZip] UnZipWorker ", m_Guid, " end work cause disposed");
    m_Over = true;
}

} // namespace HotUpdate
