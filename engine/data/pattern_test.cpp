/*
 * Checks groups and their positions, lone surrogates, faulty patterns and searches that would take
 * too long.
 */
#include "engine/data/pattern.h"

#include <gtest/gtest.h>

namespace tessel {

TEST(PatternTest, GivesGroupsInUnits)
{
    // The emoji takes two units, so the first tag begins at 2. The second tag has no "=x", so its
    // group 1 is empty.
    const std::u16string text = u"\U0001F600<a=x>1\n2</a><a>3</a>";
    const auto matches = Pattern::Compile(u"<a(=\\w)?>(.*?)</a>", Pattern::SingleLine)->FindAll(text);
    ASSERT_EQ(matches.size(), 2u);
    EXPECT_EQ(matches[0][0].m_Begin, 2u);
    EXPECT_EQ(matches[0][2].In(text), u"1\n2");
    EXPECT_EQ(matches[1][1].In(text), u"");
    EXPECT_EQ(Pattern::Compile(u"</?a.*?>")->RemoveFrom(text), u"\U0001F6001\n23");
}

TEST(PatternTest, KnowsLoneSurrogatesAndLettersOfEveryScript)
{
    EXPECT_TRUE(Pattern::Compile(u"\\p{Cs}")->IsFoundIn(std::u16string(1, 0xD83D)));
    EXPECT_FALSE(Pattern::Compile(u"[^\\w]")->IsFoundIn(u"a数я"));
    EXPECT_FALSE(Pattern::Compile(u"a")->IsFoundIn({}));
}

TEST(PatternTest, AFaultyPatternIsAResultAndAnEndlessSearchEnds)
{
    std::string reason;
    EXPECT_FALSE(Pattern::Compile(u"(a", Pattern::None, &reason));
    EXPECT_NE(reason.find("PAREN"), std::string::npos);
    // Sixty letters can be split into runs in 2^59 ways, and without a "b" each would be tried in
    // vain.
    EXPECT_FALSE(Pattern::Compile(u"(a+)+b")->IsFoundIn(std::u16string(60, u'a')));
}

} // namespace tessel
