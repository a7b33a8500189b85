// A list that copies a camera's image just before its image effects, so that an effect can draw it back changed.
#pragma once
#include "src/effects/command_buffer_utility.h"

class ScreenRedraw {
public:
    using DrawBack = std::function<void(tessel::CommandBuffer& commands, tessel::PropertyName copy,
                                        const tessel::TextureDescription& description)>; // the copy's

    ScreenRedraw(const char* listName, const char* copyName) : m_Commands(listName), m_Copy(copyName) {}

    // Recorded for the camera's size, and anew when that changes. The camera renders into a texture from then on.
    void Start(tessel::Camera& camera, tessel::RenderTextureFormat format, DrawBack drawBack);
    void Stop(); // needed before it dies

private:
    void Record(const tessel::Camera& camera);
    void FollowSize(tessel::Camera* camera);

    CameraCommands m_Commands;
    tessel::PropertyName m_Copy;
    tessel::TextureDescription m_Description;
    DrawBack m_DrawBack;
};
