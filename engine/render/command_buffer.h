// Textures that are drawn into, and lists of commands that draw there.
#pragma once
#include "engine/assets/texture.h"

#include <string>
#include <vector>

namespace tessel {

class RenderTexture : public Texture {
public:
    using Texture::Texture;
};

class CommandBuffer {
public:
    void CopyCurrentTarget(RenderTexture* to); // what has been drawn so far, scaled to its size
    void ExecuteNow() const;                   // into the render log

private:
    std::vector<std::string> m_Commands;
};

} // namespace tessel
