/*
 * Converts digests and bytes to hexadecimal text and back, appends numbers to texts, and describes
 * the digest and the hexadecimal functions to the engine's type system. Single digits are read by
 * one function that throws; the reader of byte texts turns this into a logged error and no result,
 * while the reader of digests lets it through.
 */
#include "src/base/bytes/string_helper.h"

#include "engine/core/type.h"
#include "engine/data/text.h"
#include "src/base/log/invoked.h"
#include "src/base/log/log_wrapper.h"

#include <charconv>
#include <stdexcept>

bool StringHelper::ToHexString(const MD5UInt& md5UInt, std::string& sb)
{
    sb += md5UInt.ToString();
    return !md5UInt.IsZero();
}

std::string StringHelper::ToHexStringNew(const std::string& bytes, int32_t length)
{
    const size_t wanted = length < 0 ? bytes.size() : size_t(length);
    if (bytes.size() < wanted) {
        // Passed as a function, so the text and the stack are built only if it is called.
        LogWrapper::LogError([&] {
            return tessel::Format("StringHelper.ToHexString, length({0}) larger than bytes\n{1}", length,
                                  BaseUtil::Invoked::Stack());
        });
        return "";
    }
    std::string text;
    text.reserve(wanted * 2);
    // The high half comes first: 0x0A gives "0a". The shift needs the unsigned cast, or 0xFF would
    // become -1 and index outside the digits; the mask yields 0 to 15 either way.
    for (size_t i = 0; i < wanted; ++i)
        for (int digit : {uint8_t(bytes[i]) >> 4, bytes[i] & 15})
            text += "0123456789abcdef"[digit];
    return text;
}

uint8_t StringHelper::HexCharToByte(char c)
{
    if (c >= '0' && c <= '9')
        return uint8_t(c - '0');
    // Setting bit 0x20 maps 'A' to 'F' onto 'a' to 'f' and leaves lower case as it is, so 'F'
    // gives 5 + 10 = 15.
    if (const char lower = char(c | 0x20); lower >= 'a' && lower <= 'f')
        return uint8_t(lower - 'a' + 10);
    throw std::invalid_argument(std::string("char '") + c + "' is not hex format");
}

std::optional<std::string> StringHelper::HexStringToBytes(const std::string& hexString)
{
    // Empty text is no result but also no error, so nothing is logged.
    if (hexString.empty())
        return std::nullopt;
    if (hexString.size() % 2) {
        LogWrapper::LogError("The binary key cannot have an odd number of digits: " + hexString);
        return std::nullopt;
    }
    try {
        std::string bytes(hexString.size() / 2, '\0');
        for (size_t i = 0; i < bytes.size(); ++i)
            bytes[i] = char(HexCharToByte(hexString[2 * i], hexString[2 * i + 1]));
        return bytes;
    } catch (const std::invalid_argument& error) {
        LogWrapper::LogError(std::string(error.what()) + "\n" + BaseUtil::Invoked::Stack());
        return std::nullopt;
    }
}

MD5UInt StringHelper::HexStringToMD5UInt(const std::string& hexString, bool littleEndian)
{
    if (hexString.size() != 32)
        throw std::invalid_argument("string length is not 32");
    // Has to precede the parse, whose result is dereferenced unchecked: 32 proven digits always
    // give a digest.
    for (char c : hexString)
        HexCharToByte(c); // names a character that is no digit
    const MD5UInt digest = *MD5UInt::Parse(hexString);
    // Each half is reversed on its own, and the halves keep their places: "01" and 30 zeros give
    // Low = 1, or 1 << 56 when not little-endian.
    return littleEndian ? digest : MD5UInt(__builtin_bswap64(digest.Low), __builtin_bswap64(digest.High));
}

void StringBuilderExtensions::AppendPositiveNumVal(std::string& sb, uint32_t val)
{
    // Exactly enough for the largest value, 4294967295; no terminator is written.
    char digits[10];
    sb.append(digits, std::to_chars(digits, digits + sizeof digits, val).ptr);
}

void StringBuilderExtensions::AppendPositiveNumVal(std::string& sb, uint16_t val)
{
    // The cast selects the 32-bit overload; without it the function would call itself forever.
    val ? AppendPositiveNumVal(sb, uint32_t(val)) : void(sb += "00");
}

void DescribeStringHelper()
{
    using S = StringHelper;
    tessel::Describe<MD5UInt>("MD5UInt")
        .Data("Low", &MD5UInt::Low)
        .Data("High", &MD5UInt::High)
        .Method(
            "__eq", +[](MD5UInt& a, const MD5UInt& b) { return a == b; });
    // The template arguments pick one overload where a name has several. The default given for the
    // last method repeats the one in the header, so change both together.
    tessel::Describe<S>("StringHelper")
        .Static<std::string, const MD5UInt&>("ToHexString", &S::ToHexString)
        .Static<bool, const MD5UInt&, std::string&>("ToHexString", &S::ToHexString)
        .Static<std::string, const std::string&>("ToHexString", &S::ToHexString)
        .Static("ToHexStringNew", &S::ToHexStringNew)
        .Static<uint8_t, char>("HexCharToByte", &S::HexCharToByte)
        .Static<uint8_t, char, char>("HexCharToByte", &S::HexCharToByte)
        .Static("HexStringToBytes", &S::HexStringToBytes)
        .Static("HexStringToMD5UInt", &S::HexStringToMD5UInt, tessel::Defaults(true));
}
