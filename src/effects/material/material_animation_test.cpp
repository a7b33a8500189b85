/*
 * Plays clips on a small actor in steps of a quarter second and compares what its renderers show
 * with values worked out beforehand. The fixture packs shaders, materials, clips and a prefab as
 * text, shows the prefab twice and hands one player to Lua, so a test can drive it from C++ or
 * from a script. Most values are straight ramps, so a shown number tells the time inside the clip.
 * The last two tests leave the player aside: one edits a clip directly, the other checks the
 * texture controller.
 */
#include "src/effects/material/material_animation.h"

#include "src/effects/effects_test_base.h"

using namespace tessel;

namespace {

std::string ClipOf(const std::string& fields, const std::string& blocks, const std::string& events = "",
                   const std::string& shader = "All")
{
    // A comma follows the fields, so they must hold at least one entry; blocks and events may be
    // empty.
    return R"({ "type": "MaterialAnimationClip", )" + fields + R"(, "m_AnimationDatas": [{ "shaderName": ")" + shader +
           R"(", "propertyBlocks": [)" + blocks + R"(], "eventList": [)" + events + "] }] }";
}

// A float that runs from 0 to `end`; kind 3 goes into the block, kind 5 into the material.
std::string Ramp(const std::string& name, int end, int kind = 3)
{
    // The tangents between the two keys equal the rise, which makes the ramp straight: to 8, it
    // gives 2 at 0.25 and 4 at 0.5.
    const std::string to = std::to_string(end);
    return R"({ "propertyName": ")" + name + R"(", "blockType": )" + std::to_string(kind) +
           R"(, "floatCurve": { "Keys": [[0, 0, 0, )" + to + "], [1, " + to + ", " + to + ", 0]] } }";
}

class MaterialAnimationTest : public EffectsTest {
protected:
    MaterialAnimationTest()
    {
        // GLOW is new to the skin and comes halfway; FOG is on its material already and has no
        // time, so it fires at 0. Undoing must take GLOW away and leave FOG.
        const std::string glow = R"({ "stringValue": "GLOW", "time": 0.5 }, { "stringValue": "FOG" })";
        const std::string swap = R"({ "eventType": 1, "objectValue": { "asset": "ghost.shader" }, "time": 0.75 })";
        // Body has skin in slots 0 and 2, cloth in 1 and null in 3, so a clip for Skin has to
        // reach two slots and pass over the others. Dust wears the same skin on a particle
        // renderer, which stays unchanged unless isApplyAllRenders is set.
        Pack({{"skin.shader", R"({ "Name": "Skin", "Properties": { "_Cull": 2 } })"},
              {"cloth.shader", R"({ "Name": "Cloth" })"},
              {"ghost.shader", R"({ "Name": "Ghost", "Properties": { "_Cull": 2 } })"},
              {"skin.mat", R"({ "Shader": { "asset": "skin.shader" }, "Keywords": ["FOG"] })"},
              {"cloth.mat", R"({ "Shader": { "asset": "cloth.shader" } })"},
              {"hit.asset",
               ClipOf(R"("delayTime": 0.5)", Ramp("_A", 8) + "," + Ramp("_Cull", 4, 5), glow + "," + swap, "Skin")},
              {"pulse.asset", ClipOf(R"("wrapMode": 2)", Ramp("_A", 100) + "," + Ramp("_Cull", 40, 5), glow)},
              {"slow.asset", ClipOf(R"("duration": 8, "wrapMode": 4)", Ramp("_B", 32))},
              {"blink.asset", ClipOf(R"("duration": 0)", Ramp("_C", 1))},
              {"kinds.asset", ClipOf(R"("duration": 1)", R"(
                  { "propertyName": "_I", "intValue": 3 }, { "blockType": 3 }, { "propertyName": "_X", "blockType": 9 },
                  { "propertyName": "_F", "blockType": 3, "floatValue": 7 },
                  { "propertyName": "_V", "blockType": 1, "vectorCurvey": { "Keys": [{ "Value": 5 }] } },
                  { "propertyName": "_K", "blockType": 2, "colorValueType": 1, "colorIntensity": 1, "colorGradient":
                    { "Keys": [[0, [0, 0, 0, 1]], [1, [1, 2, 0, 1]]] } })")},
              {"set.asset", R"({ "type": "MaterialAnimationContainer", "clips": [{ "asset": "slow.asset" }, null,
                  { "asset": "blink.asset" }] })"},
              {"actor.prefab", R"({ "components": [{ "type": "UnitResourceHolder" }, { "type": "MaterialAnimation",
                  "playAutomatically": false, "m_Clip": { "asset": "hit.asset" },
                  "m_AllClips": [{ "asset": "hit.asset" }, { "asset": "pulse.asset" }, { "asset": "kinds.asset" }] }],
                "children": [{ "name": "Root", "children": [
                  { "name": "Body", "components": [{ "type": "SkinnedRenderer", "SharedMaterials":
                    [{ "asset": "skin.mat" }, { "asset": "cloth.mat" }, { "asset": "skin.mat" }, null] }] },
                  { "name": "Dust", "components": [{ "type": "ParticleRenderer", "SharedMaterials": [{ "asset": "skin.mat" }] }] }
                ] }] })"}});
        // The first showing loads the clips, and kind 9 in kinds.asset is reported then. Taking
        // that report here keeps it out of the exact comparison in a later test.
        m_Bystander = Show("actor");
        EXPECT_THAT(TakeComplaints(), testing::HasSubstr("there is no value 9 of MaterialAnimationClip.BlockType"));
        m_Actor = Show("actor");
        m_Player = m_Actor->Get<MaterialAnimation>();
        m_Body = m_Actor->GetInChildren<SkinnedRenderer>();
        m_Lua->SetGlobal("player", m_Player);
        m_Lua->SetGlobal("set", Load<Asset>("set.asset"));
    }
    // "block's _A, material's _Cull, shader, keywords" of a slot.
    static std::string Look(Renderer* renderer, int slot = 0)
    {
        // The pointer is dereferenced, so the slot must hold a material; slot 3 of the body cannot
        // be asked.
        const Material& material = *renderer->GetSharedMaterials()[slot];
        const PropertyBlock block = renderer->Properties(slot);
        std::string look = (block.Has("_A") ? NumberText(block.Get("_A").To<float>()) : "-") + " " +
                           NumberText(material.Get("_Cull").To<float>()) + " " + material.GetShader()->GetName();
        for (const std::string& keyword : material.GetKeywords())
            look += " " + keyword;
        return look;
    }
    float Shown(const char* name) { return m_Body->Properties(0).Get(name).To<float>(); }

    SceneObject *m_Actor, *m_Bystander;
    MaterialAnimation* m_Player;
    Renderer* m_Body;
};

TEST_F(MaterialAnimationTest, AClipWaitsRunsAndLeavesEverythingAsItWas)
{
    // The second round shows that the first left nothing behind: the events fire again and the
    // values start over.
    for (int round = 0; round < 2; ++round) {
        Run("assert(player:Play())");
        // The clip waits 0.5 s and runs 1 s. Frame 1 still waits; frames 2 to 6 sample 0, 0.25,
        // 0.5, 0.75 and 1, so _A climbs by 2 and _Cull by 1, GLOW comes at 0.5 and Ghost at 0.75.
        // Frame 7 is past the end, and everything is undone.
        for (const char* look : {"- 2 Skin FOG", "0 0 Skin FOG", "2 1 Skin FOG", "4 2 Skin FOG GLOW",
                                 "6 3 Ghost FOG GLOW", "8 4 Ghost FOG GLOW", "- 2 Skin FOG"}) {
            Quarters(1);
            EXPECT_EQ(Look(m_Body), look);
            EXPECT_EQ(Look(m_Body, 2), look);
            EXPECT_EQ(Look(m_Body, 1), "- 0 Cloth");
            EXPECT_EQ(Look(m_Actor->GetInChildren<ParticleRenderer>()), "- 2 Skin FOG");
            EXPECT_EQ(Look(m_Bystander->GetInChildren<Renderer>()), "- 2 Skin FOG");
        }
        EXPECT_FALSE(m_Player->isPlaying());
    }
}

TEST_F(MaterialAnimationTest, ADefaultClipThatIsNotListedStaysStillAndIsNamed)
{
    // The clip stays the default after it leaves the list. Switching the component off and on
    // gives playAutomatically its chance to start it.
    Run("player:RemoveClip(player.clip) player.playAutomatically = true player.Enabled = false player.Enabled = true");
    EXPECT_FALSE(m_Player->isPlaying());
    EXPECT_THAT(TakeComplaints(), testing::HasSubstr("m_AllClips"));
}

TEST_F(MaterialAnimationTest, TheLowerLayerWinsAndItsEndGivesTheOthersAnotherFrame)
{
    Quarters(1);
    Run("player:AddClips(set) player:Play('slow', 9) player:Play('pulse', 5) player:Play('hit', 2)");
    EXPECT_EQ(m_Player->GetPlayedTime(9), 0.5f); // two others were started
    Quarters(3);
    // The clip has played 0.75 s, of which 0.5 are its delay, so _A is a quarter of 8.
    EXPECT_EQ(Shown("_A"), 2);
    EXPECT_EQ(m_Body->Properties(1).Get("_A").To<float>(), 100); // the cloth has the higher layer only
    Quarters(4);
    EXPECT_FALSE(m_Player->IsPlaying("hit"));
    // Three frames, four frames and one more from the end of "hit" are eight quarters; with the
    // first 0.5 they make 2.5 s. The ramp of "slow" then stands at 32 * 2.5 / 8 = 10.
    EXPECT_EQ(m_Player->GetPlayedTime(9), 0.5f + 8 * 0.25f);
    EXPECT_EQ(Shown("_B"), 10);
    // The loop went back to 0 in the first of the four frames; the other three and the extra one
    // bring it to 1 again, hence the full 100 and 40.
    EXPECT_EQ(Look(m_Body), "100 40 Skin FOG GLOW");
    Quarters(40);
    EXPECT_EQ(m_Player->GetPlayedTime(9), 8); // held at its end

    m_Player->SetEnabled(false);
    EXPECT_EQ(Look(m_Body), "- 2 Skin FOG");
    EXPECT_EQ(Look(m_Body, 1), "- 0 Cloth");
    EXPECT_TRUE(m_Body->Properties(0).IsEmpty());
}

TEST_F(MaterialAnimationTest, ARebuildNeitherHidesNorRemembersWhatOtherLayersShow)
{
    m_Player->Play("hit", 3);
    Quarters(4);
    Run("player:AddClips(set) player:Play('slow')");
    Quarters(1);
    // After four frames "hit" was at 0.5. The start of "slow" gave it another frame and the last
    // one brought it to 1, hence 8, while "slow" has run 0.25 of its 8 s.
    EXPECT_EQ(Shown("_A"), 8);
    EXPECT_EQ(Shown("_B"), 1);

    Run("player:StopAll() player:Play('hit', 3)");
    Quarters(4);
    m_Player->Play("pulse"); // for the first time, while the other has its own "_Cull" in the material
    // The clip that wrote first stops first. The material's own 2 must return in the end, not the
    // value that "hit" had there when "pulse" began.
    m_Player->Stop("hit");
    m_Player->Stop();
    EXPECT_EQ(Look(m_Body), "- 2 Skin FOG");
}

TEST_F(MaterialAnimationTest, EachKindOfBlockGivesItsValue)
{
    m_Player->Play("kinds");
    Quarters(1);
    const PropertyBlock block = m_Body->Properties(1);
    // The entries are _I, _F, _V and _K; the nameless block and the one of kind 9 add none.
    EXPECT_EQ(block.Entries().size(), 4u);
    EXPECT_EQ(block.Get("_I").To<int>(), 3);
    EXPECT_EQ(block.Get("_F").To<float>(), 0); // a curve that is missing, not the constant
    EXPECT_EQ(TakeComplaints(), "The clip \"kinds\" writes 0 to \"_F\": it lacks \"floatValueType\": 0\n");
    EXPECT_EQ(block.Get("_V").To<Vec4>(), Vec4(0, 5, 0, 0));
    EXPECT_EQ(block.Get("_K").To<Color>(), (Color{0.5f, 1, 0, 2}));
}

TEST_F(MaterialAnimationTest, ScriptsReachEveryMember)
{
    Quarters(1);
    // The order matters: isForceCollectRenders is true until the first Play has collected. Layers
    // run from 0 to 9, so 10 and -1 are refused. The list grows from three clips to four with
    // "slow", nil adds nothing, and removing "slow" and "hit" leaves two.
    Run(R"(
        assert(not player.isApplyAllRenders and not player.playAutomatically and player.isForceCollectRenders)
        local slow, own = set.clips[0], MaterialAnimationContainer.New()
        own.clips:Add(slow)
        player:AddClips(own)
        player:AddClips(nil)
        assert(player.allClips.Count == 4 and player.allClips[3] == slow)
        player.clip = slow
        player.warpMode = ClipRunWrapMode.Loop
        assert(player:Play() and player.isPlaying and not player.isForceCollectRenders)
        player:Update()
        local layer = player.clipPlayers[0]
        assert(player.playedTime == 0.25 and layer.playedClipName == 'slow' and layer.runWrapMode == 2)

        player:AddClip(slow, 'renamed') -- plays and stops by its first name, is removed by the new one
        assert(player:IsPlaying('slow') and layer.playedClipName == 'renamed')
        assert(not player:Play() and not player.isPlaying and layer.playedClipName == nil)
        assert(player:Play('slow', 9) and not player:Play('slow', 10) and not player:Play('slow', -1))
        player:StopLayer(10)
        player:Stop('slow')
        assert(not player:IsPlaying('slow') and player:GetPlayedTime(77) == 0)
        player:RemoveClip('slow')
        assert(player.allClips.Count == 4)
        player:RemoveClip('renamed')
        player:RemoveClip(player.allClips[0])
        player:RemoveClip(nil)
        assert(not player:Play('hit') and player.allClips.Count == 2)

        player.isApplyAllRenders = true
        player:ForceCollectRenders()
        assert(player:Play('pulse'))
        assert(SceneObject.New():Add('ClipPlayer').PlayAutomatically) -- the engine's is another
    )");
    // A clip without a delay is sampled at 0 by Play itself, so both ramps show 0 before another
    // frame runs.
    EXPECT_EQ(Look(m_Actor->GetInChildren<ParticleRenderer>()), "0 0 Skin FOG");
}

TEST_F(MaterialAnimationTest, ItOutlivesWhatItDrives)
{
    Run("player:AddClips(set) assert(player:Play('blink', 1)) player:Play('pulse') held = player.clipPlayers[0]");
    Quarters(1);
    EXPECT_FALSE(m_Player->IsPlaying("blink")); // a duration of 0
    // What the clip works on goes step by step while it plays: a material, the slots, the
    // renderer, then the clip's own asset.
    DestroyNow(m_Body->GetMaterial());
    m_Body->SetSharedMaterials({});
    Quarters(2);
    DestroyNow(m_Body);
    DestroyNow(Load<Asset>("pulse.asset"), true);
    Quarters(2);
    Run("player:Stop() assert(not player:Play('pulse')) player:ForceCollectRenders() assert(not player:Play('hit'))");
    DestroyNow(m_Actor);
    // The script still holds a layer whose owner is gone; these calls must do nothing and raise no
    // error.
    Run("held:Update() held:Sample(0) held:ReSetState() held:Stop() assert(not held:IsPlayedClipName('pulse'))");
    Run(R"(local asleep = SceneObject.New() asleep.Active = false
           assert(asleep:Add('MaterialAnimation').clipPlayers == nil and not asleep:Get('MaterialAnimation'):Play('hit')))");
}

TEST_F(MaterialAnimationTest, EditingAddsNothingTwice)
{
    auto* clip = new MaterialAnimationClip;
    auto block = MaterialAnimationClip::PropertyBlock::defulat();
    EXPECT_TRUE(clip->AddPropertyBlock("Skin", block));
    EXPECT_FALSE(clip->AddPropertyBlock("Skin", block));
    EXPECT_TRUE(clip->AddPropertyBlock("Cloth", block));
    clip->AddDefualtEvent("Cloth");
    // A colour block goes to the renderer, so Skin needs no material instance; the event makes
    // Cloth need one.
    EXPECT_FALSE(clip->GetAnimationData("Skin")->isNeedUseMaterialInstance());
    EXPECT_TRUE(clip->GetAnimationData("Cloth")->isNeedUseMaterialInstance());
    EXPECT_TRUE(clip->DeleteAnimationData("Skin"));
    EXPECT_FALSE(clip->DeleteAnimationData("Skin"));
    EXPECT_EQ(clip->animationData().size(), 1u);

    const int id = block.propertyID();
    block.propertyName = "_Other";
    EXPECT_EQ(block.propertyID(), id);
}

TEST_F(EffectsTest, AControllerAddsItsTexturesToTheBlock)
{
    // The content file must exist, since the result of the read is dereferenced.
    Pack({{"dot.png", *Files::Read(ContentPath("ui/ui_glow.png"))},
          {"plain.mat", "{}"},
          {"sign.prefab",
           R"({ "components": [{ "type": "MeshRenderer" }, { "type": "MaterialRef", "mat": { "asset": "plain.mat" } },
            { "type": "MaterialPropertyBlockController", "currentRender": { "ref": "", "type": "MeshRenderer" },
              "textureNames": ["_Dot", " ", "_None"], "textures": [{ "asset": "dot.png" }, { "asset": "dot.png" }, null] },
            { "type": "MaterialPropertyBlockController", "currentRender": { "ref": "", "type": "MeshRenderer" },
              "textureNames": ["_Second"], "textures": [{ "asset": "dot.png" }] },
            { "type": "MaterialPropertyBlockController", "currentRender": { "ref": "", "type": "MeshRenderer" },
              "textureNames": ["_Uneven", "_Lists"], "textures": [{ "asset": "dot.png" }] }] })"}});
    const PropertyBlock block = Show("sign")->Get<Renderer>()->Properties();
    // _Dot and _Second count. The blank name and the null texture are skipped, the second
    // controller keeps what the first added, and the third, with two names for one texture, adds
    // nothing.
    EXPECT_EQ(block.Entries().size(), 2u);
    EXPECT_EQ(block.Get("_Dot").To<Texture*>()->GetName(), "dot");
}

} // namespace
