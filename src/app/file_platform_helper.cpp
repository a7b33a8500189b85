/*
 * Builds folder texts and copies shipped data for platforms whose folders ordinary file calls can
 * reach. The shared base joins the engine's folders with PATH_END, and the platform classes differ
 * in where storage lies, how a URL begins and, on iOS, in the cache folder. URLs are built from
 * the virtual path methods, so a path overridden in a subclass changes its URL too.
 */
#include "src/app/file_platform_helper.h"

#include "engine/assets/package_reader.h"
#include "engine/data/files.h"
#include "engine/device/application.h"
#include "engine/device/system_info.h"
#include "src/app/storage_config.h"

#include <algorithm>
#include <filesystem>

using tessel::Application, tessel::PackageReader;

// The data is one file on some machines: no path leads through it, so the way back is taken here.
static std::string BesideData(const std::string& folder)
{
    // Swaps the last part of the data path: "/x/app" and "K4V_Mobile" give "/x/K4V_Mobile/".
    return std::filesystem::path(Application::GetDataPath()).replace_filename(folder).string() +
           ARunningPlatformHelper::PATH_END;
}

std::string AFilePlatformHelper::TempCachePath()
{
    return Application::GetTemporaryPath() + PATH_END;
}
std::string AFilePlatformHelper::PersistentPath()
{
    return Application::GetPersistentPath() + PATH_END;
}
std::string AFilePlatformHelper::PersistentUrl()
{
    return "file://" + PersistentPath();
}
std::string AFilePlatformHelper::StreammingPath()
{
    return Application::GetStreamingPath() + PATH_END;
}
std::string AFilePlatformHelper::StreammingUrl()
{
    return "file://" + StreammingPath();
}
uint64_t AFilePlatformHelper::GetFreeSpace()
{
    // A negative answer counts as no space; cast directly, -1 would become 2^64 - 1 and pass every
    // size check.
    return uint64_t(std::max<int64_t>(0, tessel::SystemInfo::GetFreeDiskSpace()));
}

bool AFilePlatformHelper::IsFileExist(const std::string& path)
{
    return tessel::Files::Exists(path);
}
bool AFilePlatformHelper::IsFileExistInStreamingAssets(const std::string& path)
{
    return PackageReader::HasAsset(path);
}

bool AFilePlatformHelper::CopyStreamingAssetFile(const std::string& from, const std::string& to, bool needCreate)
{
    const int64_t length = PackageReader::GetLength(from);
    std::error_code error;
    const std::filesystem::path folder = std::filesystem::path(to).parent_path();
    // A negative length means no such asset and must be caught before it becomes a string size. A
    // target without a folder part needs no folder check.
    if (length < 0 || (!needCreate && !folder.empty() && !std::filesystem::is_directory(folder, error)))
        return false;
    std::string bytes(size_t(length), '\0');
    // SaveFile runs only after a complete read, so a short one leaves an older target untouched.
    return PackageReader::ReadAsset(from, bytes.data(), length) == length && SaveFile(to, bytes);
}

std::string EditorPlatformHelper::StoragePath()
{
    return BesideData("LocalStorage/" + StorageConfig::s_ProductName);
}

std::string WinPlatformHelper::StoragePath()
{
    return BesideData(StorageConfig::s_ProductName);
}
// Its paths begin with a drive, not with a separator.
std::string WinPlatformHelper::PersistentUrl()
{
    return "file:///" + PersistentPath();
}
std::string WinPlatformHelper::StreammingUrl()
{
    return "file:///" + StreammingPath();
}

std::string IOSPlatformHelper::StoragePath()
{
    return PersistentPath() + StorageConfig::s_ProductName + PATH_END;
}
std::string IOSPlatformHelper::TempCachePath()
{
    return Application::GetTemporaryPath() + PATH_END + StorageConfig::s_ProductName + PATH_END;
}
