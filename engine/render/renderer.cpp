#include "engine/render/renderer.h"

#include "engine/core/type.h"
#include "engine/device/facts.h"

#include <algorithm>

namespace tessel {

int SortingLayers::IdOf(const std::string& name)
{
    auto& names = Facts::Now().Scene.SortingLayers;
    auto found = std::find(names.begin(), names.end(), name);
    return found == names.end() ? -1 : static_cast<int>(found - names.begin());
}

std::string SortingLayers::NameOf(int id)
{
    auto& names = Facts::Now().Scene.SortingLayers;
    return id >= 0 && id < static_cast<int>(names.size()) ? names[id] : "";
}

bool SortingLayers::IsValid(int id)
{
    return id == 0 || !NameOf(id).empty();
}

void DescribeRenderer()
{
    Describe<Renderer, Component>("Renderer")
        .Stored("SortingLayer", &Renderer::GetSortingLayer, &Renderer::SetSortingLayer)
        .Stored("SortingOrder", &Renderer::GetSortingOrder, &Renderer::SetSortingOrder)
        .Stored("SharedMaterials", &Renderer::GetSharedMaterials, &Renderer::SetSharedMaterials);
}

} // namespace tessel
