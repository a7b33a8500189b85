/*
 * Tests how resources reach the components that use them: atlases asked for by tag, parts that
 * actors share from a holder, and the build number. Each test installs small files as text, lets
 * the components work for some frames and compares what they got. The shared fixture registers UI
 * and animation first, and the tests of the build number inherit it.
 */
#include "engine/animation/clip.h"
#include "engine/animation/register.h"
#include "engine/render/renderer.h"
#include "engine/scene/template.h"
#include "engine/ui/register.h"
#include "src/resource/components/game_object_cache_pool.h"
#include "src/resource/components/role_res_ref.h"
#include "src/resource/components/sprite_atlas_binding.h"
#include "src/resource/load_test_base.h"
#include "src/resource/settings/build_number.h"

using namespace tessel;

class ResourceComponents : public LoadTest {
protected:
    ResourceComponents()
    {
        RegisterUi();
        RegisterAnimation();
    }
    std::string Ask(const std::string& tag) // what the atlas's takers were given, in the next frames
    {
        // Shared with the taker and captured by value, since an answer may come after this method
        // has returned.
        auto answers = std::make_shared<std::string>();
        // Each answer adds a word and a space, so an empty result means that nobody answered, and
        // "none " that somebody answered without an atlas.
        SpriteAtlas::s_OnNeeded(
            tag, [answers](SpriteAtlas* atlas) { *answers += (atlas ? atlas->GetName() : "none") + " "; });
        Frames(5);
        return *answers;
    }
};

TEST_F(ResourceComponents, AtlasesComeWhenTheirSpritesAreNeeded)
{
    Install({{"bundles/icons/icons.spriteatlas", R"({"Sprites": []})"}});
    auto* manager = (new SceneObject)->Add<SpriteAtlasLateBindingManager>();
    EXPECT_EQ(SpriteAtlasLateBindingManager::Instance(), manager);
    EXPECT_EQ(Ask("icons"), "icons ");
    // The manager keeps silent about an atlas that it can't bring.
    EXPECT_EQ(Ask("missing"), "");
    auto* other = (new SceneObject)->Add<LoadSpriteAtlas>();
    EXPECT_EQ(Ask("icons"), "icons icons "); // each of them answers
    DestroyNow(manager);
    EXPECT_EQ(SpriteAtlasLateBindingManager::Instance(), nullptr);
    // Only the other component listens now, and it answers for a missing atlas too.
    EXPECT_EQ(Ask("missing"), "none ");

    // The component is destroyed while this request is under way; its routine must end with it and
    // never reach the taker.
    SpriteAtlas::s_OnNeeded("icons", [](SpriteAtlas*) { ADD_FAILURE() << "answered after its end"; });
    DestroyNow(other->GetOwner());
    EXPECT_EQ(Ask("icons"), "");
    ExpectEmpty();
}

TEST_F(ResourceComponents, ActorsShareThePartsOfTheirHolders)
{
    // The child of the holder is inactive, so its parts are found only if the search takes in
    // inactive objects.
    Install({{"bundles/parts/body.mesh", "{}"},
             {"bundles/parts/skin.mat", "{}"},
             {"bundles/parts/run.anim", R"({"Length": 2})"},
             {"bundles/parts/parts.prefab",
              R"({"name": "Parts", "children": [{"name": "Body", "active": false, "components": [
                 {"type": "SkinnedRenderer", "Mesh": {"asset": "body.mesh"}, "SharedMaterials": [{"asset": "skin.mat"}]},
                 {"type": "ClipPlayer", "Clips": [{"asset": "run.anim"}]}]}]})"}});
    // The kinds are the numbers of RefCmpResType. Four of the five entries name a holder that
    // loads, so each actor retains "parts.prefab" four times, and two actors make eight.
    Template* actor =
        Template::FromText("actor", R"({"name": "Actor", "components": [{"type": "RoleResRef", "m_ResRefInfoList": [
        {"refType": 0, "node": {"ref": "Still"}, "resHolderName": "parts.prefab", "resName": "body"},
        {"refType": 3, "node": {"ref": "Skin"}, "resHolderName": "parts.prefab", "resName": "skin"},
        {"refType": 1, "node": {"ref": "Skin"}, "resHolderName": "parts.prefab", "resName": "missing"},
        {"refType": 4, "node": {"ref": "Skin"}, "resHolderName": "parts.prefab", "resName": "run", "isInAnimList": true},
        {"refType": 0, "node": {"ref": "Still"}, "resHolderName": "missing.prefab", "resName": "body"}]}],
        "children": [{"name": "Still", "components": [{"type": "MeshFilter"}]},
                     {"name": "Skin", "components": [{"type": "SkinnedRenderer", "SharedMaterials": [null, null]},
                                                     {"type": "ClipPlayer"}]}]})");
    SceneObject *first = Clone(*actor->Root()), *second = Clone(*actor->Root());
    EXPECT_THAT(TakeComplaints(), testing::HasSubstr("\"parts.prefab\" has no mesh \"missing\""));
    auto* still = first->GetInChildren<MeshFilter>();
    auto* skin = first->GetInChildren<SkinnedRenderer>();
    ASSERT_TRUE(still->GetMesh());
    // The same pointer, not merely an equal mesh: the actors share it.
    EXPECT_EQ(still->GetMesh(), second->GetInChildren<MeshFilter>()->GetMesh());
    EXPECT_EQ(skin->GetSharedMaterials().at(0)->GetName(), "skin");
    EXPECT_EQ(skin->GetSharedMaterials().size(), 2u) << "the other slots stay";
    EXPECT_EQ(skin->GetMesh(), nullptr);
    auto* player = first->GetInChildren<ClipPlayer>();
    EXPECT_TRUE(player->Find("run"));
    // The entry asks for the list only, so the clip is found by name but isn't the default.
    EXPECT_EQ(player->GetDefaultClip(), nullptr);

    DestroyNow(first);
    Frames(3);
    EXPECT_TRUE(second->GetInChildren<MeshFilter>()->GetMesh()); // it still holds them
    // With the first actor gone four uses are left, and this makes five. Destroying the template
    // then forces the next call to load it again, with the count going on to six.
    DestroyNow(GameObjectCachePool::Retain("parts.prefab"));
    SceneObject* again = GameObjectCachePool::Retain("parts.prefab");
    EXPECT_TRUE(again && again->Alive()) << "a scene that ended took the first one along";
    Manager().DisposeAll();
    Frames(3);
    // The seventh use, and again a reload, as the parts were disposed of though the object
    // remained.
    EXPECT_TRUE(GameObjectCachePool::Retain("parts.prefab")->GetInChildren<SkinnedRenderer>(true)->GetMesh());
    // Gives back the three uses of the test itself, which leaves the four of the second actor; its
    // end brings the count to zero.
    for (int times = 0; times < 3; ++times)
        GameObjectCachePool::Release("parts.prefab");
    DestroyNow(second);
    ExpectEmpty();
    GameObjectCachePool::Release("parts.prefab"); // one too many
}

struct BuildCase {
    const char *name, *file, *content, *number;
};
class BuildNumberTest : public ResourceComponents, public testing::WithParamInterface<BuildCase> {};

TEST_P(BuildNumberTest, IsThatOfTheResources)
{
    Install({{std::string("bundles/build/") + GetParam().file, GetParam().content}});
    EXPECT_EQ(BuildNumber::ResBuildNumber(), GetParam().number);
    ExpectEmpty();
}
// The number is the text of the file; an empty file gives "error" and a missing one "none". The
// third case installs a file of another name. GoogleTest takes only letters, digits and
// underscores in the names made here.
INSTANTIATE_TEST_SUITE_P(Resources, BuildNumberTest,
                         testing::Values(BuildCase{"There", "ResBuildNumber.bytes", "1207", "1207"},
                                         BuildCase{"Empty", "ResBuildNumber.bytes", "", "error"},
                                         BuildCase{"Missing", "other.txt", "1", "none"}),
                         [](const auto& c) { return std::string(c.param.name); });
