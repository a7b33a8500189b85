// Loads object templates. Each handle gets an inactive copy of its own, which ends with the handle. Copies are what a
// load costs most, so that loads of the queue share a number of them a frame.
#pragma once
#include "engine/scene/transform.h"
#include "src/resource/loaders/asset_loader.h"

class GameObjectLoader : public AssetLoader {
public:
    GameObjectLoader();

    using AssetLoader::LoadAssetSyn;
    tessel::Routine LoadAssetAsync(std::shared_ptr<AssetInfo> asset) override;
    bool LoadMem(ABInfo& ab, const AssetBack& back) override;
    void LoadAssetSyn(ABInfo& ab, const AssetBack& back) override;
    tessel::Routine LoadAssetAsync(std::shared_ptr<ABInfo> ab, AssetBack back) override;

    // Milliseconds of each copy by template, while speed statistics are on.
    const std::map<std::string, std::vector<int64_t>>& LoadTimes() const { return m_LoadTimes; }

protected:
    tessel::Value GetObj(tessel::Asset* asset) override;

private:
    tessel::Ref<tessel::Transform> hidden; // the scene's place for copies that nobody shows yet
    std::map<std::string, std::vector<int64_t>> m_LoadTimes;
};
