// Plain text, scripts and configuration files. Handles carry the bytes as they are stored, read anew for each handle.
#pragma once
#include "src/resource/loaders/asset_loader.h"

class TxtLoader : public TextLoader {
public:
    explicit TxtLoader(LoadType loadType) : TextLoader(loadType, false) {}

    using TextLoader::LoadAssetAsync;
    using TextLoader::LoadAssetSyn;
    bool LoadMem(ABInfo& ab, const AssetBack& back) override; // the whole load
};
