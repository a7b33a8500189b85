// Reads plain text, scripts and configuration files; handles carry the bytes as they are stored.
#pragma once
#include "src/resource/i_asset_loader.h"

class RawFileLoader : public IAssetLoader {
public:
    explicit RawFileLoader(LoadType loadType) : m_LoadType(loadType) {}
    LoadType GetLoadType() const override { return m_LoadType; }
    bool CanLoadAsync() const override { return false; }

    // Nothing stays in memory: each handle's bytes are read when it gets them.
    void LoadAssetSyn(AssetInfo&) override {}
    tessel::Routine LoadAssetAsync(std::shared_ptr<AssetInfo>) override { return {}; }
    tessel::Value GetAsset(AssetInfo& asset) override;

    void LoadMem(ABInfo& ab, ResRequest& request) override;
    void LoadAssetSyn(ABInfo&, ResRequest&) override {} // only after LoadMem: the file cannot be read
    tessel::Routine LoadAssetAsync(std::shared_ptr<ABInfo>, AssetBack) override { return {}; }

private:
    const LoadType m_LoadType;
};
