/*
 * Checks the shader table against the real bundle, the fallback that separates Find from
 * FindFromBundle, and the small helpers that scripts call. Scripts run through Run, and what was
 * logged is taken with TakeComplaints, which the tests compare as text.
 */
#include "src/render/shaders/graphic_utli.h"

#include "src/render/render_client_test_base.h"

namespace {

using GraphicUtliTest = RenderClientTest;

TEST_F(GraphicUtliTest, EveryRegisteredShaderLoadsUnderItsName)
{
    Start();
    Run("GraphicUtli.Test()");
    const auto lines = tessel::Split(TakeComplaints(), '\n'); // error lines would stand between them
    // The split leaves an empty piece after the last line break, hence the one on top of 61. A set
    // drops repeats, so two rows with one name, or two lines of "Null", would make the count too
    // small.
    ASSERT_EQ(std::set(lines.begin(), lines.end()).size(), 61u + 1);
    for (size_t i = 0; i < 61; ++i)
        EXPECT_EQ(GraphicUtli::FindFromBundle(std::string(lines[i]))->GetName(), lines[i]);
    EXPECT_EQ(Run("return GraphicUtli.ShaderNameToAssetName('K4V/Actor/MainWithSelect1')"),
              "K4V-Actor-MainWithSelect 1.shader");
    EXPECT_EQ(Run("return GraphicUtli.ShaderNameToAssetName('k4v/ui/artfont') == nil"), "true");
}

TEST_F(GraphicUtliTest, OnlyFindFallsBackOnTheEngine)
{
    // Puts other content in the place of one registered file, so that K4V/UI/Alpha is in the table
    // and yet does not load.
    Start({{"bundles/k4v_shader/ui/K4V-UI-Alpha.shader", R"({"Passes": 1})"}});
    for (const char* name :
         {"Hidden/gpu", "Unlit/Texture", "Hidden/K4V/LightRange-EF", "Hidden/Post FX/Builtin Debug Views"}) {
        EXPECT_EQ(GraphicUtli::FindFromBundle(name), nullptr);
        ASSERT_NE(GraphicUtli::Find(name), nullptr);
        // The text holds the line from Find alone, which also proves that FindFromBundle logged
        // nothing just before.
        EXPECT_EQ(TakeComplaints(), " [GraphicUtli] Load null shader ,try shader.find  " + std::string(name) + "\n");
    }
    EXPECT_EQ(Run("return GraphicUtli.Find('K4V/UI/Alpha') == nil and GraphicUtli.FindFromBundle(nil) == nil"), "true");
    EXPECT_THAT(TakeComplaints(), testing::HasSubstr("Load null shader"));
}

TEST_F(GraphicUtliTest, ScriptsGiveBackAndDestroy)
{
    Start();
    Run(R"(GraphicUtli.New()
           assert(not GraphicUtli.isSceneCamera(SceneObject.New():Add('Camera')))
           GraphicUtli.ReleaseTempRT(RenderTexture.Take({Width = 4, Height = 4}))
           GraphicUtli.ReleaseTempRT(nil)
           material = Material.New(GraphicUtli.Find('K4V/UI/Alpha'))
           GraphicUtli.DestoryObject(material)
           GraphicUtli.DestoryObject(nil))");
    // Destruction is looked at after a frame has run, not straight after the call.
    Frames(1);
    EXPECT_EQ(Run("return IsDestroyed(material)"), "true");
    EXPECT_EQ(tessel::RenderTexture::TakenCount(), 0);
    EXPECT_EQ(TakeComplaints(), "");
}

} // namespace
