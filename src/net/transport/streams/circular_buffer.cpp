/*
 * Queues bytes in fixed chunks: writing fills the last one, dropping empties the first, and
 * emptied chunks wait in m_Free for the next write.
 */
#include "src/net/transport/streams/circular_buffer.h"

#include <algorithm>
#include <cstring>

namespace BaseUtil {

void CircularBuffer::Write(const uint8_t* bytes, int32_t count)
{
    while (count > 0) {
        const int64_t end = m_FirstIndex + m_Length; // counted from the first chunk's start
        // Also true at the very start, when both sides are 0, so the first write fetches a chunk.
        if (end == static_cast<int64_t>(m_Chunks.size()) * ChunkSize) {
            if (m_Free.empty())
                m_Free.push_back(std::make_unique_for_overwrite<uint8_t[]>(ChunkSize));
            m_Chunks.push_back(std::move(m_Free.back()));
            m_Free.pop_back();
        }
        const auto at = static_cast<int32_t>(end % ChunkSize);
        const int32_t part = std::min(count, ChunkSize - at);
        std::memcpy(m_Chunks.back().get() + at, bytes, part);
        bytes += part;
        count -= part;
        m_Length += part;
    }
}

std::span<const uint8_t> CircularBuffer::First() const
{
    if (m_Length == 0)
        return {};
    const auto count = std::min<int64_t>(m_Length, ChunkSize - m_FirstIndex);
    return {m_Chunks.front().get() + m_FirstIndex, static_cast<size_t>(count)};
}

void CircularBuffer::Drop(int32_t count)
{
    m_FirstIndex += count;
    m_Length -= count;
    if (m_FirstIndex < ChunkSize)
        return;
    // The count never goes beyond First, so the index can only land exactly on the chunk's end,
    // and the next chunk starts at 0.
    m_FirstIndex = 0;
    m_Free.push_back(std::move(m_Chunks.front()));
    m_Chunks.pop_front();
}

} // namespace BaseUtil
