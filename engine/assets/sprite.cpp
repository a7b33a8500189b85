/*
 * Cuts sprites out of textures, keeps many of them in an atlas, and registers how these assets are
 * described and made from stored bytes. An atlas owns its sprites: SetSprites makes them from
 * stored fields and OnDying ends them. TakeOver copies the picture of one sprite into another,
 * both for the copies that All gives away and for a promised sprite once its atlas comes.
 */
#include "engine/assets/sprite.h"

#include "engine/assets/assets.h"
#include "engine/assets/data_asset.h"
#include "engine/core/log.h"
#include "engine/core/name_hints.h"

namespace tessel {

// Rect and pivot are set before SetTexture, which looks at the rect to decide whether to replace
// it.
Sprite::Sprite(Texture* texture, tessel::Rect rect, Vec2 pivot) : m_Rect(rect), m_Pivot(pivot)
{
    SetTexture(texture);
}

void Sprite::SetTexture(Texture* texture)
{
    m_Texture = texture;
    // With a 64 x 32 texture an empty rect becomes (0, 0, 64, 32). It is then no longer empty, so
    // a later texture of another size leaves it as it is.
    if (texture && m_Rect == tessel::Rect())
        m_Rect = {0, 0, float(texture->GetWidth()), float(texture->GetHeight())};
}

void Sprite::TakeOver(const Sprite& other)
{
    m_Texture = other.m_Texture;
    m_Rect = other.m_Rect;
    m_Pivot = other.m_Pivot;
    m_Border = other.m_Border;
}

Sprite* SpriteAtlas::Get(const std::string& name) const
{
    for (auto& sprite : m_Sprites)
        if (sprite && sprite->GetName() == name)
            return sprite.Get();
    return nullptr;
}

// Stands behind the described method "Get", so callers by that name get a warning with a hint,
// where the C++ Get stays silent.
Sprite* SpriteAtlas::GetOrTell(const std::string& name) const
{
    Sprite* sprite = Get(name);
    if (!sprite)
        Log::Once(LogKind::Warning, "The atlas \"" + GetName() + "\" has no sprite \"" + name + "\"" + HintAt(name));
    return sprite;
}

std::string SpriteAtlas::HintAt(const std::string& wrongName) const
{
    std::vector<std::string> names;
    for (auto& sprite : m_Sprites)
        if (sprite)
            names.push_back(sprite->GetName());
    return WhatThereIs(wrongName, names);
}

std::vector<Sprite*> SpriteAtlas::All() const
{
    std::vector<Sprite*> copies;
    for (auto& sprite : m_Sprites)
        if (sprite) {
            // New objects that share the atlas's texture: changes to them leave the atlas's own
            // sprites as they are.
            copies.push_back(new Sprite);
            copies.back()->TakeOver(*sprite);
            copies.back()->SetName(sprite->GetName() + "(Clone)");
        }
    return copies;
}

Sprite* SpriteAtlas::Promise(const std::string& tag, const std::string& name)
{
    if (s_OnNeeded.Empty())
        return nullptr;
    auto* promised = new Sprite;
    // The name is set before the event, since the taker looks the real sprite up by it and may be
    // called at once. The taker does nothing when the promised sprite has been destroyed or no
    // atlas came; a second answer just copies again.
    promised->SetName(name);
    s_OnNeeded(tag, [sprite = Ref<Sprite>(promised)](SpriteAtlas* atlas) {
        Sprite* real = atlas && sprite ? atlas->GetOrTell(sprite->GetName()) : nullptr;
        if (real)
            sprite->TakeOver(*real);
    });
    return promised;
}

void SpriteAtlas::SetSprites(const List& fields)
{
    // Entries that are no map are skipped.
    for (const Value& entry : fields)
        if (auto* map = entry.As<Map>()) {
            m_Sprites.emplace_back(new Sprite);
            FillFields(*m_Sprites.back(), *map);
        }
}

void SpriteAtlas::OnDying()
{
    for (auto& sprite : m_Sprites)
        DestroyNow(sprite.Get());
}

void DescribeTextures()
{
    Describe<TextureFormat>("TextureFormat")
        .Constant("Alpha8", TextureFormat::Alpha8)
        .Constant("Rgb24", TextureFormat::Rgb24)
        .Constant("Rgba32", TextureFormat::Rgba32)
        .Constant("RgbaHalf", TextureFormat::RgbaHalf)
        .Constant("Etc2Rgba8", TextureFormat::Etc2Rgba8)
        .Constant("Astc4x4", TextureFormat::Astc4x4)
        .Constant("Astc6x6", TextureFormat::Astc6x6);
    Describe<WrapMode>("WrapMode")
        .Constant("Repeat", WrapMode::Repeat)
        .Constant("Clamp", WrapMode::Clamp)
        .Constant("Mirror", WrapMode::Mirror);
    Describe<FilterMode>("FilterMode")
        .Constant("Point", FilterMode::Point)
        .Constant("Bilinear", FilterMode::Bilinear)
        .Constant("Trilinear", FilterMode::Trilinear);
    Describe<Texture, Asset>("Texture")
        .New<int, int, TextureFormat>(Defaults(TextureFormat::Rgba32))
        .Method("SetPixels", &Texture::SetPixels)
        .Method("GetPixels32", &Texture::GetPixels32)
        .Method("ReadPixels", &Texture::ReadPixels)
        .Method("Apply", &Texture::Apply)
        .Property("Format", &Texture::GetFormat)
        .Property("Width", &Texture::GetWidth)
        .Property("Height", &Texture::GetHeight)
        .Stored("WrapMode", &Texture::GetWrapMode, &Texture::SetWrapMode)
        .Stored("FilterMode", &Texture::GetFilterMode, &Texture::SetFilterMode);
    Describe<Sprite, Asset>("Sprite")
        .Stored("Texture", &Sprite::GetTexture, &Sprite::SetTexture)
        .Stored("Rect", &Sprite::GetRect, &Sprite::SetRect)
        .Stored("Pivot", &Sprite::GetPivot, &Sprite::SetPivot)
        .Stored("Border", &Sprite::GetBorder, &Sprite::SetBorder);
    Describe<SpriteAtlas, Asset>("SpriteAtlas")
        .Stored("Texture", &SpriteAtlas::GetTexture, &SpriteAtlas::SetTexture)
        .Property("Sprites", &SpriteAtlas::GetSprites, &SpriteAtlas::SetSprites)
        .Method("Get", &SpriteAtlas::GetOrTell);

    Assets::SetMaker(AssetKind::Texture, [](const std::string& name, std::string_view bytes) -> Asset* {
        auto* texture = new Texture;
        texture->SetName(name);
        // A texture that fails to load is destroyed, so the caller gets either a picture or null.
        if (texture->LoadImage(bytes))
            return texture;
        Log::Error("Asset \"" + name + "\" is no PNG or JPEG picture of at most 8192 pixels a side");
        DestroyNow(texture);
        return nullptr;
    });
    Assets::SetMaker(AssetKind::Sprite, MakeDescribed<Sprite>);
    Assets::SetMaker(AssetKind::Atlas, [](const std::string& name, std::string_view json) -> Asset* {
        auto* atlas = static_cast<SpriteAtlas*>(MakeDescribed<SpriteAtlas>(name, json));
        // The entries of an atlas need not name a texture, so its sprites get the atlas's own once
        // all fields are read, in whatever order they stood. A sprite without a rect thereby takes
        // the whole texture. When no atlas was made, the list is empty and the loop does not run.
        for (const Value& sprite : atlas ? atlas->GetSprites() : List())
            sprite.To<Sprite*>()->SetTexture(atlas->GetTexture());
        return atlas;
    });
}

} // namespace tessel
