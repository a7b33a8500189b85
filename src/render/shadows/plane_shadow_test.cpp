/*
 * Renders single frames and compares the commands recorded under "PlaneShadowCast" with what the
 * state of the casters calls for. Each Drawn() renders a frame of its own, so a change made before
 * it shows in its result, and the keyword has to be read after it. An error that a test provokes
 * must be fetched with TakeComplaints(), or the fixture fails at its end.
 */
#include "src/render/shadows/plane_shadow.h"

#include "src/render/shadows/shadows_test_base.h"

using namespace tessel;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

using PlaneShadowTest = ShadowsTest;

TEST_F(PlaneShadowTest, DrawsAndBlursBeforeTheOpaque)
{
    EnterYard();
    // Neither new cube may appear among the draws: this one's material lacks the pass, and the
    // next one, with a fitting material, is hidden later.
    MakeCube("Unseen", {0, 0, -50}, MakeMaterial("NoSuchPass"))->GetTransform()->SetParent(The<Transform>("Stone"));
    Transform* hidden = MakeCube("Hidden", {-3, 0, 0}, The<Renderer>("Stone")->GetSharedMaterial())->GetTransform();
    hidden->SetParent(The<Transform>("Stone"));
    PropertyBlock tint;
    tint.Set("_Tint", 3);
    The<Renderer>("Stone")->SetProperties(tint, 0);
    // The known renderers are all alive, so without this the two cubes would not be looked for.
    The<PlaneShadowComponent>("Stone")->SetDirty();
    DrawFrame();
    hidden->GetOwner()->SetActive(false); // after the casters were collected
    const RenderRecords list = Drawn("PlaneShadowCast");
    ASSERT_EQ(Briefs(list), (Texts{"TakeTexture -> _K4V_PlaneShadowMapTex", "SetTarget -> _K4V_PlaneShadowMapTex",
                                   "ClearTarget -> _K4V_PlaneShadowMapTex",
                                   "Draw Stone -> _K4V_PlaneShadowMapTex with K4V/Scene/Standard pass 1",
                                   "TakeTexture -> _TempBlurTex",
                                   "Blit _K4V_PlaneShadowMapTex -> _TempBlurTex with K4V/UI/K4VUIBlur pass 0",
                                   "Blit _TempBlurTex -> _K4V_PlaneShadowMapTex with K4V/UI/K4VUIBlur pass 1",
                                   "GiveBack _TempBlurTex", "GiveBack _K4V_PlaneShadowMapTex"}));
    EXPECT_EQ(list[2].m_Value.To<Color>(), Color::White());
    EXPECT_EQ(list[4].m_Target.m_Width * 2, list[0].m_Target.m_Width);
    const RenderRecord& draw = list[3];
    EXPECT_EQ(draw.m_Event, CameraEvent::BeforeForwardOpaque);
    EXPECT_TRUE(draw.m_GlobalKeywords.contains("PLANESHADOW"));
    EXPECT_EQ(draw.m_Values.Get("_PlaneShadowPosition").To<Vec4>(), Vec4(0, -0.25f, 0, 0));
    EXPECT_EQ(draw.m_Values.Get("_PlaneShadowNormal").To<Vec4>(), Vec4(0, 1, 0, 0));
    EXPECT_EQ(draw.m_Values.Get("_Tint").To<int>(), 3);

    // Effects write into the block of the whole renderer, long after the plane has gone into its slots.
    Run("find('Stone'):Get('Renderer'):SetProperties { _TimeScale = 2, _Tint = 9 }");
    const PropertyBlock later = Drawn("PlaneShadowCast").at(3).m_Values;
    EXPECT_EQ(later.Get("_TimeScale").To<int>(), 2);
    // The slot's own 3 wins over the 9 of the whole renderer, while _TimeScale, which the slot
    // lacks, comes through.
    EXPECT_EQ(later.Get("_Tint").To<int>(), 3);

    // With its plane gone, the component falls back on its own position.
    DestroyNow(Scenes::Find("Ground"));
    EXPECT_EQ(Drawn("PlaneShadowCast").at(3).m_Values.Get("_PlaneShadowPosition").To<Vec4>(), Vec4(-3, 0, 0, 0));
}

TEST_F(PlaneShadowTest, TheKeywordFollowsTheCasters)
{
    EnterYard();
    auto casts = [] {
        const bool drew = !Drawn("PlaneShadowCast").empty();
        EXPECT_EQ(Shader::HasKeyword("PLANESHADOW"), drew);
        return drew;
    };
    // Each step reverses the result of the one before, so a keyword left from the last frame would
    // show.
    for (auto [z, expected] : {std::pair{25.0f, false}, {15.0f, true}, {-15.0f, false}, {0.0f, true}}) {
        Move("Stone", {0, 0, z});
        EXPECT_EQ(casts(), expected) << z;
    }
    The<PlaneShadowComponent>("Stone")->SetEnabled(false);
    EXPECT_FALSE(casts());
    The<PlaneShadowComponent>("Stone")->SetEnabled(true);
    EXPECT_TRUE(casts());
}

TEST_F(PlaneShadowTest, AnotherModelInThePlaceOfOneCastsToo)
{
    EnterYard();
    const auto add = [](const char* name) {
        Renderer* model = MakeCube(name, {0, 0, 0}, The<Renderer>("Stone")->GetSharedMaterial());
        model->GetTransform()->SetParent(The<Transform>("Stone"));
        return model->GetOwner();
    };
    SceneObject *first = add("First"), *hat = add("Hat");
    The<PlaneShadowComponent>("Stone")->SetDirty();
    DrawFrame();
    hat->SetActive(false); // for now
    // Leaves a dead entry among the known renderers, which makes the component look for newcomers
    // each frame.
    DestroyNow(first);
    DrawFrame(); // it is still being loaded
    add("Second");
    DrawFrame();
    hat->SetActive(true);
    // The stone, the hat and the second model. The hat was hidden when the list was rebuilt, so a
    // search that passed over hidden renderers would give 2.
    EXPECT_EQ(Only(RenderCommand::Draw, Drawn("PlaneShadowCast")).size(), 3u);
}

TEST_F(PlaneShadowTest, ABrokenMaterialIsMadeFromTheShader)
{
    // The file is there but yields no material, which leads to the fallback.
    EnterYard({{"bundles/k4v_shader/scene/PlaneShadowRender.mat", "[]"}});
    EXPECT_THAT(TakeComplaints(), HasSubstr("平面软阴影材质 PlaneShadowRender.mat 加载失败，从shader中生成"));
    EXPECT_EQ(Only(RenderCommand::Blit, Drawn("PlaneShadowCast")).at(1).m_Shader, "K4V/UI/K4VUIBlur");
}

TEST_F(PlaneShadowTest, WithoutResourcesNothingIsDrawn)
{
    // Without EnterYard() the blur's material is not loaded, so m_blurMat stays empty and no list
    // is attached to the camera.
    MakeMainCamera();
    MakeCube("Stone", {0, 0, 5})->GetOwner()->Add<PlaneShadowComponent>();
    EXPECT_THAT(Drawn("PlaneShadowCast"), IsEmpty());
    EXPECT_THAT(TakeComplaints(), HasSubstr("没有加载到 PlaneShadowRender.mat "));
}

} // namespace
