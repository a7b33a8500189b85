// The dispatcher: runs actions of any thread on the main thread, and the runtime's loading routines.
//
// The queue is no part of the component, so it outlasts a restart, and no foreign thread ever makes one.
#pragma once
#include "engine/scene/component.h"

#include <functional>

class Loom : public tessel::Component {
public:
    using Action = std::function<void()>;

    static Loom* Current(); // main thread; made on demand while the application plays

    // Any thread. Runs in the next frame, or so many seconds of engine time later; one that fails is logged.
    static void QueueOnMainThread(Action action, float delay = 0);
    // Drops what waits, also in the running batch, and what is queued until the next dispatcher is made.
    static void CloseQueue();

    void OnCreate() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    inline static tessel::Ref<Loom> _current;
};
