/*
 * Supplies the file and gallery operations that a platform inherits unless it overrides them. File
 * work goes through the engine's file functions, and a failure there becomes a log entry and
 * false, not an exception.
 */
#include "src/app/running_platform_helper.h"

#include "engine/data/files.h"
#include "src/base/log/invoked.h"
#include "src/base/log/log_wrapper.h"

#include <filesystem>

using tessel::Files;

bool ARunningPlatformHelper::SaveFile(const std::string& path, const std::string& data)
{
    std::string reason;
    const bool isSaved = Files::WriteAtomic(path, data, &reason);
    if (!isSaved)
        LogWrapper::LogError(reason);
    return isSaved;
}

bool ARunningPlatformHelper::RenameFile(const std::string& former, const std::string& dest)
{
    // Tested first so that a missing source gets its own message, apart from a move that failed.
    if (!Files::Exists(former)) {
        LogWrapper::LogError("renamed former file doesn't exist " + former);
        return false;
    }
    std::string reason;
    const bool isMoved = Files::MoveOver(former, dest, &reason);
    if (!isMoved)
        LogWrapper::LogError("rename process failed: " + reason);
    return isMoved;
}

bool ARunningPlatformHelper::DeleteFile(const std::string& path)
{
    // Nothing to delete counts as false too, but without a log entry.
    if (!Files::Exists(path))
        return false;
    std::error_code error;
    // The overload with an error code reports a refusal, such as a folder that is not empty,
    // without throwing.
    std::filesystem::remove(path, error);
    if (error)
        LogWrapper::LogError("DeleteFile Exception: ", error.message(), "\n", BaseUtil::Invoked::Stack());
    return !error;
}

bool ARunningPlatformHelper::SaveToMediaFile(MediaType, const std::string&, bool, FinishSavedToMediaHandler,
                                             const std::string&)
{
    return false;
}
bool ARunningPlatformHelper::RefreshMediaToShow(const std::string&)
{
    return false;
}
