/*
 * Writes small packs into a folder of this process, opens them as bundles or as the application
 * package, and checks what is found, who owns it and when it ends. Errors that the engine logs are
 * collected, and TakeErrors hands them out once, so each check sees only those since the one
 * before. Frames are run by hand, which lets the tests tell work that is finished from work that
 * waits. Several tests rely on the order in which bundles were opened.
 */
#include "engine/assets/assets.h"
#include "engine/assets/builtin_store.h"
#include "engine/assets/bundle.h"
#include "engine/assets/data_asset.h"
#include "engine/assets/register.h"
#include "engine/assets/sprite.h"
#include "engine/data/digest.h"
#include "engine/data/files.h"
#include "engine/scene/scene_test_base.h"
#include "engine/scene/template.h"

#include <unistd.h>

namespace tessel {
namespace {

using Pack = std::vector<PackEntry>;
constexpr auto kText = AssetKind::Text;
constexpr auto kTemplate = AssetKind::Template;
// Only the start of a PNG, up to width and height: enough for a texture that is asked for its
// size, but there are no pixels to decode. The length is given because the text contains zeros.
const std::string kPicture("\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\0\x40\0\0\0\x20", 24); // 64 by 32

// Gives templates a described field that refers to a sprite, so a test can read back what the
// reference led to.
struct Shown : Component {
    Ref<Sprite> m_Sprite;
};

class BundleTest : public SceneTest {
protected:
    BundleTest()
    {
        RegisterAssets();
        Describe<Shown, Component>("Shown").Data("Sprite", &Shown::m_Sprite);
    }
    ~BundleTest() override
    {
        // The delay is shared by all tests, so one that raised it must not slow down the next.
        Assets::s_DelayFrames = 0;
        Files::DeleteFolder(m_Folder);
    }
    std::string Place(const std::string& name, const Pack& entries)
    {
        EXPECT_TRUE(Files::WriteAtomic(m_Folder + "/" + name, PackFile::Write(entries)));
        return m_Folder + "/" + name;
    }
    std::string TakeErrors()
    {
        std::string all;
        // Empties the list while reading it; a later call does not report the same error again.
        for (auto& error : std::exchange(m_Errors, {}))
            all += error + "\n";
        return all;
    }
    const std::string m_Folder = testing::TempDir() + "bundle_" + std::to_string(::getpid());
};

TEST_F(BundleTest, FindsWholeNamesInAnyLetterCase)
{
    // The order matters: the first entry only ends like the name that is looked for, and the
    // second has the same file name but another kind. A search that took either would not reach
    // the third.
    Bundle* bundle = Bundle::Open(Place("a", {{kText, "Assets/UI/big_icon.txt", "big"},
                                              {AssetKind::Texture, "Assets/icon.txt", kPicture},
                                              {kText, "Assets/UI/Icon.txt", "icon"}}));
    ASSERT_TRUE(bundle);
    auto textOf = [&](const char* name) {
        auto* text = dynamic_cast<TextAsset*>(bundle->Load(kText, name));
        return text ? text->Bytes() : "none";
    };
    EXPECT_EQ(textOf("icon.txt"), "icon"); // neither the end of another name nor another kind
    EXPECT_EQ(textOf("assets/ui/ICON.txt"), "icon");
    EXPECT_EQ(textOf("big_icon.txt"), "big");
    EXPECT_EQ(textOf("con.txt"), "none");
    // Part of a folder path is neither the full path nor the file name alone.
    EXPECT_EQ(textOf("UI/icon.txt"), "none");
    // With any kind allowed, the first match in stored order wins, which is the texture and not
    // the text after it.
    auto* first = dynamic_cast<Texture*>(bundle->Load(AssetKind::Any, "icon.txt"));
    ASSERT_TRUE(first);
    EXPECT_EQ(first->GetWidth(), 64);
    EXPECT_EQ(first->GetHeight(), 32);
    EXPECT_EQ(first, bundle->Load(AssetKind::Texture, "ICON.TXT"));
    EXPECT_EQ(bundle->GetAssetNames()[0], "assets/ui/big_icon.txt");
    EXPECT_EQ(TakeErrors(), "");
}

TEST_F(BundleTest, IsOpenOnceAndOwnsItsAssets)
{
    const std::string path = Place("a", {{kText, "a.txt", "a"}, {kText, "b.txt", "b"}});
    EXPECT_FALSE(Bundle::Open(m_Folder + "/missing"));
    // The file is good but its CRC-32 is not 1. The failed attempt must not stay in the list, or
    // the next opening would be refused.
    EXPECT_FALSE(Bundle::Open(path, 1));
    EXPECT_NE(TakeErrors().find("checksum"), std::string::npos);
    Ref<Bundle> bundle = Bundle::Open(path, Digest::Crc32(*Files::Read(path)));
    ASSERT_TRUE(bundle);
    EXPECT_FALSE(Bundle::Open(path));
    EXPECT_NE(TakeErrors().find("open already"), std::string::npos);

    Ref<Asset> text = bundle->Load(kText, "a.txt");
    // A bundle owns its assets, so destroying one directly is refused with an error and the
    // reference stays valid.
    DestroyNow(text.Get());
    EXPECT_TRUE(text);
    EXPECT_NE(TakeErrors(), "");
    bundle->Unload(true);
    EXPECT_FALSE(text);
    EXPECT_FALSE(bundle);

    bundle = Bundle::Open(path);
    text = bundle->Load(kText, "a.txt");
    // The text outlives its bundle and belongs to none from here on, so UnloadUnused may take it
    // as soon as the last reference is gone.
    bundle->Unload(false);
    EXPECT_TRUE(text);
    EXPECT_TRUE(Bundle::OpenNames().empty());
    BuiltinStore::UnloadUnused();
    EXPECT_TRUE(text);
    const int32_t id = text.Id();
    text = nullptr;
    BuiltinStore::UnloadUnused();
    // A destroyed asset can stay in the list until the frame ends, so being listed is no failure,
    // only being listed and alive. The number was kept because the reference is empty by now.
    for (Asset* asset : Asset::All())
        EXPECT_FALSE(asset->Id() == id && asset->Alive());
    EXPECT_EQ(TakeErrors(), "");
}

TEST_F(BundleTest, AsynchronousWorkEndsInTheNextFrameOrWhenAsked)
{
    auto open = Bundle::OpenAsync(Place("a", {{kText, "a.txt", "a"}}));
    EXPECT_FALSE(open->IsDone());
    Engine::RunFrame();
    ASSERT_TRUE(open->IsDone());

    // With a delay of 2, work waits two frames and ends in the third. Asking for the result does
    // not wait: `asked` is finished at once, while `slow`, begun together with it, keeps its
    // place.
    Assets::s_DelayFrames = 2;
    auto slow = open->Result()->LoadAsync(kText, "a.txt"), asked = open->Result()->LoadAsync(kText, "a.txt");
    Asset* text = asked->Result();
    ASSERT_TRUE(text);
    Engine::RunFrame();
    Engine::RunFrame();
    EXPECT_FALSE(slow->IsDone());
    Engine::RunFrame();
    ASSERT_TRUE(slow->IsDone());
    EXPECT_EQ(slow->Result(), text);

    auto late = open->Result()->LoadAsync(kText, "a.txt");
    // The bundle dies before the work runs. The operation must still end, with none as its result,
    // or whoever waits for it would wait forever.
    open->Result()->Unload(true);
    for (int frame = 0; frame < 3; ++frame)
        Engine::RunFrame();
    EXPECT_TRUE(late->IsDone());
    EXPECT_FALSE(late->Result());
    EXPECT_FALSE(slow->Result());       // it has ended since
    // The file exists and is no longer open, so an opening that went ahead would show in the list.
    Bundle::OpenAsync(m_Folder + "/a"); // nobody waits for it, so nobody would unload it
    for (int frame = 0; frame < 3; ++frame)
        Engine::RunFrame();
    EXPECT_TRUE(Bundle::OpenNames().empty());
}

TEST_F(BundleTest, TemplatesFindWhatTheyUseInOtherBundles)
{
    const std::string box =
        R"({"name": "Box", "components": [{"type": "Shown", "Sprite": {"asset": "ui/icons.atlas", "part": "coin"}}]})";
    const std::string atlas =
        R"({"Texture": {"asset": "icons.png"}, "Sprites": [{"Name": "all"}, {"Name": "coin", "Rect": [8, 0, 16, 16]}]})";
    Bundle* boxes = Bundle::Open(Place(
        "boxes", {{kTemplate, "ui/box.prefab", box}, {kTemplate, "ring.prefab", R"({"template": "ring.prefab"})"}}));
    auto spriteOf = [](Asset* made) { return static_cast<Template*>(made)->Root()->Get<Shown>()->m_Sprite.Get(); };
    // No open bundle has the atlas yet: the template is made all the same, with an empty sprite
    // and an error that names what is missing.
    EXPECT_FALSE(spriteOf(boxes->Load(kTemplate, "box.prefab")));
    EXPECT_NE(TakeErrors().find("icons.atlas"), std::string::npos);
    // This template is built from itself; that has to end in an error, not in endless loading.
    boxes->Load(kTemplate, "ring.prefab");
    EXPECT_NE(TakeErrors().find("it needs itself"), std::string::npos);
    boxes->Unload(true);

    // Nobody holds the atlas yet, but somebody will bring it.
    SpriteAtlas::Taker take;
    // Once somebody listens for needed atlases, a missing one is no error: the template gets a
    // sprite without a texture, to be completed when the taker is called.
    SpriteAtlas::s_OnNeeded.Add([&](const std::string& tag, const SpriteAtlas::Taker& taker) {
        EXPECT_EQ(tag, "icons");
        take = taker;
    });
    boxes = Bundle::Open(m_Folder + "/boxes");
    Sprite* promised = spriteOf(boxes->Load(kTemplate, "box.prefab"));
    ASSERT_TRUE(promised);
    EXPECT_FALSE(promised->GetTexture());
    Bundle* icons = Bundle::Open(
        Place("icons", {{AssetKind::Atlas, "icons.atlas", atlas}, {AssetKind::Texture, "icons.png", kPicture}}));
    auto* made = dynamic_cast<SpriteAtlas*>(icons->Load(AssetKind::Atlas, "icons.atlas"));
    ASSERT_TRUE(made);
    // Fills the sprite that was handed out before, so the template need not be loaded again.
    take(made);
    EXPECT_EQ(promised->GetTexture(), icons->Load(AssetKind::Texture, "icons.png"));
    EXPECT_EQ(promised->GetRect(), (Rect{8, 0, 16, 16}));
    // A sprite without a "Rect" covers the whole picture, here 64 by 32.
    EXPECT_EQ(made->Get("all")->GetRect(), (Rect{0, 0, 64, 32}));
    EXPECT_EQ(made->All()[1]->GetName(), "coin(Clone)");
    EXPECT_EQ(TakeErrors(), "");

    Ref<Sprite> shown = made->Get("coin");
    // Atlas and texture stay but have no bundle, so from here on only references keep them.
    icons->Unload(false);
    BuiltinStore::UnloadUnused();
    EXPECT_TRUE(shown) << "its atlas is unused, but not all of it";
    shown = nullptr;
    BuiltinStore::UnloadUnused();
    EXPECT_FALSE(made->Alive()); // its memory lasts until the frame ends
}

TEST_F(BundleTest, WhatAnAssetRefersToLiesBesideItFirst)
{
    // The first 16 bytes are kept and the size is replaced: the bytes 0, 0, 1, 0 make a width of
    // 256, and the height is 1. Different widths show which bundle a picture came from.
    const std::string sprite = R"({"Texture": {"asset": "coin.png"}})",
                      wide = kPicture.substr(0, 16) + std::string("\0\0\1\0\0\0\0\1", 8);
    auto place = [&](const char* name, const std::string& picture) {
        return Bundle::Open(
            Place(name, {{AssetKind::Texture, "coin.png", picture}, {AssetKind::Sprite, "coin.sprite", sprite}}));
    };
    auto width = [](Bundle* bundle) {
        return static_cast<Sprite*>(bundle->Load(AssetKind::Sprite, "coin.sprite"))->GetTexture()->GetWidth();
    };
    // Both are open before either is asked. If the newest simply went first, the sprite of `first`
    // would get the width 256.
    Bundle *first = place("first", kPicture), *second = place("second", wide);
    EXPECT_EQ(width(second), 256);
    EXPECT_EQ(width(first), 64);
    // This one has the sprite but no picture, so the search goes on from the newest of the others,
    // which is `second`.
    Bundle* third = Bundle::Open(Place("third", {{AssetKind::Sprite, "coin.sprite", sprite}}));
    EXPECT_EQ(width(third), 256) << "an update may have moved it out of the older one";
}

TEST_F(BundleTest, ScenesAndBuiltInAssetsAreFound)
{
    // The package is set when the engine starts, so it has to be started anew, and the asset types
    // registered again.
    Engine::Stop();
    ASSERT_EQ(Engine::Start({.m_Package = Place("game.apk",
                                                {{AssetKind::Any, "UI/Hint", "a plain file"},
                                                 {kText, "UI/Hint.txt", "built in"},
                                                 {AssetKind::Scene, "levels/Boot.tessel", R"([{"name": "Camera"}])"}}),
                             .m_VirtualClock = true}),
              "");
    RegisterAssets();
    auto hint = BuiltinStore::LoadAsync(kText, "ui/hint");
    Scenes::Load("Boot");
    Engine::RunFrame();
    EXPECT_TRUE(Scenes::Find("Camera"));
    ASSERT_TRUE(hint->Result());
    EXPECT_EQ(hint->Result()->GetName(), "Hint");
    BuiltinStore::Unload(hint->Result());
    // The operation does not keep its result alive; the next load makes another asset from the
    // same entry.
    EXPECT_FALSE(hint->Result());
    EXPECT_TRUE(BuiltinStore::Load(kText, "ui/hint"));
    EXPECT_FALSE(BuiltinStore::Load(kText, "hint.tx"));

    Bundle::Open(Place("level", {{AssetKind::Scene, "levels/battle_01.tessel", R"([{"name": "Arena"}])"}}));
    Scenes::Load("battle_01");
    Engine::RunFrame();
    EXPECT_TRUE(Scenes::Find("Arena"));
    // Loading a scene replaces the one before, also when the new one comes from a bundle and the
    // old one from the package.
    EXPECT_FALSE(Scenes::Find("Camera"));
    EXPECT_EQ(TakeErrors(), "");
}

TEST_F(BundleTest, DamagedAssetsAreNoneWithAReason)
{
    // JPEG stores the height before the width: 0 and 16, then 0 and 32. The copy cut to 14 bytes
    // ends in the middle of the height.
    const std::string jpeg("\xff\xd8\xff\xe0\0\x04\0\0\xff\xc0\0\x11\x08\0\x10\0\x20", 17); // 32 by 16
    Bundle* bundle =
        Bundle::Open(Place("a", {{AssetKind::Texture, "ok.jpg", jpeg},
                                 {AssetKind::Texture, "cut.jpg", jpeg.substr(0, 14)},
                                 {AssetKind::Texture, "huge.png", kPicture.substr(0, 16) + "\1\1\1\1\1\1\1\1"},
                                 {kTemplate, "bad.prefab", "{"},
                                 {AssetKind::Atlas, "bad.atlas", "[]"},
                                 {AssetKind::Data, "bad.asset", R"({"type": "Texture"})"},
                                 {AssetKind::Mesh, "bad.mesh", "{}"}}));
    ASSERT_TRUE(bundle);
    EXPECT_EQ(static_cast<Texture*>(bundle->Load(AssetKind::Texture, "ok.jpg"))->GetWidth(), 32);
    EXPECT_EQ(TakeErrors(), "");
    // Errors are taken within the loop, so each damaged asset has to log one of its own.
    for (const char* name : {"cut.jpg", "huge.png", "bad.prefab", "bad.atlas", "bad.asset", "bad.mesh"}) {
        EXPECT_FALSE(bundle->Load(AssetKind::Any, name)) << name;
        EXPECT_NE(TakeErrors(), "") << name;
    }
}

} // namespace
} // namespace tessel
