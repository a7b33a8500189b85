/*
 * Shifts all the corners of a letter's quad by one offset, so that the letter keeps its shape.
 */
#include "src/ui/text/effects/glyph_motion.h"

#include "engine/scene/time.h"

#include <cmath>

using namespace tessel;

namespace {

void Move(Quad& quad, Vec2 by)
{
    for (Vertex& vertex : quad)
        vertex.m_Position += Vec3(by, 0);
}

} // namespace

void GlyphMotion::Wave(Quad& quad)
{
    // Letters 30 units apart are one radian apart in the wave, so it runs along the line.
    Move(quad, {0, 4 * std::sin(10 * Time::Now() + quad[0].m_Position.x / 30)});
}

void GlyphMotion::Shake(Quad& quad, float reach)
{
    const float t = Time::Now(), x = quad[0].m_Position.x, y = quad[0].m_Position.y;
    const Vec2 noise(Perlin(5 * t + x / 40, 10 * t + y / 20), Perlin(10 * t + x / 20, 5 * t + y / 30));
    Move(quad, reach * (noise - 0.5f));
}
