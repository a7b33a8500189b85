/*
 * Keeps living shaders findable by name. SetName enters a shader in the table, and Unlist, which
 * also runs when a shader dies, takes it out, so that the raw pointers there do not outlast their
 * objects. Find asks the table first and has the built-in shaders loaded only on a miss.
 */
#include "engine/render/shader.h"

#include "engine/assets/assets.h"
#include "engine/assets/builtin_store.h"
#include "engine/assets/data_asset.h"

namespace tessel {

namespace {

std::unordered_map<std::string, std::vector<Shader*>> s_ByName; // the oldest of a name first; no list is empty

Shader* FindLoaded(const std::string& name)
{
    auto found = s_ByName.find(name);
    return found == s_ByName.end() ? nullptr : found->second.front();
}

} // namespace

Shader* Shader::Find(const std::string& name)
{
    if (Shader* shader = FindLoaded(name))
        return shader;
    // The name does not tell which file to load, so a miss loads them all. The second lookup can
    // see them because SetName is the one place that fills the table.
    BuiltinStore::LoadAll(AssetKind::Shader); // a shader's name stands inside its file
    return FindLoaded(name);
}

void Shader::SetName(std::string name)
{
    // Unlist looks under the present m_Name, so it has to run before the name changes; otherwise
    // the entry under the old name would stay.
    Unlist();
    m_Name = std::move(name);
    if (Alive())
        s_ByName[m_Name].push_back(this);
}

void Shader::Unlist()
{
    auto found = s_ByName.find(m_Name);
    // FindLoaded calls front() unchecked, so a list goes with its last shader. If two share a name
    // and the older goes, the younger is found from then on.
    if (found != s_ByName.end() && std::erase(found->second, this) && found->second.empty())
        s_ByName.erase(found);
}

void Shader::ResetGlobals()
{
    s_Globals.Clear();
    s_Keywords.clear();
    s_GlobalMaxLod = INT32_MAX;
}

void DescribeShaders()
{
    Describe<Shader, Asset>("Shader")
        .Static("Find", &Shader::Find)
        .Static("PropertyId", &Shader::PropertyId)
        .Static("SetGlobal", &Shader::SetGlobal)
        .Static("GetGlobal", &Shader::GetGlobal)
        .Static("SetKeyword", &Shader::SetKeyword)
        .Static("HasKeyword", &Shader::HasKeyword)
        .StaticProperty("GlobalMaxLod", &Shader::GetGlobalMaxLod, &Shader::SetGlobalMaxLod)
        .Stored("RenderQueue", &Shader::GetRenderQueue, &Shader::SetRenderQueue)
        .Stored("Passes", &Shader::GetPasses, &Shader::SetPasses)
        .Stored("Properties", &Shader::GetProperties, &Shader::SetProperties)
        .Stored("MaxLod", &Shader::GetMaxLod, &Shader::SetMaxLod)
        .Stored("Supported", &Shader::GetSupported, &Shader::SetSupported)
        .Method("IsSupported", &Shader::IsSupported);
    Describe<ShaderSet, Asset>("ShaderSet").Data("Shaders", &ShaderSet::m_Shaders).Method("WarmUp", &ShaderSet::WarmUp);
    Assets::SetMaker(AssetKind::Shader,
                     [](const std::string& name, std::string_view json) { return FillWhole(new Shader, name, json); });
    Assets::SetMaker(AssetKind::ShaderSet, MakeDescribed<ShaderSet>);
}

} // namespace tessel
