/*
 * Turns bytes, or a checked part of them, into hexadecimal or UTF-8 text; the forms with an offset
 * cut their part out first and pass it to the plain ones.
 */
#include "src/base/bytes/byte_helper.h"

#include "engine/data/text.h"

namespace BaseUtil {

std::string_view ByteHelper::Range(std::string_view bytes, int32_t offset, int32_t count)
{
    // Signs are tested first, as a negative number would become a huge size_t. An empty range
    // right at the end is allowed.
    if (offset < 0 || count < 0 || size_t(offset) + size_t(count) > bytes.size())
        throw std::out_of_range("the range lies outside the bytes");
    return bytes.substr(offset, count);
}

std::string ByteHelper::ToHex(uint8_t b)
{
    return ToHex(std::string_view(reinterpret_cast<const char*>(&b), 1));
}
std::string ByteHelper::ToHex(std::string_view bytes)
{
    return ToHex(bytes, "{0:X2}");
}

std::string ByteHelper::ToHex(std::string_view bytes, std::string_view format)
{
    std::string text;
    // Without the cast a signed char would hand 0xFF to the format as -1.
    for (char byte : bytes)
        text += tessel::Format(format, uint8_t(byte));
    return text;
}

std::string ByteHelper::ToHex(std::string_view bytes, int32_t offset, int32_t count, std::string_view format)
{
    return ToHex(Range(bytes, offset, count), format);
}

std::string ByteHelper::Utf8ToStr(std::string_view bytes)
{
    return tessel::ToUtf8(tessel::ToUtf16(bytes));
}
std::string ByteHelper::Utf8ToStr(std::string_view bytes, int32_t index, int32_t count)
{
    return Utf8ToStr(Range(bytes, index, count));
}

} // namespace BaseUtil
