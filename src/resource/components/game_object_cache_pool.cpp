/*
 * Keeps one loaded template for each name, with a count of its users. Retain loads when there is
 * none or the kept one is no longer whole, then adds one; Release takes one off and disposes of
 * the request at zero. The map has no lock of its own.
 */
#include "src/resource/components/game_object_cache_pool.h"

#include "src/resource/renew.h"
#include "src/resource/resource_manager.h"

namespace {
struct CacheItem {
    ResRequestPtr m_ResRequest;
    int32_t m_Refn = 0;
};
std::map<std::string, CacheItem> s_CacheDic;
} // namespace

tessel::SceneObject* GameObjectCachePool::Retain(const std::string& resName)
{
    auto cached = s_CacheDic.find(resName);
    // The scene that it was loaded in may have taken it along, and App.DisposeAll its parts.
    if (cached == s_CacheDic.end() || !cached->second.m_ResRequest->ObjAs<tessel::SceneObject>() ||
        HasLostAssets(cached->second.m_ResRequest)) {
        ResourceManager* manager = ResourceManager::Instance();
        ResRequestPtr request = manager ? manager->SyncLoadAsset(resName, LoadType::SceneObject) : nullptr;
        if (!request)
            return nullptr;
        if (!request->ObjAs<tessel::SceneObject>()) {
            request->Dispose();
            return nullptr;
        }
        // An entry that is there already keeps its count, so earlier users can still release after
        // a reload.
        cached = s_CacheDic.try_emplace(resName).first;
        cached->second.m_ResRequest = request;
    }
    ++cached->second.m_Refn;
    return cached->second.m_ResRequest->ObjAs<tessel::SceneObject>();
}

void GameObjectCachePool::Release(const std::string& resName)
{
    auto cached = s_CacheDic.find(resName);
    if (cached == s_CacheDic.end() || --cached->second.m_Refn > 0)
        return;
    // The copy outlives the entry, which is gone before Dispose runs.
    const ResRequestPtr request = cached->second.m_ResRequest;
    s_CacheDic.erase(cached);
    request->Dispose();
}

void GameObjectCachePool::Clear()
{
    s_CacheDic.clear();
}
