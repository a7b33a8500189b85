/*
 * Drives conversations with times set by hand and compares the blocks they emit with segments
 * built field by field. An End keeps what its Kcp puts out until Update hands it over, so each
 * test decides which blocks reach the other side and which are lost. Two tests join two Ends, one
 * over a network with mishaps and one with a receiver that takes nothing for a while.
 */
#include "src/net/transport/channels/kcp.h"

#include "src/net/transport/net_test_base.h"
#include "tools/publisher/mishaps.h"

#include <random>

using namespace BaseUtil;

namespace {

// `len` is taken from the data, so a segment from here agrees with itself; a test that wants a
// lying one cuts the text.
std::string Segment(uint8_t cmd, uint8_t frg, uint16_t wnd, uint32_t ts, uint32_t sn, uint32_t una,
                    const std::string& data = "", uint32_t conv = 7)
{
    return Wire(conv, cmd, frg, wnd, ts, sn, una, static_cast<uint32_t>(data.size())) + data;
}

// The output captures `this`, so an End must stay where it was made: a copy would write into the
// first one's m_Out.
struct End {
    explicit End(uint32_t conv = 7)
        : m_Kcp(conv, [this](const uint8_t* block, int32_t length) { m_Out.emplace_back(block, block + length); })
    {
    }
    bool Send(const std::string& text)
    {
        return m_Kcp.Send(reinterpret_cast<const uint8_t*>(text.data()), static_cast<int32_t>(text.size()));
    }
    bool Input(const std::string& block)
    {
        return m_Kcp.Input(reinterpret_cast<const uint8_t*>(block.data()), static_cast<int32_t>(block.size()));
    }
    std::string Recv()
    {
        if (m_Kcp.PeekSize() < 0)
            return "none";
        std::vector<uint8_t> message;
        m_Kcp.Recv(message);
        return {message.begin(), message.end()};
    }
    std::vector<std::string> Update(uint32_t now) // what it sends
    {
        m_Kcp.Update(now);
        // Empties m_Out, so each call returns only what was sent since the last one.
        return std::exchange(m_Out, {});
    }
    // Stands before m_Kcp so that it outlives the Kcp that writes to it.
    std::vector<std::string> m_Out;
    Kcp m_Kcp;
};
using Blocks = std::vector<std::string>;

TEST(Kcp, SpeaksTheProtocolByteForByte)
{
    End end;
    // A part holds 512 - 24 = 488 bytes, so 489 make two segments, with frg 1 and 0. The first
    // fills its block, which leaves the second one of its own.
    end.Send(std::string(488, 'a') + "b");
    EXPECT_EQ(end.Update(1000),
              (Blocks{Segment(81, 1, 256, 1000, 0, 0, std::string(488, 'a')), Segment(81, 0, 256, 1000, 1, 0, "b")}));
    // Segment 0 is acknowledged by the una of 1 that comes with the data, segment 1 by the command
    // 82.
    EXPECT_TRUE(end.Input(Segment(81, 0, 128, 555, 0, 1, "answer") + Segment(82, 0, 128, 1000, 1, 1)));
    EXPECT_EQ(end.Recv(), "answer");
    EXPECT_EQ(end.m_Kcp.WaitSnd(), 0);
    EXPECT_EQ(end.Update(1010), Blocks{Segment(82, 0, 256, 555, 0, 1)});
    EXPECT_TRUE(end.Input(Segment(83, 0, 128, 0, 0, 2)));
    EXPECT_EQ(end.Update(1020), Blocks{Segment(84, 0, 256, 0, 0, 1)});
}

TEST(Kcp, SendsAgainAfterItsTimeOutOrWhenOvertaken)
{
    End end;
    for (int i = 0; i < 4; ++i)
        end.Send(std::to_string(i));
    EXPECT_EQ(end.Update(1000).size(), 1u); // small ones share a block
    EXPECT_TRUE(end.Update(1190).empty());
    end.Input(Segment(82, 0, 128, 1000, 1, 0));
    EXPECT_TRUE(end.Update(1199).empty()); // overtaken once
    end.Input(Segment(82, 0, 128, 1000, 2, 0));
    // Segment 0 was overtaken by 1 and 2. Nothing overtook 3, so its time-out, 200 ms after 1000,
    // brings it back.
    EXPECT_EQ(end.Update(1210), Blocks{Segment(81, 0, 256, 1210, 0, 0, "0") + Segment(81, 0, 256, 1210, 3, 0, "3")});
}

TEST(Kcp, CarriesEverythingInOrderOverABadNetwork)
{
    std::mt19937 random(1);
    End a, b;
    Mishaps toA({.m_Lost = 0.2, .m_Repeated = 0.1, .m_Overtaken = 0.3, .m_Delay = 5}), toB = toA;
    tessel::Clock::UseVirtual(0);
    std::vector<std::string> sent, got;
    for (int i = 0; i < 300; ++i)
        sent.push_back(std::to_string(i) + std::string(random() % 3000, 'x'));
    size_t given = 0;
    // The limit on `now` ends a stalled conversation, and the comparison below then fails.
    for (uint32_t now = 0; got.size() < sent.size() && now < 600'000; now += 10) {
        // A message has at most 3 + 2999 bytes, which is 7 parts, so the backlog peaks at 199 + 7
        // = 206 segments.
        while (given < sent.size() && a.m_Kcp.WaitSnd() < 200)
            a.Send(sent[given++]);
        // The block is captured by value, as it may arrive after this loop's own is gone.
        for (const std::string& block : a.Update(now + 5))
            toB.Pass([&b, block] { b.Input(block); });
        for (const std::string& block : b.Update(now))
            toA.Pass([&a, block] { a.Input(block); });
        tessel::Clock::Advance(10'000'000);
        toA.Update();
        toB.Update();
        while (b.m_Kcp.PeekSize() >= 0)
            got.push_back(b.Recv());
    }
    tessel::Clock::UseReal();
    EXPECT_EQ(got, sent);
}

TEST(Kcp, WaitsForAPeerWithoutRoomAndAsksIt)
{
    End fast, slow;
    const auto exchange = [&](uint32_t now) {
        for (const std::string& block : fast.Update(now))
            slow.Input(block);
        for (const std::string& block : slow.Update(now))
            fast.Input(block);
    };
    for (int i = 0; i < 400; ++i)
        fast.Send(std::to_string(i));
    uint32_t now = 0;
    for (; now < 2000; now += 10)
        exchange(now);
    EXPECT_EQ(fast.m_Kcp.WaitSnd(), 400 - 256); // the other end takes nothing
    // The peer's window is closed and the next question about it is not due yet.
    EXPECT_TRUE(fast.Update(now).empty());
    for (int i = 0; i < 256; ++i)
        EXPECT_EQ(slow.Recv(), std::to_string(i));
    slow.Update(now); // it tells of its room, but that is lost
    // With that block dropped, `fast` can learn of the room only by asking. The 256 free places
    // then hold the remaining 144 messages without another Recv.
    for (; now < 20000; now += 10)
        exchange(now);
    EXPECT_EQ(fast.m_Kcp.WaitSnd(), 0);
    EXPECT_EQ(slow.Recv(), "256");
}

TEST(Kcp, RefusesWhatItCannotCarryOrBelieve)
{
    End end;
    EXPECT_TRUE(end.Send(std::string(127 * 488, 'x')));
    EXPECT_FALSE(end.Send(std::string(127 * 488 + 1, 'x')));
    // The 127 parts are those of the first message: the refused one left none behind.
    EXPECT_EQ(end.m_Kcp.WaitSnd(), 127);

    const std::string good = Segment(81, 0, 128, 0, 0, 0, "data");
    EXPECT_FALSE(end.Input(good.substr(0, 23)));
    // The header is whole, but only 3 of the 4 data bytes are there.
    EXPECT_FALSE(end.Input(good.substr(0, 27)));                         // shorter than it says
    EXPECT_FALSE(end.Input(Segment(81, 0, 128, 0, 0, 0, "data", 8)));    // of another conversation
    EXPECT_FALSE(end.Input(Segment(85, 0, 128, 0, 0, 0)));               // an unknown command
    // With 0 expected next, 0 to 255 fit. The block still counts as valid; just its segment is
    // dropped.
    EXPECT_TRUE(end.Input(Segment(81, 0, 128, 0, 256, 0, "too early"))); // outside the window
    EXPECT_EQ(end.Recv(), "none");
}

} // namespace
