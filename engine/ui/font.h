// A font. All measure alike, so that every machine breaks a text in the same places: what Unicode calls wide (Chinese,
// Japanese, Korean, emoji) is as wide as the font size, any other letter half as wide, rounded up, and an accent of its
// own has no width.
//
// Stored as {}, or { "Name": "Lato" } when it is not named after its file.
#pragma once
#include "engine/core/asset.h"

#include <string_view>

namespace tessel {

class Material;

enum class FontStyle : uint8_t { Normal = 0, Bold = 1, Italic = 2, BoldItalic = 3 };

class Font : public Asset {
public:
    static constexpr const char* kBuiltin = "Arial.ttf";

    static Font* Find(const std::string& name); // among all that are loaded; the built-in one is always there
    // Of one UTF-16 unit; the first half of a pair has the width of both.
    static int Advance(std::u16string_view text, size_t at, int size);

    Material* GetMaterial(); // its main texture stands for the font's glyphs

private:
    Ref<Material> m_Material;
};

void DescribeFont();

} // namespace tessel
