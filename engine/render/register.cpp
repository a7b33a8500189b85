#include "engine/render/register.h"

#include "engine/render/camera.h"
#include "engine/render/material.h"
#include "engine/render/renderer.h"
#include "engine/scene/frame.h"

namespace tessel {

void RegisterRender()
{
    DescribeMaterials();
    DescribeCamera();
    DescribeRenderer();
    Frame::Hook(Frame::Cameras, Camera::RenderAll);
}

} // namespace tessel
