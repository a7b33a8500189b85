/*
 * Builds small object trees, runs the engine frame by frame and compares the callbacks written
 * down, then checks transforms by their numbers. The fixtures take a running engine from
 * SceneTest, while the transform test starts and stops its own. Tracers share one static string
 * that TakeTrace empties, so an expectation covers just what happened since the last take. The
 * statements of a test therefore depend on their order, and moving a TakeTrace or a frame changes
 * what later lines must expect.
 */
#include "engine/scene/scene_test_base.h"

#include <stdexcept>

namespace tessel {
namespace {

// The new object begins at the root of the scene and is then moved. The false turns off the
// default of SetParent, which keeps the place in the world.
SceneObject* Child(SceneObject* parent, const char* name)
{
    auto* child = new SceneObject(name);
    child->GetTransform()->SetParent(parent->GetTransform(), false);
    return child;
}

class Lifecycle : public SceneTest {};

TEST_F(Lifecycle, FollowsTheObjectAndTheSwitch)
{
    auto* parent = new SceneObject("p");
    parent->SetActive(false);
    auto* child = Child(parent, "c");
    auto* tracer = child->Add<Tracer>();
    EXPECT_EQ(TakeTrace(), ""); // not created, but look-ups find it
    EXPECT_EQ(parent->GetInChildren<Tracer>(true), tracer);
    EXPECT_EQ(parent->GetInChildren<Tracer>(), nullptr);
    // The creation that was put off is made up for inside this call, before any frame has run;
    // OnStart still waits for a frame.
    parent->SetActive(true);
    EXPECT_EQ(TakeTrace(), "c.create c.enable ");
    tracer->SetEnabled(false);
    // The tracer was switched off before its first frame, so this one brings neither a start nor a
    // frame callback.
    Engine::RunFrame(0.001f);
    EXPECT_EQ(TakeTrace(), "c.disable ");
    tracer->SetEnabled(true);
    Engine::RunFrame(0.001f);
    EXPECT_EQ(TakeTrace(), "c.enable c.start c.frame c.late ");
    parent->Add<Tracer>();
    // Throws away the create and enable of the second tracer, which ran inside Add.
    TakeTrace();
    Destroy(parent);
    Engine::RunFrame(0.001f); // fully present until the end of the frame
    // The tracer of c was added first and so runs its frame first, but the tree ends from the top:
    // p goes before c.
    EXPECT_EQ(TakeTrace(), "p.start c.frame p.frame c.late p.late p.disable p.destroy c.disable c.destroy ");
    Engine::RunFrame();
    EXPECT_EQ(TakeTrace(), "");
}

TEST_F(Lifecycle, ATransformThatIsDestroyedTakesItsObjectAlong)
{
    auto* parent = new SceneObject("p");
    Child(parent, "c")->Add<Tracer>();
    TakeTrace();
    // What is destroyed here is a Transform, not a SceneObject. The trace shows the object ending
    // with it, after a full frame.
    Destroy(parent->GetTransform()->Child(0));
    Engine::RunFrame(0.001f);
    EXPECT_EQ(TakeTrace(), "c.start c.frame c.late c.disable c.destroy ");
    EXPECT_EQ(parent->GetTransform()->ChildCount(), 0);
}

// Switches itself off while it is being created, so no enable may follow. It does not write its
// own create either, which is why nothing of "shy" stands in the expected trace.
struct Shy : Tracer {
    void OnCreate() override { SetEnabled(false); }
};
// Makes an object while the starts are running. Its tracer must still get its start, frame and
// late callbacks in that same frame.
struct Spawner : Component {
    void OnStart() override { (new SceneObject("late"))->Add<Tracer>(); }
};
// Ends another object at once, in the middle of the frame callbacks, where the engine is still
// going through the components.
struct Killer : Component {
    void OnFrame() override
    {
        if (m_Victim)
            DestroyNow(m_Victim.Get());
    }
    Ref<SceneObject> m_Victim;
};
struct Broken : Component {
    void OnFrame() override { throw std::runtime_error("broken"); }
};

TEST_F(Lifecycle, ChangesInsideCallbacksAreSafe)
{
    (new SceneObject("shy"))->Add<Shy>();
    (new SceneObject)->Add<Spawner>();
    Engine::RunFrame(0.001f);
    EXPECT_EQ(TakeTrace(), "late.create late.enable late.start late.frame late.late ");

    auto* killer = (new SceneObject)->Add<Killer>();
    (new SceneObject("b"))->Add<Broken>();
    killer->m_Victim = new SceneObject("v");
    killer->m_Victim->Add<Tracer>();
    TakeTrace();
    Engine::RunFrame(0.001f);
    // The killer was added before the tracer of "v": v has started, but ends before its own frame
    // callback, so "v.frame" is missing. "late" is left over from the frame before and is older
    // than both.
    EXPECT_EQ(TakeTrace(), "v.start late.frame v.disable v.destroy late.late ");
    ASSERT_EQ(m_Errors.size(), 1u); // named, and the others still run
    EXPECT_NE(m_Errors[0].find("Broken.OnFrame of \"b\""), std::string::npos) << m_Errors[0];
}

TEST(TransformTest, PlacesThroughParents)
{
    Engine::Start({.m_VirtualClock = true});
    auto* parent = new SceneObject("p");
    auto* child = Child(parent, "c d");
    parent->GetTransform()->SetLocalPosition({10, 0, 0});
    parent->GetTransform()->SetLocalEuler({0, 0, 90});
    parent->GetTransform()->SetLocalScale({2, 2, 2});
    child->GetTransform()->SetLocalPosition({1, 0, 0});
    // The local (1, 0, 0) is scaled to (2, 0, 0), turned by 90 degrees about z to (0, 2, 0) and
    // moved to (10, 2, 0).
    Vec3 world = child->GetTransform()->GetPosition();
    EXPECT_NEAR(world.x, 10, 1e-4f);
    EXPECT_NEAR(world.y, 2, 1e-4f);
    // Without a second argument the place in the world stays, so the scale of 2 that came from the
    // parent moves into the local scale. Going back below gives the local x of 1 again.
    child->GetTransform()->SetParent(nullptr);
    EXPECT_NEAR(child->GetTransform()->GetPosition().y, 2, 1e-4f);
    EXPECT_NEAR(child->GetTransform()->GetLocalScale().x, 2, 1e-4f);
    child->GetTransform()->SetParent(parent->GetTransform());
    EXPECT_NEAR(child->GetTransform()->GetLocalPosition().x, 1, 1e-4f);
    EXPECT_EQ(Scenes::Find("p/c d"), child);
    auto* inner = Child(Child(child, "e"), "f");
    // Without a leading slash the path may begin at any object, here at the "e" below "c d". With
    // one it must begin at a root, and no root is named "e" yet.
    EXPECT_EQ(Scenes::Find("e/f"), inner);
    EXPECT_EQ(Scenes::Find("/e/f"), nullptr);
    // Now a root "e" exists too, and it wins over the deeper one.
    auto* outer = Child(new SceneObject("e"), "f");
    EXPECT_EQ(Scenes::Find("e/f"), outer);
    outer->SetActive(false); // as a list's template is, beside its rows
    auto* row = Child(outer->GetTransform()->GetParent()->GetOwner(), "f");
    EXPECT_EQ(Scenes::Find("e/f"), row);
    child->SetActive(false);
    EXPECT_EQ(Scenes::Find("c d"), nullptr);
    EXPECT_EQ(parent->GetTransform()->Find("c d"), child->GetTransform());
    // The child stands below this parent, so accepting would close a ring that no walk up the
    // parents could leave.
    parent->GetTransform()->SetParent(child->GetTransform()); // refused
    EXPECT_EQ(parent->GetTransform()->GetParent(), nullptr);

    auto* gone = new SceneObject("gone");
    DestroyNow(gone);
    // An ended object takes no children, does not come back as a root and cannot be the parent of
    // a clone.
    child->GetTransform()->SetParent(gone->GetTransform()); // whoever holds it is still at work
    EXPECT_EQ(child->GetTransform()->GetParent(), parent->GetTransform());
    gone->GetTransform()->SetParent(nullptr);
    EXPECT_EQ(Scenes::Find("gone"), nullptr);
    EXPECT_EQ(Clone(*child, gone->GetTransform()), nullptr);
    // There is no fixture here to stop the engine.
    Engine::Stop();
}

// The name becomes the last part of the test's name, where GoogleTest takes letters, digits and
// underscores and wants no name twice.
struct ScaleCase {
    const char* m_Name;
    Vec3 m_Scale;
};
class Scaled : public SceneTest, public testing::WithParamInterface<ScaleCase> {
protected:
    static void ExpectNear(Vec3 a, Vec3 b) { EXPECT_LT(glm::length(a - b), 1e-4f) << a.x << " " << a.y << " " << a.z; }
};

class Mirrored : public Scaled {};
TEST_P(Mirrored, ObjectsLeaveWhatEntersThemAsItWas)
{
    Transform* outer = (new SceneObject)->GetTransform();
    outer->SetLocalEuler({10, 20, 30});
    outer->SetLocalScale(GetParam().m_Scale);
    Transform* inner = Child(outer->GetOwner(), "inner")->GetTransform();
    inner->SetLocalEuler({0, 50, 0});
    inner->SetLocalScale({1, -1, 1});
    Transform* hero = (new SceneObject)->GetTransform();
    hero->SetPosition({1, 2, 3});
    hero->SetEuler({40, 60, 80});
    hero->SetLocalScale({2, 3, 4});
    // Taken while the hero stands at the root; each later parent is measured against these values.
    const Vec3 corner = hero->ToWorld({1, 1, 1}), forward = hero->GetForward();
    for (Transform* parent : {inner, outer, static_cast<Transform*>(nullptr)}) {
        hero->SetParent(parent);
        ExpectNear(hero->ToWorld({1, 1, 1}), corner);
        ExpectNear(hero->GetForward(), forward);
        // A mirrored matrix can be split into rotation and scale in more than one way. Reading and
        // writing must agree on one, or putting back what was just read would turn the hero.
        hero->SetRotation(hero->GetRotation());
        ExpectNear(hero->ToWorld({1, 1, 1}), corner);
    }
}
// Mirroring X and Z together is a half turn about Y, as (-1)(1)(-1) = 1, so that case becomes a
// true mirror only through the inner object's flipped Y.
INSTANTIATE_TEST_SUITE_P(Axes, Mirrored,
                         testing::Values(ScaleCase{"X", {-1, 1, 1}}, ScaleCase{"Y", {2, -2, 2}},
                                         ScaleCase{"XAndZ", {-1, 1, -1}}, ScaleCase{"All", {-1, -1, -1}}),
                         [](const auto& c) { return std::string(c.param.m_Name); });

class Flat : public Scaled {};
TEST_P(Flat, ObjectsKeepWhatIsPutIntoThem)
{
    Transform* window = (new SceneObject)->GetTransform();
    window->SetLocalPosition({5, 0, 0});
    window->SetLocalEuler({10, 20, 30});
    window->SetLocalScale(GetParam().m_Scale);
    Transform* page = Child(window->GetOwner(), "page")->GetTransform();
    page->SetLocalEuler({0, 40, 0});
    for (Transform* parent : {window, page}) {
        Transform* coin = Child(parent->GetOwner(), "coin")->GetTransform();
        // A scale of 0 has no inverse, so not every point of the world has a local one. This point
        // comes from ToWorld and must therefore be reachable.
        const Vec3 place = parent->ToWorld({1, 2, 3}); // where the window has one
        coin->SetPosition(place);
        ExpectNear(coin->GetPosition(), place);
        coin->SetPosition(place + Vec3(1, 1, 1));
        // The moved point may lie off the flat object. A plain division by 1e-30 would give about
        // 1e30 here, and one by 0 infinity or NaN; both fail this comparison.
        for (int axis = 0; axis < 3; ++axis)
            EXPECT_LT(std::abs(coin->GetLocalPosition()[axis]), 9) << axis;
    }
}
INSTANTIATE_TEST_SUITE_P(Axes, Flat,
                         testing::Values(ScaleCase{"Depth", {1.2f, 1.2f, 0}}, ScaleCase{"Width", {0, 1, 1}},
                                         ScaleCase{"All", {0, 0, 0}}, ScaleCase{"Nearly", {1e-30f, 1e-30f, 1e-30f}}),
                         [](const auto& c) { return std::string(c.param.m_Name); });

} // namespace
} // namespace tessel
