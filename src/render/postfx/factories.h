// Where the effects of one camera get their materials and textures.
#pragma once
#include "engine/render/material.h"
#include "engine/render/pooled_texture.h"

#include <stdexcept>

struct ShaderNotFound : std::runtime_error {
    explicit ShaderNotFound(const std::string& shaderName) : runtime_error("Shader not found (" + shaderName + ")") {}
};

class MaterialFactory {
public:
    tessel::Material* Get(const std::string& shaderName); // one for each shader; throws ShaderNotFound
    void Dispose();

private:
    std::map<std::string, tessel::Ref<tessel::Material>> m_Materials;
};

// Textures of the engine's pool, for the length of a frame.
class RenderTextureFactory {
public:
    tessel::RenderTexture* Get(const tessel::TextureDescription& description,
                               const std::string& name = "FactoryTempTexture");
    tessel::RenderTexture* Get(int width, int height,
                               tessel::RenderTextureFormat format = tessel::RenderTextureFormat::RgbaHalf);
    tessel::RenderTexture* Get(const tessel::RenderTexture& baseRenderTexture, bool noDepth);
    void Release(tessel::RenderTexture* rt); // throws for one that is not from here
    void ReleaseAll() { m_TemporaryRTs.clear(); }
    void Dispose() { ReleaseAll(); }

private:
    std::vector<tessel::PooledTexture> m_TemporaryRTs;
};

// A texture that lasts longer than a frame, and so is none of the pool's.
class KeptTexture {
public:
    // Makes it anew unless it is there with this size and format, and the device has not lost what it showed.
    tessel::RenderTexture* Ensure(const tessel::TextureDescription& description, const std::string& name);
    bool Holds(const tessel::TextureDescription& description) const;
    tessel::RenderTexture* Get() const { return m_Texture.Get(); }
    void Drop();

private:
    tessel::Ref<tessel::RenderTexture> m_Texture;
};

// What an effect drew in the frame before, beside a texture for this frame: no pass reads what it draws into.
class TextureHistory {
public:
    struct Step {
        tessel::RenderTexture* m_Before; // none at the start, and after a change of size
        tessel::RenderTexture* m_Now;
    };
    Step Advance(const tessel::TextureDescription& description, const std::string& name);
    void Drop();

private:
    KeptTexture m_Before, m_Now;
};
