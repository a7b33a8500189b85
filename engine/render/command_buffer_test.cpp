/*
 * Checks command lists, temporary textures, culling events and script errors through what they
 * leave behind. A typical test records commands, runs them with ExecuteNow, a camera's Render or a
 * whole DrawFrame, and compares the render records and collected errors with the expected ones.
 * Globals, keywords and the number of taken textures are read directly from Shader and
 * RenderTexture. The last test stops the engine and looks for leftovers in that shared state.
 */
#include "engine/device/facts.h"
#include "engine/lua/lua_state.h"
#include "engine/render/lightmaps.h"
#include "engine/render/pooled_texture.h"
#include "engine/render/quality.h"
#include "engine/testing/render_test_base.h"

#include <gmock/gmock.h>

namespace tessel {
namespace {

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;
using CommandTest = RenderTest;

TEST_F(CommandTest, AListRunsWithTheMaterialOfTheMomentAndTheBlockOfItsRecording)
{
    Material* blur = MakeMaterial("Blur");
    CommandBuffer list("Capture");
    list.TakeTexture("Half", {64, 32});
    PropertyBlock block;
    // The block is changed again after the first blit was recorded; that blit must still show 1,
    // the value at its recording.
    block.Set("_Size", 1);
    list.Blit(RenderTarget::Camera(), "Half", blur, 0, block);
    block.Set("_Size", 2);
    list.SetKeyword("LATE", true);
    // This blit has no block, so it shows the material's own _Size at the time of the run, which
    // is 9. The target is named by its property id here, not by its text.
    list.Blit(Shader::PropertyId("Half"), RenderTarget::Camera(), blur, 1);
    list.GiveBack("Half");
    // Recording alone must not touch the global keywords.
    EXPECT_FALSE(Shader::HasKeyword("LATE"));
    m_Camera->AddCommands(CameraEvent::AfterForwardAlpha, &list);
    m_Camera->AddCommands(CameraEvent::AfterForwardAlpha, &list);
    blur->Set("_Size", 9);
    blur->SetKeyword("WIDE", true);

    const RenderRecords blits = Only(RenderCommand::Blit, DrawFrame());
    // Records hold copies of the values, so this late change must not turn the 9 expected below
    // into 0.
    blur->Set("_Size", 0);
    // The list holds two blits and was added twice: 2 x 2 = 4 records.
    ASSERT_EQ(blits.size(), 4u);
    EXPECT_EQ(blits[0].ToText(),
              "1 Main AfterForwardAlpha [Capture]: Blit Screen 1920x1080 -> Half 64x32 with Blur pass 0 _Size=1 +WIDE");
    EXPECT_EQ(blits[1].m_Values.Get("_Size").To<int>(), 9);
    // The keyword command stands between the two blits, so only the second of them sees LATE.
    EXPECT_THAT(blits[0].m_GlobalKeywords, IsEmpty());
    EXPECT_THAT(blits[1].m_GlobalKeywords, ElementsAre("LATE"));
    // One removal takes away both additions, and the next frame has no record of the list.
    m_Camera->RemoveCommands(CameraEvent::AfterForwardAlpha, &list);
    EXPECT_THAT(OfList("Capture", DrawFrame()), IsEmpty());
}

TEST_F(CommandTest, OnlyTexturesThatAListTookGoBackByThemselves)
{
    const Ref<RenderTexture> own = RenderTexture::Take({8, 8});
    CommandBuffer list;
    list.TakeTexture("Atlas", {8, 8});
    list.ExecuteNow();
    // Both are 8 x 8, but the first is still taken and must not be handed out again.
    EXPECT_NE(Shader::GetGlobal("Atlas").To<Texture*>(), own.Get());
    m_Camera->Render();
    // Atlas was taken outside any camera and so belongs to the outermost pass. The end of the
    // camera's own pass leaves it alone: Atlas and the hand-taken texture make 2.
    EXPECT_EQ(RenderTexture::TakenCount(), 2);
    DrawFrame();
    // The end of the frame returns Atlas and clears its global. The texture taken by hand stays.
    EXPECT_EQ(RenderTexture::TakenCount(), 1);
    EXPECT_TRUE(Shader::GetGlobal("Atlas").IsNone());

    m_Camera->AddCommands(CameraEvent::BeforeForwardOpaque, &list);
    // Now the list runs inside the camera's pass. Its texture is still taken in this callback and
    // has gone back once Render returns.
    Camera::s_AfterRender = [](Camera*) { EXPECT_EQ(RenderTexture::TakenCount(), 2); };
    m_Camera->Render();
    EXPECT_EQ(RenderTexture::TakenCount(), 1);
    // With the camera off, the list takes nothing more during the idle frames.
    m_Camera->SetEnabled(false);
    for (int frame = 0; frame < 100; ++frame)
        DrawFrame();
    RenderTexture::GiveBack(own.Get());
    // A hundred frames do not discard a texture that is still taken; once given back, it is handed
    // out again for the same size.
    EXPECT_EQ(RenderTexture::Take({8, 8}), own.Get());
    RenderTexture::GiveBack(own.Get());
    // This time it lies unused, and such a texture is destroyed in the end, which the Ref shows by
    // turning false.
    for (int frame = 0; frame < 100; ++frame)
        DrawFrame();
    EXPECT_FALSE(own);
    EXPECT_THAT(m_Errors, IsEmpty());
}

TEST_F(CommandTest, AHeldTextureGoesBackOnceAndLeavesTheGlobals)
{
    PooledTexture kept({8, 8}, "Kept");
    Shader::SetGlobal("_Kept", kept.Get());
    {
        PooledTexture first({8, 8}, "First");
        Shader::SetGlobal("_First", first.Get());
        PooledTexture moved = std::move(first);
        // Kept and First: moving hands the texture over without taking another.
        EXPECT_EQ(RenderTexture::TakenCount(), 2);
        // The assignment gives First back before the scope ends, so Kept and Second make 2 again.
        moved = PooledTexture({4, 4}, "Second");
        EXPECT_EQ(RenderTexture::TakenCount(), 2);
    }
    EXPECT_EQ(RenderTexture::TakenCount(), 1);
    // First left the globals when it went back, while the global of the texture still held is
    // untouched.
    EXPECT_TRUE(Shader::GetGlobal("_First").IsNone());
    EXPECT_EQ(Shader::GetGlobal("_Kept").To<Texture*>(), kept.Get());
    kept.GiveBack();
    // The second call does nothing; the count below must come to 0.
    kept.GiveBack();
    EXPECT_EQ(RenderTexture::TakenCount(), 0);
}

TEST_F(CommandTest, ALostTextureIsMadeAgainByDrawingIntoIt)
{
    auto* still = new RenderTexture(8, 8);
    EXPECT_FALSE(still->IsCreated());
    // The constructor does not create the texture on the device; drawing into it does. Losing the
    // device undoes that.
    RenderTexture::Blit(nullptr, still);
    EXPECT_TRUE(still->IsCreated());
    RenderTexture::LoseDevice();
    EXPECT_FALSE(still->IsCreated());
}

TEST_F(CommandTest, WhatCannotRunIsNamedAndTheRestStillRuns)
{
    RenderTexture* texture = RenderTexture::Take({8, 8});
    RenderTexture::GiveBack(texture);
    // Giving back twice is reported as an error, not thrown. It is the first of the five errors
    // expected below.
    RenderTexture::GiveBack(texture);
    CommandBuffer list("Broken");
    list.Blit("Nowhere", RenderTarget::Camera());
    list.GiveBack("Never");
    // The shader has passes 0 and 1, so pass 2 is one too many. The pass is checked before the
    // target is touched.
    list.Blit(nullptr, texture, MakeMaterial("Two", 2000, {"A", "B"}), 2);
    list.SetTarget(Texture::White());
    list.EndSample("alive");
    list.ExecuteNow();
    // Commands 1 to 4 throw before they reach the log, so only the fifth leaves a record.
    EXPECT_THAT(Briefs(RenderLog::Take()), ElementsAre("EndSample alive"));
    EXPECT_THAT(m_Errors, ElementsAre(HasSubstr("given back before"),
                                      HasSubstr("\"Broken\", command 1: There is no temporary texture \"Nowhere\""),
                                      HasSubstr("\"Never\""), HasSubstr("\"Two\" has no pass 2"),
                                      HasSubstr("no render texture")));
    // If the double return had put the texture into the pool twice, these two calls would hand out
    // the same one.
    EXPECT_NE(RenderTexture::Take({8, 8}), RenderTexture::Take({8, 8}));
}

TEST_F(CommandTest, WhatHasLostItsTargetIsNotDrawnIntoAnother)
{
    // The device is left with the depth format alone, so the R16 texture can be taken but not
    // created.
    Facts::Now().SystemInfo.RenderTextureFormats = {int(RenderTextureFormat::Depth)};
    CommandBuffer list;
    list.TakeTexture("Mask", {8, 8, 0, RenderTextureFormat::R16});
    list.SetTarget("Mask");
    list.ClearTarget(true, true);
    list.Draw(Mesh::Quad(), Matrix(1), MakeMaterial("Leaf"));
    list.GiveBack("Mask");
    list.SetTarget(RenderTarget::Camera());
    list.Draw(Mesh::Quad(), Matrix(1), MakeMaterial("Leaf"));
    list.ExecuteNow();
    // Four of the seven commands leave a record. The failed SetTarget reports the only error, and
    // the clear and the draw after it are dropped silently until the camera is set as the target.
    EXPECT_THAT(Briefs(RenderLog::Take()), ElementsAre("TakeTexture -> Mask", "GiveBack Mask", "SetTarget -> Screen",
                                                       "Draw Quad -> Screen with Leaf"));
    EXPECT_THAT(m_Errors, ElementsAre(HasSubstr("lacks its format")));
}

TEST_F(CommandTest, ScriptsDrawAndAreToldWhatIsWrong)
{
    LuaState lua;
    lua.ExportAll();
    lua.SetGlobal("material", MakeMaterial("Leaf"));
    // The script drops its only reference and collects garbage before the frame is drawn, so the
    // list runs only because the camera's entry holds it. The culling group is a global and stays
    // alive.
    lua.Run(R"(
        local list = CommandBuffer.New('Script')
        list:TakeTexture('Mask', {Width = 16, Height = 16})
        list:SetTarget('Mask')
        list:ClearTarget(true, true)
        local place = Matrix.New()
        place.m03 = 4
        local block = PropertyBlock.New()
        block:Set('_Tint', Color.New(1, 0, 0))
        list:Draw(Mesh.Quad(), place, material, 0, 0, block)
        list:Draw(MeshRenderer.MakePrimitive(Mesh.Cube()):Get('Renderer'), material)
        list:DrawMany(Mesh.Quad(), 0, material, 0, {place, place * place}, 2)
        list:Blit('Mask', RenderTarget.Camera)
        Camera.Main():AddCommands(CameraEvent.BeforeImageEffects, list)
        list = nil
        collectgarbage()
        group = CullingGroup.New()
        group.Camera = Camera.Main()
        group.Spheres:Add(Sphere.New(Vector3.New(0, 0, 5), 1))
        group.OnChanged = function(e) seen = e.IsVisible end
    )",
            "=test");
    const RenderRecords records = OfList("Script", DrawFrame());
    ASSERT_THAT(Briefs(records), ElementsAre("TakeTexture -> Mask", "SetTarget -> Mask", "ClearTarget -> Mask",
                                             "Draw Quad -> Mask with Leaf pass 0", "Draw Cube -> Mask with Leaf",
                                             "DrawMany Quad x2 -> Mask with Leaf pass 0", "Blit Mask -> Screen"));
    EXPECT_EQ(records[3].m_Values.Get("_Tint").To<Color>(), (Color{1, 0, 0, 1}));
    // The second matrix is place * place, which adds the two shifts: 4 + 4 = 8 along x. The index
    // 3 picks the column of the translation.
    EXPECT_EQ(records[5].m_Matrices[1][3].x, 8);
    // The sphere lies ahead of the camera, and a first culling always reports, so the handler has
    // run during the frame.
    EXPECT_TRUE(lua.Global("seen").To<bool>());

    const std::pair<std::string, const char*> faults[] = {
        {"RenderTexture.New(0, 4)", "0 x 4"},
        {"Texture.New(4, 8193)", "4 x 8193"},
        {"RenderTexture.Take({Width = 9000, Height = 1})", "9000 x 1"},
        {"CommandBuffer.New():TakeTexture('A', {Width = -1, Height = 1})", "-1 x 1"},
        {"CommandBuffer.New():DrawMany(Mesh.Quad(), 0, material, 0, {}, 0)", "cannot draw 0 instances"},
        {"CommandBuffer.New():DrawMany(Mesh.Quad(), 0, material, 0, {Matrix.New()}, 2)", "from 1 matrices"},
        {"CommandBuffer.New():Draw(Mesh.Quad(), Matrix.New(), nil)", "needs a material"},
        {"Camera.Main():AddCommands(77, CommandBuffer.New())", "event 77"},
        {"Mesh.Quad().Triangles = {0, 1, 4}", "vertex 4"},
        {"Texture.New(2, 2):ReadPixels(Rect.New(0, 0, 2, 2), 1, 0)", "no room"},
        {"Texture.New(2, 2):SetPixels({Color.New()})", "1 colours"},
        {"Lightmaps.Probes = {{1, 2}}", "not 2"},
        {"material:Set(123456, 1)", "Set"},
    };
    // Each snippet runs under pcall, whose second result is the error message. A snippet that
    // raised nothing would not give the expected text.
    for (auto& [code, text] : faults)
        EXPECT_THAT(lua.Run("return select(2, pcall(function() " + code + " end))", "=test").at(0).To<std::string>(),
                    HasSubstr(text));
    // The refused triangles must leave the shared quad as it was, with two triangles of three
    // indices.
    EXPECT_EQ(Mesh::Quad()->GetTriangles().size(), 6u);
}

TEST_F(CommandTest, TheNextRunOfTheEngineBeginsClean)
{
    Shader::SetGlobal("_Fog", 1);
    Shader::SetKeyword("FOG", true);
    Shader::SetGlobalMaxLod(300);
    Quality::SetShadowDistance(0);
    Lightmaps::SetFog(true);
    // Never given back here: stopping the engine has to bring the count to 0.
    RenderTexture::Take({8, 8});
    Engine::Stop();
    EXPECT_TRUE(Shader::GetGlobals().IsEmpty());
    EXPECT_FALSE(Shader::HasKeyword("FOG") || Lightmaps::GetFog() || RenderLog::s_On);
    EXPECT_GT(Shader::GetGlobalMaxLod(), 300);
    EXPECT_GT(Quality::GetShadowDistance(), 0);
    EXPECT_EQ(RenderTexture::TakenCount(), 0);
}

} // namespace
} // namespace tessel
