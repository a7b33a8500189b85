// Text on a canvas. text_layout.h tells what its settings mean and which quads it gets, text_markup.h its tags.
#pragma once
#include "engine/data/text.h" // everybody who describes such texts needs it
#include "engine/ui/graphic.h"
#include "engine/ui/layout_queue.h"
#include "engine/ui/text_layout.h"

#include <string>

namespace tessel {

class Text : public Graphic, public ILayoutElement {
public:
    virtual const std::u16string& GetText() const { return m_Text; }
    virtual void SetText(std::u16string text) { ChangeShape(m_Text, text); }
    // What templates and clones carry: the text as it was given, for classes whose GetText answers something else.
    virtual const std::u16string& GetSourceText() const { return GetText(); }
    // What is laid out and measured, for classes that turn markup of their own into the engine's.
    virtual const std::u16string& GetShownText() const { return m_Text; }

    Font* GetFont() const { return m_Font.Get(); } // the built-in one at first; without one nothing is drawn
    void SetFont(Font* font) { ChangeShape(m_Font, Ref<Font>(font)); }
    Material* GetFontMaterial() const; // the font's own, unless one was set
    void SetFontMaterial(Material* material) { m_FontMaterial = material; }
    int GetFontSize() const { return m_Settings.m_Look.m_Size; }
    void SetFontSize(int size) { ChangeShape(m_Settings.m_Look.m_Size, size); }
    FontStyle GetStyle() const { return m_Settings.m_Look.m_Style; }
    void SetStyle(FontStyle style) { ChangeLook(m_Settings.m_Look.m_Style, style); }
    bool GetBold() const { return int(GetStyle()) & int(FontStyle::Bold); }
    void SetBold(bool bold) { SetStyle(FontStyle((int(GetStyle()) & int(FontStyle::Italic)) | int(bold))); }
    int GetAlignment() const { return m_Settings.m_Alignment; }
    void SetAlignment(int alignment) { ChangeLook(m_Settings.m_Alignment, alignment); }
    float GetLetterSpacing() const { return m_Settings.m_LetterSpacing; }
    void SetLetterSpacing(float spacing) { ChangeShape(m_Settings.m_LetterSpacing, spacing); }
    bool GetWrap() const { return m_Settings.m_Wrap; }
    void SetWrap(bool wrap) { ChangeShape(m_Settings.m_Wrap, wrap); }
    bool GetTruncate() const { return m_Settings.m_Truncate; }
    void SetTruncate(bool truncate) { ChangeLook(m_Settings.m_Truncate, truncate); }
    bool GetMarkup() const { return m_Settings.m_Markup; }
    void SetMarkup(bool markup) { ChangeShape(m_Settings.m_Markup, markup); }
    int GetMaxVisible() const { return m_Settings.m_MaxVisible; }
    void SetMaxVisible(int count) { ChangeLook(m_Settings.m_MaxVisible, count); }

    TextSettings GetSettings() const;                                   // with the present rectangle and tint
    float GetPreferredWidth() const { return WidthOf(GetShownText()); } // unbroken
    float WidthOf(const std::u16string& text) const;                    // another text, written like this one
    float GetPreferredHeight() const;                                   // at the present width
    Vec2 GetPreferredSize() const override { return {GetPreferredWidth(), GetPreferredHeight()}; }

    const TextLayout& GetLayout(); // up to date
    const std::vector<TextLink>& GetLinks() { return GetLayout().GetLinks(); }
    int FindLink(Vec2 screen, Camera* camera); // its index, or -1

    Texture* MainTexture() const override;

protected:
    void OnPopulate(VertexList& vertices) override; // lays out the shown text

    std::u16string m_Text; // writing it marks nothing

private:
    friend void DescribeText();

    template <class T>
    void ChangeShape(T& field, const T& value)
    {
        if (ChangeLook(field, value))
            SetLayoutDirty();
    }

    Ref<Font> m_Font = Font::Find(Font::kBuiltin);
    Ref<Material> m_FontMaterial;
    TextSettings m_Settings;
    TextLayout m_Layout;
};

class AdvancedText : public Text {}; // callers tell them apart

void DescribeText();

} // namespace tessel
