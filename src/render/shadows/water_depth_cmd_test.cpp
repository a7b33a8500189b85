/*
 * Checks which renderers the water's depth pass draws, through the commands recorded in a frame of
 * the yard. Lua scripts choose the targets, distance and layer narrow them down, and the texture
 * must go back exactly once.
 */
#include "engine/device/facts.h"
#include "src/render/shadows/shadows_test_base.h"

using namespace tessel;

namespace {

class WaterDepthTest : public ShadowsTest {
protected:
    // Draws a frame and joins the subjects in drawing order, each followed by a space, so an empty
    // text means that nothing was drawn.
    static std::string Shores()
    {
        std::string names;
        for (const RenderRecord& draw : Only(RenderCommand::Draw, Drawn("RenderTargetDepth")))
            names += draw.m_Subject + " ";
        return names;
    }
};

TEST_F(WaterDepthTest, ScriptsChooseWhatIsDrawn)
{
    EnterYard();
    EXPECT_EQ(Briefs(Drawn("RenderTargetDepth")),
              (Texts{"SetTarget -> WaterDepth", "ClearTarget -> WaterDepth", "SetGlobal tessel_LightShadowBias",
                     "SetView", "SetProjection", "Draw Bank -> WaterDepth with K4V/Scene/Standard pass 2"}));
    EXPECT_EQ(Shader::GetGlobal("_WaterDepthTex").To<Texture*>()->GetWidth(), 256);
    // The hero is added twice to show that he is drawn once, and the stone lies on a layer that is
    // not collected.
    Run(R"(water, stone, body = find('Pond'):Get('WaterDepthCmd'), find('Stone'), find('Hero/hero_body')
           body.Active, stone.Layer = false, 5
           for _, target in ipairs { find('Hero'), find('Hero'), stone } do water:AddTarget(target) end
           water:AddTarget(nil)
           water:RemoveTarget(find('Pond/Bank')))");
    EXPECT_EQ(Shores(), "Bank ");
    Run("water:UpdateAllRender() body.Active = true");
    EXPECT_EQ(Shores(), "hero_body "); // veil and cloak have no such pass
    // The call by hand adds one pass to that of the next frame, hence the name twice; nil adds
    // nothing.
    Run("water:RenderTargetDepth(find('YardCamera'):Get('Camera')) water:RenderTargetDepth(nil)");
    EXPECT_EQ(Shores(), "hero_body hero_body ");
    DestroyNow(Scenes::Find("Hero"));
    EXPECT_EQ(Shores(), "");

    const int taken = RenderTexture::TakenCount();
    // The second OnDestroy must not give the texture back again: the count falls by one only.
    Run("water:OnDestroy() water:OnDestroy() stone.Layer = 0 water:UpdateAllRender()");
    EXPECT_EQ(RenderTexture::TakenCount(), taken - 1);
    EXPECT_EQ(Shores(), "");
}

TEST_F(WaterDepthTest, AtTheVeryDistanceARendererIsDrawnOnlyWithOthers)
{
    EnterYard();
    // Puts Bank at exactly the default distance of 200; z = 191 below is one unit too far.
    Move("Pond", {0, 1, 190});
    EXPECT_EQ(Shores(), "");
    Run("water = find('Pond'):Get('WaterDepthCmd') water:AddTarget(find('Stone')) water:UpdateAllRender()");
    EXPECT_EQ(Shores(), "Bank Stone ");
    Move("Pond", {0, 1, 191});
    EXPECT_EQ(Shores(), "Stone ");
    Run("water.Enabled = false");
    EXPECT_EQ(Shores(), "");
}

TEST_F(WaterDepthTest, APhoneWithoutDepthTexturesDoesNotGetThePassOnItsScreen)
{
    Facts::Now().SystemInfo.RenderTextureFormats = {int(RenderTextureFormat::R16)};
    EnterYard();
    // Even without a depth format, the clear has to hit the water's own texture, or it would wipe
    // the screen.
    EXPECT_EQ(Only(RenderCommand::ClearTarget, Drawn("RenderTargetDepth")).at(0).m_Target.m_Name, "WaterDepth");
}

} // namespace
