// What the runtime's bundles held: scripts by chunk name, everything else by its key. Letter case counts nowhere.
//
// References are counted, also below 0, but no count unloads anything: all stays until Clear.
#pragma once
#include "engine/core/asset.h"

#include <map>
#include <optional>
#include <vector>

class AssetPool {
public:
    static constexpr std::string_view LUA_ASSET_TOKEN = ".lua";

    struct Asset {
        std::string Key; // the object's name in lower case
        tessel::Ref<tessel::Object> Object;
        int ReferenceCount = 0;
    };

    static void Init();  // forgets everything
    static void Clear(); // destroys everything

    // An empty bundle name is none. Assets that were parsed under a name are found under that name only.
    static void ParseAssetBundle(const std::vector<tessel::Ref<tessel::Asset>>& assets, const std::string& bundleName);
    static void AddAsset(const std::string& name, tessel::Object* object, int count);
    static tessel::Object* GetObject(const std::string& name, const std::string& bundleName); // counts a reference
    static void ReleaseAsset(const std::string& name, const std::string& bundleName);
    static std::optional<std::string> GetLuaBytes(const std::string& chunkName);

private:
    static void DebugAllAssets(const char* operation);

    inline static std::map<std::string, std::string> _luaBytes;
    inline static std::map<std::string, Asset> _allAssets;
};
