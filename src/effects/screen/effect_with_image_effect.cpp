#include "src/effects/screen/effect_with_image_effect.h"

#include "src/effects/blur/blur_component.h"
#include "src/render/postfx/post_processing.h"

using namespace tessel;

namespace {

// Effects overlap: the first to switch a stack off saves its state, and the last to end restores it.
struct Hold {
    int m_Holders = 0;
    bool m_MainProcessingState = false;
};
std::map<int32_t, Hold> s_Holds; // by the stack's id

} // namespace

void EffectWithImageEffect::OnEnable()
{
    if (imageCamera && profile && !imageCamera->GetOwner()->Get<PostProcessing>()) {
        m_Processing = imageCamera->GetOwner()->Add<PostProcessing>();
        m_Processing->profile = profile;
    }
    if (disableMainProcesing)
        HoldMainProcessing();
    if (m_BlurComponent)
        m_BlurComponent->blurCamera = imageCamera;
}

void EffectWithImageEffect::OnDisable()
{
    DestroyNow(m_Processing.Get()); // at once: an effect that begins in this frame must not find it there
    ReleaseMainProcessing();
}

void EffectWithImageEffect::HoldMainProcessing()
{
    const Camera* main = Camera::Main();
    m_MainProcesing = main ? main->GetOwner()->Get<PostProcessing>() : nullptr;
    if (!m_MainProcesing)
        return;
    Hold& hold = s_Holds[m_MainProcesing.Id()];
    if (hold.m_Holders++ == 0)
        hold.m_MainProcessingState = m_MainProcesing->GetEnabled();
    m_MainProcesing->SetEnabled(false);
}

void EffectWithImageEffect::ReleaseMainProcessing()
{
    const Ref<PostProcessing> held = std::exchange(m_MainProcesing, nullptr);
    const auto hold = s_Holds.find(held.Id());
    if (hold == s_Holds.end() || --hold->second.m_Holders > 0)
        return;
    const bool wasEnabled = hold->second.m_MainProcessingState;
    s_Holds.erase(hold);
    if (held)
        held->SetEnabled(wasEnabled);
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
