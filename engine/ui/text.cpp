/*
 * Connects a text's settings, font and material with the layout that makes its quads. A rebuild
 * runs OnPopulate, which lays out the shown text and copies the vertices; GetLayout forces a
 * pending rebuild first, so links and boxes fit the present text. The stored settings lack the
 * rectangle and the tint, which GetSettings adds at the moment of use.
 */
#include "engine/ui/text.h"

namespace tessel {

Material* Text::GetFontMaterial() const
{
    // A material that was set goes before the font's own; with neither there is none, and then no
    // main texture either.
    return m_FontMaterial ? m_FontMaterial.Get() : m_Font ? m_Font->GetMaterial() : nullptr;
}

Texture* Text::MainTexture() const
{
    const Material* material = GetFontMaterial();
    return material ? material->GetMainTexture() : nullptr;
}

TextSettings Text::GetSettings() const
{
    TextSettings settings = m_Settings;
    settings.m_Rect = GetLocalRect();
    settings.m_Look.m_Color = GetTint();
    return settings;
}

float Text::WidthOf(const std::u16string& text) const
{
    // The stored settings are enough here: an unbroken width depends neither on the rectangle nor
    // on the tint.
    return TextLayout::PreferredWidth(text, m_Settings);
}

float Text::GetPreferredHeight() const
{
    return TextLayout::PreferredHeight(GetShownText(), GetSettings());
}

void Text::OnPopulate(VertexList& vertices)
{
    // Without a font an empty text is laid out, which also clears the quads and links of the one
    // before.
    m_Layout.Populate(m_Font ? GetShownText() : std::u16string_view(), GetSettings());
    vertices = m_Layout.GetVertices();
}

const TextLayout& Text::GetLayout()
{
    RebuildIfDirty();
    return m_Layout;
}

int Text::FindLink(Vec2 screen, Camera* camera)
{
    const auto point = ScreenToLocal(GetTransform()->Place(), screen, camera);
    // Has to come before m_Layout is read below, because it brings the layout up to date.
    const std::vector<TextLink>& links = GetLinks();
    // Without a point on the text's plane the loop does not start and the answer is -1. A link
    // broken over several lines has a box on each, and where boxes overlap the first link wins.
    for (size_t i = 0; point && i < links.size(); ++i)
        for (const Rect& box : m_Layout.BoxesOf(links[i].m_Begin, links[i].m_End))
            if (box.Contains(*point))
                return int(i);
    return -1;
}

void DescribeText()
{
    DescribeFont();
    Describe<Text, Graphic>("Text")
        .Property("Text", &Text::GetText, &Text::SetText)
        .Stored("SourceText", &Text::GetSourceText, &Text::SetText)
        .Stored("Font", &Text::GetFont, &Text::SetFont)
        .Property("FontMaterial", &Text::GetFontMaterial, &Text::SetFontMaterial)
        .Data("m_FontMaterial", &Text::m_FontMaterial) // a clone takes the one that was set, not the font's
        .Stored("FontSize", &Text::GetFontSize, &Text::SetFontSize)
        .Stored("Style", &Text::GetStyle, &Text::SetStyle)
        .Property("Bold", &Text::GetBold, &Text::SetBold)
        .Stored("Alignment", &Text::GetAlignment, &Text::SetAlignment) // 0 upper left, 1 upper centre … 8 lower right
        .Stored("LetterSpacing", &Text::GetLetterSpacing, &Text::SetLetterSpacing)
        .Stored("Wrap", &Text::GetWrap, &Text::SetWrap)
        .Stored("Truncate", &Text::GetTruncate, &Text::SetTruncate)
        .Stored("Markup", &Text::GetMarkup, &Text::SetMarkup) // <color=#RRGGBB> <size=n> <b> <i> <link=id>, each closed
        .Stored("MaxVisible", &Text::GetMaxVisible, &Text::SetMaxVisible)
        .Property("PreferredWidth", &Text::GetPreferredWidth)
        .Property("PreferredHeight", &Text::GetPreferredHeight);
    Describe<AdvancedText, Text>("AdvancedText");
}

} // namespace tessel
