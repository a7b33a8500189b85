/*
 * Answers what a material is drawn with. Values, presence and render queue are looked up in the
 * material first and in its shader second, and each lookup has an answer for a material without a
 * shader. Passes come from the shader alone.
 */
#include "engine/render/material.h"

#include "engine/assets/assets.h"
#include "engine/assets/data_asset.h"

#include <algorithm>

namespace tessel {

Material* Material::Copy() const
{
    auto* copy = new Material(GetShader());
    copy->SetName(m_Name);
    // Taken as it is stored and not through GetRenderQueue: a copy of a material with -1 goes on
    // following its shader.
    copy->m_RenderQueue = m_RenderQueue;
    copy->m_Instancing = m_Instancing;
    copy->m_Values = m_Values;
    copy->m_Keywords = m_Keywords;
    return copy;
}

int Material::GetRenderQueue() const
{
    // Below 0 means not set. A queue of 3000 is returned as it is; -1 gives the shader's queue, or
    // -1 itself when there is no shader.
    if (m_RenderQueue >= 0 || !m_Shader)
        return m_RenderQueue;
    return m_Shader->GetRenderQueue();
}

ShaderValue Material::Get(PropertyName name) const
{
    if (const ShaderValue* value = m_Values.Find(name))
        return *value;
    return m_Shader ? m_Shader->GetProperties().Get(name) : ShaderValue();
}

bool Material::Has(PropertyName name) const
{
    return m_Values.Has(name) || (m_Shader && m_Shader->GetProperties().Has(name));
}

int Material::PassCount() const
{
    // A shader that lists no passes still counts as having one, though FindPass gives -1 for every
    // name there.
    return m_Shader ? std::max(1, static_cast<int>(m_Shader->GetPasses().size())) : 0;
}

int Material::FindPass(const std::string& name) const
{
    if (!m_Shader)
        return -1;
    auto& passes = m_Shader->GetPasses();
    auto found = std::ranges::find(passes, name);
    return found == passes.end() ? -1 : static_cast<int>(found - passes.begin());
}

void DescribeMaterial()
{
    Describe<Material, Asset>("Material")
        .New<Shader*>()
        .Stored("Shader", &Material::GetShader, &Material::SetShader)
        .Stored("RenderQueue", &Material::GetRenderQueue, &Material::SetRenderQueue)
        .Stored("Instancing", &Material::GetInstancing, &Material::SetInstancing)
        .Property("MainTexture", &Material::GetMainTexture, &Material::SetMainTexture)
        .Property("Values", &Material::GetValues, &Material::SetValues)
        .Property("Keywords", &Material::GetKeywords, &Material::SetKeywords)
        .Property("PassCount", &Material::PassCount)
        .Method("Copy", &Material::Copy)
        .Method("Set", &Material::Set)
        .Method("Get", &Material::Get)
        .Method(
            "GetColor", +[](Material& self, PropertyName name) { return self.Get(name).To<Color>(); })
        .Method("Has", &Material::Has)
        .Method("SetKeyword", &Material::SetKeyword)
        .Method("HasKeyword", &Material::HasKeyword)
        .Method("FindPass", &Material::FindPass);
    Assets::SetMaker(AssetKind::Material, MakeDescribed<Material>);
}

} // namespace tessel
