// What each kind of resource hands out, and the loaders that scripts use.
#include "src/resource/load_test_base.h"

#include "engine/assets/assets.h"
#include "engine/assets/data_asset.h"
#include "engine/assets/image_file.h"
#include "engine/assets/sprite.h"
#include "engine/lua/lua_state.h"
#include "engine/render/material.h"
#include "src/resource/group_loader.h"
#include "src/resource/loaders/asset_loader.h"
#include "src/resource/resource_loader.h"

using tessel::SceneObject, tessel::Scenes;
using testing::HasSubstr;

namespace {

const std::string kPicture = tessel::ImageFile::EncodePng({64, 32});

// One row per kind. Where m_Result is null, the handle must carry exactly m_Bytes; otherwise it
// must carry an object of the class named.
struct KindCase {
    const char* m_File;
    LoadType m_LoadType;
    std::string m_Bytes;
    const char* m_Result; // a class, or the text itself
};
// The length given for note.txt keeps its zero byte. Without it the string would end after "a",
// and a loader that cuts text at a zero would go unnoticed.
const KindCase kKinds[] = {
    {"view.prefab", LoadType::SceneObject, R"({ "name": "View" })", "SceneObject"},
    {"icons.spriteatlas", LoadType::SpriteAtlas, R"({ "Texture": { "asset": "picture.png" } })", "SpriteAtlas"},
    {"picture.png", LoadType::Texture, kPicture, "Texture"},
    {"skin.mat", LoadType::Mat, R"({ "RenderQueue": 3000 })", "Material"},
    {"song.sound", LoadType::Audio, R"({ "Length": 3 })", "AudioClip"},
    {"intro.movie", LoadType::VideoClip, R"({ "Length": 3 })", "MovieClip"},
    {"any.shader", LoadType::Asset, R"({ "RenderQueue": 3000 })", "Shader"},
    {"note.txt", LoadType::Text, std::string("a\0b", 3), nullptr},
    {"table.csv", LoadType::CSV, "1,2", nullptr},
};

// Puts every file into a bundle and also among the loose ones, then loads each from both places,
// synchronously and not: 9 kinds, 2 places and 2 ways make 36 loads.
TEST_F(LoadTest, EveryKindHandsOutItsOwn)
{
    std::vector<SourceFile> sources;
    for (auto& kind : kKinds) {
        sources.push_back({std::string("bundles/all/") + kind.m_File, kind.m_Bytes});
        sources.push_back({std::string("builtin/") + kind.m_File, kind.m_Bytes});
    }
    Install(sources);
    for (bool isLoose : {false, true}) {
        ResourceConfig::s_PUBLIC = !isLoose; // which of the two goes first
        for (auto& kind : kKinds)
            for (bool isSync : {false, true}) {
                SCOPED_TRACE(std::string(kind.m_File) + (isLoose ? ", loose" : "") + (isSync ? ", at once" : ""));
                auto request = isSync ? Sync(kind.m_File, kind.m_LoadType) : Async(kind.m_File, kind.m_LoadType);
                ASSERT_TRUE(WaitFor({request}));
                // A handle has an AssetInfo if its resource came loose, which proves that the
                // intended one of the two files was used.
                EXPECT_EQ(bool(request->GetAssetInfo()), isLoose);
                if (kind.m_Result) {
                    auto* object = request->ObjAs<tessel::Object>();
                    ASSERT_TRUE(object);
                    EXPECT_EQ(tessel::ClassName(typeid(*object)), kind.m_Result);
                } else {
                    EXPECT_EQ(TextOf(request), kind.m_Bytes);
                }
                request->Dispose();
            }
        // The bundles must be closed before the other place has its turn, or the rounds would mix.
        ExpectEmpty();
    }
    // The setting is static and would otherwise carry over into later tests.
    ResourceConfig::s_PUBLIC = true;
    EXPECT_EQ(TakeComplaints(), "");
}

// Raw files are read directly, without a bundle around them. The test goes through their sources
// in turn: the package, a loose file, a download that is newer, one that has vanished and one that
// is cut short.
TEST_F(LoadTest, RawFilesAreReadWhereTheyLie)
{
    Install({{"files/first.txt", "first"}, {"files/second.cfg", "second"}, {"builtin/loose.txt", "loose"}});
    Manager().m_OnLoadedResource = [](const ResRequestPtr& request) { // another file in the midst of the first
        // The check of the name keeps this function from asking for second.cfg again, should the
        // inner load call it too.
        if (request->m_Name == "first.txt") {
            EXPECT_EQ(TextOf(Sync("second.cfg", LoadType::Config)), "second");
        }
    };
    auto first = Async("first.txt", LoadType::Txt);
    // No frame has run since the request: a raw file is read within the call even when asked for
    // asynchronously.
    EXPECT_TRUE(first->Ready());
    EXPECT_EQ(TextOf(first), "first");
    EXPECT_EQ(TextOf(Async("loose.txt", LoadType::Txt)), "loose");
    // From here on the downloaded file goes before the package's.
    Download("first.txt", "newer");
    EXPECT_EQ(TextOf(Sync("first.txt", LoadType::Txt)), "newer");
    EXPECT_EQ(TakeComplaints(), "");
    // Both requests are made before the first round. The asynchronous one fails only when its own
    // WaitFor runs frames, so each round finds a message of its own.
    for (auto& asText : {Sync("first.txt", LoadType::Text), Async("first.txt", LoadType::Text)}) {
        ASSERT_TRUE(WaitFor({asText}));
        EXPECT_TRUE(asText->Obj().IsNone());
        EXPECT_THAT(TakeComplaints(), HasSubstr("first.txt: it is a plain file"));
    }

    // The file goes but its entry still says that it is loaded. The load must then fail with a
    // message and an empty handle, and must not keep anybody waiting.
    tessel::Files::Delete(Download("first.txt"));
    auto failed = Async("first.txt", LoadType::Txt);
    ASSERT_TRUE(WaitFor({failed}));
    EXPECT_TRUE(failed->Obj().IsNone());
    EXPECT_THAT(TakeComplaints(), HasSubstr("LoadMem error"));

    Frames(1);
    // Three bytes remain of the six in "second". The manager must notice, read the package's file
    // instead and delete the damaged one.
    const std::string cut = Download("second.cfg", "sec"); // by a power cut
    EXPECT_EQ(TextOf(Sync("second.cfg", LoadType::Config)), "second") << "the package has it too";
    EXPECT_FALSE(tessel::Files::Exists(cut)) << "it is fetched again";
    EXPECT_THAT(TakeComplaints(), HasSubstr("The download of second.cfg is damaged"));
    EXPECT_EQ(TextLoader::GetUTF8String("\xef\xbb\xbf"
                                        "A"),
              "A");
}

// Sprites of an atlas are found by name through the record of its bundle, and live no longer than
// that bundle is open.
TEST_F(LoadTest, AnAtlasGivesItsSpritesByName)
{
    Install({{"bundles/icons/icons.png", kPicture},
             {"bundles/icons/icons.spriteatlas",
              R"({ "Texture": { "asset": "icons.png" }, "Sprites": [{ "Name": "coin" }] })"}});
    auto icons = Sync("icons.png", LoadType::Texture);
    const auto record = icons->GetABInfo();
    TaskManager::Instance()->StartTask(record->LoadAtlasAsync("icons.spriteatlas"));
    // The task has only been started, and GetAtlas answers with nothing until the load is through.
    EXPECT_FALSE(record->GetAtlas("icons.spriteatlas"));
    Frames(2);
    ASSERT_TRUE(record->GetAtlas("icons.spriteatlas"));
    // Loading synchronously afterwards must give the same atlas again, not a second one with
    // sprites of its own.
    EXPECT_EQ(record->GetAtlas("icons.spriteatlas"), record->LoadAtlas("icons.spriteatlas"));
    const tessel::Ref<tessel::Sprite> coin = record->GetAtlas("icons.spriteatlas")->at("coin");
    EXPECT_EQ(coin->GetTexture(), icons->ObjAs<tessel::Texture>());
    // This was the last handle on the bundle. The reference to the sprite doesn't keep it alive,
    // so it turns null once the bundle is closed.
    icons->Dispose();
    Frames(1);
    EXPECT_FALSE(coin);
    EXPECT_EQ(TakeComplaints(), "");
}

// Two bundles hold a title.png, the common one and the translated one, and sprites name it without
// saying which. The common home.sprite must get the picture of ui.bundle and flag.sprite that of
// us_ui.bundle, whichever bundle was opened first.
TEST_F(LoadTest, AssetsUseThoseOfTheirOwnLanguageWhateverWasOpenBefore)
{
    const std::string sprite = R"({ "Texture": { "asset": "title.png" } })";
    Install({{"bundles/ui/title.png", kPicture},
             {"bundles/home/home.sprite", sprite},
             {"bundles/levels/arena.tessel", R"([{ "name": "Common" }])"},
             {"localization/us/bundles/ui/title.png", kPicture},
             {"localization/us/bundles/home/flag.sprite", sprite},
             {"localization/us/bundles/levels/arena.tessel", R"([{ "name": "American" }])"}});
    for (const char* first : {"ui.bundle", "us_ui.bundle"}) {
        Manager().CacheAB(first);
        // The common arena is open already, yet the translated one must be the scene that opens
        // below.
        Manager().CacheAB("levels.bundle");
        for (auto [name, owner] : {std::pair("home.sprite", "ui.bundle"), std::pair("flag.sprite", "us_ui.bundle")}) {
            auto* shown = Sync(name, LoadType::Sprite)->ObjAs<tessel::Sprite>();
            ASSERT_TRUE(shown) << name;
            EXPECT_EQ(shown->GetTexture(), Manager().GetLoadedAB(owner)->Load(tessel::AssetKind::Any, "title.png"))
                << name << " after " << first;
        }
        Sync("arena.tessel", LoadType::EngineObject);
        EXPECT_TRUE(Scenes::Find("American"));
        Manager().DisposeAll();
        Frames(10);
    }

    // Also when a screen opens in a frame in which the translation is being opened.
    struct Script : tessel::Component {
        void OnFrame() override { m_Do(); }
        std::function<void()> m_Do;
    };
    // The rounds let the script ask for home.sprite in its first, second, third and fourth frame,
    // to hit different stages of the translated bundle's opening.
    for (int frame = 0; frame < 4; ++frame) {
        Manager().CacheAB("ui.bundle");
        const ResRequestPtr translated = Async("title.png", LoadType::Texture);
        ResRequestPtr home;
        auto* script = (new SceneObject("Script"))->Add<Script>();
        // Counts down and loads once. With frame at 2, left is 2, 1 and then 0, so the third call
        // loads; after that it is negative and doesn't match again.
        script->m_Do = [&, left = frame]() mutable {
            if (left-- == 0)
                home = Sync("home.sprite", LoadType::Sprite);
        };
        Frames(6);
        ASSERT_TRUE(home && home->ObjAs<tessel::Sprite>());
        EXPECT_EQ(home->ObjAs<tessel::Sprite>()->GetTexture(),
                  Manager().GetLoadedAB("ui.bundle")->Load(tessel::AssetKind::Any, "title.png"))
            << frame;
        // Its function refers to variables of this round, so it has to end before they do.
        tessel::DestroyNow(script->GetOwner());
        Manager().DisposeAll();
        Frames(10);
    }
}

// Opening a scene must sweep away the Lobby, and the scene must outlive the handle that asked for
// it.
TEST_F(LoadTest, ScenesReplaceWhatIsThere)
{
    Install({{"bundles/levels/battle_01.tessel", R"([{ "name": "Arena" }])"}});
    for (bool isSync : {false, true}) {
        tessel::DestroyNow(Scenes::Find("Arena")); // of the round before
        new SceneObject("Lobby");
        auto scene = isSync ? Sync("battle_01.tessel", LoadType::EngineObject)
                            : Async("battle_01.tessel", LoadType::EngineObject);
        ASSERT_TRUE(WaitFor({scene}));
        scene->Dispose();
        Frames(1);
        EXPECT_TRUE(Scenes::Find("Arena"));
        EXPECT_FALSE(Scenes::Find("Lobby"));
        ExpectEmpty();
    }
    // Two loads were made, one of them synchronous; the table of asynchronous times holds just the
    // other.
    EXPECT_EQ(Manager().AssetAsyncLoadTimes().at("battle_01.tessel").size(), 1u);
    EXPECT_EQ(TakeComplaints(), "");
}

// Its scene is there when the first handle is ready, and what a script builds in it stays.
TEST_F(LoadTest, OfSeveralScenesTheOneAskedForLastOpensAndOnce)
{
    const auto scene = [](const char* name) { return "[{ \"name\": \"" + std::string(name) + "\" }]"; };
    Install({{"bundles/levels/camp.tessel", scene("camp")},
             {"bundles/levels/arena.tessel", scene("arena")},
             {"bundles/far/tower.tessel", scene("tower")},
             {"builtin/menu.tessel", scene("menu")}});
    std::string opened;
    // Notes each scene that opens. As the whole string is compared, "arena " also proves that
    // nothing else opened and that it opened once.
    Scenes::s_OnLoaded.Add([&](const std::string& name, bool) { opened += name + " "; });
    // The names are asked for in this order, with so many frames after each; m_Opened is what must
    // have opened in the end.
    struct Case {
        std::vector<const char*> m_Asked;
        int m_FramesBetween;
        const char* m_Opened;
    };
    // The cases cover scenes of the same bundle, of different bundles and a loose one (menu), and
    // the same scene asked for several times, both within one frame and a frame apart.
    for (auto& [asked, frames, expected] :
         {Case{{"camp", "arena"}, 0, "arena "}, Case{{"arena", "tower"}, 0, "tower "},
          Case{{"tower", "arena", "menu"}, 0, "menu "}, Case{{"camp", "tower"}, 1, "tower "},
          Case{{"camp", "camp", "camp"}, 0, "camp "}, Case{{"camp", "camp"}, 1, "camp "},
          Case{{"camp", "tower", "camp"}, 0, "camp "}})
        for (const bool isLastSync : {false, true}) {
            SCOPED_TRACE(std::string(expected) + (isLastSync ? "at once" : ""));
            std::vector<ResRequestPtr> requests;
            for (const char* name : asked) {
                // Picks out the last name: of three, it is the one asked for when two requests are
                // held already. Those before it stay asynchronous.
                const bool isSync = isLastSync && requests.size() + 1 == asked.size();
                requests.push_back((isSync ? Sync : Async)(std::string(name) + ".tessel", LoadType::EngineObject));
                Frames(frames);
            }
            // Made as soon as the last handle is ready. Should any scene open after that, it would
            // sweep this object away and the check below would fail.
            SceneObject* built = nullptr;
            for (int frame = 0; frame < 20; ++frame) {
                Frames(1);
                if (!built && requests.back()->Ready())
                    built = new SceneObject("Built");
            }
            EXPECT_EQ(std::exchange(opened, ""), expected);
            EXPECT_TRUE(Scenes::Find("Built"));
            // Requests that were overtaken by a later one must stop waiting too, or a script would
            // hang on them.
            EXPECT_TRUE(WaitFor(requests)) << "all are answered";
            requests.clear();
            Frames(10); // the bundles are closed
        }

    // Who was asked for last and is not wanted any more does not count.
    auto camp = Async("camp.tessel", LoadType::EngineObject), tower = Async("tower.tessel", LoadType::EngineObject);
    // Tower was asked for last but is dropped before it opens, so camp has to open after all.
    tower->Dispose();
    ASSERT_TRUE(WaitFor({camp}));
    EXPECT_EQ(opened, "camp ");
}

namespace {
// Calls back into the test while the scene that holds it is still being built, as a game script
// would.
struct Door : tessel::Component {
    void OnCreate() override { s_Through(GetOwner()->GetName()); }
    inline static std::function<void(const std::string&)> s_Through;
};
} // namespace

// Camp opens and its script loads tower at once; tower's script then asks for camp, which opens a
// second time and stays. Loads thus nest inside the opening of a scene.
TEST_F(LoadTest, AnOpeningScenesScriptMayOpenAnotherAndComeBack)
{
    // Scene files name the component by this string, so it must be described before the first of
    // them opens.
    tessel::Describe<Door, tessel::Component>("Door");
    const auto scene = [](const char* name) {
        return R"([{ "name": ")" + std::string(name) + R"(", "components": [{ "type": "Door" }] }])";
    };
    Install({{"bundles/levels/camp.tessel", scene("camp")}, {"bundles/levels/tower.tessel", scene("tower")}});
    std::vector<ResRequestPtr> requests; // whoever lets go of one does not want it any more
    std::string entered, opened;
    Door::s_Through = [&](const std::string& name) {
        entered += name + " ";
        // True just for the first entry. On the return to camp the string is "camp tower camp ",
        // and neither branch asks for more, which ends the chain.
        if (entered == "camp ")
            requests.push_back(Sync("tower.tessel", LoadType::EngineObject));
        else if (name == "tower")
            requests.push_back(Async("camp.tessel", LoadType::EngineObject));
    };
    Scenes::s_OnLoaded.Add([&](const std::string& name, bool) { opened += name + " "; });
    requests.push_back(Async("camp.tessel", LoadType::EngineObject));
    Frames(20);
    EXPECT_EQ(entered, "camp tower camp ");
    // The first camp is entered but not reported as loaded, since tower took its place while it
    // was still opening.
    EXPECT_EQ(opened, "tower camp ");
    EXPECT_EQ(Scenes::GetActiveName(), "camp");
    EXPECT_FALSE(Scenes::Find("tower"));
}

// Five templates in five bundles finish loading together, yet their copies must come out as three
// in one frame and two in a later one.
TEST_F(LoadTest, CopiesShareTheBudgetOfAFrame)
{
    std::vector<SourceFile> sources;
    for (char name = 'a'; name < 'f'; ++name)
        sources.push_back({std::string("bundles/") + name + "/" + name + ".prefab", "{}"});
    Install(sources);
    std::vector<ResRequestPtr> requests;
    for (char name = 'a'; name < 'f'; ++name)
        requests.push_back(Async(std::string(1, name) + ".prefab", LoadType::SceneObject));
    // Holds how many handles became ready in each frame that had any: a total that goes from 0 to
    // 3 and then to 5 gives 3 and 2.
    std::vector<int> ready;
    for (int before = 0, frame = 0; frame < 60; ++frame) {
        // At frame 5 the delay is 13 and at frame 6 it is 12, so both come to frame 18. Otherwise
        // the loads could end apart, and the budget would not be put to the test.
        tessel::Assets::s_DelayFrames = 20 - (tessel::Time::Frame() + 2) % 20; // all work ends in the same frames
        Frames(1);
        const int now =
            int(std::count_if(requests.begin(), requests.end(), [](auto& request) { return request->Ready(); }));
        if (now > before)
            ready.push_back(now - std::exchange(before, now));
    }
    // Static, so it is set back for the tests that follow.
    tessel::Assets::s_DelayFrames = 0;
    EXPECT_THAT(ready, testing::ElementsAre(3, 2));
}

// Follows one group through several batches: progress, the count of handles per bundle, the calls
// when a batch is done, recording, and its end.
TEST_F(LoadTest, AGroupTellsWhenAllIsThere)
{
    Install({{"bundles/a/a.txt", "a"}, {"bundles/a/b.txt", "bb"}, {"bundles/c/c.txt", "c"}, {"bundles/d/d.txt", "d"}});
    auto group = GroupLoader::New("lobby");
    std::string calls;
    auto finish = [&](const std::string& name) {
        return [&calls, name](std::shared_ptr<GroupLoader>) { calls += name; };
    };
    // A group without loads counts as finished, so a progress bar doesn't divide by zero or stand
    // still.
    EXPECT_EQ(group->GetProgress(), 1);
    auto a = group->LoadAsync("a.txt", LoadType::Text), b = group->LoadSync("b.txt", LoadType::Text);
    // The synchronous b.txt is there and a.txt is still waiting: one of two.
    EXPECT_EQ(group->GetProgress(), 0.5);
    EXPECT_EQ(group->GetResources(), (std::map<std::string, int32_t>{{"a.bundle", 2}}));
    // Both texts lie in a.bundle, whose size must count once although two handles use it.
    EXPECT_EQ(group->GetSize(), Manager().GetSize("a.txt"));
    // An unknown name gives no handle and must not leave the group waiting.
    EXPECT_FALSE(group->LoadAsync("nowhere.txt", LoadType::Text));
    group->OnFinish(finish("1"));
    EXPECT_EQ(calls, "");
    ASSERT_TRUE(WaitFor({a, b}));
    Frames(1);
    EXPECT_EQ(calls, "1");

    // The second batch has as few loads as were ready before, and its function fails; the next one still counts.
    auto c = group->LoadAsync("c.txt", LoadType::Text);
    // The function asks for the next call and then throws. The error must end up in the log, and
    // the function it registered must still be called.
    group->OnFinish([&](std::shared_ptr<GroupLoader> self) {
        calls += "2";
        self->OnFinish(finish("3"));
        throw std::runtime_error("a script's mistake");
    });
    EXPECT_EQ(calls, "1");
    ASSERT_TRUE(WaitFor({c}));
    Frames(2);
    EXPECT_EQ(calls, "123");
    EXPECT_THAT(TakeComplaints(), HasSubstr("a script's mistake"));

    // Between these two calls the group also takes in loads that are made past it, directly at the
    // manager.
    group->BeginRecord();
    auto elsewhere = Async("a.txt", LoadType::Text), gone = Async("d.txt", LoadType::Text);
    group->EndRecord();
    group->UnLoad(gone);
    // One handle of a.bundle remains, the one recorded as elsewhere. The unloaded d.txt is not
    // listed, and neither are a.txt and b.txt of the first batch.
    EXPECT_EQ(group->GetResources(), (std::map<std::string, int32_t>{{"a.bundle", 1}}));
    elsewhere->Dispose();
    // Nothing is waiting any more, so the function is called before OnFinish returns.
    group->OnFinish(finish("4"));
    EXPECT_EQ(calls, "1234");
    group->Dispose();
    group->BeginRecord(); // a script may be late
    // A group that is disposed must not be taken up for recording again. A second owner here would
    // keep it alive.
    EXPECT_EQ(group.use_count(), 1);
    group = nullptr;
    // A load made after the group's end must not reach for it.
    EXPECT_TRUE(Sync("a.txt", LoadType::Text));
    for (auto& request : {a, b, c, gone})
        request->Dispose();
    ExpectEmpty();
}

// Runs the loaders from a Lua script, with its garbage collector at work, and checks that
// callbacks arrive and that nothing stays behind.
TEST_F(LoadTest, ScriptsLoadThroughTheirOwnClasses)
{
    Install({{"bundles/a/a.txt", "a"},
             {"bundles/a/view.prefab", R"({ "name": "View" })"},
             {"lua/cfg_lod.lua", "return {}"},
             {"bundles/k4v_shader/Assets/Shader/Actor/CoreGameShaderCollection.shadervariants", "{}"}});
    tessel::LuaState lua;
    lua.ExportAll();
    lua.Run(R"(
        log = ""
        loader = ResourceLoader.New()
        loader:OnFinish(function(self, request) log = log .. self.tag .. request.m_Name .. " " end, { tag = "#" })
        view = loader:AsyncLoadAsset("view.prefab", LoadType.SceneObject)
        assert(view.keepWaiting and not view:Ready())
        local group = GroupLoader.New("all")   -- kept by nobody here
        group:LoadAsync("a.txt", LoadType.Text)
        group:OnFinish(function(g) log = log .. "all " g:Dispose() end)
        assert(loader:HasLua("cfg_lod") and not loader:HasLua("nothing"))
        assert(loader:GetAssetPath("a.txt", LoadType.Text) and not loader:GetAssetPath("a.awb", LoadType.CueSheetAudio))
        CacheHelper.GetRoot().Name = "Mine"
    )",
            "@test");
    // No variable of the script holds the group, so a full collection in each frame would remove
    // it if the waiting load didn't keep it and its function alive.
    for (int frame = 0; frame < 20; ++frame) {
        lua.Run("collectgarbage()", "@test");
        lua.Collect();
        Frames(1);
    }
    // The loader's function also hears of a.txt, which the group has loaded. The "#" comes from
    // the table that was given along and arrives as self.
    EXPECT_EQ(lua.Global("log").To<std::string>(), "#view.prefab #a.txt all ");
    // Disposing twice must do no harm, and the loader still loads afterwards. Its function has
    // gone, though: the log below is the same as before.
    lua.Run(R"(
        assert(view:Ready() and view.Obj.Name == "View" and view.m_LoadType == LoadType.SceneObject)
        view:Dispose()
        loader:CacheAB("k4v_shader")
        loader:WarmUpShader()
        loader:DiposeAB("k4v_shader")
        loader:Dispose()
        loader:Dispose()
        text = loader:SyncLoadAsset("a.txt", LoadType.Text).Obj
    )",
            "@test");
    EXPECT_EQ(lua.Global("text").To<std::string>(), "a");
    EXPECT_EQ(lua.Global("log").To<std::string>(), "#view.prefab #a.txt all ");
    lua.Run("loader, view = nil collectgarbage() collectgarbage()", "@test");
    lua.Collect();
    ExpectEmpty();
    EXPECT_EQ(TakeComplaints(), "");
}

// Checks how LoadGroup picks names by their ending and by the kind of resource.
TEST_F(LoadTest, AGroupLoadsTheNamesOfItsType)
{
    Install({{"bundles/a/sky_blue.mat", "{}"},
             {"bundles/a/sea_blue.mat", "{}"},
             {"bundles/a/sea_blue.txt", "blue"},
             {"bundles/b/red.mat", "{}"},
             {"bundles/icons/icons.png", kPicture},
             {"bundles/icons/icons.spriteatlas",
              R"({ "Texture": { "asset": "icons.png" }, "Sprites": [{ "Name": "coin" }, { "Name": "gem" }] })"},
             {"lua/shop.lua", "return 1"},
             {"lua/camp.lua", "return 2"}});
    struct Case {
        const char* m_Pattern;
        LoadType m_Type;
        int m_Count;
    };
    // "blue" finds no material because the names end in ".mat", while "_blue.mat" finds two. An
    // empty pattern takes what the kind has: three materials, one text, and for Sprite the names
    // coin and gem inside the atlas. The two scripts, stored as ".lua", are found by ".luac".
    for (auto& [pattern, type, count] :
         {Case{"_blue.mat", LoadType::Mat, 2}, Case{".mat", LoadType::Mat, 3}, Case{"blue", LoadType::Mat, 0},
          Case{"", LoadType::Mat, 3}, Case{"", LoadType::Text, 1}, Case{"", LoadType::Sprite, 2},
          Case{".luac", LoadType::LuaBytes, 2}}) {
        std::vector<ResRequestPtr> loaded;
        // Collects the handles as the group asks for them, so that they can be counted and waited
        // for here.
        Manager().m_OnLoadResource = [&](const ResRequestPtr& request) { loaded.push_back(request); };
        auto group = GroupLoader::New("names");
        group->LoadGroup(pattern, type);
        EXPECT_EQ(loaded.size(), size_t(count)) << pattern << " " << int(type);
        // A pattern that finds nothing has to be reported, as a misspelt one would otherwise load
        // nothing in silence.
        EXPECT_EQ(TakeComplaints(),
                  count ? "" : "The group \"names\" loads nothing: no name of this kind ends in \"blue\"\n");
        EXPECT_TRUE(WaitFor(loaded));
        for (auto& request : loaded)
            EXPECT_FALSE(request->Obj().IsNone()) << request->m_Name;
        group->Dispose();
    }
    EXPECT_EQ(TakeComplaints(), "");
}

// Once pinned, the shader bundle stays open whatever scripts let go of.
TEST_F(LoadTest, ScriptsCannotTakeTheShadersAway)
{
    Install({{"bundles/k4v_shader/first.shader", "{}"},
             {"bundles/k4v_shader/second.shader", "{}"},
             {"bundles/a/a.txt", "a"}});
    Manager().PinShaders();
    auto load = [](const char* name) { return Manager().LoadABAsset(ResourceConfig::s_ShaderABName, name); };
    const tessel::Ref<tessel::Asset> first = load("first.shader");
    auto text = Sync("a.txt", LoadType::Text);
    Manager().CacheAB(ResourceConfig::s_ShaderABName);
    // Let go of twice although it was cached once, so that the count alone would not keep it open.
    for (int times = 0; times < 2; ++times)
        Manager().DiposeAB(ResourceConfig::s_ShaderABName);
    EXPECT_TRUE(load("second.shader"));
    Manager().DisposeAll();
    Frames(5);
    // This reference turns null when its bundle closes. That it still holds shows that the bundle
    // was not closed and opened anew.
    EXPECT_TRUE(first);
    EXPECT_TRUE(load("second.shader"));
    // DisposeAll did work: the bundle of a.txt has gone and just the pinned one is left.
    EXPECT_THAT(Manager().GetABs(), testing::ElementsAre(ResourceConfig::s_ShaderABName));
    EXPECT_EQ(TakeComplaints(), "");
}

// The finished load must not hold on to its loader, or each one that a script makes and drops
// would stay in memory.
TEST_F(LoadTest, ALoaderThatAScriptDropsIsGone)
{
    Install({{"bundles/a/a.txt", "a"}});
    tessel::LuaState lua;
    lua.ExportAll();
    lua.Run("loader = ResourceLoader.New() text = loader:SyncLoadAsset('a.txt', LoadType.Text).Obj", "@test");
    // A weak pointer, because a shared one would itself keep the loader alive.
    const std::weak_ptr loader = lua.Global("loader").To<std::shared_ptr<ResourceLoader>>();
    EXPECT_FALSE(loader.expired());
    lua.Run("loader = nil collectgarbage() collectgarbage()", "@test");
    lua.Collect();
    EXPECT_TRUE(loader.expired());
}

// Changes the kind and the name of a handle that is still waiting, then disposes its loader. The
// queue must get past it, and the second load must arrive as if nothing had happened.
TEST_F(LoadTest, AScriptMayWriteIntoAWaitingHandle)
{
    Install({{"bundles/a/a.txt", "a"}, {"bundles/a/b.txt", "b"}});
    tessel::LuaState lua;
    lua.ExportAll();
    lua.Run(R"(
        loader = ResourceLoader.New()
        first = loader:AsyncLoadAsset("a.txt", LoadType.Text)
        first.m_LoadType = LoadType.Unknown
        first.m_Name = "nowhere"
        second = loader:AsyncLoadAsset("b.txt", LoadType.Text)
        loader:Dispose()
    )",
            "@test");
    const auto second = lua.Global("second").To<ResRequestPtr>();
    ASSERT_TRUE(WaitFor({second}));
    EXPECT_EQ(TextOf(second), "b");
}

// A table gives other names to use at other levels of detail. A script asks for hero.txt and gets
// hero_high.txt when the level is high.
TEST_F(LoadTest, DetailLevelsReplaceNames)
{
    Install({{"bundles/a/hero.txt", "normal"}, {"bundles/a/hero_high.txt", "high"}});
    tessel::LuaState lua;
    // Puts the table where Lua keeps modules that are loaded already, so no file is needed. The
    // second row has no normal name to replace; the third repeats hero.txt and must be reported.
    lua.Run(
        R"(package.loaded.cfg_lod = { { normal = "hero.txt", high = "hero_high.txt" }, { high = "x" }, { normal = "hero.txt", low = "y" } })",
        "@test");
    Manager().LoadLods(lua);
    EXPECT_THAT(TakeComplaints(), HasSubstr("dumplicate res hero.txt in cfg_lod"));
    // At the low level the text is still "normal": the first row has no entry for low, and the "y"
    // of the repeated row is not used.
    for (auto& [level, text] : std::map<LodLevel, const char*>{
             {LodLevel::low, "normal"}, {LodLevel::normal, "normal"}, {LodLevel::high, "high"}}) {
        ResourceConfig::s_LodLevel = level;
        EXPECT_EQ(TextOf(Sync("hero.txt", LoadType::Text)), text);
    }
    // The level is static as well and must not carry over into other tests.
    ResourceConfig::s_LodLevel = LodLevel::normal;
}

} // namespace
