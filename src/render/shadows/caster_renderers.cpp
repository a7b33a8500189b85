/*
 * Keeps the materials of each renderer and, for each material, the shadow pass found last with the
 * shader it was found in. Rebuild fills the tables with empty entries, and FindShadowPassID
 * completes them when a material is first drawn.
 */
#include "src/render/shadows/caster_renderers.h"

using namespace tessel;

void CasterRenderers::Rebuild(const std::vector<Renderer*>& renderers, std::string passName)
{
    SetRenders({renderers.begin(), renderers.end()});
    m_PassName = std::move(passName);
    m_MatCache.clear();
    m_MatID2ShadowPassID.clear();
    for (const Renderer* renderer : renderers) {
        m_MatCache[renderer->Id()] = renderer->GetSharedMaterials();
        // An entry resets to "not looked up", which also drops indices found under an earlier pass
        // name. Renderers that share a material share its entry.
        for (const Ref<Material>& material : renderer->GetSharedMaterials())
            m_MatID2ShadowPassID[material.Id()] = {};
    }
}

void CasterRenderers::SetRenders(List renders)
{
    m_Renders = std::move(renders);
    m_IsBuilt = true;
}

int CasterRenderers::FindShadowPassID(const Material* material) const
{
    const Shader* shader = material ? material->GetShader() : nullptr;
    const auto found = shader ? m_MatID2ShadowPassID.find(material->Id()) : m_MatID2ShadowPassID.end();
    if (found == m_MatID2ShadowPassID.end())
        return -1;
    // Stores the current shader and compares it with the former one in a single step. A result of
    // -1 is remembered too, so a shader without the pass is searched once.
    if (std::exchange(found->second.m_Shader, shader->Id()) != shader->Id())
        found->second.m_Index = material->FindPass(m_PassName);
    return found->second.m_Index;
}
