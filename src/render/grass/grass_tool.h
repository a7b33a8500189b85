// Draws plants without an object for each, and hides those that stand under buildings. This base prepares and draws
// nothing by itself: scenes carry one of the tools of grass_tools.h.
//
// Hiding is a pass over several camera callbacks. Until it has ended, cameras keep the draws that they have.
#pragma once
#include "engine/render/culling_group.h"
#include "engine/scene/time.h"
#include "src/render/grass/building_area.h"
#include "src/render/grass/grass_data.h"

#include <list>

class GrassTool : public tessel::Component {
public:
    using TreeData = Grass::TreeData;
    using BlockData = Grass::BlockData;
    using SearchInfo = Grass::SearchInfo;

    static constexpr double kBlockWalkSeconds = 0.03; // the budget of one step without the search tree

    const std::vector<TreeData>& GetTreeBlocks() const { return treeBlocks; }
    void SetTreeBlocks(std::vector<TreeData> kinds);

    void SetBuildingAreas(const BuildingAreas& areas); // borrowed; the pass begins anew
    bool IsCullingBuildingAreas() const { return needUpdateBuildingAreaCull; }
    virtual void CalBuildingAreasCulling(); // one step of the pass

    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override;

    int32_t totalBlockDataCount = 0;
    float buildingAreaUpdateTime = 0.015f; // the budget of one step with the search tree, in seconds
    bool useSearchInfo = false;
    std::function<double()> m_Seconds = tessel::Time::SinceStart; // the clock of both budgets

protected:
    // What the tool keeps for one camera. Its list leaves the camera when it ends.
    struct StateChangedMethodClass {
        StateChangedMethodClass(tessel::Camera& camera, const GrassTool& tool);
        void StateChangedMethod(const tessel::CullingEvent& event);

        tessel::Ref<tessel::Camera> usingCamera;
        tessel::CommandBuffer commandBuffer;
        tessel::CullingGroup cullingGroup;
        std::map<int32_t, tessel::CullingEvent> blockState; // by the block's place among those of all kinds
        bool needUpdateCommandBuffer = false;
    };

    virtual void Reset();
    virtual void BeforeCameraRender(tessel::Camera* camera);
    virtual void InitBoundingSpheres();
    virtual bool NeedsLocalBoxes() const { return false; }
    virtual tessel::Vec4 GetBlockDataPackedSphere(const BlockData& block) const { return block.packedSphere; }
    virtual void CalMatrix4X4s(std::span<tessel::Matrix>) const {} // turns a batch into places in the world
    virtual const OBB& GetBlockDataOBBBounds(const BlockData& block, int index) { return block.obbBounds[index]; }
    virtual bool IsBlockDataInBuildingArea(const BlockData& block, BuildingArea& area) const;

    void HidePlants(BlockData& block, BuildingArea& area);
    void EndCulling();
    void UpdateCommandBuffer(); // of the cameras that need it, unless the pass is under way

    std::vector<TreeData> treeBlocks;
    tessel::SharedList<tessel::Sphere> boundingSpheres; // one a block; all culling groups read this list
    std::list<StateChangedMethodClass> cullingGroups;
    bool forceUpdateCommandBuffer = false;
    const BuildingAreas* buildingAreas = nullptr;
    size_t treeAreaCullIndex = 0; // where the pass goes on
    bool needUpdateBuildingAreaCull = false;

private:
    class Batch;

    void PrepareData();
    bool IsReady(const tessel::Camera* camera) const;
    void AddDraws(StateChangedMethodClass& record, int pass) const;
};

void DescribeGrassTool();
