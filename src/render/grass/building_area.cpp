/*
 * Keeps the rectangles of a building in world space, answers whether a frustum, sphere or box
 * meets them, and tells grass when buildings come, go or move. Enabling and disabling edit the one
 * registry, which then hands its list to the listed tools. A move goes another way: OnFrame waits
 * until the matrix has stayed the same for some frames before it has the tools told, so a building
 * in motion does not restart their pass again and again.
 */
#include "src/render/grass/building_area.h"

#include "engine/scene/scene_object.h"
#include "src/render/grass/grass_tool.h"

#include <algorithm>

using namespace tessel;

namespace {

constexpr int kFramesToRest = 6;

template <class T>
bool AddOnce(std::vector<Ref<T>>& set, T* member)
{
    if (!member || std::ranges::find(set, member, &Ref<T>::Get) != set.end())
        return false;
    set.emplace_back(member);
    return true;
}

// Destroyed ones go too: a member may read as none already while it is disabled for the last time.
template <class T>
bool Remove(std::vector<Ref<T>>& set, T* member)
{
    // The result is also true when only destroyed entries went, so RemoveBuildingArea then tells
    // the tools as well.
    return std::erase_if(set, [&](const Ref<T>& listed) { return !listed || listed.Get() == member; }) > 0;
}

} // namespace

void BuildingArea::SetAreas(std::vector<OBB::OBBLocal> rectangles)
{
    areas = std::move(rectangles);
    for (OBB::OBBLocal& area : areas) {
        area.size = glm::max(area.size, Vec2(0));
        if (area.center == Vec2(0) && area.size == Vec2(0) && area.rotation == 0)
            area.size = {1, 1};
    }
    // The matrix of a placed object is not all zero, so the next query rebuilds the cached
    // rectangles, and the next frame counts as a move whose rest makes grass hear of the new
    // areas.
    cacheLocalToWorldMatrix = lastLocalToWorldMatrix = Matrix(0);
}

const std::vector<OBB>& BuildingArea::UpdateCacheAreas()
{
    const Matrix place = GetTransform()->GetLocalToWorld();
    if (place != cacheLocalToWorldMatrix) {
        cacheLocalToWorldMatrix = place;
        cacheAreas.clear();
        for (const OBB::OBBLocal& area : areas)
            cacheAreas.push_back(OBB::TransformToWorld(place, area));
    }
    return cacheAreas;
}

bool BuildingArea::Intersects(const Frustum& planes)
{
    return std::ranges::any_of(UpdateCacheAreas(), [&](const OBB& area) {
        return IsInside(planes, Bounds{area.Center(), area.Size() * 0.5f});
    });
}

bool BuildingArea::Intersects(Vec4 packedSphere)
{
    const Vec2 middle(packedSphere.x, packedSphere.z);
    return std::ranges::any_of(UpdateCacheAreas(), [&](const OBB& area) {
        const Vec2 away = area.ClosestPointOBB(middle) - middle;
        // Touching does not count: from (3, 0) to a 2 by 2 square around the origin the distance
        // is 2, so radius 2 fails with 4 < 4 and radius 2.01 passes.
        return glm::dot(away, away) < packedSphere.w * packedSphere.w;
    });
}

bool BuildingArea::Intersects(const OBB& box)
{
    return std::ranges::any_of(UpdateCacheAreas(), [&](const OBB& area) { return area.Intersects(box); });
}

void BuildingArea::OnEnable()
{
    BuildingAreaUtility::Instance().AddBuildingArea(this);
}

void BuildingArea::OnFrame()
{
    const Matrix place = GetTransform()->GetLocalToWorld();
    if (place != lastLocalToWorldMatrix) {
        lastLocalToWorldMatrix = place;
        frameCount = 0;
    } else if (frameCount >= 0 && ++frameCount >= kFramesToRest) {
        // Below zero the count stands still until the next move, so one rest leads to one call.
        frameCount = -1;
        BuildingAreaUtility::Instance().UpdateBuildingAreaForGrassTool();
    }
}

void BuildingArea::OnDisable()
{
    BuildingAreaUtility::Instance().RemoveBuildingArea(this);
}

BuildingAreaUtility& BuildingAreaUtility::Instance()
{
    // Tools keep a pointer to the buildingAreas of this object, so the list must stay at one
    // address.
    static BuildingAreaUtility s_Instance;
    return s_Instance;
}

void BuildingAreaUtility::AddBuildingArea(BuildingArea* area)
{
    // Adding a listed building again must not make the tools begin their pass anew.
    if (AddOnce(buildingAreas, area))
        UpdateBuildingAreaForGrassTool();
}

void BuildingAreaUtility::RemoveBuildingArea(BuildingArea* area)
{
    if (Remove(buildingAreas, area))
        UpdateBuildingAreaForGrassTool();
}

void BuildingAreaUtility::AddGrassTool(GrassTool* tool)
{
    AddOnce(grassTools, tool);
    UpdateBuildingAreaForGrassTool(tool);
}

void BuildingAreaUtility::RemoveGrassTool(GrassTool* tool)
{
    Remove(grassTools, tool);
}

void BuildingAreaUtility::UpdateBuildingAreaForGrassTool(GrassTool* tool) const
{
    if (tool)
        tool->SetBuildingAreas(buildingAreas);
}

void BuildingAreaUtility::UpdateBuildingAreaForGrassTool() const
{
    for (const Ref<GrassTool>& tool : grassTools)
        UpdateBuildingAreaForGrassTool(tool.Get());
}

void DescribeBuildingArea()
{
    Describe<BuildingAreaType>("BuildingAreaType")
        .Constant("building", BuildingAreaType::building)
        .Constant("brick", BuildingAreaType::brick);
    Describe<BuildingArea, Component>("BuildingArea")
        .Stored("areas", &BuildingArea::GetAreas, &BuildingArea::SetAreas)
        .Data("areaType", &BuildingArea::areaType);
}
