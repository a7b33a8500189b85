/*
 * Checks the outline by the render commands recorded in a frame. The fixture packs a few assets,
 * shows a prefab that carries the component and hands it to the scripts as o. Two helpers pick the
 * records of one list each, that of the mask or that of the line. Each call of a helper draws a
 * new frame, so a test changes something and calls again to see the effect.
 */
#include "engine/testing/render_test_base.h"
#include "src/effects/effects_test_base.h"
#include "src/ui/core/models/ui_3d_module.h"

using namespace tessel;
using testing::ElementsAre, testing::IsEmpty;

namespace {

class OutlineTest : public EffectsTest {
protected:
    OutlineTest()
    {
        // The materials stand for the branches of RecordSlot: hair has both the outline pass and
        // "_Clip", leaf has "_Clip" alone, and skin has the pass without "_Clip".
        std::vector<SourceFile> files = {
            {"lined.shader", R"({ "Name": "Lined", "Passes": ["Main", "OutLine"] })"},
            {"hair.mat", R"({ "Shader": { "asset": "lined.shader" }, "Values": { "_Clip": 0.25 } })"},
            {"leaf.mat", R"({ "Values": { "_Clip": 0.5, "_CullMode": 2, "_MainTex": { "asset": "sun.png" } } })"},
            {"skin.mat",
             R"({ "Shader": { "asset": "lined.shader" }, "Values": { "_CullMode": 0, "_Albedo": { "asset": "moon.png" } } })"},
            {"bones.mesh", "{}"},
            {"one.skeleton",
             R"({ "Pieces": [{ "Mesh": { "asset": "bones.mesh" }, "Material": { "asset": "sun.mat" } }] })"},
            {"two.skeleton", R"({ "Pieces": [{ "Mesh": { "asset": "bones.mesh" }, "Material": { "asset": "moon.mat" } },
                { "Mesh": { "asset": "bones.mesh" } }, { "Mesh": { "asset": "bones.mesh" }, "Material": { "asset": "sun.mat" } }] })"},
            {"hero.prefab",
             R"({ "components": [{ "type": "OutlineComponent", "downSample": 1, "blurNum": 1, "cutoff": 0.75 }],
              "children": [
                { "name": "Body", "components": [{ "type": "SkinnedRenderer", "SharedMaterials":
                  [null, { "asset": "leaf.mat" }, { "asset": "hair.mat" }, { "asset": "skin.mat" }] }] },
                { "name": "Dust", "components": [{ "type": "ParticleRenderer", "SharedMaterials": [{ "asset": "leaf.mat" }] }] },
                { "rect": {}, "components": [{ "type": "SkeletonGraphic", "Data": { "asset": "one.skeleton" } }] },
                { "rect": {}, "components": [{ "type": "SkeletonMultiGraphic", "Data": { "asset": "two.skeleton" } }] }] })"}};
        AddPictures(files, {"sun", "moon"});
        PackWithShaders(files);
        m_Hero = Show("hero");
        Run("o = hero:Get('OutlineComponent')");
    }
    static Texts Silhouettes() // of one frame: sub-mesh, pass, picture, cut-off, culling, keywords
    {
        Texts texts;
        for (const RenderRecord& draw : Only(RenderCommand::Draw, OfList("OutlineComponent", DrawFrame())))
            texts.push_back(
                Format("{0} {1} {2} {3} {4}{5}", draw.m_SubMesh, draw.m_Pass, NameOf(draw.m_Values.Get("_MainTex")),
                       NumberText(draw.m_Values.Get("_Cutoff").To<float>()), draw.m_Values.Get("_CullMode").To<int>(),
                       draw.m_Keywords.contains("K4V_ALPHA_CUTOFF") ? " clips" : ""));
        return texts;
    }
    static RenderRecords Blits() { return Only(RenderCommand::Blit, OfList("OutlineDraw", DrawFrame())); }

    // Initialised before the body of the constructor runs, so the hero finds a main camera when it
    // is shown.
    Camera* m_Camera = MakeMainCamera();
    SceneObject* m_Hero;
};

TEST_F(OutlineTest, EachSlotAndSkeletonIsCutByItsOwnPicture)
{
    // Sub-mesh 0 has no material and is missing. Leaf turns its culling of 2 into 3 - 2 = 1, hair
    // draws with its own pass 1, and skin takes the component's cut-off of 0.75. The particles of
    // Dust are left out. Of the three pieces of the last skeleton the middle one has no material,
    // which leaves two draws.
    EXPECT_THAT(Silhouettes(), ElementsAre("1 0 sun 0.5 1 clips", "2 1 - 0 0", "3 0 moon 0.75 0", "0 0 sun 0 0",
                                           "0 0 moon 0 0", "0 0 sun 0 0"));
    DestroyNow(At(m_Hero, "Body"));
    MakeCube("Sword", {0, 0, 0}, MakeMaterial("Plain"))->GetTransform()->SetParent(At(m_Hero, "Dust")->GetTransform());
    // The three draws of Body are gone without a new gathering, as its handle is empty, but Sword
    // stays unknown until SetDirty.
    EXPECT_EQ(Silhouettes().size(), 3u);
    Run("o:SetDirty()");
    EXPECT_EQ(Silhouettes().size(), 4u);
    // Sword stands below Dust and is hidden with it, which needs no SetDirty.
    At(m_Hero, "Dust")->SetActive(false);
    EXPECT_EQ(Silhouettes().size(), 3u);
}

TEST_F(OutlineTest, TheLineIsLaidOverTheImageOfItsCameraAlone)
{
    // A second camera without the main tag; that just five blits follow shows that it gets no
    // line.
    m_Lua->SetGlobal("side", (new SceneObject("Side"))->Add<Camera>());
    Run("o.outlineSize = 3 o.blendType = BlendType.Blend");
    const RenderRecords blits = Blits();
    const std::string with = " with Hidden/K4V/OutLine-EF pass ";
    ASSERT_THAT(Briefs(blits),
                ElementsAre("Blit CameraImage -> _K4VScreenCopyTexture", "Blit OutlineMask -> _TempTarget1",
                            "Blit _TempTarget1 -> _TempTarget2" + with + "1",
                            "Blit _TempTarget2 -> _TempTarget1" + with + "2",
                            "Blit _K4VScreenCopyTexture -> CameraImage" + with + "3"));
    EXPECT_EQ(blits[0].m_Target.m_Format, RenderTextureFormat::Rgb111110Float);
    // The width of 1920 halved once, as downSample is 1 in the prefab.
    EXPECT_EQ(blits[1].m_Target.m_Width, 960);
    EXPECT_EQ(blits[4].m_Values.Get("_OutLineSize").To<float>(), 3);
    EXPECT_EQ(NameOf(blits[4].m_Values.Get("_OutLineTex")), "OutlineMask");
    EXPECT_THAT(blits[4].m_Keywords, ElementsAre("K4V_OT_BLEND"));
    // After the frame the list is off the camera again.
    EXPECT_THAT(m_Camera->Commands(CameraEvent::AfterForwardAlpha), IsEmpty());

    DestroyNow(m_Camera->GetOwner());
    MakeMainCamera(); // of the next scene
    EXPECT_EQ(Blits().at(0).m_Source.m_Name, "CameraImage");

    m_Hero->GetTransform()->SetParent((new SceneObject)->Add<UI3DModuleBase>()->GetTransform());
    EXPECT_THAT(Blits(), IsEmpty()); // that camera sees nobody in a 3D view
    // The custom camera counts although the hero stands in a 3D view. Halving 99 times ends at a
    // width of 1, not 0.
    Run("o.m_CustomCamera = side o.downSample = 99");
    const RenderRecords moved = Blits();
    ASSERT_EQ(moved.size(), 5u);
    EXPECT_EQ(moved[0].m_Camera + " " + moved[0].m_Source.m_Name, "Side CameraImage");
    EXPECT_EQ(moved[1].m_Target.m_Width, 1);
    // In the scripts 0/0 is NaN. The last one sets the intensity back to 1, so that the alpha of 0
    // alone stops the line.
    for (const char* script :
         {"o.intensity = 0", "o.intensity = 0/0", "o.intensity = 1 o.outlinColor = Color.New(1, 1, 1, 0)"}) {
        Run(script);
        EXPECT_THAT(Blits(), IsEmpty()) << script;
    }
}

} // namespace
