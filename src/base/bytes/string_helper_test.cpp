/*
 * Checks the helpers for hexadecimal text, numbers, random values and the cipher on small inputs
 * with known results. The fixture counts logged errors, which separates failures that are logged
 * from those that throw and from an empty input that is neither.
 */
#include "src/base/bytes/string_helper.h"

#include "src/base/bytes/byte_helper.h"
#include "src/base/bytes/lua_dll.h"
#include "src/base/log/log_helper.h"
#include "src/base/random_helper.h"

#include <gtest/gtest.h>

namespace {

class StringHelperTest : public testing::Test {
protected:
    StringHelperTest()
    {
        BaseUtil::LogHelper::LogError.Add([this](std::string_view) { ++m_Errors; });
    }
    // The handler holds `this`, so it must not stay in the static event after the fixture is gone.
    ~StringHelperTest() override { BaseUtil::LogHelper::LogError.Clear(); }
    int m_Errors = 0;
};

TEST_F(StringHelperTest, DigestsAsTexts)
{
    const std::string text = "01" + std::string(30, '0');
    EXPECT_EQ(StringHelper::ToHexString(MD5UInt(1, 0)), text);
    EXPECT_EQ(StringHelper::HexStringToMD5UInt(text), MD5UInt(1, 0));
    // The reversed first half moves its 1 from the lowest byte to the highest.
    EXPECT_EQ(StringHelper::HexStringToMD5UInt(text, false), MD5UInt(uint64_t(1) << 56, 0));
    std::string sb = "x";
    EXPECT_FALSE(StringHelper::ToHexString(MD5UInt(), sb));
    EXPECT_EQ(sb, "x");
    EXPECT_THROW(StringHelper::HexStringToMD5UInt(text.substr(1)), std::invalid_argument);
    // The length is right here, so it is the digit check that throws.
    EXPECT_THROW(StringHelper::HexStringToMD5UInt(std::string(32, 'g')), std::invalid_argument);
}

TEST_F(StringHelperTest, BytesAsTextsAndBack)
{
    EXPECT_EQ(StringHelper::ToHexStringNew("\x0A\xFF", -1), "0aff");
    // Only the first 16 of the 20 bytes are converted, which makes 32 digits.
    EXPECT_EQ(StringHelper::ToHexString(std::string(20, 'A')), std::string("4141414141414141") + "4141414141414141");
    EXPECT_EQ(StringHelper::HexStringToBytes("0aFF"), "\x0A\xFF");
    EXPECT_EQ(StringHelper::HexStringToBytes(""), std::nullopt);
    EXPECT_EQ(m_Errors, 0);
    EXPECT_EQ(StringHelper::ToHexString(std::string(15, 'A')), "");
    EXPECT_EQ(StringHelper::HexStringToBytes("abc"), std::nullopt);
    EXPECT_EQ(StringHelper::HexStringToBytes("zz"), std::nullopt);
    // One error each for 15 bytes where 16 are needed, an odd number of digits, and a character
    // that is no digit.
    EXPECT_EQ(m_Errors, 3);
}

TEST_F(StringHelperTest, NumbersAppended)
{
    std::string sb;
    // A plain 7 takes the signed overload, and the loop below the 16-bit one, where 0 becomes
    // "00".
    StringBuilderExtensions::AppendPositiveNumVal(sb, 7);
    StringBuilderExtensions::AppendPositiveNumVal(sb, 4294967295u);
    for (uint16_t number : {0, 5, 65535})
        StringBuilderExtensions::AppendPositiveNumVal(sb += ' ', number);
    EXPECT_EQ(sb, "74294967295 00 5 65535");
}

TEST_F(StringHelperTest, NumbersWrittenIntoBytes)
{
    std::string bytes(7, '.');
    // Four bytes from offset 3 end at 7, the size of the buffer; -2 is FE FF FF FF with the lowest
    // byte first.
    EXPECT_EQ(BaseUtil::BitConvertNoGC::GetBytes(-2, bytes, 3), 7);
    EXPECT_EQ(bytes, "...\xFE\xFF\xFF\xFF");
    // The last offset with room for four bytes is 7 - 4 = 3.
    EXPECT_THROW(BaseUtil::BitConvertNoGC::GetBytes(1, bytes, 4), std::out_of_range);
    EXPECT_THROW(BaseUtil::BitConvertNoGC::GetBytes(true, bytes, -1), std::out_of_range);
    EXPECT_EQ(bytes, "...\xFE\xFF\xFF\xFF");
    // An int goes out byte by byte: 02 lands at 5, 01 at 6, and the third byte throws at 7,
    // leaving the first two written.
    EXPECT_THROW(BaseUtil::ByteHelper::WriteTo(bytes, 5, 0x0102), std::out_of_range);
    EXPECT_EQ(bytes, "...\xFE\xFF\x02\x01");
    // A width of 3 pads each pair of digits with a space in front.
    EXPECT_EQ(BaseUtil::ByteHelper::ToHex("\x01\xAB", "{0,3:X2}"), " 01 AB");
    EXPECT_EQ(BaseUtil::ByteHelper::ToHex("xyz", 1, 2), "797A");
    EXPECT_THROW(BaseUtil::ByteHelper::ToHex("xyz", 2, 2), std::out_of_range);
}

TEST_F(StringHelperTest, RandomNumbersStayInTheirRange)
{
    // The upper bound is excluded, so 5 is the only possible result.
    EXPECT_EQ(BaseUtil::RandomHelper::RandomNumber(5, 6), 5);
    for (int i = 0; i < 100; ++i)
        EXPECT_LT(BaseUtil::RandomHelper::RandomNumber(-3, 2), 2);
    EXPECT_NE(BaseUtil::RandomHelper::RandUInt64(), BaseUtil::RandomHelper::RandUInt64());
}

TEST_F(StringHelperTest, TheCipherKeepsToItsWindow)
{
    const std::string plain = "plain text";
    std::string bytes = plain, copy(plain.size(), ' ');
    LuaDLL::encry_encrypt(5, bytes, 2, 6);
    // The window covers indices 2 to 7, "ain te"; "pl" before it and "xt" behind it stay.
    EXPECT_EQ(bytes.substr(0, 2) + bytes.substr(8), "plxt");
    EXPECT_NE(bytes, plain);
    // Reads from 2 and writes to 1, so both offsets are seen to count. `bytes` remains enciphered
    // for the next call.
    LuaDLL::encry_decrypt2(5, bytes.data(), 2, copy.data(), 1, 6);
    EXPECT_EQ(copy, " ain te   ");
    LuaDLL::encry_decrypt(5, bytes, 2, 6);
    EXPECT_EQ(bytes, plain);
    // 8 + 3 = 11 exceeds the ten bytes.
    EXPECT_THROW(LuaDLL::encry_encrypt(5, bytes, 8, 3), std::out_of_range);
}

} // namespace
