/*
 * Builds a small scene from text, with a sun, a floor and one setting, and reads the published
 * globals and keywords back from the shader class. One test covers creation and destruction, the
 * other changes made from a script.
 */
#include "src/render/shaders/k4v_render_setting.h"

#include "engine/lua/lua_state.h"
#include "engine/render/shader.h"
#include "engine/scene/template.h"
#include "src/render/register.h"
#include "src/resource/load_test_base.h"

using namespace tessel;

namespace {

class RenderSettingTest : public LoadTest {
protected:
    RenderSettingTest()
    {
        RegisterRenderQuality();
        // The sun is turned by 90 degrees about the up axis, so its forward axis is (1, 0, 0). The
        // floor is moved but not turned: it faces up, looks along (0, 0, 1) and serves as the
        // camera position too.
        Template* scene = Template::FromText("scene", R"({ "components": [{ "type": "K4VRenderSetting",
            "CustomLight": { "ref": "Sun", "type": "Transform" }, "ShadowPlane": { "ref": "Floor", "type": "Transform" },
            "CameraPostion": { "ref": "Floor", "type": "Transform" }, "EnableHighFog": true, "SpecularBake": true,
            "BackIntensity": 0.25, "EnableCellClip": true, "ClipParam": [1, 5, 2, 6] }],
            "children": [{ "name": "Sun", "transform": { "LocalEuler": [0, 90, 0] } },
                         { "name": "Floor", "transform": { "LocalPosition": [7, 2, 0] } }] })");
        m_Setting = Clone(*scene->Root())->Get<K4VRenderSetting>();
        m_Lua.ExportAll();
        m_Lua.SetGlobal("setting", m_Setting);
    }
    // Allows a small distance, because directions that come out of a rotation are not exact in
    // floating point.
    static bool Is(const char* global, Vec4 expected)
    {
        return glm::distance(Shader::GetGlobal(global).To<Vec4>(), expected) < 1e-5f;
    }

    K4VRenderSetting* m_Setting;
    LuaState m_Lua;
};

TEST_F(RenderSettingTest, PublishesWhenItIsCreatedAndTakesItsKeywordsAlong)
{
    EXPECT_TRUE(Is("_K4V_CustomLightDir", {1, 0, 0, 1}));
    // No CustomShadow is set, so the shadow direction is that of the sun.
    EXPECT_TRUE(Is("_K4V_CustomShadowDir", {1, 0, 0, 1}));
    EXPECT_TRUE(Is("_K4V_ShowdowPlaneParam", {0, 1, 0, -2}));
    EXPECT_TRUE(Is("K4V_WorldSpaceCameraPos", {7, 2, 0, 0}));
    // FogStart and FogEnd keep their defaults: the depth is -10 + 1 = -9, so -1 / -9 and -10 / -9.
    EXPECT_TRUE(Is("k4v_FogParams", {1 / 9.f, 10 / 9.f, 0, 0}));
    // The second and fourth numbers of ClipParam arrive negated.
    EXPECT_TRUE(Is("_K4VGZ_ClipParams", {1, -5, 2, -6}));
    EXPECT_EQ(Shader::GetGlobal("_BackIntensity").To<float>(), 0.75f);
    EXPECT_EQ(Shader::GetKeywords(), (Keywords{"K4V_HIGH_FOG", "K4V_SPE_BAKE", "_CELL_CLIP"}));
    DestroyNow(m_Setting->GetOwner());
    EXPECT_THAT(Shader::GetKeywords(), testing::IsEmpty());
    EXPECT_EQ(TakeComplaints(), "");
}

TEST_F(RenderSettingTest, ScriptsChangeItAndKeepPresets)
{
    // The first save finds no CustomShadow and leaves the default, whose y is 1; after the
    // assignment the floor's forward axis is saved, whose z is 1. Setting FogEnd to FogStart makes
    // the depth 0, which keeps the fog off.
    m_Lua.Run(R"(
        setting:SaveCustomShadowForwardForIntro() -- there is none yet
        setting.CustomShadow = setting.ShadowPlane
        setting:SaveCustomShadowForwardForBattle()
        setting:SaveCustomLightForwardForIntro()
        setting:SaveCustomLightForwardForBattle()
        assert(setting.CustomShadowForwardIntro.y == 1 and setting.CustomShadowForwardBattle.z == 1)
        assert(setting.CustomLightForwardIntro.x > 0.99 and setting.CustomLightForwardBattle.x > 0.99)
        setting.FogEnd, setting.EnableCellClip, setting.SpecularBake = setting.FogStart, false, false
        for _ = 1, 2 do setting:UpdateGlobalParam() end)",
              "=test");
    EXPECT_TRUE(Is("_K4V_CustomShadowDir", {0, 0, 1, 1}));
    EXPECT_TRUE(Is("k4v_FogParams", {1 / 9.f, 10 / 9.f, 0, 0})); // as they were
    EXPECT_THAT(Shader::GetKeywords(), testing::IsEmpty());
    // The pattern has to match the whole text and allows one line, so the second update must not
    // repeat the warning.
    EXPECT_THAT(TakeComplaints(), testing::MatchesRegex("[^\n]*FogStart and FogEnd[^\n]*\n"));
}

} // namespace
