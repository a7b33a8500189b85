/*
 * Describes the holder types to the engine, each under a type name and with a name for each field.
 * Data refers to types and fields by these strings, so changing one cuts off the files that use
 * the old spelling.
 */
#include "src/resource/components/resource_holders.h"

void DescribeResourceHolders()
{
    using U = UnitResourceHolder;
    // Two effects, for body and weapon, in four colours make 16 materials; the curve asset is the
    // 17th field. A further colour needs its members in the header and a line for each here.
    tessel::Describe<U, tessel::Component>("UnitResourceHolder")
        .Data("dissolveBodyMaterial_Blue", &U::dissolveBodyMaterial_Blue)
        .Data("dissolveBodyMaterial_Red", &U::dissolveBodyMaterial_Red)
        .Data("dissolveBodyMaterial_Green", &U::dissolveBodyMaterial_Green)
        .Data("dissolveBodyMaterial_Yellow", &U::dissolveBodyMaterial_Yellow)
        .Data("dissolveWeaponMaterial_Blue", &U::dissolveWeaponMaterial_Blue)
        .Data("dissolveWeaponMaterial_Red", &U::dissolveWeaponMaterial_Red)
        .Data("dissolveWeaponMaterial_Green", &U::dissolveWeaponMaterial_Green)
        .Data("dissolveWeaponMaterial_Yellow", &U::dissolveWeaponMaterial_Yellow)
        .Data("dissolveCurveAsset", &U::dissolveCurveAsset)
        .Data("elementBodyMaterial_Blue", &U::elementBodyMaterial_Blue)
        .Data("elementBodyMaterial_Red", &U::elementBodyMaterial_Red)
        .Data("elementBodyMaterial_Green", &U::elementBodyMaterial_Green)
        .Data("elementBodyMaterial_Yellow", &U::elementBodyMaterial_Yellow)
        .Data("elementWeaponMaterial_Blue", &U::elementWeaponMaterial_Blue)
        .Data("elementWeaponMaterial_Red", &U::elementWeaponMaterial_Red)
        .Data("elementWeaponMaterial_Green", &U::elementWeaponMaterial_Green)
        .Data("elementWeaponMaterial_Yellow", &U::elementWeaponMaterial_Yellow);
    // The whole list is one field, so the number of layers is left to the data.
    tessel::Describe<TrapLayerResourceHolder, tessel::Component>("TrapLayerResourceHolder")
        .Data("layerHealthMaterials", &TrapLayerResourceHolder::layerHealthMaterials);
    // Its base is DataAsset, not Component: it is an asset of its own and isn't attached to an
    // object.
    tessel::Describe<CustomAsset, tessel::DataAsset>("CustomAsset")
        .Data("meshAsset", &CustomAsset::meshAsset)
        .Data("maskMatAsset", &CustomAsset::maskMatAsset)
        .Data("drakMatAsset", &CustomAsset::drakMatAsset);
    // It has no fields, but still needs a description to be known by name.
    tessel::Describe<ShaderABLoader, tessel::Component>("ShaderABLoader");
}
