// The shapes of letters for pictures, from the machine's own fonts.
#pragma once
#include "engine/ui/font.h"

#include <vector>

namespace tessel {

// A letter as it fills its quad: how much of each pixel it covers, top row first.
struct GlyphShape {
    int m_Width = 0, m_Height = 0;
    std::vector<uint8_t> m_Cover;

    // A box for a letter that no font has.
    static GlyphShape Make(char32_t code, FontStyle style, int width, int height);
    float At(float u, float v) const; // 0…1 from the bottom left; between pixels
};

} // namespace tessel
