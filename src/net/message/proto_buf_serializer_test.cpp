/*
 * Pins the wire format byte by byte and checks how the reader treats unknown, damaged and
 * oversized input. Saved and Loaded turn records into hex text and back; One and Field build the
 * smallest record around a single value, so that a test spells out just the field's head and
 * content. The last test switches the static width flags, which all writers share, and sets them
 * back.
 */
#include "src/net/message/proto_buf_serializer.h"

#include "src/net/message/built_in_messages.h"
#include "src/net/message/wire_test_base.h"

#include <gmock/gmock.h>
#include <map>
#include <set>

using namespace BaseUtil;
using testing::ElementsAre;

namespace {

template <class T>
std::string Saved(const T& record)
{
    NetBuffer buffer;
    NetOutStream outs(buffer);
    ProtoBufSerializer::SaveStream(record, outs);
    return ToHex(buffer);
}

template <class T>
T Loaded(const std::string& hex, T record = {})
{
    NetBuffer buffer = FromHex(hex);
    NetInStream ins(buffer);
    ProtoBufSerializer::LoadStream(record, ins);
    // Holds even when levels stay unread, because LoadStream passes over the whole record at once.
    EXPECT_EQ(ins.BytesLeft(), 0);
    return record;
}

// A record with one field, number 1.
template <class V>
struct One {
    // The head of number 1 is 1 << 3 plus the wire type: 08 delimited, 09 VarInt, 0A Data32, 0B
    // Data64.
    V value{};
    using Fields = ProtoBufLevel<void, 1, &One::value>;
};

std::string Field(const std::string& rest) // the record around one field
{
    NetBuffer buffer = FromHex(rest);
    char size[4];
    // Only the lowest length byte is printed and the other three are fixed at zero, so the field
    // may have at most 255 bytes. "09 00 05" becomes "03 00 00 00 09 00 05".
    std::snprintf(size, sizeof size, "%02X", buffer.length());
    return size + std::string(" 00 00 00 ") + rest;
}

template <class V>
void ExpectWire(const V& value, const std::string& field)
{
    // Checks both directions, since a mistake made alike in writing and reading would survive a
    // mere round trip.
    One<V> record;
    record.value = value;
    EXPECT_EQ(Saved(record), Field(field));
    EXPECT_EQ(Loaded<One<V>>(Field(field)).value, value) << field;
}

TEST(ProtoBufSerializer, EveryKindHasItsWireForm)
{
    // Zigzag maps -3 to 5 and 300 to 600, which is 0x58 with the continuation bit and then 4.
    ExpectWire<int32_t>(-3, "09 00 05");
    ExpectWire<int32_t>(300, "09 00 D8 04");
    ExpectWire<int32_t>(INT32_MIN, "09 00 FF FF FF FF 0F");
    // Widened to 64 bits before the zigzag, so the doubled value needs 33 bits and does not
    // overflow.
    ExpectWire<uint32_t>(UINT32_MAX, "09 00 FE FF FF FF 1F");
    ExpectWire<int64_t>(INT64_MIN, "09 00 FF FF FF FF FF FF FF FF FF 01");
    // Goes through int64_t, where it is -1 and therefore takes a single byte.
    ExpectWire<uint64_t>(UINT64_MAX, "09 00 01");
    ExpectWire<int8_t>(-128, "09 00 FF 01");
    ExpectWire<uint16_t>(8000, "09 00 80 7D");
    ExpectWire<bool>(true, "09 00 02");
    ExpectWire<bool>(false, "09 00 00");
    ExpectWire<float>(1, "0A 00 00 00 80 3F");
    ExpectWire<double>(1, "0B 00 00 00 00 00 00 00 F0 3F");
    // The length 4 counts the closing zero byte, so an empty text has length 1.
    ExpectWire<std::string>("abc", "08 00 04 00 00 00 61 62 63 00");
    ExpectWire<std::string>("", "08 00 01 00 00 00 00");
    ExpectWire<std::vector<uint8_t>>({1, 2}, "08 00 02 00 00 00 01 02");
    // Seven bytes: four for the count, one for the wire type of the elements, and one for each
    // element.
    ExpectWire<std::vector<int32_t>>({1, -1}, "08 00 07 00 00 00 02 00 00 00 01 02 01");
    // An empty container ends after its count, without a wire type.
    ExpectWire<std::vector<int32_t>>({}, "08 00 04 00 00 00 00 00 00 00");
    ExpectWire<std::set<int32_t>>({5}, "08 00 06 00 00 00 01 00 00 00 01 0A");
    // Eleven bytes: the count, a wire type each for keys and values, one byte for the key 5 and
    // four for the float.
    ExpectWire<std::map<int32_t, float>>({{5, 1.0f}}, "08 00 0B 00 00 00 01 00 00 00 01 02 0A 00 00 80 3F");

    // The namespace is spelled out because the C library has a time_t as well.
    One<BaseUtil::time_t> time;
    time.value.Set(-1);
    EXPECT_EQ(Saved(time), Field("09 00 01"));
    EXPECT_EQ(Loaded<decltype(time)>(Field("09 00 01")).value.AsLong(), -1);
    One<NetBuffer> bytes;
    bytes.value = FromHex("07 08");
    EXPECT_EQ(Saved(bytes), Field("08 00 02 00 00 00 07 08"));
    EXPECT_EQ(ToHex(Loaded<decltype(bytes)>(Field("08 00 02 00 00 00 07 08")).value), "07 08");
}

TEST(ProtoBufSerializer, WholeNumbersMayComeInFixedWidth)
{
    // The heads 0A and 0B announce four and eight plain bytes, lowest first, without zigzag.
    EXPECT_EQ(Loaded<One<int32_t>>(Field("0A 00 FE FF FF FF")).value, -2);
    EXPECT_EQ(Loaded<One<uint64_t>>(Field("0B 00 01 00 00 00 00 00 00 80")).value, 0x8000000000000001);
}

struct Middle {
    int32_t a = 0;
    using Fields = ProtoBufLevel<void, 1, &Middle::a>;
};
// A level without fields still takes its place on the wire, seen as two separators in a row.
struct Empty : Middle {
    using Fields = ProtoBufLevel<Middle>;
};
// Number 1 is used in Middle as well; the separators keep the levels apart, so numbers need to be
// unique only within one.
struct Derived : Empty {
    int32_t b = 0, c = 0;
    using Fields = ProtoBufLevel<Empty, 1, &Derived::b, 4, &Derived::c>;
};

TEST(ProtoBufSerializer, LevelsGoFromTheMostDerivedClassDown)
{
    Derived record;
    record.a = 1, record.b = 2, record.c = 3;
    // 13 bytes: b under number 1, c under number 4 (4 << 3 | 1 = 0x21), two separators, then a.
    const std::string all = "0D 00 00 00 09 00 04 21 00 06 FE FE FE FE 09 00 02";
    EXPECT_EQ(Saved(record), all);
    record = Loaded<Derived>(all);
    EXPECT_THAT((std::vector{record.a, record.b, record.c}), ElementsAre(1, 2, 3));

    // The value lands in Empty, which has no fields, so it is passed over and all three members
    // keep what they had.
    record = Loaded("05 00 00 00 FE FE 09 00 7E", record); // no such field in the second level, and no third level
    EXPECT_THAT((std::vector{record.a, record.b, record.c}), ElementsAre(1, 2, 3));
    // Middle has no base, so reading stops at the third separator: a becomes 5, and the 6 behind
    // it is ignored.
    record = Loaded("0C 00 00 00 FE FE FE FE 09 00 0A FE FE 09 00 0C", record); // a fourth level
    EXPECT_THAT((std::vector{record.a, record.b, record.c}), ElementsAre(5, 2, 3));
}

TEST(ProtoBufSerializer, PassesOverWhatItDoesNotKnow)
{
    // Number 5 comes with each wire type and with the undefined type 5, which has no bytes. The
    // text behind it is found only if exactly the right number of bytes was passed over.
    for (const std::string unknown :
         {"29 00 D8 04", "2A 00 01 02 03 04", "2B 00 01 02 03 04 05 06 07 08", "28 00 02 00 00 00 01 02", "2D 00",
          "0A 00 01 02 03 04"}) // the last: a float for a text
        EXPECT_EQ(Loaded<One<std::string>>(Field(unknown + " 08 00 02 00 00 00 7A 00")).value, "z") << unknown;
}

TEST(ProtoBufSerializer, ReplacesRecordsInsideAndFillsTheOuterOne)
{
    One<HotUpdateVersionInfo> outer;
    outer.value.app_version = "1.0";
    outer.value.enable_first_app_update = false;
    // An outer record without fields leaves the old inner one alone.
    EXPECT_EQ(Loaded("00 00 00 00", outer).value.app_version, "1.0");
    // The inner record holds just number 7, a single zero byte as its content. The flag is absent
    // and returns to its start value true instead of keeping the old false.
    outer = Loaded(Field("08 00 07 00 00 00 38 00 01 00 00 00 00"), outer);
    EXPECT_EQ(outer.value.app_version, "");
    EXPECT_TRUE(outer.value.enable_first_app_update);
}

template <class V>
void ExpectRefused(const std::string& field)
{
    EXPECT_ANY_THROW(Loaded<One<V>>(Field(field))) << field;
}

TEST(ProtoBufSerializer, RefusesBytesThatLie)
{
    ExpectRefused<int32_t>("09 00 FF FF FF FF FF FF FF FF FF FF 00"); // a number without end
    ExpectRefused<int32_t>("09 00 80");
    // Cut to eight bits it would be 44; Load compares the result with the number read and throws.
    ExpectRefused<uint8_t>("09 00 D8 04");           // 300
    ExpectRefused<std::string>("08 00 00 00 00 00"); // not even the zero byte
    ExpectRefused<std::string>("08 00 05 00 00 00 61 00");
    ExpectRefused<std::string>("08 00 FF FF FF FF 61 00");
    // Load raises a negative length to 0 before it subtracts 1, which would overflow here.
    ExpectRefused<std::string>("08 00 00 00 00 80 61 00"); // the lowest length there is
    using Records = std::vector<BulletinInfo>;
    // Four bytes are left after the wire type and a record needs at least four, so a count of 2 is
    // refused before any element is read.
    ExpectRefused<Records>("08 00 09 00 00 00 02 00 00 00 00 00 00 00 00"); // two records, bytes for one
    ExpectRefused<Records>("08 00 06 00 00 00 FF FF FF 7F 05 00");          // two milliards that would take no bytes
    // The undefined wire type 5 counts as four bytes at least, and one is left, so the count check
    // already refuses it.
    ExpectRefused<std::vector<int32_t>>("08 00 06 00 00 00 01 00 00 00 05 00");
    ExpectRefused<std::map<int32_t, int32_t>>("08 00 0A 00 00 00 02 00 00 00 01 01 02 02 02 02"); // a key twice
    // The record announces nine bytes and three follow.
    NetBuffer cut = FromHex("09 00 00 00 09 00 02");
    NetInStream ins(cut);
    One<int32_t> record;
    EXPECT_THROW(ProtoBufSerializer::LoadStream(record, ins), std::out_of_range);
}

TEST(ProtoBufSerializer, ReadsTheBeginOfAListThatNoServerMeans)
{
    CEventReplyZoneInfo sent, received;
    sent.ret = 7;
    for (int32_t id = 0; id < 20'000; ++id)
        sent.zone_info.push_back({.id = id});
    NetBuffer buffer;
    NetOutStream outs(buffer);
    sent.SaveFields(outs);
    NetInStream ins(buffer);
    received.LoadFields(ins);
    EXPECT_EQ(received.ret, 7);
    // The count is cut to the list's limit, while the elements beyond it lie in the same delimited
    // part.
    ASSERT_EQ(received.zone_info.size(), 10'000u);
    EXPECT_EQ(received.zone_info.back().id, 9999);
    // Nothing of the surplus elements remains to be mistaken for further fields.
    EXPECT_EQ(ins.BytesLeft(), 0);
}

TEST(ProtoBufSerializer, WritesFixedWidthsWhenAsked)
{
    ProtoBufSerializer::USE_VAR_INT32 = ProtoBufSerializer::USE_VAR_INT64 = false;
    const std::string small = Saved(One<int16_t>{-2}), large = Saved(One<std::vector<int64_t>>{{3}});
    // Set back before the checks, so the flags are right again whatever those find.
    ProtoBufSerializer::USE_VAR_INT32 = ProtoBufSerializer::USE_VAR_INT64 = true;
    // A 16-bit number is widened with its sign to four bytes.
    EXPECT_EQ(small, Field("0A 00 FE FF FF FF"));
    // 13 bytes: the count, the wire type 3 and eight bytes for the one element.
    EXPECT_EQ(large, Field("08 00 0D 00 00 00 01 00 00 00 03 03 00 00 00 00 00 00 00"));

    // Two bare fields without a record's length around them. Both carry number 1 although 9 is
    // passed, as DecodeItem does not compare numbers.
    NetBuffer items = FromHex("0A 00 FE FF FF FF 0B 00 00 00 00 00 00 00 00 00");
    NetInStream ins(items);
    int32_t value = 0;
    EXPECT_EQ(ProtoBufSerializer::DecodeItem(value, 9, ins), -2);
    // Data64 does not fit an int32_t, so its eight bytes are passed over and the earlier value
    // stays.
    EXPECT_EQ(ProtoBufSerializer::DecodeItem(value, 9, ins), -2); // too wide
    EXPECT_EQ(ins.BytesLeft(), 0);
}

} // namespace
