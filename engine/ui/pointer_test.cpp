/*
 * Plays touches on a small scene and compares the text that its components write with the expected
 * text. Ear appends to the shared UiTest::s_Trace, and TakeTrace hands that text over and empties
 * it, so events left untaken show up in the next comparison. Tests change m_Kinds to choose where
 * an event stops, and set m_Do to act from inside one. Click counts run on between quick taps of
 * one test.
 */
#include "engine/testing/ui_test_base.h"

#include "engine/device/input.h"
#include "engine/ui/image.h"

namespace tessel {

namespace {

// Writes "name.kind" for each event of the kinds that it handles.
class Ear : public Component, public IPointerHandler {
public:
    unsigned PointerKinds() const override { return m_Kinds; }
    void OnPointer(PointerKind kind, const PointerData& event) override
    {
        // A kind is a single bit whose number picks the name, so this list must keep the order of
        // the bits: 4 has bit number 2 and gives "drag". Zero has no valid index.
        constexpr const char* names[] = {"enter",  "exit",   "drag", "down",  "up", "click",
                                         "select", "scroll", "held", "begin", "end"};
        UiTest::s_Trace += GetOwner()->GetName() + "." + names[__builtin_ctz(unsigned(kind))];
        if (kind == PointerKind::Click)
            UiTest::s_Trace += std::to_string(event->m_ClickCount);
        UiTest::s_Trace += " ";
        // The callback comes last, when the trace is complete: it may destroy this component, so
        // no member is used after it.
        if (m_Do)
            m_Do(kind);
    }
    unsigned m_Kinds = PointerKind::Down | PointerKind::Up | PointerKind::Click;
    std::function<void(PointerKind)> m_Do;
};

struct Gate : Component, IHitFilter {
    bool IsHitValid(Vec2, Camera*) override { return m_Open; }
    bool m_Open = false;
};

constexpr unsigned kDrags = PointerKind::Drag | PointerKind::BeginDrag | PointerKind::EndDrag;

} // namespace

// Two boxes side by side, a plate behind them, and a label on the left box.
class PointerTest : public UiTest {
protected:
    PointerTest()
    {
        Describe<Ear, Component>("Ear").Data("Kinds", &Ear::m_Kinds);
        Describe<Gate, Component>("Gate").Data("Open", &Gate::m_Open);
        m_Canvas = ShowTemplate(
            R"({ "name": "Canvas", "rect": {}, "components": [ { "type": "Canvas" }, { "type": "Raycaster" } ], "children": [
            { "name": "Plate", "rect": { "SizeDelta": [800, 400] }, "components": [ { "type": "Image" }, { "type": "Ear" } ], "children": [
              { "name": "Left", "rect": { "AnchoredPosition": [-200, 0], "SizeDelta": [200, 200] }, "components": [ { "type": "Image" }, { "type": "Ear" } ],
                "children": [ { "name": "Label", "rect": {}, "components": [ { "type": "Text", "Text": "go" } ] } ] },
              { "name": "Right", "rect": { "AnchoredPosition": [200, 0], "SizeDelta": [200, 200] }, "components": [ { "type": "Image" } ] } ] } ] })");
        Engine::RunFrame();
    }
    Ear* EarOf(const char* path) { return m_Canvas->GetTransform()->Find(path)->GetOwner()->Get<Ear>(); }

    // The plate's centre is at 960, 540, so the boxes lie at 960 - 200 = 760 and 960 + 200 = 1160.
    // The plate begins at x = 560, far from m_Outside.
    const Vec2 m_Left{760, 540}, m_Right{1160, 540}, m_Outside{10, 10};
    SceneObject* m_Canvas;
};

TEST_F(PointerTest, ADeafCanvasIsToldOnceWhenSomebodyWaitsForTheTouch)
{
    DestroyNow(m_Canvas->Get<Raycaster>());
    // The first tap meets nothing and reports nothing, the second reports the left box. The third
    // meets the plate, which also has an Ear, but the canvas has been reported by then.
    for (Vec2 at : {m_Outside, m_Left, m_Right})
        PointerPlayer::Tap(at);
    EXPECT_EQ(TakeTrace(), "");
    ASSERT_EQ(m_Errors.size(), 1u);
    EXPECT_EQ(m_Errors[0], "\"Left\" feels no touch, since its canvas \"Canvas\" has no Raycaster | ");
}

TEST_F(PointerTest, DepthMeansNothingOnAnOverlay)
{
    for (float depth : {-50.0f, 50.0f}) {
        EarOf("Plate/Left")->GetTransform()->SetLocalPosition({-200, 0, depth});
        PointerPlayer::Tap(m_Left);
        // The expected start stops before the click count, which may run on from the first tap to
        // the second.
        EXPECT_TRUE(TakeTrace().starts_with("Left.down Left.up Left.click")) << depth;
    }
}

TEST_F(PointerTest, TheFrontMostHitOrItsNearestAncestorThatHandlesTheKindIsTheTarget)
{
    PointerPlayer::Tap(m_Left); // on the label, which handles nothing
    EXPECT_EQ(TakeTrace(), "Left.down Left.up Left.click1 ");
    PointerPlayer::Tap(m_Right);
    EXPECT_EQ(TakeTrace(), "Plate.down Plate.up Plate.click1 ");
    EarOf("Plate/Left")->m_Kinds = unsigned(PointerKind::Down); // the others climb past it
    PointerPlayer::Tap(m_Left);
    // The box took the press but handles no up, so none is written. The click climbs to the plate
    // and counts 2, since the plate was clicked just before.
    EXPECT_EQ(TakeTrace(), "Left.down Plate.click2 ");
    PointerPlayer::Tap(m_Outside);
    EXPECT_EQ(TakeTrace(), "");
}

TEST_F(PointerTest, ClicksCountWhilePressesOfOneTargetFollowQuickly)
{
    PointerPlayer::DoubleTap(m_Left);
    EXPECT_EQ(TakeTrace(), "Left.down Left.up Left.click1 Left.down Left.up Left.click2 ");
    // These frames let enough time pass for the count to start again at 1.
    for (int i = 0; i < 30; ++i)
        Engine::RunFrame();
    PointerPlayer::Tap(m_Left);
    EXPECT_EQ(TakeTrace(), "Left.down Left.up Left.click1 ");
}

TEST_F(PointerTest, AFingerThatLeavesItsTargetClicksNothing)
{
    PointerPlayer::Drag(m_Left, m_Right);
    EXPECT_EQ(TakeTrace(), "Left.down Left.up ");
}

TEST_F(PointerTest, ADragStaysWithItsTargetAndEndsAfterTheClick)
{
    Ear* left = EarOf("Plate/Left");
    left->m_Kinds = ~0u;
    // The box is both pressed and dragged, and the finger is lifted above it, so the click
    // survives the drag.
    PointerPlayer::Drag(m_Left, m_Left + Vec2(20, 0), 0.05f);
    EXPECT_EQ(TakeTrace(),
              "Left.enter Left.down Left.begin Left.drag Left.drag Left.up Left.click1 Left.end Left.exit ");

    // The plate drags, the box was pressed: it is let go first, and there is no click.
    left->m_Kinds = PointerKind::Down | PointerKind::Up | PointerKind::Click;
    EarOf("Plate")->m_Kinds = kDrags;
    PointerPlayer::Drag(m_Left, m_Left + Vec2(20, 0), 0.05f);
    EXPECT_EQ(TakeTrace(), "Left.down Left.up Plate.begin Plate.drag Plate.drag Plate.end ");
    // A way of 9 begins no drag, while 20 did. The click counts 3 because the press before it was
    // counted too, although it ended without a click.
    PointerPlayer::Drag(m_Left, m_Left + Vec2(9, 0), 0.05f); // not far enough
    EXPECT_EQ(TakeTrace(), "Left.down Left.up Left.click3 ");
}

TEST_F(PointerTest, EnterAndExitGoToEveryAncestor)
{
    EarOf("Plate")->m_Kinds = EarOf("Plate/Left")->m_Kinds = PointerKind::Enter | PointerKind::Exit;
    // The plate is entered and left once: both boxes and the gap between them belong to it, so
    // crossing over takes the finger out of the left box alone.
    PointerPlayer::Drag(m_Left, m_Right, 0.05f);
    EXPECT_EQ(TakeTrace(), "Left.enter Plate.enter Left.exit Plate.exit ");
}

TEST_F(PointerTest, FiltersRaycastersAndFlagsShutHitsOut)
{
    auto hit = [&] {
        auto hits = EventSystem::HitsAt(m_Left);
        return hits.empty() ? "nothing" : hits[0].m_Object->GetName();
    };
    EXPECT_EQ(hit(), "Label");
    m_Canvas->GetTransform()->Find("Plate/Left/Label")->GetOwner()->Get<Graphic>()->SetTakesHits(false);
    EXPECT_EQ(hit(), "Left");
    // A closed filter shuts out the object it sits on, so the hit falls through to the plate
    // behind.
    auto* gate = m_Canvas->GetTransform()->Find("Plate/Left")->GetOwner()->Add<Gate>();
    EXPECT_EQ(hit(), "Plate");
    gate->m_Open = true;
    m_Canvas->Get<Raycaster>()->SetEnabled(false);
    EXPECT_EQ(hit(), "nothing");
}

TEST_F(PointerTest, WithoutAnEventSystemPressesEndWithoutAClick)
{
    EarOf("Plate/Left")->m_Kinds = ~0u;
    Input::PutTouch(0, m_Left);
    Engine::RunFrame();
    Input::PutTouch(0, m_Left + Vec2(15, 0));
    Engine::RunFrame();
    TakeTrace();
    // Disabling ends the press at once, without waiting for the finger: up, then the end of the
    // drag that the way of 15 began, then exit, but no click.
    EventSystem::Current()->SetEnabled(false);
    EXPECT_EQ(TakeTrace(), "Left.up Left.end Left.exit ");
    Input::EndTouch(0);
    PointerPlayer::Tap(m_Left);
    EXPECT_EQ(TakeTrace(), "");

    (new SceneObject("Events"))->Add<EventSystem>();
    PointerPlayer::Play({{0, 0, m_Left}});
    TakeTrace();
    (new SceneObject("Events of the next scene"))->Add<EventSystem>();
    EXPECT_EQ(TakeTrace(), "Left.up Left.exit ");
}

TEST_F(PointerTest, HandlersMayEndTheTargetOrAllInput)
{
    Ear* left = EarOf("Plate/Left");
    left->m_Do = [&](PointerKind kind) {
        if (kind == PointerKind::Up)
            DestroyNow(left->GetOwner());
    };
    PointerPlayer::Tap(m_Left);
    EXPECT_EQ(TakeTrace(), "Left.down Left.up ");
    // The box is gone by now, so the same point meets the plate. Its up is sent by the disabling,
    // from within the handler of its down.
    EarOf("Plate")->m_Do = [](PointerKind kind) {
        if (kind == PointerKind::Down)
            EventSystem::Current()->SetEnabled(false);
    };
    PointerPlayer::Tap(m_Left);
    EXPECT_EQ(TakeTrace(), "Plate.down Plate.up ");
    EXPECT_TRUE(m_Errors.empty());
}

TEST_F(PointerTest, NoDragBeginsOnceAllInputHasEnded)
{
    Ear* left = EarOf("Plate/Left");
    left->m_Kinds = kDrags | PointerKind::Exit;
    // The finger leaves the box before a drag has begun, and the box's exit handler disables the
    // event system. That lets go of the plate's press, and no begin may follow.
    left->m_Do = [](PointerKind) { EventSystem::Current()->SetEnabled(false); };
    PointerPlayer::Drag(m_Left, m_Right, 0.02f);
    EXPECT_EQ(TakeTrace(), "Plate.down Left.exit Plate.up ");
}

TEST_F(PointerTest, AnotherPressTakesTheSelectionAway)
{
    EarOf("Plate/Left")->m_Kinds = PointerKind::Select | PointerKind::UpdateSelected;
    EventSystem::Current()->SetSelected(EarOf("Plate/Left")->GetOwner());
    Engine::RunFrame();
    EXPECT_EQ(TakeTrace(), "Left.select Left.held ");
    PointerPlayer::Tap(m_Right);
    EXPECT_EQ(EventSystem::Current()->GetSelected(), nullptr);
}

// Overlays above cameras, higher cameras above lower ones, later siblings above earlier ones.
TEST_F(PointerTest, WhatIsDrawnLastIsHitFirst)
{
    auto names = [&] {
        std::string text;
        for (const Hit& hit : EventSystem::HitsAt({960, 540}))
            text += hit.m_Object->GetTransform()->GetParent()->GetOwner()->GetName() + " ";
        return text;
    };
    DestroyNow(m_Canvas);
    constexpr const char* sheet =
        R"({ "name": "?", "rect": {}, "components": [ { "type": "Canvas" }, { "type": "Raycaster" } ],
                                       "children": [ { "name": "Box", "rect": {}, "components": [ { "type": "Image" } ] } ] })";
    Canvas* sheets[4];
    for (int i = 0; i < 4; ++i) {
        SceneObject* object = ShowTemplate(sheet);
        object->SetName(std::string(1, char('a' + i)));
        sheets[i] = object->Get<Canvas>();
    }
    EXPECT_EQ(names(), "d c b a ");
    // Sheet a gets a camera of depth 2 and d one of depth 1, while b and c stay overlays. So b
    // leads by its sorting order, then c, then a before d.
    for (int i : {0, 3}) {
        auto* camera = (new SceneObject("Camera"))->Add<Camera>();
        camera->SetDepth(float(i ? 1 : 2));
        sheets[i]->SetWorldCamera(camera);
    }
    sheets[1]->SetSortingOrder(1);
    EXPECT_EQ(names(), "b c a d ");
}

} // namespace tessel
