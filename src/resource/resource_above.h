// What the resource system asks of the folders above it. Each may be none.
#pragma once
#include <functional>
#include <memory>

struct IAssetLoader;

struct ResourceAbove {
    std::function<std::unique_ptr<IAssetLoader>()> m_MakeCueSheetLoader; // asked once, before the first load
};
inline ResourceAbove g_ResourceAbove;
