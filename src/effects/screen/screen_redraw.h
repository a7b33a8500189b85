// A list that copies a camera's image just before its image effects, so that an effect can draw it back changed.
#pragma once
#include "src/effects/command_buffer_utility.h"

class ScreenRedraw {
public:
    using DrawBack = std::function<void(tessel::CommandBuffer& commands, tessel::PropertyName copy)>;

    ScreenRedraw(const char* listName, const char* copyName) : m_Commands(listName), m_Copy(copyName) {}

    // Recorded once, with the size that the camera has now. The camera renders into a texture from then on.
    void Start(tessel::Camera& camera, tessel::RenderTextureFormat format, const DrawBack& drawBack);
    void Stop();

private:
    CameraCommands m_Commands;
    tessel::PropertyName m_Copy;
};
