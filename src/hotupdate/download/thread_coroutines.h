// Steps routines outside the engine: whoever owns it calls its tick, from whatever thread. The lock makes the steps of
// all its routines one after another.
#pragma once
#include "engine/core/routine.h"

#include <atomic>
#include <functional>
#include <mutex>
#include <vector>

namespace TesselEx::NativeNetwork {

// One routine on its way. Others may wait for its end; one that was stopped never ends.
class ThreadCoroutine : public tessel::Wait {
public:
    explicit ThreadCoroutine(tessel::Routine routine) : m_Routine(std::move(routine)) {}
    bool finished() const { return m_Finished; }
    bool IsOver(float) override { return m_Finished; }

private:
    friend class ThreadCoroutines;
    tessel::Routine m_Routine;
    std::atomic<bool> m_Finished{false};
    bool m_Stopped = false;
};

class ThreadCoroutines {
public:
    using Record = std::shared_ptr<ThreadCoroutine>;

    std::function<void(float)> Initialize()
    {
        return [this](float deltaTime) { OnDriver(deltaTime); };
    }
    // The first step runs inside the call. A step may start further routines, which go on in the next tick.
    Record StartCoroutine(tessel::Routine routine);
    void StopCoroutine(const Record& record);
    void StopAllCoroutines();

    void OnDriver(float deltaTime); // one tick; seconds since the last one

private:
    static void Advance(ThreadCoroutine& record); // an error ends the routine, and only this one

    std::recursive_mutex m_Lock; // guards the list and every step
    std::vector<Record> m_ThreadCoroutineList;
};

} // namespace TesselEx::NativeNetwork
