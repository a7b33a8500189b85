// A collider with the shape of a mesh. Only a closed mesh has an inside; without one it is its object's position.
#pragma once
#include "engine/render/mesh.h"
#include "engine/scene/collider.h"

namespace tessel {

class MeshCollider : public Collider {
    REFERENCE(Mesh, Mesh)

public:
    Bounds GetBounds() const override;
    Vec3 ClosestPoint(Vec3 point) const override;
};

void DescribeMeshCollider();

} // namespace tessel
