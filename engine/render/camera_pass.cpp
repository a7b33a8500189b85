/*
 * Takes one camera through a single rendering: the object's lifetime brackets the GPU pass, and
 * Run calls the stages between. Cull stores the visible renderers in m_Seen, from which
 * DrawRenderers picks its draws, so it must come first. Draw chooses the image that stands for the
 * camera's target; the lists and image effects depend on that choice. Callbacks go through Guard,
 * so one that throws loses its own call and not the pass.
 */
#include "engine/render/camera_pass.h"

#include "engine/core/log.h"
#include "engine/render/culling_group.h"
#include "engine/render/gpu.h"
#include "engine/render/light.h"
#include "engine/render/quality.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene_object.h"

#include <algorithm>

namespace tessel {

namespace {
// A material with queue 2500 still draws in the opaque round, one with 2501 in the transparent
// round.
constexpr int kLastOpaqueQueue = 2500;
constexpr int kShadowMapPixels = 1024;
constexpr int kDepthBits = 24;
} // namespace

// The active texture is noted before SetActive replaces it, so a pass that starts inside another
// one's callback can put it back.
CameraPass::CameraPass(Camera& camera) : m_Camera(camera), m_ActiveBefore(RenderTexture::GetActive())
{
    Gpu::BeginPass(camera);
    RenderTexture::SetActive(camera.GetTarget());
}

// m_Taken is destroyed after this body, so the pass has ended before its own textures are given
// up.
CameraPass::~CameraPass()
{
    Gpu::EndPass();
    RenderTexture::SetActive(m_ActiveBefore.Get());
}

// The result covers the call only: one that destroys the camera and returns normally still gives
// true, and it is the next Guard that refuses.
template <class F>
bool CameraPass::Guard(const char* what, F call)
{
    if (!m_Camera.Alive())
        return false;
    try {
        call();
        return true;
    } catch (...) {
        Log::CurrentException(std::string(what) + " of camera \"" + m_Camera.GetOwner()->GetName() + "\"");
        return false;
    }
}

template <class T>
std::vector<std::pair<Component*, T*>> CameraPass::Listeners() const
{
    std::vector<std::pair<Component*, T*>> found;
    // The component is kept beside the interface because callers must ask IsRunning again. The
    // result is a list of its own, so callbacks may add or remove components while it is walked.
    for (Component* component : m_Camera.GetOwner()->Components())
        if (T* listener = dynamic_cast<T*>(component); listener && component->IsRunning())
            found.emplace_back(component, listener);
    return found;
}

void CameraPass::Tell(const char* what, void (ICameraListener::*callback)())
{
    // The list was made before the first callback, so a listener that an earlier one stopped is
    // still in it and has to be skipped here.
    for (auto& listener : Listeners<ICameraListener>())
        if (listener.first->IsRunning())
            Guard(what, [&] { (listener.second->*callback)(); });
}

void CameraPass::Tell(const char* what, const Event<Camera*>& event)
{
    event.Each([&](const auto& handler) { Guard(what, [&] { handler(&m_Camera); }); });
}

void CameraPass::Run()
{
    Tell("OnBeforeCull", &ICameraListener::OnBeforeCull);
    Tell("s_BeforeCull", Camera::s_BeforeCull);
    Guard("culling", [&] { Cull(); });
    Tell("s_BeforeRender", Camera::s_BeforeRender);
    Tell("OnBeforeRender", &ICameraListener::OnBeforeRender);
    Guard("drawing", [&] { Draw(); });
    // Draw leaves the last event that it set, also when it threw halfway; the callbacks below must
    // not run under it.
    Gpu::Now().m_Event = CameraEvent::None;
    Tell("s_AfterRender", Camera::s_AfterRender);
    Tell("OnAfterRender", &ICameraListener::OnAfterRender);
    // These listeners may sit on any object, and visibility is not asked: one beside a culled
    // renderer is called too.
    for (auto& listener : IRenderListener::Running())
        if (listener.first->IsRunning())
            Guard("OnRenderObject", [&] { listener.second->OnRenderObject(m_Camera); });
}

void CameraPass::Cull()
{
    // Taken once, so renderers, groups and OnWillRender are judged by the same view even if a
    // callback moves the camera.
    const Frustum frustum = m_Camera.GetFrustum();
    m_Seen = Renderer::Cull(frustum, m_Camera.GetCullingMask());
    CullingGroup::CullAll(m_Camera, frustum);
    for (auto& listener : IRenderListener::Running()) {
        if (!listener.first->IsRunning())
            continue;
        // A listener with no renderer on its own object gets no OnWillRender.
        const Renderer* renderer = listener.first->GetOwner()->Get<Renderer>();
        if (renderer && renderer->IsSeenIn(frustum, m_Camera.GetCullingMask()))
            Guard("OnWillRender", [&] { listener.second->OnWillRender(m_Camera); });
    }
}

RenderTexture* CameraPass::TakeOwn(const char* name, const TextureDescription& description)
{
    // The pointer is good for this pass only, as m_Taken holds the texture no longer than that.
    return m_Taken.emplace_back(description, name).Get();
}

void CameraPass::Draw()
{
    const Ref<RenderTexture> result = m_Camera.GetColorBuffer() ? m_Camera.GetColorBuffer() : m_Camera.GetTarget();
    Ref<RenderTexture> image = result;
    const bool isRead = m_Camera.GetForceIntoTexture() || m_Camera.m_ImageReaders > 0;
    // Effects need a texture to read from in any case. A mere reader needs one only when the
    // result is the screen, since a target texture can be read as it is.
    const bool needsOwn = !Listeners<IImageEffect>().empty() || (isRead && !result);
    if (needsOwn) {
        const bool isHdr = m_Camera.GetAllowHdr() && SystemInfo::Supports(RenderTextureFormat::RgbaHalf);
        image = TakeOwn("CameraImage", {m_Camera.GetPixelWidth(), m_Camera.GetPixelHeight(), kDepthBits,
                                        isHdr ? RenderTextureFormat::RgbaHalf : RenderTextureFormat::Default});
    }
    // Must precede Activate, because the camera target named there is this image.
    Gpu::Now().m_Image = image;
    Gpu::Activate(RenderTarget::Camera());
    if (RenderRecord* record = Gpu::Record(RenderCommand::Camera, m_Camera.GetOwner()->GetName()))
        record->m_Target = Gpu::NoteOfActive();

    DrawShadowMaps();
    RunLists(CameraEvent::BeforeReflections);
    RunLists(CameraEvent::BeforeForwardOpaque);
    DrawRenderers(false);
    RunLists(CameraEvent::AfterForwardOpaque);
    RunLists(CameraEvent::BeforeImageEffectsOpaque);
    RunLists(CameraEvent::BeforeForwardAlpha);
    DrawRenderers(true);
    RunLists(CameraEvent::AfterForwardAlpha);
    RunLists(CameraEvent::BeforeImageEffects);
    if (needsOwn)
        FinishImage(image.Get(), result.Get());
    // From here on the camera target means the final result, no longer the image that the effects
    // consumed.
    Gpu::Now().m_Image = result;
}

void CameraPass::DrawShadowMaps()
{
    if (Quality::GetShadows() == ShadowQuality::Off || Quality::GetShadowDistance() <= 0)
        return;
    Gpu::Now().m_Event = CameraEvent::AfterShadowMap;
    for (Light* light : Light::All()) {
        // The masks must share a bit: a light with mask 1 makes no map for a camera with mask 32,
        // as 1 & 32 is 0.
        if (!light->CastsShadows() || !(light->GetCullingMask() & m_Camera.GetCullingMask()))
            continue;
        RenderTexture::SetActive(
            TakeOwn("ShadowMap", {kShadowMapPixels, kShadowMapPixels, kDepthBits, RenderTextureFormat::Depth}));
        if (RenderRecord* record = Gpu::Record(RenderCommand::ShadowMap, light->GetOwner()->GetName()))
            record->m_Target = Gpu::NoteOfActive();
        light->ExecuteCommands();
    }
    // Without this the camera's lists would begin with the last shadow map still active.
    Gpu::Activate(RenderTarget::Camera());
}

void CameraPass::RunLists(CameraEvent event)
{
    Gpu::Now().m_Event = event;
    // Looked up with find, since operator[] would add an empty entry for each event that has no
    // lists.
    if (auto lists = m_Camera.m_Lists.find(event); lists != m_Camera.m_Lists.end())
        lists->second.Execute();
}

void CameraPass::DrawRenderers(bool transparent)
{
    if (!RenderLog::s_On) // they change nothing
        return;
    struct Slot {
        // Compared from left to right: sorting layer 0 with queue 3000 draws before layer 1 with
        // queue 2900. Distance to the camera plays no part.
        std::tuple<int, int, int, int32_t, int> m_Order; // sorting layer and order, queue, age, slot
        const Renderer* m_Renderer;
        const Material* m_Material;
    };
    std::vector<Slot> slots;
    // IsRunning is asked first because callbacks since culling may have disabled or destroyed the
    // renderer.
    for (const Renderer* renderer : m_Seen)
        for (int i = 0; renderer->IsRunning() && i < std::ssize(renderer->GetSharedMaterials()); ++i) {
            const Material* material = renderer->GetSharedMaterials()[i].Get();
            // Each material slot falls into exactly one of the two rounds, so one renderer can
            // draw in both.
            if (material && (material->GetRenderQueue() > kLastOpaqueQueue) == transparent)
                slots.push_back({{renderer->GetSortingLayer(), renderer->GetSortingOrder(), material->GetRenderQueue(),
                                  renderer->Id(), i},
                                 renderer,
                                 material});
        }
    std::ranges::sort(slots, {}, &Slot::m_Order);
    Gpu::Now().m_Event = CameraEvent::None;
    for (const Slot& slot : slots)
        Gpu::Draw(*slot.m_Renderer, *slot.m_Material, std::get<4>(slot.m_Order), -1, {});
}

void CameraPass::FinishImage(RenderTexture* image, RenderTexture* result)
{
    Gpu::Now().m_Event = CameraEvent::ImageEffects;
    TextureDescription flat = image->GetDescription();
    flat.m_DepthBits = 0;
    const auto effects = Listeners<IImageEffect>();
    for (auto& effect : effects) {
        if (!effect.first->IsRunning())
            continue;
        // Compares addresses, so the loop has to take the effects by reference.
        const bool isLast = &effect == &effects.back();
        RenderTexture* next = isLast ? result : TakeOwn("EffectImage", flat);
        if (!Guard("OnImage", [&] { effect.second->OnImage(image, next); }))
            continue; // the image goes on as it was
        if (isLast)
            return;
        image = next;
    }
    // Reached when no effect wrote the result: none ran, or the last one was stopped or failed.
    // The newest good image is then copied as it is.
    if (m_Camera.Alive())
        RenderTexture::Blit(image, result);
}

} // namespace tessel
