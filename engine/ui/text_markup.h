// Reads the tags of a text, in one linear scan:
//
//   <color=#RRGGBB> <color=#RRGGBBAA> <size=n> <b> <i> <link=id>, each with its closing tag; what is left open holds to
//   the end. <quad material=n size=s width=w /> is a mark: it keeps a room of s·w by s free. Anything else is text.
#pragma once
#include "engine/core/geometry.h"
#include "engine/ui/font.h"

#include <string_view>
#include <vector>

namespace tessel {

struct TextLook {
    Color32 m_Color{255, 255, 255};
    int m_Size = 14;
    FontStyle m_Style = FontStyle::Normal;
};

struct TextLink {
    std::string m_Id;
    size_t m_Begin = 0, m_End = 0; // the units between its tags
};

struct MarkedText {
    static constexpr float kLineHeight = 1.2f; // in font sizes

    enum class Kind : uint8_t {
        Hidden,
        LineFeed,
        Blank,
        Letter,
        Mark
    }; // of a mark: its first unit; the rest is hidden
    struct Unit {
        Kind m_Kind = Kind::Hidden;
        float m_Width = 0, m_Height = 0; // a letter without width lies over the one before it
        TextLook m_Look;
    };

    static MarkedText Read(std::u16string_view text, const TextLook& look, bool withTags);

    std::vector<Unit> m_Units; // one for each of the text
    std::vector<TextLink> m_Links;
};

} // namespace tessel
