#include "src/hotupdate/firstapp/unzip_worker.h"

#include "engine/data/files.h"
#include "engine/data/zip.h"
#include "src/app/engine_game_helper.h"
#include "src/hotupdate/firstapp/unzip_service.h"
#include "src/hotupdate/hot_update_log.h"

#include <filesystem>
#include <sstream>

using tessel::Files;

namespace HotUpdate {

namespace {

constexpr size_t kBuffer = 200 << 10;
constexpr uint64_t kSpaceReserve = 32 << 20; // stays free: saves and settings must go on working

// The content goes to a file of this worker's own first: two zips may hold the same entry.
UnZipWorker::Result WriteEntry(tessel::ZipReader& zip, size_t index, const std::string& target,
                               const std::string& temporary, std::string& buffer,
                               const IUnZipSharedProxyInMultiThread& shared)
{
    const tessel::ZipEntry& entry = zip.Entries()[index];
    std::error_code error;
    const auto space = std::filesystem::space(std::filesystem::path(target).parent_path(), error);
    if (!error && space.available < uint64_t(entry.m_Size) + kSpaceReserve)
        return {"no space for " + entry.m_Name};
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(temporary.c_str(), "wbe"), std::fclose);
    if (!file)
        return {"cannot write " + temporary};
    if (!zip.Begin(index))
        return {zip.Error(), true};
    std::setvbuf(file.get(), nullptr, _IONBF, 0);
    tessel::Md5Stream digest;
    int64_t got;
    while ((got = zip.Read(buffer.data(), buffer.size())) > 0) {
        if (shared.IsStopping())
            return {"stopped"};
        digest.Add({buffer.data(), size_t(got)});
        if (std::fwrite(buffer.data(), 1, size_t(got), file.get()) != size_t(got))
            return {"cannot write " + temporary};
    }
    if (got < 0)
        return {zip.Error(), true};
    if (std::fclose(file.release()) != 0)
        return {"cannot write " + temporary};
    std::string md5, name;
    EngineGameHelper::GetNameAndMd5OfLongName(entry.m_Name, md5, name);
    if (const auto expected = MD5UInt::Parse(md5); !md5.empty() && expected != MD5UInt(digest.Finish()))
        return {"the content is not what the name says: " + entry.m_Name, true};
    if (std::rename(temporary.c_str(), target.c_str()) != 0)
        return {"rename file failed"};
    return {};
}

} // namespace

UnZipWorker::Result UnZipWorker::UnzipFileInBlocksWithMultiThread(const std::string& zipFilePath,
                                                                  const std::string& outPath,
                                                                  IUnZipSharedProxyInMultiThread& shared,
                                                                  std::set<std::string>& fileNamesInZip)
{
    std::string reason, buffer(kBuffer, '\0');
    auto zip = tessel::ZipReader::Open(zipFilePath, "", &reason);
    if (!zip)
        return {reason, true};
    for (size_t i = 0; i < zip->Entries().size(); ++i) {
        const std::string name = zip->Entries()[i].m_Name;
        if (name.empty())
            continue;
        const std::string block = name.ends_with('/') ? "" : EngineGameHelper::GetBlockNameOfLongName(name);
        const auto target = Files::SafeJoin(outPath, (block.empty() ? "" : block + "/") + name);
        if (!target)
            return {"an entry leads out of the folder: " + name, true};
        if (name.ends_with('/')) {
            Files::MakeFolder(*target);
            continue;
        }
        if (!Files::Exists(*target)) {
            std::ostringstream temporary;
            temporary << *target << "." << std::this_thread::get_id() << ".tmp";
            Files::MakeFolder(std::filesystem::path(*target).parent_path().string());
            Result result;
            for (int attempt = 0; attempt <= shared.MaxRetryCount(); ++attempt) {
                shared.Rest(false);
                if (attempt > 0 && !(zip = tessel::ZipReader::Open(zipFilePath, "", &reason)))
                    return {reason, true};
                result = WriteEntry(*zip, i, *target, temporary.str(), buffer, shared);
                if (result.m_Error.empty())
                    break;
                Files::Delete(temporary.str());
                if (shared.IsStopping())
                    return result;
                LogWrapper::LogError("[WriteZipFileInMultiThread] GetError retry_count:", attempt,
                                     ",zipFilePath:", zipFilePath, ",", result.m_Error);
                shared.Rest(true);
            }
            if (!result.m_Error.empty())
                return result;
        }
        shared.OnWriteOneFile();
        fileNamesInZip.insert(name);
    }
    return {};
}

UnZipWorker::UnZipWorker(int guid, UnZipService& service)
    : m_Guid(guid), m_UnZipService(service), m_Thread([this] { Work(); })
{
}

UnZipWorker::Result UnZipWorker::UnZip(IUnZippableObj& file)
{
    const auto path = Files::SafeJoin(m_UnZipService.dirOfSrcZip(), file.GetLongName());
    if (!path)
        return {"a zip's name leads out of the folder: " + file.GetLongName()};
    file.m_Path = *path;
    std::set<std::string> names;
    Result result = UnzipFileInBlocksWithMultiThread(*path, m_UnZipService.targetUnZipDir(), m_UnZipService, names);
    file.m_FileNamesInZip.assign(names.begin(), names.end());
    if (result.m_IsBadZip)
        Files::Delete(*path); // the next start fetches it anew
    return result;
}

void UnZipWorker::Work()
{
    while (const UnZippablePtr job = m_UnZipService.FetchJob(*this)) {
        LogWrapper::LogDebug(kHotUpdateLog, "[UnZip] UnZipWorker ", m_Guid, " start unzip,", job->Name());
        std::string error;
        try {
            error = UnZip(*job).m_Error;
        } catch (const std::exception& e) {
            error = e.what();
        }
        if (error.empty()) {
            m_UnZipService.AddFinishJob(job);
            continue;
        }
        if (!m_UnZipService.IsStopping())
            LogWrapper::LogError(kHotUpdateLog, "[UnZip] UnZipWorker ", m_Guid, " unzip failed,", job->Name(), ",",
                                 error);
        m_UnZipService.SetFailed();
        break;
    }
    m_Over = true;
}

} // namespace HotUpdate
