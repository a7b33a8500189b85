#include "src/for_native_callers/remote_config.h"

#include "engine/native/native_library.h"

namespace Cirrel {

namespace {
tessel::NativeLibrary& Library()
{
    static auto* library = new tessel::NativeLibrary("cirrelcore");
    return *library;
}
template <class N>
N Ask(const char* entry, const std::string& key, N defaultValue)
{
    return Library().Entry<N(const char*, N)>(entry)(key.c_str(), defaultValue);
}
} // namespace

std::string RemoteConfig::GetString(const std::string& key, const std::string& defaultValue)
{
    char buffer[1280] = {};
    auto* entry = Library().Entry<int32_t(const char*, char*, int32_t, const char*)>("remoteconfig_GetString");
    const bool found = entry(key.c_str(), buffer, sizeof buffer, defaultValue.c_str()) != 0;
    buffer[sizeof buffer - 1] = '\0';
    return found ? buffer : "";
}

int32_t RemoteConfig::GetInt(const std::string& key, int32_t value)
{
    return Ask("remoteconfig_GetInt", key, value);
}
int64_t RemoteConfig::GetLong(const std::string& key, int64_t value)
{
    return Ask("remoteconfig_GetLong", key, value);
}
bool RemoteConfig::GetBool(const std::string& key, bool value)
{
    return Ask<int32_t>("remoteconfig_GetBool", key, value) != 0;
}
double RemoteConfig::GetDouble(const std::string& key, double value)
{
    return Ask("remoteconfig_GetDouble", key, value);
}

} // namespace Cirrel
