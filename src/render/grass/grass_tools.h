// The grass that scenes carry.
#pragma once
#include "src/render/grass/grass_tool.h"

// The grass of the home ground, for the camera with the tag "MainCamera". Whether and how far it is drawn in full
// follows the engine's quality index.
class HomelandGrassTool : public GrassTool {
public:
    void CalBuildingAreasCulling() override;
    float lodDistance() const { return m_LodDistance; }

    float DistanceLOD0 = 45, DistanceLOD1 = 20; // at the indexes 2 and 1

protected:
    void Reset() override;
    void BeforeCameraRender(tessel::Camera* camera) override;
    void InitBoundingSpheres() override;
    bool IsBlockDataInBuildingArea(const BlockData& block, BuildingArea& area) const override;

private:
    void UpdateLodDistance();
    void SearchAndHide(TreeData& kind, BuildingArea& area);

    float m_LodDistance = 0;
    std::vector<float> lod{INFINITY, INFINITY}; // the bands that the culling groups have
};

// Grass that moves with its building, for the camera with the tag "MainCamera". Only bricks hide it.
class BuildingGrassTool : public GrassTool {
protected:
    void Reset() override;
    void BeforeCameraRender(tessel::Camera* camera) override;
    void InitBoundingSpheres() override;
    bool NeedsLocalBoxes() const override { return true; }
    tessel::Vec4 GetBlockDataPackedSphere(const BlockData& block) const override;
    void CalMatrix4X4s(std::span<tessel::Matrix> places) const override;
    const OBB& GetBlockDataOBBBounds(const BlockData& block, int index) override;
    bool IsBlockDataInBuildingArea(const BlockData& block, BuildingArea& area) const override;

private:
    tessel::Matrix lastLocalToWorldMatrix{0}, lastLocalToWorldMatrixForObb{0}; // of the spheres, and of the boxes
};

class PlantingGrassTool : public tessel::Component {};

// Ground that is painted on: it has its mesh collider while this is enabled.
class MeshPainter : public tessel::Component {
public:
    void OnEnable() override { SwitchCollider(true); }
    void OnDisable() override { SwitchCollider(false); }

private:
    void SwitchCollider(bool on);
};

void DescribeGrassTools();
