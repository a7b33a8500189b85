/*
 * Checks the sizes, contents and limits of a NetBuffer. Counting fills a buffer with bytes equal
 * to their indexes, so that a lost or shifted byte shows, and Bytes copies out the valid part to
 * compare. Capacities are checked as exactly as lengths.
 */
#include "src/net/transport/streams/net_buffer.h"

#include <gtest/gtest.h>

#include <numeric>
#include <vector>

using BaseUtil::NetBuffer;

namespace {

std::vector<uint8_t> Bytes(const NetBuffer& buffer)
{
    return {buffer.bytes(), buffer.bytes() + buffer.length()};
}

NetBuffer Counting(int32_t length, int32_t capacity) // 0 1 2 3 …
{
    NetBuffer buffer(capacity);
    buffer.ResetTo(length);
    std::iota(buffer.bytes(), buffer.bytes() + length, uint8_t{0});
    return buffer;
}

struct Growth {
    int32_t m_Capacity, m_Needed, m_Grown;
};

TEST(NetBuffer, GrowsByDoublingAndKeepsItsBytes)
{
    // 256 for 1025 has to double three times: 512, 1024, 2048.
    for (auto [capacity, needed, grown] : {Growth{256, 300, 512}, {256, 1025, 2048}, {0, 1, 2}, {0, 5, 8}, {8, 8, 8}}) {
        // The length must not exceed the capacity, or ResetTo in Counting would grow the buffer
        // before the Realloc under test.
        NetBuffer buffer = Counting(std::min(capacity, 5), capacity);
        const auto before = Bytes(buffer);
        buffer.Realloc(needed);
        EXPECT_EQ(buffer.capacity(), grown) << capacity << " for " << needed;
        EXPECT_EQ(Bytes(buffer), before);
    }
}

TEST(NetBuffer, RefusesSizesThatCannotBe)
{
    EXPECT_THROW(NetBuffer(-1), std::invalid_argument);
    EXPECT_THROW(NetBuffer(nullptr, 4, 4), std::invalid_argument);
    NetBuffer buffer = Counting(3, 8);
    EXPECT_THROW(buffer.Realloc(NetBuffer::kLargest + 1), std::length_error);
    // The count is refused before the array is read, so its 8 bytes are not overrun.
    EXPECT_THROW(buffer.Append(buffer.bytes(), NetBuffer::kLargest), std::length_error);
    EXPECT_EQ(buffer.length(), 3);
}

TEST(NetBuffer, SetsItsLength)
{
    NetBuffer buffer = Counting(5, 16);
    buffer.ExpandTo(3);
    EXPECT_EQ(buffer.length(), 5);
    // 20 bytes do not fit into 16, so the capacity doubles to 32. It stays there when the length
    // shrinks below.
    buffer.ExpandTo(20);
    EXPECT_EQ(buffer.length(), 20);
    buffer.ResetTo(2);
    EXPECT_EQ(buffer.ToString(), "length 2");
    EXPECT_EQ(buffer.capacity(), 32);
    buffer.ResetTo(-1);
    EXPECT_EQ(buffer.length(), 2);
}

TEST(NetBuffer, RemovesWhatIsThere)
{
    struct Case {
        int32_t m_Index, m_Count;
        std::vector<uint8_t> m_Left;
    };
    for (const Case& c : {Case{2, 100, {0, 1}},
                          {7, 1, {0, 1, 2, 3, 4}},
                          {0, 2, {2, 3, 4}},
                          {1, INT32_MAX, {0}},
                          {-1, 2, {0, 1, 2, 3, 4}},
                          {1, -1, {0, 1, 2, 3, 4}}}) {
        NetBuffer buffer = Counting(5, 16);
        buffer.Remove(c.m_Index, c.m_Count);
        EXPECT_EQ(Bytes(buffer), c.m_Left) << c.m_Index << ", " << c.m_Count;
    }
}

TEST(NetBuffer, CopiesTakeTheCapacityToo)
{
    const NetBuffer source = Counting(10, 512);
    NetBuffer same(512), smaller(256);
    const uint8_t* array = same.bytes();
    // The capacities are equal, so Resize keeps the array; `smaller` gets a new one.
    same = source;
    smaller = source;
    EXPECT_EQ(same.bytes(), array);
    EXPECT_EQ(smaller.capacity(), 512);
    EXPECT_EQ(Bytes(smaller), Bytes(source));
}

TEST(NetBuffer, SharesABorrowedArrayUntilItGrows)
{
    uint8_t array[4] = {1, 2, 3, 4};
    // A length of 9 is cut down to the array's size of 4.
    NetBuffer buffer(array, 4, 9);
    EXPECT_EQ(buffer.length(), 4);
    buffer.bytes()[0] = 7;
    EXPECT_EQ(array[0], 7);
    // The fifth byte forces a move to an owned array of 8. The value appended is the 7 written
    // through the buffer above.
    buffer.Append(array, 1);
    buffer.bytes()[0] = 8;
    EXPECT_EQ(array[0], 7);
    EXPECT_EQ(Bytes(buffer), (std::vector<uint8_t>{8, 2, 3, 4, 7}));
}

} // namespace
