#include "src/render/shadows/caster_renderers.h"

using namespace tessel;

void CasterRenderers::Rebuild(const std::vector<Renderer*>& renderers, const std::string& passName)
{
    SetRenders({renderers.begin(), renderers.end()});
    m_MatCache.clear();
    m_MatID2ShadowPassID.clear();
    for (const Renderer* renderer : renderers) {
        m_MatCache[renderer->Id()] = renderer->GetSharedMaterials();
        for (const Ref<Material>& material : renderer->GetSharedMaterials())
            if (const int pass = material ? material->FindPass(passName) : -1; pass >= 0)
                m_MatID2ShadowPassID.try_emplace(material.Id(), pass);
    }
}

void CasterRenderers::SetRenders(List renders)
{
    m_Renders = std::move(renders);
    m_IsBuilt = true;
}

int CasterRenderers::FindShadowPassID(const Material* material) const
{
    const auto found = m_MatID2ShadowPassID.find(material ? material->Id() : 0);
    return found == m_MatID2ShadowPassID.end() ? -1 : found->second;
}
