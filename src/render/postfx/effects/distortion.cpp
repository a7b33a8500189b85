/*
 * Renders the objects of the chosen layers through a hidden camera into a texture, and hands it to
 * the uber material with an intensity. PrepareDistorion has to run before Prepare in a frame, as
 * Prepare only passes on what is there. Camera and texture are made on first use and kept until
 * OnDisable.
 */
#include "src/render/postfx/effects/distortion.h"

#include "engine/scene/scene_object.h"

using namespace tessel;

Camera& DistortionComponent::DistortionCamera()
{
    if (!distortionCamera) {
        auto* object = new SceneObject("DistortionCamera-" + std::to_string(context->camera->GetOwner()->Id()));
        object->SetFlags(SceneObject::Hidden | SceneObject::NotSaved);
        distortionCamera = object->Add<Camera>();
        // Switched off so that it draws only when GetDistortionTexture calls Render.
        distortionCamera->SetEnabled(false);
        distortionCamera->SetClear(ClearFlags::SolidColor);
        distortionCamera->SetBackground(ClearColor);
        distortionCamera->SetAllowMsaa(false);
        distortionCamera->SetAllowHdr(false);
    }
    return *distortionCamera;
}

void DistortionComponent::PrepareDistorion()
{
    if (active())
        GetDistortionTexture();
}

void DistortionComponent::GetDistortionTexture()
{
    const glm::ivec2 size = settings().textureResolution;
    Camera& hidden = DistortionCamera();
    // The target first: setting it resets the aspect.
    hidden.SetTarget(distortionTex.Ensure({size.x, size.y, 0, settings().textureFormat}, "FactoryTempTexture"));
    CopyCameraView(*context->camera, hidden);
    // Mask and depth mode are set after the view is copied, so they hold whatever the copy brings
    // along.
    hidden.SetCullingMask(settings().sourceLayer);
    hidden.SetDepthMode(DepthMode::None);
    hidden.Render();
}

void DistortionComponent::Prepare(Material& uber)
{
    const bool distorts = active() && distortionTex.Get(); // none when it was switched on after the culling
    // Also written when false, or the shader would go on distorting with the texture of an earlier
    // frame.
    uber.SetKeyword("K4V_DISTORTION", distorts);
    if (!distorts)
        return;
    uber.Set("_DistortionTex", distortionTex.Get());
    uber.Set("_DistortionIntensity", EachWithin(settings().intensity, -1000, 1000));
}

void DistortionComponent::OnDisable()
{
    // The object was made for this camera alone, so it goes as a whole. With the pointer emptied,
    // DistortionCamera builds a new one when next needed.
    if (const Camera* hidden = std::exchange(distortionCamera, nullptr).Get())
        GraphicsUtils::Destroy(hidden->GetOwner());
    distortionTex.Drop();
}

void DescribeDistortionModel()
{
    using S = DistortionModel::Settings;
    Describe<DistortionModel::Mode>("DistortionModel.Mode").Constant("Layer", DistortionModel::Mode::Layer);
    // The distortionTex described here is a field of the settings, not the component's texture
    // that the camera renders into.
    DescribeModel<DistortionModel>("DistortionModel")
        .Data("intensity", &S::intensity)
        .Data("sourceLayer", &S::sourceLayer)
        .Data("textureResolution", &S::textureResolution)
        .Data("textureFormat", &S::textureFormat)
        .Data("distortionTex", &S::distortionTex);
}
