// The base of everything that is loaded from a bundle or made in code and shared: textures, templates, sounds, data.
#pragma once
#include "engine/core/object.h"

#include <string>

namespace tessel {

enum class AssetKind : uint8_t {
    Any, Template, Scene, Text, Data, Texture, Sprite, Atlas, Material, Shader, ShaderSet, Mesh, Clip, Controller, Font,
    Audio, Movie, Skeleton
};

class Asset : public Object {
public:
    explicit Asset(std::string name = "") { m_Name = std::move(name); }

    bool BelongsToBundle() const { return m_OfBundle; }
    void SetBelongsToBundle(bool belongs) { m_OfBundle = belongs; }

private:
    bool m_OfBundle = false; // its bundle ends it; DestroyNow refuses
};

} // namespace tessel
