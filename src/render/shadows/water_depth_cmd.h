// Draws the depth of chosen objects, as the main camera sees them, into "_WaterDepthTex": water finds its shores there.
#pragma once
#include "engine/render/camera.h"
#include "engine/render/pooled_texture.h"
#include "engine/render/renderer.h"

struct RenderObject { // one sub-mesh
    tessel::Renderer* renderer() const { return _renderer.Get(); }
    tessel::Material* material() const { return _material.Get(); }
    int index() const { return _index; }

    tessel::Ref<tessel::Renderer> _renderer;
    tessel::Ref<tessel::Material> _material;
    int _index = 0;
};

class WaterDepthCmd : public tessel::Component {
public:
    // AddTarget and RemoveTarget count from the next UpdateAllRender.
    void AddTarget(tessel::SceneObject* target);
    void RemoveTarget(tessel::SceneObject* target);
    void UpdateAllRender();
    void RenderTargetDepth(tessel::Camera* camera); // while no target is in sight, the texture keeps its last image

    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override; // scripts call it too; only here the texture goes back

private:
    friend void DescribeWaterDepthCmd();
    void RecordDraws(const tessel::Frustum& frustum, tessel::Vec3 eye);

    std::vector<tessel::Ref<tessel::SceneObject>> m_TargetObjectList;
    int32_t m_RTSize = 512;
    std::vector<RenderObject> m_DepthRenderQueue;
    tessel::CommandBuffer m_CommandBuffer{"RenderTargetDepth"};
    tessel::PooledTexture m_DepthRT;
    float m_renderDistance = 200;
};

void DescribeWaterDepthCmd();
