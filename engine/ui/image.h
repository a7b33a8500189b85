// Pictures on a canvas.
#pragma once
#include "engine/assets/sprite.h"
#include "engine/ui/graphic.h"

namespace tessel {

enum class FillMethod {
    Horizontal,
    Vertical,
    Radial,      // around the centre
    HalfRadial,  // around the middle of the origin's edge
    CornerRadial // around the corner at which that edge ends, clockwise: the bottom left one for the bottom
};
// The edge at which a fill begins. A straight one that cannot begin there does so at the left or the bottom.
enum class FillOrigin { Bottom, Left, Top, Right };

// One quad, or one a quarter of a radial fill. Texture coordinates run over the sprite, wherever that lies in its
// texture.
class Image : public Graphic {
    REFERENCE(Sprite, Sprite) // none: a plain rectangle

public:
    void SetNativeSize(); // the sprite's pixels, with the anchors in one point; nothing without a sprite
    Texture* MainTexture() const override;

    float GetFillAmount() const { return m_FillAmount; } // the part of the picture that is shown
    void SetFillAmount(float amount) { ChangeLook(m_FillAmount, amount > 0 ? Clamp01(amount) : 0); }
    FillMethod GetFillMethod() const { return m_FillMethod; }
    void SetFillMethod(FillMethod method) { ChangeLook(m_FillMethod, method); }
    FillOrigin GetFillOrigin() const { return m_FillOrigin; }
    void SetFillOrigin(FillOrigin origin) { ChangeLook(m_FillOrigin, origin); }
    bool GetFillClockwise() const { return m_FillClockwise; }
    void SetFillClockwise(bool clockwise) { ChangeLook(m_FillClockwise, clockwise); }

protected:
    void OnPopulate(VertexList& vertices) override;

private:
    void AddStraightFill(VertexList& vertices) const;
    void AddRadialFill(VertexList& vertices) const;

    float m_FillAmount = 1;
    FillMethod m_FillMethod = FillMethod::Horizontal;
    FillOrigin m_FillOrigin = FillOrigin::Bottom;
    bool m_FillClockwise = true;
};

class RawImage : public Graphic {
    REFERENCE(Texture, Texture)

public:
    Rect GetUvRect() const { return m_UvRect; }
    void SetUvRect(Rect part) { ChangeLook(m_UvRect, part); }
    Texture* MainTexture() const override; // its own, or else its material's

protected:
    void OnPopulate(VertexList& vertices) override { vertices.AddRect(GetLocalRect(), GetTint(), m_UvRect); }

private:
    Rect m_UvRect{0, 0, 1, 1};
};

void DescribeImages();

} // namespace tessel
