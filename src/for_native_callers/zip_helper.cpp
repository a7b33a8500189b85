/*
 * Packs files and folders into a zip and unpacks zips into a folder, with callbacks that may
 * refuse single entries. The unpacking calls differ in how they open a reader and then share one
 * loop over its entries. Packing walks folders recursively and hands each level's entry name down
 * as the parent path. A failure comes back as false through all levels, and OnFinished is called
 * once for a whole zip, not by ZipDirectory or ZipFile alone.
 */
#include "src/for_native_callers/zip_helper.h"

#include "engine/data/files.h"
#include "src/base/log/log_wrapper.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sys/stat.h>

namespace fs = std::filesystem;
using tessel::Files;

namespace {

// Returns the result it was given, so that a caller can tell the callback and leave in one
// statement. A template, because the two callback types share no base.
template <class Callback>
bool Finish(Callback* callback, bool result)
{
    if (callback)
        callback->OnFinished(result);
    return result;
}

// The result is false in every case, which lets callers write `return Fail(...)` or `done ||
// Fail(...)`.
bool Fail(const char* where, const std::string& why)
{
    LogWrapper::LogError(where + why);
    return false;
}

bool IsFolder(const std::string& path)
{
    // With an error code the query does not throw: a missing or unreadable path counts as no
    // folder, and ZipFile then judges it.
    std::error_code ignored;
    return fs::is_directory(path, ignored);
}

std::string WriteEntry(tessel::ZipReader& zip, size_t index, const std::string& path) // why not; empty: it is there
{
    // The bytes go to a neighbour of the target first. An older file at `path` stays whole until
    // the rename, which replaces it in one step within the same folder.
    const std::string temporary = path + ".unzipping";
    Files::MakeFolder(fs::path(path).parent_path().string());
    std::ofstream file(temporary, std::ios::binary);
    char buffer[64 << 10];
    // `got` is negative after an error of the reader, 0 at the end of the entry, and else the size
    // of the last piece. A failed write ends the loop through `file` instead.
    int64_t got = zip.Begin(index) ? 0 : -1;
    while (got >= 0 && file && (got = zip.Read(buffer, sizeof buffer)) > 0)
        file.write(buffer, got);
    // Closing flushes the rest and can fail as well, so it comes before the test of `file` and
    // before the rename.
    file.close();
    if (got >= 0 && file && std::rename(temporary.c_str(), path.c_str()) == 0)
        return "";
    Files::Delete(temporary);
    // A negative `got` blames the zip; otherwise the opening, writing or renaming failed.
    return got < 0 ? zip.Error() : "cannot write " + path;
}

bool Unzip(tessel::ZipReader* zip, const std::string& reason, const std::string& outPath,
           ZipHelper::UnzipCallback* callback)
{
    const auto fail = [callback](const std::string& why) { return Finish(callback, Fail("[UnzipFile]: ", why)); };
    if (!zip || outPath.empty())
        return fail(zip ? "no output folder" : reason);
    Files::MakeFolder(outPath);
    for (size_t i = 0; i < zip->Entries().size(); ++i) {
        const tessel::ZipEntry& entry = zip->Entries()[i];
        // Refusing a folder here skips that entry alone: the files in it are entries of their own
        // and are asked about one by one.
        if (entry.m_Name.empty() || (callback && !callback->OnPreUnzip(entry.m_Name)))
            continue;
        // Joined and checked before anything of this entry is written, as the name comes from the
        // zip.
        const auto path = Files::SafeJoin(outPath, entry.m_Name);
        if (!path)
            return fail("an entry leads out of the folder: " + entry.m_Name);
        // Folders get no OnPostUnzip; only written files do.
        if (entry.IsFolder()) {
            Files::MakeFolder(*path);
            continue;
        }
        if (const std::string error = WriteEntry(*zip, i, *path); !error.empty())
            return fail(error);
        if (callback)
            callback->OnPostUnzip(entry.m_Name);
    }
    return Finish(callback, true);
}

} // namespace

bool ZipHelper::UnzipFile(const std::string& pZipFilePath, const std::string& pOutPath, const std::string& pPassword,
                          UnzipCallback* pCB)
{
    std::string reason;
    const auto zip = tessel::ZipReader::Open(pZipFilePath, pPassword, &reason);
    return Unzip(zip.get(), reason, pOutPath, pCB);
}

bool ZipHelper::UnzipBytes(std::string_view pFileBytes, const std::string& pOutPath, const std::string& pPassword,
                           UnzipCallback* pCB)
{
    std::string reason = "no bytes"; // the library takes none for an empty zip
    const auto zip = pFileBytes.empty() ? nullptr : tessel::ZipReader::OpenBytes(pFileBytes, pPassword, &reason);
    return Unzip(zip.get(), reason, pOutPath, pCB);
}

bool ZipHelper::UnzipFile(std::istream& pInputStream, const std::string& pOutPath, const std::string& pPassword,
                          UnzipCallback* pCB)
{
    std::string bytes;
    char buffer[64 << 10];
    // The last read is mostly short and sets the stream's fail state, but gcount still tells its
    // bytes, so that is what the loop tests. 150,000 bytes arrive as 65,536, 65,536 and 18,928.
    while (pInputStream.read(buffer, sizeof buffer).gcount() > 0)
        bytes.append(buffer, size_t(pInputStream.gcount()));
    return UnzipBytes(bytes, pOutPath, pPassword, pCB);
}

bool ZipHelper::Zip(const std::string& pFileOrDir, const std::string& pZipFilePath, const std::string& pPassword,
                    ZipCallback* pCB, int pZipLevel, bool useLastWriteTime)
{
    return Zip(std::vector{pFileOrDir}, pZipFilePath, pPassword, pCB, pZipLevel, useLastWriteTime);
}

bool ZipHelper::Zip(const std::vector<std::string>& pFileOrDirArray, const std::string& pZipFilePath,
                    const std::string& pPassword, ZipCallback* pCB, int pZipLevel, bool useLastWriteTime)
{
    if (pFileOrDirArray.empty() || pZipFilePath.empty())
        return Finish(pCB, false);
    tessel::ZipWriter zip(pZipFilePath, pPassword);
    // Both functions have one signature, so the condition picks which to call. An item that the
    // callback refuses returns true and does not stop the rest.
    for (const std::string& path : pFileOrDirArray)
        if (!(IsFolder(path) ? ZipDirectory : ZipFile)(path, "", zip, pCB, pZipLevel, useLastWriteTime))
            return Finish(pCB, false);
    // Success is known only after Close, which can still fail.
    return Finish(pCB, zip.Close() || Fail("[ZipUtility.ZipFile]: ", zip.Error()));
}

bool ZipHelper::ZipDirectory(const std::string& pDirPath, const std::string& pParentPath,
                             tessel::ZipWriter& pZipOutputStream, ZipCallback* pCB, int pZipLevel,
                             bool useLastWriteTime)
{
    // The name ends in a slash and becomes the parent path of the content: "content/" and then
    // "content/deep/". A refusal returns before the folder is even listed.
    const std::string entry = pParentPath + GetDirName(pDirPath);
    if (pCB && !pCB->OnPreZip(entry))
        return true;
    std::vector<std::string> content;
    std::error_code error;
    for (fs::directory_iterator item(pDirPath, error), end; !error && item != end; item.increment(error))
        content.push_back(item->path().string());
    // Tests the listing first, so that a folder which could not be read in full adds no entry.
    if (error || !pZipOutputStream.AddFolder(entry))
        return Fail("[ZipDirectory]: ", pDirPath + ": " + (error ? error.message() : pZipOutputStream.Error()));
    // The file system lists in no fixed order; sorting makes the order of entries repeatable.
    std::sort(content.begin(), content.end());
    for (const std::string& item : content)
        if (!(IsFolder(item) ? ZipDirectory : ZipFile)(item, entry, pZipOutputStream, pCB, pZipLevel, useLastWriteTime))
            return Fail("[ZipDirectory]: ", "Failed when zip " + item + " in " + pDirPath + "!");
    if (pCB)
        pCB->OnPostZip(entry);
    return true;
}

bool ZipHelper::ZipFile(const std::string& pFileName, const std::string& pParentPath,
                        tessel::ZipWriter& pZipOutputStream, ZipCallback* pCB, int pZipLevel, bool useLastWriteTime)
{
    const std::string entry = pParentPath + fs::path(pFileName).filename().string();
    if (pCB && !pCB->OnPreZip(entry))
        return true;
    struct stat facts {};
    // Follows symbolic links. A missing path, a folder or a device fails here, and the same facts
    // supply the time of the last write below.
    if (::stat(pFileName.c_str(), &facts) != 0 || !S_ISREG(facts.st_mode))
        return Fail("[ZipUtility.ZipFile]: ", pFileName + " is no file");
    if (!pZipOutputStream.AddFile(entry, pFileName, pZipLevel, useLastWriteTime ? facts.st_mtime : 0))
        return Fail("[ZipUtility.ZipFile]: ", pZipOutputStream.Error());
    if (pCB)
        pCB->OnPostZip(entry);
    return true;
}

std::string ZipHelper::GetDirName(const std::string& pPath)
{
    if (!IsFolder(pPath))
        return "";
    const fs::path path = fs::path(pPath).lexically_normal();
    // The normal form keeps a final slash, which leaves the filename empty; the parent path then
    // holds the name. "a/b/c/" gives "a/b/c" and so "c/", and "a/x/../c" gives "c/" directly.
    return (path.has_filename() ? path : path.parent_path()).filename().string() + "/";
}
