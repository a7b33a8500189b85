// Starts the publisher's SDK, and ends it.
#pragma once
#include "src/sdk/adapter/adapter.h"

#include <atomic>

namespace QOVA {

struct QOVASDK {
    static void Init(); // the adapter, the result hub, the configured crash channels; nothing while it runs
    static void notifyTesselInit();
    static void notifyTesselShutdown(); // Init starts it again
    static void notifyTesselUpdate() {} // the adapter needs no frame step
    static bool isDebug();

    // The adapter cannot do these: a warning. The last two come too late, and say nothing, once the SDK runs.
    static void notifyTesselRestart();
    static void SetDefaultUserStorage(const Text& dir);
    static void SetDefaultSharedStorage(const Text& dir) { SetDefaultUserStorage(dir); }

    inline static bool initialized = false; // once, also when that failed half-way
    inline static std::atomic<bool> isRunning = false;
};

} // namespace QOVA
