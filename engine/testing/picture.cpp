#include "engine/testing/picture.h"

#include "engine/assets/image_file.h"
#include "engine/data/files.h"
#include "engine/device/screen.h"
#include "engine/scene/scene_object.h"
#include "engine/testing/screen_rect.h"
#include "engine/ui/canvas_group.h"
#include "engine/ui/image.h"
#include "engine/ui/mask.h"
#include "engine/ui/text.h"

#include <cmath>
#include <map>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace tessel {

namespace {

// One face for Latin texts in two weights, one for the rest. A missing font leaves its glyphs out.
class Glyphs {
public:
    static Glyphs& Get()
    {
        static Glyphs s_Glyphs;
        return s_Glyphs;
    }
    FT_Face FaceFor(char32_t code, bool bold) const
    {
        for (FT_Face face : {bold ? m_Bold : m_Plain, m_Plain, m_Wide})
            if (face && FT_Get_Char_Index(face, code))
                return face;
        return nullptr;
    }

private:
    Glyphs()
    {
        FT_Init_FreeType(&m_Library);
        const std::string folder = "/usr/share/fonts/truetype/";
        m_Plain = Open(folder + "dejavu/DejaVuSans.ttf");
        m_Bold = Open(folder + "dejavu/DejaVuSans-Bold.ttf");
        m_Wide = Open(folder + "droid/DroidSansFallbackFull.ttf");
    }
    ~Glyphs() { FT_Done_FreeType(m_Library); } // with its faces
    FT_Face Open(const std::string& path) const
    {
        FT_Face face = nullptr;
        return FT_New_Face(m_Library, path.c_str(), 0, &face) == 0 ? face : nullptr;
    }

    FT_Library m_Library = nullptr;
    FT_Face m_Plain = nullptr, m_Bold = nullptr, m_Wide = nullptr;
};

struct Sampled {
    explicit Sampled(const Texture& texture) : m_Pixels(ImageFile::Decode(texture.ImageFile())) {}
    Color At(Vec2 point) const // between pixels, origin bottom left
    {
        const Vec2 from = glm::floor(point - 0.5f), part = point - 0.5f - from,
                   size(m_Pixels->m_Width, m_Pixels->m_Height);
        auto pixel = [&](float x, float y) {
            const Vec2 at = glm::clamp(Vec2(x, size.y - 1 - y), Vec2(0), size - 1.0f);
            return Color(m_Pixels->m_Colors[size_t(at.y) * size_t(size.x) + size_t(at.x)]);
        };
        return Lerp(Lerp(pixel(from.x, from.y), pixel(from.x + 1, from.y), part.x),
                    Lerp(pixel(from.x, from.y + 1), pixel(from.x + 1, from.y + 1), part.x), part.y);
    }
    std::optional<Pixels> m_Pixels; // none for what is no picture file
};

// A length of the rectangle in the picture that is stretched over it; the borders keep their size.
float Unstretch(float at, float length, float pictureLength, float least, float most)
{
    if (at < least)
        return at;
    if (at > length - most)
        return pictureLength - (length - at);
    return least + (at - least) / (length - least - most) * (pictureLength - least - most);
}

struct PlacedGlyph {
    FT_Face m_Face;
    char32_t m_Code;
    float m_X; // from the line's begin, in pixels
};

} // namespace

class Painter {
public:
    explicit Painter(Picture& picture) : m_To(picture) {}

    // What is drawn from now on is cut by the masks above this graphic and faded by its groups.
    void Enter(const DrawnGraphic& drawn)
    {
        m_Alpha = CanvasGroup::AlphaOf(*drawn.m_Graphic->GetTransform());
        m_Masks.clear();
        for (const Transform* at = drawn.m_Graphic->GetTransform(); at; at = at->GetParent())
            if (const auto* mask = at->GetOwner()->Get<Mask>(); mask && mask->IsRunning())
                m_Masks.push_back(ScreenRect(at->Place(), drawn.m_Camera));
    }

    void Blend(int x, int y, const Color& color, float coverage) // y from the top
    {
        if (x < 0 || y < 0 || x >= m_To.m_Width || y >= m_To.m_Height)
            return;
        for (const Rect& mask : m_Masks)
            if (!mask.Contains({float(x) + 0.5f, float(m_To.m_Height - y) - 0.5f}))
                return;
        coverage *= m_Alpha;
        Color32& pixel = m_To.m_Pixels[size_t(y) * m_To.m_Width + x];
        pixel = Lerp(Color(pixel), Color{color.r, color.g, color.b, 1}, Clamp01(color.a) * coverage);
    }

    // Edges are soft: a pixel counts as far as the rectangle covers it.
    void Fill(const Rect& rect, const Color& color)
    {
        auto cover = [](float from, float to, int pixel) {
            return std::max(0.0f, std::min(to, float(pixel + 1)) - std::max(from, float(pixel)));
        };
        const float top = float(m_To.m_Height) - rect.YMax(), bottom = float(m_To.m_Height) - rect.y;
        const int left = std::max(0, int(std::floor(rect.x))),
                  right = std::min(m_To.m_Width, int(std::ceil(rect.XMax())));
        for (int y = std::max(0, int(std::floor(top))); y < std::min(m_To.m_Height, int(std::ceil(bottom))); ++y)
            for (int x = left; x < right; ++x)
                Blend(x, y, color, cover(rect.x, rect.XMax(), x) * cover(top, bottom, y));
    }

    void Draw(Texture& texture, const Rect& part, Vec4 border, const Rect& rect, float scale, const Color& tint)
    {
        const Sampled& picture = m_Decoded.try_emplace(texture.Id(), texture).first->second;
        if (!picture.m_Pixels)
            return Fill(rect, tint);
        const Vec2 size = rect.Size() / scale;
        const int top = m_To.m_Height - int(std::lround(rect.YMax())),
                  bottom = m_To.m_Height - int(std::lround(rect.y));
        for (int y = std::max(0, top); y < std::min(m_To.m_Height, bottom); ++y)
            for (int x = std::max(0L, std::lround(rect.x)); x < std::min<long>(m_To.m_Width, std::lround(rect.XMax()));
                 ++x) {
                const Vec2 at = (Vec2(float(x) + 0.5f, float(m_To.m_Height - y) - 0.5f) - Vec2(rect.x, rect.y)) / scale;
                const Color color = picture.At({part.x + Unstretch(at.x, size.x, part.width, border.x, border.z),
                                                part.y + Unstretch(at.y, size.y, part.height, border.y, border.w)});
                Blend(x, y, {color.r * tint.r, color.g * tint.g, color.b * tint.b, tint.a}, color.a);
            }
    }

    void Write(const Text& text, const Rect& rect, float scale)
    {
        const auto lines = text.GetShownLines();
        const float size = float(text.GetFontSize()) * scale, height = size * Text::kLineHeight;
        const int across = text.GetAlignment() % 3, down = text.GetAlignment() / 3;
        float top = rect.YMax() - (rect.height - height * float(lines.size())) * float(down) / 2;
        for (const TextLine& line : lines) {
            const std::u16string_view part =
                std::u16string_view(text.GetText()).substr(line.m_Begin, line.m_End - line.m_Begin);
            const float room = std::max(line.m_Width * scale, rect.width);
            const float left = rect.x + (rect.width - room) * float(across) / 2;
            WriteLine(part, text, size, {left, top - height, room, height}, across);
            top -= height;
        }
    }

private:
    // Glyphs keep their natural widths, narrower than the measured ones or wider: a line is shrunk where it would not
    // fit into its rectangle.
    void WriteLine(std::u16string_view line, const Text& text, float size, const Rect& place, int across)
    {
        const float glyphSize = size * 0.88f, spacing = text.GetLetterSpacing() / 100 * size;
        std::vector<PlacedGlyph> glyphs;
        float width = 0;
        for (size_t i = 0; i < line.size(); ++i) {
            char32_t code = line[i];
            if (code >= 0xD800 && code < 0xDC00 && i + 1 < line.size())
                code = 0x10000 + ((code - 0xD800) << 10) + (line[++i] - 0xDC00);
            FT_Face face = Glyphs::Get().FaceFor(code, text.GetBold());
            if (!face)
                continue;
            FT_Set_Pixel_Sizes(face, 0, FT_UInt(std::lround(glyphSize)));
            FT_Load_Char(face, code, FT_LOAD_NO_HINTING);
            glyphs.push_back({face, code, width});
            width += float(face->glyph->linearHoriAdvance) / 65536 + spacing;
        }
        width -= spacing;
        const float squeeze = width > place.width ? place.width / width : 1;
        const float left = place.x + (place.width - width * squeeze) * float(across) / 2;
        const float baseline = float(m_To.m_Height) - place.y - place.height * 0.26f; // from the top
        for (const PlacedGlyph& glyph : glyphs)
            Draw(glyph, left + glyph.m_X * squeeze, baseline, glyphSize, squeeze, text.GetTint());
    }

    void Draw(const PlacedGlyph& glyph, float x, float baseline, float size, float squeeze, const Color& color)
    {
        FT_Set_Pixel_Sizes(glyph.m_Face, 0, FT_UInt(std::lround(size)));
        if (FT_Load_Char(glyph.m_Face, glyph.m_Code, FT_LOAD_NO_HINTING) ||
            glyph.m_Face->glyph->format != FT_GLYPH_FORMAT_OUTLINE)
            return;
        FT_GlyphSlot slot = glyph.m_Face->glyph;
        FT_Matrix narrower = {FT_Fixed(squeeze * 65536), 0, 0, 65536};
        FT_Outline_Transform(&slot->outline, &narrower);
        FT_Outline_Translate(&slot->outline, FT_Pos((x - std::floor(x)) * 64), 0);
        FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL);
        const int left = int(std::floor(x)) + slot->bitmap_left, top = int(std::lround(baseline)) - slot->bitmap_top;
        for (unsigned row = 0; row < slot->bitmap.rows; ++row)
            for (unsigned column = 0; column < slot->bitmap.width; ++column)
                if (const uint8_t gray = slot->bitmap.buffer[row * unsigned(slot->bitmap.pitch) + column])
                    Blend(left + int(column), top + int(row), color, float(gray) / 255);
    }

    Picture& m_To;
    std::vector<Rect> m_Masks; // in pixels
    float m_Alpha = 1;
    std::map<int32_t, Sampled> m_Decoded; // by texture
};

Picture Picture::OfScreen()
{
    Picture picture(Screen::GetWidth(), Screen::GetHeight());
    Painter painter(picture);
    for (const DrawnGraphic& drawn : DrawnGraphics()) {
        if (drawn.m_Camera && !drawn.m_Camera->Sees(drawn.m_Canvas->GetOwner()->GetLayer()))
            continue;
        painter.Enter(drawn);
        const Rect rect = ScreenRect(drawn.m_Place, drawn.m_Camera);
        const float scale = drawn.m_Place.m_Size.y > 0 ? rect.height / drawn.m_Place.m_Size.y : 1;
        const Color tint = drawn.m_Graphic->GetTint();
        if (auto* text = dynamic_cast<Text*>(drawn.m_Graphic)) {
            painter.Write(*text, rect, scale);
        } else if (auto* image = dynamic_cast<Image*>(drawn.m_Graphic)) {
            const Sprite* sprite = image->GetSprite();
            if (sprite && sprite->GetTexture())
                painter.Draw(*sprite->GetTexture(), sprite->GetRect(), sprite->GetBorder(), rect, scale, tint);
            else
                painter.Fill(rect, tint);
        } else if (auto* raw = dynamic_cast<RawImage*>(drawn.m_Graphic)) {
            Texture* texture = raw->GetTexture() ? raw->GetTexture() : Texture::White();
            painter.Draw(*texture, {0, 0, float(texture->GetWidth()), float(texture->GetHeight())}, Vec4(0), rect,
                         scale, tint);
        }
    }
    return picture;
}

std::string Picture::Save(const std::string& path) const
{
    std::string reason;
    Pixels pixels(m_Width, m_Height);
    pixels.m_Colors = m_Pixels;
    return Files::WriteAtomic(path, ImageFile::EncodePng(pixels), &reason) ? "" : reason;
}

} // namespace tessel
