/*
 * Holds a reference to each watched asset and, when asked, destroys those that have no other
 * holder.
 */
#include "engine/assets/passing_assets.h"

#include <vector>

namespace tessel {

namespace {
std::vector<Ref<Asset>> s_Watched;
}

void PassingAssets::Watch(Asset* asset)
{
    s_Watched.emplace_back(asset);
}

void PassingAssets::EndUnheld()
{
    std::erase_if(s_Watched, [](const Ref<Asset>& asset) {
        if (asset && asset->Holders() == 1) // this list
            DestroyNow(asset.Get());
        // Also drops assets that were destroyed elsewhere, whose references are empty by now.
        return !asset;
    });
}

} // namespace tessel
