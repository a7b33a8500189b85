// A picture: its size, its colours, and how it is sampled.
#pragma once
#include "engine/core/asset.h"
#include "engine/core/geometry.h"
#include "engine/core/property.h"
#include "engine/device/system_info.h"

#include <memory>
#include <string_view>
#include <vector>

namespace tessel {

template <class T>
class Operation;

enum class WrapMode { Repeat, Clamp, Mirror };
enum class FilterMode { Point, Bilinear, Trilinear };

class Texture : public Asset {
    PROPERTY(WrapMode, WrapMode, WrapMode::Repeat)
    PROPERTY(FilterMode, FilterMode, FilterMode::Bilinear)

public:
    static constexpr int kMostPixels = 8192; // a side

    static void CheckSize(int width, int height); // throws when a side is below 1 or above kMostPixels

    Texture() = default;                                                          // without a size, until LoadImage
    Texture(int width, int height, TextureFormat format = TextureFormat::Rgba32); // checks the size
    static Texture* White(); // shared; what is drawn without a picture of its own
    static Texture* Black(); // shared

    // Of a picture file that decodes to its end; else none. The address is "file://" and a path.
    static Texture* ReadFile(const std::string& path, std::string* reason = nullptr);
    static std::shared_ptr<Operation<Texture*>> LoadFile(std::string url);

    int GetWidth() const { return m_Width; }
    int GetHeight() const { return m_Height; }
    TextureFormat GetFormat() const { return m_Format; }

    // Row by row from the bottom left; throws unless there is one colour a pixel.
    void SetPixels(std::vector<Color> pixels);
    std::vector<Color32> GetPixels32() const; // those that were set, else of its picture file; the bottom row first
    // Copies from the active render target to (x, y) and waits for the GPU, as long as the fact ReadPixelsMs says.
    // Throws when the area does not fit.
    void ReadPixels(Rect area, int x, int y);
    void Apply() {} // hands the pixels to the GPU: nothing to do without one
    inline static void (*s_OnReadPixels)(const Texture& into, Rect area) = nullptr; // for the render log

    // A PNG or JPEG file, whose size it takes over. False, and nothing changed, when it is neither or too large.
    bool LoadImage(std::string_view bytes);
    static bool IsImage(std::string_view bytes); // it would take them

private:
    int m_Width = 0, m_Height = 0;
    TextureFormat m_Format = TextureFormat::Rgba32;
    std::vector<Color> m_Pixels;
    std::string m_File;
};

} // namespace tessel
