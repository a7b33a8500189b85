/*
 * Tells the handlers of each culling group which spheres have changed their visibility or distance
 * band since its last culling. A group enters itself in a shared list when it is made. CullAll
 * walks that list for one camera, lets TakeChanges compare the spheres with the remembered states,
 * and then raises the events.
 */
#include "engine/render/culling_group.h"

#include "engine/core/log.h"

#include <algorithm>

namespace tessel {

namespace {
// Each cell is shared with its group, which sets it to null when it ends. A loop that holds the
// cell can thus notice the end without touching the group.
std::vector<std::shared_ptr<CullingGroup*>> s_Groups;
} // namespace

CullingGroup::CullingGroup() : m_Self(s_Groups.emplace_back(std::make_shared<CullingGroup*>(this))) {}

CullingGroup::~CullingGroup()
{
    *m_Self = nullptr;
}

std::vector<CullingEvent> CullingGroup::TakeChanges(const Frustum& frustum)
{
    const Vec3 from = m_ReferenceTransform ? m_ReferenceTransform->GetPosition() : m_Reference;
    // The default Count of INT32_MAX comes down to the number of spheres, and a negative one to 0.
    const int count = std::clamp(m_Count, 0, m_Spheres.Count());
    // No count of distances equals -1, so a new sphere differs from its state and is reported
    // once, even when it is invisible.
    m_States.resize(count, {.m_Band = -1});
    std::vector<CullingEvent> changes;
    for (int i = 0; i < count; ++i) {
        const Sphere& sphere = m_Spheres.Items()[i];
        // A sphere that touches a plane from outside still counts: radius 1 with its centre at -1
        // gives -1 >= -1.
        const bool isVisible = std::ranges::all_of(
            frustum, [&](const Plane& plane) { return plane.DistanceTo(sphere.m_Center) >= -sphere.m_Radius; });
        const float distance = glm::distance(from, sphere.m_Center) - sphere.m_Radius;
        // With distances 10 and 20, a surface at 15 is beyond one of them and gets band 1; at 25
        // it gets band 2, and at exactly 10 band 0.
        const auto band = std::ranges::count_if(m_Distances, [&](float limit) { return distance > limit; });
        if (m_States[i].m_IsVisible != isVisible || m_States[i].m_Band != band)
            changes.push_back(m_States[i] = {i, isVisible, static_cast<int>(band)});
    }
    return changes;
}

void CullingGroup::CullAll(const Camera& camera, const Frustum& frustum)
{
    std::erase_if(s_Groups, [](auto& group) { return !*group; });
    // A copy, because handlers may make groups and so grow the list during the loop.
    for (auto& group : std::vector(s_Groups)) {
        if (!*group || (*group)->GetCamera() != &camera)
            continue;
        // The changes are complete and the states updated before the first handler runs, so the
        // loop no longer needs the group itself.
        for (const CullingEvent& change : (*group)->TakeChanges(frustum)) {
            try {
                // An earlier handler in this loop may have ended the group; its remaining changes
                // are then dropped.
                if (*group)
                    (*group)->m_OnChanged(change);
            } catch (...) {
                Log::CurrentException("m_OnChanged of a culling group");
            }
        }
    }
}

void DescribeCullingGroup()
{
    using G = CullingGroup;
    Describe<Sphere>("Sphere").New<Vec3, float>().Data("Center", &Sphere::m_Center).Data("Radius", &Sphere::m_Radius);
    DescribeSharedList<Sphere>("SphereList");
    Describe<CullingEvent>("CullingEvent")
        .Data("Index", &CullingEvent::m_Index)
        .Data("IsVisible", &CullingEvent::m_IsVisible)
        .Data("Band", &CullingEvent::m_Band);
    DescribeEvent<const CullingEvent&>("CullingHandlers");
    Describe<G>("CullingGroup")
        .New<>()
        .Property("Camera", &G::GetCamera, &G::SetCamera)
        .Property("Spheres", &G::GetSpheres, &G::SetSpheres)
        .Property("Count", &G::GetCount, &G::SetCount)
        .Property("Distances", &G::GetDistances, &G::SetDistances)
        .Property("Reference", &G::GetReference, &G::SetReference)
        .Property("ReferenceTransform", &G::GetReferenceTransform, &G::SetReferenceTransform)
        .Data("OnChanged", &G::m_OnChanged);
}

} // namespace tessel
