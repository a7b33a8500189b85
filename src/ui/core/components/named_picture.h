// A picture by its name: the main texture of the material NAME.mat, which stays loaded for as long as it is held here.
#pragma once
#include "engine/render/material.h"
#include "src/resource/renew.h"

class NamedPicture {
public:
    NamedPicture() = default;
    NamedPicture& operator=(const NamedPicture& other); // both hold it

    // Both let go of what was held before.
    bool Load(const std::string& name); // false when there is no such material
    void Hold(ResRequestPtr material);
    void Release() { Hold(nullptr); }
    bool IsLost() const { return HasLostAssets(m_Request); } // to App.DisposeAll

    tessel::Material* GetMaterial() const { return m_Request ? m_Request->ObjAs<tessel::Material>() : nullptr; }
    tessel::Texture* GetTexture() const { return GetMaterial() ? GetMaterial()->GetMainTexture() : nullptr; }

private:
    ResRequestPtr m_Request;
};
