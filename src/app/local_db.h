// The client's own entries in the platform's preferences: choices, flags and hints that survive a restart, a kill too,
// since every change is on disk when the call returns.
#pragma once
#include "engine/device/preferences.h"

struct LocalDB {
    // An absent key, or one that was written with another type, gives the default.
    static int32_t GetInt(const std::string& key, int32_t default_value)
    {
        return tessel::Preferences::GetInt(key, default_value);
    }
    static float GetFloat(const std::string& key, float default_value)
    {
        return tessel::Preferences::GetFloat(key, default_value);
    }
    static std::string GetString(const std::string& key, const std::string& default_value)
    {
        return tessel::Preferences::GetString(key, default_value);
    }
    static void SetInt(const std::string& key, int32_t val) { Store(key, val); }
    static void SetFloat(const std::string& key, float val) { Store(key, val); }
    static void SetString(const std::string& key, const std::string& val) { Store(key, val); }
    static bool HasKey(const std::string& key) { return tessel::Preferences::Has(key); }
    static void Delete(const std::string& key)
    {
        tessel::Preferences::Delete(key);
        tessel::Preferences::Save();
    }
    static void ClearDB()
    {
        tessel::Preferences::DeleteAll();
        tessel::Preferences::Save();
    }

private:
    template <class T>
    static void Store(const std::string& key, const T& val)
    {
        tessel::Preferences::Set(key, val);
        tessel::Preferences::Save();
    }
};

void DescribeLocalDB();
