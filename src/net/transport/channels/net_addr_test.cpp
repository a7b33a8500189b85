/*
 * Checks how addresses compare and parse, and on which side of a HostLookup its answer arrives.
 * The lookup tests collect answers in m_Answers while the test itself plays the network thread, so
 * a posted answer shows up only once the test lets time pass.
 */
#include "src/net/transport/channels/net_addr_helper.h"

#include "src/net/transport/net_test_base.h"

using namespace BaseUtil;

namespace {

TEST(NetAddrInfo, ComparesExactly)
{
    const NetAddrInfo address("a", 80, NetworkProtocol::KCP);
    EXPECT_EQ(address.ToString(), "host a, port 80, protocol KCP");
    EXPECT_EQ(address.GetHashCode(), NetAddrInfo(address).GetHashCode());
    // Each differs in one field: the case of the host, the port, and the protocol, which is TCP
    // when left out.
    for (const NetAddrInfo& other :
         {NetAddrInfo("A", 80, NetworkProtocol::KCP), {"a", 81, NetworkProtocol::KCP}, {"a", 80}})
        EXPECT_FALSE(address == other) << other.ToString();
    EXPECT_TRUE(NetAddrInfo().IsEmpty() && NetAddrInfo("a").IsEmpty() && NetAddrInfo("", 1).IsEmpty());
    EXPECT_FALSE(address.IsEmpty());
}

TEST(NetAddrHelper, ReadsAddressTexts)
{
    EXPECT_EQ(NetAddrHelper::AddrToIPEndPoint("127.0.0.1:7000"), (IPEndPoint{"127.0.0.1", 7000}));
    EXPECT_EQ(NetAddrHelper::AddrToIPEndPoint("fe80::1:7000"), (IPEndPoint{"fe80::1", 7000})); // the last colon counts
    // SplitAddr lets 70000 through; ToIPEndPoint refuses it.
    EXPECT_EQ(NetAddrHelper::AddrToIPEndPoint("127.0.0.1:70000"), NetAddrHelper::UnknownEndPoint);
    // The ending .invalid is reserved, so no name server knows such a host.
    EXPECT_EQ(NetAddrHelper::AddrToIPEndPoint("no.such.host.invalid:7000"), NetAddrHelper::UnknownEndPoint);
    // In turn: no colon, nothing behind it, a letter after the number, and a number beyond int32.
    for (const char* text : {"127.0.0.1", "host:", "host:80x", "host:99999999999"})
        EXPECT_THROW(NetAddrHelper::AddrToIPEndPoint(text), std::invalid_argument) << text;
}

class HostLookupTest : public NetTest {
protected:
    void UntilPosted() // the answer of the helper thread
    {
        PassUntil([&] { return !m_Answers.empty(); });
    }
    std::unique_ptr<HostLookup> Ask(const std::string& host)
    {
        return std::make_unique<HostLookup>(m_Thread, IPEndPoint{host, 7000},
                                            [this](const IPEndPoint& found) { m_Answers.push_back(found); });
    }
    std::vector<IPEndPoint> m_Answers;
};

TEST_F(HostLookupTest, AnswersOnTheNetworkThread)
{
    auto numeric = Ask("::1");
    EXPECT_EQ(m_Answers, (std::vector{IPEndPoint{"::1", 7000}})); // at once
    m_Answers.clear();
    auto name = Ask("localhost");
    EXPECT_TRUE(m_Answers.empty()); // nobody waits
    UntilPosted();
    EXPECT_EQ(m_Answers.back().port, 7000);

    auto dropped = Ask("localhost"), kept = Ask("no.such.host.invalid");
    dropped.reset();
    m_Answers.clear();
    UntilPosted();
    // `dropped` would have brought an end point with port 7000, so this single unknown one belongs
    // to `kept`.
    EXPECT_EQ(m_Answers, std::vector{NetAddrHelper::UnknownEndPoint});
}

} // namespace
