// Scenes and views with everything that this folder offers, opened beside each other and closed in a random order,
// while the quality level, the screen and the device change. What is there must look as it does alone, and once all
// have gone everything is as it was. NALVORA_SOAK_ROUNDS=1000 plays as many games, each with a seed of its own.
#include "engine/device/facts.h"
#include "engine/device/screen.h"
#include "engine/render/light.h"
#include "engine/render/lightmaps.h"
#include "engine/render/quality.h"
#include "src/render/cells/cell_render_manager.h"
#include "src/render/quality/lod_manager.h"
#include "src/render/render_client_test_base.h"

#include <random>
#include <set>

using namespace tessel;

namespace {

// The strings are tested by their first character, so an empty one stands for none and null is not
// allowed.
struct SceneKind {
    const char* m_Name;
    const char* m_Lighting; // "": none of its own
    bool m_HasFog;          // in its lighting
    const char* m_Setting;  // the keywords of its K4VRenderSetting; "": none
    bool m_HasShadows;      // an actor, the light for his shadow, and a sun
    bool m_HasCamera;       // with a stack that follows the quality level
};
// Check compares m_Setting as it stands with a string that it builds, so the keywords keep the
// order of the list there, and each is followed by a space, the last one too.
const SceneKind kKinds[] = {
    {"town", "fog", true, "K4V_HIGH_FOG K4V_SPE_BAKE _CELL_CLIP ", true, true},
    {"hall", "dry", false, "K4V_SPE_BAKE ", false, true},
    {"cave", "", false, "_CELL_CLIP ", true, false},
    {"view", "", false, "", true, true},
    {"lamp", "fog", true, "", false, false},
};

// Writes the scene as JSON, piece by piece. Pieces that go through Format double their braces, the
// others are appended as they are. The wall's lightmap bears the name of the kind, by which Check
// recognises it. What follows the wall is a further child and must begin with a comma, as the last
// piece closes the children, the root and the list.
std::string TemplateOf(const SceneKind& kind)
{
    const std::string keywords = kind.m_Setting;
    // Looks for a part of the keyword: for hall, SPE_BAKE gives true, HIGH_FOG and CELL_CLIP give
    // false.
    const auto has = [&](const char* keyword) { return keywords.find(keyword) != keywords.npos ? "true" : "false"; };
    std::string text = Format(R"([{{ "name": "{0}", "components": [)", kind.m_Name);
    if (*kind.m_Lighting)
        text += Format(
            R"({{ "type": "SceneLighting", "Fog": {0}, "Lightmaps": [{{ "Color": {{ "asset": "{1}.png" }} }}] }},)",
            kind.m_HasFog ? "true" : "false", kind.m_Lighting);
    if (!keywords.empty())
        text += Format(
            R"({{ "type": "K4VRenderSetting", "EnableHighFog": {0}, "SpecularBake": {1}, "EnableCellClip": {2} }},)",
            has("HIGH_FOG"), has("SPE_BAKE"), has("CELL_CLIP"));
    text += Format(R"({{ "type": "TemplateLightmapData", "m_Lightmaps": [{{ "asset": "{0}.png" }}],
        "m_RendererInfo": [{{ "renderer": {{ "ref": "Wall", "type": "MeshRenderer" }} }}] }}],
        "children": [{{ "name": "Wall", "components": [{{ "type": "MeshRenderer" }}] }})",
                   kind.m_Name);
    if (kind.m_HasShadows)
        text += R"(, { "name": "Sun", "transform": { "LocalEuler": [50, 30, 0] }, "components": [
            { "type": "Light", "Shadows": 2 }, { "type": "K4VCascadeShadow" }, { "type": "ShadowVolume" } ] },
            { "name": "Actor", "template": "YardActor.prefab" })";
    if (kind.m_HasCamera)
        text +=
            R"(, { "name": "Eye", "tag": "MainCamera", "transform": { "LocalPosition": [0, 1, -10] }, "components": [
            { "type": "Camera" }, { "type": "PostProcessing", "profile": { "asset": "look.asset" } },
            { "type": "ImageProcessLODController" } ] })";
    return text + "] }]";
}

// The kind points into kKinds. m_Published is a reading of m_Time, so the greater of two is the
// later.
struct OpenScene {
    Ref<SceneObject> m_Root;
    const SceneKind* m_Kind;
    int m_Published; // when its setting did so last
};

struct Phone {
    const char* name;
    std::vector<int> formats; // that it can draw into beside its own; none named: all
};
class PictureTrial : public RenderClientTest, public testing::WithParamInterface<Phone> {
protected:
    void SetUp() override
    {
        // Stands before Start, so that whatever starts there already meets this phone's formats.
        Facts::Now().SystemInfo.RenderTextureFormats = GetParam().formats;
        std::vector<SourceFile> files = DemoBundles({"cellasset", "shadow_yard"});
        // Two maps for the lighting and one for each kind's wall. Their bytes are the same, so the
        // name alone tells them apart.
        std::set<std::string> pictures{"fog", "dry"};
        for (const SceneKind& kind : kKinds) {
            files.push_back({Format("bundles/shadow_yard/{0}.tessel", kind.m_Name), TemplateOf(kind)});
            pictures.insert(kind.m_Name);
        }
        for (const std::string& name : pictures)
            files.push_back({Format("bundles/shadow_yard/{0}.png", name),
                             *Files::Read(ContentPath("demo/bundles/meadow/meadow_sun.png"))});
        files.push_back({"bundles/shadow_yard/look.asset", R"({ "type": "PostProcessingProfile",
            "motionBlur": { "m_Enabled": true }, "grain": { "m_Enabled": true }, "bloom": { "m_Enabled": true } })"});
        Start(std::move(files));
        Run("ResolutionManager = { CalculateBlack = function() end }");
        m_Bundle = Sync("look.asset", LoadType::Asset); // its bundle brings all scenes
        Lua().SetGlobal("look", m_Bundle->Obj());
        m_Eye = MakeMainCamera();
        m_Eye->SetDepthMode(DepthMode::DepthNormals);
        RenderLog::s_On = false;
        // Level 0 is also what Play goes back to.
        Run("LODManager.Instance:SetLODLevel(0) eye = Camera.Main().Owner");
    }

    // Gives 0 to count - 1. The count must not be 0, so those who pick from m_Open need a scene in
    // it. An added or moved call changes the rest of a seed's game.
    int Below(int count) { return static_cast<int>(m_Random() % count); }

    void Open()
    {
        const SceneKind& kind = kKinds[Below(std::size(kKinds))];
        Run(Format("Scenes.Load('{0}', true)", kind.m_Name));
        Frames(1);
        // Searched from the back, since a scene of the same kind may be open already and the
        // newcomer is wanted.
        const auto root = std::ranges::find(Scenes::Roots().rbegin(), Scenes::Roots().rend(), kind.m_Name,
                                            [](const SceneObject* one) { return one->GetName(); });
        m_Open.push_back({*root, &kind, ++m_Time});
    }
    void CopyOne()
    {
        // The clone is made before the list grows, so the reference still holds when it is read. A
        // scene that is switched off is not copied, and the step then changes nothing.
        const OpenScene& source = m_Open[Below(m_Open.size())];
        if (source.m_Root->GetActive())
            m_Open.push_back({Clone(*source.m_Root), source.m_Kind, ++m_Time});
    }
    void Close()
    {
        // Nothing touches the list before the erase, so the iterator holds across the frame in
        // which the scene goes.
        const auto one = m_Open.begin() + Below(m_Open.size());
        Lua().SetGlobal("scene", one->m_Root.Get());
        Run("scene:Destroy()");
        Frames(1);
        m_Open.erase(one);
    }
    void Change()
    {
        OpenScene& scene = m_Open[Below(m_Open.size())];
        Lua().SetGlobal("scene", scene.m_Root.Get());
        // The numbers 0 to 5 have a case each; 6 and 7 both set the quality level, which therefore
        // comes up twice as often.
        switch (Below(8)) {
        case 0:
            // The scene stays in m_Open, and Check counts it whether it is on or off.
            Run("scene.Active = not scene.Active");
            break;
        case 1:
            Run(R"(local setting = scene:Get("K4VRenderSetting") if setting then setting:UpdateGlobalParam() end)");
            // This moves on for a scene without a setting too, which has no effect, as Check
            // passes over those.
            scene.m_Published = ++m_Time;
            break;
        case 2:
            RenderTexture::LoseDevice();
            break;
        case 3:
            Screen::SetResolution(400 + Below(3) * 200, 600, true);
            break;
        case 4:
            // Turns the state round: a stack that is there goes, otherwise a new one comes with
            // the shared profile.
            Run(R"(local stack = eye:Get("PostProcessing")
                   if stack then stack:Destroy() else eye:Add("PostProcessing").profile = look end)");
            break;
        case 5:
            Run("eye.Tag = eye.Tag == '' and 'MainCamera' or ''");
            break;
        default:
            Run(Format("LODManager.Instance:SetLODLevel({0})", Below(3)));
        }
        Frames(1);
    }

    // What the scenes that are there call for.
    void Check() const
    {
        // Lighting follows the order of the list, keywords the time of publishing. With town
        // opened at 1 and hall at 2, hall decides both: no fog, and K4V_SPE_BAKE alone. If town
        // publishes again at 3, its three keywords return, but the fog stays off, as hall is still
        // last in the list.
        const OpenScene *light = nullptr, *setting = nullptr;
        bool hasBoard = false, hasController = false;
        for (const OpenScene& scene : m_Open) {
            if (*scene.m_Kind->m_Lighting)
                light = &scene;
            if (*scene.m_Kind->m_Setting && (!setting || scene.m_Published > setting->m_Published))
                setting = &scene;
            // Having a setting is enough for the mask: hall counts as well, though it lacks
            // _CELL_CLIP.
            hasBoard |= *scene.m_Kind->m_Setting != 0;
            hasController |= scene.m_Kind->m_HasCamera;
            // The index leads into one list that the open scenes share, so it must still find the
            // wall's own map after others have come and gone.
            const int place =
                scene.m_Root->GetTransform()->Find("Wall")->GetOwner()->Get<Renderer>()->GetLightmapIndex();
            EXPECT_EQ(Lightmaps::GetAll().at(place).m_Color->GetName(), scene.m_Kind->m_Name);
        }
        // At level 2 the fog goes, but not without a controller: lamp alone keeps it, lamp opened
        // after hall loses it.
        const bool hasFogAtLevel = LODManager::Instance()->GetLODLevel() < 2 || !hasController;
        EXPECT_EQ(Lightmaps::GetFog(), light && light->m_Kind->m_HasFog && hasFogAtLevel);
        std::string keywords;
        for (const char* keyword : {"K4V_HIGH_FOG", "K4V_SPE_BAKE", "_CELL_CLIP"})
            if (Shader::HasKeyword(keyword))
                keywords += keyword + std::string(" ");
        EXPECT_EQ(keywords, setting ? setting->m_Kind->m_Setting : "");
        Run("CellRenderManager.DrawRangeImmediate({ Vector3.New(0, 0, 0) })");
        const Texture* cells = Shader::GetGlobal("_CellMaskTex").To<Texture*>();
        EXPECT_EQ(cells && cells->GetName() == "maskRT", hasBoard);
    }

    // Puts what a game could leave behind into one text, so that a single equality compares two
    // moments and a difference is printed in words.
    std::string Everything() const
    {
        std::string text = Format("fog {0}, {1} maps, {2} probes, mode {3}, shadows {4}, {5} textures, {6} hooks\n",
                                  Lightmaps::GetFog(), Lightmaps::GetAll().size(), Lightmaps::GetProbes().size(),
                                  int(Lightmaps::GetMode()), int(Quality::GetShadows()), RenderTexture::TakenCount(),
                                  Camera::s_BeforeCull.Count() + Camera::s_BeforeRender.Count() +
                                      Camera::s_AfterRender.Count() + Lightmaps::s_OnOtherScene.Count());
        for (const std::string& keyword : Shader::GetKeywords())
            text += keyword + " ";
        text += Format("\nmodes {0}, msaa {1}, layers {2}, {3} components\n", m_Eye->GetDepthMode(),
                       m_Eye->GetAllowMsaa(), m_Eye->GetCullingMask(), m_Eye->GetOwner()->Components().size());
        for (int event = 0; event < int(CameraEvent::ImageEffects); ++event)
            for (const CommandBuffer* list : m_Eye->Commands(CameraEvent(event)))
                text += list->GetName() + "\n";
        // Sorted, so that the order of loading makes no difference, and with repeats, so that a
        // second asset of the same name is noticed.
        std::multiset<std::string> assets;
        for (const Asset* asset : Asset::All())
            if (!dynamic_cast<const Shader*>(asset)) // those are loaded when they are first needed
                assets.insert(asset->GetName());
        for (const std::string& name : assets)
            text += name + "\n";
        return text;
    }

    // The seed fixes the choices of the whole game. After a failure the steps stop, but the scenes
    // are still closed and the camera put back.
    void Play(unsigned seed)
    {
        m_Random.seed(seed);
        for (int step = 0; step < 60 && !HasFailure(); ++step) {
            SCOPED_TRACE(Format("game {0}, step {1}", seed, step));
            // With one to four scenes open, three numbers in ten open one, one copies, two close
            // and four change something. With five open, the numbers for opening and copying fall
            // through to Close, so six in ten close.
            const int choice = Below(10);
            if (m_Open.empty() || (choice < 3 && m_Open.size() < 5))
                Open();
            else if (choice < 4 && m_Open.size() < 5)
                CopyOne();
            else if (choice < 6)
                Close();
            else
                Change();
            Check();
            // No complaint at all matches too. The one message allowed fits the times when Change
            // has taken the tag from the camera.
            EXPECT_THAT(TakeComplaints(), testing::MatchesRegex("(The BoundView [^\n]*waits for a main camera.\n)*"));
        }
        while (!m_Open.empty())
            Close();
        // The camera and the level belong to no scene, so closing the scenes does not undo what
        // Change did to them.
        Run(R"(local stack = eye:Get("PostProcessing") if stack then stack:Destroy() end eye.Tag = "MainCamera"
               LODManager.Instance:SetLODLevel(0))");
        Frames(40); // for the pool to forget its textures
    }

    std::mt19937 m_Random;
    std::vector<OpenScene> m_Open;
    // Raised for each opening, copy and publication and not set back between games, so no two
    // readings are equal.
    int m_Time = 0;
    ResRequestPtr m_Bundle;
    Camera* m_Eye = nullptr;
};

// Each game is measured against the state after game 0, so something left behind shows at the end
// of the game that left it.
TEST_P(PictureTrial, EverythingIsAsItWasOnceAllHaveGone)
{
    Play(0); // for what is made once and kept
    const std::string before = Everything();
    const char* rounds = std::getenv("NALVORA_SOAK_ROUNDS");
    // Five games unless the variable is set. Text that is no number counts as 0, and then game 0
    // alone is played.
    for (int game = 1; game <= (rounds ? std::atoi(rounds) : 5) && !HasFailure(); ++game) {
        Play(game);
        ASSERT_EQ(Everything(), before) << "game " << game;
    }
}
INSTANTIATE_TEST_SUITE_P(, PictureTrial,
                         testing::Values(Phone{"Rich", {}}, Phone{"Plain", {int(RenderTextureFormat::Rgba32)}}),
                         [](const auto& c) { return std::string(c.param.name); });

} // namespace
