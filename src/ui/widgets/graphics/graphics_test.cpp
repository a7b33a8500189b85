/*
 * Checks the disc, the mesh and raw image that take shader values, and the round picture loader on
 * real screens. A test builds its objects from a template, drives them through scripts or direct
 * calls, and reads back vertices, materials or logged complaints. Where a component works before a
 * canvas render, a frame has to run between the change and the check.
 */
#include "src/ui/widgets/graphics/ui_circle_mask.h"
#include "src/ui/widgets/graphics/ui_circle_mask_loader.h"
#include "src/ui/widgets/graphics/ui_mesh.h"
#include "src/ui/widgets/widgets_test_base.h"

using namespace tessel;
using testing::HasSubstr;

namespace {

TEST_F(WidgetsTest, ADiscTouchesTheEdgesOfItsRectangle)
{
    // The thickness of 99 is more than the disc of 80 allows, so the change of rectangle has to
    // cut it to 80 / 2 = 40.
    Show(
        R"({ "name": "Disc", "rect": { "SizeDelta": [80, 80] }, "components": [ { "type": "UICircleMask", "thickness": 99 } ] },
            { "name": "Catcher", "rect": {}, "components": [ { "type": "EmptyImage" }, { "type": "UIEffect" } ] })");
    auto& disc = Get<UICircleMask>("Disc");
    // 36 segments by default, and one more quad, the first, which has no area.
    ASSERT_EQ(disc.GetVertices().QuadCount(), 37);
    EXPECT_NEAR(disc.GetVertices().GetQuad(9)[1].m_Position.y, -40, 1e-3); // a quarter on: at the bottom
    // Quad 18 of 36 is half way round, at x = 40 on the right edge: 40 / 80 + 0.5 = 1.
    EXPECT_NEAR(disc.GetVertices().GetQuad(18)[1].m_Uv[0].x, 1, 1e-5);
    EXPECT_EQ(disc.thickness, 40);
    EXPECT_EQ(Get<Graphic>("Catcher").GetVertices().Count(), 0);
    // No segments is out of range: the disc complains and leaves its vertices empty instead of
    // dividing by 0.
    Run("at('Disc', 'UICircleMask').segments = 0");
    Engine::RunFrame();
    EXPECT_EQ(disc.GetVertices().Count(), 0);
    EXPECT_THAT(TakeComplaints(), HasSubstr("\"Disc\": needs"));
}

TEST_F(WidgetsTest, MeshesAndRawImagesGetTheirShaderValues)
{
    // Two floats go to one property, where the later write, 6, has to win. The integer has a value
    // but no name, so it goes nowhere.
    const std::string values = R"({ "type": "UIMaterialProperty", "m_Float_1": 1, "m_Float_1_p": "_Glow",
        "m_Float_6": 6, "m_Float_6_p": "_Glow", "m_Color_2": [1, 0, 0, 1], "m_Color_2_p": "_Rim", "m_Int_1": 4 })";
    Show(
        R"({ "name": "Gem", "active": false, "rect": {}, "components": [ { "type": "MeshFilter" }, { "type": "MeshRenderer" }, { "type": "UIMesh" }, )" +
        values +
        R"( ] }, { "name": "Flag", "rect": {}, "components": [ { "type": "RawImage" }, { "type": "UIRawImage" }, )" +
        values + "]}");
    const Ref<Material> shared = new Material, flag = new Material;
    const Ref<Mesh> mesh = new Mesh;
    Get<MeshRenderer>("Gem").SetSharedMaterials({shared});
    Get<MeshFilter>("Gem").SetMesh(mesh.Get());
    Get<RawImage>("Flag").SetMaterial(flag.Get());
    // A UIMesh does not look for values on its object and must be handed them; the UIRawImage
    // finds its own when it is enabled.
    Run("at('Gem', 'UIMesh'):SetUIMaterialProperty(at('Gem', 'UIMaterialProperty'))");
    At(m_Screen, "Gem")->SetActive(true);
    Engine::RunFrame();
    const Graphic::Shown& shown = Get<UIMesh>("Gem").GetShown();
    EXPECT_EQ(shown.m_Mesh, mesh);
    EXPECT_EQ(shown.m_Material->Get("_Glow").To<float>(), 6);
    // The values went into the renderer's own material, not into the shared one.
    EXPECT_FALSE(shared->Has("_Glow"));
    EXPECT_FALSE(Get<MeshRenderer>("Gem").GetEnabled());
    EXPECT_EQ(flag->Get("_Rim").To<Color>(), Color(1, 0, 0, 1));
    const size_t listeners = Canvas::s_BeforeRender.Count();
    m_Screen->SetActive(false);
    // One registration for the class of Gem and one for that of Flag: both lists are empty now.
    EXPECT_EQ(Canvas::s_BeforeRender.Count(), listeners - 2);
}

TEST_F(WidgetsTest, ARoundPictureComesAndGoesWithItsLoads)
{
    const char* picture = R"({ "Values": { "_MainTex": { "asset": "ui_glow.png" } } })";
    PlaceTemplates({{"face.mat", picture}, {"other.mat", picture}});
    Show(
        R"({ "name": "Face", "rect": {}, "components": [ { "type": "RawImage" }, { "type": "UICircleMaskLoader", "softFactor": 0.5 } ] })");
    const auto shown = [&] { return Get<RawImage>("Face").GetMaterial(); };
    Run("face = at('Face', 'UICircleMaskLoader') face:Load('face') face:Load('face')");
    const Ref<Material> first = shown();
    ASSERT_TRUE(first && first->GetMainTexture());
    EXPECT_EQ(first->Get("_SoftFactor").To<float>(), 0.5f);
    // InitImage finds its picture shown already and does nothing; an empty name is refused before
    // anything is released. So the material stays the same.
    Run("face:InitImage() face:Load('')");
    EXPECT_EQ(shown(), first.Get());
    EXPECT_THAT(TakeComplaints(), HasSubstr("A name is null"));
    Run("face:DestoryLastImage()");
    EXPECT_FALSE(shown());
    Run("face:LoadImage('face')");
    EXPECT_TRUE(shown());
    // A name that failed is not kept as shown, so the second attempt tries again and complains
    // again.
    for (int attempt = 0; attempt < 2; ++attempt) {
        Run("face:LoadImage('nobody')");
        EXPECT_THAT(TakeComplaints(), HasSubstr("UICircleMaskLoader main texture not found: nobody"));
    }
    Run("face:LoadImage('face')");
    // While the screen is inactive the clones are not created yet, and so still wait to load what
    // their source showed.
    m_Screen->SetActive(false);
    SceneObject* clone = Clone(*At(m_Screen, "Face"), m_Screen->GetTransform());
    const SceneObject* next = Clone(*clone, m_Screen->GetTransform()); // which nobody has shown yet, either
    // A load that comes before OnCreate must last: it drops the name taken from the source, which
    // would otherwise be loaded over it.
    clone->Get<UICircleMaskLoader>()->LoadImage("other");
    m_Screen->SetActive(true);
    EXPECT_EQ(clone->Get<UICircleMaskLoader>()->MainTexture, "other");
    // The name came down through a clone that had shown nothing itself, and led to a material of
    // its own.
    EXPECT_NE(next->Get<RawImage>()->GetMaterial(), shown());
    DestroyNow(m_Screen);
    ExpectEmpty();
}

} // namespace
