/*
 * Drives the shadow keywords, cascade keywords and cloud values of a directional light. Before a
 * camera renders, SetGlobalValue sets the shadow quality for that camera and records the light's
 * command buffer anew; afterwards ResetLightShadows drops the quality wish. Some keywords switch
 * at once, while hard and soft are recorded as commands that run with the light.
 */
#include "src/render/shadows/k4v_cascade_shadow.h"

#include "engine/render/shader.h"
#include "engine/scene/scene_object.h"
#include "src/render/scene_wishes.h"

using namespace tessel;

namespace {

constexpr const char* kHard = "K4VSHADOWS_HARD";
constexpr const char* kSoft = "K4VSHADOWS_SOFT";

// One missing condition is enough for no shadows: the light's own type, intensity, shadow kind and
// mask, or a global distance or quality that turns them off.
bool HasShadows(const Light* light)
{
    return light && light->GetType() == LightType::Directional && light->GetIntensity() > 0 &&
           light->GetShadows() != ShadowKind::None && light->GetCullingMask() != 0 &&
           Quality::GetShadowDistance() > 0 && Quality::GetShadows() != ShadowQuality::Off;
}

} // namespace

void K4VCascadeShadow::OnCreate()
{
    if (!GetOwner()->Get<Light>())
        GetOwner()->Add<Light>();
}

void K4VCascadeShadow::OnEnable()
{
    if (!shadowLight)
        shadowLight = GetOwner()->Get<Light>();
    // Made before the early return, because OnDisable records into it even when there is no light.
    commandBuffer.emplace("K4VCascadeShadow");
    if (!shadowLight)
        return;
    Camera::s_BeforeRender.Add({this, &K4VCascadeShadow::SetGlobalValue});
    Camera::s_AfterRender.Add({this, &K4VCascadeShadow::ResetLightShadows});
    shadowLight->AddCommands(&*commandBuffer);
}

void K4VCascadeShadow::OnDisable()
{
    Camera::s_BeforeRender.Remove({this, &K4VCascadeShadow::SetGlobalValue});
    Camera::s_AfterRender.Remove({this, &K4VCascadeShadow::ResetLightShadows});
    m_Shadows.clear();
    m_Cascades.reset();
    m_SplitSpheres = m_SingleCascade = m_DoubleCascade = nullptr;
    // Has to come before the buffer is reset, since it writes to the buffer as well as to the
    // global keywords.
    DisableShadow();
    commandBuffer.reset();
}

void K4VCascadeShadow::DisableShadow()
{
    for (const char* keyword : {kHard, kSoft}) {
        commandBuffer->SetKeyword(keyword, false);
        Shader::SetKeyword(keyword, false);
    }
}

// These hold at once. Hard and soft are commands: they come on only when there has been a shadow map.
void K4VCascadeShadow::SetCascadeKeywords()
{
    const std::pair now(Quality::GetShadowProjection(), Quality::GetShadowCascades());
    // The remembered pair is empty after OnDisable, so the first call always goes on; later calls
    // stop here until projection or count changes.
    if (std::exchange(m_Cascades, now) == now)
        return;
    const auto [projection, cascades] = now;
    m_SplitSpheres = SceneWishes::Keyword("K4VSHADOWS_SPLIT_SPHERES").Want(projection == ShadowProjection::StableFit);
    // Another count leaves the two wishes below as they were. Four cascades switch both keywords
    // off, which is how shaders tell them from one or two.
    if (cascades != 1 && cascades != 2 && cascades != 4)
        return;
    m_SingleCascade = SceneWishes::Keyword("K4VSHADOWS_SINGLE_CASCADE").Want(cascades == 1);
    m_DoubleCascade = SceneWishes::Keyword("K4VSHADOWS_DOUBLE_CASCADE").Want(cascades == 2);
}

void K4VCascadeShadow::SetGlobalValue(Camera* camera)
{
    auto& shadows = SceneWishes::Shadows;
    std::erase_if(m_Shadows, [](const auto& pass) { return !pass.first; }); // nobody heard of its end
    // Comes before HasShadows, which reads the quality that this wish sets. For a camera without
    // the main tag it is Off, so no shadow kind is recorded; the main camera asks for the original
    // quality.
    m_Shadows.emplace_back(camera, shadows.Want(camera->HasMainTag() ? shadows.Original() : ShadowQuality::Off));

    // The global keywords go off at once. The commands recorded along with that are emptied by the
    // next line, so the buffer starts blank.
    DisableShadow();
    commandBuffer->Clear();
    if (HasShadows(shadowLight.Get()))
        RecordShadowKind();
    SetCascadeKeywords();
    RecordClouds();
    // Recorded after RecordShadowKind, so these commands run later and undo the keyword it
    // switched on.
    if (Quality::GetShadowProjection() == ShadowProjection::CloseFit) // the shaders know split spheres only
        DisableShadow();
    commandBuffer->SetGlobalTexture("_ShadowMapTextureTemp", RenderTarget::Current());
}

void K4VCascadeShadow::RecordShadowKind()
{
    // Soft needs both sides: a soft light under a quality that allows hard shadows only is drawn
    // hard.
    const bool isSoft = shadowLight->GetShadows() == ShadowKind::Soft && Quality::GetShadows() == ShadowQuality::All;
    // The other kind is switched off first, so that the two do not hold together.
    commandBuffer->SetKeyword(isSoft ? kHard : kSoft, false);
    commandBuffer->SetKeyword(isSoft ? kSoft : kHard, true);
}

void K4VCascadeShadow::RecordClouds()
{
    if (cloudTexture)
        commandBuffer->SetGlobal("_CloudTex", cloudTexture);
    // Without a texture the zero vector is sent, and _CloudTex is left as it was.
    commandBuffer->SetGlobal("_CloudData", cloudTexture ? Vec4(cloudSpeed, cloudScale, cloudStrength) : Vec4(0));
}

void K4VCascadeShadow::ResetLightShadows(Camera* camera)
{
    // Erasing the entry gives up the wish in it, which ends this camera's say over the shadow
    // quality. Entries of other cameras stay.
    std::erase_if(m_Shadows, [&](const auto& pass) { return pass.first == camera; });
}

void DescribeK4VCascadeShadow()
{
    using C = K4VCascadeShadow;
    Describe<C, Component>("K4VCascadeShadow")
        .Data("shadowLight", &C::shadowLight)
        .Data("cloudTexture", &C::cloudTexture)
        .Data("cloudScale", &C::cloudScale)
        .Data("cloudStrength", &C::cloudStrength)
        .Data("cloudSpeed", &C::cloudSpeed);
}
