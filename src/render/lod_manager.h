// The quality level and what follows from it.
#pragma once
#include "src/base/msingleton.h"

class LODManager : public MSingleton<LODManager> {
public:
    void SetGraphicLevel(); // the stored level, or a measured one
    void OnCreate() override; // from now on it hears of display changes
    void OnDestroy() override;

    // Written on a thread of the platform, under AndroidPlatformHelper::mResolutionChangeLock.
    int defualtScreenWidth = 0, defualtScreenHeight = 0;
    bool ResolutionChanged = false;
};
