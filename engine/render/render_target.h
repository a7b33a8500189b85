// What a command reads from or draws into. It becomes a texture only when the command runs.
#pragma once
#include "engine/render/property_block.h"

namespace tessel {

struct RenderTarget {
    enum class Kind { None, Screen, Camera, Current, Texture, Temporary };

    RenderTarget(std::nullptr_t = nullptr) {} // none: a blit without a source
    RenderTarget(Texture* texture) : m_Kind(texture ? Kind::Texture : Kind::None), m_Texture(texture) {}
    // A texture that a list took under this name.
    RenderTarget(PropertyName name) : m_Kind(Kind::Temporary), m_Name(name) {}
    RenderTarget(const char* name) : RenderTarget(PropertyName(name)) {}
    RenderTarget(int id) : RenderTarget(PropertyName(id)) {}

    static RenderTarget Screen() { return RenderTarget(Kind::Screen); }
    static RenderTarget Camera() { return RenderTarget(Kind::Camera); }   // its image; outside a camera, the screen
    static RenderTarget Current() { return RenderTarget(Kind::Current); } // what was last drawn into or set

    Kind m_Kind = Kind::None;
    Ref<Texture> m_Texture;
    PropertyName m_Name;

private:
    explicit RenderTarget(Kind kind) : m_Kind(kind) {}
};

// Scripts give a texture, a name, an id, or one of RenderTarget.Screen, .Camera and .Current.
template <>
struct Pass<RenderTarget> {
    static bool Read(Stack& s, int i, RenderTarget& to)
    {
        if (Texture* texture = nullptr; Pass<Texture*>::Read(s, i, texture))
            to = texture;
        else if (RenderTarget* target = nullptr; Pass<RenderTarget*>::Read(s, i, target))
            to = *target;
        else if (PropertyName name; Pass<PropertyName>::Read(s, i, name))
            to = name;
        else
            return false;
        return true;
    }
    static void Write(Stack& s, const RenderTarget& target)
    {
        s.m_Do->PushRecord(s, TypeOf<RenderTarget>(), &target, nullptr);
    }
};

} // namespace tessel
