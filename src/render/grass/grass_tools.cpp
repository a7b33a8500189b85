/*
 * Draws two kinds of grass through GrassTool: one on the home ground, whose detail follows the
 * quality index, and one carried by a building. Both step in before a camera renders, run the base
 * and then refresh the command buffer. A remembered distance or matrix decides whether culling
 * bands, spheres and boxes are worked out again, and Reset makes that memory stale.
 */
#include "src/render/grass/grass_tools.h"

#include "engine/render/mesh_collider.h"
#include "engine/render/quality.h"
#include "engine/scene/scene_object.h"

using namespace tessel;

void HomelandGrassTool::Reset()
{
    GrassTool::Reset();
    // No finite distance is near infinity, so the next UpdateLodDistance hands the bands to the
    // culling groups again.
    lod[0] = INFINITY;
}

void HomelandGrassTool::BeforeCameraRender(Camera* camera)
{
    const int quality = Quality::GetLevel();
    m_LodDistance = quality == 2 ? DistanceLOD0 : quality == 1 ? DistanceLOD1 : 0;
    // Negated so that a distance that is not a number also resets. The tag is looked at later, so
    // this holds for whichever camera renders.
    if (!(m_LodDistance > std::numeric_limits<float>::denorm_min()))
        return Reset();
    Shader::SetGlobal("_GrassLODFadeDistance", m_LodDistance);
    if (!camera->HasMainTag())
        return;
    GrassTool::BeforeCameraRender(camera);
    UpdateLodDistance();
    UpdateCommandBuffer();
}

void HomelandGrassTool::InitBoundingSpheres()
{
    if (boundingSpheres.Count() == 0)
        GrassTool::InitBoundingSpheres();
}

void HomelandGrassTool::UpdateLodDistance()
{
    if (std::abs(lod[0] - m_LodDistance) <= 0.001f && !forceUpdateCommandBuffer)
        return;
    lod[0] = m_LodDistance;
    for (StateChangedMethodClass& record : cullingGroups)
        record.cullingGroup.SetDistances(lod);
}

bool HomelandGrassTool::IsBlockDataInBuildingArea(const BlockData& block, BuildingArea& area) const
{
    return area.Intersects(block.drawSize == 1 ? block.obbBounds[0] : block.packedObbBound);
}

// With the search tree the cursor counts pairs of a kind and an area.
void HomelandGrassTool::CalBuildingAreasCulling()
{
    if (!useSearchInfo || !needUpdateBuildingAreaCull)
        return GrassTool::CalBuildingAreasCulling();
    const double began = m_Seconds();
    // Cursor 0 starts a pass that may take several calls. Each block gets its full plant count
    // back there, before plants are hidden anew.
    if (treeAreaCullIndex == 0)
        for (TreeData& kind : treeBlocks)
            for (BlockData& block : kind.blockDatas)
                block.drawSize = block.PlantCount();
    const size_t areaCount = buildingAreas->size();
    while (treeAreaCullIndex < treeBlocks.size() * areaCount) {
        // With 3 areas, cursor 4 means kind 4 / 3 = 1 and area 4 % 3 = 1. Without areas the loop
        // is not entered, so nothing divides by zero.
        TreeData& kind = treeBlocks[treeAreaCullIndex / areaCount];
        BuildingArea* area = (*buildingAreas)[treeAreaCullIndex % areaCount].Get();
        // Stepped before the work, so that a call that runs out of time is followed by the next
        // pair.
        ++treeAreaCullIndex;
        if (!area || !kind.HasSearchTree())
            continue;
        SearchAndHide(kind, *area);
        if (m_Seconds() - began > buildingAreaUpdateTime)
            return;
    }
    EndCulling();
}

// Walks the tree from node 0 and drops a whole branch when the area misses its box, so a node's
// box has to cover all that hangs below it.
void HomelandGrassTool::SearchAndHide(TreeData& kind, BuildingArea& area)
{
    for (std::vector<int32_t> open{0}; !open.empty();) { // no recursion: the data says how deep the tree is
        const SearchInfo& node = kind.searchInfos[open.back()];
        open.pop_back();
        if (!area.Intersects(node.obbBound))
            continue;
        open.insert(open.end(), node.nextSearchInfoIndexs.begin(), node.nextSearchInfoIndexs.end());
        for (int32_t block : node.blockIndexs)
            HidePlants(kind.blockDatas[block], area);
    }
}

void BuildingGrassTool::Reset()
{
    GrassTool::Reset();
    // A transform's matrix has a 1 in its last corner and cannot equal this zero matrix, so
    // spheres and boxes both count as moved.
    lastLocalToWorldMatrix = lastLocalToWorldMatrixForObb = Matrix(0);
}

void BuildingGrassTool::BeforeCameraRender(Camera* camera)
{
    if (!camera->HasMainTag())
        return;
    const Matrix place = GetTransform()->GetLocalToWorld();
    if (place != lastLocalToWorldMatrix)
        BuildingAreaUtility::Instance().UpdateBuildingAreaForGrassTool(this);
    GrassTool::BeforeCameraRender(camera);
    UpdateCommandBuffer();
    // Stored last: InitBoundingSpheres compares with it, and an earlier store would hide the move
    // from it.
    lastLocalToWorldMatrix = place;
}

void BuildingGrassTool::InitBoundingSpheres()
{
    if (boundingSpheres.Count() == 0 || GetTransform()->GetLocalToWorld() != lastLocalToWorldMatrix)
        GrassTool::InitBoundingSpheres();
}

Vec4 BuildingGrassTool::GetBlockDataPackedSphere(const BlockData& block) const
{
    return {GetTransform()->ToWorld(Vec3(block.packedSphere)), block.packedSphere.w};
}

void BuildingGrassTool::CalMatrix4X4s(std::span<Matrix> places) const
{
    const Matrix toWorld = GetTransform()->GetLocalToWorld();
    for (Matrix& place : places)
        place = toWorld * place;
}

const OBB& BuildingGrassTool::GetBlockDataOBBBounds(const BlockData& block, int index)
{
    const Matrix place = GetTransform()->GetLocalToWorld();
    // The first request after a move turns the boxes of all plants at once, and later ones just
    // read them. The spheres compare with a matrix of their own.
    if (place != lastLocalToWorldMatrixForObb) {
        lastLocalToWorldMatrixForObb = place;
        for (TreeData& kind : treeBlocks)
            for (BlockData& moved : kind.blockDatas)
                for (int plant = 0; plant < moved.PlantCount(); ++plant)
                    moved.obbBounds[plant] = OBB::TransformToWorld(place, moved.obbLocalBounds[plant]);
    }
    return block.obbBounds[index];
}

bool BuildingGrassTool::IsBlockDataInBuildingArea(const BlockData& block, BuildingArea& area) const
{
    return area.areaType == BuildingAreaType::brick && GrassTool::IsBlockDataInBuildingArea(block, area);
}

void MeshPainter::SwitchCollider(bool on)
{
    if (auto* collider = GetOwner()->Get<MeshCollider>())
        collider->SetEnabled(on);
}

void DescribeGrassTools()
{
    DescribeGrassTool();
    Describe<HomelandGrassTool, GrassTool>("HomelandGrassTool")
        .Data("DistanceLOD0", &HomelandGrassTool::DistanceLOD0)
        .Data("DistanceLOD1", &HomelandGrassTool::DistanceLOD1)
        .Property("lodDistance", &HomelandGrassTool::lodDistance);
    Describe<BuildingGrassTool, GrassTool>("BuildingGrassTool");
    Describe<PlantingGrassTool, Component>("PlantingGrassTool");
    Describe<MeshPainter, Component>("MeshPainter");
}
