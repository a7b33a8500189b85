/*
 * Keeps one render texture across frames: Ensure hands out the same one while Holds agrees, and
 * otherwise drops it and makes another.
 */
#include "engine/render/kept_texture.h"

namespace tessel {

bool KeptTexture::Holds(const TextureDescription& description) const
{
    return m_Texture && m_Texture->IsCreated() && m_Texture->Fits(ForThisDevice(description));
}

RenderTexture* KeptTexture::Ensure(const TextureDescription& description, const std::string& name)
{
    if (!Holds(description)) {
        Drop();
        m_Texture = new RenderTexture(ForThisDevice(description));
        m_Texture->SetName(name);
        m_Texture->Create();
    }
    return m_Texture.Get();
}

void KeptTexture::Drop()
{
    // The member is emptied before Destroy runs.
    Destroy(std::exchange(m_Texture, nullptr).Get());
}

} // namespace tessel
