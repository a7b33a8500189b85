// Starts the publisher's SDK, once in a run.
#pragma once
#include "src/sdk/adapter/adapter.h"

namespace QOVA {

struct QOVASDK {
    static void Init(); // the adapter, the result hub, the configured crash channels
    static void notifyTesselInit();
    static void notifyTesselShutdown();
    static void notifyTesselUpdate() {} // the adapter needs no frame step
    static bool isDebug();

    // The adapter cannot do these: a warning. The last two come too late, and say nothing, once the SDK runs.
    static void notifyTesselRestart();
    static void SetDefaultUserStorage(const Text& dir);
    static void SetDefaultSharedStorage(const Text& dir) { SetDefaultUserStorage(dir); }

    inline static bool initialized = false; // also after a start that failed half-way
};

} // namespace QOVA
