// Pictures as files: PNG both ways, JPEG to pixels. Any thread.
#pragma once
#include "engine/core/geometry.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace tessel {

struct Pixels {
    Pixels(int width, int height, Color32 fill = Color32(0, 0, 0))
        : m_Width(width), m_Height(height), m_Colors(size_t(width) * size_t(height), fill)
    {
    }
    int m_Width, m_Height;
    std::vector<Color32> m_Colors; // top row first
};

struct ImageFile {
    static std::string EncodePng(const Pixels& pixels);
    // None when it is neither, is damaged, or has a side above 8192.
    static std::optional<Pixels> Decode(std::string_view bytes);
};

} // namespace tessel
