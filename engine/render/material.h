// How something is drawn: a shader, and the values and keywords it is given.
//
//   { "Shader": { "asset": "ui_alpha.shader" }, "Keywords": ["FOG"], "RenderQueue": 3000, "Instancing": true,
//     "Values": { "_Color": [1, 1, 1, 1], "_MainTex": { "asset": "mask.png" } } }
#pragma once
#include "engine/render/shader.h"

namespace tessel {

class Material : public Asset {
    REFERENCE(Shader, Shader) // values and keywords stay when it changes
    PROPERTY(bool, Instancing, false)
    PROPERTY(PropertyBlock, Values) // those that were set

public:
    explicit Material(Shader* shader = nullptr) : m_Shader(shader) {}
    Material* Copy() const;

    int GetRenderQueue() const; // that of the shader, unless it was set
    void SetRenderQueue(int queue) { m_RenderQueue = queue; }

    void Set(PropertyName name, ShaderValue value) { m_Values.Set(name, std::move(value)); }
    void Unset(PropertyName name) { m_Values.Unset(name); }
    ShaderValue Get(PropertyName name) const; // as it was set, else the shader's start value
    bool Has(PropertyName name) const;        // set, or declared by the shader
    Texture* GetMainTexture() const { return Get("_MainTex").To<Texture*>(); }
    void SetMainTexture(Texture* texture) { Set("_MainTex", texture); }

    void SetKeyword(const std::string& keyword, bool on) { SetKeywordIn(m_Keywords, keyword, on); }
    bool HasKeyword(const std::string& keyword) const { return m_Keywords.contains(keyword); }
    std::vector<std::string> GetKeywords() const { return {m_Keywords.begin(), m_Keywords.end()}; }
    void SetKeywords(const std::vector<std::string>& keywords)
    {
        m_Keywords = Keywords(keywords.begin(), keywords.end());
    }

    int PassCount() const;                       // 0 without a shader
    int FindPass(const std::string& name) const; // the first of that name; -1 when there is none

private:
    int m_RenderQueue = -1;
    Keywords m_Keywords;
};

void DescribeMaterial();

} // namespace tessel
