// The renderers of one shadow caster with their materials, and which pass of each draws the shadow: looked up once for
// each shader that a material wears, so that drawing asks for no name.
#pragma once
#include "engine/render/renderer.h"

#include <unordered_map>

class CasterRenderers {
public:
    using List = std::vector<tessel::Ref<tessel::Renderer>>;

    void Rebuild(const std::vector<tessel::Renderer*>& renderers, std::string passName);
    bool IsBuilt() const { return m_IsBuilt; }

    const List& renders() const { return m_Renders; }
    void SetRenders(List renders); // those that were not there at the last rebuild have no slots
    int FindShadowPassID(const tessel::Material* material) const; // -1: it has no such pass

    // call(renderer, slot, material) for the running renderers. The material is none where it or its shader is missing.
    template <class F>
    void EachSlot(F call) const
    {
        for (const auto& renderer : m_Renders) {
            const auto cached = m_MatCache.find(renderer.Id());
            if (!renderer || !renderer->IsRunning() || cached == m_MatCache.end())
                continue;
            for (int slot = 0; slot < std::ssize(cached->second); ++slot) {
                tessel::Material* material = cached->second[slot].Get();
                call(renderer.Get(), slot, material && material->GetShader() ? material : nullptr);
            }
        }
    }

private:
    struct ShadowPass {
        int32_t m_Shader = 0; // in which it was looked up; a look or a clip may change it
        int m_Index = -1;
    };
    List m_Renders;
    std::string m_PassName;
    std::unordered_map<int32_t, std::vector<tessel::Ref<tessel::Material>>> m_MatCache; // by the renderer's id
    mutable std::unordered_map<int32_t, ShadowPass> m_MatID2ShadowPassID;
    bool m_IsBuilt = false;
};
