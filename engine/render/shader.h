// A shader as a record of what it offers, and the values and keywords that all shaders read.
//
//   { "Name": "K4V/UI/Alpha", "RenderQueue": 3000, "Passes": ["Main", "OutLine"], "Supported": true,
//     "Properties": { "_Color": [1, 1, 1, 1], "_MainTex": null } }
//
// Without "Name" it has that of its file. Without "Passes" it has one, and draws may ask for any.
#pragma once
#include "engine/render/property_block.h"

namespace tessel {

class Shader : public Asset {
    PROPERTY(int, RenderQueue, 2000)
    PROPERTY(std::vector<std::string>, Passes)
    PROPERTY(PropertyBlock, Properties) // those that it declares, with their start values
    PROPERTY(int, MaxLod, -1)           // negative: the global limit counts
    PROPERTY(bool, Supported, true)

public:
    static Shader* Find(const std::string& name); // among the loaded, then the built-in ones; none when missing
    static int PropertyId(const std::string& name) { return PropertyName(name).Id(); }

    bool IsSupported() const { return m_Supported; }
    void SetName(std::string name) override;

    static void SetGlobal(PropertyName name, ShaderValue value) { s_Globals.Set(name, std::move(value)); }
    static ShaderValue GetGlobal(PropertyName name) { return s_Globals.Get(name); }
    static const PropertyBlock& GetGlobals() { return s_Globals; }
    static void SetKeyword(const std::string& keyword, bool on) { SetKeywordIn(s_Keywords, keyword, on); }
    static bool HasKeyword(const std::string& keyword) { return s_Keywords.contains(keyword); }
    static const Keywords& GetKeywords() { return s_Keywords; }
    static int GetGlobalMaxLod() { return s_GlobalMaxLod; }
    static void SetGlobalMaxLod(int limit) { s_GlobalMaxLod = limit; }
    static void ResetGlobals(); // for the engine's stop

protected:
    void OnDying() override { Unlist(); }

private:
    void Unlist();

    inline static PropertyBlock s_Globals;
    inline static Keywords s_Keywords;
    inline static int s_GlobalMaxLod = INT32_MAX;
};

// Shaders that are made ready before they are first needed: { "Shaders": [ { "asset": "ui_alpha.shader" } ] }.
class ShaderSet : public Asset {
public:
    void WarmUp() {} // compiles them for the GPU: nothing to do without one
    std::vector<Ref<Shader>> m_Shaders;
};

void DescribeShaders();

} // namespace tessel
