/*
 * Applies the current quality level to a camera's post-processing, HDR and fog, and switches off
 * objects at the lowest level. Both controllers act in SetLODState, which can run again whenever a
 * level is applied.
 */
#include "src/render/quality/scene_lod_controllers.h"

#include "src/render/postfx/post_processing.h"
#include "src/render/quality/lod_setting.h"
#include "src/render/scene_wishes.h"

void ImageProcessLODController::OnCreate()
{
    m_Camera = GetOwner()->Get<tessel::Camera>();
    m_ImageProcessor = GetOwner()->Get<PostProcessing>();
    // The base comes last: a controller can be told a level while it is being added, and
    // SetLODState does nothing without the camera and the processor.
    LODController::OnCreate();
}

void ImageProcessLODController::OnDestroy()
{
    LODController::OnDestroy();
    // Dropped after the base has finished, so the wish against fog ends with this controller.
    m_NoFog.reset();
}

void ImageProcessLODController::SetLODState(LODSetting* setting)
{
    if (!m_Camera || !m_ImageProcessor || !setting || !m_ImageProcessor->profile)
        return;
    const LODRenderSetting& level = setting->GetCurentSetting();
    m_ImageProcessor->Switch().SetOriginal(level.IsOpenImageProcess);
    m_Camera->SetAllowHdr(level.IsOpenHDR);
    const PostProcessingProfile& profile = *m_ImageProcessor->profile;
    profile.bloom->SetEnabled(level.IsOpenBloomImageProcess);
    profile.colorGrading->SetEnabled(level.IsOpenToneMappingImageProcess);
    profile.distortion->SetEnabled(level.IsOpenDistortionImageProcess);
    profile.antialiasing->SetEnabled(level.IsOpenAntialiasing);
    profile.vignette->SetEnabled(level.IsOpenVignette);
    // With fog allowed the wish is empty, not a wish for fog.
    m_NoFog = level.IsOpenFog ? nullptr : SceneWishes::Fog.Want(false);
}

void SceneObjectDisableLODController::SetLODState(LODSetting* setting)
{
    if (setting && setting->CurentLODLevel() == LODSetting::kLowestLevel)
        GetOwner()->SetActive(false);
}

void DescribeSceneLODControllers()
{
    tessel::Describe<ImageProcessLODController, LODController>("ImageProcessLODController");
    tessel::Describe<SceneObjectDisableLODController, LODController>("SceneObjectDisableLODController");
}
