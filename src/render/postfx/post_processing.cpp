/*
 * Takes a camera through its frame in the order of the callbacks. OnBeforeCull binds the effects
 * to the profile's models, switches them on or off and jitters the projection for TAA;
 * OnBeforeRender records the command lists; OnImage resolves TAA, lets the rest fill in one uber
 * material, draws with it and ends with the tilt shift. They share m_Context: an effect may
 * interrupt those after it there, and a missing shader empties its camera, so that IsFrameReady()
 * fails and the image is only copied until the next OnBeforeCull.
 */
#include "src/render/postfx/post_processing.h"

#include "engine/core/log.h"
#include "engine/device/screen.h"
#include "src/render/camera_wishes.h"

using namespace tessel;

namespace {

bool TryPrepare(auto& effect, Material& uber)
{
    if (!effect.active())
        return false;
    effect.Prepare(uber);
    return true;
}

} // namespace

void PostProcessing::Effects::Bind(PostProcessingContext& context)
{
    const PostProcessingProfile& models = *context.profile;
    m_DebugViews.Init(context, models.debugViews);
    m_AmbientOcclusion.Init(context, models.ambientOcclusion);
    m_MotionBlur.Init(context, models.motionBlur);
    m_Taa.Init(context, models.antialiasing);
    m_DepthOfField.Init(context, models.depthOfField);
    m_Bloom.Init(context, models.bloom);
    m_ChromaticAberration.Init(context, models.chromaticAberration);
    m_ColorGrading.Init(context, models.colorGrading);
    m_UserLut.Init(context, models.userLut);
    m_Grain.Init(context, models.grain);
    m_Vignette.Init(context, models.vignette);
    m_Fxaa.Init(context, models.antialiasing);
    m_Distortion.Init(context, models.distortion);
    m_TiltShift.Init(context, models.tiltShift);
}

std::array<PostProcessingComponentBase*, 14> PostProcessing::Effects::All()
{
    // An effect that is left out here is never enabled, disabled or asked for its depth needs. The
    // count in the type must match: surplus places would hold null, which the loops call through.
    return {&m_DebugViews,          &m_AmbientOcclusion, &m_MotionBlur, &m_Taa,   &m_DepthOfField, &m_Bloom,
            &m_ChromaticAberration, &m_ColorGrading,     &m_UserLut,    &m_Grain, &m_Vignette,     &m_Fxaa,
            &m_TiltShift,           &m_Distortion};
}

void PostProcessing::SetTiltShiftActive(bool isActive)
{
    // Writes to the profile itself, so it works before the first frame, unlike SetBloomEnable, and
    // reaches the other cameras that use this profile.
    if (profile)
        profile->tiltShift->SetEnabled(isActive);
}

void PostProcessing::SetBloomEnable(bool enabled)
{
    if (PostProcessingModel* bloom = m_Effects.m_Bloom.GetModel())
        bloom->SetEnabled(enabled);
}

void PostProcessing::ResetTemporalEffects()
{
    m_Effects.m_Taa.ResetHistory();
    m_Effects.m_MotionBlur.ResetHistory();
    m_Effects.m_DepthOfField.ResetHistory();
}

Wishes<bool> PostProcessing::Switch()
{
    static WishesOf<PostProcessing, bool> s_Switches(&PostProcessing::GetEnabled, &PostProcessing::SetEnabled);
    return s_Switches[*this];
}

void PostProcessing::OnBeforeCull()
{
    Camera* camera = GetOwner()->Get<Camera>();
    // Replacing the whole context also clears `interrupted` and brings back the camera that
    // GiveUpFrame took out.
    m_Context = {profile, camera, &m_MaterialFactory, &m_RenderTextureFactory};
    if (!IsFrameReady())
        return DisableComponents();
    // This comes before Bind, while the effects still hold the old profile's models; after it,
    // OnDisable would be called with the new ones.
    if (std::exchange(m_PreviousProfile, profile) != profile)
        DisableComponents();
    m_Effects.Bind(m_Context);
    CheckObservers();
    AskForDepth();

    m_Effects.m_Distortion.PrepareDistorion(); // whoever hears its camera render may disable this component
    // Asked again because OnDisable resets the context. There is no jitter if a debug view will
    // take the image's place.
    if (IsFrameReady() && m_Effects.m_Taa.active() && !m_Effects.m_DebugViews.willInterrupt())
        m_Effects.m_Taa.SetProjectionMatrix(jitteredMatrixFunc);
}

// Those that were switched off go first, so that their textures are gone before new ones are made.
void PostProcessing::CheckObservers()
{
    // The set remembers who was on: erase and insert report a change, so OnDisable and OnEnable
    // come once for each switch and not in every frame.
    for (PostProcessingComponentBase* effect : m_Effects.All())
        if (!effect->GetModel()->enabled() && m_ComponentStates.erase(effect) > 0)
            effect->OnDisable();
    for (PostProcessingComponentBase* effect : m_Effects.All())
        if (effect->GetModel()->enabled() && m_ComponentStates.insert(effect).second)
            effect->OnEnable();
}

void PostProcessing::AskForDepth()
{
    unsigned modes = DepthMode::None;
    for (const PostProcessingComponentBase* effect : m_Effects.All())
        if (effect->active())
            modes |= effect->GetCameraFlags();
    m_Depth = modes == DepthMode::None ? nullptr : CameraWishes::Depth[*m_Context.camera].Want({.m_Needed = modes});
}

// Not by what their models say now: one that was switched off in this frame has not let go of anything yet.
void PostProcessing::DisableComponents()
{
    m_CommandBuffers.clear();
    m_ComponentStates.clear();
    m_Depth.reset();
    for (PostProcessingComponentBase* effect : m_Effects.All())
        if (effect->GetModel()) {
            effect->OnDisable();
            // Without a model the effect is skipped by a second call, until Bind gives it one
            // again.
            effect->Unbind();
        }
}

// Keeps an effect's list on the camera from frame to frame and only records its content anew. The
// list goes when the effect is inactive, and is replaced when its camera event has changed, since
// it hangs at the old one.
template <class Model>
void PostProcessing::RecordList(PostProcessingComponentCommandBuffer<Model>& effect)
{
    auto list = m_CommandBuffers.find(&effect);
    if (list != m_CommandBuffers.end() && (!effect.active() || list->second.m_Event != effect.GetCameraEvent()))
        m_CommandBuffers.erase(list);
    if (!effect.active())
        return;
    const auto [entry, isNew] = m_CommandBuffers.try_emplace(&effect, effect.GetCameraEvent(), effect.GetName());
    CommandBuffer& commands = entry->second.m_Commands;
    // Only a new entry is added, or the camera would get the same list again in every frame. The
    // address stays good, as a map does not move its entries.
    if (isNew)
        m_Context.camera->AddCommands(effect.GetCameraEvent(), &commands);
    commands.Clear();
    effect.PopulateCommandBuffer(commands);
}

void PostProcessing::OnBeforeRender()
{
    if (!IsFrameReady())
        return m_CommandBuffers.clear();
    try {
        // First, because a debug view that interrupts makes the two after it inactive, and
        // RecordList then takes their lists off.
        RecordList(m_Effects.m_DebugViews);
        RecordList(m_Effects.m_AmbientOcclusion);
        RecordList(m_Effects.m_MotionBlur);
    } catch (const ShaderNotFound& fault) {
        m_CommandBuffers.clear();
        GiveUpFrame(fault);
    }
}

void PostProcessing::OnImage(RenderTexture* source, RenderTexture* destination)
{
    try {
        if (IsFrameReady())
            Process(source, destination);
    } catch (const ShaderNotFound& fault) {
        GiveUpFrame(fault);
    } catch (...) { // the camera tells of it, and copies the image
        m_RenderTextureFactory.ReleaseAll();
        throw;
    }
    m_RenderTextureFactory.ReleaseAll();
    // Copies if there is no profile or a shader was missing, here or already in OnBeforeRender;
    // otherwise Process has written the destination.
    if (!IsFrameReady())
        RenderTexture::Blit(source, destination);
}

void PostProcessing::GiveUpFrame(const ShaderNotFound& fault)
{
    m_Context.camera = nullptr;
    Log::Once(LogKind::Error, fault.what());
}

void PostProcessing::Process(RenderTexture* source, RenderTexture* destination)
{
    Material* uber = m_MaterialFactory.Get("Hidden/Post FX/Uber Shader");
    // The material is the same one in every frame, so keywords of effects that have since gone off
    // must be cleared.
    uber->SetKeywords({});

    const bool taa = m_Effects.m_Taa.active();
    if (taa) {
        RenderTexture* resolved = m_RenderTextureFactory.Get(*source, true);
        m_Effects.m_Taa.Render(*source, *resolved);
        source = resolved;
    }
    // With nothing for the uber pass the image, resolved or not, is only copied, and the tilt
    // shift does not run either.
    if (!PrepareUber(*source, *uber, taa))
        return RenderTexture::Blit(source, destination);

    uber->SetKeyword("TESSEL_COLORSPACE_GAMMA", !GraphicsUtils::isLinearColorSpace());
    if (!m_Effects.m_TiltShift.active())
        return RenderTexture::Blit(source, destination, uber, 0);
    RenderTexture* sharp = m_RenderTextureFactory.Get(Screen::GetWidth(), Screen::GetHeight());
    RenderTexture::Blit(source, sharp, uber, 0);
    m_Effects.m_TiltShift.Prepare(sharp, destination);
}

// Each effect is asked at its turn: the depth of field may interrupt those after it.
bool PostProcessing::PrepareUber(RenderTexture& source, Material& uber, bool taa)
{
    Texture* autoExposure = GraphicsUtils::whiteTexture(); // no eye adaptation
    uber.Set("_AutoExposure", autoExposure);

    bool used = TryPrepare(m_Effects.m_Distortion, uber);
    if (m_Effects.m_DepthOfField.active()) {
        m_Effects.m_DepthOfField.Prepare(source, uber, taa ? &m_Effects.m_Taa : nullptr);
        used = true;
    }
    if (m_Effects.m_Bloom.active()) {
        m_Effects.m_Bloom.Prepare(source, uber, autoExposure);
        used = true;
    }
    // `|=` evaluates its right side even when `used` is already true; with `||` the later effects
    // would not be prepared.
    used |= TryPrepare(m_Effects.m_ChromaticAberration, uber);
    used |= TryPrepare(m_Effects.m_ColorGrading, uber);
    used |= TryPrepare(m_Effects.m_Vignette, uber);
    used |= TryPrepare(m_Effects.m_UserLut, uber);
    used |= TryPrepare(m_Effects.m_Fxaa, uber);
    used |= TryPrepare(m_Effects.m_Grain, uber);
    return used;
}

void PostProcessing::OnGui()
{
    if (!IsFrameReady())
        return;
    if (m_Effects.m_ColorGrading.active() && m_Context.Shows(DebugViewMode::LogLut))
        m_Effects.m_ColorGrading.OnGui();
    else if (m_Effects.m_UserLut.active() && m_Context.Shows(DebugViewMode::UserLut))
        m_Effects.m_UserLut.OnGui();
}

void PostProcessing::OnDisable()
{
    // The effects let go first, while the context and the factories they use are still there.
    DisableComponents();
    m_Context.Reset();
    m_MaterialFactory.Dispose();
    m_RenderTextureFactory.Dispose();
    GraphicsUtils::Dispose();
}

void DescribePostProcessing()
{
    DescribePostProcessingProfile();
    Describe<PostProcessing, Component>("PostProcessing")
        .Data("profile", &PostProcessing::profile)
        .Data("jitteredMatrixFunc", &PostProcessing::jitteredMatrixFunc)
        .Method("SetTiltShiftActive", &PostProcessing::SetTiltShiftActive)
        .Method("SetBloomEnable", &PostProcessing::SetBloomEnable)
        .Method("ResetTemporalEffects", &PostProcessing::ResetTemporalEffects);
}
