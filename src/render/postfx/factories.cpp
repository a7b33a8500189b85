/*
 * Keeps the materials, temporary textures and two-frame histories that effects ask for by name or
 * description. Materials are made on first use and live until Dispose; temporary textures stay in
 * a list until they are released.
 */
#include "src/render/postfx/factories.h"

#include "src/render/postfx/graphics_utils.h"
#include "src/render/shaders/graphic_utli.h"

using namespace tessel;

Material* MaterialFactory::Find(const std::string& shaderName)
{
    Ref<Material>& material = m_Materials[shaderName];
    // Only the shader is replaced if the material still exists, so pointers to it stay valid.
    if (!material || !material->GetShader()) { // its bundle may have been closed
        // Cameras ask again in every frame, and the registry tells of each search that fails.
        const std::pair search(shaderName, GraphicUtli::BundleId());
        // A failure is remembered together with the bundle's id, so a different bundle gets a new
        // search through GraphicUtli.
        Shader* shader = m_Missing.contains(search) ? Shader::Find(shaderName) : GraphicUtli::Find(shaderName);
        if (!shader) {
            m_Missing.insert(search);
            return nullptr;
        }
        if (!material)
            material = new Material;
        material->SetShader(shader);
        material->SetName("PostFX - " + shaderName.substr(shaderName.rfind('/') + 1));
    }
    return material.Get();
}

Material* MaterialFactory::Get(const std::string& shaderName)
{
    if (Material* material = Find(shaderName))
        return material;
    throw ShaderNotFound(shaderName);
}

void MaterialFactory::Dispose()
{
    m_Missing.clear();
    // The map is emptied before the materials are destroyed, so it holds none of them meanwhile.
    for (auto& [name, material] : std::exchange(m_Materials, {}))
        GraphicsUtils::Destroy(material.Get());
}

RenderTexture* RenderTextureFactory::Get(const TextureDescription& description, const std::string& name)
{
    return m_TemporaryRTs.emplace_back(ForThisDevice(description), name).Get();
}

RenderTexture* RenderTextureFactory::Get(int width, int height, RenderTextureFormat format)
{
    return Get({width, height, 0, format});
}

RenderTexture* RenderTextureFactory::Get(const RenderTexture& baseRenderTexture, bool noDepth)
{
    TextureDescription description = baseRenderTexture.GetDescription();
    if (noDepth)
        description.m_DepthBits = 0;
    return Get(description);
}

void RenderTextureFactory::Release(RenderTexture* rt)
{
    // Null is ignored, but a texture that is not in this list, such as one released twice, throws.
    if (rt && std::erase_if(m_TemporaryRTs, [&](const PooledTexture& taken) { return taken.Get() == rt; }) == 0)
        throw std::invalid_argument("Attempting to remove a RenderTexture that was not allocated: " + rt->GetName());
}

TextureHistory::Step TextureHistory::Advance(const TextureDescription& description, const std::string& name)
{
    // Last frame's target becomes the history, and the texture from two frames ago is written
    // next. The history is null on the first call and whenever the description has changed.
    std::swap(m_Before, m_Now);
    return {m_Before.Holds(description) ? m_Before.Get() : nullptr, m_Now.Ensure(description, name)};
}

void TextureHistory::Drop()
{
    m_Before.Drop();
    m_Now.Drop();
}
