/*
 * Checks and completes the stored plant data before anything indexes it. Prepare goes through the
 * blocks of a kind and then its search tree, marks the faulty ones as skipped and returns a text
 * for each, so the rest of the kind stays usable. Later code relies on these marks instead of
 * testing ranges again: a skipped block counts no plants, and a skipped tree reads as absent.
 */
#include "src/render/grass/grass_data.h"

#include "engine/core/type.h"
#include "engine/data/text.h"
#include "engine/render/command_buffer.h"

using namespace tessel;
using namespace Grass;

namespace {

std::string FaultOf(const BlockData& block, bool needsLocalBoxes)
{
    const size_t plants = block.treeTransform.size();
    // A batch takes whole blocks and never splits one, so a block must fit into a single draw.
    if (plants > CommandBuffer::kMostInstances)
        return Format("it has {0} plants, and {1} fit into a block", plants, int{CommandBuffer::kMostInstances});
    if (block.obbBounds.size() < plants)
        return Format("it has {0} plants and {1} obbBounds", plants, block.obbBounds.size());
    if (needsLocalBoxes && block.obbLocalBounds.size() < plants)
        return Format("it has {0} plants and {1} obbLocalBounds", plants, block.obbLocalBounds.size());
    return "";
}

std::string FaultOfSearchTree(const TreeData& kind)
{
    std::vector<bool> isReached(kind.searchInfos.size());
    // Starts with a single 0, the index of the root, or with nothing when there are no nodes.
    for (std::vector<int32_t> open(kind.searchInfos.empty() ? 0 : 1); !open.empty();) {
        const int32_t at = open.back();
        open.pop_back();
        // The range must be tested before isReached is indexed with the same number.
        if (at < 0 || at >= std::ssize(kind.searchInfos))
            return Format("it has no node {0}", at);
        // Catches cycles as well as nodes with two parents. As no node is expanded twice, this
        // walk ends, and so does a later one over a tree that passed.
        if (isReached[at])
            return Format("node {0} is reached twice", at);
        isReached[at] = true;
        const SearchInfo& node = kind.searchInfos[at];
        for (int32_t block : node.blockIndexs)
            if (block < 0 || block >= std::ssize(kind.blockDatas))
                return Format("node {0} names block {1}, which is not there", at, block);
        open.insert(open.end(), node.nextSearchInfoIndexs.begin(), node.nextSearchInfoIndexs.end());
    }
    return "";
}

} // namespace

void BlockData::SwapData(int x, int y)
{
    std::swap(treeTransform[x], treeTransform[y]);
    std::swap(obbBounds[x], obbBounds[y]);
    // Local boxes may be absent or too few where the tool does not need them; they are then left
    // as they are.
    if (std::max(x, y) < std::ssize(obbLocalBounds))
        std::swap(obbLocalBounds[x], obbLocalBounds[y]);
}

std::vector<std::string> TreeData::Prepare(bool needsLocalBoxes)
{
    std::vector<std::string> faults;
    for (size_t i = 0; i < blockDatas.size(); ++i) {
        BlockData& block = blockDatas[i];
        const std::string fault = FaultOf(block, needsLocalBoxes);
        block.m_IsSkipped = !fault.empty();
        if (block.m_IsSkipped)
            faults.push_back(Format("block {0} is skipped: {1}", i, fault));
        // The mark has to be set before this line, because PlantCount reads it. With 8 plants a
        // stored 10 becomes 8 and -3 becomes 0; a skipped block gets 0 and so adds nothing to a
        // draw.
        block.drawSize = std::clamp(block.drawSize, 0, block.PlantCount());
        block.packedObbBound.Derive();
        for (OBB& box : block.obbBounds)
            box.Derive();
    }
    const std::string fault = FaultOfSearchTree(*this);
    m_IsTreeSkipped = !fault.empty();
    if (m_IsTreeSkipped)
        faults.push_back("the search tree is skipped: " + fault);
    for (SearchInfo& node : searchInfos)
        node.obbBound.Derive();
    return faults;
}

// The marks m_IsSkipped and m_IsTreeSkipped are not listed, since Prepare works both out anew.
void DescribeGrassData()
{
    Describe<BlockData>("GrassTool.BlockData")
        .Data("packedObbBound", &BlockData::packedObbBound)
        .Data("packedSphere", &BlockData::packedSphere)
        .Data("treeTransform", &BlockData::treeTransform)
        .Data("obbBounds", &BlockData::obbBounds)
        .Data("obbLocalBounds", &BlockData::obbLocalBounds)
        .Data("drawSize", &BlockData::drawSize);
    Describe<SearchInfo>("GrassTool.SearchInfo")
        .Data("obbBound", &SearchInfo::obbBound)
        .Data("nextSearchInfos", &SearchInfo::nextSearchInfos)
        .Data("nextSearchInfoIndexs", &SearchInfo::nextSearchInfoIndexs)
        .Data("blockIndexs", &SearchInfo::blockIndexs);
    Describe<TreeData>("GrassTool.TreeData")
        .Data("treeMesh", &TreeData::treeMesh)
        .Data("treeMaterial", &TreeData::treeMaterial)
        .Data("lodTreeMesh", &TreeData::lodTreeMesh)
        .Data("lodTreeMaterial", &TreeData::lodTreeMaterial)
        .Data("blockDatas", &TreeData::blockDatas)
        .Data("searchInfo", &TreeData::searchInfo)
        .Data("searchInfos", &TreeData::searchInfos);
}
