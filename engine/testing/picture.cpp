/*
 * Paints the user interface into an array of pixels on the CPU and saves it as a PNG. OfScreen
 * brings the graphics up to date and passes them one by one to a Painter, so later ones blend over
 * earlier ones. Draw turns a graphic's vertices into triangles on the screen; those of a text go
 * through Write, which gives them a letter's shape, and both kinds end in Fill and FillRow, which
 * take colours from a Surface. The Painter keeps decoded textures and letter shapes for one
 * picture.
 */
#include "engine/testing/picture.h"

#include "engine/assets/image_file.h"
#include "engine/data/files.h"
#include "engine/device/screen.h"
#include "engine/render/render_texture.h"
#include "engine/scene/scene_object.h"
#include "engine/testing/glyph_shapes.h"
#include "engine/testing/screen_rect.h"
#include "engine/ui/canvas_group.h"
#include "engine/ui/image.h"
#include "engine/ui/mask.h"
#include "engine/ui/text.h"

#include <cmath>
#include <functional>
#include <map>

namespace tessel {

namespace {

constexpr float kMostGlyphPixels = 512; // a side; larger ones are stretched

struct Sampled {
    explicit Sampled(const Texture& texture)
        : m_Colors(texture.GetPixels32()), m_Size(texture.GetWidth(), texture.GetHeight())
    {
    }
    Color At(Vec2 point) const // between pixels, origin bottom left
    {
        // Colours sit at pixel centres: at x = 2.75 pixel 2 counts three quarters and pixel 3 one
        // quarter. The clamp below repeats the edge pixels beyond the border.
        const Vec2 from = glm::floor(point - 0.5f), part = point - 0.5f - from;
        auto pixel = [&](float x, float y) {
            const Vec2 at = glm::clamp(Vec2(x, y), Vec2(0), m_Size - 1.0f);
            return Color(m_Colors[size_t(at.y) * size_t(m_Size.x) + size_t(at.x)]);
        };
        return Lerp(Lerp(pixel(from.x, from.y), pixel(from.x + 1, from.y), part.x),
                    Lerp(pixel(from.x, from.y + 1), pixel(from.x + 1, from.y + 1), part.x), part.y);
    }
    std::vector<Color32> m_Colors; // none for what was never painted
    Vec2 m_Size;
};

// A length of the rectangle in the picture that is stretched over it; the borders keep their size while they fit.
float Unstretch(float at, float length, float pictureLength, float least, float most)
{
    // A length of 200 over a picture of 50 with borders of 10 maps 5 to 5, 195 to 45 and 100 to 10
    // + 90 / 180 * 30 = 25. If the length is just 10, scale is 0.5 and the two borders share it,
    // which leaves nothing for the middle part.
    const float scale = std::min(1.0f, length / (least + most));
    if (at < least * scale)
        return at / scale;
    if (at >= length - most * scale)
        return pictureLength - (length - at) / scale;
    return least + (at - least) / (length - least - most) * (pictureLength - least - most);
}

// A vertex on the screen.
struct Corner {
    Vec2 m_At, m_Uv;
    Color m_Color;
};
using Triangle = std::array<Corner, 3>;
using Surface = std::function<Color(Vec2 uv)>; // none: white

Corner Between(const Corner& from, const Corner& to, float t)
{
    return {from.m_At + (to.m_At - from.m_At) * t, from.m_Uv + (to.m_Uv - from.m_Uv) * t,
            Lerp(from.m_Color, to.m_Color, t)};
}

// What the screen and the masks above a graphic leave of it.
Rect ClipOf(const DrawnGraphic& drawn)
{
    Vec2 least(0), most(Screen::GetWidth(), Screen::GetHeight());
    // A mask cuts to its rectangle on the screen, and nested masks leave what they have in common.
    for (const Transform* at = drawn.m_Graphic->GetTransform(); at; at = at->GetParent())
        if (const auto* mask = at->GetOwner()->Get<Mask>(); mask && mask->IsRunning()) {
            const Rect cut = ScreenRect(at->Place(), drawn.m_Camera);
            least = glm::max(least, Vec2(cut.x, cut.y));
            most = glm::min(most, Vec2(cut.XMax(), cut.YMax()));
        }
    return least.x < most.x && least.y < most.y ? Rect{least.x, least.y, most.x - least.x, most.y - least.y} : Rect();
}

// The first pixel whose centre is not before `edge`.
int PixelFrom(float edge, float least, float most)
{
    // Edge 2.3 gives 2, whose centre is 2.5, and 2.6 gives 3. The clamp keeps far-off edges within
    // the clip. Used for both a start and an exclusive end, this hands a pixel on a common edge to
    // one side alone.
    return int(std::ceil(std::min(std::max(least, edge), most) - 0.5f));
}

} // namespace

class Painter {
public:
    explicit Painter(Picture& picture) : m_To(picture) {}

    void Draw(const DrawnGraphic& drawn)
    {
        m_Clip = ClipOf(drawn);
        const Graphic& graphic = *drawn.m_Graphic;
        const float alpha = CanvasGroup::AlphaOf(*graphic.GetTransform());
        const VertexList& vertices = graphic.GetVertices();
        const bool isText = dynamic_cast<const Text*>(&graphic);
        const Surface surface = isText ? nullptr : SurfaceOf(graphic);
        const std::vector<int>& indices = vertices.Indices();
        auto isVertex = [&](int index) { return index >= 0 && index < vertices.Count(); };
        // Expects a number of indices that divides by three. A triangle with an index outside the
        // vertices is skipped and the others are still drawn.
        for (auto first = indices.begin(); first != indices.end(); first += 3) {
            if (!std::all_of(first, first + 3, isVertex))
                continue;
            Triangle triangle;
            for (int k = 0; k < 3; ++k) {
                const Vertex& vertex = vertices.Get(first[k]);
                const Vec3 world = drawn.m_Place.At(vertex.m_Position);
                triangle[k] = {drawn.m_Camera ? drawn.m_Camera->WorldToScreen(world) : world, vertex.m_Uv[0],
                               vertex.m_Color};
                triangle[k].m_Color.a *= alpha;
            }
            // For a text the second uv is not a position: it holds the code point and the style of
            // the letter.
            if (isText)
                Write(triangle, vertices.Get(*first).m_Uv[1]);
            else
                Fill(triangle, surface);
        }
    }

private:
    Surface SurfaceOf(const Graphic& graphic)
    {
        const Texture* texture = graphic.GetShown().m_Texture.Get();
        texture = texture ? texture : graphic.MainTexture();
        // The contents of a render texture are not read; a flat dark colour stands for them.
        if (dynamic_cast<const RenderTexture*>(texture))
            return [](Vec2) { return Color(0.05f, 0.06f, 0.1f, 0.8f); };
        // The pointer may be kept by the surface: entries of a std::map do not move when others
        // are added, and m_Decoded lasts as long as the Painter.
        const Sampled* picture = texture ? &m_Decoded.try_emplace(texture->Id(), *texture).first->second : nullptr;
        if (!picture || picture->m_Colors.empty())
            return nullptr;
        auto* image = dynamic_cast<const Image*>(&graphic);
        if (!image || !image->GetSprite())
            return [picture](Vec2 uv) { return picture->At(uv * picture->m_Size); };
        // Goes from uv to a length in the graphic's rectangle, then to a pixel in the sprite's
        // part of the texture, on each axis with its own two borders.
        return [picture, size = image->GetLocalRect().Size(), part = image->GetSprite()->GetRect(),
                border = image->GetSprite()->GetBorder()](Vec2 uv) {
            return picture->At({part.x + Unstretch(uv.x * size.x, size.x, part.width, border.x, border.z),
                                part.y + Unstretch(uv.y * size.y, size.y, part.height, border.y, border.w)});
        };
    }

    // Half the quad of a letter: its first side runs along the line, its second across it.
    void Write(const Triangle& half, Vec2 letter)
    {
        auto pixels = [&](int from) {
            return int(std::lround(std::min(kMostGlyphPixels, glm::distance(half[from].m_At, half[from + 1].m_At))));
        };
        const int width = pixels(0), height = pixels(1);
        if (letter.x <= 0 || width == 0 || height == 0)
            return;
        const auto [known, isNew] = m_Shapes.try_emplace({int(letter.x), int(letter.y), width, height});
        GlyphShape& shape = known->second;
        // A letter without a shape is remembered as an empty one too, so it is not tried again.
        if (isNew)
            shape = GlyphShape::Make(char32_t(letter.x), FontStyle(letter.y), width, height);
        Fill(half, [&](Vec2 uv) { return Color{1, 1, 1, shape.At(uv.x, uv.y)}; });
    }

    // Row by row, the pixels whose centres lie inside: triangles that share a side share no pixel.
    void Fill(Triangle corners, const Surface& surface)
    {
        // One sum is enough, as a NaN or an infinity in it makes the result non-finite. Turning
        // such a value into a pixel number would be undefined.
        for (const Corner& corner : corners)
            if (!std::isfinite(corner.m_At.x + corner.m_At.y + corner.m_Uv.x + corner.m_Uv.y))
                return;
        std::ranges::sort(corners, {}, [](const Corner& corner) { return corner.m_At.y; });
        const auto& [low, middle, high] = corners;
        const int end = PixelFrom(high.m_At.y, m_Clip.y, m_Clip.YMax());
        for (int row = PixelFrom(low.m_At.y, m_Clip.y, m_Clip.YMax()); row < end; ++row) {
            const float y = float(row) + 0.5f;
            // The divisor is never zero: rows start at or after `low` and end before `high`, and a
            // row before `middle` takes the side from `low`, any other the side to `high`. A flat
            // side is thus not crossed.
            auto cross = [y](const Corner& from, const Corner& to) {
                return Between(from, to, (y - from.m_At.y) / (to.m_At.y - from.m_At.y));
            };
            const Corner a = cross(low, high), b = y < middle.m_At.y ? cross(low, middle) : cross(middle, high);
            FillRow(row, a.m_At.x < b.m_At.x ? a : b, a.m_At.x < b.m_At.x ? b : a, surface);
        }
    }

    void FillRow(int row, const Corner& left, const Corner& right, const Surface& surface)
    {
        if (left.m_Color.a <= 0 && right.m_Color.a <= 0)
            return;
        const bool even = left.m_Color == right.m_Color;
        const Vec2 way = right.m_Uv - left.m_Uv;
        const int end = PixelFrom(right.m_At.x, m_Clip.x, m_Clip.XMax());
        for (int x = PixelFrom(left.m_At.x, m_Clip.x, m_Clip.XMax()); x < end; ++x) {
            // Lies between 0 and 1, since the centre is not before `left` and is before `right`;
            // with equal ends the loop does not run.
            const float t = (float(x) + 0.5f - left.m_At.x) / (right.m_At.x - left.m_At.x);
            const Color tint = even ? left.m_Color : Lerp(left.m_Color, right.m_Color, t);
            const Color color = surface ? surface({left.m_Uv.x + way.x * t, left.m_Uv.y + way.y * t}) : Color::White();
            // Screen rows count from the bottom, those of the picture from the top: with a height
            // of 1080, row 0 is stored as 1079.
            Color32& pixel = m_To.m_Pixels[size_t(m_To.m_Height - 1 - row) * m_To.m_Width + x];
            pixel = Lerp(Color(pixel), Color{color.r * tint.r, color.g * tint.g, color.b * tint.b}, color.a * tint.a);
        }
    }

    Picture& m_To;
    Rect m_Clip;                                       // pixels
    std::map<int32_t, Sampled> m_Decoded;              // by texture
    std::map<std::array<int, 4>, GlyphShape> m_Shapes; // by code point, style, width and height
};

Picture Picture::OfScreen()
{
    // Has to come before the vertices are read, or changes made since the last rebuild would be
    // missing.
    Graphic::RebuildDirty();
    Picture picture(Screen::GetWidth(), Screen::GetHeight());
    Painter painter(picture);
    // A canvas with a camera is left out if that camera does not see the layer of its root.
    for (const DrawnGraphic& drawn : DrawnGraphics())
        if (!drawn.m_Camera || drawn.m_Camera->Sees(drawn.m_Canvas->GetRoot()->GetOwner()->GetLayer()))
            painter.Draw(drawn);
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
