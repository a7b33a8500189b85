#include "src/render/quality/scene_lod_controllers.h"

#include "engine/render/lightmaps.h"
#include "src/render/postfx/post_processing.h"
#include "src/render/quality/lod_setting.h"

using tessel::Lightmaps;

void ImageProcessLODController::OnCreate()
{
    IsFogEnable = Lightmaps::GetFog();
    s_Latest = this;
    m_Camera = GetOwner()->Get<tessel::Camera>();
    m_ImageProcessor = GetOwner()->Get<PostProcessing>();
    LODController::OnCreate();
}

void ImageProcessLODController::OnDestroy()
{
    LODController::OnDestroy();
    if (!s_Latest || s_Latest == this) // else the fog is that of the next scene
        Lightmaps::SetFog(IsFogEnable);
}

void ImageProcessLODController::SetLODState(LODSetting* setting)
{
    if (!m_Camera || !m_ImageProcessor || !setting || !m_ImageProcessor->profile)
        return;
    const LODRenderSetting& level = setting->GetCurentSetting();
    m_ImageProcessor->SetEnabled(level.IsOpenImageProcess);
    m_Camera->SetAllowHdr(level.IsOpenHDR);
    const PostProcessingProfile& profile = *m_ImageProcessor->profile;
    profile.bloom->SetEnabled(level.IsOpenBloomImageProcess);
    profile.colorGrading->SetEnabled(level.IsOpenToneMappingImageProcess);
    profile.distortion->SetEnabled(level.IsOpenDistortionImageProcess);
    profile.antialiasing->SetEnabled(level.IsOpenAntialiasing);
    profile.vignette->SetEnabled(level.IsOpenVignette);
    Lightmaps::SetFog(IsFogEnable && level.IsOpenFog);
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
