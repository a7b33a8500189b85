/*
 * Finds a small configuration resource, reads its bytes and deciphers them in place, leaving the
 * JSON parsing to the template in the header. ResourceManager resolves the name to a path and sets
 * a flag for files that sit in a stream; that flag picks between ReadAsset and an ordinary file
 * read. A missing manager, path or file ends as nullopt after a log line.
 */
#include "src/resource/settings/app_config_helper.h"

#include "engine/data/files.h"
#include "src/base/bytes/lua_dll.h"
#include "src/resource/resource_manager.h"
#include "src/resource/settings/resource_config.h"

std::string AppConfigHelper::GetAppConfigPath(const std::string& name, bool& isStream)
{
    isStream = false;
    ResourceManager* resources = ResourceManager::Instance();
    return resources ? resources->GetFilePath(name, isStream, false) : "";
}

std::optional<std::string> AppConfigHelper::ReadText(const std::string& configName, bool common)
{
    LogWrapper::LogDebug("[AppConfig] LoadAppConfig, ", configName);
    ResourceManager* resources = ResourceManager::Instance();
    if (!resources) {
        LogWrapper::LogError(
            "[AppConfig] AppConfigHelper.LoadAppConfig depend on ResourceManager, but ResourceManager is null");
        return std::nullopt;
    }
    bool isStream = false;
    const std::string path =
        common ? resources->GetEntryFilePath(configName, isStream, false) : GetAppConfigPath(configName, isStream);
    LogWrapper::LogDebug("[AppConfig] GetAppConfigPath:", path);
    std::optional<std::string> bytes;
    // The stream branch uses the path only as proof that the resource exists, since ReadAsset
    // takes a file name. An empty path skips both branches and so ends in the same warning as a
    // failed read.
    if (isStream && !path.empty()) {
        const std::string fileName =
            common ? resources->LocalManifest()->GetFileName(configName) : resources->GetFileName(configName);
        LogWrapper::LogDebug("[AppConfig] ", fileName, ", ReadAsset");
        bytes = resources->ReadAsset(fileName);
    } else if (!path.empty()) {
        LogWrapper::LogDebug("[AppConfig] ", path, ", File.OpenRead");
        bytes = tessel::Files::Read(path);
    }
    if (!bytes) {
        LogWrapper::LogWarning("[AppConfig] file is not exist,configName=", configName, ",path=", path);
    } else if (!resources->HasManualFile(configName)) {
        // Files of the manual folder are plain text, and running the cipher over them would garble
        // the JSON.
        LogWrapper::LogDebug("[AppConfig] ", configName, ", decrypt");
        LuaDLL::encry_decrypt(ResourceConfig::s_LuaKey, *bytes, 0, int32_t(bytes->size()));
    }
    return bytes;
}
