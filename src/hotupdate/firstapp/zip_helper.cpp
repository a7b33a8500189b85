/*
 * Packs files and folders into a zip and unpacks one from a file or from memory. For packing,
 * Zipper walks the paths recursively, passing each folder's entry name down as the prefix of its
 * content, and the first failure stops the walk. Both ways of unpacking open a reader and meet in
 * Unzip, which writes entries straight to their final place. The callback can leave entries out,
 * and the returns of Zip and Unzip pass through Finish, which tells it the outcome.
 */
#include "src/hotupdate/firstapp/zip_helper.h"

#include "engine/data/files.h"
#include "src/base/log/log_wrapper.h"

#include <filesystem>
#include <fstream>
#include <sys/stat.h>

namespace fs = std::filesystem;
using tessel::Files;

namespace {

struct Zipper {
    // The parent is empty for a path given by the caller, otherwise it ends with a slash: packing
    // the folder a/b/c gives the entry "c/", and its file d.txt becomes "c/d.txt".
    bool Add(const std::string& path, const std::string& parent)
    {
        if (fs::is_directory(path))
            return AddFolder(path, parent);
        const std::string entry = parent + fs::path(path).filename().string();
        if (m_Callback && !m_Callback->OnPre(entry))
            return true;
        struct stat facts {};
        if (::stat(path.c_str(), &facts) != 0 || !m_Zip.AddFile(entry, path, m_Level, m_FileTimes ? facts.st_mtime : 0))
            return false;
        if (m_Callback)
            m_Callback->OnPost(entry);
        return true;
    }
    bool AddFolder(const std::string& path, const std::string& parent)
    {
        const std::string entry = parent + ZipHelper::GetDirName(path);
        // Leaving out is no failure, hence true; returning before the content is listed drops
        // everything below the folder.
        if (m_Callback && !m_Callback->OnPre(entry))
            return true;
        if (!m_Zip.AddFolder(entry))
            return false;
        std::vector<std::string> content;
        for (const auto& item : fs::directory_iterator(path))
            content.push_back(item.path().string());
        // A directory_iterator has no specified order; sorting makes the order of entries depend
        // on the names alone.
        std::sort(content.begin(), content.end());
        for (const std::string& item : content)
            if (!Add(item, entry))
                return false;
        if (m_Callback)
            m_Callback->OnPost(entry);
        return true;
    }

    tessel::ZipWriter m_Zip;
    ZipHelper::Callback* m_Callback;
    int m_Level;
    bool m_FileTimes;
};

bool Finish(ZipHelper::Callback* callback, bool result)
{
    if (callback)
        callback->OnFinished(result);
    return result;
}

} // namespace

std::string ZipHelper::GetDirName(const std::string& pPath)
{
    if (!fs::is_directory(pPath))
        return "";
    // Normalising "a/b/c/" keeps the last slash, which leaves no filename, so the parent path
    // "a/b/c" supplies the "c"; "a/b/c" has it directly.
    const fs::path path = fs::path(pPath).lexically_normal();
    return (path.has_filename() ? path : path.parent_path()).filename().string() + "/";
}

bool ZipHelper::Zip(const std::vector<std::string>& pFileOrDirArray, const std::string& pZipFilePath,
                    const std::string& pPassword, Callback* pCB, int pZipLevel, bool useLastWriteTime)
{
    Zipper zipper{tessel::ZipWriter(pZipFilePath, pPassword), pCB, pZipLevel, useLastWriteTime};
    // An empty list is a failure. Once result is false, the && skips the remaining paths and
    // Close.
    bool result = !pFileOrDirArray.empty();
    for (const std::string& path : pFileOrDirArray)
        result = result && zipper.Add(path, "");
    result = result && zipper.m_Zip.Close();
    if (!result)
        LogWrapper::LogError("[ZipUtility.ZipFile]:", zipper.m_Zip.Error());
    return Finish(pCB, result);
}

bool ZipHelper::UnzipFile(const std::string& pZipFilePath, const std::string& pOutPath, const std::string& pPassword,
                          Callback* pCB)
{
    std::string reason;
    const auto zip = tessel::ZipReader::Open(pZipFilePath, pPassword, &reason);
    return Unzip(zip.get(), reason, pOutPath, pCB);
}

bool ZipHelper::UnzipBytes(std::string_view pFileBytes, const std::string& pOutPath, const std::string& pPassword,
                           Callback* pCB)
{
    std::string reason;
    const auto zip = tessel::ZipReader::OpenBytes(pFileBytes, pPassword, &reason);
    return Unzip(zip.get(), reason, pOutPath, pCB);
}

// A null zip means that opening failed, and reason then says why. The reader stays owned by the
// caller.
bool ZipHelper::Unzip(tessel::ZipReader* zip, const std::string& reason, const std::string& pOutPath, Callback* pCB)
{
    const auto fail = [pCB](const std::string& why) {
        LogWrapper::LogError("[UnzipFile]: " + why);
        return Finish(pCB, false);
    };
    if (!zip || pOutPath.empty())
        return fail(zip ? "no output folder" : reason);
    Files::MakeFolder(pOutPath);
    char buffer[64 << 10];
    for (size_t i = 0; i < zip->Entries().size(); ++i) {
        const tessel::ZipEntry& entry = zip->Entries()[i];
        if (entry.m_Name.empty() || (pCB && !pCB->OnPre(entry.m_Name)))
            continue;
        const auto path = Files::SafeJoin(pOutPath, entry.m_Name);
        if (!path)
            return fail("an entry leads out of the folder: " + entry.m_Name);
        if (entry.IsFolder()) {
            Files::MakeFolder(*path);
            continue;
        }
        Files::MakeFolder(fs::path(*path).parent_path().string());
        std::ofstream file(*path, std::ios::binary);
        // An entry that cannot be begun gives -1, which skips the loop and shares the error path
        // of a failed Read. A Read of 0 is the normal end.
        int64_t got = zip->Begin(i) ? 0 : -1;
        while (got >= 0 && file && (got = zip->Read(buffer, sizeof buffer)) > 0)
            file.write(buffer, got);
        // Closing flushes what is left and marks the stream when that fails, so the check has to
        // come after it.
        file.close();
        if (got < 0 || !file)
            return fail(got < 0 ? zip->Error() : "cannot write " + *path);
        if (pCB)
            pCB->OnPost(entry.m_Name);
    }
    return Finish(pCB, true);
}
