// Starts the publisher's SDK, once in a run.
#pragma once

namespace QOVA {

struct QOVASDK {
    static void Init(); // the adapter, the result hub, the configured crash channels
    static void notifyTesselInit();
    static void notifyTesselShutdown();

    inline static bool initialized = false; // also after a start that failed half-way
};

} // namespace QOVA
