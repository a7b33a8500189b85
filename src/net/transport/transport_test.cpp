// The three transports against a real server over loopback.
#include "src/net/transport/net_connection_link.h"
#include "src/net/transport/net_connection_pipe.h"
#include "src/net/transport/network_cfg_info_dc.h"
#include "tools/publisher/game_server.h"

#include <gmock/gmock.h>

#include <condition_variable>

using namespace BaseUtil;

namespace {

// What a connection reported, in order: "done", "failed …", "closed …", "got …".
class Events {
public:
    void Add(std::string text)
    {
        std::lock_guard lock(m_Lock);
        m_Texts.push_back(std::move(text));
        m_New.notify_all();
    }
    void Follow(NetConnection& connection)
    {
        connection.ConnectDoneCallback.Add([this](NetConnection&) { Add("done"); });
        connection.ConnectFailedCallback.Add([this](NetConnection&, const std::string& why) { Add("failed " + why); });
        connection.ConnectClosedCallback.Add([this](NetConnection&, const std::string& why) { Add("closed " + why); });
        connection.RecvDoneCallback.Add([this](NetConnection&, NetBuffer& data) {
            Add("got " + std::string(data.bytes(), data.bytes() + data.length()));
        });
    }
    std::string Next() // waits for it
    {
        std::unique_lock lock(m_Lock);
        if (!m_New.wait_for(lock, std::chrono::seconds(60), [&] { return m_Read < m_Texts.size(); }))
            return "nothing came";
        return m_Texts[m_Read++];
    }

private:
    std::mutex m_Lock;
    std::condition_variable m_New;
    std::vector<std::string> m_Texts;
    size_t m_Read = 0;
};

std::shared_ptr<NetBuffer> Payload(const std::string& text)
{
    auto buffer = std::make_shared<NetBuffer>(0);
    buffer->Append(reinterpret_cast<const uint8_t*>(text.data()), static_cast<int32_t>(text.size()));
    return buffer;
}

class Transport : public testing::TestWithParam<NetworkProtocol> {
protected:
    Transport() { m_Thread.Init(); }
    ~Transport() override { Close(); }

    void Serve()
    {
        m_Server.OnPayload = [](GamePeer& peer, const NetToken& service, NetBuffer& data) { peer.Send(data, service); };
        m_Server.Start();
    }
    void Open()
    {
        m_Link =
            std::make_shared<NetConnectionLink>(m_Context, m_Server.Address(), std::make_shared<NetToken>(), "test");
        m_Events.Follow(*m_Link);
        m_Link->Init();
        m_Link->Connect();
    }
    void Close()
    {
        if (auto link = std::exchange(m_Link, nullptr))
            link->Dispose();
        m_Thread.Reset();
    }

    GameServer m_Server{GetParam()};
    NetStatistics m_Stat;
    std::shared_ptr<NetworkCfgInfoDc> m_Cfg = std::make_shared<NetworkCfgInfoDc>();
    NetThreadSync m_Thread;
    NetContext m_Context{.NTSync = m_Thread, .Stat = m_Stat, .CfgInfo = [this] { return m_Cfg; }};
    Events m_Events;
    std::shared_ptr<NetConnectionLink> m_Link;
};

TEST_P(Transport, CarriesPayloadsOfAllSizesBothWays)
{
    Serve();
    Open();
    ASSERT_EQ(m_Events.Next(), "done");
    for (size_t size : {8, 500, 5000, 60000}) {
        const std::string text(size, 'x');
        m_Link->Send(Payload(text));
        EXPECT_EQ(m_Events.Next(), "got " + text);
    }
    Close();
    EXPECT_EQ(m_Events.Next(), "closed BaseUtil.NetConnectionLink(test).Dispose");
}

INSTANTIATE_TEST_SUITE_P(, Transport,
                         testing::Values(NetworkProtocol::TCP, NetworkProtocol::KCP, NetworkProtocol::WebSocket),
                         [](const auto& protocol) { return ToString(protocol.param); });

} // namespace
