// The one way to hold a texture of the pool, for a few lines or for many frames: it goes back when its holder ends,
// also by an exception. A component gives it back in OnDisable or OnDestroy, as its memory stays until the frame ends.
#pragma once
#include "engine/render/render_texture.h"

namespace tessel {

class PooledTexture {
public:
    PooledTexture() = default; // holds none
    PooledTexture(const TextureDescription& description, std::string name) : m_Texture(RenderTexture::Take(description))
    {
        m_Texture->SetName(std::move(name));
    }
    PooledTexture(PooledTexture&&) = default;
    PooledTexture& operator=(PooledTexture other) noexcept
    {
        std::swap(m_Texture, other.m_Texture);
        return *this;
    }
    ~PooledTexture() { GiveBack(); }

    // Shader globals that name it become none, as it is somebody else's next. May be called again.
    void GiveBack() { RenderTexture::GiveBack(std::exchange(m_Texture, nullptr).Get()); }

    RenderTexture* Get() const { return m_Texture.Get(); }
    RenderTexture* operator->() const { return Get(); }
    RenderTexture& operator*() const { return *Get(); }
    explicit operator bool() const { return Get() != nullptr; }

private:
    Ref<RenderTexture> m_Texture;
};

} // namespace tessel
