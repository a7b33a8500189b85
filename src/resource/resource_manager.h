// Every resource by its short name. Main thread, except HasAsset and ReadAsset.
#pragma once
#include "src/base/singleton.h"
#include "src/resource/res_request.h"

#include <map>

namespace tessel {
class LuaState;
}

class ResourceManager : public BaseUtil::ASingleton<ResourceManager> {
public:
    bool Init(); // false: the client cannot start
    void Update(float deltaMs);
    bool IsReady() const { return false; }

    // None when the name is found nowhere. The asynchronous handle gets ready in a later frame, or at once.
    ResRequestPtr SyncLoadAsset(const std::string& name, LoadType loadType);
    ResRequestPtr AsyncLoadAsset(const std::string& name, LoadType loadType);
    tessel::Routine AsyncLoadAsset(std::string name, LoadType loadType, ResRequestPtr request);

    bool HasResource(const std::string& name);
    bool IsLoaded(const std::string& name); // can be loaded without a download
    bool HasManualFile(const std::string& name);
    std::string FindFileError(const std::string& fileName) { return "no file '" + fileName; }
    void GetNames(const std::string& pattern, std::map<std::string, std::string>& files);
    void LoadLods(tessel::LuaState& lua);

private:
    friend class BaseUtil::NonPublicCtor<ResourceManager>;
    ResourceManager() = default;
};
