// Plain text, scripts and configuration files. Handles carry the bytes as they are stored, read anew for each handle.
#pragma once
#include "src/resource/loaders/asset_loader.h"

class TxtLoader : public TextLoader {
public:
    explicit TxtLoader(LoadType loadType) : TextLoader(loadType, false) {}

    using TextLoader::LoadAssetAsync;
    using TextLoader::LoadAssetSyn;
    void LoadMem(ABInfo& ab, ResRequest& request) override;
    void LoadAssetSyn(ABInfo&, ResRequest&) override {} // comes only after LoadMem: the file cannot be read
    tessel::Routine LoadAssetAsync(std::shared_ptr<ABInfo>, AssetBack) override { return {}; }
};
