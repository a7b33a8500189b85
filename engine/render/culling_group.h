// Tells which of many spheres a camera sees, and how far away they are, without an object for each.
#pragma once
#include "engine/render/camera.h"
#include "engine/scene/transform.h"

namespace tessel {

struct Sphere {
    Vec3 m_Center{0};
    float m_Radius = 0;
    bool operator==(const Sphere&) const = default;
};

struct CullingEvent {
    int m_Index = 0; // of the sphere
    bool m_IsVisible = false;
    int m_Band = 0; // the first of the distances that its surface is within; their number when it is beyond all
};

// Works from its making to its end, whenever its camera culls.
class CullingGroup {
    REFERENCE(Camera, Camera)
    PROPERTY(SharedList<Sphere>, Spheres)    // shared: changes count from the next culling
    PROPERTY(int, Count, INT32_MAX)          // only the first so many
    PROPERTY(std::vector<float>, Distances)  // ascending
    PROPERTY(Vec3, Reference, 0)             // what they are measured from,
    REFERENCE(Transform, ReferenceTransform) // unless there is one to follow

public:
    CullingGroup();
    CullingGroup(const CullingGroup&) = delete;
    ~CullingGroup();

    // For each sphere at its first culling, and then whenever it has changed. A handler may end the group.
    Event<const CullingEvent&> m_OnChanged;

    static void CullAll(const Camera& camera, const Frustum& frustum); // for cameras

private:
    std::vector<CullingEvent> TakeChanges(const Frustum& frustum);

    std::vector<CullingEvent> m_States;
    std::shared_ptr<CullingGroup*> m_Self; // none inside once it has ended
};

void DescribeCullingGroup();

} // namespace tessel
