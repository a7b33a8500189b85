// All that the load queue asks of the one who hands it work, and all that it tells.
#pragma once
#include "src/resource/resource_info.h"

struct ILoadQueueOwner {
    struct BundleFile {
        std::string m_Path;
        uint8_t m_Offset = 0; // where the bundle begins in it
    };

    virtual ~ILoadQueueOwner() = default;
    virtual BundleFile FileOfBundle(const std::string& abname) = 0;
    virtual void OnLoadAssetInfo(const std::shared_ptr<AssetInfo>& record) = 0; // it is loaded, or cannot be
    virtual void OnLoadAB(const std::string& abname, tessel::Bundle* ab) = 0;   // none: it cannot be opened
    virtual void onLoadAsset(const AssetBack& back) = 0; // the handle has its object, or there is none
};
