/*
 * Binds the resource system to the names that scripts call it by. Several types are described by
 * functions of their own; the two loaders and CacheHelper are described here, member by member.
 * The strings are the interface: renaming a C++ member leaves scripts as they are, while changing
 * its string breaks those that use it.
 */
#include "src/resource/register.h"

#include "engine/scene/engine.h"
#include "src/resource/components/game_object_cache_pool.h"
#include "src/resource/components/resource_holders.h"
#include "src/resource/components/role_res_ref.h"
#include "src/resource/components/sprite_atlas_binding.h"
#include "src/resource/group_loader.h"
#include "src/resource/resource_loader.h"
#include "src/resource/settings/build_number.h"
#include "src/resource/settings/localization.h"

void RegisterResource()
{
    // Describes LoadType, AssetInfo and ABInfo as well, not just the handle.
    DescribeResRequest();
    DescribeBuildNumber();
    DescribeLocalization();
    DescribeResourceHolders();
    DescribeRoleResRef();
    DescribeSpriteAtlasBinding();
    // Handed over as a callback: the pool is emptied when the engine stops, not now.
    tessel::Engine::AtStop(GameObjectCachePool::Clear);
    // No constructor is described, so scripts get a loader from the static New. The default lets
    // them call OnFinish without an argument.
    tessel::Describe<ResourceLoader>("ResourceLoader")
        .Static("New", &ResourceLoader::New)
        .Method("Dispose", &ResourceLoader::Dispose)
        .Method("GetAssetPath", &ResourceLoader::GetAssetPath)
        // Keep the handle while you use what came: with it a scene loses its meshes and pictures.
        .Method("SyncLoadAsset", &ResourceLoader::SyncLoadAsset)
        .Method("AsyncLoadAsset", &ResourceLoader::AsyncLoadAsset) // likewise
        .Method("CacheAB", &ResourceLoader::CacheAB)
        .Method("DiposeAB", &ResourceLoader::DiposeAB)
        .Method("WarmUpShader", &ResourceLoader::WarmUpShader)
        .Method("HasResource", &ResourceLoader::HasResource)
        .Method("HasLua", &ResourceLoader::HasLua)
        .Method("SetSyncLoadNum", &ResourceLoader::SetSyncLoadNum)
        .Method("OnLoadedResource", &ResourceLoader::OnLoadedResource)
        .Method("OnFinish", &ResourceLoader::OnFinish, tessel::Defaults(nullptr));
    // Made through New as well. OnFinish has no default here, so a script must pass what it takes.
    tessel::Describe<GroupLoader>("GroupLoader")
        .Static("New", &GroupLoader::New)
        .Data("disposed", &GroupLoader::disposed)
        .Method("LoadAsync", &GroupLoader::LoadAsync)
        .Method("LoadSync", &GroupLoader::LoadSync)
        .Method("LoadGroup", &GroupLoader::LoadGroup)
        .Method("UnLoad", &GroupLoader::UnLoad)
        .Method("OnFinish", &GroupLoader::OnFinish)
        .Method("CheckFinish", &GroupLoader::CheckFinish)
        .Method("GetProgress", &GroupLoader::GetProgress)
        .Method("GetSize", &GroupLoader::GetSize)
        .Method("GetResources", &GroupLoader::GetResources)
        .Method("SetLast", &GroupLoader::SetLast)
        .Method("BeginRecord", &GroupLoader::BeginRecord)
        .Method("EndRecord", &GroupLoader::EndRecord)
        .Method("Dispose", &GroupLoader::Dispose);
    // New<>() describes a constructor without arguments, where the loaders above bind a static
    // function called New.
    tessel::Describe<CacheHelper>("CacheHelper").New<>().Static("GetRoot", &CacheHelper::GetRoot);
}
