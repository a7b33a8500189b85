// What the effects share that hang command lists on cameras.
#pragma once
#include "engine/render/camera.h"

struct CommandBufferUtility {
    // Asked before a camera is let draw straight to its target again. Nobody knows who else reads its image, so a
    // camera that was once forced into a texture stays so.
    static bool HaveCustomCommandBuffers(const tessel::Camera*) { return true; }
};

// A list that is on at most one camera, once, and remembers where: the fields that named the place may have changed by
// the time it is taken off.
class CameraCommands : public tessel::CommandBuffer {
public:
    using CommandBuffer::CommandBuffer;

    void Attach(tessel::Camera& camera, tessel::CameraEvent event)
    {
        Detach();
        camera.AddCommands(event, this);
        m_Camera = &camera;
        m_Event = event;
    }
    tessel::Camera* Detach() // the camera that it was on, or none
    {
        tessel::Camera* camera = std::exchange(m_Camera, nullptr).Get();
        if (camera)
            camera->RemoveCommands(m_Event, this);
        return camera;
    }
    tessel::Camera* AttachedTo() const { return m_Camera.Get(); }

    // The same for a list that reads what the camera has drawn.
    void AttachToImage(tessel::Camera& camera, tessel::CameraEvent event)
    {
        DetachFromImage();
        Attach(camera, event);
        camera.AddImageReader();
    }
    void DetachFromImage()
    {
        if (tessel::Camera* camera = Detach())
            camera->RemoveImageReader();
    }

private:
    tessel::Ref<tessel::Camera> m_Camera;
    tessel::CameraEvent m_Event = tessel::CameraEvent::None;
};
