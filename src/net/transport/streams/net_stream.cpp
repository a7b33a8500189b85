/*
 * Reads and writes texts, byte arrays and buffers for the two streams. A read gets its bytes from
 * Take, which checks the range before the destination is touched, and a write makes room through
 * Skip before it copies.
 */
#include "engine/data/text.h"
#include "src/net/transport/streams/net_in_stream.h"
#include "src/net/transport/streams/net_out_stream.h"

#include <algorithm>
#include <stdexcept>

namespace BaseUtil {

void NetStreamBase::OutOfRange(int32_t asked)
{
    throw std::out_of_range("stream out of range " + std::to_string(asked));
}

void NetInStream::Read(std::string& text, int32_t length)
{
    const uint8_t* from = Take(length);
    text.assign(from, from + length);
    // Text with a byte of 0x80 or more goes through UTF-16 and back, which replaces what is
    // invalid; pure ASCII is spared the two conversions.
    if (std::any_of(text.begin(), text.end(), [](char c) { return static_cast<signed char>(c) < 0; }))
        text = tessel::ToUtf8(tessel::ToUtf16(text));
    Skip(1); // the terminator, whatever it is
}

void NetInStream::Read(std::vector<uint8_t>& array, int32_t length)
{
    const uint8_t* from = Take(length);
    if (array.size() < size_t(length))
        array.resize(length);
    std::copy_n(from, length, array.begin());
}

void NetInStream::Read(NetBuffer& buffer, int32_t length)
{
    const uint8_t* from = Take(length);
    buffer.Clear();
    buffer.Append(from, length);
}

void NetOutStream::Write(std::string_view text, bool write_length)
{
    Write(reinterpret_cast<const uint8_t*>(text.data()), static_cast<int32_t>(text.size()), write_length);
    Write(uint8_t{0});
}

void NetOutStream::Write(const uint8_t* array, int32_t count, bool write_length)
{
    if (write_length)
        Write(count);
    // Skip may move the buffer's array, so the target address is worked out after it.
    Skip(count);
    if (count > 0)
        std::memcpy(m_buffer.bytes() + m_offset - count, array, count);
}

} // namespace BaseUtil
