// Where the effects of one camera get their materials and textures.
#pragma once
#include "engine/render/kept_texture.h"
#include "engine/render/material.h"
#include "engine/render/pooled_texture.h"

#include <set>
#include <stdexcept>

struct ShaderNotFound : std::runtime_error {
    explicit ShaderNotFound(const std::string& shaderName) : runtime_error("Shader not found (" + shaderName + ")") {}
};

class MaterialFactory {
public:
    tessel::Material* Find(const std::string& shaderName); // one for each shader; none while that is missing
    tessel::Material* Get(const std::string& shaderName);  // the same; throws ShaderNotFound
    void Dispose();

private:
    std::map<std::string, tessel::Ref<tessel::Material>> m_Materials;
    std::set<std::pair<std::string, int32_t>> m_Missing; // shaders, by the bundle that lacks them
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
    tessel::KeptTexture m_Before, m_Now;
};
