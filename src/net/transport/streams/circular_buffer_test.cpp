/*
 * Writes runs of bytes of very different sizes to a CircularBuffer and takes at most 5000 out
 * after each write, so a backlog builds up. Then it drains the rest and checks that everything
 * came out in the order it went in.
 */
#include "src/net/transport/streams/circular_buffer.h"

#include <gtest/gtest.h>

using BaseUtil::CircularBuffer;

namespace {

TEST(CircularBuffer, GivesBackTheBytesInOrderChunkByChunk)
{
    CircularBuffer buffer;
    std::vector<uint8_t> written, read;
    uint8_t next = 0;
    for (int count : {1, 8191, 8192, 20000, 7, 3}) { // a chunk that is just full, then one more, then many
        std::vector<uint8_t> bytes(count);
        for (uint8_t& byte : bytes)
            byte = next++;
        written.insert(written.end(), bytes.begin(), bytes.end());
        buffer.Write(bytes.data(), count);
        const auto first = buffer.First();
        const auto part = first.subspan(0, std::min<size_t>(first.size(), 5000)); // what a socket may take
        read.insert(read.end(), part.begin(), part.end());
        // First leaves the bytes in the buffer until Drop gets their count, so the copy has to
        // come before it.
        buffer.Drop(static_cast<int32_t>(part.size()));
    }
    while (buffer.Length() > 0) {
        const auto first = buffer.First();
        ASSERT_GT(first.size(), 0u);
        ASSERT_LE(first.size(), size_t(CircularBuffer::ChunkSize));
        read.insert(read.end(), first.begin(), first.end());
        buffer.Drop(static_cast<int32_t>(first.size()));
    }
    EXPECT_TRUE(buffer.First().empty());
    EXPECT_EQ(read, written);
}

} // namespace
