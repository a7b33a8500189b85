// A texture that is drawn once and shown for many frames, and so is none of the pool's. Its holder drops it in
// OnDisable or OnDestroy, as a component's memory stays until the frame ends.
#pragma once
#include "engine/render/render_texture.h"

namespace tessel {

class KeptTexture {
public:
    // Makes it anew unless it is there with this size and format, and the device has not lost what it showed.
    RenderTexture* Ensure(const TextureDescription& description, const std::string& name);
    bool Holds(const TextureDescription& description) const;
    void Drop(); // may be called again

    RenderTexture* Get() const { return m_Texture.Get(); }
    RenderTexture* operator->() const { return Get(); }
    RenderTexture& operator*() const { return *Get(); }
    explicit operator bool() const { return Get() != nullptr; }

private:
    Ref<RenderTexture> m_Texture;
};

} // namespace tessel
