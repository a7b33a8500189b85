#include "src/render/lod_manager.h"

#include "src/app/android_platform_helper.h"

void LODManager::OnCreate()
{
    std::lock_guard lock(AndroidPlatformHelper::mResolutionChangeLock);
    AndroidPlatformHelper::s_OnDefaultScreen = [this](int32_t w, int32_t h) {
        defualtScreenWidth = w;
        defualtScreenHeight = h;
        ResolutionChanged = true;
    };
}

void LODManager::OnDestroy()
{
    std::lock_guard lock(AndroidPlatformHelper::mResolutionChangeLock);
    AndroidPlatformHelper::s_OnDefaultScreen = nullptr;
}
