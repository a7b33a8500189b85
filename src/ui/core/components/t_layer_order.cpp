/*
 * Collects the renderers whose first material has a late render queue, sorts them by that queue
 * and gives them orders on one sorting layer. InitLayerOrderData has to run before Sorted, which
 * works on the list as it was collected and takes slots from pools that all components share. The
 * pools hold weak pointers and the components the strong ones, so a slot is free again once the
 * last component lets go of it.
 */
#include "src/ui/core/components/t_layer_order.h"

#include "engine/scene/scene_object.h"

#include <algorithm>

namespace {
constexpr int kLastOpaqueQueue = 2500;
} // namespace

int TLayerOrderManager::TakeSlot(int32_t layer, int32_t materialId, std::vector<Slot>& taken)
{
    Pool& pool = m_LayerOrdersPools[layer];
    const auto place = [&](auto fits) {
        return std::ranges::find_if(pool, [&](auto& slot) { return fits(slot.lock()); });
    };
    // The whole pool is searched for the material before a free slot is taken: with slot 0 free
    // and the material in slot 1, the answer is 1 and not a second slot.
    auto found = place([&](const Slot& slot) { return slot && *slot == materialId; });
    if (found == pool.end())
        found = place([](const Slot& slot) { return !slot; });
    if (found == pool.end())
        return -1;
    Slot slot = found->lock();
    // The strong pointer goes into slot first; the pool's weak one would expire at once without
    // that owner.
    if (!slot)
        *found = slot = std::make_shared<const int32_t>(materialId);
    taken.push_back(std::move(slot));
    return static_cast<int>(found - pool.begin());
}

void TLayerOrderComponent::SetSortLayer(const std::string& name)
{
    m_SortingLayerID = tessel::SortingLayers::IdOf(name);
}

std::string TLayerOrderComponent::GetSortLayerName() const
{
    return tessel::SortingLayers::NameOf(m_SortingLayerID);
}

void TLayerOrderComponent::InitLayerOrderData()
{
    m_SortedData.clear();
    for (tessel::Renderer* renderer : GetOwner()->AllInChildren<tessel::Renderer>(true)) {
        const auto& materials = renderer->GetSharedMaterials();
        if (!materials.empty() && materials[0] && materials[0]->GetRenderQueue() > kLastOpaqueQueue)
            m_SortedData.push_back({materials[0], renderer});
    }
    // Stable, so renderers with equal queues keep the order in which they were found.
    std::stable_sort(m_SortedData.begin(), m_SortedData.end(),
                     [](auto& a, auto& b) { return a.material->GetRenderQueue() < b.material->GetRenderQueue(); });
}

void TLayerOrderComponent::Sorted()
{
    // The component's own slots go back first, so sorting again does not pile them up and an
    // invalid layer leaves none held.
    m_Taken.clear();
    if (!tessel::SortingLayers::IsValid(m_SortingLayerID))
        return;
    for (size_t k = 0; k < m_SortedData.size(); ++k) {
        auto& [material, renderer] = m_SortedData[k];
        if (!material || !renderer)
            continue;
        renderer->SetSortingLayer(m_SortingLayerID);
        const int slot = TLayerOrderManager::TakeSlot(m_SortingLayerID, material->Id(), m_Taken);
        // The third entry with slot 1 gets 1 + 10 * 2 + 1 = 22. Without a slot the renderer is on
        // the new layer but keeps its former order.
        if (slot >= 0)
            renderer->SetSortingOrder(1 + TLayerOrderManager::SORTED_ORDER_ITEM_MAXCOUNT * static_cast<int>(k) + slot);
    }
}

void TLayerOrderComponent::ClearSortedState()
{
    // Needs neither layer nor material, so it works after either has changed.
    m_Taken.clear();
    for (auto& [material, renderer] : m_SortedData)
        if (material && renderer) {
            renderer->SetSortingOrder(0);
            renderer->SetSortingLayer(0);
        }
}

void DescribeTLayerOrder()
{
    tessel::Describe<RenderSortedData>("RenderSortedData")
        .Data("material", &RenderSortedData::material)
        .Data("render", &RenderSortedData::render);
    using C = TLayerOrderComponent;
    tessel::Describe<C, tessel::Component>("TLayerOrderComponent")
        .Method("SetSortLayer", &C::SetSortLayer)
        .Method("GetSortLayerName", &C::GetSortLayerName)
        .Method("InitLayerOrderData", &C::InitLayerOrderData)
        .Method("Sorted", &C::Sorted)
        .Static(
            "TLayerOrderManagerClearAll", +[](C* /*self*/) { TLayerOrderManager::ClearAll(); },
            tessel::Defaults(nullptr)) // of the class or an object
        .Property("sortingLayerID", &C::sortingLayerID)
        .Property("sortedData", &C::sortedData);
}
