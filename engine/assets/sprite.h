// A part of a texture, and an atlas of many that share one.
//
// Stored as the fields of their classes:
//   { "Texture": { "asset": "coin.png" }, "Border": [8, 8, 8, 8] }
//   { "Texture": { "asset": "icons.png" }, "Sprites": [ { "Name": "coin", "Rect": [0, 0, 64, 64], "Pivot": [0.5, 0] } ]
//   }
#pragma once
#include "engine/assets/texture.h"
#include "engine/core/delegate.h"
#include "engine/core/geometry.h"
#include "engine/core/value.h"

namespace tessel {

class Sprite : public Asset {
    PROPERTY(Rect, Rect)        // pixels of the texture, from its bottom left
    PROPERTY(Vec2, Pivot, 0.5f) // 0…1 within the rect
    PROPERTY(Vec4, Border, 0)   // left, bottom, right, top: what keeps its size when the rest is stretched

public:
    explicit Sprite(Texture* texture = nullptr, tessel::Rect rect = {}, Vec2 pivot = Vec2(0.5f));
    Texture* GetTexture() const { return m_Texture.Get(); }
    void SetTexture(Texture* texture);  // an empty rect becomes the whole texture
    void TakeOver(const Sprite& other); // everything but its name

private:
    Ref<Texture> m_Texture;
};

class SpriteAtlas : public Asset {
    REFERENCE(Texture, Texture)

public:
    Sprite* Get(const std::string& name) const;             // none when absent
    Sprite* GetOrTell(const std::string& name) const;       // none, with a warning, when absent
    std::string HintAt(const std::string& wrongName) const; // see core/name_hints.h
    std::vector<Sprite*> All() const;                       // copies for the caller, with "(Clone)" behind their names

    // Somebody uses a sprite of an atlas that no open bundle holds: (its name without extension, who takes it). The
    // answer may come frames later, twice or never.
    using Taker = Delegate<void(SpriteAtlas*)>;
    inline static Event<const std::string&, const Taker&> s_OnNeeded;
    // A sprite that has no texture until the atlas comes; none when nobody would bring it.
    static Sprite* Promise(const std::string& tag, const std::string& name);

    List GetSprites() const { return List(m_Sprites.begin(), m_Sprites.end()); }
    void SetSprites(const List& fields); // makes one of each entry

protected:
    void OnDying() override; // ends its sprites

private:
    std::vector<Ref<Sprite>> m_Sprites;
};

void DescribeTextures();

} // namespace tessel
