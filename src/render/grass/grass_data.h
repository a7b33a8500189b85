// Where plants stand, as their authoring tool has stored it: by kind, and within a kind in blocks.
#pragma once
#include "engine/render/material.h"
#include "engine/render/mesh.h"
#include "src/render/grass/obb.h"

namespace Grass {

struct BlockData {
    int PlantCount() const { return m_IsSkipped ? 0 : static_cast<int>(treeTransform.size()); }
    void SwapData(int x, int y);

    OBB packedObbBound;
    tessel::Vec4 packedSphere{0}; // centre and radius
    std::vector<tessel::Matrix> treeTransform;
    std::vector<OBB> obbBounds;                // one a plant
    std::vector<OBB::OBBLocal> obbLocalBounds; // the same in the tool's space, for grass that moves
    int32_t drawSize = 0;                      // hidden plants stand behind the first so many
    bool m_IsSkipped = false;
};

// A node of the search tree over the blocks of one kind.
struct SearchInfo {
    OBB obbBound;
    std::vector<SearchInfo> nextSearchInfos; // stored only
    std::vector<int32_t> nextSearchInfoIndexs, blockIndexs;
};

struct TreeData {
    // Before any use: completes the boxes, and marks what would overrun an array or never end. One text for each block
    // or tree that is skipped from now on.
    std::vector<std::string> Prepare(bool needsLocalBoxes);
    bool HasSearchTree() const { return !searchInfos.empty() && !m_IsTreeSkipped; }

    tessel::Ref<tessel::Mesh> treeMesh;
    tessel::Ref<tessel::Material> treeMaterial;
    tessel::Ref<tessel::Mesh> lodTreeMesh; // for far blocks
    tessel::Ref<tessel::Material> lodTreeMaterial;
    std::vector<BlockData> blockDatas;
    SearchInfo searchInfo;               // stored only
    std::vector<SearchInfo> searchInfos; // the first is the root
    bool m_IsTreeSkipped = false;
};

} // namespace Grass

void DescribeGrassData();
