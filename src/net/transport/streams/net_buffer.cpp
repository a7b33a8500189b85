/*
 * Keeps the bytes of a NetBuffer in a borrowed array or in one it owns, with m_Bytes pointing at
 * the current one. Resize to another capacity and growth in Realloc both switch to a new owned
 * array, after which pointers got from bytes() no longer hold. Copy and Append build on these two.
 */
#include "src/net/transport/streams/net_buffer.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

namespace BaseUtil {

NetBuffer::NetBuffer(int32_t size)
{
    if (size < 0)
        throw std::invalid_argument("invalid ctor, size " + std::to_string(size));
    Resize(size);
}

NetBuffer::NetBuffer(uint8_t* array, int32_t size, int32_t length)
    : m_Bytes(array), m_Capacity(size), m_Length(std::min(length, size))
{
    if (!array || length < 0 || size < 0)
        throw std::invalid_argument("invalid ctor, bytes null or length " + std::to_string(length));
}

NetBuffer::NetBuffer(const NetBuffer& other)
{
    Copy(other);
}

NetBuffer& NetBuffer::operator=(const NetBuffer& other)
{
    Copy(other);
    return *this;
}

void NetBuffer::Copy(const NetBuffer& source)
{
    if (&source == this)
        return;
    Resize(source.m_Capacity);
    if (source.m_Length > 0)
        std::memcpy(m_Bytes, source.m_Bytes, source.m_Length);
    m_Length = source.m_Length;
}

void NetBuffer::Resize(int32_t size)
{
    if (size < 0)
        return;
    m_Length = 0;
    // A fitting array is reused, a borrowed one too. The null check makes NetBuffer(0) allocate,
    // though its capacity is 0 already.
    if (m_Bytes && size == m_Capacity)
        return;
    m_Own = std::make_unique<uint8_t[]>(size);
    m_Bytes = m_Own.get();
    m_Capacity = size;
}

void NetBuffer::Realloc(int32_t size)
{
    if (m_Capacity >= size)
        return;
    if (size > kLargest)
        throw std::length_error("buffer too large " + std::to_string(size));
    // Capacity 0 starts from 1: for 5 bytes it goes 2, 4, 8. What gets doubled is less than 2^30,
    // so the result fits an int32_t.
    int32_t grown = std::max(m_Capacity, 1);
    do {
        grown *= 2;
    } while (grown < size);
    auto larger = std::make_unique<uint8_t[]>(grown);
    if (m_Length > 0)
        std::memcpy(larger.get(), m_Bytes, m_Length);
    // This frees the old owned array, so the bytes have to be copied before.
    m_Own = std::move(larger);
    m_Bytes = m_Own.get();
    m_Capacity = grown;
}

void NetBuffer::ResetTo(int32_t length)
{
    if (length < 0)
        return;
    Realloc(length);
    m_Length = length;
}

void NetBuffer::Append(const uint8_t* array, int32_t count)
{
    if (!array || count <= 0)
        return;
    // Subtracting cannot overflow here, while the sum of the two could.
    if (count > kLargest - m_Length)
        throw std::length_error("buffer too large " + std::to_string(int64_t(m_Length) + count));
    Realloc(m_Length + count);
    std::memcpy(m_Bytes + m_Length, array, count);
    m_Length += count;
}

void NetBuffer::Remove(int32_t index, int32_t count)
{
    if (index < 0 || count < 1 || index >= m_Length)
        return;
    // The sum is formed only when it stays below the length. With 5 bytes, index 1 and INT32_MAX,
    // end is 5 and one byte remains.
    const int32_t end = count < m_Length - index ? index + count : m_Length;
    std::memmove(m_Bytes + index, m_Bytes + end, m_Length - end);
    m_Length -= end - index;
}

std::string NetBuffer::ToString() const
{
    return "length " + std::to_string(m_Length);
}

} // namespace BaseUtil
