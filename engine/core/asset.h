// The base of everything that is loaded from a bundle or made in code and shared: textures, templates, sounds, data.
#pragma once
#include "engine/core/object.h"

#include <string>
#include <unordered_set>

namespace tessel {

enum class AssetKind : uint8_t {
    Any,
    Template,
    Scene,
    Text,
    Data,
    Texture,
    Sprite,
    Atlas,
    Material,
    Shader,
    ShaderSet,
    Mesh,
    Clip,
    Controller,
    Font,
    Audio,
    Movie,
    Skeleton
};

class Asset : public Object {
public:
    explicit Asset(std::string name = "")
    {
        m_Name = std::move(name);
        s_All.insert(this);
    }
    ~Asset() override { s_All.erase(this); }

    // Everybody's; the engine ends those that no bundle owns.
    static const std::unordered_set<Asset*>& All() { return s_All; }

    bool BelongsToBundle() const { return m_OfBundle; }
    void SetBelongsToBundle(bool belongs) { m_OfBundle = belongs; }

private:
    inline static std::unordered_set<Asset*> s_All;
    bool m_OfBundle = false; // its bundle ends it; DestroyNow refuses
};

} // namespace tessel
