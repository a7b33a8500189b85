// The one thread of all networking. It waits on its sockets and on posted work at once, runs a pass at least every 10
// ms and at once after a post: first UpdateCallback, then everything posted. One failing handler or action never stops
// the others.
//
//   sync.Init();                              // the thread starts
//   sync.Post([connection] { … });            // from the network thread itself: runs inside the call
//   sync.Reset();                             // what was posted before has run, and the thread is joined; it waits
//                                             // for last words, at most a second
//
// A test may step it on its own thread instead: Adopt() once, then Pass() as often as it likes.
#pragma once
#include "engine/core/delegate.h"
#include "src/base/time/time_helper.h"

#include <atomic>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace boost::asio {
class io_context;
}

namespace BaseUtil {

class NetThreadSync {
public:
    NetThreadSync();
    // Runs on the calling thread what is still queued, so that disposals close their sockets. What the actions use must
    // still be there.
    ~NetThreadSync();

    void Init(); // nothing when the thread runs
    // From the network thread itself: the thread ends after its pass, and is joined by the next Reset, Init or
    // destructor.
    void Reset();

    void Post(std::function<void()> action); // any thread; without a thread the action waits for the next Init
    bool IsExist() const { return m_Running; }
    bool IsNetThread() const { return m_ThreadId == std::this_thread::get_id(); }
    std::string ThreadInfo() const;
    static constexpr uint32_t MaxWaitTick4Show() { return 10000; } // milliseconds between two signs of life in the log

    // On a phone in the background the process stands still, and what comes meanwhile waits in the sockets.
    bool IsLate() const { return m_IsLate; } // network thread: this is the first pass after that
    bool IsBehind(const tick_t& now) const;  // any thread: not all of it is read yet
    // Network thread: what is read now may have waited for us, and the earliest that it can have come.
    bool HasPiledUp() const;
    tick_t ArrivalTick() const { return HasPiledUp() ? m_ArrivalTick : tick_t(true); }

    // Run once a pass with its run tick; changed only on the network thread.
    tessel::Event<const tick_t&> UpdateCallback;
    boost::asio::io_context& Io() { return *m_Io; } // its handlers run on the network thread

    // Held by a connection that has ended, while its last words still leave.
    std::shared_ptr<const void> Farewell() const { return m_Farewell; }
    inline static std::chrono::milliseconds LongestFarewell{1000}; // tests on a busy machine give it more

    void Adopt(); // the calling thread is the network thread from now on
    void Pass(std::chrono::milliseconds wait = std::chrono::milliseconds(0)); // waits for sockets or posted work first

private:
    void Run();
    void RunPosted();
    template <class F>
    void Guard(const F& work); // an exception is logged and goes no further

    const std::shared_ptr<const int> m_Farewell = std::make_shared<int>();
    std::unique_ptr<boost::asio::io_context> m_Io;
    std::mutex m_Lock;
    std::vector<std::function<void()>> m_Queue; // guarded by m_Lock
    std::atomic<bool> m_Running = false;
    std::atomic<std::thread::id> m_ThreadId;
    std::atomic<tick_t> m_PassTick, m_BehindTick; // of the last pass; of the late one, until all is read
    bool m_IsLate = false;
    tick_t m_ArrivalTick; // of the last pass; while we lie behind, of the last one before we stood still
    std::thread m_Thread; // joined before the rest is gone
};

} // namespace BaseUtil
