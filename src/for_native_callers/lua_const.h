// Where a developer's scripts lie beside the game's data, and for which target they are configured.
#pragma once
#include "engine/device/application.h"

#include <string>

struct LuaConst {
    static constexpr const char* luaAPIDir = "PublishResources/lua/lua_api"; // descriptions for editors: never shipped
    static std::string configDir() { return tessel::Application::GetDataPath() + "/../PublishResources/config"; }

    static std::string GetPlatTargetConfig() // what follows the last "-targetConfig" on the command line
    {
        const auto arguments = tessel::Application::GetArguments();
        std::string target = "default";
        for (size_t i = 1; i < arguments.size(); ++i)
            if (arguments[i - 1] == "-targetConfig")
                target = arguments[i];
        return target;
    }
};
