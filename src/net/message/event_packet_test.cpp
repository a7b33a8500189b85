/*
 * Pins down the bytes of the envelope and of the message bodies, and checks that reading undoes
 * writing and that damaged frames are refused. Written and IsRead carry packets into and out of a
 * NetBuffer and check the stream's position on the way. The fixture registers the messages for
 * each test and empties the registry afterwards, so that no test depends on what another has
 * registered.
 */
#include "src/net/message/event_packet.h"

#include "engine/core/clock.h"
#include "src/net/message/built_in_messages.h"
#include "src/net/message/net_message_factory.h"
#include "src/net/message/proto_buf_message.h"
#include "src/net/message/wire_test_base.h"

#include <gtest/gtest.h>
#include <numeric>

using namespace BaseUtil;

namespace {

class EventPacketTest : public testing::Test {
protected:
    EventPacketTest() { MessageRegister::RegisterEvents(); }
    ~EventPacketTest() override { NetMessageFactory::Reset(); }

    static NetBuffer Written(const EventPacket& pack)
    {
        NetBuffer buffer;
        NetOutStream outs(buffer);
        EXPECT_TRUE(pack.ToStream(outs));
        // The stream has to stand at the very end of what it wrote, with nothing left behind it.
        EXPECT_EQ(outs.Offset(), buffer.length());
        return buffer;
    }
    static bool IsRead(NetBuffer& buffer, EventPacket& pack)
    {
        NetInStream ins(buffer);
        const bool isRead = pack.FromStream(ins);
        // A refused packet must leave the stream where it began.
        EXPECT_TRUE(isRead || ins.Offset() == 0);
        return isRead;
    }
};

TEST_F(EventPacketTest, ScramblesAKeepAlive)
{
    auto alive = std::make_shared<CEventPushAlive_>();
    alive->tick = 5;
    SendPacket pack(alive);
    pack.ack = 1;
    NetBuffer buffer = Written(pack);
    EXPECT_EQ(ToHex(buffer), "0B 00 00 00 01 00 00 00 00 00 00 00 " // class, ack, seq
                             "AF DE AB AC 5A 68 D0 6C 0B 00 00 00 0C 00 00 00 AD 60 98 95 C3 4C 91");
    // Without a serial the envelope is 12 bytes long, so this is the first byte after it.
    buffer.bytes()[12] = 0; // nobody looks at the magic
    EventPacket received;
    ASSERT_TRUE(IsRead(buffer, received));
    EXPECT_EQ(dynamic_cast<CEventPushAlive_&>(*received.msg).tick, 5u);
}

TEST_F(EventPacketTest, CallsCarrySerialAndFlag)
{
    auto request = std::make_shared<CEventRequestZoneInfo>();
    request->client_app_version = "1.0";
    request->osId = 1;
    SendPacket pack(request);
    pack.serial = 9;
    NetBuffer buffer = Written(pack);
    // 16 bytes of envelope with the serial, 4 of flag, 12 of header and 23 of encrypted fields.
    ASSERT_EQ(buffer.length(), 16 + 4 + 12 + 23);
    // The class id serves as the key. The fields start at 16 + 4 + 12 = 32, which holds only as
    // long as the header is in place, so this comes before the removal.
    ProtoBufMessage::Decrypt(2012, buffer.bytes() + 32, 23);
    // Takes out the header behind envelope and flag (16 + 4 = 20), so that the expected bytes show
    // only those two and the plain fields.
    buffer.Remove(20, 12);
    EXPECT_EQ(ToHex(buffer), "DC 07 00 00 00 00 00 00 00 00 00 00 09 00 00 00 00 00 00 00 "
                             "13 00 00 00 08 00 04 00 00 00 31 2E 30 00 11 00 02 FE FE FE FE FE FE");
}

TEST_F(EventPacketTest, ReadsAZoneList)
{
    auto reply = std::make_shared<CEventReplyZoneInfo>();
    reply->flag = 77;
    reply->zone_info.push_back({7, "z", "h", 8000, 1, 0, true});
    NetBuffer fields;
    NetOutStream outs(fields);
    // Called directly, this writes neither envelope nor encryption. The flag of 77 is not among
    // these bytes either, as it travels outside the fields.
    reply->SaveFields(outs);
    EXPECT_EQ(ToHex(fields),
              "38 00 00 00 09 00 00 10 00 29 00 00 00 01 00 00 00 00 20 00 00 00 09 00 0E 10 00 02 00 00 00 7A 00 "
              "18 00 02 00 00 00 68 00 21 00 80 7D 29 00 02 31 00 00 39 00 02 FE FE FE FE FE FE");
    SendPacket pack(reply);
    pack.seq = 3, pack.serial = 4;
    NetBuffer buffer = Written(pack);
    EventPacket received;
    ASSERT_TRUE(IsRead(buffer, received));
    auto& zones = dynamic_cast<CEventReplyZoneInfo&>(*received.msg);
    EXPECT_EQ(std::tuple(received.seq.load(), received.serial, zones.flag), std::tuple(3u, 4u, 77));
    ASSERT_EQ(zones.zone_info.size(), 1u);
    EXPECT_EQ(zones.zone_info[0].domain_name, "h");
    EXPECT_EQ(zones.zone_info[0].port, 8000);
}

TEST_F(EventPacketTest, RefusesEveryCutAndEveryFlippedByte)
{
    auto reply = std::make_shared<CEventReplyGetVersionInfo2>();
    reply->version_info.res_url = "https://a.example";
    const NetBuffer whole = Written(SendPacket(reply));
    // Goes through every shorter length, from an empty buffer through cuts inside the envelope to
    // a frame that lacks only its last byte.
    for (int32_t length = 0; length < whole.length(); ++length) {
        NetBuffer cut = whole;
        cut.ResetTo(length);
        EventPacket received;
        EXPECT_FALSE(IsRead(cut, received)) << length;
    }
    // Starts behind the envelope, flag and header (16 + 4 + 12 bytes). Some bytes before that may
    // change unnoticed: a different ack, for instance, is still a valid number.
    for (int32_t at = 32; at < whole.length(); ++at) {
        NetBuffer flipped = whole;
        // Flips a single bit, so the byte is certain to differ from the original.
        flipped.bytes()[at] ^= 0x10;
        EventPacket received;
        EXPECT_FALSE(IsRead(flipped, received)) << at;
    }
}

TEST_F(EventPacketTest, NeedsAMessage)
{
    NetBuffer buffer;
    NetOutStream outs(buffer);
    EXPECT_FALSE(EventPacket().ToStream(outs));
    EXPECT_EQ(buffer.length(), 0);
    NetBuffer request = Written(SendPacket(std::make_shared<CEventRequestZoneInfo>())); // servers do not send it
    EventPacket received;
    EXPECT_FALSE(IsRead(request, received));
}

TEST_F(EventPacketTest, CountsItsTransmissions)
{
    // Has to come before the packet is made, because the constructor already takes the time.
    tessel::Clock::UseVirtual(0);
    SendPacket pack(std::make_shared<CEventPushAlive_>());
    const uint32_t start = pack.FirstSendTick.load().Tick();
    for (int i = 0; i < 2; ++i) {
        // The clock counts nanoseconds and the ticks milliseconds: two steps of 100,000,000 make
        // the 200 expected below.
        tessel::Clock::Advance(100'000'000);
        pack.SendOnce();
    }
    tessel::Clock::UseReal();
    EXPECT_EQ(pack.SendTimes, 2u);
    EXPECT_EQ(pack.FirstSendTick.load().Tick(), start);
    EXPECT_EQ(pack.LastSendTick.load().Tick(), start + 200);
}

TEST(ProtoBufMessage, DecryptUndoesEncryptForEveryLength)
{
    std::vector<uint8_t> plain(64);
    std::iota(plain.begin(), plain.end(), uint8_t(1));
    for (int32_t length = 0; length <= 64; ++length) {
        auto bytes = plain;
        ProtoBufMessage::Encrypt(0xFEDCBA98, bytes.data(), length);
        // An empty input must stay as it is, and any other length must change something. The whole
        // vector is compared each time, so bytes beyond the length have to come out unchanged as
        // well.
        EXPECT_NE(bytes == plain, length > 0);
        ProtoBufMessage::Decrypt(0xFEDCBA98, bytes.data(), length);
        EXPECT_EQ(bytes, plain);
    }
}

TEST_F(EventPacketTest, AClassAndAnIdAreRegisteredOnce)
{
    // The class already has the id 2013 and keeps it. The second registration is dropped silently,
    // so 4000 creates nothing.
    NetMessageFactory::RegisterMessage<CEventReplyZoneInfo>(4000);
    EXPECT_EQ(NetMessageFactory::CreateMessage(4000), nullptr);
    // The id 2011 belongs to CEventReplyGetVersionInfo. Unlike a repeated class, a taken id is an
    // error.
    EXPECT_THROW(NetMessageFactory::RegisterMessage<CEventRequestZoneInfo>(2011), std::invalid_argument);
}

} // namespace
