// Writes values to a NetBuffer from its start, over what is there, and grows it. It never shortens: clear a reused
// buffer first.
//
//   const int32_t at = out.Offset();   // a size that is known only afterwards
//   out.Skip(4);
//   body.ToStream(out);
//   out.SetOffset(at);
//   out.Write(out.Buffer().length() - at - 4);
//   out.SetOffset(out.Buffer().length());
#pragma once
#include "src/net/transport/streams/net_stream_base.h"

#include <cstring>
#include <string_view>
#include <type_traits>
#include <vector>

namespace BaseUtil {

class NetOutStream : public NetStreamBase {
public:
    explicit NetOutStream(NetBuffer& buffer) : NetStreamBase(buffer) {}

    int32_t Skip(int32_t count) // the bytes passed keep what lay there
    {
        if (count < 0 || count > NetBuffer::kLargest - m_offset)
            OutOfRange(count);
        m_buffer.ExpandTo(m_offset + count);
        m_offset += count;
        return count;
    }

    template <class T>
    requires std::is_arithmetic_v<T>
    void Write(T value)
    {
        Skip(sizeof(T));
        std::memcpy(m_buffer.bytes() + m_offset - sizeof(T), &value, sizeof(T));
    }
    // For what is written piece by piece: `write` gets room for `most` bytes and answers where it stopped.
    template <class F>
    void WriteUpTo(size_t most, const F& write)
    {
        if (most > static_cast<size_t>(m_buffer.capacity() - m_offset)) {
            if (most > static_cast<size_t>(NetBuffer::kLargest - m_offset))
                OutOfRange(NetBuffer::kLargest);
            m_buffer.Realloc(m_offset + static_cast<int32_t>(most));
        }
        uint8_t* const from = m_buffer.bytes() + m_offset;
        m_offset += static_cast<int32_t>(write(from) - from);
        m_buffer.ExpandTo(m_offset);
    }
    void Write(std::string_view text, bool write_length = true);
    void Write(const uint8_t* array, int32_t count, bool write_length = true);
    void Write(const std::vector<uint8_t>& array, bool write_length = true)
    {
        Write(array.data(), static_cast<int32_t>(array.size()), write_length);
    }
    void Write(const NetBuffer& buffer, bool write_length = true)
    {
        Write(buffer.bytes(), buffer.length(), write_length);
    }
};

} // namespace BaseUtil
