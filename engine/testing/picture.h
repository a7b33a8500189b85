// The screen as a picture, drawn on the CPU: the vertices of each graphic on a running canvas as its modifiers left
// them, with their colours and textures, and each letter in its quad. It knows no shaders, and a render texture, which
// has no pixels, is a dark veil.
#pragma once
#include "engine/core/geometry.h"

#include <string>
#include <vector>

namespace tessel {

class Picture {
public:
    static Picture OfScreen();

    int GetWidth() const { return m_Width; }
    int GetHeight() const { return m_Height; }
    Color32 At(int x, int y) const { return m_Pixels[size_t(m_Height - 1 - y) * m_Width + x]; } // origin bottom left
    std::string Save(const std::string& path) const; // as PNG; an error text, or empty

private:
    friend class Painter;
    Picture(int width, int height)
        : m_Width(width), m_Height(height), m_Pixels(size_t(width) * height, Color32(0, 0, 0))
    {
    }

    int m_Width, m_Height;
    std::vector<Color32> m_Pixels; // top row first
};

} // namespace tessel
