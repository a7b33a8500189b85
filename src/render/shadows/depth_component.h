// Gives shaders the depth of the opaque scene as "_CameraDepthTexture" without drawing it twice: the camera on its
// object renders into textures of this component, whose depth is copied and whose colour then goes to where the camera
// draws.
#pragma once
#include "engine/render/camera.h"
#include "engine/render/pooled_texture.h"

namespace K4V {

class DepthComponent : public tessel::Component, public tessel::ICameraListener {
public:
    void SetDepthRTFormat(tessel::RenderTextureFormat depthRTFormat) { m_DepthRTFormat = depthRTFormat; }

    void OnCreate() override; // a second one on an object ends itself
    void OnEnable() override;
    void OnBeforeRender() override;
    void OnAfterRender() override;
    void OnDisable() override;

private:
    void Fit(tessel::PooledTexture& target, const char* name, int depthBits, tessel::RenderTextureFormat format) const;

    std::optional<tessel::CommandBuffer> m_CmdDepthCopy;
    tessel::PooledTexture m_ColorBuffer, m_DepthBuffer,
        m_CameraDepthTexture; // from the first render until it is disabled
    tessel::Ref<tessel::Camera> m_Camera;
    tessel::RenderTextureFormat m_DepthRTFormat = tessel::RenderTextureFormat::R16;
    tessel::PropertyName m_DepthMapID = "_CameraDepthTexture";
};

void DescribeDepthComponent();

} // namespace K4V
