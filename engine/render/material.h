// How something is drawn: a shader and the values it is given.
//
// Stored as { "Name": "K4V/UI/Alpha", "RenderQueue": 3000 } and { "Shader": { "asset": "ui_alpha.shader" },
// "Values": { "_Color": [1, 1, 1, 1], "_MainTex": { "asset": "mask.png" } } }.
#pragma once
#include "engine/assets/texture.h"
#include "engine/core/value.h"

namespace tessel {

class Shader : public Asset {
    PROPERTY(int, RenderQueue, 2000)

public:
    static Shader* Find(const std::string& name); // among all that are loaded; none when missing

    // Values that every shader reads.
    static void SetGlobal(const std::string& name, Value value) { s_Globals[name] = std::move(value); }
    static Value GetGlobal(const std::string& name);

private:
    inline static Map s_Globals;
};

// Shaders that are made ready before they are first needed: { "Shaders": [ { "asset": "ui_alpha.shader" } ] }.
class ShaderSet : public Asset {
public:
    void WarmUp() { m_IsWarm = true; }
    bool IsWarm() const { return m_IsWarm; }
    std::vector<Ref<Shader>> m_Shaders;

private:
    bool m_IsWarm = false;
};

class Material : public Asset {
    REFERENCE(Shader, Shader)

public:
    explicit Material(Shader* shader = nullptr) : m_Shader(shader) {}
    Material* Copy() const;

    int GetRenderQueue() const; // that of the shader, unless it was set
    void SetRenderQueue(int queue) { m_RenderQueue = queue; }

    // Numbers, colours (Value::From), lists, textures.
    void Set(const std::string& name, Value value) { m_Values[name] = std::move(value); }
    Value Get(const std::string& name) const;
    bool Has(const std::string& name) const { return m_Values.Find(name) != nullptr; }
    Texture* GetMainTexture() const { return Get("_MainTex").To<Texture*>(); }
    void SetMainTexture(Texture* texture) { Set("_MainTex", texture); }

    const Map& GetValues() const { return m_Values; }
    void SetValues(const Map& values) { m_Values = values; }

private:
    int m_RenderQueue = -1;
    Map m_Values;
};

void DescribeMaterials();

} // namespace tessel
