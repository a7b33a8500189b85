/*
 * Drives small interface components frame by frame and compares what they leave behind: sorting
 * orders, clip times, active objects, lines of the render log and a string built by a script. The
 * fixtures supply sorting layers, materials and clips. Wait advances the engine in steps of 0.05
 * seconds, so running clip times are compared with a tolerance slightly above one step. The layer
 * pools and the render log are static and outlive the objects that use them.
 */
#include "engine/device/facts.h"
#include "engine/render/render_log.h"
#include "src/ui/core/a_transition_component.h"
#include "src/ui/core/t_layer_order.h"
#include "src/ui/core/ui_core_test_base.h"
#include "src/ui/core/ui_small_components.h"

using namespace tessel;

// ---- sorting orders

class SortingTest : public UiCoreTest {
protected:
    // A layer's place in this list is the id that the tests expect: 1 for Effects.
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
    // Places follow the queues and not the creation: a1 at place 0 with slot 0 gets 1, a2 at place
    // 1 gets 11, and b at place 2 with slot 1 gets 1 + 20 + 1 = 22.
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
    // First in its own list, but its material is in slot 1 already: 1 + 0 + 1 = 2.
    Renderer* b2 = Draw(other, m_B);
    Sorter(other);
    EXPECT_EQ(b2->GetSortingOrder(), 2); // slot 1 of material B

    sorter->SetEnabled(false);
    EXPECT_EQ(b->GetSortingOrder() + b->GetSortingLayer(), 0);
    auto* third = new SceneObject;
    // The new material comes first by its queue and takes the free slot 0; b3 follows at place 1
    // with slot 1, which makes 1 + 10 + 1 = 12.
    Renderer *c = Draw(third, Transparent(3000)), *b3 = Draw(third, m_B);
    Sorter(third);
    EXPECT_EQ(c->GetSortingOrder(), 1); // the slot of A is free
    EXPECT_EQ(b3->GetSortingOrder(), 12);
}

TEST_F(SortingTest, SlotsComeBackWhateverChangedMeanwhile)
{
    for (int i = 0; i < 100; ++i) { // twice as many as a layer has slots
        auto* effect = new SceneObject;
        Renderer* renderer = Draw(effect, Transparent(3000));
        TLayerOrderComponent* sorter = Sorter(effect);
        // One slot is in use at a time, so order 1 in all rounds shows that the round before has
        // returned its slot.
        ASSERT_EQ(renderer->GetSortingOrder(), 1) << i;
        sorter->SetSortLayer(i % 2 ? "Default" : "nowhere");
        DestroyNow(renderer->GetSharedMaterials()[0].Get(), true);
        // Comes after the changes on purpose: the slot must return although its layer is no longer
        // set and its material is destroyed.
        sorter->SetEnabled(false);
    }
}

TEST_F(SortingTest, TwoSortingsNeedTwoResets)
{
    auto* effect = new SceneObject;
    Draw(effect, m_A);
    TLayerOrderComponent* sorter = Sorter(effect);
    sorter->Sorted();
    auto orderOfNext = [] {
        auto* next = new SceneObject;
        Renderer* renderer = Draw(next, Transparent(3000));
        Sorter(next);
        const int order = renderer->GetSortingOrder();
        DestroyNow(next);
        return order;
    };
    sorter->ClearSortedState();
    EXPECT_EQ(orderOfNext(), 2); // A still holds slot 0
    sorter->ClearSortedState();
    EXPECT_EQ(orderOfNext(), 1);
    sorter->Sorted();
    // Forgets the slot that A has just taken, so the next material starts at slot 0 again.
    TLayerOrderManager::ClearAll();
    EXPECT_EQ(orderOfNext(), 1);
}

// ---- transitions and small components

class UiComponentsTest : public UiCoreTest {
protected:
    static Clip* MakeClip(const char* name, float length)
    {
        auto* clip = new Clip;
        clip->SetName(name);
        clip->SetLength(length);
        return clip;
    }
    static void Wait(float seconds)
    {
        // The small margin absorbs rounding in the sum: 0.3 seconds are six frames, even if six
        // steps add up to slightly less than 0.3.
        for (float passed = 0; passed < seconds - 0.001f; passed += 0.05f)
            Engine::RunFrame(0.05f);
    }
};

TEST_F(UiComponentsTest, AViewEntersAndLeavesInTwoPartsOfOneClip)
{
    auto* object = new SceneObject("Shop");
    auto* player = object->Add<ClipPlayer>();
    player->AddClip(MakeClip("other", 1));
    player->SetDefaultClip(MakeClip("shop", 2));
    auto* transition = object->Add<ATransitionComponent>();
    // The clip lasts 2 seconds and is split at 14 / 30 of a second, which leaves 2000 - 466.67
    // milliseconds for the second part.
    EXPECT_NEAR(transition->EnterTime(), 466.67f, 0.01f); // frame 14 of 30 a second
    EXPECT_NEAR(transition->RestTime(), 1533.33f, 0.01f);
    ClipState* state = player->Find("shop");
    Wait(0.2f);
    EXPECT_EQ(state->m_Time, 0); // rests on its first frame

    transition->PlayEnterAnimation(true);
    Wait(0.3f);
    EXPECT_NEAR(state->m_Time, 0.3f, 0.06f);
    // Now 0.6 seconds have passed, more than the first part lasts; the clip must stop at the split
    // and not a frame beyond it.
    Wait(0.3f);
    EXPECT_FLOAT_EQ(state->m_Time, 14.0f / 30); // exactly at the split
    EXPECT_FALSE(player->GetEnabled());

    transition->PlayLeaveAnimation(true);
    // The first frame of leaving still shows the split, so the second after it ends near 14 / 30 +
    // 1.
    Engine::RunFrame(0.05f);
    EXPECT_FLOAT_EQ(state->m_Time, 14.0f / 30);
    Wait(1);
    EXPECT_NEAR(state->m_Time, 14.0f / 30 + 1, 0.06f);
    // Would reach about 2.47 seconds, but the clip ends at 2.
    Wait(1);
    EXPECT_EQ(state->m_Time, 2);
    EXPECT_FALSE(player->IsPlaying());

    // Without animation the view jumps straight to the end of the part: to the split on entering,
    // to the end of the clip on leaving.
    transition->PlayEnterAnimation(false);
    EXPECT_FLOAT_EQ(state->m_Time, 14.0f / 30);
    transition->PlayLeaveAnimation(false);
    Wait(0.2f);
    EXPECT_EQ(state->m_Time, 2);

    // Frame 15 of 30 a second is 500 milliseconds.
    transition->ChangeAnim("other", 15);
    EXPECT_EQ(transition->EnterTime(), 500);
    transition->ChangeAnim("missing", 15);
    // Drops what the change itself may have complained about, so the text below comes from asking
    // for the times.
    TakeComplaints();
    EXPECT_EQ(transition->EnterTime() + transition->RestTime(), 0);
    EXPECT_EQ(TakeComplaints(), "no animation clip!!!~~~~~Shop\n");
    // Nothing is compared after this: playing without a clip just has to get through.
    transition->PlayEnterAnimation(true);
}

TEST_F(UiComponentsTest, ObjectsChangeAfterTheirDelays)
{
    auto* holder = new SceneObject("Holder");
    // Inactive while the delays are filled in, since they begin when the holder becomes active.
    holder->SetActive(false);
    auto* delays = holder->Add<ActiveDelayCompnent>();
    std::vector<SceneObject*> objects;
    for (float delay : {0.5f, 1.0f, 0.0f}) {
        objects.push_back(new SceneObject);
        delays->m_Delayers.push_back({objects.back(), delay});
    }
    auto shown = [&] {
        std::string text;
        for (SceneObject* object : objects)
            text += object->GetActive() ? "x" : "-";
        return text;
    };
    holder->SetActive(true);
    // The objects with a delay are hidden at once, and the one with delay 0 is shown without
    // waiting for a frame.
    EXPECT_EQ(shown(), "--x");
    Wait(0.6f);
    EXPECT_EQ(shown(), "x-x");
    // Interrupted after 0.6 seconds. If the old time counted on, the object with 1 second would
    // appear during the next 0.6; it must wait until 1.1 seconds after the restart.
    holder->SetActive(false);
    holder->SetActive(true); // all anew
    EXPECT_EQ(shown(), "--x");
    Wait(0.6f);
    EXPECT_EQ(shown(), "x-x");
    Wait(0.5f);
    EXPECT_EQ(shown(), "xxx");
}

TEST_F(UiComponentsTest, AShotIsTakenOnceEachTimeItIsEnabled)
{
    auto* object = new SceneObject("Shot");
    auto* image = object->Add<RawImage>();
    auto* shot = object->Add<UIScreenShotComponent>();
    (new SceneObject("First"))->Add<Camera>();
    // Set after the component was added: Shot compares the camera when it renders, so this is
    // early enough for the first frame.
    shot->CaptureCamera = (new SceneObject("Second"))->Add<Camera>();
    RenderLog::s_On = true;
    Frames(3);
    Texture* texture = image->GetTexture();
    ASSERT_TRUE(texture);
    EXPECT_EQ(texture->GetWidth(), 256);
    // Three frames of two cameras give six lines, and the single copy makes seven. It stands
    // between the cameras of the first frame, so it holds what the first one has drawn.
    EXPECT_EQ(std::exchange(RenderLog::s_Lines, {}),
              (std::vector<std::string>{"camera First", "copy current target to Shot 256x256", "camera Second",
                                        "camera First", "camera Second", "camera First", "camera Second"}));
    shot->SetEnabled(false);
    EXPECT_EQ(image->GetTexture(), Texture::Black());
    shot->SetEnabled(true);
    Frames(1);
    // Two cameras and one new copy: enabling again has hooked in the shot once more.
    EXPECT_EQ(RenderLog::s_Lines.size(), 3u);
    // The log is static, so it is switched off and emptied for the tests that follow.
    RenderLog::s_On = false;
    RenderLog::s_Lines.clear();
}

TEST_F(UiComponentsTest, ClipEventsReachTheScript)
{
    auto* object = new SceneObject("Chest");
    Clip* clip = MakeClip("open", 0.2f);
    // The last numbers are values of AnimType: 0 is Begin at the start, 2 is End at the end of the
    // clip.
    clip->SetEvents({{0, "AnimCallBackEnum", 0}, {0.2f, "AnimCallBackEnum", 2}});
    auto* events = object->Add<UIAnimationEvent>();
    auto* player = object->Add<ClipPlayer>();
    player->AddClip(clip);
    m_Lua->SetGlobal("events", events);
    player->Play("open");
    // Lets the event at 0 pass before a function is set, so Begin is dropped and not kept for
    // later.
    Wait(0.05f); // nobody listens yet
    Run("heard = '' events:SetCallBack(function(type) heard = heard .. (type == AnimType.End and 'end' or type) end)");
    Wait(0.3f);
    // Just the end: a Begin delivered late would stand before it in the string.
    EXPECT_EQ(Run("return heard"), "end");
}
