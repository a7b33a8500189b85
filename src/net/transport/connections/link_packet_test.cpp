/*
 * Pins the byte layout of link frames, pipe packets and service tokens, and the refusal of frames
 * whose size and content disagree. Expected bytes are put together field by field with Wire and
 * compared with what packing yields; the reading tests cut such bytes short or announce a false
 * size.
 */
#include "src/net/transport/connections/link_packet.h"

#include "src/net/transport/connections/pipe_packet.h"
#include "src/net/transport/net_test_base.h"

using namespace BaseUtil;

namespace {

TEST(LinkPacket, FindsAWholeFrame)
{
    struct Case {
        std::string m_Bytes;
        bool m_IsWhole;
        int64_t m_Length;
    };
    // The length includes the 4 size bytes and is told as soon as they are there: 10 gives 14 even
    // while one byte is still to come. The sign does not count, so -24 gives 28, and INT32_MIN
    // gives 2147483648 + 4, which needs 64 bits.
    for (const Case& c : {Case{"abc", false, 0},
                          {Wire(10) + std::string(9, 'x'), false, 14},
                          {Wire(10) + std::string(10, 'x'), true, 14},
                          {Wire(-24) + std::string(24, 'x'), true, 28},
                          {Wire(0), true, 4},
                          {Wire(INT32_MIN), false, 2147483652}}) {
        int64_t length = -1;
        EXPECT_EQ(LinkPacket::CanRead(*Payload("skipped" + c.m_Bytes), 7, length), c.m_IsWhole);
        EXPECT_EQ(length, c.m_Length);
    }
}

TEST(LinkPacket, IsNeitherReadNorWrittenWhenItsSizeLies)
{
    LinkPacket pack;
    NetBuffer buffer;
    for (int32_t size : {4, -4, INT32_MAX, INT32_MIN})
        EXPECT_FALSE(NetPacket::Data2Pack(*Payload(Wire(size) + "abc"), pack)) << size;
    pack.data = *Payload("abc");
    pack.size = 4;
    EXPECT_FALSE(NetPacket::Pack2Data(pack, buffer));
    EXPECT_EQ(buffer.length(), 0);
    // A negative size that matches its 3 bytes is legal, and its sign goes out on the wire.
    pack.size = -3;
    EXPECT_EQ(Wire(pack), Wire(-3) + "abc");
}

TEST(PipePacket, HasAHeaderOf44Bytes)
{
    PipePacket pack, read;
    pack.type = PipeCommand::PACK_CONN_DATA;
    pack.src = NetToken(NetTokenType::TOKEN_CLIENT, 3, 42);
    pack.data = *Payload("abcde");
    pack.size = 5;
    const std::string wire = Wire(pack);
    // The first 12 bytes, 12 for each of the two tokens and 4 + 4 at the end make 44; the payload
    // follows.
    EXPECT_EQ(wire, Wire(int64_t{0}, uint8_t{0}, uint8_t{1}, int16_t{0}, int16_t{1}, int16_t{3}, int64_t{42},
                         int16_t{-1}, int16_t{0}, int64_t{0}, int32_t{0}, int32_t{5}) +
                        "abcde");
    EXPECT_TRUE(NetPacket::Data2Pack(*Payload(wire + "more"), read));
    EXPECT_EQ(TextOf(read.data), "abcde");
    EXPECT_EQ(read.src, pack.src);
    for (size_t length = 0; length < wire.size(); ++length)
        EXPECT_FALSE(NetPacket::Data2Pack(*Payload(wire.substr(0, length)), read)) << length;
}

TEST(NetToken, PacksAServicesName)
{
    const NetToken game(NetTokenType::TOKEN_GAME, "abc", 1);
    EXPECT_EQ(NetToken::MakeTokenDesc("abc", 12345), "abc12345");
    // The first letter sits in the highest byte, so on the wire abc0001 and its closing zero stand
    // reversed.
    EXPECT_EQ(Wire(game.token_id), std::string("\x00\x31\x30\x30\x30\x63\x62\x61", 8));
    EXPECT_EQ(game.TokenDesc(), std::string("abc0001\0", 8));
    EXPECT_EQ(NetToken(NetTokenType::TOKEN_GAME, 0, -1).TokenDesc(), std::string("???????\0", 8));
    EXPECT_EQ(game.ToString(), "type TOKEN_GAME, desc abc0001");
    EXPECT_EQ(NetToken().ToString(), "type TOKEN_UNKNOW, desc ");
    EXPECT_EQ(NetToken(NetTokenType::TOKEN_CLIENT, 0, 42).TokenDesc(), "42");
    EXPECT_EQ(NetToken::GenTokenID("a"), int64_t{'a'} << 56);
    EXPECT_THROW(NetToken::GenTokenID("ninebytes"), std::length_error);
    EXPECT_FALSE(NetToken(NetTokenType::TOKEN_GAME, 1, 7) == NetToken(NetTokenType::TOKEN_GAME, 2, 7));
}

} // namespace
