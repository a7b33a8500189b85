/*
 * Runs tables of short texts in several scripts through RoomOf and FindLineBreaks. Expected rooms
 * have one digit per UTF-16 unit, and expected breaks are unit positions, so a letter outside the
 * basic plane counts as two in both.
 */
#include "engine/data/letters.h"

#include <gtest/gtest.h>

namespace tessel {

TEST(Letters, TakeTheRoomThatUnicodeGivesThem)
{
    struct {
        const char16_t* text;
        const char* rooms; // of each unit: 0, 1 or 2 halves
    } cases[] = {
        {u"aé ñ\u00A0ệđ«…", "111111111"}, {u"e\u0301\u200Da\u00AD", "10010"},
        {u"数、が한！", "22222"},         {u"\u1112\u1161\u11AB", "200"}, // one syllable in its parts
        {u"😀👍\U0001F3FDx", "2020001"},    {u"ไป่", "110"},
        {u"\U0001D49C\xD83D", "101"},
    };
    for (auto& c : cases) {
        std::string rooms;
        const std::u16string_view text = c.text;
        // Second halves are written as 0 directly: LetterAt gives 0 for them, which RoomOf would
        // count as Half. An emoji thus reads "20".
        for (size_t i = 0; i < text.size(); ++i)
            rooms += IsSecondHalf(text, i) ? '0' : char('0' + int(RoomOf(LetterAt(text, i))));
        EXPECT_EQ(rooms, c.rooms);
    }
}

TEST(Letters, LinesBreakOnlyWhereUnicodeAllowsIt)
{
    // In the second row the no-break space holds the number together, so the only break is at 7,
    // before the euro sign. The Chinese row has none at 2 or 4, since a comma or full stop may not
    // begin a line. A skin tone stays with its thumb, hence 4 and not 2.
    const std::pair<const char16_t*, std::vector<size_t>> cases[] = {{u"informação é así", {11, 13}},
                                                                     {u"10\u00A0000 €", {7}},
                                                                     {u"Quoi ? oui", {7}},
                                                                     {u"tiếng Việt", {6}},
                                                                     {u"数据，好。x", {1, 3, 5}},
                                                                     {u"한국어 글", {1, 2, 4}},
                                                                     {u"well-known", {5}},
                                                                     {u"e\u0301te\u0301", {}},
                                                                     {u"👍\U0001F3FD👍", {4}},
                                                                     {u"ไปบ้าน", {2}}, // by its dictionary
                                                                     {u"", {}}};
    for (const auto& [text, breaks] : cases)
        EXPECT_EQ(FindLineBreaks(text), breaks) << breaks.size();
}

} // namespace tessel
