// One rendering of one camera, in this order:
//
//   1. OnBeforeCull of the camera's listeners, then s_BeforeCull. A listener may render another camera, whose events
//      would undo what the hearers of s_BeforeCull had just decided.
//   2. Culling: IsVisible, the events of culling groups, OnWillRender.
//   3. s_BeforeRender, then OnBeforeRender, also of listeners that were enabled since step 1.
//   4. The shadow maps of the lights with their lists; then the camera's lists by event, and between them its own
//      draws.
//   5. The image effects, each taking the image of the one before.
//   6. s_AfterRender, then OnAfterRender, then OnRenderObject.
//
// Every call is guarded. Nobody hears any more of a camera that was destroyed; one that was disabled finishes its pass.
#pragma once
#include "engine/render/camera.h"
#include "engine/render/pooled_texture.h"

namespace tessel {

class Renderer;

class CameraPass {
public:
    explicit CameraPass(Camera& camera);
    CameraPass(const CameraPass&) = delete;
    ~CameraPass();

    void Run();

private:
    template <class F>
    bool Guard(const char* what, F call); // false when it threw, or the camera is gone
    template <class T>
    std::vector<std::pair<Component*, T*>> Listeners() const;
    void Tell(const char* what, void (ICameraListener::*callback)());
    void Tell(const char* what, const Event<Camera*>& event);

    void Cull();
    void Draw();
    void DrawShadowMaps();
    void RunLists(CameraEvent event);
    void DrawRenderers(bool transparent);
    void FinishImage(RenderTexture* image, RenderTexture* result);
    RenderTexture* TakeOwn(const char* name, const TextureDescription& description);

    Camera& m_Camera; // its memory stays until the end of the frame, as that of the renderers does
    const Ref<RenderTexture> m_ActiveBefore;
    std::vector<Renderer*> m_Seen;
    std::vector<PooledTexture> m_Taken;
};

} // namespace tessel
