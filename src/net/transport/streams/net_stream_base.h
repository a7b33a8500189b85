// A position in a NetBuffer, shared by the reader and the writer. Streams are cheap: make one for each packet.
//
// On the wire every number is little-endian, also the int32 length in front of a text, a byte array or a buffer. A text
// is UTF-8 and ends with a zero byte that its length does not count.
#pragma once
#include "src/net/transport/streams/net_buffer.h"

#include <bit>
#include <stdexcept>

namespace BaseUtil {

static_assert(std::endian::native == std::endian::little, "numbers are copied to the wire as they lie in memory");

class NetStreamBase {
public:
    NetBuffer& Buffer() const { return m_buffer; }
    int32_t Offset() const { return m_offset; }
    void SetOffset(int32_t offset) // up to the buffer's length; throws beyond it
    {
        if (offset < 0 || offset > m_buffer.length())
            OutOfRange(offset);
        m_offset = offset;
    }
    int32_t BytesLeft() const { return m_buffer.length() - m_offset; }

protected:
    explicit NetStreamBase(NetBuffer& buffer) : m_buffer(buffer) {}
    [[noreturn]] static void OutOfRange(int32_t asked); // std::out_of_range, "stream out of range 4"

    NetBuffer& m_buffer; // borrowed
    int32_t m_offset = 0;
};

// For descriptions: a script may leave a stream out. It gets this as its error.
template <class T>
T& Given(T* stream)
{
    if (!stream)
        throw std::invalid_argument("a stream is missing");
    return *stream;
}

} // namespace BaseUtil
