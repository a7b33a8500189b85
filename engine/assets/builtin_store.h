// Assets inside the application package, beside its plain files: those entries that have a kind. The engine owns them.
#pragma once
#include "engine/core/asset.h"
#include "engine/core/operation.h"

namespace tessel {

struct BuiltinStore {
    // None, without an entry in the log, when there is no such asset.
    static Asset* Load(AssetKind kind, const std::string& pathWithoutExtension);
    static std::shared_ptr<Operation<Asset*>> LoadAsync(AssetKind kind, std::string pathWithoutExtension);
    static void LoadAll(AssetKind kind);
    static void Unload(Asset* asset) { DestroyNow(asset); } // the next load makes it anew
    static void UnloadUnused();                             // what nobody holds, assets made in code too

    // For the engine.
    static Asset* Find(AssetKind kind, const std::string& key);
    static void Close();
};

void DescribeBuiltinStore();

} // namespace tessel
