// For tests of connections: the network thread stepped by the test itself, on the virtual clock, and a transport
// without a network, whose other end is the test.
#pragma once
#include "src/net/transport/fake_transport.h"
#include "tests/fixtures/deadline.h"

#include <gmock/gmock.h>

namespace BaseUtil {

inline std::shared_ptr<NetBuffer> Payload(std::string_view text)
{
    auto buffer = std::make_shared<NetBuffer>(0);
    buffer->Append(reinterpret_cast<const uint8_t*>(text.data()), static_cast<int32_t>(text.size()));
    return buffer;
}
inline std::string TextOf(const NetBuffer& buffer)
{
    return {buffer.bytes(), buffer.bytes() + buffer.length()};
}

template <class... T> // the numbers as they lie on the wire
requires(std::is_arithmetic_v<T>&&...) std::string Wire(T... numbers)
{
    NetBuffer buffer;
    NetOutStream outs(buffer);
    (outs.Write(numbers), ...);
    return TextOf(buffer);
}
inline std::string Wire(const INetPacket& pack)
{
    NetBuffer buffer;
    NetPacket::Pack2Data(pack, buffer);
    return TextOf(buffer);
}
inline std::string Frame(const std::string& body)
{
    return Wire(static_cast<int32_t>(body.size())) + body;
}

class NetTest : public testing::Test, protected SteppedNet {
protected:
    // What the connection reports goes to m_Events: "done", "failed …", "closed …", "got …", "alive".
    void Follow(NetConnection& connection, const std::string& name = "")
    {
        auto add = [this, name](const std::string& text) { m_Events.push_back(name + text); };
        connection.ConnectDoneCallback.Add([add](NetConnection&) { add("done"); });
        connection.ConnectFailedCallback.Add([add](NetConnection&, const std::string& why) { add("failed " + why); });
        connection.ConnectClosedCallback.Add([add](NetConnection&, const std::string& why) { add("closed " + why); });
        connection.RecvDoneCallback.Add([add](NetConnection&, NetBuffer& data) { add("got " + TextOf(data)); });
    }
    std::vector<std::string> TakeEvents() { return std::exchange(m_Events, {}); }
    template <class F>
    void PassUntil(F condition) // for real sockets
    {
        for (const Deadline deadline; !condition(); deadline.Check())
            m_Thread.Pass(std::chrono::milliseconds(10));
    }

    std::vector<std::string> m_Events;
};

// With a link to a peer that is m_Service->m_Latest.
class LinkTest : public NetTest {
protected:
    LinkTest()
    {
        m_Link = std::make_shared<NetConnectionLink>(m_Context, NetAddrInfo("host", 7000), m_Token, "main");
        Follow(*m_Link);
        m_Link->Init();
    }
    ~LinkTest() override { m_Link->Dispose(); }

    void Open()
    {
        m_Link->Connect();
        m_Service->m_Latest->Connected();
        EXPECT_EQ(TakeEvents(), std::vector<std::string>{"done"});
    }
    void Receive(const std::string& bytes) { m_Service->m_Latest->Receive(bytes); }
    std::string TakeSent() { return m_Service->m_Latest->TakeSent(); }

    std::shared_ptr<NetToken> m_Token = std::make_shared<NetToken>(NetTokenType::TOKEN_CLIENT, 0, 42);
    std::shared_ptr<NetConnectionLink> m_Link;
    const std::string m_Name = "BaseUtil.NetConnectionLink(main)";
};

} // namespace BaseUtil
