// Shapes, and the components that draw them. Callers ask for the exact classes.
#pragma once
#include "engine/core/geometry.h"
#include "engine/render/renderer.h"

namespace tessel {

class Mesh : public Asset {};

class MeshFilter : public Component {
    REFERENCE(Mesh, Mesh) // what the mesh renderer beside it draws
};

class MeshRenderer : public Renderer {};

// Draws a mesh that follows the bones of an actor.
class SkinnedRenderer : public Renderer {
    REFERENCE(Mesh, Mesh)
    PROPERTY(Bounds, LocalBounds)
};

void DescribeMeshes();

} // namespace tessel
