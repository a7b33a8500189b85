// What several components want of one camera at the same time. Hold the answer for as long as you want it.
#pragma once
#include "engine/core/wishes.h"
#include "engine/render/camera.h"

struct CameraWishes {
    // CameraWishes::Layers[camera].Want({.m_Off = bits}): without these layers in its picture.
    inline static tessel::WishesOf<tessel::Camera, int, tessel::Bits<int>> Layers{&tessel::Camera::GetCullingMask,
                                                                                  &tessel::Camera::SetCullingMask};
};
