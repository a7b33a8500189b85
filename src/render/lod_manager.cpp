/*
 * Routes a display's new size to the listening LODManager, with one lock guarding both the pointer
 * and the fields written through it.
 */
#include "src/render/lod_manager.h"

#include "src/app/android_platform_helper.h"

namespace {
LODManager* s_Listening = nullptr; // under AndroidPlatformHelper::mResolutionChangeLock
} // namespace

void LODManager::OnCreate()
{
    std::lock_guard lock(AndroidPlatformHelper::mResolutionChangeLock);
    s_Listening = this;
}

void LODManager::OnDestroy()
{
    std::lock_guard lock(AndroidPlatformHelper::mResolutionChangeLock);
    s_Listening = nullptr;
}

void LODManager::OnDefaultScreen(int32_t w, int32_t h)
{
    // A size that comes before OnCreate or after OnDestroy is dropped.
    if (!s_Listening)
        return;
    s_Listening->defualtScreenWidth = w;
    s_Listening->defualtScreenHeight = h;
    s_Listening->ResolutionChanged = true;
}
