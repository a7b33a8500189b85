/*
 * Checks a Text through what it lays out: line breaks and widths, preferred sizes, the order and
 * place of quads, soft hyphens and links. The tests share a fixture with one text object, and
 * Lines spells a layout out as a string, so that a case fits in a table row. The expected numbers
 * rest on advances of half the font size for narrow letters and the whole size for wide ones, and
 * on lines of 1.2 font sizes.
 */
#include "engine/data/text.h"
#include "engine/testing/ui_test_base.h"
#include "engine/ui/text.h"

namespace tessel {

class TextTest : public UiTest {
protected:
    // Writes each line as its units, a bar, its width and a bar. The ends of a line index the raw
    // text, so tags inside it appear in the result.
    std::string Lines(std::u16string text, float width)
    {
        m_Text->SetText(text);
        m_Rect->SetSizeDelta({width, 100});
        std::string lines;
        for (const TextLine& line : m_Text->GetLayout().GetLines())
            lines += ToUtf8(std::u16string_view(text).substr(line.m_Begin, line.m_End - line.m_Begin)) + "|" +
                     NumberText(line.m_Width) + "|";
        return lines;
    }
    // Members are initialised in the order of their declaration, and m_Rect asks m_Text for its
    // owner: keep this order.
    Text* m_Text = (new SceneObject("Text"))->Add<Text>();
    UiTransform* m_Rect = m_Text->GetOwner()->Add<UiTransform>();
};

TEST_F(TextTest, LinesBreakInOneFixedWay) // 20 units high: 10 wide, or 20
{
    m_Text->SetFontSize(20);
    // "one two three" is 13 units of 10, hence 130. A width of 0 does not wrap: the 17 units of
    // the row with unknown tags stay on one line of 170. In the last row a line keeps one letter
    // even where that is too wide.
    struct {
        const char16_t* text;
        float width;
        const char* lines;
    } cases[] = {
        {u"one two three", 0, "one two three|130|"},
        {u"one two three", 80, "one two|70|three|50|"},
        {u"one two three", 70, "one two|70|three|50|"}, // the blank at the end needs no room
        {u"one\n\ntwo", 80, "one|30||0|two|30|"},
        {u"abcdefgh", 50, "abcde|50|fgh|30|"},          // a word longer than the line is cut
        {u"数据ab传输", 50, "数据|40|ab传|40|输|20|"},  // behind wide units
        {u"one a\u00A0b", 60, "one|30|a\u00A0b|30|"},   // never at a no-break blank
        {u"a\U0001F600", 25, "a|10|\U0001F600|20|"},    // nor inside a pair
        {u"informação é", 110, "informação|100|é|10|"}, // nor inside a word, whatever letters it has
        {u"in<b>formac\u0327a\u0303o</b> e\u0301", 110, "in<b>formac\u0327a\u0303o|100|e\u0301|10|"},
        {u"e\u0301e\u0301e\u0301", 20, "e\u0301e\u0301|20|e\u0301|10|"}, // nor before an accent, where it is cut
        {u"한국어，글", 60, "한국|40|어，글|60|"},                       // no sign begins a line
        {u"<b>one</b> <size=40>two", 80, "<b>one|30|<size=40>two|60|"},
        {u"<u>a<color=red><b", 0, "<u>a<color=red><b|170|"},      // unknown tags are text
        {u"in\u00ADfor\u00ADmed", 0, "in\u00ADfor\u00ADmed|80|"}, // a soft hyphen shows only where it ends a line
        {u"in\u00ADfor\u00ADmed", 60, "in\u00ADfor\u00AD|60|med|30|"},
        {u"in\u00ADfor\u00ADmed", 50, "in\u00AD|30|for\u00AD|40|med|30|"}, // and needs room there
        {u"", 50, "|0|"},
        {u"ab", 5, "a|10|b|10|"},
    };
    for (auto& c : cases)
        EXPECT_EQ(Lines(c.text, c.width), c.lines);
    // An advance of 7.5 becomes 8, and the spacing of 15 stands behind two of the three letters: 3
    // * 8 + 2 * 15 = 54.
    m_Text->SetFontSize(15); // rounded up
    m_Text->SetLetterSpacing(100);
    EXPECT_EQ(Lines(u"abc", 0), "abc|54|");
}

TEST_F(TextTest, PreferredSizesFollowTheRectangle)
{
    m_Text->SetFontSize(20);
    m_Text->SetText(u"one two three");
    m_Rect->SetSizeDelta({80, 10});
    // The width of the unbroken text, though the rectangle has 80. The height below is that of two
    // lines of 24, though the rectangle has 10.
    EXPECT_EQ(m_Text->GetPreferredWidth(), 130);
    EXPECT_EQ(m_Text->GetPreferredHeight(), 48);
    m_Text->SetTruncate(true); // one line stays, however low the rectangle is
    EXPECT_EQ(m_Text->GetLayout().GetLines().size(), 1u);
    // 50 has room for both lines, which need 48.
    m_Rect->SetSizeDelta({80, 50});
    EXPECT_EQ(m_Text->GetLayout().GetLines().size(), 2u);
    m_Text->SetWrap(false);
    EXPECT_EQ(m_Text->GetPreferredHeight(), 24);
}

TEST_F(TextTest, LettersGetQuadsInOrderAndMarksAfterThem)
{
    m_Text->SetFontSize(20);
    m_Text->SetTint({1, 1, 1, 0.2f});
    m_Text->SetText(
        u"a <quad material=1 size=30 width=1 /><color=#FF0000>b</color>\nc<quad material=2 size=8 width=1/>");
    std::string quads;
    for (const Glyph& glyph : m_Text->GetLayout().GetGlyphs())
        quads += glyph.m_Quad < 0 ? "" : std::to_string(glyph.m_Quad);
    // In text order: a has quad 0, the first mark 3, b 1, c 2 and the last mark 4, since the three
    // letters come before the marks.
    EXPECT_EQ(quads, "03124");
    const VertexList& vertices = m_Text->GetVertices();
    ASSERT_EQ(vertices.Count(), 20);
    // The rectangle reaches from -50 to 50. The letter a and the blank take 20, so the mark begins
    // at -30 and b at 0; it hangs from 50 down to 20.
    EXPECT_EQ(vertices.GetQuad(3)[0].m_Position, Vec3(-30, 50, 0));
    EXPECT_EQ(vertices.GetQuad(3)[2].m_Position, Vec3(0, 20, 0));
    EXPECT_EQ(vertices.GetQuad(1)[0].m_Position.x, 0);
    // The tag's red takes the tint's alpha: 0.2 * 255 = 51.
    EXPECT_EQ(vertices.GetQuad(1)[0].m_Color, Color32(255, 0, 0, 51));

    m_Text->SetTruncate(true); // the second line goes, and its mark stays empty
    // Lines of 30 and 24 do not fit in 40. Without c there remain a, b and two marks.
    m_Rect->SetSizeDelta({100, 40});
    Engine::RunFrame();
    ASSERT_EQ(vertices.QuadCount(), 4);
    EXPECT_EQ(vertices.GetQuad(3)[0].m_Position, vertices.GetQuad(3)[2].m_Position);
    // The letter a and the blank use up both places, so b goes too; one letter and two marks make
    // three quads.
    m_Text->SetMaxVisible(2);
    Engine::RunFrame();
    EXPECT_EQ(vertices.QuadCount(), 3);
    m_Text->SetFont(nullptr);
    Engine::RunFrame();
    EXPECT_EQ(vertices.Count(), 0);
}

TEST_F(TextTest, ASoftHyphenIsDrawnOnlyAtTheEndOfALine)
{
    m_Text->SetFontSize(20);
    EXPECT_EQ(Lines(u"in\u00ADfor\u00ADmed", 60), "in\u00ADfor\u00AD|60|med|30|");
    const VertexList& vertices = m_Text->GetVertices();
    ASSERT_EQ(vertices.QuadCount(), 10);
    // A text's quad begins at the top left and goes on to the top right, so corners 0 and 1 span
    // its width. Quads 2 and 6 are the two hyphens.
    const auto widthOf = [&](int quad) {
        return vertices.GetQuad(quad)[1].m_Position.x - vertices.GetQuad(quad)[0].m_Position.x;
    };
    EXPECT_EQ(widthOf(2), 0);
    EXPECT_EQ(widthOf(6), 10);
}

TEST_F(TextTest, ALinkIsFoundOnEachOfItsLines)
{
    m_Text->SetFontSize(20);
    // The text breaks behind "two". On the upper line "one" covers -50 to -20 and "two" -10 to 20;
    // below, "three" covers -50 to 0 and x begins at 10. The points at -15 and 15 therefore hit a
    // blank and a letter outside both links.
    m_Text->SetText(u"<link=a>one</link> <link=\"b\">two three</link> x");
    EXPECT_EQ(m_Text->FindLink({-45, 40}, nullptr), 0);
    EXPECT_EQ(m_Text->FindLink({-15, 40}, nullptr), -1);
    EXPECT_EQ(m_Text->FindLink({-5, 40}, nullptr), 1);
    EXPECT_EQ(m_Text->FindLink({-45, 10}, nullptr), 1);
    EXPECT_EQ(m_Text->FindLink({15, 10}, nullptr), -1);
    EXPECT_EQ(m_Text->GetLinks()[1].m_Id, "b");
}

} // namespace tessel
