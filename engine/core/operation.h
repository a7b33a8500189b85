// Asynchronous engine operations: bundle loads, scene loads, work in the background. Any thread may ask how far one is.
#pragma once
#include "engine/core/log.h"
#include "engine/core/routine.h"

#include <atomic>
#include <functional>
#include <memory>

namespace tessel {

class AsyncOp : public Wait {
public:
    bool IsDone() const { return m_Done.load(std::memory_order_acquire); }
    float Progress() const { return IsDone() ? 1.0f : m_Progress.load(std::memory_order_relaxed); }
    bool IsOver(float) override { return IsDone(); }
    virtual void FinishNow() {} // main thread; ends it inside the call when that can be done

protected:
    void Finish() { m_Done.store(true, std::memory_order_release); }
    std::atomic<float> m_Progress{0};

private:
    std::atomic<bool> m_Done{false};
};

template <class T>
class Operation : public AsyncOp {
public:
    // `work` makes the result, at the latest when somebody asks for it. An error ends it without one, and becomes an
    // exception entry in the log.
    explicit Operation(std::function<T()> work) : m_Work(std::move(work)) {}

    T Result() // finishes it now when it still runs
    {
        FinishNow();
        if constexpr (kIsObject)
            return m_Result.Get();
        else
            return m_Result;
    }
    void FinishNow() override
    {
        if (auto work = std::exchange(m_Work, nullptr)) {
            try {
                m_Result = work();
            } catch (...) {
                Log::CurrentException("an operation");
            }
            Finish();
        }
    }

private:
    // An engine object may have ended when somebody asks for it.
    using Target = std::remove_pointer_t<T>;
    static constexpr bool kIsObject = std::is_pointer_v<T> && std::is_base_of_v<Object, Target>;

    std::function<T()> m_Work;
    std::conditional_t<kIsObject, Ref<Target>, T> m_Result{};
};

// On a pool with one thread a processor. An error ends the work and becomes an exception entry in the log.
std::shared_ptr<AsyncOp> RunInBackground(std::function<void()> work);

// Waits for everything in the pool and joins its threads; later work starts it anew.
void StopBackground();

} // namespace tessel
