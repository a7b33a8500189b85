/*
 * Derives a directory beside the data path, with s_Plat completing the autoabs folder name.
 */
#include "src/resource/resource_config.h"

#include "engine/device/application.h"

using tessel::Application;

std::string ResourceConfig::LuaConfigBytesDir()
{
    return Application::GetDataPath() + "/../PublishResources/autoabs" + s_Plat + "/luac/config";
}
