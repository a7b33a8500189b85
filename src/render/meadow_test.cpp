// The demonstration's meadow and quality panel, packed, and used by scripts and a finger.
#include "engine/render/light.h"
#include "engine/testing/screen_rect.h"
#include "engine/ui/image.h"
#include "src/render/quality/lod_debug_setting.h"
#include "src/render/quality/lod_manager.h"
#include "src/render/render_client_test_base.h"

using namespace tessel;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Every test begins with the meadow loaded at level 0 and ten frames run. The requests are members
// so that they last as long as the test; Panel() and what builds on it work only after
// ShowPanel().
class MeadowTest : public RenderClientTest {
protected:
    MeadowTest()
    {
        Start(DemoBundles({"meadow", "cellasset", "quality_panel"}));
        // ResolutionManager becomes a table with an empty CalculateBlack, so scripts can call it
        // without effect. The level is set before the scene loads.
        Run("ResolutionManager = { CalculateBlack = function() end } LODManager.Instance:SetLODLevel(0)");
        RenderLog::s_On = true;
        m_Scene = Sync("meadow.tessel", LoadType::EngineObject);
        Frames(10);
    }
    // Draws a frame and turns each instanced grass draw into text such as "meadow_tuft x2 pass 0",
    // where x2 is the number of matrices. Take() comes first so that records of earlier frames
    // don't count.
    static Texts GrassDraws()
    {
        RenderLog::Take();
        Texts draws;
        for (const RenderRecord& draw : Only(RenderCommand::DrawMany, DrawFrame()))
            if (draw.m_List.starts_with("DrawGrass_"))
                draws.push_back(Format("{0} x{1} pass {2}", draw.m_Subject, draw.m_Matrices.size(), draw.m_Pass));
        return draws;
    }

    // The EventSystem has to exist before a tap can reach a button. The panel is also handed to
    // Lua as "panel", which the profiler test uses.
    void ShowPanel()
    {
        (new SceneObject("Events"))->Add<EventSystem>();
        m_Panel = Sync("LODDebugPanel.prefab", LoadType::SceneObject);
        Panel().GetTransform()->SetParent(nullptr, false);
        Panel().SetActive(true);
        Lua().SetGlobal("panel", &Panel());
        Frames(2);
    }
    SceneObject& Panel() { return *m_Panel->ObjAs<SceneObject>(); }
    // The path is relative to the panel, as in "Settings/Level". A wrong one is not caught here
    // but dereferences null.
    SceneObject& At(const std::string& path) { return *Panel().GetTransform()->Find(path)->GetOwner(); }
    std::string Shown(const std::string& path) { return ToUtf8(At(path).GetInChildren<Text>(true)->GetText()); }
    static void Tap(const Transform* aim) { PointerPlayer::Tap(ScreenRect(aim->Place(), nullptr).Center()); }
    void Tap(const std::string& path) { Tap(At(path).GetTransform()); }

    ResRequestPtr m_Scene, m_Panel;
};

TEST_F(MeadowTest, GrassGoesOverToAnotherMainCamera)
{
    const size_t before = GrassDraws().size();
    // The clone gets the tag before the old camera loses it, so there is a main camera throughout.
    Run(R"(local eye = Scenes.Find("Eye") eye:Clone().Tag = "MainCamera" eye.Tag = "")");
    Frames(3);
    EXPECT_EQ(GrassDraws().size(), before);
}

TEST_F(MeadowTest, LoadsWithoutAWordAndObeysScripts)
{
    // ElementsAre checks the order too: near and far tufts in pass 0, the same in pass 1, then
    // near tufts alone in both passes.
    EXPECT_THAT(GrassDraws(),
                ElementsAre("meadow_tuft x2 pass 0", "meadow_tuft_far x2 pass 0", "meadow_tuft x2 pass 1",
                            "meadow_tuft_far x2 pass 1", "meadow_tuft x2 pass 0", "meadow_tuft x2 pass 1"));
    EXPECT_EQ(Scenes::Find("Hut")->Get<Renderer>()->GetLightmapIndex(), 1);
    EXPECT_EQ(Scenes::Find("Sun")->Get<Light>()->GetBaking().m_MixedMode, 2);
    EXPECT_EQ(Shader::GetGlobal("_LightmapSwitch").To<float>(), 1);
    // The tile is picked from the roots and passed to Lua, where the script switches it on.
    for (SceneObject* root : Scenes::Roots())
        if (root->GetName() == "Tile")
            Lua().SetGlobal("tile", root);
    Run(R"(
        local sun, ground = Scenes.Find("Sun"), Scenes.Find("Ground")
        assert(sun.Transform.Forward.x > 0)
        sun:Get("CustomLightHelper").ForwardIndex = 1
        sun:Get("CustomLightHelper").ForwardIndex = 2
        assert(sun.Transform.Forward.x < 0)

        ground:Get("MeshPainter").Enabled = false
        assert(not ground:Get("MeshCollider").Enabled)
        local home = ground:Get("HomeArea")
        home.RiverPoints:Add(Vector3.New(0, 0, 3))
        home.ExterMat = home.InterMat
        assert(#home.RiverPoints == 5 and #home.InterPoints == 4 and home.ExterPoints[1].x == 5 and home.ExterMat)

        CellRenderManager.DrawRangeImmediate({ Vector3.New(0, 0, 0), Vector3.New(1, 0, 2) })
        tile.Active = true
        for _, state in ipairs { 1, 5, 0 } do tile:Get("Cell"):SetState(state) end -- the fifth has no object of its own
        assert(Scenes.Find("Tile/Free") and not Scenes.Find("Tile/Chosen"))
        tile:Get("Cell"):SetState(1)
        tile:Get("Cell"):SetState(7)
        assert(Scenes.Find("Tile/Chosen") and not Scenes.Find("Tile/Free"))
        assert(tile:Get("MeshFilter").Mesh.Name == "meadow_tuft" and tile:Get("MeshRenderer").SortingOrder == 1)
        Scenes.Find("Hut"):Destroy())");
    Frames(2);
    // One matrix more than the x2 that this first draw had before the script ran.
    EXPECT_EQ(GrassDraws().at(0), "meadow_tuft x3 pass 0");
    EXPECT_EQ(Shader::GetGlobal("_K4VGZ_Alpha").To<float>(), 0.9f);
    EXPECT_EQ(TakeComplaints(), "");
}

TEST_F(MeadowTest, AScriptTilesASurface)
{
    // In Lua 0/0 is NaN, which Push must refuse with an error, as Create must refuse a second
    // call.
    Run(R"(tiles = SurfaceCreater.New(Scenes.Find("Hut").Transform, 2, Scenes.Find("Ground"):Get("HomeArea").InterMat)
        tiles:Push(1, 1) tiles:Push(2, 1)
        assert(not pcall(tiles.Push, tiles, 0/0, 1))
        tiles:Create()
        assert(not pcall(tiles.Create, tiles)))");
    // Two tiles of four corners make 8, the number in the message, so the refused NaN has added
    // nothing.
    EXPECT_EQ(TakeComplaints(), "创建完成，网格数：8\n");
    const Mesh* mesh = Scenes::Find("Hut/Surface")->Get<MeshFilter>()->GetMesh();
    // With a tile size of 2, Push(1, 1) covers 0 to 2 on x and z: tiles are counted from 1.
    EXPECT_THAT(std::span(mesh->GetVertices()).first(4),
                ElementsAre(Vec3(0, 0, 0), Vec3(0, 0, 2), Vec3(2, 0, 2), Vec3(2, 0, 0)));
    // Each tile is two triangles, and the second tile repeats the pattern with 4 added: 0, 1, 2
    // becomes 4, 5, 6.
    EXPECT_THAT(mesh->GetTriangles(), ElementsAre(0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 7));
    EXPECT_EQ(mesh->GetNormals()[0], Vec3(0, 1, 0));
    // The second Destroy must pass quietly, while Push afterwards must fail; select(2, ...) picks
    // the error text out of pcall's results.
    EXPECT_THAT(Run("tiles:Destroy() tiles:Destroy() return select(2, pcall(tiles.Push, tiles, 1, 1))"),
                HasSubstr("has been destroyed"));
    Frames(1);
    EXPECT_FALSE(Scenes::Find("Hut/Surface"));
}

TEST_F(MeadowTest, ThePanelChangesTheLevelAndItsSwitches)
{
    ShowPanel();
    Tap("ShowSettings");
    EXPECT_EQ(Shown("Settings/MaxResolution"), "1920");
    auto blooms = [] {
        RenderLog::Take();
        return std::ranges::any_of(DrawFrame(), [](auto& record) { return record.m_Shader.ends_with("Bloom"); });
    };
    EXPECT_TRUE(blooms());
    Tap("Settings/Level");
    // Child 3 of the open list belongs to levels[2], as the checks below show.
    Tap(At("Settings/Level").Get<Dropdown>()->GetOpenContent()->Child(3));
    EXPECT_EQ(TakeComplaints(), "960\n");
    EXPECT_FALSE(blooms());
    EXPECT_EQ(GrassDraws().size(), 2u); // only that on the roof is left
    EXPECT_EQ(Only(RenderCommand::Camera, DrawFrame()).at(0).m_Target.m_Width, 960);
    // Five frames of 0.25 make 1.25 seconds, time for the panel to renew its text.
    for (int quarter = 0; quarter < 5; ++quarter)
        DrawFrame(0.25f);
    EXPECT_THAT(Shown("Settings/ScreenSize"), testing::MatchesRegex("[0-9]+X[0-9]+\\|960X[0-9]+"));

    const auto& levels = LODManager::Instance()->setting()->Setting;
    EXPECT_TRUE(levels[0].IsOpenFog); // showing another level has not written into the one that was left
    Tap("Settings/IsOpenFog");
    EXPECT_TRUE(levels[2].IsOpenFog);
    // Only the first text is usable: "80x" is no number, 99999999999 exceeds a 32-bit int and the
    // last is empty. Each of those must leave the 800 in place.
    for (auto text : {u"800", u"80x", u"99999999999", u""})
        At("Settings/MaxResolution").Get<InputField>()->SetText(text);
    EXPECT_EQ(levels[2].MaxResolution, 800);
    // After this the settings are fetched from LODManager again instead of through the reference
    // above.
    Manager().DisposeAll();
    Frames(1);
    At("Settings/MaxResolution").Get<InputField>()->SetText(u"700");
    EXPECT_EQ(LODManager::Instance()->setting()->Setting[2].MaxResolution, 700);
    Tap("MaxRate");
    EXPECT_EQ(Time::GetTargetRate(), 60);
    EXPECT_EQ(At("MaxRate").Get<Image>()->GetTint(), Color(1, 1, 0, 1));
}

TEST_F(MeadowTest, ThePanelCountsFrames)
{
    ShowPanel();
    // The first click starts the measurement and the second ends it. Sixty frames of 0.05 give a
    // span of 3.0 and 20.0 frames per second; with 0.025 it is 1.5 and 40.0. The frame of length 0
    // lets the texts change without adding time.
    for (float frame : {0.05f, 0.025f}) {
        At("Average").Get<Button>()->m_OnClick();
        for (int i = 0; i < 60; ++i)
            DrawFrame(frame);
        At("Average").Get<Button>()->m_OnClick();
        DrawFrame(0);
        EXPECT_EQ(Shown("AverageFps"), Format("{0:F1}", 1 / frame));
        EXPECT_EQ(Shown("AverageSpan"), Format("{0:F1}", 60 * frame));
        EXPECT_EQ(Shown("Fps"), Format("{0:F2}", 1 / frame));
    }
}

TEST_F(MeadowTest, TheProfilerLeavesEverythingOnAgain)
{
    ShowPanel();
    Run(R"(local object = panel.Transform:Find("Profile").Owner
        local profiler, look, button = object:Get("SceneProfiler"), object:Get("SceneProfilerButton"), object:Get("Button")
        profiler.secondsPerObject, told = 1, {}
        button.OnClick = button.OnClick + function() profiler:profile() end
        profiler.onProfilingStarted = profiler.onProfilingStarted + function() look:onProfilingStarted() end
        profiler.onProfilingFinished = profiler.onProfilingFinished + function() look:onProfilingFinished() end
        profiler.onProgressChanged = profiler.onProgressChanged + function(text)
            told[#told + 1] = text
            look:onProgressChanged(text)
        end)");
    auto activeCount = [] { return std::ranges::count_if(Scenes::All(), &SceneObject::IsActiveInHierarchy); };
    const auto before = activeCount();
    RenderLog::s_On = false;
    Tap("Profile");
    EXPECT_EQ(At("Profile").Get<Button>()->GetColors().m_Pressed, Color(1, 0, 0, 1));
    // Removed while the profiler is running, which must cope with an object that vanishes. It is
    // also the one missing from the count at the end.
    DestroyNow(Scenes::Find("Sun"));
    // The limit ends the test with a failure instead of hanging if the profiler never reports that
    // it is done.
    for (int frame = 0; frame < 1000 && Shown("Profile") != "完成"; ++frame)
        DrawFrame(0.25f);

    const auto entries = before - 2 + 1; // not the profiler's object and its parent, but one for nothing switched off
    // The third message from the end has two entries left at one second each. With 12 active
    // objects before, entries is 11 and the text starts with 9/11.
    EXPECT_EQ(Run("return told[#told - 2]"), Format("{0}/{1} 剩余00:00:02", entries - 2, entries));
    // At 0.25 seconds a frame, the second spent on Hut holds four frames, hence 4fps.
    EXPECT_THAT(TakeComplaints(), HasSubstr("关闭 Hut\r\n4fps\r\n"));
    EXPECT_EQ(At("Profile").Get<Button>()->GetColors().m_Pressed, Color::White());
    EXPECT_EQ(activeCount(), before - 1);
}

} // namespace
