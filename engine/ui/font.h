// A font. All measure alike, so that every machine breaks a text in the same places: a UTF-16 unit below 128 is half as
// wide as the font size, any other one as wide, rounded up.
//
// Stored as {}, or { "Name": "Lato" } when it is not named after its file.
#pragma once
#include "engine/core/asset.h"

namespace tessel {

class Material;

enum class FontStyle : uint8_t { Normal = 0, Bold = 1, Italic = 2, BoldItalic = 3 };

class Font : public Asset {
public:
    static constexpr const char* kBuiltin = "Arial.ttf";

    static Font* Find(const std::string& name); // among all that are loaded; the built-in one is always there
    static int Advance(char16_t unit, int size) { return unit < 128 ? size - size / 2 : size; }

    Material* GetMaterial(); // its main texture stands for the font's glyphs

private:
    Ref<Material> m_Material;
};

void DescribeFont();

} // namespace tessel
