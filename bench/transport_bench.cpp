// What the network thread costs: round trips beside a plain blocking ping-pong with the same server, hand-over to the
// thread, frames in a long stream, and doing nothing.
#include "bench/plain_ping_pong.h"
#include "src/net/transport/fake_transport.h"

#include <ctime>
#include <optional>

using namespace BaseUtil;

namespace {

struct Connected {
    explicit Connected(const EchoServer& server)
    {
        m_Thread.Init();
        m_Link = std::make_shared<NetConnectionLink>(m_Context, NetAddrInfo("127.0.0.1", server.Address().port()),
                                                     std::make_shared<NetToken>(), "bench");
        m_Link->RecvDoneCallback.Add([this](NetConnection&, NetBuffer&) {
            ++m_Answers;
            m_Answers.notify_one();
        });
        m_Link->Init();
        m_Link->Connect();
        while (!m_Link->IsConnected())
            std::this_thread::yield();
    }
    ~Connected()
    {
        m_Link->Dispose();
        m_Thread.Reset();
    }

    NetStatistics m_Stat;
    NetThreadSync m_Thread;
    std::shared_ptr<NetworkCfgInfoDc> m_Cfg = std::make_shared<NetworkCfgInfoDc>();
    NetContext m_Context{.NTSync = m_Thread, .Stat = m_Stat, .CfgInfo = [this] { return m_Cfg; }};
    std::shared_ptr<NetConnectionLink> m_Link;
    std::atomic<int64_t> m_Answers = 0;
};

// So many questions are always waiting for their answer, which comes to the asking thread.
void LinkPingPong(benchmark::State& state)
{
    EchoServer server;
    Connected client(server);
    const auto payload = std::make_shared<NetBuffer>();
    payload->Append(reinterpret_cast<const uint8_t*>(kMessage.data()), static_cast<int32_t>(kMessage.size()));
    int64_t asked = 0, answered = 0;
    for (auto _ : state) {
        for (; asked < answered + state.range(0); ++asked)
            client.m_Link->Send(payload);
        client.m_Answers.wait(answered);
        answered = client.m_Answers;
    }
    state.SetItemsProcessed(answered);
}
BENCHMARK(LinkPingPong)->Arg(1)->Arg(10)->Arg(100)->UseRealTime();

void PostToRun(benchmark::State& state) // until the action begins, on a thread that waits
{
    NetThreadSync thread;
    thread.Init();
    for (auto _ : state) {
        std::this_thread::sleep_for(std::chrono::microseconds(200));
        std::atomic<int64_t> begun = 0;
        const int64_t posted = tessel::Clock::Nanoseconds();
        thread.Post([&] {
            begun = tessel::Clock::Nanoseconds();
            begun.notify_one();
        });
        begun.wait(0);
        state.SetIterationTime(static_cast<double>(begun - posted) * 1e-9);
    }
}
BENCHMARK(PostToRun)->UseManualTime()->Iterations(2000);

void SmallFramesInOneStream(benchmark::State& state) // in the runs that a socket gives; linear when the rate stays
{
    SteppedNet net;
    auto link =
        std::make_shared<NetConnectionLink>(net.m_Context, NetAddrInfo("host", 1), std::make_shared<NetToken>(), "");
    int64_t frames = 0;
    link->RecvDoneCallback.Add([&](NetConnection&, NetBuffer&) { ++frames; });
    link->Connect();
    net.m_Service->m_Latest->Connected();
    std::string stream;
    for (int i = 0; i < state.range(0); ++i)
        stream += std::string("\x0C\0\0\0", 4) + "small frame.";
    for (auto _ : state)
        net.m_Service->m_Latest->Receive(stream);
    state.SetItemsProcessed(frames);
    link->Dispose();
}
BENCHMARK(SmallFramesInOneStream)->Arg(1'000)->Arg(100'000);

// The least is what a thread costs that does nothing but wake every 10 ms.
void Idle(benchmark::State& state, bool connected)
{
    constexpr int kSeconds = 5;
    std::optional<EchoServer> server;
    std::optional<Connected> client;
    if (connected)
        client.emplace(server.emplace());
    for (auto _ : state) {
        const std::clock_t begin = std::clock();
        for (int i = 0; i < (connected ? 1 : kSeconds * 100); ++i)
            std::this_thread::sleep_for(connected ? std::chrono::seconds(kSeconds) : std::chrono::milliseconds(10));
        state.counters["percent of a processor"] = double(std::clock() - begin) / CLOCKS_PER_SEC / kSeconds * 100;
    }
}
BENCHMARK_CAPTURE(Idle, PlainThread, false)->Iterations(1)->UseRealTime()->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(Idle, Connection, true)->Iterations(1)->UseRealTime()->Unit(benchmark::kSecond);

} // namespace
