/*
 * Lends a camera a post-processing stack for as long as the effect is enabled, and can switch off
 * the main camera's stack meanwhile. Both changes are wishes held by the component: OnEnable makes
 * them and OnDisable drops them. The wishes for profiles are shared by camera, so several effects
 * can use the same one.
 */
#include "src/effects/screen/effect_with_image_effect.h"

#include "src/effects/blur/blur_component.h"
#include "src/render/postfx/post_processing.h"

using namespace tessel;

namespace {

Ref<PostProcessingProfile> ProfileOn(const Camera& camera)
{
    const auto* stack = camera.GetOwner()->Get<PostProcessing>();
    return stack ? stack->profile : nullptr;
}

void SetProfileOn(Camera& camera, const Ref<PostProcessingProfile>& profile)
{
    auto* stack = camera.GetOwner()->Get<PostProcessing>();
    // No profile is the original state of a camera without a stack, so going back to it means
    // removing the component.
    if (!profile)
        return DestroyNow(stack); // at once: an effect that begins in this frame must not find it there
    if (!stack)
        stack = camera.GetOwner()->Add<PostProcessing>();
    stack->profile = profile;
}

WishesOf<Camera, Ref<PostProcessingProfile>> s_Profiles(ProfileOn, SetProfileOn); // of cameras without their own stack

} // namespace

void EffectWithImageEffect::OnEnable()
{
    // A stack found here is either the camera's own, which is left alone, or one that an earlier
    // effect's wish has put there. Any() tells the two apart, and lets a second effect on the same
    // camera join in.
    if (imageCamera && profile && (!imageCamera->GetOwner()->Get<PostProcessing>() || s_Profiles[*imageCamera].Any()))
        m_Processing = s_Profiles[*imageCamera].Want(profile);
    const Camera* main = disableMainProcesing ? Camera::Main() : nullptr;
    if (auto* stack = main ? main->GetOwner()->Get<PostProcessing>() : nullptr)
        m_MainProcesing = stack->Switch().Want(false);
    if (m_BlurComponent)
        m_BlurComponent->blurCamera = imageCamera;
}

void EffectWithImageEffect::OnDisable()
{
    m_Processing = m_MainProcesing = {};
}

void DescribeEffectWithImageEffect()
{
    using E = EffectWithImageEffect;
    Describe<E, Component>("EffectWithImageEffect")
        .Data("imageCamera", &E::imageCamera)
        .Data("profile", &E::profile)
        .Data("disableMainProcesing", &E::disableMainProcesing)
        .Data("m_BlurComponent", &E::m_BlurComponent);
}
