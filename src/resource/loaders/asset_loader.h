// Loads assets that the engine knows; handles carry the asset itself.
#pragma once
#include "src/resource/loaders/i_asset_loader.h"

#include <string_view>

class AssetLoader : public IAssetLoader {
public:
    AssetLoader(LoadType loadType, tessel::AssetKind kind, bool canLoadAsync = true)
        : m_LoadType(loadType), m_Kind(kind), m_CanLoadAsync(canLoadAsync)
    {
    }
    LoadType GetLoadType() const override { return m_LoadType; }
    bool CanLoadAsync() const override { return m_CanLoadAsync; }

    void LoadAssetSyn(AssetInfo& asset) override { asset.LoadAsset(m_Kind); }
    tessel::Routine LoadAssetAsync(std::shared_ptr<AssetInfo> asset) override;
    tessel::Value GetAsset(AssetInfo& asset) override { return GetObj(asset.m_Asset.Get()); }

    bool LoadMem(ABInfo& ab, const AssetBack& back) override;
    void LoadAssetSyn(ABInfo& ab, const AssetBack& back) override;
    tessel::Routine LoadAssetAsync(std::shared_ptr<ABInfo> ab, AssetBack back) override;

protected:
    virtual tessel::Value GetObj(tessel::Asset* asset) { return asset; } // asset: may be none
    void TellUnfit(ABInfo& ab, const AssetBack& back) const;             // when it is none

    const LoadType m_LoadType;
    const tessel::AssetKind m_Kind;
    const bool m_CanLoadAsync;
};

// Handles carry the bytes of a text asset.
class TextLoader : public AssetLoader {
public:
    explicit TextLoader(LoadType loadType, bool canLoadAsync = true)
        : AssetLoader(loadType, tessel::AssetKind::Text, canLoadAsync)
    {
    }
    bool UsesOtherBundles() const override { return false; }
    static std::string GetUTF8String(std::string_view buffer); // without its byte-order mark

protected:
    tessel::Value GetObj(tessel::Asset* asset) override;
};
