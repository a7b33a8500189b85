// Assets made in code that have no one owner, such as a material made for an image: each ends with the first frame at
// whose end nobody holds it, where others wait for BuiltinStore::UnloadUnused.
#pragma once
#include "engine/core/asset.h"

namespace tessel {

struct PassingAssets {
    template <class T>
    static T* Add(T* asset)
    {
        Watch(asset);
        return asset;
    }

    static void EndUnheld(); // for the frame

private:
    static void Watch(Asset* asset);
};

} // namespace tessel
