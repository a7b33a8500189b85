// The platform's small key-value store: one flat namespace of whole numbers, floats and texts.
#pragma once
#include <cstdint>
#include <string>

namespace tessel {

struct Preferences {
    static void Load(const std::string& file); // a damaged file is moved aside with an error entry

    // An absent key or one of another kind gives the fallback.
    static int32_t GetInt(const std::string& key, int32_t fallback = 0);
    static float GetFloat(const std::string& key, float fallback = 0);
    static std::string GetString(const std::string& key, const std::string& fallback = "");
    static void Set(const std::string& key, int32_t value);
    static void Set(const std::string& key, float value);
    static void Set(const std::string& key, std::string value);
    static void Set(const std::string& key, const char* value) { Set(key, std::string(value)); }
    static bool Has(const std::string& key);
    static void Delete(const std::string& key);
    static void DeleteAll();

    // Replaces the file atomically; nothing to do when nothing changed. Also runs on pause and before quit.
    static bool Save();
};

} // namespace tessel
