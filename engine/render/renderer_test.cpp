/*
 * Checks what renderers show and own, how assets are made from text, and how scenes share
 * lighting. Most tests build a small scene, draw frames with the fixture's camera, and look at
 * flags or at the recorded draws. Errors collect in m_Errors, and tests that provoke some take
 * them out with std::exchange while counting or matching them.
 */
#include "engine/assets/assets.h"
#include "engine/render/lightmaps.h"
#include "engine/testing/render_test_base.h"

#include <gmock/gmock.h>

namespace tessel {
namespace {

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;
using RendererTest = RenderTest;

// Braces evaluate from left to right, so a given seed yields the same vector each time; the
// arguments of an ordinary call have no such order.
Vec3 RandomVector(float least, float most)
{
    return {Random::Range(least, most), Random::Range(least, most), Random::Range(least, most)};
}

TEST_F(RendererTest, VisibilityAgreesWithTheProjectedCorners)
{
    // The same boxes in every run, so the counts at the end do not vary.
    Random::Seed(22);
    Transform* eye = m_Camera->GetTransform();
    eye->SetPosition({3, 4, 5});
    eye->SetEuler({20, 130, 10});
    std::vector<Renderer*> boxes;
    for (int i = 0; i < 1000; ++i) {
        // In the camera's own space the centres lie 15 to 95 ahead, so that the boxes stay in
        // front of it, where projecting their corners makes sense.
        boxes.push_back(MakeCube("Box", eye->ToWorld(RandomVector(-40, 40) + Vec3(0, 0, 55))));
        boxes.back()->GetTransform()->SetEuler(RandomVector(0, 360));
        boxes.back()->GetTransform()->SetLocalScale(RandomVector(0.5f, 8));
    }
    DrawFrame();
    int inside = 0, beyond = 0;
    for (const Renderer* box : boxes) {
        // They start the wrong way round, so the first corner sets both.
        Vec2 least(1e9f), most(-1e9f);
        bool hasCornerInside = false;
        for (int corner = 0; corner < 8; ++corner) {
            // The bits of the number choose the sides: corner 5 is 101 in binary and gives (1, 0,
            // 1).
            const Vec3 side(corner & 1, corner >> 1 & 1, corner >> 2);
            const Vec2 at(m_Camera->WorldToViewport(box->GetBounds().Min() + box->GetBounds().Size() * side));
            hasCornerInside |= Rect{0, 0, 1, 1}.Contains(at);
            least = glm::min(least, at);
            most = glm::max(most, at);
        }
        // All eight corners lie past the same edge of the view.
        const bool isBeyond = most.x < 0 || most.y < 0 || least.x > 1 || least.y > 1;
        inside += hasCornerInside;
        beyond += isBeyond;
        // For the rest the corners prove nothing: a large box may cover the view with no corner
        // inside, or pass near an edge of it without touching.
        if (hasCornerInside || isBeyond) {
            EXPECT_EQ(box->IsVisible(), hasCornerInside);
        }
    }
    // Without this the test would also pass if hardly any box had been compared.
    EXPECT_GT(std::min(inside, beyond), 100);
}

TEST_F(RendererTest, NoShaderGetsWhatIsNoNumber)
{
    PropertyBlock block;
    block.Set("_Radius", 2);
    // One bad component is enough, be it in a colour or in a later element of an array. Each
    // refused value leaves the 2 in place and adds one error.
    for (const ShaderValue& bad : {ShaderValue(NAN), ShaderValue(Color(1, NAN, 0, 1)), ShaderValue(Matrix(NAN)),
                                   ShaderValue(std::vector<Vec4>{Vec4(0), Vec4(NAN)})})
        block.Set("_Radius", bad);
    EXPECT_EQ(block.Get("_Radius").To<float>(), 2);
    EXPECT_EQ(std::exchange(m_Errors, {}).size(), 4u);
    // Infinity is a number here and gets through.
    block.Set("_Radius", INFINITY);
    EXPECT_EQ(block.Get("_Radius").To<float>(), INFINITY);
}

TEST_F(RendererTest, AnyCameraOfTheLastFrameMakesItVisible)
{
    Renderer* cube = MakeCube("Cube", {0, 0, 5});
    Camera* blind = (new SceneObject)->Add<Camera>();
    // Every layer except 0, so this camera never finds the cube.
    blind->SetCullingMask(~1);
    EXPECT_FALSE(cube->IsVisible());
    DrawFrame();
    EXPECT_TRUE(cube->IsVisible());
    m_Camera->SetEnabled(false);
    blind->SetEnabled(false);
    // No camera culls in this frame, so only the end of culling can make the cube invisible.
    DrawFrame();
    EXPECT_FALSE(cube->IsVisible());
    // Culling by a camera that misses the cube must not revive its older mark.
    blind->Render();
    EXPECT_FALSE(cube->IsVisible());
}

TEST_F(RendererTest, OwnMaterialsAreCopiedOnceAndBlocksStayApart)
{
    Material* wood = MakeMaterial("Wood");
    Renderer* cube = MakeCube("Cube", {0, 0, 5});
    // The empty slot in the middle must stay empty and keep its place.
    cube->SetSharedMaterials({wood, nullptr, wood});
    const std::vector<Material*> own = cube->Materials();
    EXPECT_NE(own[0], wood);
    EXPECT_EQ(own[1], nullptr);
    EXPECT_EQ(cube->Materials(), own);
    EXPECT_EQ(cube->GetSharedMaterial(), own[0]);

    PropertyBlock block;
    block.Set("_Wet", 1);
    cube->SetProperties(block);
    // The renderer holds a copy of the block, so this change reaches only the slot that is set
    // next.
    block.Set("_Wet", 2);
    cube->SetProperties(block, 2);
    EXPECT_TRUE(cube->Properties(0).IsEmpty());
    EXPECT_THROW(cube->SetProperties(block, 3), std::invalid_argument);
    // Three slots give two draws, since the empty one draws nothing; the second draw is that of
    // slot 2.
    const RenderRecords draws = Only(RenderCommand::Draw, DrawFrame());
    ASSERT_EQ(draws.size(), 2u);
    EXPECT_EQ(draws[0].m_Values.Get("_Wet").To<int>(), 1);
    EXPECT_EQ(draws[1].m_Values.Get("_Wet").To<int>(), 2);
}

TEST_F(RendererTest, AClonesMaterialsAreNotThoseThatItsSourceOwns)
{
    Material* wood = MakeMaterial("Wood");
    MeshRenderer* cube = MakeCube("Cube", {0, 0, 5}, wood);
    // Nothing is owned yet, so the clone shares the material itself.
    EXPECT_EQ(Clone(*cube->GetOwner())->Get<Renderer>()->GetSharedMaterial(), wood);
    cube->GetMaterial()->Set("_Wet", 1);
    auto* copy = Clone(*cube->GetOwner())->Get<Renderer>();
    Material* own = copy->GetSharedMaterial();
    // Comes after the cloning, so it must not reach the clone's copy.
    cube->GetMaterial()->Set("_Wet", 2);
    EXPECT_EQ(own->Get("_Wet").To<int>(), 1);
    // The clone already owns its material, and asking for it makes no further copy.
    EXPECT_EQ(copy->GetMaterial(), own);
}

TEST_F(RendererTest, OwnMaterialsEndWhenNobodyHoldsThemAnyMore)
{
    Renderer* cube = MakeCube("Cube", {0, 0, 5});
    cube->SetSharedMaterials({MakeMaterial("Wood"), MakeMaterial("Iron")});
    // Counted after the two originals exist, so that the differences are copies only.
    const size_t before = Asset::All().size();
    Ref<Material> kept = cube->Materials()[1];
    // Frames pass before the count, so the copies must end by themselves.
    const auto copies = [&] {
        DrawFrame();
        DrawFrame();
        return Asset::All().size() - before;
    };
    EXPECT_EQ(copies(), 2u);
    // The renderer held both copies; now only the one in `kept` has a holder.
    Destroy(cube->GetOwner());
    EXPECT_EQ(copies(), 1u);
    kept = nullptr;
    EXPECT_EQ(copies(), 0u);
}

TEST_F(RendererTest, FilesGiveShadersMeshesAndMaterials)
{
    Asset* shader = Assets::Make(AssetKind::Shader, "file", R"({"Name": "K4V/Leaf", "Passes": ["Main", "OutLine"],
        "Properties": {"_Color": [1, 0, 0, 1], "_MainTex": null, "_Clip": 0.5}})");
    // The name inside the text counts, not the one given to Make.
    EXPECT_EQ(Shader::Find("file"), nullptr);
    auto* material = static_cast<Material*>(
        Assets::Make(AssetKind::Material, "leaf", R"({"Values": {"_Clip": 1}, "Keywords": ["A"]})"));
    // The shader comes after the values. The material's own _Clip of 1 survives, and _Color is
    // taken from the shader.
    material->SetShader(Shader::Find("K4V/Leaf"));
    EXPECT_TRUE(material->Has("_MainTex") && material->HasKeyword("A"));
    EXPECT_EQ(material->Get("_Color").To<Color>(), (Color{1, 0, 0, 1}));
    EXPECT_EQ(material->Get("_Clip").To<float>(), 1);
    EXPECT_EQ(material->FindPass("OutLine"), 1);
    DestroyNow(shader);
    EXPECT_EQ(Shader::Find("K4V/Leaf"), nullptr);

    // The edges (0, 0, 2) and (4, 0, 2) have the cross product (0, 8, 0), so the normal points up.
    // The box runs from 0 to 4 and from 0 to 2, with its centre at (2, 0, 1).
    auto* mesh = static_cast<Mesh*>(Assets::Make(
        AssetKind::Mesh, "tile", R"({"Triangles": [0, 1, 2], "Vertices": [[0, 0, 0], [0, 0, 2], [4, 0, 2]]})"));
    mesh->RecalculateNormals();
    EXPECT_EQ(mesh->GetNormals()[0], Vec3(0, 1, 0));
    EXPECT_EQ(mesh->GetBounds().m_Center, Vec3(2, 0, 1));
    EXPECT_EQ(Mesh::Quad()->GetNormals()[0], Vec3(0, 0, -1));
    EXPECT_THAT(m_Errors, IsEmpty());
}

TEST_F(RendererTest, ADamagedFileGivesNoAsset)
{
    // Each row has a kind, a damaged text and the part that the error has to mention.
    const std::tuple<AssetKind, const char*, const char*> files[] = {
        {AssetKind::Shader, R"({"Name": "Half", "Passes": 3})", "\"Passes\""},
        {AssetKind::Shader, R"({"Properties": {"_Color": "red"}})", "\"Properties\""},
        {AssetKind::Shader, R"({"Queue": 1})", "\"Queue\""},
        {AssetKind::Mesh, R"({"Vertices": [[0, 0, 0]], "Triangles": [0, 0, 1]})", "vertex 1"},
        {AssetKind::Mesh, R"({"Vertices": [[0, 0, 0]], "Uvs": [[0, 0], [1, 1]]})", "2 uvs"},
        {AssetKind::Mesh, R"({"Vertices": )", "cannot be read"},
    };
    for (auto& [kind, text, reason] : files) {
        EXPECT_EQ(Assets::Make(kind, "bad", text), nullptr);
        // Exactly one error for each text, naming the asset and the reason. Taking it out leaves
        // the list empty for the next row.
        EXPECT_THAT(std::exchange(m_Errors, {}), ElementsAre(testing::AllOf(HasSubstr("\"bad\""), HasSubstr(reason))));
    }
    EXPECT_EQ(Shader::Find("bad"), nullptr);
}

TEST_F(RendererTest, TheLightingOfASceneEndsWithIt)
{
    const char* foggy =
        R"({"name": "Light", "components": [{"type": "SceneLighting", "Fog": true, "Lightmaps": [{}, {}]}]})";
    SceneObject *first = ShowTemplate(foggy), *second = ShowTemplate(foggy);
    // The second scene still shows the same lighting, so the end of the first must not switch it
    // off.
    DestroyNow(first);
    EXPECT_TRUE(Lightmaps::GetFog());
    EXPECT_EQ(Lightmaps::GetAll().size(), 2u);
    DestroyNow(second);
    EXPECT_FALSE(Lightmaps::GetFog());
}

TEST_F(RendererTest, ASceneThatComesAndGoesLeavesTheOthersTheirLighting)
{
    ShowTemplate(R"({"components": [{"type": "SceneLighting", "Fog": true, "Lightmaps": [{}, {}]}]})");
    const LightProbe dark(27, 0), bright(27, 1);
    // Changes made by calls belong to the first scene and have to come back with it, not just what
    // its template says.
    Lightmaps::SetProbes({dark, dark}); // as a script may, at night
    Lightmaps::SetFogShape({FogMode::Linear, 0.5f, 1, 2});
    // Held until the end of the test, where probe 1 is expected to be bright.
    const Wish lamp = Lightmaps::Scene()->ChangeProbes({{1, bright}});

    // The newer scene's lighting replaces all of the older one's: no fog and no probes.
    SceneObject* cave = ShowTemplate(R"({"components": [{"type": "SceneLighting", "Lightmaps": [{}]}]})");
    EXPECT_FALSE(Lightmaps::GetFog());
    EXPECT_THAT(Lightmaps::GetProbes(), IsEmpty());
    DestroyNow(cave);
    EXPECT_TRUE(Lightmaps::GetFog());
    EXPECT_EQ(Lightmaps::GetFogShape().m_End, 2);
    EXPECT_EQ(Lightmaps::GetAll().size(), 2u);
    EXPECT_THAT(Lightmaps::GetProbes(), ElementsAre(dark, bright));
}

TEST_F(RendererTest, LightmapsBesideTheScenesKeepTheirPlacesWhileTheyAreHeld)
{
    const auto join = [](Texture* color) { return Lightmaps::Join({color}); };
    auto *red = new Texture(1, 1), *green = new Texture(1, 1), *blue = new Texture(1, 1);
    Lightmaps::SetAll({{Texture::White()}});
    // A lightmap that the scene already has is found at its place and not added again.
    EXPECT_EQ(join(Texture::White()).m_Index, 0);
    auto first = join(red), second = join(green), shared = join(red);
    EXPECT_EQ(first.m_Index, 1);
    EXPECT_EQ(shared.m_Index, 1);
    // Red has another holder and stays.
    first = {};
    EXPECT_EQ(Lightmaps::GetAll().at(1).m_Color, red);
    // Now red has none, but green must stay at 2, because renderers refer to lightmaps by index.
    // Place 1 becomes a gap.
    shared = {};
    EXPECT_EQ(Lightmaps::GetAll().at(2).m_Color, green);
    // The gap is filled before the list grows.
    const auto third = join(blue);
    EXPECT_EQ(third.m_Index, 1);
    // The last place is free and falls away, which leaves white and blue.
    second = {};
    EXPECT_EQ(Lightmaps::GetAll().size(), 2u);
}

} // namespace
} // namespace tessel
