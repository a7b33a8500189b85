/*
 * Checks the wire format byte by byte, and that reading stays within the buffer's length. kWritten
 * pairs each write with the exact bytes it must give, and kRefused pairs each bad input with the
 * number in the error and the position afterwards. The remaining tests patch a size into written
 * data, read back a mixed sequence and repair broken text.
 */
#include "src/net/transport/streams/net_in_stream.h"
#include "src/net/transport/streams/net_out_stream.h"

#include <gtest/gtest.h>

#include <functional>

using namespace BaseUtil;
using Array = std::vector<uint8_t>;

namespace {

NetBuffer Holding(const Array& bytes)
{
    NetBuffer buffer(0);
    buffer.Append(bytes.data(), static_cast<int32_t>(bytes.size()));
    return buffer;
}

struct Written {
    std::function<void(NetOutStream&)> m_Write;
    Array m_Bytes;
};
// Negative numbers are two's complement: -2 as int16 is 0xFFFE, low byte first. An empty text
// still takes five bytes, four for its length and one for the terminator.
const Written kWritten[] = {
    {[](auto& out) { out.Write(true); }, {1}},
    {[](auto& out) { out.Write(int16_t{-2}); }, {0xFE, 0xFF}},
    {[](auto& out) { out.Write(int32_t{-2}); }, {0xFE, 0xFF, 0xFF, 0xFF}},
    {[](auto& out) { out.Write(uint64_t{0x0102030405060708}); }, {8, 7, 6, 5, 4, 3, 2, 1}},
    {[](auto& out) { out.Write(1.0f); }, {0, 0, 0x80, 0x3F}},
    {[](auto& out) { out.Write(-2.0); }, {0, 0, 0, 0, 0, 0, 0, 0xC0}},
    {[](auto& out) { out.Write("abc"); }, {3, 0, 0, 0, 'a', 'b', 'c', 0}},
    {[](auto& out) { out.Write("abc", false); }, {'a', 'b', 'c', 0}},
    {[](auto& out) { out.Write(""); }, {0, 0, 0, 0, 0}},
    {[](auto& out) {
         out.Write(Array{7, 8});
     },
     {2, 0, 0, 0, 7, 8}},
    {[](auto& out) {
         out.Write(Holding({7, 8}), false);
     },
     {7, 8}},
};

TEST(NetOutStream, WritesLittleEndian)
{
    for (const Written& written : kWritten) {
        // There is no room yet, so the write has to grow the buffer as well.
        NetBuffer buffer(0);
        NetOutStream out(buffer);
        written.m_Write(out);
        EXPECT_EQ(Array(buffer.bytes(), buffer.bytes() + buffer.length()), written.m_Bytes);
        EXPECT_EQ(out.Offset(), buffer.length());
    }
}

TEST(NetOutStream, WritesOverWhatIsThere)
{
    NetBuffer buffer = Holding(Array(20, 9));
    NetOutStream out(buffer);
    out.Skip(4); // a size, patched in below
    out.Write(int32_t{5});
    EXPECT_EQ(buffer.length(), 20);
    out.SetOffset(0);
    // This puts 20 - 4 = 16 over the four bytes skipped at the start.
    out.Write(buffer.length() - 4);
    EXPECT_EQ(buffer.bytes()[0], 16);
    // Byte 8 lies behind the size and the 5, four bytes each, so it keeps the old 9.
    EXPECT_EQ(buffer.bytes()[8], 9);
    // 20, the length itself, would be accepted.
    EXPECT_THROW(out.SetOffset(21), std::out_of_range);
    EXPECT_THROW(out.Skip(-1), std::out_of_range);
    // The refused calls left the position behind the patched size.
    EXPECT_EQ(out.Offset(), 4);
}

TEST(NetInStream, ReadsBackWhatWasWritten)
{
    NetBuffer buffer, inner;
    NetOutStream out(buffer);
    out.Write(int32_t{-2});
    // Its length on the wire is 7 and not 5, since ü and ß take two bytes each.
    out.Write("Grüße");
    out.Write(Array{1, 2, 3});
    out.Write(Holding({4, 5}));
    out.Write(uint8_t{200});

    NetInStream in(buffer);
    // Unsigned on purpose: the four bytes of -2 then read as 4294967296 - 2.
    uint32_t number = 0;
    std::string text;
    Array array(10, 9);
    bool truth = false;
    in.Read(number);
    in.Read(text);
    in.Read(array);
    in.Read(inner);
    // The byte is 200, which Decode compares with zero instead of copying it into a bool.
    in.Read(truth);
    EXPECT_EQ(number, 4294967294u);
    EXPECT_EQ(text, "Grüße");
    EXPECT_EQ(array, (Array{1, 2, 3, 9, 9, 9, 9, 9, 9, 9})); // the caller keeps the length itself
    EXPECT_EQ(inner.length(), 2);
    EXPECT_TRUE(truth);
    EXPECT_EQ(in.BytesLeft(), 0);
}

template <class T>
void ReadOne(NetInStream& in)
{
    T value{};
    in.Read(value);
}
struct Refused {
    Array m_Bytes; // behind them lie more, which must not count
    std::function<void(NetInStream&)> m_Read;
    int32_t m_Asked, m_Offset; // in the error; afterwards
};
// Where a length comes first, its 4 bytes stay read and the failure leaves the position at 4. In
// the last row the two letters are taken as well, so the error is about the one byte of the
// terminator, at 6.
const Refused kRefused[] = {
    {{1, 2, 3}, ReadOne<int32_t>, 4, 0},
    {{1, 2, 3, 4, 5}, [](auto& in) { in.template Peek<int64_t>(); }, 8, 0},
    {{1, 2, 3}, [](auto& in) { in.Skip(-1); }, -1, 0},
    {{0xFF, 0xFF, 0xFF, 0xFF, 0}, ReadOne<std::string>, -1, 4},
    {{0, 0, 0, 0x80, 0}, ReadOne<Array>, INT32_MIN, 4},
    {{0xFF, 0xFF, 0xFF, 0x7F, 0}, ReadOne<NetBuffer>, INT32_MAX, 4},
    {{2, 0, 0, 0, 'a', 'b'}, ReadOne<std::string>, 1, 6}, // no terminator
};

TEST(NetInStream, NeverLeavesTheBuffer)
{
    for (const Refused& refused : kRefused) {
        NetBuffer buffer = Holding(refused.m_Bytes);
        NetInStream in(buffer);
        try {
            refused.m_Read(in);
            ADD_FAILURE() << "was read: " << refused.m_Asked;
        } catch (const std::out_of_range& error) {
            EXPECT_EQ(error.what(), "stream out of range " + std::to_string(refused.m_Asked));
        }
        EXPECT_EQ(in.Offset(), refused.m_Offset);
    }
}

TEST(NetInStream, RepairsTextsThatAreNotUtf8)
{
    // 0xFF occurs nowhere in UTF-8. It becomes the three bytes of U+FFFD, so the text grows from 3
    // bytes to 5.
    NetBuffer buffer = Holding({3, 0, 0, 0, 'a', 0xFF, 'b', 0});
    NetInStream in(buffer);
    std::string text;
    in.Read(text);
    // The literal is in two pieces because b is a hex digit and would join the escape before it.
    EXPECT_EQ(text, "a\xEF\xBF\xBD"
                    "b");
}

} // namespace
