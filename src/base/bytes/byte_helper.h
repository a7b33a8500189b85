// Numbers into byte arrays, least significant byte first, and bytes as texts.
#pragma once
#include <cstdint>
#include <cstring>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>

namespace BaseUtil {

struct BitConvertNoGC {
    // Answers the offset behind the value. Throws, and writes nothing, when it does not fit. `output`: any array of
    // bytes.
    template <class T, class Bytes>
    requires std::is_arithmetic_v<T>
    static int32_t GetBytes(T value, Bytes&& output, int32_t offset)
    {
        const auto bytes = std::as_writable_bytes(std::span(output));
        if (offset < 0 || bytes.size() < sizeof value || size_t(offset) > bytes.size() - sizeof value)
            throw std::out_of_range("the value does not fit into the bytes");
        std::memcpy(bytes.data() + offset, &value, sizeof value);
        return offset + int32_t(sizeof value);
    }
};

struct ByteHelper {
    static std::string ToHex(uint8_t b);                                       // "0A"
    static std::string ToHex(std::string_view bytes);                          // one after the other
    static std::string ToHex(std::string_view bytes, std::string_view format); // each by a format: "{0,3:X2}"
    // Of a range; throws when it lies outside the bytes.
    static std::string ToHex(std::string_view bytes, int32_t offset, int32_t count, std::string_view format = "{0:X2}");

    static std::string ToStr(std::string_view bytes) { return Utf8ToStr(bytes); }
    static std::string ToStr(std::string_view bytes, int32_t index, int32_t count)
    {
        return Utf8ToStr(bytes, index, count);
    }
    static std::string Utf8ToStr(std::string_view bytes); // invalid sequences become U+FFFD
    static std::string Utf8ToStr(std::string_view bytes, int32_t index, int32_t count);

    // Throws at the first byte that does not fit; those before it are written.
    template <class T, class Bytes>
    requires std::is_integral_v<T>
    static void WriteTo(Bytes&& bytes, int32_t offset, T num)
    {
        for (size_t i = 0; i < sizeof num; ++i)
            BitConvertNoGC::GetBytes(uint8_t(num >> 8 * i), bytes, offset + int32_t(i));
    }

private:
    static std::string_view Range(std::string_view bytes, int32_t offset, int32_t count);
};

} // namespace BaseUtil
