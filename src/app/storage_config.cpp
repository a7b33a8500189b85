/*
 * Derives the writable folders from the platform's persistent path at each call, so a changed
 * s_ProductName moves the manual folder too.
 */
#include "src/app/storage_config.h"

#include "engine/device/application.h"

using tessel::Application;

uint32_t StorageConfig::s_LuaKey = NALVORA_LUA_KEY;

std::string StorageConfig::StreamListPath()
{
    return Application::GetPersistentPath() + "/" + s_ProductName;
}
std::string StorageConfig::ManualPath()
{
    return StreamListPath() + "/manual";
}
std::string StorageConfig::StreamingAssetsPath()
{
    return Application::GetStreamingPath();
}
