// The registry of the shaders that code makes materials from: which file of the shader bundle holds which name.
#pragma once
#include "engine/render/material.h"
#include "engine/render/render_texture.h"

#include <optional>

namespace tessel {
class Camera;
}

struct GraphicUtli {
    static std::optional<std::string> ShaderNameToAssetName(const std::string& shaderName); // letter case counts

    // From the shader bundle, which the resource manager has pinned at its start. Failing that, an error line, and what
    // the engine finds by this name. Nothing is cached: keep what you get.
    static tessel::Shader* Find(const std::string& shaderName);
    static tessel::Shader* FindFromBundle(const std::string& shaderName); // pins it itself; none without a word
    static int32_t BundleId(); // another one: what was not found may have come
    static void Test();        // finds each, and writes it to the engine's log

    static bool isSceneCamera(tessel::Camera* /*camera*/) { return false; } // only an editor has one
    static void ReleaseTempRT(tessel::RenderTexture* rt) { tessel::RenderTexture::GiveBack(rt); }
    static void DestoryObject(tessel::Object* obj) { tessel::Destroy(obj); }
};

void DescribeGraphicUtli();
