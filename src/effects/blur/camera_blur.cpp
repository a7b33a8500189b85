/*
 * Each camera image is shrunk into a pooled texture, blurred there by BlurSteps, and drawn to the
 * destination with the same material. That material gets the scope picture, the sharp source and
 * the alpha before the first blit, and asking for the scope picture may start its load. Without a
 * supported material the source is copied across unchanged.
 */
#include "src/effects/blur/camera_blur.h"

#include "engine/core/log.h"
#include "engine/render/pooled_texture.h"
#include "engine/scene/scene_object.h"
#include "src/effects/blur/blur_steps.h"
#include "src/resource/resource_manager.h"

using namespace tessel;

ACameraBlur* CameraBlur::AddTo(SceneObject& camera)
{
    return camera.Add<CameraBlur>();
}

Texture* CameraBlur::ScopeTexture()
{
    const bool isNew = std::exchange(m_ScopeName, scopeTextureName) != scopeTextureName;
    // The image asks in every frame, and each load that fails is told.
    const auto hasCome = [&] { return ResourceManager::Instance()->IsLoaded(scopeTextureName + ".mat"); };
    // A new name is tried at once, the first one too, since an empty optional equals no string.
    // After that a missing picture is tried again only once its ".mat" asset is loaded, so an
    // absent name does not log in every frame.
    if ((isNew || (!m_Scope.GetTexture() && hasCome())) && !m_Scope.Load(scopeTextureName))
        Log::Error("### [Error] 找不到纹理[" + scopeTextureName + "]");
    return m_Scope.GetTexture();
}

Material* CameraBlur::material()
{
    Material* blur = m_Materials.Find("K4V/UI/CameraBlur");
    return blur && blur->GetShader()->IsSupported() ? blur : nullptr;
}

void CameraBlur::OnImage(RenderTexture* src, RenderTexture* dst)
{
    Material* blur = material();
    if (!blur)
        return RenderTexture::Blit(src, dst);
    blur->Set("_ScopeTexture", ScopeTexture());
    blur->Set("_OriginTexture", src);
    blur->Set("_ScopeAlpha", alpha);

    // Zero or less counts as 1, which keeps the division valid. A width of 1920 and a height of
    // 1080 with downSample 4 ask for 480 by 270.
    const int divisor = std::max(1, downSample);
    const PooledTexture small(BlurSteps::Size(SafeAreaWidth() / divisor, src->GetHeight() / divisor), "Blurred");
    RenderTexture::Blit(src, small.Get());
    BlurSteps::Run(*small, *blur, iterations, blurSpread);
    RenderTexture::Blit(small.Get(), dst, blur, 2);
}

void CameraBlur::OnDestroy()
{
    m_Scope.Release();
    m_Materials.Dispose();
}

void DescribeCameraBlur()
{
    using B = CameraBlur;
    Describe<B, Component>("CameraBlur")
        .Data("scopeTextureName", &B::scopeTextureName)
        .Data("iterations", &B::iterations)
        .Data("blurSpread", &B::blurSpread)
        .Data("downSample", &B::downSample)
        .Data("alpha", &B::alpha)
        .Stored("safeAreaWidth", &B::SafeAreaWidth, &B::SetSafeAreaWidth)
        .Property("SafeAreaWidth", &B::SafeAreaWidth, &B::SetSafeAreaWidth)
        .Property("ScopeTexture", &B::ScopeTexture)
        .Property("material", &B::material);
}
