// Something that cameras draw with materials, as a record: which materials, and where in the order of the transparent
// ones.
#pragma once
#include "engine/core/property.h"
#include "engine/render/material.h"
#include "engine/scene/component.h"

#include <vector>

namespace tessel {

class Renderer : public Component {
    PROPERTY(int, SortingLayer, 0) // its id
    PROPERTY(int, SortingOrder, 0) // within the layer
    PROPERTY(std::vector<Ref<Material>>, SharedMaterials)
};

// Sorting layers have names; their ids are their places in that list. 0 is always there.
struct SortingLayers {
    static int IdOf(const std::string& name); // -1 when missing
    static std::string NameOf(int id);        // empty when missing
    static bool IsValid(int id);
};

void DescribeRenderer();

} // namespace tessel
