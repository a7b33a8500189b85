// Opens scenes: the new one takes the place of all others. Handles carry nothing.
#pragma once
#include "src/resource/loaders/i_asset_loader.h"

class SceneLoader : public IAssetLoader {
public:
    LoadType GetLoadType() const override { return LoadType::EngineObject; }
    bool CanLoadAsync() const override { return true; }

    void LoadAssetSyn(AssetInfo& asset) override { Load(asset.m_Name, asset.m_ResourceMgr); }
    tessel::Routine LoadAssetAsync(std::shared_ptr<AssetInfo> asset) override;
    tessel::Value GetAsset(AssetInfo&) override { return nullptr; }

    // A scene that has begun to load comes, whether its handle is still wanted or not.
    bool LoadMem(ABInfo&, const AssetBack&) override { return false; }
    void LoadAssetSyn(ABInfo& ab, const AssetBack& back) override { Load(back.m_Request->m_Name, ab.m_ResourceMgr); }
    tessel::Routine LoadAssetAsync(std::shared_ptr<ABInfo> ab, AssetBack back) override;

private:
    static void Load(const std::string& name, ICanLoadResource& resourceMgr);
    static tessel::Routine LoadAsync(std::string name, ICanLoadResource* resourceMgr);
};
