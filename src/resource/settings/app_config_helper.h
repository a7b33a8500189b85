// Small configuration files that come as resources: JSON, enciphered unless they lie in the manual folder.
#pragma once
#include "engine/data/json.h"
#include "src/base/log/log_wrapper.h"

struct AppConfigHelper {
    // None when the file is missing or does not fit the type; the log says which. `common`: not the one that the
    // player's language has in its place.
    template <class T>
    static std::optional<T> LoadAppConfig(const std::string& configName, bool common = false)
    {
        const auto text = ReadText(configName, common);
        return text ? LoadBuffer<T>(*text, configName) : std::nullopt;
    }
    template <class T>
    static std::optional<T> LoadBuffer(std::string_view text, const std::string& configName = "") // plain JSON
    {
        std::string reason;
        auto config = tessel::Json::Read<T>(text, &reason);
        if (!config)
            LogWrapper::LogError("[AppConfig]", reason, ",", configName);
        return config;
    }
    static std::string GetAppConfigPath(const std::string& name, bool& isStream); // empty: there is no such resource

private:
    static std::optional<std::string> ReadText(const std::string& configName, bool common);
};
