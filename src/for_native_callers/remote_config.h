// Values that the publisher can change without a new client.
#pragma once
#include <cstdint>
#include <string>

namespace Cirrel {

struct RemoteConfig { // each throws when the service's library is missing
    static std::string GetString(const std::string& key, const std::string& defaultValue);
    static int32_t GetInt(const std::string& key, int32_t defaultValue);
    static int64_t GetLong(const std::string& key, int64_t defaultValue);
    static bool GetBool(const std::string& key, bool defaultValue);
    static double GetDouble(const std::string& key, double defaultValue);
};

} // namespace Cirrel
