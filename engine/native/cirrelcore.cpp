// Remote configuration. Without a scripted result each entry answers the caller's default.
#include "engine/native/scripted_library.h"

#include <cstdio>

extern const char* const kLibraryName = "cirrelcore";

extern "C" int32_t remoteconfig_GetString(Text key, char* buffer, int32_t length, Text defaultValue)
{
    char* text = Run<char*>("remoteconfig_GetString", "key, length, defaultValue", key, length, defaultValue);
    std::snprintf(buffer, size_t(length), "%s", text && *text ? text : defaultValue ? defaultValue : "");
    std::free(text);
    return 1;
}
template <class N>
N Configured(const char* entry, Text key, N defaultValue)
{
    TraceLine line(entry, "key");
    line.Add(key);
    return scripted::Take(line).As(defaultValue);
}
extern "C" int32_t remoteconfig_GetInt(Text key, int32_t value)
{
    return Configured("remoteconfig_GetInt", key, value);
}
extern "C" int64_t remoteconfig_GetLong(Text key, int64_t value)
{
    return Configured("remoteconfig_GetLong", key, value);
}
extern "C" int32_t remoteconfig_GetBool(Text key, int32_t value)
{
    return Configured("remoteconfig_GetBool", key, value);
}
extern "C" double remoteconfig_GetDouble(Text key, double value)
{
    return Configured("remoteconfig_GetDouble", key, value);
}
