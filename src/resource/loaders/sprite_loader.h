// Loads a sprite: a file of its own by the file's name, or a part of an atlas by the part's.
#pragma once
#include "src/resource/loaders/asset_loader.h"

class SpriteLoader : public AssetLoader {
public:
    SpriteLoader() : AssetLoader(LoadType::Sprite, tessel::AssetKind::Sprite) {}

    using AssetLoader::LoadAssetAsync, AssetLoader::LoadAssetSyn;
    bool LoadMem(ABInfo& ab, const AssetBack& back) override;
    void LoadAssetSyn(ABInfo& ab, const AssetBack& back) override;
    tessel::Routine LoadAssetAsync(std::shared_ptr<ABInfo> ab, AssetBack back) override;
};
