// The quality level and what follows from it. Stands in for them: there are no levels yet, only the display changes
// that they will answer.
#pragma once
#include "src/base/lifetime/msingleton.h"

class LODManager : public MSingleton<LODManager> {
public:
    void SetGraphicLevel() {} // will apply the stored level, or measure the device
    void OnCreate() override; // from now on it hears of display changes
    void OnDestroy() override;
    static void OnDefaultScreen(int32_t w, int32_t h); // the caller holds the lock

    // Written on a thread of the platform, under AndroidPlatformHelper::mResolutionChangeLock.
    int defualtScreenWidth = 0, defualtScreenHeight = 0;
    bool ResolutionChanged = false;
};
