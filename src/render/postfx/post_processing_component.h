// The bases of the effects. Each camera has one of every effect, bound in every frame to a model of its profile.
#pragma once
#include "engine/render/camera.h"
#include "src/render/postfx/factories.h"
#include "src/render/postfx/graphics_utils.h"
#include "src/render/postfx/post_processing_model.h"

class PostProcessingProfile;
enum class DebugViewMode;

// What the effects of one camera share for a frame.
struct PostProcessingContext {
    PostProcessingContext& Reset() { return *this = {}; }
    void Interrupt() { interrupted = true; } // a debug view has taken the place of the image
    bool Shows(DebugViewMode mode) const;

    bool isGBufferAvailable() const;
    bool isHdr() const { return camera->GetAllowHdr(); }
    int width() const { return camera->GetPixelWidth(); }
    int height() const { return camera->GetPixelHeight(); }
    tessel::Rect viewport() const { return camera->GetViewRect(); }
    tessel::TextureDescription ImageDescription() const; // of a texture that can hold the camera's image

    tessel::Ref<PostProcessingProfile> profile;
    tessel::Ref<tessel::Camera> camera;
    MaterialFactory* materialFactory = nullptr;
    RenderTextureFactory* renderTextureFactory = nullptr;
    bool interrupted = false;
};

class PostProcessingComponentBase {
public:
    virtual ~PostProcessingComponentBase() = default;
    virtual unsigned GetCameraFlags() const { return tessel::DepthMode::None; }
    virtual bool active() const = 0;
    virtual void OnEnable() {}
    virtual void OnDisable() {}                        // gives up all that it keeps; may come twice
    virtual PostProcessingModel* GetModel() const = 0; // none before the first frame
    virtual void Unbind() = 0;

protected:
    tessel::Material* MaterialOf(const char* shaderName) const { return context->materialFactory->Get(shaderName); }

    PostProcessingContext* context = nullptr;
};

template <class Model>
class PostProcessingComponent : public PostProcessingComponentBase {
public:
    void Init(PostProcessingContext& pcontext, const tessel::SharedRecord<Model>& pmodel)
    {
        context = &pcontext;
        model = pmodel.Share();
    }
    PostProcessingModel* GetModel() const override { return model.get(); }
    void Unbind() override { model.reset(); }
    bool active() const override { return model->enabled() && !context->interrupted && HasWork(); }

protected:
    virtual bool HasWork() const { return true; } // with these settings, on this device
    const typename Model::Settings& settings() const { return model->settings(); }

    std::shared_ptr<Model> model;
};

// Recorded anew in every frame, into a list on the camera.
template <class Model>
class PostProcessingComponentCommandBuffer : public PostProcessingComponent<Model> {
public:
    virtual tessel::CameraEvent GetCameraEvent() const = 0;
    virtual const char* GetName() const = 0;
    virtual void PopulateCommandBuffer(tessel::CommandBuffer& cb) = 0;
};

// Works on the finished image, most of them by keywords and values of the one uber pass.
template <class Model>
class PostProcessingComponentRenderTexture : public PostProcessingComponent<Model> {
public:
    virtual void Prepare(tessel::Material&) {}
};
