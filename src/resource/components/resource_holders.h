// What scenes and templates carry for others to take: nothing here does anything.
#pragma once
#include "engine/assets/data_asset.h"
#include "engine/render/renderer.h"

// Marks an actor, and holds the materials of its dissolve and element effects.
class UnitResourceHolder : public tessel::Component {
public:
    using Material = tessel::Ref<tessel::Material>;
    Material dissolveBodyMaterial_Blue, dissolveBodyMaterial_Red, dissolveBodyMaterial_Green,
        dissolveBodyMaterial_Yellow;
    Material dissolveWeaponMaterial_Blue, dissolveWeaponMaterial_Red, dissolveWeaponMaterial_Green,
        dissolveWeaponMaterial_Yellow;
    tessel::Ref<tessel::DataAsset> dissolveCurveAsset;
    Material elementBodyMaterial_Blue, elementBodyMaterial_Red, elementBodyMaterial_Green, elementBodyMaterial_Yellow;
    Material elementWeaponMaterial_Blue, elementWeaponMaterial_Red, elementWeaponMaterial_Green,
        elementWeaponMaterial_Yellow;
};

class TrapLayerResourceHolder : public tessel::Component {
public:
    std::vector<tessel::Ref<tessel::Material>> layerHealthMaterials;
};

// The cells of a board.
class CustomAsset : public tessel::DataAsset {
public:
    tessel::Ref<tessel::Mesh> meshAsset;
    tessel::Ref<tessel::Material> maskMatAsset, drakMatAsset;
};

// Scenes carry it for editors, which load shaders anew with it.
class ShaderABLoader : public tessel::Component {};

void DescribeResourceHolders();
