// What several components want of one camera at the same time. Hold the answer for as long as you want it.
#pragma once
#include "engine/core/wishes.h"
#include "engine/render/camera.h"

// Bits of DepthMode. Whoever needs one has it; the camera's own are off while somebody brings the depth in another way.
struct DepthNeeds {
    struct Value {
        unsigned Modes() const { return (m_Replaced ? 0 : m_Own) | m_Needed; }
        unsigned m_Own = 0, m_Needed = 0;
        bool m_Replaced = false;
    };
    struct Wanted {
        unsigned m_Needed = 0;
        bool m_Replaces = false;
    };
    static Value Fulfil(const Value& value, const Wanted& wanted)
    {
        return {value.m_Own, value.m_Needed | wanted.m_Needed, value.m_Replaced || wanted.m_Replaces};
    }
    static Value Original(const Value& original, const Value& written, const Value& found)
    {
        return {tessel::Bits<unsigned>::Original(original.m_Own, written.Modes(), found.Modes())};
    }
};

struct CameraWishes {
    // CameraWishes::Depth[camera].Want({.m_Needed = DepthMode::Depth})
    inline static tessel::WishesOf<tessel::Camera, DepthNeeds::Value, DepthNeeds> Depth{
        [](const tessel::Camera& camera) { return DepthNeeds::Value{camera.GetDepthMode()}; },
        [](tessel::Camera& camera, const DepthNeeds::Value& value) { camera.SetDepthMode(value.Modes()); }};
    inline static tessel::WishesOf<tessel::Camera, bool> Msaa{&tessel::Camera::GetAllowMsaa,
                                                              &tessel::Camera::SetAllowMsaa};
    // CameraWishes::Layers[camera].Want({.m_Off = bits}): without these layers in its picture.
    inline static tessel::WishesOf<tessel::Camera, int, tessel::Bits<int>> Layers{&tessel::Camera::GetCullingMask,
                                                                                  &tessel::Camera::SetCullingMask};
    inline static tessel::WishesOf<tessel::Camera, tessel::ClearFlags> Clear{&tessel::Camera::GetClear,
                                                                             &tessel::Camera::SetClear};
};
