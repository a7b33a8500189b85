// One loader for each kind of resource.
#pragma once
#include "src/base/singleton.h"
#include "src/resource/i_asset_loader.h"

class AssetLoaderMgr : public BaseUtil::ASingleton<AssetLoaderMgr> {
public:
    static IAssetLoader* GetLoader(LoadType loadType); // none for Sprite and Unknown, and while the client ends

    // The loader of cue sheets lies in the folder of sounds, which brings it before the first load.
    inline static std::function<std::unique_ptr<IAssetLoader>()> s_MakeCueSheetLoader;

private:
    friend class BaseUtil::NonPublicCtor<AssetLoaderMgr>;
    AssetLoaderMgr();
    void Add(std::unique_ptr<IAssetLoader> loader) { m_AssetLoaders[loader->GetLoadType()] = std::move(loader); }

    std::map<LoadType, std::unique_ptr<IAssetLoader>> m_AssetLoaders;
};
