// A picture by its name: the main texture of the material NAME.mat, which stays loaded for as long as it is held here.
#pragma once
#include "engine/render/material.h"
#include "src/resource/res_request.h"

class NamedPicture {
public:
    // Both let go of what was held before.
    bool Load(const std::string& name);                 // false when there is no such material
    tessel::Routine LoadAsync(const std::string& name); // to be awaited at once
    void Release() { Hold(nullptr); }
    int Turn() const { return m_Turn; } // another after each of the three: it tells a load that it is outdated

    tessel::Material* GetMaterial() const { return m_Request ? m_Request->ObjAs<tessel::Material>() : nullptr; }
    tessel::Texture* GetTexture() const { return GetMaterial() ? GetMaterial()->GetMainTexture() : nullptr; }

private:
    void Hold(ResRequestPtr request);

    ResRequestPtr m_Request;
    int m_Turn = 0;
};
