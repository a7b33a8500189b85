// Pictures on a canvas.
#pragma once
#include "engine/assets/sprite.h"
#include "engine/ui/graphic.h"

namespace tessel {

// One quad, whose texture coordinates run over the sprite, wherever that lies in its texture.
class Image : public Graphic {
    REFERENCE(Sprite, Sprite) // none: a plain rectangle

public:
    void SetNativeSize(); // the sprite's pixels, with the anchors in one point; nothing without a sprite
    Texture* MainTexture() const override;
};

class RawImage : public Graphic {
    REFERENCE(Texture, Texture)

public:
    Rect GetUvRect() const { return m_UvRect; }
    void SetUvRect(Rect part) { ChangeLook(m_UvRect, part); }
    Texture* MainTexture() const override { return m_Texture ? m_Texture.Get() : Texture::White(); }

protected:
    void OnPopulate(VertexList& vertices) override { vertices.AddRect(GetLocalRect(), GetTint(), m_UvRect); }

private:
    Rect m_UvRect{0, 0, 1, 1};
};

void DescribeImages();

} // namespace tessel
