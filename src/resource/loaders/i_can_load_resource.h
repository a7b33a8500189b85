// What the records of loaded resources and the typed loaders ask of the resource manager.
#pragma once
#include "src/resource/load_type.h"

#include <cstdint>
#include <map>
#include <optional>
#include <string>

class ABInfo;
class AssetInfo;

struct ICanLoadResource {
    virtual ~ICanLoadResource() = default;
    virtual std::string GetResourcePath(const std::string& name) = 0; // of a loose resource; empty: none
    virtual std::string GetABPath(const std::string& name) = 0; // the bundle entry that holds the name; empty: none
    // Where the bundle file lies on disk. `isStream`: inside the application package.
    virtual std::string GetFilePath(const std::string& name, bool& isStream, bool bDontSetAndroidStreamingPath) = 0;
    virtual std::string GetFileName(const std::string& name) = 0;
    virtual std::optional<std::string> ReadAsset(const std::string& file) = 0; // of the application package
    virtual bool IsAtlas(const std::string& name) = 0;
    virtual void DelAssetInfo(AssetInfo& record) = 0; // a record that ends: it leaves the tables
    virtual void DelABInfo(ABInfo& record) = 0;       // and its bundle waits to be unloaded
    virtual bool HasResource(const std::string& name) = 0;
    virtual void GetNames(const std::string& pattern, std::map<std::string, std::string>& files) = 0;
    virtual void AddAssetLoadTime(const std::string& path, int64_t milliseconds, bool isAsync) = 0;
    virtual std::string LoadAsset(const std::string& name, LoadType loadType, bool bDontSetAndroidStreamingPath) = 0;
};
