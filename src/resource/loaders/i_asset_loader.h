// Loads one kind of resource and decides what its handles carry. One loader serves all loads of its kind.
#pragma once
#include "src/resource/res_request.h"

struct IAssetLoader {
    virtual ~IAssetLoader() = default;
    virtual LoadType GetLoadType() const = 0;
    virtual bool CanLoadAsync() const = 0;                 // loose resources of this kind may wait in the load queue
    virtual bool UsesOtherBundles() const { return true; } // its assets may refer to what lies in them
    virtual void OnAsked(const AssetBack&) {}              // before the load of a handle begins

    // A loose resource: the record is filled, then each handle gets its object from it.
    virtual void LoadAssetSyn(AssetInfo& asset) = 0;
    virtual tessel::Routine LoadAssetAsync(std::shared_ptr<AssetInfo> asset) = 0;
    virtual tessel::Value GetAsset(AssetInfo& asset) = 0;
    virtual void DisposeAsset(AssetInfo&) {} // lets go of the record's m_AssetObj

    // A resource of a bundle. LoadMem gives the handle what needs no load, and answers false when it needs one; the
    // others load it. The asynchronous one leaves a handle alone that is not wanted any more.
    virtual bool LoadMem(ABInfo& ab, const AssetBack& back) = 0;
    virtual void LoadAssetSyn(ABInfo& ab, const AssetBack& back) = 0;
    virtual tessel::Routine LoadAssetAsync(std::shared_ptr<ABInfo> ab, AssetBack back) = 0;
};
