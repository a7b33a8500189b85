/*
 * Pins down where the reader stops and what it returns, with tables of small texts. Each case
 * checks the token or number together with the offset, since a right token with a wrong offset
 * would spoil the next read. A last test goes on reading after the text has ended.
 */
#include "src/resource/manifest/token_reader.h"

#include <gtest/gtest.h>

namespace {

// One read from the start of `text`; `offset` is the position expected afterwards, behind the
// stop.
struct TextCase {
    const char* name;
    std::string_view text;
    char stop;
    std::string_view token;
    size_t offset;
};
class ReadUntil : public testing::TestWithParam<TextCase> {};

TEST_P(ReadUntil, StopsAndGoesBehindTheStop)
{
    TokenReader in(GetParam().text);
    EXPECT_EQ(in.ReadUntil(GetParam().stop), GetParam().token);
    EXPECT_EQ(in.Offset(), GetParam().offset);
}
// The carriage return cases keep the pairing rule: one before a line feed goes, two stay, and of
// three two stay. As a stop it means the line feed, so "a\rb" is read whole. A text that ends
// without a stop gives its size plus one, as in "End" with 3 for two characters.
INSTANTIATE_TEST_SUITE_P(
    Texts, ReadUntil,
    testing::Values(TextCase{"Stop", "ab|cd", '|', "ab", 3}, TextCase{"LineEndFirst", "ab\nc|", '|', "ab", 3},
                    TextCase{"CrLf", "ab\r\nc", '|', "ab", 4}, TextCase{"TwoCr", "ab\r\r\nc", '|', "ab\r\r", 5},
                    TextCase{"ThreeCr", "a\r\r\r\n", '|', "a\r\r", 5}, TextCase{"CrInside", "a\rb\n", '|', "a\rb", 4},
                    TextCase{"CrIsNoStop", "a\rb\n", '\r', "a\rb", 4}, TextCase{"OnlyCrLf", "\r\n", '|', "", 2},
                    TextCase{"End", "ab", '|', "ab", 3}, TextCase{"Empty", "", '|', "", 1}),
    [](const auto& c) { return c.param.name; });

// Like the text cases, but with the number expected; 0 stands for zero as well as for what is no
// number.
struct NumberCase {
    const char* name;
    std::string_view text;
    int32_t number;
    size_t offset;
};
class ReadIntUntil : public testing::TestWithParam<NumberCase> {};

// The stop is a colon, so line feeds are blanks here and do not end the number.
TEST_P(ReadIntUntil, PassesLineFeedsAndTakesBlanks)
{
    TokenReader in(GetParam().text);
    EXPECT_EQ(in.ReadIntUntil(':'), GetParam().number);
    EXPECT_EQ(in.Offset(), GetParam().offset);
}
// "TooLarge" is one above the highest value and gives 0, while "Smallest" is the lowest that still
// fits. Failed numbers are passed over as well: "12a:" leaves the offset at 4, so the next read
// starts behind the colon.
INSTANTIATE_TEST_SUITE_P(Numbers, ReadIntUntil,
                         testing::Values(NumberCase{"Plain", "12:3", 12, 3},
                                         NumberCase{"AfterALineFeed", "\n 12\r:", 12, 6},
                                         NumberCase{"Zeros", "00:", 0, 3}, NumberCase{"Plus", "+5:", 5, 3},
                                         NumberCase{"Minus", "-5:", -5, 3}, NumberCase{"PlusMinus", "+-5:", 0, 4},
                                         NumberCase{"Word", "12a:", 0, 4}, NumberCase{"TooLarge", "2147483648:", 0, 11},
                                         NumberCase{"Smallest", "-2147483648:", INT32_MIN, 12},
                                         NumberCase{"Empty", ":", 0, 1}, NumberCase{"Blank", "  :", 0, 3},
                                         NumberCase{"End", "7", 7, 2}, NumberCase{"Nothing", "", 0, 1}),
                         [](const auto& c) { return c.param.name; });

// After "a" the offset is 2, past the size of 1, which counts as the end of a line. Further reads
// must stay harmless, as must a reader that starts at 100 in a text of three characters.
TEST(TokenReader, PastTheEndEverythingIsEmpty)
{
    TokenReader in("a");
    in.ReadUntil();
    EXPECT_TRUE(in.LineEnded());
    EXPECT_EQ(in.ReadUntil(), "");
    EXPECT_EQ(in.ReadIntUntil('\n'), 0);
    EXPECT_EQ(in.Left(), 0u);
    EXPECT_EQ(TokenReader("abc", 100).ReadUntil(), "");
}

} // namespace
