/*
 * Builds the table that leads from a kind of resource to the loader in charge of it, and answers
 * lookups in it. The table is filled once, in the constructor, and owns the loaders; callers get
 * plain pointers that are good as long as the manager lives.
 */
#include "src/resource/loaders/asset_loader_mgr.h"

#include "src/resource/loaders/asset_loader.h"
#include "src/resource/loaders/game_object_loader.h"
#include "src/resource/loaders/scene_loader.h"
#include "src/resource/loaders/sprite_loader.h"
#include "src/resource/loaders/txt_loader.h"
#include "src/resource/resource_above.h"

using tessel::AssetKind;

AssetLoaderMgr::AssetLoaderMgr()
{
    // Add files a loader under its own load type, so a later one of the same type would replace an
    // earlier one.
    Add(std::make_unique<AssetLoader>(LoadType::SpriteAtlas, AssetKind::Atlas));
    Add(std::make_unique<SpriteLoader>());
    Add(std::make_unique<GameObjectLoader>());
    Add(std::make_unique<SceneLoader>());
    for (LoadType raw : {LoadType::Txt, LoadType::Lua, LoadType::LuaBytes, LoadType::Config})
        Add(std::make_unique<TxtLoader>(raw));
    for (LoadType text : {LoadType::Text, LoadType::CSV})
        Add(std::make_unique<TextLoader>(text));
    Add(std::make_unique<AssetLoader>(LoadType::Audio, AssetKind::Audio));
    Add(std::make_unique<AssetLoader>(LoadType::Mat, AssetKind::Material));
    Add(std::make_unique<AssetLoader>(LoadType::Texture, AssetKind::Texture));
    Add(std::make_unique<AssetLoader>(LoadType::VideoClip, AssetKind::Movie, false));
    Add(std::make_unique<AssetLoader>(LoadType::Asset, AssetKind::Any));
    // Nothing above serves CueSheetAudio. If this function isn't set, GetLoader answers null for
    // that kind.
    if (g_ResourceAbove.m_MakeCueSheetLoader)
        Add(g_ResourceAbove.m_MakeCueSheetLoader());
}

IAssetLoader* AssetLoaderMgr::GetLoader(LoadType loadType)
{
    AssetLoaderMgr* manager = Instance();
    if (!manager)
        return nullptr;
    auto found = manager->m_AssetLoaders.find(loadType);
    return found == manager->m_AssetLoaders.end() ? nullptr : found->second.get();
}
