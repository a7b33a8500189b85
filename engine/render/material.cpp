#include "engine/render/material.h"

#include "engine/assets/assets.h"
#include "engine/assets/data_asset.h"

namespace tessel {

Shader* Shader::Find(const std::string& name)
{
    for (Asset* asset : Asset::All())
        if (asset->Alive() && asset->GetName() == name)
            if (auto* shader = dynamic_cast<Shader*>(asset))
                return shader;
    return nullptr;
}

Value Shader::GetGlobal(const std::string& name)
{
    const Value* value = s_Globals.Find(name);
    return value ? *value : Value();
}

Material* Material::Copy() const
{
    auto* copy = new Material(GetShader());
    copy->SetName(m_Name);
    copy->m_RenderQueue = m_RenderQueue;
    copy->m_Values = m_Values;
    return copy;
}

int Material::GetRenderQueue() const
{
    if (m_RenderQueue >= 0 || !m_Shader)
        return m_RenderQueue;
    return m_Shader->GetRenderQueue();
}

Value Material::Get(const std::string& name) const
{
    const Value* value = m_Values.Find(name);
    return value ? *value : Value();
}

void DescribeMaterials()
{
    Describe<Shader, Asset>("Shader")
        .Static("Find", &Shader::Find)
        .Static("SetGlobal", &Shader::SetGlobal)
        .Static("GetGlobal", &Shader::GetGlobal)
        .Stored("RenderQueue", &Shader::GetRenderQueue, &Shader::SetRenderQueue);
    Describe<ShaderSet, Asset>("ShaderSet").Data("Shaders", &ShaderSet::m_Shaders).Method("WarmUp", &ShaderSet::WarmUp);
    Describe<Material, Asset>("Material")
        .New<Shader*>()
        .Stored("Shader", &Material::GetShader, &Material::SetShader)
        .Stored("RenderQueue", &Material::GetRenderQueue, &Material::SetRenderQueue)
        .Property("MainTexture", &Material::GetMainTexture, &Material::SetMainTexture)
        .Property("Values", &Material::GetValues, &Material::SetValues)
        .Method("Copy", &Material::Copy)
        .Method("Set", &Material::Set)
        .Method("Get", &Material::Get)
        .Method("Has", &Material::Has);
    Assets::SetMaker(AssetKind::Shader, MakeDescribed<Shader>);
    Assets::SetMaker(AssetKind::ShaderSet, MakeDescribed<ShaderSet>);
    Assets::SetMaker(AssetKind::Material, MakeDescribed<Material>);
}

} // namespace tessel
