#include "engine/data/text.h"
#include "engine/testing/ui_test_base.h"
#include "engine/ui/text.h"

namespace tessel {

class TextTest : public UiTest {
protected:
    std::string Lines(std::u16string text, float width)
    {
        m_Text->SetText(text);
        std::string lines;
        for (const TextLine& line : m_Text->GetLines(width))
            lines += ToUtf8(std::u16string_view(text).substr(line.m_Begin, line.m_End - line.m_Begin)) + "|" +
                     NumberText(line.m_Width) + "|";
        return lines;
    }
    Text* m_Text = (new SceneObject("Text"))->Add<Text>();
};

TEST_F(TextTest, LinesBreakInOneFixedWay) // 20 units high: 10 wide, or 20
{
    m_Text->SetFontSize(20);
    struct {
        const char16_t* text;
        float width;
        const char* lines;
    } cases[] = {
        {u"one two three", 0, "one two three|130|"},
        {u"one two three", 80, "one two|70|three|50|"},
        {u"one two three", 70, "one two|70|three|50|"}, // the blank at the end needs no room
        {u"one\n\ntwo", 80, "one|30||0|two|30|"},
        {u"abcdefgh", 50, "abcde|50|fgh|30|"},         // a word longer than the line is cut
        {u"数据ab传输", 50, "数据|40|ab传|40|输|20|"}, // behind wide units
        {u"one a\u00A0b", 60, "one|30|a\u00A0b|40|"},  // never at a no-break blank
        {u"", 50, "|0|"},
        {u"ab", 5, "a|10|b|10|"},
    };
    for (auto& c : cases)
        EXPECT_EQ(Lines(c.text, c.width), c.lines);
    m_Text->SetFontSize(15); // rounded up
    m_Text->SetLetterSpacing(100);
    EXPECT_EQ(Lines(u"abc", 0), "abc|54|");
}

TEST_F(TextTest, PreferredSizesFollowTheRectangle)
{
    auto* rect = m_Text->GetOwner()->Add<UiTransform>();
    m_Text->SetFontSize(20);
    m_Text->SetText(u"one two three");
    rect->SetSizeDelta({80, 10});
    EXPECT_EQ(m_Text->GetPreferredWidth(), 130);
    EXPECT_EQ(m_Text->GetPreferredHeight(), 48);
    m_Text->SetTruncate(true); // one line stays, however low the rectangle is
    EXPECT_EQ(m_Text->GetShownLines().size(), 1u);
    rect->SetSizeDelta({80, 50});
    EXPECT_EQ(m_Text->GetShownLines().size(), 2u);
    m_Text->SetWrap(false);
    EXPECT_EQ(m_Text->GetPreferredHeight(), 24);
}

} // namespace tessel
