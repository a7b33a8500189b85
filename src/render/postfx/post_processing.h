// Runs the effects of a profile around the frame of the camera on the same object. README.md has their order.
#pragma once
#include "engine/core/wishes.h"
#include "src/render/postfx/post_processing_profile.h"

class PostProcessing : public tessel::Component, public tessel::ICameraListener, public tessel::IImageEffect {
public:
    void SetTiltShiftActive(bool isActive);
    void SetBloomEnable(bool enabled); // nothing before the first frame, or while disabled
    void ResetTemporalEffects();       // for a cut: what came before must not shine through
    tessel::Wishes<bool> Switch();     // the quality level decides whether it is on, and effects may want it off

    tessel::Ref<PostProcessingProfile> profile; // none: the image passes unchanged
    TaaComponent::MatrixFunc jitteredMatrixFunc;

    void OnBeforeCull() override;
    void OnBeforeRender() override;
    void OnImage(tessel::RenderTexture* source, tessel::RenderTexture* destination) override;
    void OnAfterRender() override { m_Effects.m_Taa.RestoreProjection(); }
    void OnGui() override;
    void OnDisable() override;

private:
    struct Effects {
        void Bind(PostProcessingContext& context);
        std::array<PostProcessingComponentBase*, 14> All();

        BuiltinDebugViewsComponent m_DebugViews;
        AmbientOcclusionComponent m_AmbientOcclusion;
        MotionBlurComponent m_MotionBlur;
        TaaComponent m_Taa;
        DepthOfFieldComponent m_DepthOfField;
        BloomComponent m_Bloom;
        ChromaticAberrationComponent m_ChromaticAberration;
        ColorGradingComponent m_ColorGrading;
        UserLutComponent m_UserLut;
        GrainComponent m_Grain;
        VignetteComponent m_Vignette;
        FxaaComponent m_Fxaa;
        TiltShiftComponent m_TiltShift;
        DistortionComponent m_Distortion;
    };
    struct AttachedList {
        AttachedList(tessel::CameraEvent event, const char* name) : m_Event(event), m_Commands(name) {}
        tessel::CameraEvent m_Event;
        tessel::CommandBuffer m_Commands; // leaves the camera when it ends
    };

    bool IsFrameReady() const { return profile && m_Context.profile && m_Context.camera; }
    void CheckObservers();
    void AskForDepth();
    void DisableComponents();
    template <class Model>
    void RecordList(PostProcessingComponentCommandBuffer<Model>& effect);
    void Process(tessel::RenderTexture* source, tessel::RenderTexture* destination);
    bool PrepareUber(tessel::RenderTexture& source, tessel::Material& uber, bool taa);
    void GiveUpFrame(const ShaderNotFound& fault);

    Effects m_Effects;
    std::set<const PostProcessingComponentBase*> m_ComponentStates; // those whose model was on at the last look
    std::map<const PostProcessingComponentBase*, AttachedList> m_CommandBuffers;
    MaterialFactory m_MaterialFactory;
    RenderTextureFactory m_RenderTextureFactory;
    PostProcessingContext m_Context;
    tessel::Ref<PostProcessingProfile> m_PreviousProfile;
    tessel::Wish m_Depth; // that the effects need of the camera
};

void DescribePostProcessing(); // with its profile
