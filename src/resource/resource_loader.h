// The scripts' way to the resource manager.
#pragma once
#include "engine/scene/transform.h"
#include "src/resource/resource_manager.h"

class ResourceLoader : public std::enable_shared_from_this<ResourceLoader> {
public:
    static std::shared_ptr<ResourceLoader> New();
    void Dispose();

    std::optional<std::string> GetAssetPath(const std::string& name, LoadType loadType); // none: there is no such file
    ResRequestPtr SyncLoadAsset(const std::string& name, LoadType loadType);
    ResRequestPtr AsyncLoadAsset(const std::string& name, LoadType loadType);
    void CacheAB(const std::string& abname);
    void DiposeAB(const std::string& abname);
    void WarmUpShader();
    bool HasResource(const std::string& name);
    bool HasLua(const std::string& name); // a script, by its name without extension
    void SetSyncLoadNum(uint32_t num);    // above 0: one of the waiting loads ends at once in each frame

    // func(luaTable, request) hears of every handle in the whole client that becomes ready, until the loader is
    // disposed.
    using FinishFunction = tessel::Delegate<void(tessel::Script, ResRequestPtr)>;
    void OnFinish(FinishFunction func, tessel::Script luaTable);
    void OnLoadedResource(const ResRequestPtr& request); // calls it

private:
    bool m_Disposed = false;
    FinishFunction m_Func;
    tessel::Script m_Table;
    std::weak_ptr<const ResourceManager::OnLoadResource::Handler::Target> m_Handler; // it holds this object
};

// Makes parents for what scripts keep.
struct CacheHelper {
    static tessel::Transform* GetRoot(); // a new object at each call

    inline static tessel::Ref<tessel::Transform> s_Parent; // the Lua host's root; set when that is
};
