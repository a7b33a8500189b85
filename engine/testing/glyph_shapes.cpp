/*
 * Draws a letter with FreeType into a grid of coverage values and samples that grid. Make takes
 * the first face that has the letter, fits its outline to the given width and height, and renders
 * it into memory that the shape owns, since the face's glyph slot is overwritten by the next
 * letter. At reads between the pixels, so a shape can be shown at another size than it was made.
 */
#include "engine/testing/glyph_shapes.h"

#include <algorithm>
#include <cmath>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace tessel {

namespace {

constexpr float kEm = 0.76f, kBaseline = 0.27f; // in heights of the quad
constexpr float kSlant = 0.18f;

// A face of even widths in two weights, as texts are measured that way, and others for what it lacks.
class Faces {
public:
    static FT_Face For(char32_t code, bool bold)
    {
        static Faces s_Faces;
        // Bold is tried first for bold letters, then the plain face, so a letter without a bold
        // form still appears. Faces that could not be opened are null and passed over.
        for (FT_Face face : {bold ? s_Faces.m_Bold : nullptr, s_Faces.m_Plain, s_Faces.m_Wide, s_Faces.m_Signs})
            if (face && FT_Get_Char_Index(face, code))
                return face;
        return code < 128 ? nullptr : s_Faces.m_Signs; // draws an empty box
    }

private:
    Faces()
    {
        FT_Init_FreeType(&m_Library);
        m_Plain = Open("dejavu/DejaVuSansMono.ttf");
        m_Bold = Open("dejavu/DejaVuSansMono-Bold.ttf");
        m_Wide = Open("droid/DroidSansFallbackFull.ttf");
        m_Signs = Open("dejavu/DejaVuSans.ttf");
    }
    ~Faces() { FT_Done_FreeType(m_Library); } // with its faces
    FT_Face Open(const std::string& file) const
    {
        FT_Face face = nullptr;
        return FT_New_Face(m_Library, ("/usr/share/fonts/truetype/" + file).c_str(), 0, &face) == 0 ? face : nullptr;
    }

    FT_Library m_Library = nullptr;
    FT_Face m_Plain = nullptr, m_Bold = nullptr, m_Wide = nullptr, m_Signs = nullptr;
};

} // namespace

GlyphShape GlyphShape::Make(char32_t code, FontStyle style, int width, int height)
{
    FT_Face face = Faces::For(code, int(style) & int(FontStyle::Bold));
    // Sizes are in 1/64 of a point, and a resolution of 0 means 72 dpi, where a point is a pixel:
    // height 40 gives an em of 30.4 pixels. The shape returned on failure has no pixels, and At
    // gives 0 for it.
    if (!face || FT_Set_Char_Size(face, 0, FT_F26Dot6(float(height) * kEm * 64), 0, 0) ||
        FT_Load_Char(face, code, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) ||
        face->glyph->format != FT_GLYPH_FORMAT_OUTLINE)
        return {};
    const float advance = float(face->glyph->linearHoriAdvance) / 65536;
    // Narrows a letter that is too wide but never widens one: an advance of 24 in a width of 18
    // gives 0.75.
    const float squeeze = advance > float(width) ? float(width) / advance : 1;
    const float slant = int(style) & int(FontStyle::Italic) ? kSlant : 0;
    const float left = (float(width) - advance * squeeze - slant * float(height) * kEm / 2) / 2;
    FT_Outline& outline = face->glyph->outline;
    const FT_Matrix fit = {FT_Fixed(squeeze * 65536), FT_Fixed(slant * 65536), 0, 65536};
    FT_Outline_Transform(&outline, &fit);
    FT_Outline_Translate(&outline, FT_Pos(left * 64), std::lround(float(height) * kBaseline) * 64);

    GlyphShape shape{width, height, std::vector<uint8_t>(size_t(width) * height)};
    FT_Bitmap bitmap{};
    bitmap.rows = height;
    // A positive pitch makes FreeType write the top row first.
    bitmap.width = bitmap.pitch = width;
    bitmap.buffer = shape.m_Cover.data();
    bitmap.num_grays = 256;
    bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
    FT_Outline_Get_Bitmap(face->glyph->library, &outline, &bitmap);
    return shape;
}

float GlyphShape::At(float u, float v) const
{
    // Samples sit at pixel centres, and v is turned round as the top row comes first. With a width
    // of 10, u = 0.5 gives x = 4.5, the mean of columns 4 and 5.
    const float x = u * float(m_Width) - 0.5f, y = (1 - v) * float(m_Height) - 0.5f;
    const float left = std::floor(x), top = std::floor(y);
    auto cover = [&](float column, float row) {
        const bool inside = column >= 0 && row >= 0 && column < float(m_Width) && row < float(m_Height);
        return inside ? float(m_Cover[size_t(row) * m_Width + size_t(column)]) / 255 : 0;
    };
    return std::lerp(std::lerp(cover(left, top), cover(left + 1, top), x - left),
                     std::lerp(cover(left, top + 1), cover(left + 1, top + 1), x - left), y - top);
}

} // namespace tessel
