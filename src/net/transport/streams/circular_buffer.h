// Bytes that wait to be sent: written at the back, taken from the front, kept in equal chunks that are used again.
#pragma once
#include <cstdint>
#include <deque>
#include <memory>
#include <span>
#include <vector>

namespace BaseUtil {

class CircularBuffer {
public:
    static constexpr int32_t ChunkSize = 8192;

    int64_t Length() const { return m_Length; }
    void Write(const uint8_t* bytes, int32_t count);
    std::span<const uint8_t> First() const; // all that lies in the first chunk; stays in place until it is dropped
    void Drop(int32_t count);               // from the front; at most what First gave

private:
    using Chunk = std::unique_ptr<uint8_t[]>;

    std::deque<Chunk> m_Chunks; // in use, oldest first
    std::vector<Chunk> m_Free;
    int32_t m_FirstIndex = 0; // of the first byte in the first chunk
    int64_t m_Length = 0;
};

} // namespace BaseUtil
