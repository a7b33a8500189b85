// The ground under a building, where no grass grows, and the registry through which grass hears of it.
#pragma once
#include "engine/render/frustum.h"
#include "engine/scene/component.h"
#include "src/render/grass/obb.h"

class GrassTool;

enum class BuildingAreaType { building, brick };

class BuildingArea : public tessel::Component {
public:
    const std::vector<OBB::OBBLocal>& GetAreas() const { return areas; }
    void SetAreas(std::vector<OBB::OBBLocal> rectangles); // a negative size becomes 0, one that is all zero 1 by 1

    bool Intersects(const tessel::Frustum& planes); // with its rectangles as if they were not turned
    bool Intersects(tessel::Vec4 packedSphere);     // x, y, z, radius; the height does not count
    bool Intersects(const OBB& box);

    void OnEnable() override;
    void OnFrame() override; // grass hears of a move only when the building has come to rest
    void OnDisable() override;

    BuildingAreaType areaType = BuildingAreaType::brick;

private:
    const std::vector<OBB>& UpdateCacheAreas();

    std::vector<OBB::OBBLocal> areas;
    std::vector<OBB> cacheAreas; // in the world
    tessel::Matrix cacheLocalToWorldMatrix{0}, lastLocalToWorldMatrix{0};
    int32_t frameCount = 0; // at rest; -1 once that has been told
};

using BuildingAreas = std::vector<tessel::Ref<BuildingArea>>; // each once, in the order of their enabling

class BuildingAreaUtility {
public:
    static BuildingAreaUtility& Instance();

    void AddBuildingArea(BuildingArea* area);
    void RemoveBuildingArea(BuildingArea* area);
    void AddGrassTool(GrassTool* tool);
    void RemoveGrassTool(GrassTool* tool);

    // Tools get the live set; the call tells them to look at it anew.
    void UpdateBuildingAreaForGrassTool(GrassTool* tool) const;
    void UpdateBuildingAreaForGrassTool() const;

private:
    BuildingAreas buildingAreas;
    std::vector<tessel::Ref<GrassTool>> grassTools;
};

void DescribeBuildingArea();
