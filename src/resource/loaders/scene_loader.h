// Opens scenes: the new one takes the place of all others. Handles carry nothing.
//
// The scene that was asked for last opens, and once. Whoever asked before is answered without another opening.
#pragma once
#include "src/resource/loaders/i_asset_loader.h"

class SceneLoader : public IAssetLoader {
public:
    SceneLoader();
    ~SceneLoader() override;
    LoadType GetLoadType() const override { return LoadType::EngineObject; }
    bool CanLoadAsync() const override { return true; }
    void OnAsked(const AssetBack& back) override;

    void LoadAssetSyn(AssetInfo& asset) override { Open(asset.m_Name, false, asset.m_ResourceMgr); }
    tessel::Routine LoadAssetAsync(std::shared_ptr<AssetInfo> asset) override;
    tessel::Value GetAsset(AssetInfo&) override { return nullptr; }

    bool LoadMem(ABInfo&, const AssetBack&) override { return false; }
    void LoadAssetSyn(ABInfo& ab, const AssetBack& back) override
    {
        Open(back.m_Request->m_Name, false, ab.m_ResourceMgr);
    }
    tessel::Routine LoadAssetAsync(std::shared_ptr<ABInfo> ab, AssetBack back) override;

private:
    void Open(const std::string& name, bool isAsync, ICanLoadResource& resourceMgr);
    bool IsLastAskedFor(const std::string& scene);
    void OnOpened(const std::string& scene, bool isAdded);

    struct Asked {
        std::string m_Scene;
        tessel::Turn m_Turn; // of the handle
    };
    std::vector<Asked> m_Asked; // oldest first; without those before the one that has opened
};
