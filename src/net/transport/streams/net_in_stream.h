// Reads values from a NetBuffer. What goes past its length throws std::out_of_range and leaves the position before the
// value.
#pragma once
#include "src/net/transport/streams/net_stream_base.h"

#include <cstring>
#include <string>
#include <type_traits>
#include <vector>

namespace BaseUtil {

class NetInStream : public NetStreamBase {
public:
    explicit NetInStream(NetBuffer& buffer) : NetStreamBase(buffer) {}

    int32_t Skip(int32_t count) // a negative count is refused too: lengths come from the peer
    {
        if (count < 0 || BytesLeft() < count)
            OutOfRange(count);
        m_offset += count;
        return count;
    }

    template <class T>
    requires std::is_arithmetic_v<T>
    void Read(T& value) { value = Decode<T>(Take(sizeof(T))); }
    template <class T>
    requires std::is_arithmetic_v<T> T Peek()
    const // does not move
    {
        if (BytesLeft() < int32_t(sizeof(T)))
            OutOfRange(sizeof(T));
        return Decode<T>(m_buffer.bytes() + m_offset);
    }

    // Without a length an int32 length is read first; it stays read when the rest fails.
    void Read(std::string& text) { Read(text, Length()); }
    void Read(std::string& text, int32_t length); // invalid UTF-8 becomes U+FFFD
    void Read(std::vector<uint8_t>& array) { Read(array, Length()); }
    void Read(std::vector<uint8_t>& array, int32_t length); // a longer array keeps its size and its other bytes
    void Read(NetBuffer& buffer) { Read(buffer, Length()); }
    void Read(NetBuffer& buffer, int32_t length); // replaces its content

private:
    template <class T>
    static T Decode(const uint8_t* from)
    {
        if constexpr (std::is_same_v<T, bool>)
            return *from != 0;
        T value;
        std::memcpy(&value, from, sizeof(T));
        return value;
    }
    const uint8_t* Take(int32_t count)
    {
        Skip(count);
        return m_buffer.bytes() + m_offset - count;
    }
    int32_t Length()
    {
        int32_t length = 0;
        Read(length);
        return length;
    }
};

} // namespace BaseUtil
