/*
 * Lends out temporary textures from one shared pool and tracks whether a texture has storage on
 * the present device. Take reuses a free entry with equal storage or adds one, GiveBack frees it
 * and notes the frame, and TrimPool destroys entries that stay free too long. A texture counts as
 * created only while its stamp equals the device number, so losing the device invalidates every
 * texture without visiting it. The last function describes all this to scripts.
 */
#include "engine/render/render_texture.h"

#include "engine/core/log.h"
#include "engine/render/gpu.h"
#include "engine/scene/time.h"

#include <algorithm>

namespace tessel {

namespace {

// The comparison is strict: a texture given back in frame 100 is still there in frame 130 and goes
// in frame 131.
constexpr int kIdleFrames =
    30; // long enough for effects that rest a moment, short enough for sizes of a screen that is gone

struct Pooled {
    // Reads as none once the texture is destroyed, so the searches test it and TrimPool erases by
    // it.
    Ref<RenderTexture> m_Texture;
    bool m_IsTaken = false;
    // The frame of the last GiveBack. It means nothing while the entry is taken.
    int m_IdleSince = 0;
};
std::vector<Pooled> s_Pool;

// Filter and wrap are left out because Take sets them anew on every texture that it hands out.
bool HaveSameStorage(const TextureDescription& a, const TextureDescription& b)
{
    return a.m_Width == b.m_Width && a.m_Height == b.m_Height && a.m_DepthBits == b.m_DepthBits &&
           a.m_Format == b.m_Format && a.m_IsLinear == b.m_IsLinear;
}

// They would show what its next holder draws.
void ClearGlobalsThatName(const Texture* texture)
{
    for (const auto& [name, value] : Shader::GetGlobals().Entries())
        if (value.To<Texture*>() == texture)
            Shader::SetGlobal(name, nullptr); // in its place: the entries stay where they are
}

} // namespace

// Clamps the sides for which the constructor throws: a width of 0 becomes 1. Take does not call
// this, so a caller with computed sizes has to.
TextureDescription ForThisDevice(TextureDescription description)
{
    description.m_Width = std::clamp(description.m_Width, 1, Texture::kMostPixels);
    description.m_Height = std::clamp(description.m_Height, 1, Texture::kMostPixels);
    if (!SystemInfo::Supports(description.m_Format))
        description.m_Format = RenderTextureFormat::Default;
    return description;
}

// Makes no storage. m_CreatedOn stays 0 while device numbers start at 1 and rise, so IsCreated is
// false until Create.
RenderTexture::RenderTexture(const TextureDescription& description)
    : Texture(description.m_Width, description.m_Height),
      m_DepthBits(description.m_DepthBits),
      m_RenderFormat(description.m_Format),
      m_IsLinear(description.m_IsLinear)
{
    m_FilterMode = description.m_Filter;
    m_WrapMode = description.m_Wrap;
}

TextureDescription RenderTexture::GetDescription() const
{
    // The values go by position and must follow the order of the members of TextureDescription;
    // swapped numbers would still compile.
    return {GetWidth(), GetHeight(), m_DepthBits, m_RenderFormat, m_FilterMode, m_WrapMode, m_IsLinear};
}

// Looser than HaveSameStorage: depth bits and linearity may differ.
bool RenderTexture::Fits(const TextureDescription& wanted) const
{
    return GetWidth() == wanted.m_Width && GetHeight() == wanted.m_Height && m_RenderFormat == wanted.m_Format;
}

bool RenderTexture::Create()
{
    // Also renews a texture after a lost device: one stamped 1 does not count once the device
    // number is 2, until this stamps it 2.
    if (SystemInfo::Supports(m_RenderFormat))
        m_CreatedOn = s_Device;
    return IsCreated();
}

void RenderTexture::Discard() const
{
    if (RenderRecord* record = Gpu::Record(RenderCommand::Discard))
        record->m_Target = TextureNote::Of(this);
}

void RenderTexture::Blit(Texture* from, RenderTexture* to, Material* material, int pass)
{
    // The screen has to be named here, since a RenderTarget made from a null texture is of the
    // kind None.
    Gpu::Blit(from, to ? RenderTarget(to) : RenderTarget::Screen(), material, pass, {});
}

RenderTexture* RenderTexture::Take(const TextureDescription& description)
{
    auto pooled = std::ranges::find_if(s_Pool, [&](const Pooled& one) {
        return !one.m_IsTaken && one.m_Texture && HaveSameStorage(one.m_Texture->GetDescription(), description);
    });
    // The constructor throws for a bad side before anything is inserted, so no entry is left
    // behind. The iterator from insert replaces the old one, which growth may have invalidated.
    if (pooled == s_Pool.end())
        pooled = s_Pool.insert(pooled, {new RenderTexture(description)});
    pooled->m_IsTaken = true;
    RenderTexture* texture = pooled->m_Texture.Get();
    // The previous holder may have changed the name, filter and wrap.
    texture->SetName("Temporary");
    texture->SetFilterMode(description.m_Filter);
    texture->SetWrapMode(description.m_Wrap);
    // A reused texture may have been released, or the device lost, since it was last created.
    texture->Create();
    return texture;
}

void RenderTexture::GiveBack(RenderTexture* texture)
{
    if (!texture)
        return;
    // Taken or not, so that the error can tell a strange texture from one given back twice.
    auto pooled = std::ranges::find_if(s_Pool, [&](const Pooled& one) { return one.m_Texture == texture; });
    if (pooled == s_Pool.end() || !pooled->m_IsTaken)
        return Log::Error("Render texture \"" + texture->GetName() + "\" cannot be given back: " +
                          (pooled == s_Pool.end() ? "it was not taken from the pool." : "it was given back before."));
    pooled->m_IsTaken = false;
    pooled->m_IdleSince = Time::Frame();
    ClearGlobalsThatName(texture);
}

int RenderTexture::TakenCount()
{
    // A texture destroyed while it was taken no longer counts.
    return static_cast<int>(
        std::ranges::count_if(s_Pool, [](const Pooled& one) { return one.m_IsTaken && one.m_Texture; }));
}

void RenderTexture::TrimPool()
{
    // Destroying empties the references, and the erasing below then drops those entries together
    // with any destroyed elsewhere. Erasing inside this loop would break it.
    for (const Pooled& one : s_Pool)
        if (!one.m_IsTaken && Time::Frame() - one.m_IdleSince > kIdleFrames)
            DestroyNow(one.m_Texture.Get());
    std::erase_if(s_Pool, [](const Pooled& one) { return !one.m_Texture; });
}

void RenderTexture::ClearPool()
{
    // Forgets the taken ones too: giving one back afterwards is an error.
    s_Pool.clear();
}

void DescribeRenderTexture()
{
    Describe<RenderTextureFormat>("RenderTextureFormat")
        .Constant("Default", RenderTextureFormat::Default)
        .Constant("Rgba32", RenderTextureFormat::Rgba32)
        .Constant("RgbaHalf", RenderTextureFormat::RgbaHalf)
        .Constant("RgbaFloat", RenderTextureFormat::RgbaFloat)
        .Constant("Rgb111110Float", RenderTextureFormat::Rgb111110Float)
        .Constant("Rgb10A2", RenderTextureFormat::Rgb10A2)
        .Constant("RgHalf", RenderTextureFormat::RgHalf)
        .Constant("R8", RenderTextureFormat::R8)
        .Constant("R16", RenderTextureFormat::R16)
        .Constant("RHalf", RenderTextureFormat::RHalf)
        .Constant("RFloat", RenderTextureFormat::RFloat)
        .Constant("Depth", RenderTextureFormat::Depth);
    // A new description has sides of 0, for which the constructor throws, so a script sets both
    // before Take.
    Describe<TextureDescription>("TextureDescription")
        .New<>()
        .Data("Width", &TextureDescription::m_Width)
        .Data("Height", &TextureDescription::m_Height)
        .Data("DepthBits", &TextureDescription::m_DepthBits)
        .Data("Format", &TextureDescription::m_Format)
        .Data("Filter", &TextureDescription::m_Filter)
        .Data("Wrap", &TextureDescription::m_Wrap)
        .Data("IsLinear", &TextureDescription::m_IsLinear);
    // The defaults are repeated because a pointer to a function does not carry them. Keep them
    // equal to those in the header.
    Describe<RenderTexture, Texture>("RenderTexture")
        .New<int, int, int, RenderTextureFormat>(Defaults(0, RenderTextureFormat::Default))
        .Property("DepthBits", &RenderTexture::GetDepthBits)
        .Property("Format", &RenderTexture::GetFormat)
        .Method("Create", &RenderTexture::Create)
        .Method("IsCreated", &RenderTexture::IsCreated)
        .Method("Release", &RenderTexture::Release)
        .Method("Discard", &RenderTexture::Discard)
        .StaticProperty("Active", &RenderTexture::GetActive, &RenderTexture::SetActive)
        .Static("Blit", &RenderTexture::Blit, Defaults(nullptr, -1))
        .Static("Take", &RenderTexture::Take)
        .Static("GiveBack", &RenderTexture::GiveBack);
}

} // namespace tessel
