// The renderer on its object outlines a lit area. It is drawn into a mask in place of the scene, and the main camera's
// image is drawn again through that mask. The renderer stays off afterwards.
#pragma once
#include "engine/render/kept_texture.h"
#include "engine/render/renderer.h"
#include "src/effects/screen/screen_redraw.h"

class LightRangeComponent : public tessel::Component {
public:
    void OnCreate() override; // one to an object
    void OnEnable() override; // idle without a main camera or a renderer
    void OnDisable() override;

private:
    void SetUpMask();
    void SetUpRange();
    void RenderMaskMap(tessel::Camera* camera);

    ScreenRedraw m_CommandBuffer{"K4VLightRange", "_K4VScreenCopyTexture"};
    tessel::CommandBuffer m_MaskCommandBuffer{"K4VLightRangeMask"};
    tessel::Ref<tessel::Material> m_RangeLightMaterial, m_RendMaskMaterial;
    tessel::Ref<tessel::Renderer> m_SelfRender;
    tessel::Ref<tessel::Camera> renderCamera;
    tessel::KeptTexture maskRT;
};

void DescribeLightRangeComponent();
