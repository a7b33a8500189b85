// A transport without a network, and a network thread that its owner steps on the virtual clock: for tests and the
// fuzzer.
#pragma once
#include "engine/core/clock.h"
#include "src/net/transport/connections/net_connection_link.h"
#include "src/net/transport/net_statistics.h"
#include "src/net/transport/net_thread_sync.h"
#include "src/net/transport/network_cfg_info_dc.h"

#include <algorithm>

namespace BaseUtil {

// Plays the transport and the peer at once. What a connection writes piles up in m_Sent until the
// test takes it, and the test answers through Connected, Receive and Fail, which go straight to
// the base's handlers. FakeService hands such channels out and remembers them; SteppedNet supplies
// the clock, the thread and the context around them. Nothing completes by itself: each event is a
// call of the test, and time moves only through Wait and StandStill.
class FakeChannel : public AChannel {
public:
    explicit FakeChannel(AService& service) : AChannel(service, ChannelWay::Connect) {}
    void Start() override { m_Started = true; }
    // Leaves m_Sent empty, so each call gives just what was written since the last one, and
    // Unsent() falls back to 0.
    std::string TakeSent() { return std::exchange(m_Sent, {}); }

    void Connected() { HandleConnectDone(); }
    void Fail(const std::string& error) { HandleError(error); }
    void Receive(const std::string& bytes)
    {
        HandleRecvDone(reinterpret_cast<const uint8_t*>(bytes.data()), static_cast<int32_t>(bytes.size()));
    }

    bool m_Started = false;
    std::string m_Sent;

protected:
    void Write(const uint8_t* bytes, int32_t length) override { m_Sent.append(bytes, bytes + length); }
    // Bytes count as unsent until TakeSent: a test that does not take them lets a backlog grow.
    int64_t Unsent() const override { return static_cast<int64_t>(m_Sent.size()); }
};

// Keeps the addresses asked for, in order, and the newest channel, through which a test reaches
// the peer's side of a connection.
class FakeService : public AService {
public:
    std::shared_ptr<AChannel> AddChannel(const std::string& address) override
    {
        m_Addresses.push_back(address);
        m_Latest = std::make_shared<FakeChannel>(*this);
        m_Channels[m_Latest->Id()] = m_Latest;
        return m_Latest;
    }
    IPEndPoint LocalEndPoint() const override { return {}; }

    std::vector<std::string> m_Addresses;
    std::shared_ptr<FakeChannel> m_Latest;
};

struct SteppedNet {
    SteppedNet()
    {
        tessel::Clock::UseVirtual(0);
        m_Thread.Adopt();
        m_Thread.Pass();
    }
    ~SteppedNet() { tessel::Clock::UseReal(); }

    // Wait(1200) makes three passes, after 500, 500 and 200 milliseconds. Wait(0) still makes one,
    // with the clock where it was.
    void Wait(int milliseconds) // in passes that are not late
    {
        int step;
        do {
            StandStill(step = std::min(milliseconds, 500));
        } while ((milliseconds -= step) > 0);
    }
    // One jump and one pass, however long: StandStill(2000) looks to the thread as if it had been
    // held up for two seconds.
    void StandStill(int milliseconds) // until the next pass
    {
        // The suffix makes the product 64 bits wide; in an int, 3000 milliseconds would already
        // overflow as nanoseconds.
        tessel::Clock::Advance(milliseconds * 1'000'000ll);
        m_Thread.Pass();
    }

    NetStatistics m_Stat;
    // CfgInfo hands out whatever this points to at the time of asking, so a test may replace the
    // record midway.
    std::shared_ptr<NetworkCfgInfoDc> m_Cfg = std::make_shared<NetworkCfgInfoDc>();
    std::shared_ptr<FakeService> m_Service = std::make_shared<FakeService>();
    NetThreadSync m_Thread;
    // Refers to the members above and captures this, so a SteppedNet must stay where it was made.
    // Declared last, it is destroyed first.
    NetContext m_Context{.NTSync = m_Thread,
                         .Stat = m_Stat,
                         .CfgInfo = [this] { return m_Cfg; },
                         .ServiceMaker = [this](auto&&...) { return m_Service; }};
};

} // namespace BaseUtil
