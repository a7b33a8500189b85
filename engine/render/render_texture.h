// Textures that are drawn into, and the pool of those that are needed for a while only.
#pragma once
#include "engine/assets/texture.h"

namespace tessel {

class Material;

struct TextureDescription {
    int m_Width = 0, m_Height = 0;
    int m_DepthBits = 0;
    RenderTextureFormat m_Format = RenderTextureFormat::Default;
    FilterMode m_Filter = FilterMode::Bilinear;
    WrapMode m_Wrap = WrapMode::Clamp;
    bool m_IsLinear = false; // holds data, not colours: never converted from or to sRGB
};

// With sides that a texture can have, and the device's own format in place of one that it lacks.
TextureDescription ForThisDevice(TextureDescription description);

class RenderTexture : public Texture {
public:
    // Both throw for a side below 1 or above kMostPixels.
    explicit RenderTexture(const TextureDescription& description);
    RenderTexture(int width, int height, int depthBits = 0, RenderTextureFormat format = RenderTextureFormat::Default)
        : RenderTexture(TextureDescription{width, height, depthBits, format})
    {
    }

    TextureDescription GetDescription() const;
    bool Fits(const TextureDescription& wanted) const; // has this size and format
    int GetDepthBits() const { return m_DepthBits; }
    RenderTextureFormat GetFormat() const { return m_RenderFormat; }

    // Its storage on the GPU, which drawing into it also makes. False when the device lacks the format.
    bool Create();
    bool IsCreated() const { return m_CreatedOn == s_Device; }
    void Release() { m_CreatedOn = 0; }
    void Discard() const;                    // what it shows is not needed any more
    static void LoseDevice() { ++s_Device; } // as a phone may in the background: no texture is created afterwards

    static RenderTexture* GetActive() { return s_Active.Get(); } // what is drawn into; none: the screen
    static void SetActive(RenderTexture* texture) { s_Active = texture; }
    // At once, and leaves `to` active. `to` none: the screen. Material none: a plain copy. Pass -1: all of them.
    static void Blit(Texture* from, RenderTexture* to, Material* material = nullptr, int pass = -1);

    // The holder's, over any number of frames, until it is given back. Giving back none does nothing; one that is not
    // taken is an error entry.
    static RenderTexture* Take(const TextureDescription& description);
    static void GiveBack(RenderTexture* texture);
    static int TakenCount();
    static void TrimPool();  // for the frame: ends those that nobody has wanted for a while
    static void ClearPool(); // for the engine's stop

private:
    inline static int s_Device = 1;
    inline static Ref<RenderTexture> s_Active;

    int m_DepthBits;
    RenderTextureFormat m_RenderFormat;
    bool m_IsLinear;
    int m_CreatedOn = 0;
};

void DescribeRenderTexture();

} // namespace tessel
