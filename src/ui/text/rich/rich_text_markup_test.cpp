/*
 * Checks the hand-written scans against regular expressions: both run over the same random texts
 * and must give equal tags, with names and bodies compared by content.
 */
#include "src/ui/text/rich/rich_text_markup.h"

#include "engine/data/text.h"
#include "src/ui/text/rich/reference_patterns.h"

#include <gtest/gtest.h>

using namespace RichTextMarkup;

namespace {

// A group number of 0 stands for no such part and gives an empty view.
std::vector<Tag> Matches(const tessel::Pattern& pattern, std::u16string_view text, int name, int body)
{
    std::vector<Tag> tags;
    for (const auto& match : pattern.FindAll(text))
        tags.push_back(
            {match[0].m_Begin, match[0].m_End, name ? match[name].In(text) : u"", body ? match[body].In(text) : u""});
    return tags;
}

} // namespace

TEST(RichTextMarkupTest, TheScansFindWhatThePatternsFind)
{
    const ReferencePatterns patterns;
    // A fixed seed, so that the generator gives the same numbers on the next run.
    std::mt19937 random(1);
    // Counted because two empty lists are equal too.
    size_t found[4] = {};
    for (int round = 0; round < 10000; ++round) {
        const std::u16string text = RandomMarkup(random);
        SCOPED_TRACE(tessel::ToUtf8(text));
        const std::vector<Tag> scans[] = {FindSprites(text), FindPlaceholders(text), FindLinks(text),
                                          FindAnimations(text)};
        // Group 3 is the bare number; group 2 around it would bring " size=" along.
        ASSERT_EQ(scans[0], Matches(patterns.s_InputImageRegex, text, 1, 3));
        ASSERT_EQ(scans[1], Matches(patterns.s_ImageRegex, text, 0, 0));
        ASSERT_EQ(scans[2], Matches(patterns.s_HrefRegex, text, 1, 2));
        ASSERT_EQ(scans[3], Matches(patterns.s_AnimationRegex, text, 1, 2));
        ASSERT_EQ(PureText(text), patterns.s_SizeRegex.RemoveFrom(patterns.s_ColorRegex.RemoveFrom(text)));
        for (int kind = 0; kind < 4; ++kind)
            found[kind] += scans[kind].size();
    }
    for (size_t count : found) // the texts are worth the trouble
        EXPECT_GT(count, 500u);
}
