// Loads "x.acb" with its wave bank "x.awb", if there is one. Sheets are loose files, never in bundles.
#pragma once
#include "src/resource/loaders/i_asset_loader.h"

namespace tessel {
class CueSheet;
}

class CueSheetAudioLoader : public IAssetLoader {
public:
    LoadType GetLoadType() const override { return LoadType::CueSheetAudio; }
    bool CanLoadAsync() const override { return true; }

    void LoadAssetSyn(AssetInfo& asset) override;
    tessel::Routine LoadAssetAsync(std::shared_ptr<AssetInfo> asset) override;
    tessel::Value GetAsset(AssetInfo& asset) override { return asset.m_AssetObj; }
    void DisposeAsset(AssetInfo& asset) override;

    bool LoadMem(ABInfo&, const AssetBack&) override { return true; }
    void LoadAssetSyn(ABInfo&, const AssetBack&) override {}
    tessel::Routine LoadAssetAsync(std::shared_ptr<ABInfo>, AssetBack) override { co_return; }
};

// None without a request or its object. After App.DisposeAll the sheet loads again.
std::shared_ptr<tessel::CueSheet> SheetOf(const ResRequestPtr& request);
