/*
 * Gives effects the means to draw over a whole target, at once or into a list of the caller's, and
 * to make one camera see as another does. The white texture and the quad are made on first use and
 * held in statics; Dispose empties these, so ask whiteTexture() or quad() anew rather than keep
 * the pointer. The Halton points come from writing an index backwards in base 2 and in base 3.
 */
#include "src/render/postfx/graphics_utils.h"

#include "engine/render/camera.h"
#include "engine/render/material.h"
#include "engine/render/mesh.h"
#include "engine/scene/transform.h"

using namespace tessel;

namespace {

Ref<Texture> s_WhiteTexture;
Ref<Mesh> s_Quad;

// Puts the digits of `number` behind the point in reverse. For 6 in base 2 the digits 0, 1, 1 come
// out lowest first and count 1/2, 1/4 and 1/8: 0 + 0.25 + 0.125 = 0.375. The result for 0 is 0.
float MirroredDigits(int number, int base)
{
    float mirrored = 0;
    for (float place = 1.0f / base; number > 0; number /= base, place /= base)
        mirrored += place * (number % base);
    return mirrored;
}

} // namespace

Texture* GraphicsUtils::whiteTexture()
{
    if (!s_WhiteTexture) {
        s_WhiteTexture = new Texture(1, 1);
        s_WhiteTexture->SetName("PostFX White");
        s_WhiteTexture->SetPixels({Color::White()});
        s_WhiteTexture->Apply();
    }
    return s_WhiteTexture.Get();
}

Mesh* GraphicsUtils::quad()
{
    if (!s_Quad) {
        s_Quad = new Mesh;
        s_Quad->SetName("PostFX Quad");
        s_Quad->SetVertices({{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}});
        s_Quad->SetUvs({{0, 0}, {0, 1}, {1, 1}, {1, 0}});
        s_Quad->SetTriangles({0, 1, 2, 0, 2, 3});
    }
    return s_Quad.Get();
}

void GraphicsUtils::Dispose()
{
    // The static is empty before the object is destroyed; the Ref that exchange returns holds it
    // until the statement ends.
    Destroy(std::exchange(s_WhiteTexture, nullptr).Get());
    Destroy(std::exchange(s_Quad, nullptr).Get());
}

void GraphicsUtils::Blit(Material* material, int pass)
{
    CommandBuffer commands;
    commands.Draw(quad(), Matrix(1), material, 0, pass);
    commands.ExecuteNow();
}

void GraphicsUtils::ClearAndBlit(Texture* source, RenderTexture* destination, Material* material, int pass,
                                 bool clearColor, bool clearDepth)
{
    material->SetMainTexture(source);
    CommandBuffer commands;
    commands.SetTarget(destination);
    // ClearTarget takes depth first, the other way round from this method's own parameters.
    commands.ClearTarget(clearDepth, clearColor);
    commands.Blit(source, destination, material, pass);
    commands.ExecuteNow();
}

void GraphicsUtils::Blit(CommandBuffer& cb, const RenderTarget& source, const RenderTarget& destination,
                         Material* material, int pass)
{
    cb.SetGlobalTexture("_MainTex", source);
    cb.Blit(source, destination, material, pass);
    cb.SetGlobal("_MainTex", nullptr);
}

void CopyCameraView(const Camera& from, Camera& to)
{
    to.GetTransform()->SetPosition(from.GetTransform()->GetPosition());
    to.GetTransform()->SetRotation(from.GetTransform()->GetRotation());
    to.SetOrthographic(from.GetOrthographic());
    to.SetFar(from.GetFar());
    to.SetNear(from.GetNear());
    to.SetFieldOfView(from.GetFieldOfView());
    to.SetAspect(from.GetAspect());
    to.SetOrthographicSize(from.GetOrthographicSize());
}

void CopyCameraSettings(const Camera& from, Camera& to)
{
    CopyCameraView(from, to);
    to.SetAllowHdr(from.GetAllowHdr());
    to.SetAllowMsaa(from.GetAllowMsaa());
    to.SetClear(from.GetClear());
}

Vec2 HaltonPoint(int index)
{
    // Index 1 gives (1/2, 1/3), 2 gives (1/4, 2/3) and 3 gives (3/4, 1/9).
    return {MirroredDigits(index, 2), MirroredDigits(index, 3)};
}
