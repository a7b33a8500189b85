#include "src/net/transport/net_thread_sync.h"

#include "engine/core/type.h"
#include "src/net/transport/log_net.h"

#include <utility>

#include <boost/asio/io_context.hpp>
#include <boost/asio/post.hpp>

#include <pthread.h>

namespace BaseUtil {

namespace asio = boost::asio;

namespace {
constexpr int kMostLastSteps = 10'000;
constexpr std::chrono::milliseconds kLongestWait(10);
constexpr uint32_t kStandstill = 1000; // milliseconds without a pass
constexpr uint32_t kCatchUp = 1000;    // milliseconds that reading on may take: a busy peer never ends

std::string Name()
{
    return tessel::ClassName(typeid(NetThreadSync));
}
} // namespace

NetThreadSync::NetThreadSync() : m_Io(std::make_unique<asio::io_context>(1))
{
    m_Io->get_executor().on_work_started(); // for ever: without sockets the context would not wait at all
}

NetThreadSync::~NetThreadSync()
{
    Reset();
    Adopt();
    RunPosted();
    Guard([&] { m_Io->poll(); });
    UpdateCallback.Clear(); // first: what it holds has sockets
}

void NetThreadSync::Init()
{
    if (m_Running)
        return;
    if (m_Thread.joinable())
        m_Thread.join();
    LogNet::Trace("{0}.Init", Name());
    m_Running = true;
    m_ThreadId = std::thread::id(); // who had adopted its part is no longer it, even before the thread gets going
    m_Thread = std::thread([this] {
        m_ThreadId = std::this_thread::get_id();
        pthread_setname_np(pthread_self(), "NetThread");
        Run();
        m_ThreadId = std::thread::id();
    });
}

void NetThreadSync::Reset()
{
    if (m_Running)
        Post([this] {
            LogNet::Trace("{0}.Reset", Name());
            m_Running = false;
            LogNet::Trace("{0}.Reset {1}", Name(), ThreadInfo());
        });
    if (m_Thread.joinable() && !IsNetThread())
        m_Thread.join();
}

void NetThreadSync::Post(std::function<void()> action)
{
    LogNet::Assert(m_Running);
    LogNet::Trace([] { return Name() + ".Post"; });
    if (IsNetThread())
        return action();
    bool first = false;
    {
        std::lock_guard lock(m_Lock);
        first = m_Queue.empty();
        m_Queue.push_back(std::move(action));
    }
    if (first) // the thread takes the whole queue at once: one wake-up is enough for all that follow
        asio::post(*m_Io, [] {});
}

std::string NetThreadSync::ThreadInfo() const
{
    return m_Running ? Name() + ".Thread, state Running, alive True" : "thread not exist";
}

void NetThreadSync::Adopt()
{
    m_ThreadId = std::this_thread::get_id();
    m_Running = true;
}

void NetThreadSync::Run()
{
    tick_t lastShow(true);
    m_PassTick = tick_t();
    while (m_Running) {
        Pass(kLongestWait);
        if (TimeHelper::Elapsed(lastShow) >= MaxWaitTick4Show()) {
            LogNet::Trace("{0}.Update", Name());
            lastShow = tick_t(true);
        }
    }
    const auto end = std::chrono::steady_clock::now() + LongestFarewell + 5 * kLongestWait; // it notices its own time
    while (m_Farewell.use_count() > 1 && std::chrono::steady_clock::now() < end)
        Pass(kLongestWait);
    Guard([&] { // what has ended is let go; a busy peer gets no more time
        for (int steps = 0; steps < kMostLastSteps && m_Io->poll_one() > 0;)
            ++steps;
    });
    LogNet::Trace("{0}.Update {1} done", Name(), ThreadInfo());
}

void NetThreadSync::Pass(std::chrono::milliseconds wait)
{
    // One event a pass: a busy peer must not keep posted work and time-outs waiting.
    size_t events = 1;
    // After a standstill the wait is over before it has looked.
    Guard([&] { events = wait.count() > 0 && m_Io->run_one_for(wait) > 0 ? 1 : m_Io->poll_one(); });
    const tick_t curTick(true), lastTick = m_PassTick.exchange(curTick);
    // Where the clock runs fast every pass comes late: two in a row count only when there is something to read.
    m_IsLate = (events > 0 || !m_IsLate) && lastTick.Enable() && TimeHelper::Elapsed(curTick, lastTick) >= kStandstill;
    if (m_IsLate || events == 0)
        m_BehindTick = m_IsLate ? curTick : tick_t();
    if (m_IsLate || !IsBehind(curTick))
        m_ArrivalTick = m_IsLate ? lastTick : curTick;
    UpdateCallback.Each([&](const auto& update) { Guard([&] { update(curTick); }); });
    RunPosted();
}

bool NetThreadSync::IsBehind(const tick_t& now) const
{
    const tick_t passTick = m_PassTick, behindTick = m_BehindTick;
    if (behindTick.Enable() && TimeHelper::Elapsed(now, behindTick) < kCatchUp)
        return true;
    // The thread that asks may have woken up first.
    return passTick.Enable() && m_Running && !IsNetThread() && TimeHelper::Elapsed(now, passTick) >= kStandstill;
}

bool NetThreadSync::HasPiledUp() const
{
    return m_ArrivalTick.Enable() && TimeHelper::Elapsed(m_ArrivalTick) >= kStandstill;
}

void NetThreadSync::RunPosted()
{
    std::vector<std::function<void()>> actions; // what comes meanwhile waits for the next pass, which is due at once
    {
        std::lock_guard lock(m_Lock);
        actions.swap(m_Queue);
    }
    for (auto& action : actions)
        Guard(action);
}

template <class F>
void NetThreadSync::Guard(const F& work)
{
    try {
        work();
    } catch (const std::exception& error) {
        LogNet::Error("{0}.Update {1} exception {2}", Name(), ThreadInfo(), error.what());
    } catch (...) {
        LogNet::Error("{0}.Update {1} exception", Name(), ThreadInfo());
    }
}

} // namespace BaseUtil
