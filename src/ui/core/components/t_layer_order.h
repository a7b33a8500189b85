// Explicit sorting orders for transparent renderers. On each sorting layer every material in use holds one of 50 slots,
// shared by all renderers that have it; a renderer's order comes from its place in its component's list and from that
// slot.
#pragma once
#include "engine/render/renderer.h"

#include <array>

struct RenderSortedData {
    tessel::Ref<tessel::Material> material;
    tessel::Ref<tessel::Renderer> render;
};

// Sorts the transparent renderers on its object and below it while it is enabled.
class TLayerOrderComponent : public tessel::Component {
public:
    void SetSortLayer(const std::string& name);
    std::string GetSortLayerName() const;
    int32_t sortingLayerID() const { return m_SortingLayerID; }
    const std::vector<RenderSortedData>& sortedData() const { return m_SortedData; }

    void InitLayerOrderData(); // collects them, inactive ones too, by the render queues of their materials
    void Sorted();
    void ClearSortedState(); // gives its slots back; the renderers return to layer 0, order 0

    void OnEnable() override { Sorted(); }
    void OnDisable() override { ClearSortedState(); }

private:
    friend struct TLayerOrderManager;
    using Slot = std::shared_ptr<const int32_t>; // the material's id; free when nobody holds it

    int32_t m_SortingLayerID = 0;
    std::vector<RenderSortedData> m_SortedData;
    std::vector<Slot> m_Taken; // one for each renderer that got an order
};

struct TLayerOrderManager {
    static constexpr int SORTED_ORDER_POOL_MAXCOUNT = 50; // slots of a layer
    static constexpr int SORTED_ORDER_ITEM_MAXCOUNT = 10; // from one renderer of a component to the next

    static void ClearAll() { m_LayerOrdersPools.clear(); } // renderers keep the orders that they have

private:
    friend class TLayerOrderComponent;
    using Slot = TLayerOrderComponent::Slot;
    using Pool = std::array<std::weak_ptr<const int32_t>, SORTED_ORDER_POOL_MAXCOUNT>;
    static int TakeSlot(int32_t layer, int32_t materialId, std::vector<Slot>& taken); // -1: others hold all

    inline static std::map<int32_t, Pool> m_LayerOrdersPools; // by sorting layer
};

void DescribeTLayerOrder();
