/*
 * Checks world-space answers of colliders on objects built from JSON text: a box that is turned,
 * scaled and shrunk to nothing, and a notched polygon with an offset.
 */
#include "engine/scene/collider.h"

#include "engine/scene/scene_test_base.h"
#include "engine/scene/template.h"

namespace tessel {

class ColliderTest : public SceneTest {
protected:
    template <class T>
    static T* Show(const char* json)
    {
        Template* made = Template::FromText("shape", json);
        // The collider belongs to the clone, so it outlives the template destroyed on the next
        // line.
        T* collider = Clone(*made->Root())->Get<T>();
        DestroyNow(made);
        return collider;
    }
};

TEST_F(ColliderTest, ABoxIsTurnedAndScaledWithItsObject)
{
    // Size 4 at scale 2 is 8 long on x, and the quarter turn about y lays that along z. Center
    // lifts the box by 1.
    auto* box = Show<BoxCollider>(R"({ "transform": { "LocalPosition": [10, 0, 0], "LocalEuler": [0, 90, 0],
        "LocalScale": [2, 1, 1] }, "components": [{ "type": "BoxCollider", "Center": [0, 1, 0], "Size": [4, 2, 2] }] })");
    // Its long side lies along z now: x 9…11, y 0…2, z -4…4.
    EXPECT_LT(glm::distance(box->GetBounds().Min(), Vec3(9, 0, -4)), 1e-4f);
    EXPECT_LT(glm::distance(box->GetBounds().Max(), Vec3(11, 2, 4)), 1e-4f);
    EXPECT_LT(glm::distance(box->ClosestPoint({20, 1, 3}), Vec3(11, 1, 3)), 1e-4f);
    EXPECT_EQ(box->ClosestPoint({10.3f, 0.7f, 3.1f}), Vec3(10.3f, 0.7f, 3.1f)); // exactly: callers test for distance 0

    // Center is scaled away too, so the box is just the object's position.
    box->GetTransform()->SetLocalScale(Vec3(0));
    EXPECT_LT(glm::distance(box->ClosestPoint({20, 1, 3}), Vec3(10, 0, 0)), 1e-4f);
}

TEST_F(ColliderTest, APolygonLeavesOutItsNotch)
{
    // In the world the corners are (100, 10), (104, 10), (104, 14), (102, 11) and (100, 14), at
    // depth 5.
    auto* shape = Show<PolygonCollider>(R"({ "transform": { "LocalPosition": [100, 0, 5] }, "components": [
        { "type": "PolygonCollider", "Offset": [0, 10], "Points": [[0, 0], [4, 0], [4, 4], [2, 1], [0, 4]] }] })");
    EXPECT_TRUE(shape->OverlapPoint({100.5f, 12}));
    EXPECT_TRUE(shape->OverlapPoint({101, 11})); // level with a corner
    // In the notch: at height 13 the ray meets edges at about x 103.3 and at 104, an even number.
    EXPECT_FALSE(shape->OverlapPoint({102, 13}));
    // Inside the points as written, so it would pass if the placement were ignored.
    EXPECT_FALSE(shape->OverlapPoint({0.5f, 2}));
    EXPECT_EQ(shape->ClosestPoint({101, 7, 9}), Vec3(101, 10, 9));
    EXPECT_EQ(shape->GetBounds().Max(), Vec3(104, 14, 5));
    shape->SetEnabled(false);
    EXPECT_FALSE(shape->OverlapPoint({100.5f, 12}));
}

} // namespace tessel
