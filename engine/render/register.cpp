#include "engine/render/register.h"

#include "engine/render/camera.h"
#include "engine/render/material.h"
#include "engine/render/mesh_collider.h"
#include "engine/render/renderer.h"
#include "engine/scene/frame.h"

namespace tessel {

void RegisterRender()
{
    DescribePropertyBlock();
    DescribeShaders();
    DescribeMaterial();
    DescribeMesh();
    DescribeMeshCollider();
    DescribeCamera();
    DescribeRenderers();
    Frame::Hook(Frame::Cameras, Camera::RenderAll);
}

} // namespace tessel
