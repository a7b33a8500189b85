#include "engine/render/register.h"

#include "engine/render/camera.h"
#include "engine/render/material.h"
#include "engine/render/mesh.h"
#include "engine/scene/frame.h"

namespace tessel {

void RegisterRender()
{
    DescribeMaterials();
    DescribeCamera();
    DescribeRenderer();
    DescribeMeshes();
    Frame::Hook(Frame::Cameras, Camera::RenderAll);
}

} // namespace tessel
