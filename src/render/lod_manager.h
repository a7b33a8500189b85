// The quality level and what follows from it.
#pragma once
#include "src/base/msingleton.h"

class LODManager : public MSingleton<LODManager> {
public:
    void SetGraphicLevel(); // the stored level, or a measured one

    // Written by the platform's configuration-change callback under its lock.
    int defualtScreenWidth = 0, defualtScreenHeight = 0;
    bool ResolutionChanged = false;
};
