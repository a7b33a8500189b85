// What several components want of the whole picture at the same time. Hold the answer for as long as you want it.
#pragma once
#include "engine/core/wishes.h"
#include "engine/render/lightmaps.h"
#include "engine/render/quality.h"
#include "engine/render/shader.h"

struct SceneWishes {
    // SceneWishes::Keyword("K4V_STAGE").Want(true): for all shaders.
    static tessel::Wishes<bool> Keyword(const std::string& name)
    {
        static std::map<std::string, tessel::Wishes<bool>> s_Known;
        const auto read = [name] { return tessel::Shader::HasKeyword(name); };
        const auto write = [name](bool on) { tessel::Shader::SetKeyword(name, on); };
        return s_Known.try_emplace(name, read, write).first->second;
    }
    inline static tessel::Wishes<bool> Fog{&tessel::Quality::GetFog, &tessel::Quality::SetFog};
    inline static tessel::Wishes<tessel::LightmapMode> LightmapMode{&tessel::Lightmaps::GetMode,
                                                                    &tessel::Lightmaps::SetMode};
    inline static tessel::Wishes<tessel::ShadowQuality> Shadows{&tessel::Quality::GetShadows,
                                                                &tessel::Quality::SetShadows};
};
