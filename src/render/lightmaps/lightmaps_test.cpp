/*
 * Checks how baked light enters and leaves the scene: which places maps get, which are shared,
 * which entries are skipped, and what remains of lightmaps, probes, fog and shader keywords when a
 * scene ends. Several tests write small scenes as text, load them by script, let a frame pass and
 * read the global state back. Others build objects directly and keep them inactive until their
 * fields are filled, so that the component starts with complete data.
 */
#include "engine/render/lightmaps.h"

#include "src/render/lightmaps/lightmap_data.h"
#include "src/render/material_wishes.h"
#include "src/render/render_client_test_base.h"
#include "src/render/shaders/graphic_utli.h"

using namespace tessel;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

using LightmapTest = RenderClientTest;

// The town has the maps a and b, and the house adds c, a and d. The list of direction maps is too
// short on purpose, the list of shadow masks fits, and the last renderer entry is empty.
TEST_F(LightmapTest, AnAddedSceneSharesTheMapsThatAreThereAlready)
{
    const std::string picture = *Files::Read(ContentPath("demo/bundles/meadow/meadow_sun.png"));
    std::vector<SourceFile> files{
        {"builtin/town.tessel", R"([{ "name": "Town", "components": [{ "type": "SceneLighting",
            "Lightmaps": [{ "Color": { "asset": "a.png" } }, { "Color": { "asset": "b.png" } }] }] }])"},
        {"builtin/field.tessel", R"([{ "name": "Field" }])"},
        {"builtin/house.tessel", R"([{ "name": "House", "components": [{ "type": "TovrelLightmapData",
            "m_Lightmaps": [{ "asset": "c.png" }, { "asset": "a.png" }, { "asset": "d.png" }],
            "m_LightmapsDir": [{ "asset": "b.png" }],
            "m_ShadowMasks": [{ "asset": "a.png" }, { "asset": "a.png" }, { "asset": "b.png" }],
            "m_RendererInfo": [{ "renderer": { "ref": "0", "type": "MeshRenderer" }, "lightmapIndex": 0 },
                               { "renderer": { "ref": "1", "type": "MeshRenderer" }, "lightmapIndex": 1 },
                               { "renderer": { "ref": "2", "type": "MeshRenderer" }, "lightmapIndex": 2,
                                 "lightmapOffsetScale": [0.5, 0.25, 0.125, 0.75] }, {}] }],
            "children": [{ "name": "0", "components": [{ "type": "MeshRenderer" }] },
                         { "name": "1", "components": [{ "type": "MeshRenderer" }] },
                         { "name": "2", "components": [{ "type": "MeshRenderer" }] }] }])"}};
    // The four names hold the same picture, so the places below show that maps are told apart by
    // asset and not by content.
    for (const char* name : {"a", "b", "c", "d"})
        files.push_back({Format("builtin/{0}.png", name), picture});
    Start(files);
    auto offsetsAfter = [](const char* code) {
        Run(code);
        Frames(1);
        std::vector<int> offsets;
        for (Renderer* renderer : Scenes::Find("House")->AllInChildren<Renderer>())
            offsets.push_back(renderer->GetLightmapIndex());
        return offsets;
    };
    // c is new and goes to 2, a is found at 0, and d goes to 3.
    EXPECT_THAT(offsetsAfter("Scenes.Load('town') Scenes.Load('house', true)"), ElementsAre(2, 0, 3));
    EXPECT_EQ(Scenes::Find("House/2")->Get<Renderer>()->GetLightmapScaleOffset(), Vec4(0.5f, 0.25f, 0.125f, 0.75f));
    const std::vector<Lightmap> all = Lightmaps::GetAll();
    ASSERT_EQ(all.size(), 4u);
    // One direction map for three lightmaps does not count, so there is no direction here and the
    // mode stays non-directional.
    EXPECT_FALSE(all[2].m_Direction);
    EXPECT_EQ(all[3].m_ShadowMask, all[1].m_Color);
    EXPECT_EQ(Lightmaps::GetMode(), LightmapMode::NonDirectional);

    // The house outlives the town. With the town's maps gone, its own three close up to 0, 1 and
    // 2, and its renderers have to be told.
    Scenes::Find("House")->KeepAcrossScenes();
    EXPECT_THAT(offsetsAfter("Scenes.Load('field')"), ElementsAre(0, 1, 2));
    // The entry without a renderer must not cause a warning either.
    EXPECT_EQ(TakeComplaints(), "");
}

TEST_F(LightmapTest, EntriesThatFitNothingAreSkippedWithOneWarning)
{
    Start();
    const std::vector<float> dark(27, 0), bright(27, 1);
    Lightmaps::SetProbes({dark, dark, dark});
    auto* object = new SceneObject("Baked");
    // Inactive while the fields are filled; SetActive(true) below is what applies them.
    object->SetActive(false);
    auto* data = object->Add<TovrelLightmapData>();
    Material* material = MakeMaterial("K4V/Scene/Standard"); // a copy beside the registry's
    const Shader* copy = material->GetShader();
    MeshRenderer *good = MakeCube("Good", {}, material), *bad = MakeCube("Bad", {});
    data->m_Lightmaps = data->m_LightmapsDir = {Texture::White()};
    // There is one map, so 1 and -1 both fit nothing, and just the entry with 0 is applied.
    data->m_RendererInfo = {{bad, 1}, {bad, -1}, {good, 0}};
    // Probe 1 is replaced. Probe 3 does not exist and is ignored, probe 0 gets two coefficients
    // instead of 27, and probe 2 has no entry at all, so two of them are counted as skipped.
    data->m_SphericalHarmonicsL2Index = {1, 3, 0, 2};
    data->m_SphericalHarmonicsL2 = {{bright}, {bright}, {{1, 1}}};
    object->SetActive(true);

    EXPECT_EQ(bad->GetLightmapIndex(), -1);
    EXPECT_EQ(good->GetLightmapIndex(), 0);
    // The material has gone from its copy to the registry's shader of the same name.
    EXPECT_NE(material->GetShader(), copy);
    EXPECT_EQ(Lightmaps::GetMode(), LightmapMode::CombinedDirectional);
    EXPECT_THAT(Lightmaps::GetProbes(), ElementsAre(dark, bright, dark));
    const std::string warnings = TakeComplaints();
    // One line for the renderer entries and one for the probes, however many entries each has
    // skipped.
    EXPECT_EQ(std::ranges::count(warnings, '\n'), 2);
    EXPECT_THAT(warnings, HasSubstr("\"Baked\" skips 2 entries of m_RendererInfo"));
}

TEST_F(LightmapTest, AShaderThatAClipHasBroughtGoesWithTheClip)
{
    Start();
    MeshRenderer* wall = MakeCube("Wall", {}, MakeMaterial("K4V/Scene/Standard"));
    Material& material = *wall->GetSharedMaterial();
    // The wish covers the material's own shader while the lightmap component starts, and is
    // dropped only after that.
    Wish clip = MaterialWishes::Shader(material).Want(MakeMaterial("K4V/Actor/Invalid")->GetShader());
    auto* object = new SceneObject("Baked");
    object->SetActive(false);
    auto* data = object->Add<TemplateLightmapData>();
    data->m_Lightmaps = {Texture::White()};
    data->m_RendererInfo = {{wall, 0}};
    object->SetActive(true);
    clip.reset();
    // Had the component rebound the shader it saw, the clip's would have stayed. Had it done
    // nothing, the material would show its copy instead of the registry's shader.
    EXPECT_EQ(material.GetShader(), GraphicUtli::Find("K4V/Scene/Standard"));
}

TEST_F(LightmapTest, NoFogOutlastsItsScene)
{
    // The hut's one empty renderer entry matters: with an empty m_RendererInfo the component would
    // not join its map, and the count below would be 0.
    Start({{"builtin/a.png", *Files::Read(ContentPath("demo/bundles/meadow/meadow_sun.png"))},
           {"builtin/moor.tessel", R"([{ "name": "Moor", "components": [{ "type": "SceneLighting", "Fog": true }] },
                { "name": "Eye", "components": [{ "type": "ImageProcessLODController" }] }])"},
           {"builtin/hut.tessel", R"([{ "name": "Hut", "components": [{ "type": "TovrelLightmapData",
                "m_Lightmaps": [{ "asset": "a.png" }], "m_RendererInfo": [{}] }] }])"}});
    auto enter = [](const char* scene) {
        Run(Format("Scenes.Load('{0}')", scene));
        Frames(1);
        return std::pair(Lightmaps::GetFog(), int(Lightmaps::GetAll().size()));
    };
    EXPECT_EQ(enter("moor"), std::pair(true, 0));
    EXPECT_EQ(enter("hut"), std::pair(false, 1)); // the controller gave the fog back when the lighting had ended
}

TEST_F(LightmapTest, ASceneThatEndsLeavesTheAddedOneItsLook)
{
    auto files = DemoBundles({"cellasset"});
    // The word serves as file name, object name and fog value at once, so the two scenes differ in
    // nothing but their fog.
    for (const char* fog : {"false", "true"})
        files.push_back({Format("builtin/fog_{0}.tessel", fog), Format(R"([{{ "name": "{0}", "components": [
            {{ "type": "SceneLighting", "Fog": {0} }}, {{ "type": "ImageProcessLODController" }},
            {{ "type": "K4VRenderSetting", "EnableHighFog": true, "SpecularBake": true, "EnableCellClip": true }}] }}])",
                                                                       fog)});
    Start(std::move(files));
    for (const char* scene : {"fog_false", "fog_true"}) {
        Run(Format("Scenes.Load('{0}', true)", scene));
        Frames(1);
        Run("CellRenderManager.DrawRangeImmediate({ Vector3.New(0, 0, 0) })");
    }
    // A white mask texture stands for no cells drawn.
    auto showsCells = [] { return Shader::GetGlobal("_CellMaskTex").To<Texture*>() != Texture::White(); };
    // The scene loaded first ends while the second is still there. Fog, cells and keywords must be
    // the second's, and not be switched off by the first one's leaving.
    DestroyNow(Scenes::Find("false"));
    EXPECT_TRUE(Lightmaps::GetFog() && showsCells());
    EXPECT_EQ(Shader::GetKeywords(), (Keywords{"K4V_HIGH_FOG", "K4V_SPE_BAKE", "_CELL_CLIP"}));
    DestroyNow(Scenes::Find("true"));
    EXPECT_FALSE(showsCells());
    EXPECT_THAT(Shader::GetKeywords(), testing::IsEmpty());
}

// A scene of one wall with a baked lightmap, which also changes one of the scene's probes.
SourceFile BakedScene(const std::string& name, const std::string& lighting, const std::string& map, int probe)
{
    // All 27 coefficients are the probe's index plus one, so a changed probe 0 reads 1 and a
    // changed probe 1 reads 2. The lighting text is set before the other components and must be
    // empty or end with a comma.
    const std::string data = Json::Write(Value(List(27, Value(probe + 1))));
    return {"builtin/" + name + ".tessel", R"([{ "name": ")" + name + R"(", "components": [)" + lighting + R"(
        { "type": "MeshRenderer" },
        { "type": "TovrelLightmapData", "m_Lightmaps": [{ "asset": ")" +
                                               map + R"(.png" }],
          "m_RendererInfo": [{ "renderer": { "ref": "", "type": "MeshRenderer" } }],
          "m_SphericalHarmonicsL2Index": [)" + std::to_string(probe) +
                                               R"(],
          "m_SphericalHarmonicsL2": [{ "sphericalHarmonicsData": )" +
                                               data + " }] }] }]"};
}

TEST_F(LightmapTest, AnAddedSceneTakesItsMapsAndProbesAlong)
{
    const std::string probes = Json::Write(Value(List(2, Value(List(27, Value(0))))));
    const auto lighting = [&](const char* map) {
        return R"({ "type": "SceneLighting", "Lightmaps": [{ "Color": { "asset": ")" + std::string(map) +
               R"(.png" } }], "Probes": )" + probes + "},";
    };
    std::vector<SourceFile> files{BakedScene("town", lighting("a"), "b", 0), BakedScene("hall", lighting("c"), "d", 1),
                                  BakedScene("shed", "", "d", 1)};
    for (const char* name : {"a", "b", "c", "d"})
        files.push_back(
            {Format("builtin/{0}.png", name), *Files::Read(ContentPath("demo/bundles/meadow/meadow_sun.png"))});
    Start(std::move(files));
    const auto add = [](const char* scene) {
        Run(Format("Scenes.Load('{0}', true)", scene));
        Frames(1);
    };
    // The maps, the first coefficient of each probe, and what the town's wall shows.
    const auto look = [] {
        std::string text;
        for (const Lightmap& map : Lightmaps::GetAll())
            text += map.m_Color ? map.m_Color->GetName() + " " : "- ";
        for (const LightProbe& probe : Lightmaps::GetProbes())
            text += Format("{0} ", probe[0]);
        // A place outside the set makes at() throw, so a renderer left with a stale index fails
        // the test.
        const int place = Scenes::Find("town")->Get<Renderer>()->GetLightmapIndex();
        return text + Lightmaps::GetAll().at(place).m_Color->GetName();
    };
    add("town");
    // The town's lighting brings a, its component joins b, and probe 0 has been changed to 1.
    EXPECT_EQ(look(), "a b 1 0 b");
    add("hall");
    // The hall's lighting takes over: c replaces a, b stays for the town's wall, and d is added.
    // The probes are the hall's, with its own change and not the town's.
    EXPECT_EQ(look(), "c b d 0 2 b");
    add("shed");
    // The shed has no lighting. Its map d is shared, and its probe change equals the hall's, so
    // nothing looks different.
    EXPECT_EQ(look(), "c b d 0 2 b");
    DestroyNow(Scenes::Find("hall"));
    // d stays because the shed still holds it, but the shed's probe change was made to the hall's
    // probes and goes with them.
    EXPECT_EQ(look(), "a b d 1 0 b");
    // Now both hold d again, and it must go once the second of them has ended.
    add("hall");
    DestroyNow(Scenes::Find("shed"));
    DestroyNow(Scenes::Find("hall"));
    EXPECT_EQ(look(), "a b 1 0 b");
    add("shed");
    // Added while the town's lighting is current, the shed changes the town's probe 1, and the
    // town's own change of probe 0 stays beside it.
    EXPECT_EQ(look(), "a b d 1 2 b");
    DestroyNow(Scenes::Find("town"));
    DestroyNow(Scenes::Find("shed"));
    EXPECT_THAT(Lightmaps::GetAll(), testing::IsEmpty());
    EXPECT_THAT(Lightmaps::GetProbes(), testing::IsEmpty());
    EXPECT_EQ(Lightmaps::GetMode(), LightmapMode::NonDirectional);
}

TEST_F(LightmapTest, AnObjectKeepsTheFirstOfTwoBakerComponents)
{
    Start();
    for (const char* type : {"GPUBaking.TovrelBaseLight", "GPUBaking.TovrelLightmapBakingParameters"}) {
        Lua().SetGlobal("class", type);
        // The second Add must return nothing and leave the first component in place. The count of
        // 2 includes the component that a new object starts with.
        Run(R"(local lamp = SceneObject.New('Lamp')
               local first, second = lamp:Add(class), lamp:Add(class)
               assert(first and not second and lamp:Get(class) == first and #lamp:Components() == 2))");
        EXPECT_THAT(TakeComplaints(), HasSubstr(Format("\"Lamp\" has a {0} already", type)));
    }
}

} // namespace
