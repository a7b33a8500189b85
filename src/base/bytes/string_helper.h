// Hexadecimal texts of digests and bytes, numbers appended to texts without temporary ones, an exact ends-with.
#pragma once
#include "src/base/bytes/md5_uint.h"

#include <optional>
#include <string>
#include <string_view>

// Digits are written in lower case and read in either.
struct StringHelper {
    static std::string ToHexString(const MD5UInt& md5UInt) { return md5UInt.ToString(); } // 32 digits; "" for none
    static bool ToHexString(const MD5UInt& md5UInt, std::string& sb); // false for none: nothing is appended
    static std::string ToHexString(const std::string& bytes) { return ToHexStringNew(bytes, 16); }
    static std::string ToHexStringNew(const std::string& bytes,
                                      int32_t length); // negative: all; "" when there are fewer

    static uint8_t HexCharToByte(char c); // throws when it is no digit
    static uint8_t HexCharToByte(char h, char l) { return uint8_t(HexCharToByte(h) << 4 | HexCharToByte(l)); }
    static std::optional<std::string>
    HexStringToBytes(const std::string& hexString); // none for an empty or faulty text
    static MD5UInt HexStringToMD5UInt(const std::string& hexString,
                                      bool littleEndian = true); // throws unless 32 digits
};

struct StringBuilderExtensions {
    static void Release(std::string& sb) { std::string().swap(sb); } // gives the memory back
    static void AppendPositiveNumVal(std::string& sb, int32_t val) { AppendPositiveNumVal(sb, uint32_t(val)); }
    static void AppendPositiveNumVal(std::string& sb, uint32_t val);
    static void AppendPositiveNumVal(std::string& sb, uint16_t val); // 0 is written as "00"
};

struct StringEx {
    static bool EndsWithSoft(std::string_view act, std::string_view patter) { return act.ends_with(patter); }
};

void DescribeStringHelper();
