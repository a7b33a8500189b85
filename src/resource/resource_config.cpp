#include "src/resource/resource_config.h"

#include "engine/device/application.h"

using tessel::Application;

std::string ResourceConfig::StreamListPath() { return Application::GetPersistentPath() + "/" + s_ProductName; }
std::string ResourceConfig::ABPath() { return StreamListPath() + "/abs"; }
std::string ResourceConfig::ManualPath() { return StreamListPath() + "/manual"; }
std::string ResourceConfig::StreamingAssetsPath() { return Application::GetStreamingPath(); }
std::string ResourceConfig::LuaConfigBytesDir()
{
    return Application::GetDataPath() + "/../PublishResources/autoabs" + s_Plat + "/luac/config";
}
