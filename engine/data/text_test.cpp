/*
 * Checks text formatting, UTF-8 and UTF-16 conversion and calendar arithmetic against literal
 * results. The three areas are tested apart and share no state. Faulty input counts as much as
 * good input: a bad pattern comes back unchanged, and invalid text turns into replacement
 * characters.
 */
#include "engine/data/text.h"

#include <gtest/gtest.h>

namespace tessel {
namespace {

TEST(Format, FillsPlaceholders)
{
    const DateTime time{DateTime::kUnixEpoch + 1'583'020'805'067LL * 10'000}; // 2020-03-01 00:00:05.067
    // 2.25 is exact in binary, so F1 meets a true tie here and must give 2.2, not 2.3.
    EXPECT_EQ(Format("{0} {1:00} {2:F1}%", "a", 7, 2.25), "a 07 2.2%");
    EXPECT_EQ(Format("{0:HH:mm:ss.fff} {0:yyyyMMdd_HHmmss}", time), "00:00:05.067 20200301_000005");
    EXPECT_EQ(Format("{1}|{0,4}|{0,-4}|{{}}", 5, true), "True|   5|5   |{}");
    EXPECT_EQ(Format("{0:P0} {1:X2} {2:D4} {3:N0} {4:0.##} {4:#,##0.0}", 0.5, 10, -7, 1234567, 1234.5),
              "50% 0A -0007 1,234,567 1234.5 1,234.5");
    EXPECT_EQ(Format("{0} {1} {2}", 0.1f, 1.0, 1e30), "0.1 1 1E+30");
}

TEST(Format, AFaultyPatternGivesItsRawText)
{
    for (const char* pattern : {"{1}", "{0", "a } b", "{x}", "{0,999999999}", "{-1}", "{}", "{99999999999}"})
        EXPECT_EQ(Format(pattern, 1), pattern);
}

TEST(Text, EncodingsReplaceWhatIsInvalid)
{
    const std::string good = "a\xc3\xa4\xe4\xbd\xa0\xf0\x9f\x98\x80";
    EXPECT_EQ(ToUtf16(good), u"a\u00e4\u4f60\U0001f600");
    EXPECT_EQ(ToUtf8(ToUtf16(good)), good);
    // One U+FFFD for each bad byte: one for ff, two for c0 80, two for the cut-off e4 bd. The
    // literal is split after ff because the letter a would be read as a further hex digit.
    EXPECT_EQ(ToUtf16("\xff"
                      "a\xc0\x80"
                      "\xe4\xbd"),
              u"\ufffd"
              u"a\ufffd\ufffd\ufffd\ufffd");
    EXPECT_EQ(ToUtf8(std::u16string(1, char16_t(0xd800)) + u"x"), "\xef\xbf\xbdx");
}

TEST(DateTime, KnowsTheCalendar)
{
    struct Case {
        int64_t seconds;
        int year, month, day, weekday;
    };
    // Weekdays count from Sunday as 0, so Thursday is 4. The last case is the final second of its
    // year.
    for (auto c : {Case{0, 1970, 1, 1, 4}, Case{951'782'400, 2000, 2, 29, 2}, Case{4'102'444'799, 2099, 12, 31, 4}}) {
        auto time = DateTime::FromUnixMilliseconds(c.seconds * 1000);
        auto date = time.GetDate();
        EXPECT_EQ(date.m_Year, c.year);
        EXPECT_EQ(date.m_Month, c.month);
        EXPECT_EQ(date.m_Day, c.day);
        EXPECT_EQ(time.DayOfWeek(), c.weekday);
    }
    EXPECT_EQ(DateTime{0}.GetDate().m_Year, 1);
}

} // namespace
} // namespace tessel
