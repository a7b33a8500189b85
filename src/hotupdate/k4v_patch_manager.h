// Loads the script patches; making it does that, and never fails.
#pragma once
#include "src/base/singleton.h"

class K4vPatchManager : public BaseUtil::ASingleton<K4vPatchManager> {
private:
    friend class BaseUtil::NonPublicCtor<K4vPatchManager>;
    K4vPatchManager();
};
