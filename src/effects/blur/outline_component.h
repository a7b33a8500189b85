// A soft coloured line around an object, for one camera. Before that camera culls, the silhouettes of the renderers and
// skeletons below the object are drawn into a mask; a list blurs the mask and lays the line over the camera's image.
// The list is made anew for each rendering and taken off after it.
#pragma once
#include "engine/animation/skeleton.h"
#include "engine/render/kept_texture.h"
#include "engine/render/renderer.h"
#include "src/effects/command_buffer_utility.h"

class OutlineComponent : public tessel::Component {
public:
    enum class BlendType { Add, Blend };

    int32_t downSample = 0; // halves the size of the mask so many times
    int32_t blurNum = 3;
    tessel::Color outlinColor = tessel::Color::White();
    float intensity = 1.5f; // nothing is drawn unless it and the colour's alpha multiply to more than 0
    float outlineSize = 1;
    BlendType blendType = BlendType::Add;
    tessel::Ref<tessel::Camera> m_CustomCamera; // none: those with the main tag, unless it stands in a 3D view
    float cutoff = 0;                           // for materials without "_Clip"

    void SetDirty() { m_IsDirty = true; } // children have come or gone

    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void UpdateRenders();
    void OnBeforeCull(tessel::Camera* camera);
    void OnAfterRender(tessel::Camera* camera);
    void DrawMask(const tessel::Camera& camera);
    void RecordRenderers(tessel::CommandBuffer& list);
    void RecordSlot(tessel::CommandBuffer& list, tessel::Renderer& renderer, int slot, size_t place);
    void RecordSkeletons(tessel::CommandBuffer& list);
    void RecordOutline(const tessel::Camera& camera);
    void SyncMats(const tessel::Material& from, tessel::Material& to) const;
    void KeepSilhouettes(size_t count);

    CameraCommands m_OutlineCmd{"OutlineDraw"};
    tessel::Ref<tessel::Material> m_RendMaterial;
    std::vector<tessel::Ref<tessel::Material>> m_RendMaterialList; // one for each material slot, over the frames
    tessel::KeptTexture maskRT;
    std::vector<tessel::Ref<tessel::Renderer>> m_Renders;
    std::vector<tessel::Ref<tessel::SkeletonGraphic>> m_Skeletons;
    std::vector<tessel::Ref<tessel::SkeletonMultiGraphic>> m_MultiObjSkeletons;
    tessel::Ref<tessel::Camera> renderCamera; // the one that was forced into a texture
    bool m_IsDirty = true;
};

void DescribeOutlineComponent();
