// Moves the quad of a letter as a whole, by its place and the scaled time.
#pragma once
#include "engine/ui/vertex_list.h"

struct GlyphMotion {
    static void Wave(tessel::Quad& quad);               // up and down by 4 units
    static void Shake(tessel::Quad& quad, float reach); // within a square of this side
};
