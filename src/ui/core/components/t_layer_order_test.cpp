/*
 * Checks which orders renderers get when several effects share materials on one sorting layer, and
 * when slots become free again. Sorter makes the calls in the order that the component needs:
 * layer, list, sorting. The expected orders follow from 1 + 10 * place + slot, and because the
 * pools are static, a slot held by one effect shifts the orders of the next.
 */
#include "src/ui/core/components/t_layer_order.h"

#include "engine/device/facts.h"
#include "src/ui/core/ui_core_test_base.h"

using namespace tessel;

class SortingTest : public UiCoreTest {
protected:
    SortingTest() { Facts::Now().Scene.SortingLayers = {"Default", "Effects"}; }
    static Material* Transparent(int queue)
    {
        auto* material = new Material;
        material->SetRenderQueue(queue);
        return material;
    }
    static Renderer* Draw(SceneObject* parent, Material* material)
    {
        auto* object = new SceneObject("Part");
        object->GetTransform()->SetParent(parent->GetTransform());
        auto* renderer = object->Add<Renderer>();
        if (material)
            renderer->SetSharedMaterials({material});
        return renderer;
    }
    static TLayerOrderComponent* Sorter(SceneObject* object)
    {
        auto* sorter = object->Add<TLayerOrderComponent>();
        sorter->SetSortLayer("Effects");
        sorter->InitLayerOrderData();
        sorter->Sorted();
        return sorter;
    }
    Material *m_A = Transparent(3000), *m_B = Transparent(3100);
};

TEST_F(SortingTest, RenderersOfOneMaterialShareASlot)
{
    auto *effect = new SceneObject, *other = new SceneObject;
    // B is drawn first but has queue 3100, so it comes third, after both parts of A. Queue 2500
    // lies just outside the limit, and the part without a material is left out as well.
    Renderer *b = Draw(effect, m_B), *a1 = Draw(effect, m_A), *a2 = Draw(effect, m_A),
             *solid = Draw(effect, Transparent(2500));
    Draw(effect, nullptr);
    TLayerOrderComponent* sorter = Sorter(effect);
    EXPECT_EQ(sorter->GetSortLayerName(), "Effects");
    EXPECT_EQ(sorter->sortedData().size(), 3u);
    EXPECT_EQ(a1->GetSortingOrder(), 1);
    EXPECT_EQ(a2->GetSortingOrder(), 11);
    EXPECT_EQ(b->GetSortingOrder(), 22);
    EXPECT_EQ(b->GetSortingLayer(), 1);
    EXPECT_EQ(solid->GetSortingOrder(), 0);
    Renderer* b2 = Draw(other, m_B);
    Sorter(other);
    EXPECT_EQ(b2->GetSortingOrder(), 2); // slot 1 of material B

    // Slot 0 becomes free, but B stays in slot 1 because the other effect holds it too.
    sorter->SetEnabled(false);
    EXPECT_EQ(b->GetSortingOrder() + b->GetSortingLayer(), 0);
    auto* third = new SceneObject;
    Renderer *c = Draw(third, Transparent(3000)), *b3 = Draw(third, m_B);
    Sorter(third);
    EXPECT_EQ(c->GetSortingOrder(), 1); // the slot of A is free
    EXPECT_EQ(b3->GetSortingOrder(), 12);
    // Frees slot 0 again, while B is still in slot 1.
    DestroyNow(third);
    auto* fourth = new SceneObject;
    Renderer* b4 = Draw(fourth, m_B);
    Sorter(fourth);
    EXPECT_EQ(b4->GetSortingOrder(), 2); // not the free one before it
}

TEST_F(SortingTest, SlotsComeBackWhateverChangedMeanwhile)
{
    for (int i = 0; i < 100; ++i) { // twice as many as a layer has slots
        auto* effect = new SceneObject;
        Renderer* renderer = Draw(effect, Transparent(3000));
        TLayerOrderComponent* sorter = Sorter(effect);
        // A slot that was not given back would make this 2 in the next round.
        ASSERT_EQ(renderer->GetSortingOrder(), 1) << i;
        sorter->SetSortLayer(i % 2 ? "Default" : "nowhere");
        // Layer and material are both different from those that the slot was taken for; the
        // component can still return it, since it holds the slot's pointer itself.
        DestroyNow(renderer->GetSharedMaterials()[0].Get(), true);
        sorter->SetEnabled(false);
    }
}

TEST_F(SortingTest, AHiddenOrEndedEffectHoldsNoSlotHoweverOftenItWasSorted)
{
    // Tells the first free slot plus 1: a new material matches no slot in use, and destroying the
    // object frees the slot for the next call.
    auto orderOfNext = [] {
        auto* next = new SceneObject;
        Renderer* renderer = Draw(next, Transparent(3000));
        Sorter(next);
        const int order = renderer->GetSortingOrder();
        DestroyNow(next);
        return order;
    };
    auto* effect = new SceneObject;
    Draw(effect, m_A);
    TLayerOrderComponent* sorter = Sorter(effect);
    sorter->Sorted();
    EXPECT_EQ(orderOfNext(), 2); // A holds slot 0
    effect->SetActive(false);
    EXPECT_EQ(orderOfNext(), 1);
    // Sorted does not ask whether the component is enabled, so it takes slot 0 again.
    sorter->Sorted(); // while it is hidden
    EXPECT_EQ(orderOfNext(), 2);
    DestroyNow(effect);
    Frames(1);
    EXPECT_EQ(orderOfNext(), 1);

    auto* other = new SceneObject;
    Draw(other, m_A);
    Sorter(other);
    // The other effect still has its pointer, but the emptied pools no longer know of it.
    TLayerOrderManager::ClearAll();
    EXPECT_EQ(orderOfNext(), 1);
}
