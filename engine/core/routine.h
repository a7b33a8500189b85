// Routine, the one type for everything that waits: routines of components, tasks of the task scheduler, download
// workers on another thread. It knows no thread, clock or engine; whoever steps it is its runner.
//
//   Routine Load() { co_await NextFrame{}; co_await Seconds(0.5f); co_await request; co_await OtherRoutine(); }
//
// A runner does, each tick, `if (r.IsReady(dt)) r.Advance();` and never asks a routine again in a frame it already ran
// in. It never frees a routine that is being stepped.
//
// A Wait that has an Answer() gives it: `const Reply reply = co_await question;`.
//
// Traps of g++ 12: a braced struct or a capturing lambda made inside a co_await statement is destroyed twice. Name it
// on the line before, then std::move it. No capturing lambda as a routine: the captures die with the lambda.
#pragma once
#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

namespace tessel {

struct Wait {
    virtual ~Wait() = default;
    // Asked once a tick with the runner's seconds since its last tick, and with 0 at the co_await itself (maybe twice;
    // changes nothing): true there costs no frame.
    virtual bool IsOver(float seconds) = 0;
    virtual bool AtEndOfFrame() const { return false; }
};

struct NextFrame {};

class [[nodiscard]] Routine {
public:
    enum class Status { Ready, Waiting, Ended }; // Ready: step again at once, in the same frame
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    Routine() = default;
    Routine(Routine&& other) noexcept : m_Handle(std::exchange(other.m_Handle, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept
    {
        std::swap(m_Handle, other.m_Handle);
        return *this;
    }
    ~Routine() // a waiting routine frees its locals, innermost first
    {
        if (m_Handle)
            m_Handle.destroy();
    }

    bool Finished() const { return !m_Handle || m_Handle.done(); }
    bool IsReady(float seconds) const;
    std::shared_ptr<Wait> CurrentWait() const; // none = next frame
    Wait* PeekWait() const;                    // the same without holding it
    Status Step();                             // resumes the innermost routine once; throws what ended the chain
    Status Advance()                           // steps until it waits or ends
    {
        Status status;
        while ((status = Step()) == Status::Ready) {
        }
        return status;
    }

private:
    explicit Routine(Handle handle) : m_Handle(handle) {}
    friend struct Nested;

    Handle m_Handle;
};

// co_await OtherRoutine(): the inner one lives in the frame of the outer one.
struct Nested {
    bool await_ready() const noexcept { return !m_Inner.m_Handle; }
    void await_suspend(Routine::Handle outer) noexcept;
    void await_resume() const;

    Routine m_Inner;
};

// co_await a Wait, by value or as shared_ptr.
struct WaitFor {
    bool await_ready() const { return m_Wait && m_Wait->IsOver(0); }
    void await_suspend(Routine::Handle self) noexcept;
    void await_resume() const noexcept {}

    std::shared_ptr<Wait> m_Wait;
};
template <class W>
struct AnswerOf : WaitFor {
    auto await_resume() const { return static_cast<W&>(*m_Wait).Answer(); }
};

struct Routine::promise_type {
    Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { m_Error = std::current_exception(); }

    std::suspend_always await_transform(NextFrame) { return {}; }
    Nested await_transform(Routine&& inner) { return {std::move(inner)}; }
    template <class W>
    requires std::is_base_of_v<Wait, W>
    auto await_transform(std::shared_ptr<W> wait)
    {
        if constexpr (requires { wait->Answer(); })
            return AnswerOf<W>{{std::move(wait)}};
        else
            return WaitFor{std::move(wait)};
    }
    template <class W>
    requires std::is_base_of_v<Wait, W>
    auto await_transform(W wait) { return await_transform(std::make_shared<W>(std::move(wait))); }

    promise_type *m_Root = this, *m_Outer = nullptr, *m_Innermost = this;
    bool m_Entered = false; // the last step began a nested routine
    std::shared_ptr<Wait> m_Wait;
    std::exception_ptr m_Error;
};

inline void Nested::await_suspend(Routine::Handle outer) noexcept
{
    auto& inner = m_Inner.m_Handle.promise();
    auto& root = *outer.promise().m_Root;
    inner.m_Root = &root;
    inner.m_Outer = &outer.promise();
    root.m_Innermost = &inner;
    root.m_Entered = true;
}

inline void Nested::await_resume() const
{
    if (m_Inner.m_Handle)
        if (auto error = m_Inner.m_Handle.promise().m_Error)
            std::rethrow_exception(error);
}

inline void WaitFor::await_suspend(Routine::Handle self) noexcept
{
    self.promise().m_Root->m_Wait = m_Wait;
}

inline std::shared_ptr<Wait> Routine::CurrentWait() const
{
    return m_Handle ? m_Handle.promise().m_Wait : nullptr;
}

inline Wait* Routine::PeekWait() const
{
    return m_Handle ? m_Handle.promise().m_Wait.get() : nullptr;
}

inline bool Routine::IsReady(float seconds) const
{
    Wait* wait = PeekWait();
    return !wait || wait->IsOver(seconds);
}

inline Routine::Status Routine::Step()
{
    if (Finished())
        return Status::Ended;
    auto& root = m_Handle.promise();
    auto* now = root.m_Innermost;
    root.m_Wait = nullptr;
    root.m_Entered = false;
    Handle::from_promise(*now).resume();
    if (!Handle::from_promise(*now).done())
        return root.m_Entered ? Status::Ready : Status::Waiting;
    if (now != &root) { // the outer one goes on in this frame
        root.m_Innermost = now->m_Outer;
        return Status::Ready;
    }
    if (root.m_Error)
        std::rethrow_exception(std::exchange(root.m_Error, nullptr));
    return Status::Ended;
}

// Scaled seconds of the runner; costs at least one frame.
struct Seconds : Wait {
    explicit Seconds(float seconds) : m_Left(seconds) {}
    bool IsOver(float seconds) override { return seconds > 0 && (m_Left -= seconds) < 0; }
    float m_Left;
};

// Unscaled seconds of the engine's clock.
struct RealSeconds : Wait {
    explicit RealSeconds(float seconds);
    bool IsOver(float seconds) override;
    int64_t m_End;
};

// After drawing; the next tick under runners that know no drawing.
struct EndOfFrame : Wait {
    bool IsOver(float seconds) override { return seconds > 0; }
    bool AtEndOfFrame() const override { return true; }
};

struct Until : Wait {
    explicit Until(std::function<bool()> test) : m_Test(std::move(test)) {}
    bool IsOver(float) override { return m_Test(); }
    std::function<bool()> m_Test;
};

} // namespace tessel
