// A picture: its size, how it is sampled, and its file's bytes for whoever draws it.
#pragma once
#include "engine/core/asset.h"
#include "engine/core/property.h"

#include <string_view>

namespace tessel {

enum class WrapMode { Repeat, Clamp, Mirror };
enum class FilterMode { Point, Bilinear, Trilinear };

class Texture : public Asset {
    PROPERTY(WrapMode, WrapMode, WrapMode::Repeat)
    PROPERTY(FilterMode, FilterMode, FilterMode::Bilinear)

public:
    static constexpr int kMostPixels = 8192; // a side

    explicit Texture(int width = 0, int height = 0) : m_Width(width), m_Height(height) {}
    static Texture* White(); // shared; what is drawn without a picture of its own
    static Texture* Black(); // shared

    int GetWidth() const { return m_Width; }
    int GetHeight() const { return m_Height; }

    // A PNG or JPEG file, whose size it takes over. False, and nothing changed, when it is neither or too large.
    bool LoadImage(std::string_view bytes);
    static bool IsImage(std::string_view bytes);            // it would take them
    const std::string& ImageFile() const { return m_File; } // as it came; empty when there was none

private:
    int m_Width, m_Height;
    std::string m_File;
};

} // namespace tessel
