/*
 * Drives two separate scan effects. The line is a global shader keyword with two global values,
 * which SceneScanEfectComponent switches on and feeds. The image scan is a component placed on the
 * scene camera by a shared wish: SceneScanEfectImageComponent asks for it with its material,
 * writes that material's values late in each frame, and SceneScanImage draws with it. Both are
 * undone by dropping the wish.
 */
#include "src/effects/screen/scene_scan.h"

#include "engine/render/pooled_texture.h"
#include "engine/scene/one_per_object.h"
#include "src/effects/screen/scene_camera_activer.h"

using namespace tessel;

namespace {

constexpr const char* kStagePathKeyword = "K4V_STAGEPATHEFFECT";
// Shared by all components of the line, so one that is disabled does not switch the keyword off
// while another still wants it.
Wishes<bool> s_StagePath([] { return Shader::HasKeyword(kStagePathKeyword); },
                         [](bool on) { Shader::SetKeyword(kStagePathKeyword, on); });

Ref<Material> ScanOn(const SceneObject& camera)
{
    const auto* image = camera.Get<SceneScanImage>();
    return image ? image->mat : nullptr;
}

void SetScanOn(SceneObject& camera, const Ref<Material>& mat)
{
    auto* image = camera.Get<SceneScanImage>();
    if (!mat)
        return DestroyNow(image); // at once: a scan that begins in this frame must not take over one that is doomed
    if (!image)
        image = camera.Add<SceneScanImage>();
    image->mat = mat;
}

// The original state is no image component, hence a null material; when the last wish goes,
// SetScanOn gets that null and removes the component.
WishesOf<SceneObject, Ref<Material>> s_Scans(ScanOn, SetScanOn);

} // namespace

Color HDRColor::color() const
{
    // An intensity of 1.5 makes the factor 2.5, so a channel of 0.4 becomes 1. Alpha is scaled as
    // well, and results above 1 are not cut off.
    const float factor = 1 + intensity;
    return {noramlColor.r * factor, noramlColor.g * factor, noramlColor.b * factor, noramlColor.a * factor};
}

void SceneScanEfectComponent::OnCreate()
{
    EndIfSecond(this);
}

void SceneScanEfectComponent::OnEnable()
{
    m_Line = s_StagePath.Want(true);
}

void SceneScanEfectComponent::OnLateFrame()
{
    Shader::SetGlobal("_StagePathColor", StagePathColor.color());
    Shader::SetGlobal("_StagePathFactor", StagePathFactor);
}

void SceneScanEfectComponent::OnDisable()
{
    m_Line.reset();
}

void SceneScanImage::OnImage(RenderTexture* source, RenderTexture* destination)
{
    // Halves are rounded down: a width of 1921 gives 960. The texture is held for this call only.
    const PooledTexture half(ForThisDevice({source->GetWidth() / 2, source->GetHeight() / 2}), "Scan");
    // The material works on the small texture, so it shades about a quarter of the pixels; the
    // second blit just stretches the result to the destination.
    RenderTexture::Blit(source, half.Get(), mat.Get());
    RenderTexture::Blit(half.Get(), destination);
}

void SceneScanEfectImageComponent::OnEnable()
{
    // Without a material there is nothing to draw, so the camera is not even looked for. The
    // search happens only here: a scene camera that appears later is not picked up until the next
    // enable.
    const Camera* main = m_ScanMat ? Camera::Main() : nullptr;
    const Transform* scene = main ? main->GetTransform()->Find(SceneCameraActiver::kSceneCameraName) : nullptr;
    if (scene)
        m_ScanImage = s_Scans[*scene->GetOwner()].Want(m_ScanMat);
}

void SceneScanEfectImageComponent::OnLateFrame()
{
    if (!m_ScanMat)
        return;
    // The image component holds a reference to this same material, so writing here is enough to
    // reach it. Two components with one material would overwrite each other's values. Another
    // material assigned while this is enabled gets the values, but the image keeps drawing with
    // the old one.
    m_ScanMat->Set("_Alpha", _Alpha);
    m_ScanMat->Set("_Intensity", _Intensity);
    m_ScanMat->Set("_NoiseSpeed", _NoiseSpeed);
    m_ScanMat->Set("_StarFlashSpeed", _StarFlashSpeed);
    m_ScanMat->Set("_Step", _Step);
    m_ScanMat->Set("_OutsideColor", _OutsideColor);
    // The only one of the three colours with an intensity, so it has to be multiplied out first.
    m_ScanMat->Set("_SobelColor", _SobelColor.color());
    m_ScanMat->Set("_CenterColor", _CenterColor);
}

void SceneScanEfectImageComponent::OnDisable()
{
    m_ScanImage.reset();
}

void DescribeSceneScan()
{
    Describe<HDRColor>("HDRColor")
        .Data("noramlColor", &HDRColor::noramlColor)
        .Data("intensity", &HDRColor::intensity)
        .Property("color", &HDRColor::color)
        .StaticProperty("white", &HDRColor::white);
    Describe<SceneScanEfectComponent, Component>("SceneScanEfectComponent")
        .Data("StagePathColor", &SceneScanEfectComponent::StagePathColor)
        .Data("StagePathFactor", &SceneScanEfectComponent::StagePathFactor);
    Describe<SceneScanImage, Component>("SceneScanImage").Data("mat", &SceneScanImage::mat);
    using I = SceneScanEfectImageComponent;
    Describe<I, Component>("SceneScanEfectImageComponent")
        .Data("m_ScanMat", &I::m_ScanMat)
        .Data("_Intensity", &I::_Intensity)
        .Data("_NoiseSpeed", &I::_NoiseSpeed)
        .Data("_StarFlashSpeed", &I::_StarFlashSpeed)
        .Data("_Alpha", &I::_Alpha)
        .Data("_Step", &I::_Step)
        .Data("_SobelColor", &I::_SobelColor)
        .Data("_CenterColor", &I::_CenterColor)
        .Data("_OutsideColor", &I::_OutsideColor);
}
