/*
 * Holds a picture either as colours that were set or as the bytes of its PNG or JPEG file.
 * LoadImage reads only the size from the file's head and keeps the bytes; they are decoded when
 * GetPixels32 asks. SetPixels and LoadImage each clear what the other stored, so the later one
 * counts. ReadPixels checks its area, calls the hook and lets the time of a GPU read pass.
 */
#include "engine/assets/texture.h"

#include "engine/assets/image_file.h"
#include "engine/core/clock.h"
#include "engine/data/text.h"
#include "engine/device/facts.h"

#include <stdexcept>
#include <thread>

namespace tessel {

namespace {

struct Size {
    int m_Width = 0, m_Height = 0;
};

int BigEndian(std::string_view bytes, size_t at, int count)
{
    uint32_t number = 0;
    // Without the cast a char above 0x7f could be negative and spoil the number. The bytes 0, 0,
    // 1, 0 give 256.
    for (int i = 0; i < count; ++i)
        number = number << 8 | static_cast<uint8_t>(bytes[at + i]);
    return static_cast<int>(number);
}

Size SizeOfPng(std::string_view bytes)
{
    // Eight bytes of signature and four of length stand before "IHDR"; width and height follow at
    // 16 and 20, so 24 bytes are needed.
    if (!bytes.starts_with("\x89PNG\r\n\x1a\n") || bytes.size() < 24 || bytes.substr(12, 4) != "IHDR")
        return {};
    return {BigEndian(bytes, 16, 4), BigEndian(bytes, 20, 4)};
}

Size SizeOfJpeg(std::string_view bytes)
{
    if (!bytes.starts_with("\xff\xd8"))
        return {};
    for (size_t at = 2; at + 9 <= bytes.size() && bytes[at] == '\xff';) {
        const int marker = static_cast<uint8_t>(bytes[at + 1]);
        // A frame header holds the size; c4, c8 and cc lie within the range but mark other
        // segments.
        const bool isFrame = marker >= 0xc0 && marker <= 0xcf && marker != 0xc4 && marker != 0xc8 && marker != 0xcc;
        if (isFrame)
            return {BigEndian(bytes, at + 7, 2), BigEndian(bytes, at + 5, 2)};
        // The length counts its own two bytes but not the marker's two: a length of 16 moves on by
        // 18. The minimum of 2 keeps the loop moving forward when the length is damaged.
        at += 2 + std::max(2, BigEndian(bytes, at + 2, 2));
    }
    return {};
}

Size SizeOf(std::string_view bytes) // none: nothing that can be loaded
{
    Size size = SizeOfPng(bytes);
    if (size.m_Width == 0)
        size = SizeOfJpeg(bytes);
    // A PNG side of 2^31 or more has become negative by now and is refused too.
    auto fits = [](int pixels) { return pixels > 0 && pixels <= Texture::kMostPixels; };
    return fits(size.m_Width) && fits(size.m_Height) ? size : Size();
}

Texture* Shared(Ref<Texture>& texture, const char* name)
{
    // Made at first use, and again if the shared one has been destroyed meanwhile.
    if (!texture) {
        texture = new Texture(4, 4);
        texture->SetName(name);
    }
    return texture.Get();
}

} // namespace

void Texture::CheckSize(int width, int height)
{
    if (std::min(width, height) < 1 || std::max(width, height) > kMostPixels)
        throw std::invalid_argument(
            Format("A texture cannot have {0} x {1} pixels: a side has 1 to {2}.", width, height, kMostPixels));
}

Texture::Texture(int width, int height, TextureFormat format) : m_Width(width), m_Height(height), m_Format(format)
{
    CheckSize(width, height);
}

void Texture::SetPixels(std::vector<Color> pixels)
{
    if (std::ssize(pixels) != m_Width * m_Height)
        throw std::invalid_argument(Format("Texture \"{0}\" has {1} x {2} pixels, but {3} colours were given.", m_Name,
                                           m_Width, m_Height, pixels.size()));
    m_Pixels = std::move(pixels);
    m_File.clear();
}

std::vector<Color32> Texture::GetPixels32() const
{
    const std::optional<Pixels> picture = ImageFile::Decode(m_File);
    if (!picture)
        return {m_Pixels.begin(), m_Pixels.end()};
    std::vector<Color32> colors;
    // The decoded rows run from the top, so they are appended last row first: the colours 0 to 5
    // of a 3 x 2 picture come out as 3, 4, 5, 0, 1, 2.
    for (auto rowEnd = picture->m_Colors.end(); rowEnd != picture->m_Colors.begin(); rowEnd -= picture->m_Width)
        colors.insert(colors.end(), rowEnd - picture->m_Width, rowEnd);
    return colors;
}

void Texture::ReadPixels(Rect area, int x, int y)
{
    const bool fits = x >= 0 && y >= 0 && area.width >= 0 && area.height >= 0 &&
                      float(x) + area.width <= float(m_Width) && float(y) + area.height <= float(m_Height);
    if (!fits)
        throw std::invalid_argument(Format("Texture \"{0}\" has no room for {1} x {2} pixels at ({3}, {4}).", m_Name,
                                           area.width, area.height, x, y));
    if (s_OnReadPixels)
        s_OnReadPixels(*this, area);
    m_Pixels.clear();
    // From milliseconds to nanoseconds: 2.5 becomes 2,500,000, and a negative fact counts as 0. A
    // virtual clock is moved on by that much, without a real wait.
    const auto wait = static_cast<int64_t>(std::max(0.0, Facts::Now().SystemInfo.ReadPixelsMs * 1e6));
    if (Clock::IsVirtual())
        Clock::Advance(wait);
    else
        std::this_thread::sleep_for(std::chrono::nanoseconds(wait));
}

Texture* Texture::White()
{
    static Ref<Texture> s_White;
    return Shared(s_White, "White");
}

Texture* Texture::Black()
{
    static Ref<Texture> s_Black;
    return Shared(s_Black, "Black");
}

bool Texture::IsImage(std::string_view bytes)
{
    return SizeOf(bytes).m_Width > 0;
}

bool Texture::LoadImage(std::string_view bytes)
{
    const Size size = SizeOf(bytes);
    if (size.m_Width == 0)
        return false;
    m_Width = size.m_Width;
    m_Height = size.m_Height;
    m_File = bytes;
    m_Pixels.clear();
    return true;
}

} // namespace tessel
