// Bundles, pictures and panels, as the scripts ask for them.
#include "src/gamenative/runtime/asset_manager.h"

#include "engine/assets/bundle.h"
#include "engine/assets/image_file.h"
#include "engine/ui/image.h"
#include "src/app/app_config.h"
#include "src/app/i_game_main.h"
#include "src/gamenative/game_native_test_base.h"
#include "src/gamenative/runtime/asset_pool.h"
#include "tests/fixtures/signing_key.h"
#include "tools/pack/panel_bundle.h"

#include <filesystem>

namespace {

using tessel::Files, testing::HasSubstr, testing::IsEmpty, testing::Not;

// Starts inactive, so the "true" that GetPanel('tip').Active gives later has to come from the
// panel's creation.
const char* const kPanel = R"({ "active": false, "rect": {}, "components": [ { "type": "PanelOnDestroyHook" } ] })";

std::string BundleOf(const SourceFile& file)
{
    return MakePanelBundle({&file});
}

// The fixture plays the game for the runtime: it is the IGameMain itself, and appConfig() gives
// the m_Config that a test has set, null until then.
class BundleTest : public GameNativeTest, public IGameMain {
protected:
    BundleTest()
        : GameNativeTest({kListeningFrame,
                          {"gamenative/frame_lua64/tip_copy.prefab", kPanel},
                          {"gamenative/pack/pack_copy.prefab", kPanel},
                          {"gamenative/pack/login_copy.prefab", kPanel}})
    {
        s_Instance = this;
        Init();
        // Drops what the start let the scripts hear, for the tests compare all that follows.
        TakeHeard();
    }
    ~BundleTest() override { s_Instance = nullptr; }

    // Starts the runtime anew with this path as the native side's cached frame. The cached script
    // sets the global "frame"; without it "heard" tells that the packaged one ran. With neither
    // the answer is "nil".
    std::string FrameAfterStartWith(const std::string& cached) // which one ran
    {
        // Ends the old scripts' state first, else the "frame" of an earlier start would still read
        // as cached.
        QOVAGameNativeAPI::Close();
        Script(kRuntime, R"({ "GameNative_GetFramePath": { "result": ")" + cached + R"(" } })");
        Init();
        return Run("return frame or (heard and 'packaged')");
    }

    AppConfig* appConfig() override { return m_Config.get(); }
    EGameMainState State() const override { return EGameMainState::Inited; }
    bool GetOffline() override { return false; }
    void SwitchToCheckHotUpdateState() override {}
    void SpeedStatistics() override {}

    std::unique_ptr<AppConfig> m_Config;
    const std::string m_Frame = BundleOf({"GameNativeMain.lua", "frame = 'cached'"});
};

TEST_F(BundleTest, ACachedFrameGoesFirstAndADamagedOneIsDeleted)
{
    EXPECT_EQ(FrameAfterStartWith(Store("frame", m_Frame)), "cached");
    std::string badAsset = BundleOf({"a.prefab", "{}"}), badScript = m_Frame;
    badAsset[badAsset.rfind('}')] = '?';
    // 'cached' becomes 'kached' at the same length, so a script that ran in spite of it would show
    // up as a third answer.
    badScript[badScript.find("cached")] = 'k'; // it still compiles
    for (const std::string& damaged : {m_Frame.substr(0, m_Frame.size() - 1), badAsset, badScript, std::string()}) {
        const std::string path = Store("frame", damaged);
        EXPECT_EQ(FrameAfterStartWith(path), "packaged");
        EXPECT_FALSE(Files::Exists(path));
        // The null callback makes the native side forget the path, whose file is gone.
        EXPECT_THAT(TakeTrace(), HasSubstr("GameNative_GetFramePath(callback=null)"));
        EXPECT_THAT(tessel::Bundle::OpenNames(), IsEmpty());
    }
}

TEST_F(BundleTest, NoneFromOutsideTheStorageRunsOrIsDeleted)
{
    // The outside folder's name begins with the storage folder's, so comparing bare prefixes would
    // let it in; BundleTrust::LiesInStorage puts a "/" behind both. The link lies inside but leads
    // out, which shows only once it is resolved.
    const std::string outside = m_Phone.Storage() + "-beside/frame", link = m_Phone.Storage() + "/link";
    Files::WriteAtomic(outside, m_Frame);
    std::filesystem::create_symlink(outside, link);
    for (const std::string& path : {outside, link, m_Phone.Storage() + "/../storage-beside/frame"}) {
        EXPECT_EQ(FrameAfterStartWith(path), "packaged") << path;
        // Unlike a damaged frame, one from elsewhere is refused but left in place.
        EXPECT_TRUE(Files::Exists(path));
        Run("GN.LoadResourceFile('" + path + "', 'android_GameNativeMain_lua64.assetbundle')");
        EXPECT_EQ(Run("return frame"), "nil");
    }
    EXPECT_THAT(m_Errors, HasSubstr("QOVAGameNative load lua module 'GameNativeMain' failed!"));
    TakeHeard();
    // The parent steps make the name leave the folder. It fails before any load, so code 2 is
    // heard without a frame passing.
    Run("GN.CreatePanel('1', 'login', 'pack.assetbundle/../../android_pack')");
    EXPECT_EQ(TakeHeard(), R"(event 1 2 {"PanelName":"login"})");
    EXPECT_THAT(m_Errors, HasSubstr("is no name of a bundle"));
}

TEST_F(BundleTest, WithAKeyOnlySignedDownloadsAreOpened)
{
    const SigningKey key;
    AppConfigInfo info;
    info.GameConfig = {{"PatchPublicKey", key.PublicKey()}};
    m_Config = std::make_unique<AppConfig>(std::move(info));
    // The signature covers the bundle and the line break behind it, so signing the bundle alone
    // would not match.
    auto signedFile = [&](const std::string& bundle) { return bundle + "\n" + key.Signature(bundle + "\n"); };
    EXPECT_EQ(FrameAfterStartWith(Store("frame", signedFile(m_Frame))), "cached");
    EXPECT_EQ(FrameAfterStartWith(Store("frame", m_Frame)), "packaged");

    const std::string panels = BundleOf({"sale_copy.prefab", kPanel});
    // The unsigned file has to go first: once the signed one is loaded, its panel stays in the
    // pool and 'sale' exists, and a refusal could no longer be told by code 2.
    for (const auto& [file, code] : {std::pair{panels, "2"}, {signedFile(panels), "0"}}) {
        Run("heard = {} GN.LoadResourceFile('" + Store("download", file) +
            "', 'android_BigSale.assetbundle') GN.CreatePanel('1', 'sale', 'BigSale')");
        Frames(3);
        EXPECT_THAT(TakeHeard(), HasSubstr(std::string("event 1 ") + code));
    }
}

TEST_F(BundleTest, AllWhoWaitForOneBundleAreAnsweredFromOneLoad)
{
    // Requests 1 to 4 wait for the same bundle and are answered in the order they were made. 1
    // creates 'login', so 3 gets code 3 for a name in use; 4 gets code 2, as the bundle holds no
    // such panel, and so does 5, whose bundle does not exist.
    Run("GN.CreatePanel(1, 'login', 'pack') GN.CreatePanel(2, 'pack') GN.CreatePanel(3, 'login', 'pack')"
        "GN.CreatePanel(4, 'nothing', 'pack') GN.CreatePanel(5, 'login', 'missing') GN.CreatePanel(6, 'tip', '')");
    // 'tip' came with the frame bundle, which is loaded already, so its answer arrives inside the
    // call.
    EXPECT_EQ(TakeHeard(), R"(event 6 0 {"PanelName":"tip"})");
    Frames(3);
    EXPECT_EQ(TakeHeard(), R"(event 5 2 {"PanelName":"login"}
event 1 0 {"PanelName":"login"}
event 2 0 {"PanelName":"pack"}
event 3 3 {"PanelName":"login"}
event 4 2 {"PanelName":"nothing"})");
    EXPECT_THAT(m_Errors, Not(HasSubstr("open already")));
    EXPECT_THAT(m_Errors, HasSubstr("已经存在同名面板。 login"));
    EXPECT_THAT(tessel::Bundle::OpenNames(), IsEmpty());
}

TEST_F(BundleTest, AClosedPanelTellsOfItsEndAndCountsMayGoBelowZero)
{
    Run("GN.CreatePanel(1, 'tip', '') heard = {}");
    EXPECT_EQ(Run("return GN.GetPanel('tip').Active"), "true");
    Run("GN.ClosePanel('tip', true) GN.ClosePanel('tip', '', true) GN.ClosePanel('tip', false) GN.ReleaseAsset('TIP', "
        "'_copy')");
    EXPECT_EQ(Run("return GN.GetPanel('tip')"), "nil");
    Frames(1);
    // One command only, however often the panel is closed, with "_copy(Clone)" cut from the
    // object's name.
    EXPECT_EQ(TakeHeard(), R"(command {"type":"DestroyByGame","content":"tip"})");
    m_Log.clear();
    // GetObject adds a reference before it logs, so the -1 below means that the count stood at -2.
    // The key has no bundle behind it because frame assets are kept under an empty bundle name.
    AssetPool::GetObject("tip_copy", "");
    EXPECT_EQ(m_Log,
              "[GameNative]: ------DebugAllAssets--------After Operation: GetObject -----------------\n"
              "All Assets Info:\nname:[tip_copy] refrence count:[-1]\nAll Lua Files Info:\nname:[gamenativemain]\t\n");
}

TEST_F(BundleTest, ADownloadedModuleRunsWhenItsNameFits)
{
    const std::string load =
        "return GN.LoadResourceFile('" + Store("shop", BundleOf({"Shop.lua", "runs = (runs or 0) + 1"})) + "', ";
    // Only the first name fits a 64-bit process and runs the script. The others have the wrong
    // postfix, no prefix, or nothing between the two, yet the call answers 0 for them too.
    for (const char* name : {"android_shop_lua64", "android_shop_lua32", "shop_lua64", "android__lua64"})
        EXPECT_EQ(Run(load + "'" + name + ".assetbundle')"), "0");
    EXPECT_EQ(Run("return runs"), "1");
    EXPECT_THAT(TakeTrace(), HasSubstr("4 < 8 , shop_lua64.assetbundle invalid lua file."));
    EXPECT_THAT(m_Errors, HasSubstr("Illegal file name shop_lua64, does not start with android_"));
    // The pool finds 'SHOP' and 'shop' alike. The load ran the script once, and require and dofile
    // run it once more each, which makes 3.
    EXPECT_EQ(Run("require 'SHOP' dofile 'shop' return runs .. tostring(pcall(require, 'nothing'))"), "3false");
    EXPECT_EQ(Run("return ('%s %s'):format(GN.CheckResourceFileName('a.png'), GN.CheckResourceFileName('a_lua32'))"),
              "true false");
}

TEST_F(BundleTest, OnlyWholePicturesAreShown)
{
    const std::string png = tessel::ImageFile::EncodePng(tessel::Pixels(6, 4));
    // A PNG's signature and header chunk take 8 + 25 = 33 bytes, so the first 45 still tell the
    // picture's size but lack most of what follows.
    Run("good, cut = '" + Store("good.png", png) + "', '" + Store("cut.png", png.substr(0, 45)) + "'");
    auto* image =
        tessel::ShowTemplate(R"({ "rect": {}, "components": [ { "type": "Image" } ] })")->Get<tessel::Image>();
    Run("function keep(object) go = object end");
    LuaStateManager::CallQOVALuaFunction("keep", {image->GetOwner()});
    // In turn: a whole picture, a cut one, a path without a file, and a whole one with no object
    // to show it on, which still counts as a success.
    Run("GN.ShowImage(1, good, go) GN.ShowImage(2, cut, go) GN.ShowImage(3, good .. 'x', go) GN.ShowImage(4, good, "
        "nil)");
    Frames(2);
    EXPECT_THAT(tessel::Split(TakeHeard(), '\n'),
                testing::ElementsAre(HasSubstr(R"(event 1 0 {"filePath":"/)"), HasSubstr("event 2 1"),
                                     HasSubstr("event 3 1"), HasSubstr("event 4 0")));
    // The failed requests that came after the first have not replaced its sprite.
    EXPECT_EQ(image->GetSprite()->GetRect(), (tessel::Rect{0, 0, 6, 4}));

    // Lets frames pass before counting, so that loads have ended and dropped assets are gone.
    auto countAfter = [](const std::string& calls) {
        Run(calls);
        Frames(4);
        return tessel::Asset::All().size();
    };
    const size_t assets = countAfter("GN.ShowImage(5, good, go)");
    Run("twice = '" + Store("twice.png", png) + "'");
    // 6 repeats a known file and adds nothing. 7 and 8 ask for the same new file before either has
    // loaded it, and still only one asset more may remain.
    EXPECT_EQ(countAfter("GN.ShowImage(6, good, go) GN.ShowImage(7, twice, go) GN.ShowImage(8, twice, go)"), assets + 1)
        << "only the new file's one texture stays";
    EXPECT_THAT(m_Log, HasSubstr("资源解析失败： file://"));
    EXPECT_EQ(Run("return GN.LoadTexture(good).Width .. tostring(GN.LoadTexture(cut) or GN.LoadTexture('/none'))"),
              "6nil");
    EXPECT_THAT(m_Errors, HasSubstr("加载图片资源失败，filePath= "));
    EXPECT_THAT(m_Errors, HasSubstr("加载图片资源失败，路径下不存在该资源，filePath= /none"));
}

} // namespace
