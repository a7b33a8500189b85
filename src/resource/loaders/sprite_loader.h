// Loads a sprite: a file of its own by the file's name, or a part of an atlas by the part's.
#pragma once
#include "src/resource/loaders/asset_loader.h"

class SpriteLoader : public AssetLoader {
public:
    SpriteLoader() : AssetLoader(LoadType::Sprite, tessel::AssetKind::Sprite) {}

    using AssetLoader::LoadAssetAsync, AssetLoader::LoadAssetSyn;
    void LoadMem(ABInfo& ab, ResRequest& request) override;
    void LoadAssetSyn(ABInfo& ab, ResRequest& request) override;
    tessel::Routine LoadAssetAsync(std::shared_ptr<ABInfo> ab, AssetBack back) override;
};
