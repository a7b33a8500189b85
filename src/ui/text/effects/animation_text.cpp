/*
 * Moves the letters of a text anew on each frame. OnFrame marks the vertices dirty once there is a
 * font, and OnPopulate starts from the layout's resting quads, so the offsets of one frame do not
 * add up with those of the next.
 */
#include "src/ui/text/effects/animation_text.h"

#include "src/ui/text/effects/glyph_motion.h"

void AnimationText::OnFrame()
{
    if (GetFont())
        SetVerticesDirty();
}

void AnimationText::OnPopulate(tessel::VertexList& toFill)
{
    Text::OnPopulate(toFill);
    // Drops what the base class has filled in, or the still letters would stand among the moving
    // ones.
    toFill.Clear();
    const tessel::VertexList& still = GetLayout().GetVertices();
    for (int i = 0; i < still.QuadCount(); ++i) {
        tessel::Quad quad = still.GetQuad(i);
        if (m_AnimationType == AnimationType::Wave)
            GlyphMotion::Wave(quad);
        else if (m_AnimationType == AnimationType::Randomjitter)
            GlyphMotion::Shake(quad, 1.5f);
        toFill.AddQuad(quad);
    }
}

void DescribeAnimationText()
{
    using Type = AnimationText::AnimationType;
    tessel::Describe<Type>("AnimationType").Constant("Wave", Type::Wave).Constant("Randomjitter", Type::Randomjitter);
    tessel::Describe<AnimationText, tessel::Text>("AnimationText")
        .Data("m_AnimationType", &AnimationText::m_AnimationType);
}
