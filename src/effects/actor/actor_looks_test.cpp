/*
 * Checks how ghost and selected looks, outlines, rim flashes, material clips, afterimages and
 * billboards change an actor, and that they undo just their own changes. The fixture packs small
 * shaders, materials, clips and prefabs, shows actors and drives them through scripts, while time
 * moves on in quarters of a second. Look sums up an actor in one line, and Facts in full, so that
 * whole states can be compared before and after. Scripts reach the actors through globals, which
 * later calls use again.
 */
#include "engine/testing/render_test_base.h"
#include "src/effects/actor/bill_board_component.h"
#include "src/effects/actor/fade_component.h"
#include "src/effects/effects_test_base.h"

#include <random>

using namespace tessel;

namespace {

class ActorLooksTest : public EffectsTest {
protected:
    ActorLooksTest()
    {
        // Begins with the quote that closes the shader's name, so each entry below is the start of
        // a shader up to its name plus this text.
        const std::string values =
            R"(", "Properties": { "AlphaValue": 1, "DitherAlphaValue": 1, "_RimColor": [1, 0, 0, 1] } })";
        // The queues 2450 and 2451 lie on the two sides of a border: in the ghost look the first
        // material fades by dithering and the second by its alpha. The actor's empty third slot
        // has to be endured by whatever walks the materials. The hero has no empty slot, because
        // Facts reads every one.
        PackWithShaders(
            {Picture("eff_other_Selected.png"),
             {"body.shader", R"({ "Name": "K4V/Actor/Main)" + values},
             {"face.shader", R"({ "Name": "K4V/Actor/Face)" + values},
             {"body.mat", R"({ "Shader": { "asset": "body.shader" }, "RenderQueue": -1 })"},
             {"edge.mat", R"({ "Shader": { "asset": "body.shader" }, "RenderQueue": 2450 })"},
             {"face.mat", R"({ "Shader": { "asset": "face.shader" }, "RenderQueue": 2451 })"},
             {"pale.asset",
              R"({ "type": "MaterialAnimationClip", "duration": 2, "m_AnimationDatas": [{ "shaderName": "All",
                "propertyBlocks": [{ "propertyName": "_Pale", "blockType": 3, "floatCurve": { "Keys": [{ "Value": 7 }] } }] }] })"},
             {"stone.shader", R"({ "Name": "K4V/Actor/Stone)" + values},
             {"stone.asset", R"({ "type": "MaterialAnimationClip", "m_AnimationDatas": [{ "shaderName": "All",
                "eventList": [{ "eventType": 1, "time": 0.5, "objectValue": { "asset": "stone.shader" } }] }] })"},
             {"actor.prefab",
              R"({ "layer": "Scene", "components": [{ "type": "FadeComponent" }, { "type": "Animator" }], "children": [
                { "name": "Body", "components": [{ "type": "SkinnedRenderer",
                  "SharedMaterials": [{ "asset": "body.mat" }, { "asset": "face.mat" }, null] }] },
                { "name": "Sword", "components": [{ "type": "MeshRenderer", "SharedMaterials": [{ "asset": "edge.mat" }] }] },
                { "name": "Dust", "active": false, "components": [{ "type": "Particles" }] }] })"},
             {"bright.shader", R"({ "Name": "K4V/Actor/Main", "Properties": { "AlphaValue": 1, "DitherAlphaValue": 1,
                "_RimColor": [1, 0, 0, 1], "_EffectColor": [0, 0, 1, 1], "_Cull": 2 } })"},
             {"bright.mat", R"({ "Shader": { "asset": "bright.shader" }, "Keywords": ["FOG"] })"},
             {"hit.asset", R"({ "type": "MaterialAnimationClip", "m_AnimationDatas": [
                { "shaderName": "K4V/Actor/Main",
                  "propertyBlocks": [{ "propertyName": "_Cull", "blockType": 5, "floatCurve": { "Keys": [{ "Value": 9 }] } },
                    { "propertyName": "_Hit", "blockType": 3, "floatCurve": { "Keys": [{ "Value": 1 }] } }],
                  "eventList": [{ "stringValue": "GLOW" }, { "stringValue": "FOG" },
                    { "eventType": 1, "time": 0.2, "objectValue": { "asset": "stone.shader" } }] }] })"},
             {"hero.prefab",
              R"({ "layer": "Scene", "components": [{ "type": "FadeComponent" }, { "type": "MaterialAnimation",
                  "playAutomatically": false, "m_AllClips": [{ "asset": "hit.asset" }, { "asset": "pale.asset" }] }], "children": [
                { "name": "Body", "layer": "Scene", "components": [{ "type": "SkinnedRenderer",
                  "SharedMaterials": [{ "asset": "bright.mat" }, { "asset": "face.mat" }] }] },
                { "name": "Sword", "layer": "UI", "components": [{ "type": "MeshRenderer", "SharedMaterials": [{ "asset": "edge.mat" }] }] },
                { "name": "Scabbard", "components": [{ "type": "MeshRenderer", "Enabled": false }] },
                { "name": "Hat", "active": false, "components": [{ "type": "MeshRenderer" }] }] })"},
             {"runner.prefab", R"({ "components": [{ "type": "GhostComponent", "m_RateTime": 0.5, "m_FadeTime": 0.5,
                  "FadeMaterialAnimatonClip": { "asset": "pale.asset" } }],
                "children": [{ "components": [{ "type": "SkinnedRenderer", "SharedMaterials": [{ "asset": "body.mat" }] }] },
                  { "active": false, "components": [{ "type": "SkinnedRenderer" }] }] })"},
             {"sign.prefab",
              R"({ "components": [{ "type": "ParticleRenderer" }, { "type": "BillBoardComponent", "Type": 0 }] })"}});
        // The bystander uses the same material assets, so a look written into a shared asset would
        // show on him. He is shown first, since the scripts' name actor has to lead to the second
        // one.
        m_Bystander = Show("actor");
        m_Actor = Show("actor");
        Run("f = actor:Get('FadeComponent')");
    }
    // Of each material its shader, alpha and dither; what is hidden; the layer of the body.
    static std::string Look(SceneObject* actor)
    {
        std::string look;
        // The ten characters cut off are "K4V/Actor/". Alpha and dither are given in rounded
        // tenths, so 0.4 reads as 4 and 0.998 as 10; whether dithering is on shows in the keyword
        // alone.
        for (const Renderer* renderer : actor->AllInChildren<Renderer>())
            for (const Ref<Material>& material : renderer->GetSharedMaterials())
                if (material)
                    look += Format("{0} {1}/{2}{3}{4}, ", material->GetShader()->GetName().substr(10),
                                   std::lround(material->Get("AlphaValue").To<float>() * 10),
                                   std::lround(material->Get("DitherAlphaValue").To<float>() * 10),
                                   material->HasKeyword("K4V_DITHER_ALPHA") ? " dithered" : "",
                                   renderer->GetEnabled() ? "" : " hidden");
        return look + (At(actor, "Body")->GetLayer() == LayerByName("OutLineEffect") ? "outlined" : "plain");
    }
    Material* Body() { return m_Actor->GetInChildren<Renderer>()->GetSharedMaterial(); }
    // Finds them by object name among the renderers in the main camera's view, so a camera has to
    // exist and the runner has to stand in sight.
    static std::vector<SceneObject*> Afterimages()
    {
        std::vector<SceneObject*> found;
        for (Renderer* renderer : Renderer::Cull(Camera::Main()->GetFrustum(), -1))
            if (renderer->GetOwner()->GetName() == "ghostEntity")
                found.push_back(renderer->GetOwner());
        return found;
    }

    SceneObject *m_Actor, *m_Bystander;
};

TEST_F(ActorLooksTest, EveryLookEndsInTheNormalOne)
{
    const std::string normal = "Main 10/10, Face 10/10, Main 10/10, plain";
    const std::string ghost = "Matcap-Ghost 10/4 dithered, Matcap-Ghost-Face 4/10, Main 10/4 dithered, outlined";
    const std::string selected = "Selected 10/10, Selected_Face 10/10, Main 10/10 hidden, plain";
    // Each script goes on from the state that the previous one left, so the order counts. Among
    // the cases are collecting the materials anew during a look, a switch from one look straight
    // to another, an alpha that is not a number, which becomes 0, and 1.5, which becomes 1. An
    // alpha of 0.998 still dithers, while 0.999 counts as full. The last step is the one that ends
    // with the ghost shaders, so nothing can follow it.
    const std::pair<const char*, std::string> steps[] = {
        {"f.viewType = ActorViewType.Ghost", ghost},
        {"f:RefreshData() f:CollectMaterials() f.isEnableOutLine = true", ghost},
        {"f.viewType = ActorViewType.Normal", normal},
        {"f.viewType = 1 f.viewType = ActorViewType.DotSelected assert(f.isDotSelected and not f.IsGhost)", selected},
        {"f:RefreshData() f.viewType = 1", ghost},
        {"f.Enabled = false assert(f.m_ViewType == 0) f.Enabled = true", normal},
        {"f.Alpha = 0.998", "Main 10/10 dithered, Face 10/10, Main 10/10 dithered, plain"},
        {"f.Alpha = 0.999", normal},
        {"f.Alpha = 0/0 assert(f.Alpha == 0) f.Alpha = 1.5 assert(f.Alpha == 1)", normal},
        {"f.isDotSelected = true f.IsGhost = true f.Enabled = false",
         "Matcap-Ghost 10/10, Matcap-Ghost-Face 10/10, Main 10/10, plain"}};
    for (auto& [script, look] : steps) {
        Run(script);
        EXPECT_EQ(Look(m_Actor), look) << script;
        EXPECT_EQ(Look(m_Bystander), normal);
        // The outline is counted globally, so a count that stayed up after a look has ended would
        // show here.
        EXPECT_EQ(RenderStateManger::instance()->screenOutlineObjectCount(), look == ghost ? 1 : 0);
        EXPECT_EQ(NameOf(Body()->Get("_EffectTex")), look == selected ? "eff_other_Selected" : "-");
    }
    // The actor's own layer comes from the prefab; the body, which has none there, has to be back
    // on 0 after its time on the outline layer.
    EXPECT_EQ(m_Actor->GetLayer(), LayerByName("Scene"));
    EXPECT_EQ(At(m_Actor, "Body")->GetLayer(), 0);
    EXPECT_EQ(m_Actor->GetInChildren<Renderer>()->GetSortingOrder(), 10);
}

TEST_F(ActorLooksTest, AClipUndoesItsOwnShaderAndNoLook)
{
    m_Lua->SetGlobal("stone", Load<Asset>("stone.asset"));
    Run("player = actor:Add('MaterialAnimation') player.clip = stone");
    // The clip swaps the shader at 0.5 and ends at 1. In the first row two quarters reach the
    // swap; three more pass the end, and the ghost shader returns, as the look is still on. In the
    // last row the look ends while the clip runs, so the clip must not bring the ghost shader
    // back.
    const std::tuple<const char*, int, const char*> steps[] = {
        // then so many quarters of the clip's second
        {"f.viewType = 1 player:Play()", 2, "Stone"}, {"", 3, "Matcap-Ghost"},
        {"f.viewType = 0 player:Play()", 1, "Main"},  {"", 4, "Main"},
        {"f.viewType = 1 player:Play()", 2, "Stone"}, {"f.viewType = 0", 3, "Main"}};
    for (auto& [script, quarters, shader] : steps) {
        Run(script);
        Quarters(quarters);
        EXPECT_EQ(Body()->GetShader()->GetName(), std::string("K4V/Actor/") + shader) << script;
    }
}

// The hero has a clip player from the start and two clips that change different things, so that
// looks and clips can overlap. One of his renderers is switched off, and another sits on an
// inactive object.
class TwoLooksAtOnce : public ActorLooksTest {
protected:
    void ShowHero()
    {
        m_Actor = Show("hero");
        Run("f, player = hero:Get('FadeComponent'), hero:Get('MaterialAnimation')");
    }
    // An empty step runs nothing and lets a quarter pass, so four bars in a row put a full second
    // between the scripts on their two sides.
    void Play(const std::string& story) // a quarter of a second after each step
    {
        for (const std::string& step : Split(story, '|')) {
            Run(step);
            Quarters(1);
        }
    }
    // All that a look or a clip could leave behind.
    static std::string Facts(SceneObject* actor)
    {
        // Inactive objects are included, because a look may have to restore them too.
        std::string facts;
        for (const Renderer* renderer : actor->AllInChildren<Renderer>(true)) {
            facts += Format("layer {0}{1}\n", renderer->GetOwner()->GetLayer(), renderer->GetEnabled() ? "" : " off");
            for (int slot = 0; slot < std::ssize(renderer->GetSharedMaterials()); ++slot) {
                const Material& material = *renderer->GetSharedMaterials()[slot];
                facts += material.GetShader()->GetName() + testing::PrintToString(material.GetKeywords());
                // Goes through the shader's defaults, the material's own values and the slot's
                // overrides. The first two are read through the material, and a name that the
                // shader declares is listed once. So a material that was given its default back
                // explicitly, such as 2 for _Cull, reads the same as one that was never touched.
                for (const PropertyBlock* block :
                     {&material.GetShader()->GetProperties(), &material.GetValues(), &renderer->Properties(slot)})
                    for (const auto& [name, value] : block->Entries())
                        if (block != &material.GetValues() || !material.GetShader()->GetProperties().Has(name))
                            facts += " " + name.Text() + " " +
                                     (block == &renderer->Properties(slot) ? value : material.Get(name)).ToText();
                facts += "\n";
            }
        }
        return facts;
    }
};

TEST_F(TwoLooksAtOnce, EndInAnyOrderAndLeaveTheActorAsHeWas)
{
    ShowHero();
    const std::string normal = Facts(m_Actor);
    // The clip hit names the keywords GLOW and FOG, of which bright.mat already has FOG; an undo
    // that removed both would change the facts. The stories end looks, clips, flashes and whole
    // components in different orders, also while the hero is inactive or has two components of one
    // class.
    for (const char* story :
         {"player:Play('hit') | f.viewType = 2 |||| f.viewType = 0", // selected while the clip has swapped the shader
          "player:Play('hit') | f.viewType = 1 | f.viewType = 0",
          "f.viewType = 1 | player:Play('hit') | f.viewType = 0 |||| player:Play('hit')", // first played during a look
          "f.viewType = 1 | player:Play('hit') | player:Play('pale', 3) | f:RefreshData() | player:StopAll() "
          "f.viewType = 0",
          "f.viewType = 1 | f:RimFlash(0.5) | f.viewType = 0",
          "f:RimFlash(1) | f.viewType = 1 |||| f.viewType = 0",
          "f:RimFlash(9) | f:RimFlash(0.25)",
          "f.viewType = 1 | hero.Active = false | hero.Active = true",
          "f.isEnableOutLine = true | hero.Active = false f.isEnableOutLine = false | hero.Active = true",
          "hero.Active = false | f.viewType = 1 | hero.Active = true | f.viewType = 0",
          "f.viewType = 2 | player:Play('hit') | hero.Active = false | hero.Active = true",
          "f.viewType = 1 | f:UpdatGhostColor() f:UpdateOutlineColor() | f.viewType = 2 | f:UpdateSelectedParams() | "
          "f.viewType = 0",
          "f.viewType = 1 | player:Play('hit') | f:Destroy()",
          "f.viewType = 2 | f:RimFlash(9) f:Destroy()",
          "f.Alpha = 0.5 f.isEnableOutLine = true f.IsGhost = true | f:Destroy()",
          "player:Play('hit') | f.viewType = 2 | player:Destroy() | f.viewType = 0",
          "other = hero:Add('FadeComponent') other.viewType = 1 | f.viewType = 2 | other.viewType = 0 | f.viewType = 0 "
          "other:Destroy()",
          "other = hero:Add('FadeComponent') f.viewType = 1 | other.viewType = 1 | f.viewType = 0 | other:Destroy()",
          "other = hero:Add('MaterialAnimation') other.clip = player.allClips[0] other:Play() | player:Play('hit') "
          "|||||| other:Destroy()",
          "other = hero:Add('MaterialAnimation') other.clip = player.allClips[0] player:Play('hit') | other:Play() | "
          "other:Destroy()"}) {
        // Each story begins with a new hero, so that nothing left over from one can hide or cause
        // a difference in the next.
        ShowHero();
        Play(story);
        // Two seconds let the clips and short flashes run out. The flashes of nine seconds are
        // ended by their stories, through a shorter flash or the end of the component.
        Quarters(8);
        EXPECT_EQ(Facts(m_Actor), normal) << story;
    }
    EXPECT_EQ(RenderStateManger::instance()->screenOutlineObjectCount(), 0);
}

TEST_F(TwoLooksAtOnce, StayOutOfClones)
{
    ShowHero();
    const std::string normal = Facts(m_Actor);
    for (const char* story : {"player:Play('hit') | f.viewType = 1", "f.viewType = 2 | player:Play('hit')",
                              "f:RimFlash(9) player:Play('pale')", "f.isEnableOutLine = true f.IsGhost = true"}) {
        ShowHero();
        Play(story);
        const std::string shown = Facts(m_Actor);
        // Both copies are made in the middle of the story. The whole copy has to look normal, a
        // copy of the body alone has to match the body of the whole copy, and the original has to
        // keep its look.
        SceneObject *copy = Clone(*m_Actor), *body = Clone(*At(m_Actor, "Body"));
        EXPECT_EQ(Facts(copy), normal) << story;
        EXPECT_EQ(Facts(body), Facts(At(copy, "Body"))) << story;
        EXPECT_EQ(Facts(m_Actor), shown) << story;
        m_Lua->SetGlobal("copy", copy->Get<FadeComponent>());
        // The copy's component starts without a look. Its own ghost look must then leave the
        // original alone, though both came from the same materials.
        Run("assert(copy.viewType == 0 and copy.Alpha == 1 and not copy.IsGhost) copy.viewType = 1");
        EXPECT_EQ(Facts(m_Actor), shown) << story;
        // The original goes first, so the copy cannot rely on anything that the original owns when
        // it returns to normal.
        DestroyNow(m_Actor);
        Run("copy.viewType = 0");
        EXPECT_EQ(Facts(copy), normal) << story;
    }
}

// A script that tints a slot, or a shadow that is drawn on it, keeps its values beside a clip's.
TEST_F(TwoLooksAtOnce, AClipTouchesItsOwnValuesOnly)
{
    ShowHero();
    Renderer* body = m_Actor->GetInChildren<SkinnedRenderer>();
    // One value is set before the clip begins and one while it runs, so neither a snapshot taken
    // at the start nor clearing the whole slot would pass.
    body->SetProperty("_Tint", ShaderValue(3), 0);
    Run("player:Play('hit')");
    Quarters(1);
    body->SetProperty("_Shade", ShaderValue(4), 0);
    // The two values of the script and one of the clip.
    EXPECT_EQ(body->Properties(0).Entries().size(), 3u);
    Run("player:StopAll()");
    // 3 + 4 = 7 holds when both values have outlived the clip.
    EXPECT_EQ(body->Properties(0).Get("_Tint").To<int>() + body->Properties(0).Get("_Shade").To<int>(), 7);
    EXPECT_FALSE(body->Properties(0).Has("_Hit"));
}

// Built on the plain base, because the constructor of ActorLooksTest packs the very picture that
// has to be absent here.
class ActorWithoutContent : public EffectsTest {};

TEST_F(ActorWithoutContent, IsSelectedWithoutTheDetailTextureAndTheLogNamesIt)
{
    PackWithShaders({{"body.shader", R"({ "Name": "K4V/Actor/Main" })"},
                     {"body.mat", R"({ "Shader": { "asset": "body.shader" } })"},
                     {"actor.prefab", R"({ "components": [{ "type": "FadeComponent" },
                        { "type": "SkinnedRenderer", "SharedMaterials": [{ "asset": "body.mat" }] }] })"}});
    const Renderer* body = Show("actor")->Get<Renderer>();
    Run("actor:Get('FadeComponent').viewType = ActorViewType.DotSelected");
    EXPECT_EQ(body->GetSharedMaterial()->GetShader()->GetName(), "K4V/Actor/Selected");
    EXPECT_EQ(NameOf(body->GetSharedMaterial()->Get("_EffectTex")), "-");
    // Every complaint has to name the picture, and there has to be at least one; a line about
    // anything else fails the match.
    EXPECT_THAT(TakeComplaints(), testing::MatchesRegex("([^\n]*eff_other_[Ss]elected.png[^\n]*\n)+"));
}

TEST_F(ActorLooksTest, ScriptsTintAndSpeedUp)
{
    Run("f:ChangeColor(FadeComponent._DetailColor, Color.New(0, 1, 0, 1)) f:UpdatGhostColor() f:UpdateOutlineColor()"
        "f:UpdateSelectedParams() f:CollectAnimators() f:CollectPSs() f.Speed = 150");
    EXPECT_EQ(Run("return FadeComponent.s_OutLineLayer"), "OutLineEffect");
    EXPECT_EQ(Body()->Get("_DetailColor").To<Color>(), (Color{0, 1, 0, 1}));
    EXPECT_EQ(Body()->Get("_EffectColor").To<Color>(), (Color{192 / 255.0f, 1, 0, 1}));
    EXPECT_EQ(Body()->Get("_ScreenOutLineColor").To<Color>(), Color::White());
    // The speed of 150 asked for above is cut to 100, also for the particles on the inactive Dust,
    // which is why the search below includes inactive objects.
    EXPECT_EQ(m_Actor->Get<Animator>()->GetSpeed(), 100);
    EXPECT_EQ(m_Actor->GetInChildren<Particles>(true)->GetSpeed(), 100);
}

TEST_F(ActorLooksTest, ATintStaysOnALookUntilItBeginsAnew)
{
    // The red tint has a green part of 0, while both default colours have 1. Refreshing the data
    // has to keep the 0, and leaving the look and entering it again has to bring back the 1.
    for (const char* name : {"_EffectColor", "_ScreenOutLineColor"}) {
        m_Lua->SetGlobal("name", std::string(name));
        Run("f.viewType = ActorViewType.Ghost f:ChangeColor(name, Color.New(1, 0, 0, 1)) f:RefreshData()");
        EXPECT_EQ(Body()->Get(name).To<Color>(), (Color{1, 0, 0, 1})) << name;
        Run("f.viewType = ActorViewType.Normal f.viewType = ActorViewType.Ghost");
        EXPECT_EQ(Body()->Get(name).To<Color>().g, 1) << name;
    }
}

TEST_F(ActorLooksTest, ATintBeforeTheFirstShowIsKept)
{
    // Under an inactive parent the copy has not been active yet when it is tinted. Switching the
    // parent on starts it, and that first start must not overwrite the colour.
    Run("shell = SceneObject.New() shell.Active = false copy = actor:Clone(shell.Transform):Get('FadeComponent')"
        "copy:ChangeColor(FadeComponent._DetailColor, Color.New(0, 1, 0, 1)) shell.Active = true "
        "assert(copy.Owner:GetInChildren('Renderer').SharedMaterial:GetColor('_DetailColor').g == 1)");
}

TEST_F(ActorLooksTest, ARimFlashReturnsToTheColourBeforeTheFirst)
{
    auto rim = [&] { return Body()->Get("_RimColor").To<Color>(); };
    Run("f:RimFlash(1)");
    EXPECT_EQ(rim(), (Color{5, 5, 5, 5}));
    Quarters(2);
    // Halfway through, a quarter of the way back is left, (1 - 0.5)²: red is 1 + 4 × 0.25 = 2 and
    // green 0 + 5 × 0.25 = 1.25.
    EXPECT_EQ(rim(), (Color{2, 1.25f, 1.25f, 2}));
    // A new flash begins while the first is still under way. Had it remembered the colour of that
    // moment, it would end on a half-faded one. Lengths of 0 and not-a-number have to end as well.
    for (const char* script : {"f:RefreshData() f:RimFlash(0.25)", "f:RimFlash(0)", "f:RimFlash(0/0)"}) {
        Run(script);
        Quarters(1);
        EXPECT_EQ(rim(), (Color{1, 0, 0, 1})) << script;
    }
    Run("f:RimFlash(1)");
    Quarters(1);
    // A colour set during a flash becomes the one to return to; after five quarters in all the
    // flash of one second is over.
    Run("f:ChangeColor(FadeComponent._RimColor, Color.New(0, 1, 0, 1))");
    Quarters(4);
    EXPECT_EQ(rim(), (Color{0, 1, 0, 1}));
    const int id = Body()->Id(); // nobody may hold it: then it stays
    Run("f:RimFlash(1) actor:Destroy()");
    Quarters(3);
    // Destroying the actor in the middle of a flash must not leave the material behind among the
    // assets.
    EXPECT_EQ(std::ranges::count(Asset::All(), id, &Asset::Id), 0);
}

TEST_F(ActorLooksTest, AfterimagesComeOnTimePlayTheirClipAndGo)
{
    MakeMainCamera();
    SceneObject* runner = Show("runner");
    runner->GetTransform()->SetPosition({0, 0, 5});
    runner->GetTransform()->SetLocalScale(Vec3(3));
    runner->GetInChildren<SkinnedRenderer>()->SetMesh(Mesh::Cube());
    // The rate is 0.5, yet nothing is there after two quarters; the third brings the first
    // afterimage.
    Quarters(2);
    EXPECT_TRUE(Afterimages().empty());
    Quarters(1);
    ASSERT_EQ(Afterimages().size(), 1u);
    // These references do not keep their objects alive: they turn empty once the object is
    // destroyed, which the checks further down use.
    const Ref<SceneObject> first = Afterimages()[0];
    const Ref<Mesh> pose = first->Get<MeshFilter>()->GetMesh();
    EXPECT_EQ(first->GetTransform()->GetWorldScale(), Vec3(1));
    // The cube reaches 0.5 from its centre, and the runner's scale of 3 makes that 1.5. As the
    // afterimage has the scale 1, the size has to be in its mesh.
    EXPECT_EQ(first->Get<Renderer>()->GetBounds().m_Extents, Vec3(1.5f)); // as large as the runner

    // Switching the component off stops new afterimages, but the one already there has to go on
    // ageing, play its clip and go, together with its mesh.
    Run("g = runner:Get('GhostComponent') g.Enabled = false");
    Quarters(3); // these begin with the ages 0, 0.25 and 0.5
    ASSERT_TRUE(first);
    EXPECT_EQ(first->Get<Renderer>()->Properties(0).Get("_Pale").To<float>(), 7);
    Quarters(2);
    EXPECT_FALSE(first || pose);

    Run("g.Enabled = true g.m_IsAutoControl = false assert(g:CreateGhost(nil) == nil)");
    // Without automatic control a second passes and no afterimage comes. One call with 1.25 then
    // makes a single one, although the rate of 0.5 fits into it twice.
    Quarters(4);
    Run("g:UpdateLogic(1.25)");
    EXPECT_EQ(Afterimages().size(), 1u);
    Run("g:UpdateLogic(1.25) g:UpdateLogic(1.25) runner:Clone():Get('GhostComponent'):CreateGhoust()");
    EXPECT_EQ(Afterimages().size(), 3u);
}

TEST_F(ActorLooksTest, ABillboardFacesWhoeverDrawsIt)
{
    Transform* eye = MakeMainCamera()->GetTransform();
    SceneObject* sign = Show("sign");
    // The fixed seed gives the same thirty places in every run.
    std::mt19937 random(7);
    auto any = [&] { return std::uniform_real_distribution<float>(-20, 20)(random); };
    // Both directions have length 1, so a product above 0.9999 means an angle of less than about
    // 0.8 degrees.
    auto expectAlong = [](Vec3 axis, Vec3 wanted) { EXPECT_GT(glm::dot(axis, glm::normalize(wanted)), 0.9999f); };
    for (int i = 0; i < 30; ++i) {
        const Vec3 at{any(), any(), any()}, from{any(), any(), any()};
        sign->GetTransform()->SetPosition(at);
        eye->SetPosition(from);
        // The eye aims beside the sign, by a tenth of the distance. That puts up to about 5.7
        // degrees between facing against the view and facing the eye itself, enough for the check
        // to tell the first two types apart.
        eye->LookAt(at + (eye->GetUp() * 0.1f * glm::length(at - from)), {any(), any(), any()});
        sign->Get<BillBoardComponent>()->Type = static_cast<BillBoardType>(i % 3);
        DrawFrame();
        // By type: against the view direction, towards the eye, and towards the eye with the
        // height left out. The second has no rule for its up direction here, so that is checked
        // for the other two alone.
        const Vec3 wanted[] = {-eye->GetForward(), from - at, (from - at) * Vec3(1, 0, 1)};
        expectAlong(sign->GetTransform()->GetForward(), wanted[i % 3]);
        if (i % 3 != 1)
            expectAlong(sign->GetTransform()->GetUp(), i % 3 == 0 ? eye->GetUp() : Vec3(0, 1, 0));
    }
}

} // namespace
