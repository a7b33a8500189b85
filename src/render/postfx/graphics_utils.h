// Small things that several effects need: drawing over a whole target, and numbers that are safe to give to a shader.
#pragma once
#include "engine/render/command_buffer.h"

namespace tessel {
class Camera;
}

struct GraphicsUtils {
    static bool isLinearColorSpace() { return tessel::SystemInfo::GetLinearColorSpace(); }
    // Shared by all cameras; made again when one of them has disposed of them.
    static tessel::Texture* whiteTexture();
    static tessel::Mesh* quad(); // covers clip space
    static void Destroy(tessel::Object* obj) { tessel::Destroy(obj); }
    static void Dispose();

    static void Blit(tessel::Material* material, int pass); // at once, into the active target
    static void ClearAndBlit(tessel::Texture* source, tessel::RenderTexture* destination, tessel::Material* material,
                             int pass, bool clearColor = true, bool clearDepth = false);
    // For lists, whose sources have only a name until they run: the source is the global "_MainTex" during the blit.
    static void Blit(tessel::CommandBuffer& cb, const tessel::RenderTarget& source,
                     const tessel::RenderTarget& destination, tessel::Material* material, int pass);
};

// `to` sees the world as `from` does: from the same place, through the same lens.
void CopyCameraView(const tessel::Camera& from, tessel::Camera& to);
// That, and it clears and samples as `from` does. Depth and layers stay its own.
void CopyCameraSettings(const tessel::Camera& from, tessel::Camera& to);

// Settings come from assets and scripts: `value` within its range, and `least` for one that is no number.
inline float Within(float value, float least, float most)
{
    return value >= least ? std::min(value, most) : least;
}

template <class Vector>
Vector EachWithin(Vector vector, float least, float most)
{
    for (int i = 0; i < Vector::length(); ++i)
        vector[i] = Within(vector[i], least, most);
    return vector;
}

// The value of an enumeration that counts from 0, as the nearest one up to `last`.
template <class Enum>
int IndexUpTo(Enum value, Enum last)
{
    return std::clamp(static_cast<int>(value), 0, static_cast<int>(last));
}

// Point `index` (from 1) of the Halton sequence to the bases 2 and 3: however many are taken, they cover 0…1 evenly.
tessel::Vec2 HaltonPoint(int index);
