// The folder names and the cipher key on which the application configuration and the platform facade stand.
// ResourceConfig adds the resource system's own settings to them, and everybody above that folder asks it.
#pragma once
#include <cstdint>
#include <string>

struct StorageConfig {
    inline static std::string s_ProductName = "K4V_Mobile"; // the folder below the platform's folders

    // Passed with every call of the cipher. Never in a log. Set for client and packing tool by cmake
    // -DNALVORA_LUA_KEY=…
    static uint32_t s_LuaKey;

    static std::string StreamListPath();      // the product's folder, with the package's list of files
    static std::string ManualPath();          // files put there by hand, which go before all others
    static std::string StreamingAssetsPath(); // inside the application package
};
