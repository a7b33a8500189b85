/*
 * Turns stored blocks of plants into instanced draws for each camera and leaves out plants under
 * buildings. Enabling checks the data, hooks into camera rendering and registers with
 * BuildingAreaUtility, which answers with SetBuildingAreas and so starts a pass. Each camera
 * callback keeps a record for its camera, refills the spheres and does one step of the pass, in
 * which HidePlants sorts covered plants behind drawSize. UpdateCommandBuffer, which this base does
 * not call itself, then rewrites the lists. Blocks are numbered across all kinds, and spheres,
 * culling events, the pass and the draws must agree on that order.
 */
#include "src/render/grass/grass_tool.h"

#include "engine/data/text.h"
#include "engine/device/system_info.h"
#include "engine/scene/component_faults.h"
#include "engine/scene/scene_object.h"
#include "src/base/log/log_wrapper.h"

#include <algorithm>

using namespace tessel;

namespace {
// Passes 0 and 1 are tried; Batch::Draw leaves out one that the material does not have.
constexpr int kShaderPasses = 2;
} // namespace

// Collects the plants of whole blocks that look alike into as few draws as hold them.
class GrassTool::Batch {
public:
    Batch(const GrassTool& tool, CommandBuffer& list, Mesh* mesh, Material* material, int pass)
        : m_Tool(tool), m_List(list), m_Mesh(mesh), m_Material(material), m_Pass(pass)
    {
    }

    void Add(const BlockData& block)
    {
        // Draws what is held before the new block could bring it to the limit. A block alone
        // always fits, because Prepare gives larger ones a drawSize of 0.
        if (std::ssize(m_Places) + block.drawSize >= CommandBuffer::kMostInstances)
            Draw();
        m_Places.insert(m_Places.end(), block.treeTransform.begin(), block.treeTransform.begin() + block.drawSize);
    }

    void Draw()
    {
        if (m_Mesh && m_Material && !m_Places.empty() && m_Pass < m_Material->PassCount()) {
            // Changes the batch's own copies in place, so the stored matrices of the blocks stay
            // as they were. It must come before the draw and run once for each batch.
            m_Tool.CalMatrix4X4s(m_Places);
            m_List.DrawMany(m_Mesh, 0, m_Material, m_Pass, m_Places, static_cast<int>(m_Places.size()));
        }
        m_Places.clear();
    }

private:
    const GrassTool& m_Tool;
    CommandBuffer& m_List;
    Mesh* m_Mesh;
    Material* m_Material;
    int m_Pass;
    std::vector<Matrix> m_Places;
};

GrassTool::StateChangedMethodClass::StateChangedMethodClass(Camera& camera, const GrassTool& tool)
    : usingCamera(&camera), commandBuffer(Format("DrawGrass_{0}", Ref<const GrassTool>(&tool).Id()))
{
    // The camera is given the address of commandBuffer, and the callback below that of the record,
    // so a record must not move in memory. That is why cullingGroups is a std::list.
    camera.AddCommands(CameraEvent::BeforeForwardOpaque, &commandBuffer);
    cullingGroup.SetCamera(&camera);
    cullingGroup.SetReferenceTransform(camera.GetTransform());
    cullingGroup.SetSpheres(tool.boundingSpheres);
    cullingGroup.m_OnChanged.Add({this, &StateChangedMethodClass::StateChangedMethod});
}

void GrassTool::StateChangedMethodClass::StateChangedMethod(const CullingEvent& event)
{
    // The index is the block's place in boundingSpheres, and the latest event replaces the one
    // before it.
    blockState[event.m_Index] = event;
    needUpdateCommandBuffer = true;
}

void GrassTool::OnEnable()
{
    // Comes first, so that neither a camera callback nor a pass meets blocks that have not been
    // checked.
    PrepareData();
    Camera::s_BeforeRender.Add({this, &GrassTool::BeforeCameraRender});
    BuildingAreaUtility::Instance().AddGrassTool(this);
}

void GrassTool::OnStart()
{
    if (!treeBlocks.empty() && totalBlockDataCount < 1)
        WarnOfFault(*this, "no plant is drawn without totalBlockDataCount, the number of blocks of all kinds");
}

void GrassTool::OnDisable()
{
    Camera::s_BeforeRender.Remove({this, &GrassTool::BeforeCameraRender});
    Reset();
    BuildingAreaUtility::Instance().RemoveGrassTool(this);
}

void GrassTool::SetTreeBlocks(std::vector<TreeData> kinds)
{
    treeBlocks = std::move(kinds);
    needUpdateBuildingAreaCull = false; // no pass may go on over data that has not been checked
    // A tool that is not running just keeps the data; OnEnable prepares it later.
    if (!IsRunning())
        return;
    // The camera records hold states by block number, which mean nothing for the new blocks, so
    // they go before the new data is prepared.
    Reset();
    PrepareData();
    BuildingAreaUtility::Instance().UpdateBuildingAreaForGrassTool(this);
}

void GrassTool::PrepareData()
{
    for (size_t kind = 0; kind < treeBlocks.size(); ++kind)
        for (const std::string& fault : treeBlocks[kind].Prepare(NeedsLocalBoxes()))
            LogWrapper::LogError(Format("[GrassTool] \"{0}\", kind {1}: {2}", GetOwner()->GetName(), kind, fault));
}

void GrassTool::Reset()
{
    cullingGroups.clear();
    boundingSpheres.Clear();
}

bool GrassTool::IsReady(const Camera* camera) const
{
    return camera && !treeBlocks.empty() && totalBlockDataCount > 0 && SystemInfo::GetInstancing();
}

void GrassTool::BeforeCameraRender(Camera* camera)
{
    if (!IsReady(camera))
        return;
    cullingGroups.remove_if([](const StateChangedMethodClass& record) {
        return !record.usingCamera || !record.usingCamera->HasMainTag(); // it may have lost the tag
    });
    if (std::ranges::none_of(cullingGroups, [&](const auto& record) { return record.usingCamera.Get() == camera; })) {
        cullingGroups.emplace_back(*camera, *this);
        // A new record has an empty list and no event yet to ask for filling it.
        forceUpdateCommandBuffer = true;
    }
    // Refilled at each callback, since GetBlockDataPackedSphere is virtual and a derived tool may
    // return spheres that move.
    InitBoundingSpheres();
    CalBuildingAreasCulling();
}

void GrassTool::InitBoundingSpheres()
{
    boundingSpheres.Clear();
    for (const TreeData& kind : treeBlocks)
        for (const BlockData& block : kind.blockDatas) {
            // Blocks beyond this total get no sphere and thus no event, so AddDraws treats them
            // like blocks not looked at yet and draws them as near ones.
            if (boundingSpheres.Count() == totalBlockDataCount)
                return;
            const Vec4 sphere = GetBlockDataPackedSphere(block);
            boundingSpheres.Add({Vec3(sphere), sphere.w});
        }
}

void GrassTool::SetBuildingAreas(const BuildingAreas& areas)
{
    buildingAreas = &areas;
    needUpdateBuildingAreaCull = true;
    // Blocks already walked were judged by the old state of the buildings, so even a half-finished
    // pass starts over.
    treeAreaCullIndex = 0;
}

void GrassTool::CalBuildingAreasCulling()
{
    if (!needUpdateBuildingAreaCull)
        return;
    const double began = m_Seconds();
    size_t first = 0; // the place of this kind's first block among all
    for (TreeData& kind : treeBlocks) {
        // The index runs on over all kinds: with kinds of 16 and 9 blocks, 20 is passed over in
        // the first and means block 4 of the second.
        while (treeAreaCullIndex < first + kind.blockDatas.size()) {
            // The time is looked at between blocks only, so a block is never left half sorted.
            if (m_Seconds() - began > kBlockWalkSeconds)
                return;
            BlockData& block = kind.blockDatas[treeAreaCullIndex++ - first];
            // All plants count as drawn again before the buildings are applied, which is how
            // plants come back after a building has moved away or gone.
            const int drawn = std::exchange(block.drawSize, block.PlantCount());
            for (const Ref<BuildingArea>& area : *buildingAreas)
                if (area)
                    HidePlants(block, *area);
            // A block whose count changed ends the step, even with time left. If it was the last
            // one, the next call finds nothing to walk and ends the pass.
            if (block.drawSize != drawn) {
                forceUpdateCommandBuffer = true;
                return;
            }
        }
        first += kind.blockDatas.size();
    }
    EndCulling();
}

bool GrassTool::IsBlockDataInBuildingArea(const BlockData& block, BuildingArea& area) const
{
    // One test with the sphere of the block spares testing each plant for buildings that are not
    // near.
    return area.Intersects(GetBlockDataPackedSphere(block));
}

void GrassTool::HidePlants(BlockData& block, BuildingArea& area)
{
    if (block.drawSize <= 0 || !IsBlockDataInBuildingArea(block, area))
        return;
    for (int plant = 0; plant < block.drawSize;) {
        // A covered plant trades places with the last drawn one, and the index stays, because the
        // plant that came in is still untested. With A B C D and B covered, the order becomes A D
        // C B with drawSize 3, and D is tested next.
        if (area.Intersects(GetBlockDataOBBBounds(block, plant)))
            block.SwapData(plant, --block.drawSize);
        else
            ++plant;
    }
}

void GrassTool::EndCulling()
{
    needUpdateBuildingAreaCull = false;
    forceUpdateCommandBuffer = true;
}

void GrassTool::UpdateCommandBuffer()
{
    // Returns before any mark is cleared, so changes noticed during a pass are still drawn after
    // it.
    if (needUpdateBuildingAreaCull)
        return;
    const bool forced = std::exchange(forceUpdateCommandBuffer, false);
    for (StateChangedMethodClass& record : cullingGroups) {
        // The exchange has to stand first: were forced tested before it, a forced rewrite would
        // leave the record's mark set and the list would be written again next time.
        if (!std::exchange(record.needUpdateCommandBuffer, false) && !forced)
            continue;
        record.commandBuffer.Clear();
        // Pass 0 of all kinds goes into the list before pass 1 of any.
        for (int pass = 0; pass < kShaderPasses; ++pass)
            AddDraws(record, pass);
    }
}

void GrassTool::AddDraws(StateChangedMethodClass& record, int pass) const
{
    int32_t index = 0;
    for (const TreeData& kind : treeBlocks) {
        Batch near(*this, record.commandBuffer, kind.treeMesh.Get(), kind.treeMaterial.Get(), pass);
        Batch far(*this, record.commandBuffer, kind.lodTreeMesh.Get(), kind.lodTreeMaterial.Get(), pass);
        for (const BlockData& block : kind.blockDatas) {
            // The number must go up for skipped and invisible blocks too, or later blocks would
            // read the state of another one.
            const auto state = record.blockState.find(index++);
            if (state == record.blockState.end())
                near.Add(block); // the camera has not looked at it yet
            else if (state->second.m_IsVisible)
                (state->second.m_Band == 0 ? near : far).Add(block);
        }
        // A batch does not draw when it ends, so what it still holds has to be drawn here.
        near.Draw();
        far.Draw();
    }
}

void DescribeGrassTool()
{
    // The kinds in treeBlocks are built from the types described here.
    DescribeGrassData();
    Describe<GrassTool, Component>("GrassTool")
        .Stored("treeBlocks", &GrassTool::GetTreeBlocks, &GrassTool::SetTreeBlocks)
        .Data("totalBlockDataCount", &GrassTool::totalBlockDataCount)
        .Data("buildingAreaUpdateTime", &GrassTool::buildingAreaUpdateTime)
        .Data("useSearchInfo", &GrassTool::useSearchInfo);
}
