/*
 * Checks the box geometry and the grass tools from outside, by the draws that reach the camera.
 * The expected plants come from a polygon cutter written for the tests, so a mistake in
 * OBB::Intersects cannot hide itself. Most tool tests plant grass, let Settled run frames until
 * the hiding pass is over, and compare the places drawn with those that Uncovered computes. Random
 * data is seeded, so a failure can be repeated.
 */
#include "src/render/render_client_test_base.h"
#include "tests/fixtures/grass_field.h"

#include "engine/render/quality.h"

using namespace tessel;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// What is left of `a` after cutting it at each edge of `b`.
bool OverlapAsPolygons(const OBB& a, const OBB& b)
{
    std::vector<glm::dvec2> polygon{a.p0, a.p1, a.p2, a.p3};
    const glm::dvec2 corners[] = {b.p0, b.p1, b.p2, b.p3};
    for (int edge = 0; edge < 4; ++edge) {
        const glm::dvec2 from = corners[edge], along = corners[(edge + 1) % 4] - from;
        // Positive to the left of the edge, which is the inner side as long as the corners of b
        // run counterclockwise.
        auto inside = [&](glm::dvec2 p) { return along.x * (p.y - from.y) - along.y * (p.x - from.x); };
        std::vector<glm::dvec2> kept;
        for (size_t i = 0; i < polygon.size(); ++i) {
            const glm::dvec2 p = polygon[i], q = polygon[(i + 1) % polygon.size()];
            // Points on the edge are dropped, so boxes that merely touch leave no polygon and do
            // not count as overlapping.
            if (inside(p) > 0)
                kept.push_back(p);
            if ((inside(p) > 0) != (inside(q) > 0))
                kept.push_back(p + (q - p) * (inside(p) / (inside(p) - inside(q))));
        }
        polygon = kept;
    }
    return !polygon.empty();
}

TEST(OrientedBox, IntersectsAsPolygonsDo)
{
    Random::Seed(7);
    for (int i = 0; i < 3000; ++i) {
        const OBB a = GrassField::RandomBox(12, 8), b = GrassField::RandomBox(12, 8);
        ASSERT_EQ(a.Intersects(b), OverlapAsPolygons(a, b)) << i;
    }
    const OBB box({-3, 0}, {2, 2}, 0);
    EXPECT_TRUE(box.Intersects(box));
    EXPECT_FALSE(box.Intersects(OBB({-1, 0}, {2, 2}, 0))); // they share an edge
}

TEST(OrientedBox, TurnsAsObjectsDoAndComesBack)
{
    const Matrix place = glm::scale(glm::translate(Matrix(1), {5, 1, 0}) * mat4_cast(FromEuler({0, 90, 0})), Vec3(2));
    const OBB world = OBB::TransformToWorld(place, {{1, 0}, {4, 2}, 0});
    // The centre (1, 0) is doubled to (2, 0), turned to (0, -2) and moved by 5 along x.
    EXPECT_LT(glm::distance(world.center, {5, -2}), 1e-4f);
    // The size is not scaled: half of it, (2, 1), turns to (1, -2), and added to the centre (5,
    // -2) that gives (6, -4).
    EXPECT_LT(glm::distance(world.p2, {6, -4}), 1e-4f);
    const OBB::OBBLocal local = OBB::TransformToLocal(glm::inverse(place), world);
    EXPECT_LT(glm::distance(local.center, {1, 0}), 1e-4f);
    EXPECT_NEAR(local.rotation, 0, 1e-3f);
}

class GrassTest : public RenderClientTest {
protected:
    GrassTest()
    {
        Random::Seed(3);
        m_Camera->GetTransform()->SetPosition({20, 2, -40}); // sees all of four blocks a side
    }
    // Near and far blocks get the same mesh and material, so the distance of a block does not
    // change what its draw looks like.
    static Grass::TreeData Visible(Grass::TreeData kind)
    {
        kind.treeMesh = kind.lodTreeMesh = Mesh::Quad();
        kind.treeMaterial = kind.lodTreeMaterial = MakeMaterial("Grass");
        return kind;
    }
    static RenderRecords Settled(const GrassTool& tool) // the draws once the pass has ended
    {
        // Runs at least two frames even when no pass is going on; the limit of 500 keeps a pass
        // that never ends from hanging the test.
        for (int frame = 0; frame < 500 && (frame < 2 || tool.IsCullingBuildingAreas()); ++frame)
            DrawFrame();
        return Only(RenderCommand::DrawMany, DrawFrame());
    }
    using Places = std::multiset<std::pair<float, float>>;
    // Hiding reorders the plants within a block, so places are compared without order, yet a plant
    // drawn twice still shows.
    static Places PlacesOf(const RenderRecords& draws)
    {
        Places places;
        for (const RenderRecord& draw : draws)
            for (const Matrix& place : draw.m_Matrices)
                places.emplace(place[3].x, place[3].z);
        return places;
    }
    static Places Uncovered(const std::vector<Grass::TreeData>& kinds, const std::vector<OBB>& grounds)
    {
        Places places;
        // Reads the test's own kinds and not those of the tool, whose plants have been swapped
        // about.
        for (const auto& kind : kinds)
            for (const auto& block : kind.blockDatas)
                for (const OBB& plant : block.obbBounds)
                    if (std::ranges::none_of(grounds, [&](auto& ground) { return OverlapAsPolygons(plant, ground); }))
                        places.emplace(plant.center.x, plant.center.y);
        return places;
    }

    Camera* m_Camera = MakeMainCamera();
};

TEST_F(GrassTest, HidesJustThePlantsUnderBuildingsHoweverShortTheSteps)
{
    const std::vector kinds{Visible(GrassField::Kind(4, 100)), Visible(GrassField::Kind(3, 1))};
    for (bool withTree : {false, true}) {
        auto* tool = GrassField::Plant(kinds);
        tool->useSearchInfo = withTree;
        // Each reading moves the clock on by 0.01 s, so a budget such as 0.03 s is spent after a
        // few readings, however fast the machine is. The pass is thus cut into many steps.
        tool->m_Seconds = [now = 0.0]() mutable { return now += 0.01; };
        const Places all = PlacesOf(Settled(*tool));
        std::vector<OBB> grounds;
        std::vector<BuildingArea*> buildings;
        while (grounds.size() < 9)
            buildings.push_back(GrassField::Build(grounds.emplace_back(GrassField::RandomBox(40, 15))));

        EXPECT_EQ(PlacesOf(Only(RenderCommand::DrawMany, DrawFrame())), all); // the pass is under way
        EXPECT_EQ(PlacesOf(Settled(*tool)), Uncovered(kinds, grounds)) << withTree;
        // Hidden plants were only moved behind drawSize, so once the buildings are gone the new
        // pass has to bring every one of them back.
        for (BuildingArea* building : buildings)
            DestroyNow(building->GetOwner());
        EXPECT_EQ(PlacesOf(Settled(*tool)), Uncovered(kinds, {})) << withTree;
        DestroyNow(tool->GetOwner());
        // The tool's list must leave the camera together with the tool.
        EXPECT_THAT(m_Camera->Commands(CameraEvent::BeforeForwardOpaque), IsEmpty());
    }
    EXPECT_EQ(TakeComplaints(), "");
}

TEST_F(GrassTest, DrawsWholeBlocksInBatchesAndSkipsBadOnes)
{
    Grass::TreeData kind = Visible({});
    for (int plants : {1, 1022, 1024, 1023, 5, 600, 400})
        kind.blockDatas.push_back(GrassField::Block({20, 0}, plants));
    // Block 4, the one with 5 plants, now has a box too few.
    kind.blockDatas[4].obbBounds.pop_back();
    kind.blockDatas.push_back(GrassField::Block({20, -80}, 9)); // behind the camera
    auto* tool = GrassField::Plant({kind});
    std::vector<size_t> counts;
    for (const RenderRecord& draw : Settled(*tool))
        counts.push_back(draw.m_Matrices.size());
    // Block 1 would fill the batch to 1 + 1022 = 1023, which is enough to draw the 1 first; 1022
    // and 1023 then go out alone, and 600 + 400 share a draw. The two bad blocks and the one
    // behind the camera add nothing.
    EXPECT_THAT(counts, ElementsAre(1, 1022, 1023, 1000));
    EXPECT_EQ(TakeComplaints(),
              "[GrassTool] \"Grass\", kind 0: block 2 is skipped: it has 1024 plants, and 1023 fit into a block\n"
              "[GrassTool] \"Grass\", kind 0: block 4 is skipped: it has 5 plants and 4 obbBounds\n");

    Quality::SetLevel(3);
    // At level 3 neither draws nor lists may stay on the camera; back at level 1 the same four
    // draws must return.
    EXPECT_THAT(Settled(*tool), IsEmpty());
    EXPECT_THAT(m_Camera->Commands(CameraEvent::BeforeForwardOpaque), IsEmpty());
    Quality::SetLevel(1);
    EXPECT_EQ(Settled(*tool).size(), 4u);
    EXPECT_EQ(Shader::GetGlobal("_GrassLODFadeDistance").To<float>(), 20);
}

TEST_F(GrassTest, ABrokenSearchTreeIsSkipped)
{
    GrassField::Build(OBB({10, 10}, {30, 30}, 0));
    // The cases are a cycle back to the root, a node index below the range, one above it, and a
    // block index that the kind does not have.
    for (auto [child, block, fault] : {std::tuple(0, 0, "node 0 is reached twice"), std::tuple(-1, 0, "no node -1"),
                                       std::tuple(9, 0, "no node 9"), std::tuple(1, 4, "names block 4")}) {
        Grass::TreeData kind = Visible(GrassField::Kind(2, 3));
        kind.searchInfos[2].nextSearchInfoIndexs = {child};
        kind.searchInfos[2].blockIndexs = {block};
        auto* tool = GrassField::Plant({kind});
        tool->useSearchInfo = true;
        // Only the tree is given up, not the blocks: all 12 plants are still drawn.
        EXPECT_EQ(PlacesOf(Settled(*tool)).size(), 12u);
        EXPECT_THAT(TakeComplaints(), HasSubstr(fault));
        DestroyNow(tool->GetOwner());
    }
}

TEST_F(GrassTest, GrassOnABuildingMovesWithItAndHeedsBricksOnly)
{
    const std::vector kinds{Visible(GrassField::Kind(1, 200))};
    auto* tool = GrassField::Plant<BuildingGrassTool>(kinds);
    // This one must be ignored because of its type; the brick below keeps the default type and is
    // the one that hides plants.
    GrassField::Build(OBB({5, 5}, {60, 60}, 0))->areaType = BuildingAreaType::building;
    const OBB brick({5, 3}, {3, 30}, 0);
    GrassField::Build(brick);
    EXPECT_EQ(PlacesOf(Settled(*tool)), Uncovered(kinds, {brick}));

    tool->GetTransform()->SetPosition({4, 0, 0});
    Places moved;
    // With the tool moved by 4, the brick at x = 5 lies at x = 1 in the tool's space. Plants are
    // tested there, and those left are then moved by 4.
    for (auto [x, z] : Uncovered(kinds, {OBB({1, 3}, {3, 30}, 0)}))
        moved.emplace(x + 4, z);
    EXPECT_EQ(PlacesOf(Settled(*tool)), moved);
}

TEST_F(GrassTest, HearsOfAMoveOnceInTheSixthFrameAtRest)
{
    auto* tool = GrassField::Plant({}); // without plants no camera ends its passes
    BuildingArea* building = GrassField::Build(OBB({0, 0}, {2, 2}, 0));
    EXPECT_FALSE(building->Intersects(Vec4(3, 9, 0, 2)));
    EXPECT_TRUE(building->Intersects(Vec4(3, 9, 0, 2.01f)));
    EXPECT_TRUE(building->Intersects(m_Camera->GetFrustum()));
    std::string told;
    for (int frame = 0; frame < 18; ++frame) {
        // With no blocks to walk, one step ends any pass, so a '!' marks a frame in which a new
        // pass was asked for.
        tool->CalBuildingAreasCulling();
        BuildingAreaUtility::Instance().AddBuildingArea(building); // it is listed already
        if (frame < 8)
            building->GetTransform()->SetPosition({0, 0, -50 - frame});
        DrawFrame();
        told += tool->IsCullingBuildingAreas() ? '!' : '.';
    }
    // The last move is in frame 7; frames 8 to 13 count 1 to 6, so the call comes in frame 13.
    // Adding the listed building in each frame must not show here.
    EXPECT_EQ(told, ".............!....");
    // The building now stands at z = -57, behind the camera at z = -40.
    EXPECT_FALSE(building->Intersects(m_Camera->GetFrustum()));
}

} // namespace
