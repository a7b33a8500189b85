/*
 * Records the blur of one frame into a command buffer, in up to two stages. The first writes the
 * camera's image into _TempRT, either smeared along motion vectors or as a plain copy. The second
 * writes _TempRT back to the camera, mixed with up to four earlier frames if blending is on, and
 * then stores the new frame in the history. Recording itself moves the history on by one, so it
 * must happen once for each drawn frame.
 */
#include "src/render/postfx/effects/motion_blur.h"

#include "engine/scene/time.h"

#include <algorithm>

using namespace tessel;

namespace {

// The values are pass indices of the Motion Blur shader, so their order must match it.
enum MotionPass {
    kVelocitySetup,
    kTileMax1,
    kTileMax2,
    kTileMaxV,
    kNeighborMax,
    kReconstruction,
    kFrameCompression,
    kFrameBlendingChroma,
    kFrameBlendingRaw
};
constexpr float kLongestBlur = 0.05f;     // of the image's height
constexpr float kLongestHalfLife = 0.05f; // seconds in which a frame fades to half, at full blending

} // namespace

bool MotionBlurComponent::Reconstructs() const
{
    return settings().shutterAngle > 0 && SystemInfo::GetMotionVectors() &&
           SystemInfo::Supports(RenderTextureFormat::RgHalf);
}

// Either stage alone is reason enough to run; a device without motion vectors can still blend
// frames.
bool MotionBlurComponent::HasWork() const
{
    return (Reconstructs() || settings().frameBlending > 0) && SystemInfo::GetGraphicsKind() != GraphicsKind::OpenGlEs2;
}

void MotionBlurComponent::ResetHistory()
{
    for (Frame& frame : m_History) {
        frame.m_Luma.Drop();
        frame.m_Chroma.Drop();
    }
}

void MotionBlurComponent::PopulateCommandBuffer(CommandBuffer& cb)
{
    Material* material = MaterialOf("Hidden/Post FX/Motion Blur");
    Material* copy = MaterialOf("Hidden/Post FX/Blit");
    // The camera's image cannot be read and written in one pass, so the result takes a detour
    // through this texture.
    cb.TakeTexture("_TempRT", context->ImageDescription());
    if (Reconstructs())
        RecordReconstruction(cb, material, "_TempRT");
    else
        GraphicsUtils::Blit(cb, RenderTarget::Camera(), "_TempRT", copy, 0);

    if (settings().frameBlending > 0) {
        RecordBlending(cb, material);
    } else {
        // Frames kept from before would otherwise shine through, long outdated, once blending is
        // turned on again.
        ResetHistory();
        GraphicsUtils::Blit(cb, "_TempRT", RenderTarget::Camera(), copy, 0);
    }
    cb.GiveBack("_TempRT");
}

// A pixel is blurred along the fastest motion around it. That is found by halving three times, then gathering into
// tiles as large as the longest blur, then looking at each tile's neighbours.
void MotionBlurComponent::RecordReconstruction(CommandBuffer& cb, Material* material, const RenderTarget& to)
{
    // At a height of 720 the radius is 36, eighthsInTile is (36 + 7) / 8 = 5, and a tile is 40
    // pixels wide. The lower limit of 1 keeps the reciprocal below finite on tiny images.
    const int radius = std::max(1, static_cast<int>(context->height() * kLongestBlur));
    const int eighthsInTile = (radius + 7) / 8;
    material->Set("_VelocityScale", Within(settings().shutterAngle, 0, 360) / 360);
    material->Set("_MaxBlurRadius", radius);
    material->Set("_RcpMaxBlurRadius", 1.0f / radius);
    // With 5 eighths this is -2, so the samples run from -2 to 2 around the middle.
    material->Set("_TileMaxOffs", Vec2((1 - eighthsInTile) / 2.0f)); // from a tile's middle to its first sample
    material->Set("_TileMaxLoop", eighthsInTile);
    material->Set("_LoopCount", std::clamp(settings().sampleCount, 2, 64) / 2); // a round samples both ways

    const auto take = [&](const char* name, int divisor, RenderTextureFormat format) {
        cb.TakeTexture(name, ForThisDevice({context->width() / divisor, context->height() / divisor, 0, format,
                                            FilterMode::Point, WrapMode::Clamp, true}));
    };
    take("_VelocityTex", 1, RenderTextureFormat::Rgb10A2);
    cb.Blit(nullptr, "_VelocityTex", material, kVelocitySetup);

    const struct {
        const char* m_Name;
        int m_Divisor, m_Pass;
    } steps[] = {{"_Tile2RT", 2, kTileMax1},
                 {"_Tile4RT", 4, kTileMax2},
                 {"_Tile8RT", 8, kTileMax2},
                 {"_TileVRT", eighthsInTile * 8, kTileMaxV},
                 {"_NeighborMaxTex", eighthsInTile * 8, kNeighborMax}};
    const char* before = nullptr;
    // Each step reads the result of the one before, the first _VelocityTex, and gives it back once
    // read. _NeighborMaxTex has no reader in the loop and stays taken, as does _VelocityTex, until
    // the reconstruction is recorded.
    for (const auto& step : steps) {
        take(step.m_Name, step.m_Divisor, RenderTextureFormat::RgHalf);
        GraphicsUtils::Blit(cb, before ? before : "_VelocityTex", step.m_Name, material, step.m_Pass);
        if (before)
            cb.GiveBack(before);
        before = step.m_Name;
    }
    GraphicsUtils::Blit(cb, RenderTarget::Camera(), to, material, kReconstruction);
    cb.GiveBack("_NeighborMaxTex");
    cb.GiveBack("_VelocityTex");
}

void MotionBlurComponent::RecordBlending(CommandBuffer& cb, Material* material)
{
    const bool compresses = SystemInfo::Supports(RenderTextureFormat::R8);
    const TextureDescription stored{context->width(), context->height(), 0,
                                    compresses ? RenderTextureFormat::R8 : RenderTextureFormat::Default};
    const double now = Time::UnscaledNow();
    // A blending of 0.5 halves a frame's weight every 25 ms. The lower limit keeps the division
    // below away from zero.
    const float halfLife = kLongestHalfLife * Within(settings().frameBlending, 0.001f, 1);
    for (size_t i = 0; i < m_History.size(); ++i) {
        const Frame& frame = m_History[i];
        // A slot that is empty, or was stored at another size or format, counts as absent: it gets
        // black textures and a weight of 0.
        const bool isThere = frame.m_Luma.Holds(stored);
        const std::string name = "_History" + std::to_string(i + 1);
        material->Set(name + "LumaTex", isThere ? frame.m_Luma.Get() : Texture::Black());
        material->Set(name + "ChromaTex", isThere && compresses ? frame.m_Chroma.Get() : Texture::Black());
        material->Set(name + "Weight", isThere ? std::exp2((frame.m_Time - now) / halfLife) : 0);
    }
    GraphicsUtils::Blit(cb, "_TempRT", RenderTarget::Camera(), material,
                        compresses ? kFrameBlendingChroma : kFrameBlendingRaw);

    // The oldest frame has been read by then, and makes room for this one.
    std::ranges::rotate(m_History, m_History.end() - 1);
    Frame& newest = m_History.front();
    newest.m_Time = now;
    RenderTexture* luma = newest.m_Luma.Ensure(stored, "Motion Blur Luma");
    // Without R8 the luma texture has the default format and takes the whole colour, so no chroma
    // is stored.
    if (!compresses)
        return cb.Blit("_TempRT", luma);
    RenderTexture* chroma = newest.m_Chroma.Ensure(stored, "Motion Blur Chroma");
    for (RenderTexture* plane : {luma, chroma}) {
        // Set through the command buffer, the value changes between the two blits. A value set on
        // the material would apply at once, and both blits would run with the last one.
        cb.SetGlobal("_IsChroma", plane == chroma);
        GraphicsUtils::Blit(cb, "_TempRT", plane, material, kFrameCompression);
    }
}

void DescribeMotionBlurModel()
{
    using S = MotionBlurModel::Settings;
    DescribeModel<MotionBlurModel>("MotionBlurModel")
        .Data("shutterAngle", &S::shutterAngle)
        .Data("sampleCount", &S::sampleCount)
        .Data("frameBlending", &S::frameBlending);
}
