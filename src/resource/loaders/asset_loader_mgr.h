// One loader for each kind of resource.
#pragma once
#include "src/base/lifetime/singleton.h"
#include "src/resource/loaders/i_asset_loader.h"

class AssetLoaderMgr : public BaseUtil::ASingleton<AssetLoaderMgr> {
public:
    static IAssetLoader* GetLoader(LoadType loadType); // none for Sprite and Unknown, and while the client ends

private:
    friend class BaseUtil::NonPublicCtor<AssetLoaderMgr>;
    AssetLoaderMgr();
    void Add(std::unique_ptr<IAssetLoader> loader) { m_AssetLoaders[loader->GetLoadType()] = std::move(loader); }

    std::map<LoadType, std::unique_ptr<IAssetLoader>> m_AssetLoaders;
};
