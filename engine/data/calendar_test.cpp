/*
 * Checks month lengths, and that Parse takes back what Format writes but refuses near misses.
 */
#include "engine/data/calendar.h"

#include "engine/data/text.h"

#include <gtest/gtest.h>

namespace tessel {
namespace {

TEST(Calendar, KnowsLeapYears)
{
    // 2000 divides by 400 and is a leap year; 1900 divides only by 100 and is not.
    EXPECT_EQ(Calendar::DaysInMonth(2000, 2), 29);
    EXPECT_EQ(Calendar::DaysInMonth(1900, 2), 28);
    EXPECT_EQ(Calendar::DaysInMonth(2023, 12), 31);
    EXPECT_EQ(Calendar::DaysInMonth(2023, 13), 0);
}

TEST(Calendar, ReadsWhatFormatWrites)
{
    for (const char* text : {"0001-01-01 00:00:00", "1969-12-31 23:59:59", "2024-02-29 07:08:09"})
        EXPECT_EQ(Format("{0:yyyy-MM-dd HH:mm:ss}", Calendar::Parse(text).value()), text);
    // "-1" keeps the length right, so only the digit check catches it; the trailing blank fails by
    // length.
    for (const char* text : {"", "2023-02-29 00:00:00", "2023-00-10 00:00:00", "2023-01-01 24:00:00",
                             "2023-01-01 -1:00:00", "2023-01-01", "2023-01-01 00:00:00 ", "0000-01-01 00:00:00"})
        EXPECT_FALSE(Calendar::Parse(text)) << text;
}

} // namespace
} // namespace tessel
