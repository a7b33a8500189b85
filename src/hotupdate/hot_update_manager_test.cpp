/*
 * Plays whole hot updates against a local publisher and checks what was fetched, what lies in the
 * download folder and what the player is told. The usual way is to publish a release, set faults
 * or change the server's reply, call Run or Restart, and wait with Until or Logs. The download
 * folder and the local database outlive Restart, and the tests about later starts rest on that.
 * Fetched empties the publisher's record as it reads it, so a call whose result is dropped begins
 * a new count.
 */
#include "engine/device/facts.h"
#include "engine/lua/lua_state.h"
#include "engine/lua/patches.h"
#include "engine/render/material.h"
#include "engine/ui/widgets/slider.h"
#include "src/app/local_db.h"
#include "src/hotupdate/firstapp/config_service.h"
#include "src/hotupdate/hot_update_above.h"
#include "src/hotupdate/hot_update_test_base.h"

#include <gmock/gmock.h>

namespace HotUpdate {
namespace {

using tessel::Facts, tessel::Files;
using Names = std::vector<std::string>;

// The rules are JSON objects joined by commas, without the brackets. Version 1.0.1 with one rule
// gives {"ResVersion": "1.0.1", "Entries": [that rule]}, and no rules give an empty list.
std::vector<SourceFile> Sources(const std::string& version, std::vector<SourceFile> files,
                                const std::string& rules = "")
{
    files.push_back({"pack.json", R"({"ResVersion": ")" + version + R"(", "Entries": [)" + rules + "]}"});
    return LaunchSources(std::move(files));
}

// By default the phone begins with a package at 1.0.0 that holds a.txt with "a" and b.txt with
// "b". Expectations below count on this: a published file with the same content needs no download.
class HotUpdateRun : public HotUpdateTest {
protected:
    explicit HotUpdateRun(std::vector<SourceFile> sources = Sources("1.0.0",
                                                                    {{"files/a.txt", "a"}, {"files/b.txt", "b"}}))
        : HotUpdateTest(std::move(sources))
    {
    }

    // Each call tells only what was served since the last one. The name is cut after the last
    // slash or @: 1.0.1/manifest becomes manifest, and a digest followed by @a.txt becomes a.txt.
    // With neither, npos + 1 wraps to 0 and the whole name stays.
    Names Fetched() // sorted, without the digests
    {
        Names names;
        for (const auto& served : m_Publisher.Content().TakeServed())
            names.push_back(served.m_Path.substr(served.m_Path.find_last_of("/@") + 1));
        std::sort(names.begin(), names.end());
        return names;
    }
    // Names without @ are left out, the manifest among them. Two versions of one file would give
    // the same name twice, so an expected single a.txt also proves that the replaced one is gone.
    static Names Downloaded() // what the download folder holds beside the lists
    {
        Names names;
        for (const std::string& name : Files::List(ResourceConfig::ABPath()))
            if (const size_t at = name.find('@'); at != name.npos)
                names.push_back(name.substr(at + 1));
        std::sort(names.begin(), names.end());
        return names;
    }
    // The client begins anew, but requests made before this stay in the publisher's record until
    // Fetched is called. A manager accepts WaitFor once, so calling Run again without this only
    // logs an error.
    void Restart()
    {
        Stop();
        Start();
        Run();
    }
    void Run() { HotUpdateManager::Instance()->WaitFor(nullptr); }
};

TEST_F(HotUpdateRun, FetchesWhatChangedAndRemovesWhatWasReplaced)
{
    const std::string later = R"({"Name": "later*", "Necessary": false})";
    m_Phone.Publish(Sources(
        "1.0.1", {{"files/a.txt", "new a"}, {"files/b.txt", "b"}, {"files/c.txt", "c"}, {"files/later.txt", "later"}},
        later));
    // The first request for later.txt hangs before its first byte, which leaves the run in its
    // background part. With m_Times at 1, the request after the restart is served.
    m_Publisher.Content().SetFault("later", {.m_StallAfter = 0, .m_Times = 1});
    Run();
    ASSERT_TRUE(Until([] { return HotUpdateManager::Instance()->Ready(); }));
    for (int i = 0; i < 50; ++i)
        Frame();
    EXPECT_FALSE(IsFinished()); // the game starts, the rest goes on
    EXPECT_TRUE(HotUpdateManager::Instance()->NeedReloadLua());
    EXPECT_THAT(Fetched(), testing::ElementsAre("a.txt", "c.txt", "later.txt", "manifest"));

    Restart(); // what had come stays
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    EXPECT_THAT(Fetched(), testing::ElementsAre("later.txt", "manifest"));
    EXPECT_THAT(Downloaded(), testing::ElementsAre("a.txt", "c.txt", "later.txt"));
    EXPECT_EQ(ResourceManager::Instance()->LocalManifest()->Version(), "1.0.1");

    Restart();
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    // The versions agree now, so not even the manifest is asked for.
    EXPECT_THAT(Fetched(), testing::IsEmpty());
    EXPECT_FALSE(HotUpdateManager::Instance()->NeedReloadLua());

    m_Phone.Publish(Sources("1.0.2", {{"files/a.txt", "newer a"}, {"files/b.txt", "b"}}));
    Restart();
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    EXPECT_TRUE(HotUpdateManager::Instance()->NeedReloadLua()) << "nothing came in the background";
    // b.txt still has the package's content, and 1.0.2 no longer names c.txt and later.txt. So one
    // file comes and the folder shrinks to it.
    EXPECT_THAT(Fetched(), testing::ElementsAre("a.txt", "manifest"));
    EXPECT_THAT(Downloaded(), testing::ElementsAre("a.txt"));

    // Here a.txt returns to the content "a" that the package holds. Nothing but the manifest is
    // fetched, yet the scripts must be loaded anew, because the last release had "newer a".
    m_Phone.Publish(Sources("1.0.3", {{"files/a.txt", "a"}, {"files/b.txt", "b"}}));
    Restart();
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    EXPECT_TRUE(HotUpdateManager::Instance()->NeedReloadLua()) << "the package's own file counts again";
    EXPECT_THAT(Fetched(), testing::ElementsAre("manifest"));
}

// The launch screen holds their bundle open all the time. The package has no shaders.
TEST_F(HotUpdateRun, TheFirstScriptsFindTheNewScreensAndShaders)
{
    const auto load = [](const char* name, LoadType type) {
        return ResourceManager::Instance()->SyncLoadAsset(name, type);
    };
    const std::string uiLater = R"({"Name": "ui*", "Necessary": false})";
    std::string before, version = "1.0.1"; // the first has all at once
    // Three rounds go through 1.0.1, 1.0.2 and 1.0.3: first everything is necessary, then the ui
    // bundle is left to the background, then the shader bundle as well.
    for (const std::string& rules : {std::string(), uiLater, uiLater + R"(, {"Name": "k4v*", "Necessary": false})"}) {
        m_Phone.Publish(Sources(version,
                                {{"bundles/ui/words.txt", "words of " + version},
                                 {"bundles/ui/needs.mat", R"({"Shader": {"asset": "part.shader"}})"},
                                 {"bundles/part/part.shader", R"({"Name": "part of )" + version + R"("})"},
                                 {"bundles/look/look.mat", R"({"Shader": {"asset": "look.shader"}})"},
                                 {"bundles/k4v_shader/look.shader", R"({"Name": "look of )" + version + R"("})"}},
                                rules));
        Restart();
        // This material is loaded before the update is ready and stays held, so the shader checked
        // at the end has to be the new one although an earlier load is still in use.
        const auto held = load("look.mat", LoadType::Mat);
        ASSERT_TRUE(Until([&] { return HotUpdateManager::Instance()->Ready(); }));
        EXPECT_TRUE(tessel::Scenes::Find("LaunchUI"));
        // While the ui bundle is left to the background, Ready still finds the last release: in
        // round two that is "words of 1.0.1", and "words of 1.0.2" once the run has finished.
        EXPECT_EQ(load("words.txt", LoadType::Text)->Obj().To<std::string>(),
                  "words of " + (rules.empty() ? version : before));
        ASSERT_TRUE(Until([&] { return IsFinished(); }));
        EXPECT_EQ(load("words.txt", LoadType::Text)->Obj().To<std::string>(), "words of " + version);
        const auto* look = load("look.mat", LoadType::Mat)->ObjAs<tessel::Material>();
        ASSERT_TRUE(look && look->GetShader());
        EXPECT_EQ(look->GetShader()->GetName(), "look of " + version);
        // The finished version goes into before and the next one into version: 1.0.1 gives the
        // prefix "1.0." and the digit 2. This works while the last part has one digit.
        before = std::exchange(version, version.substr(0, 4) + char(version.back() + 1));
    }
}

TEST_F(HotUpdateRun, FetchesTheFilesOfThePlayersLanguage)
{
    const auto sources = [](const std::string& version, std::vector<SourceFile> files) {
        files.push_back({"pack.json", R"({"Languages": ["us", "jp"], "ResVersion": ")" + version +
                                          R"(", "Entries": [{"Name": "*later.txt", "Necessary": false}]})"});
        return LaunchSources(std::move(files));
    };
    // Neither later.txt is necessary, and only the one of the player's language is fetched.
    // now.txt is necessary and comes although it belongs to jp.
    m_Phone.Publish(sources("1.0.1", {{"localization/us/files/later.txt", "later"},
                                      {"localization/jp/files/later.txt", "後で"},
                                      {"localization/jp/files/now.txt", "今"}}));
    Run();
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    EXPECT_THAT(Downloaded(), testing::ElementsAre("jp_now.txt", "us_later.txt")) << "what is necessary comes in all";
}

TEST_F(HotUpdateRun, TheBackgroundPassMovesTheBar)
{
    m_Phone.Publish(Sources("1.0.1", {{"files/later1.txt", "1111"}, {"files/later2.txt", "2222"}},
                            R"({"Name": "later*", "Necessary": false})"));
    // One file of 4 bytes comes and the other hangs at 0, so the bar rests at 4 / 8 = 0.5, which a
    // float holds exactly and which can be compared with ==.
    m_Publisher.Content().SetFault("later2", {.m_StallAfter = 0});
    Run();
    const auto bar = [] { return tessel::Scenes::Find("LaunchUI/UI/Progress")->Get<tessel::Slider>()->GetValue(); };
    ASSERT_TRUE(Until([] { return HotUpdateManager::Instance()->Ready(); }));
    EXPECT_TRUE(Until([&] { return bar() == 0.5f; }));
}

TEST_F(HotUpdateRun, WithoutItTheGameStartsAtOnce)
{
    // Init returns before Begin in this case, so no screen opens and the state is still Invalid
    // although Ready is true.
    m_Offline = true;
    Run();
    EXPECT_TRUE(HotUpdateManager::Instance()->Ready());
    EXPECT_EQ(HotUpdateManager::Instance()->VersionCheckResult(), HotUpdateVersionCheckResult::CloseHotUpdate);
    EXPECT_EQ(HotUpdateManager::Instance()->State(), HotUpdateState::Invalid);
    EXPECT_FALSE(tessel::Scenes::Find("LaunchUI"));
    Run();
    EXPECT_TRUE(Logs("WaitFor只调一次"));
}

TEST_F(HotUpdateRun, WaitsForTheStepBeforeIt)
{
    // Adds a word for each callback, so one string shows their order and number at the end. The
    // manager keeps a plain pointer to the step, which therefore has to outlive the runs it
    // watches.
    struct Step : BeforeHotUpdateAbstract {
        void OnInit() override { m_Trace += csUIManager ? "init " : "no boxes "; }
        void OnDispose() override { m_Trace += "dispose "; }
        void OnHotUpdateFinish(bool hadDownloadProgress) override
        {
            m_Trace += hadDownloadProgress ? "progress " : "nothing ";
        }
        using BeforeHotUpdateAbstract::Continue;
        std::string m_Trace;
    } step;
    step.Continue();                            // too early: only logged
    std::optional<HotUpdateAbove::Server> zone; // that he chooses there
    g_HotUpdateAbove.m_SelectedZone = [&] { return zone; };
    Configure({{"TMPLoginSwitch", "true"}});
    m_Phone.Publish(Sources("1.0.0", {{"files/a.txt", "a"}, {"files/b.txt", "b"}}));
    HotUpdateManager::Instance()->WaitFor(&step);
    // A frame alone begins nothing: WaitFor has only handed Init over, and the state stays Invalid
    // until Continue.
    Frame();
    EXPECT_EQ(HotUpdateManager::Instance()->State(), HotUpdateState::Invalid);
    step.Continue();
    // No server is chosen yet, so the run stops and asks. The lambda reads zone anew at each call,
    // so the choice made below counts after the click.
    ASSERT_TRUE(Logs("GetSelectZone() == null"));
    zone = {"127.0.0.1", m_Publisher.VersionPort()};
    Click("RightButton");
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    // This leads to Init again after the first run is gone, and a second run begins that ends
    // early. Begin carried the version result over, which is why UpdateRes can still be read
    // afterwards.
    step.Continue(); // the player signs in again: the server allows one update in a run
    EXPECT_TRUE(Logs("second check return"));
    EXPECT_EQ(HotUpdateManager::Instance()->VersionCheckResult(), HotUpdateVersionCheckResult::UpdateRes);
    step.Dispose();
    // One init, one "nothing" for each of the two runs, since neither had any download progress,
    // then the dispose.
    EXPECT_EQ(step.m_Trace, "init nothing nothing dispose ");
    g_HotUpdateAbove = {};
}

// The setting and the empty choice are those of the test above, but Run passes no step, so
// HasWaited() is false and the update gets through without a chosen server.
TEST_F(HotUpdateRun, AsksTheConfiguredServerWhenTheStartTypeLeavesTheLoginOut)
{
    g_HotUpdateAbove.m_SelectedZone = [] { return std::nullopt; };
    Configure({{"TMPLoginSwitch", "true"}});
    m_Phone.Publish(Sources("1.0.0", {{"files/a.txt", "a"}, {"files/b.txt", "b"}}));
    Run();
    EXPECT_TRUE(Until([&] { return IsFinished(); }));
    g_HotUpdateAbove = {};
}

// What can be in the way: the notice that the player gets, and that his answer leads on.
struct Trouble {
    // googletest finds this friend by argument-dependent lookup and prints the name of a failing
    // case; without it the struct would be shown as raw bytes.
    friend void PrintTo(const Trouble& trouble, std::ostream* out) { *out << trouble.name; }
    const char* name;
    std::function<void(Publisher&)> begin;
    const char *notice, *button;         // no button: he can only quit
    std::function<void(Publisher&)> end; // before his answer
};
class HotUpdateTrouble : public HotUpdateRun, public testing::WithParamInterface<Trouble> {};

TEST_P(HotUpdateTrouble, IsToldAndLeadsOn)
{
    m_Speed = 10; // it waits a second between tries
    m_Phone.Publish(Sources("1.0.1", {{"files/a.txt", "new a"}, {"files/rest.txt", "rest"}},
                            R"({"Name": "rest*", "Necessary": false})"));
    GetParam().begin(m_Publisher);
    Run();
    ASSERT_TRUE(Logs(GetParam().notice));
    // Where the player can only quit, the game must not be ready. With a button either is
    // possible, because a background file can fail after Ready.
    EXPECT_TRUE(GetParam().button || !HotUpdateManager::Instance()->Ready());
    // In a case without an end the answer alone leads on, as with mobile data, where the click is
    // the consent.
    if (GetParam().end)
        GetParam().end(m_Publisher);
    if (GetParam().button) {
        Click(GetParam().button);
        ASSERT_TRUE(Until([&] { return IsFinished(); }));
        EXPECT_THAT(Downloaded(), testing::ElementsAre("a.txt", "rest.txt"));
    } else {
        Click("LeftButton");
        EXPECT_TRUE(tessel::Application::WantsToQuit());
    }
}

// The status is captured by value, because the reply is changed later, when the client asks, and
// this function has returned by then.
auto Answering(int status)
{
    return [status](Publisher& p) { p.ChangeReply([status](auto& reply) { reply.ret = status; }); };
}
// The lambda keeps the pointer and not the text, so pass string literals. The @ in a name such as
// @a.txt is the one between the digest and the file name.
auto Failing(const char* file)
{
    return [file](Publisher& p) { p.Content().SetFault(file, {.m_Status = 503}); };
}
// Takes back both the changed reply and the faults, so the same function can end cases of either
// kind.
void Healthy(Publisher& p)
{
    p.ChangeReply(nullptr);
    p.Content().ClearFaults();
}
// Each case gives a name, the trouble, the text to wait for in the log, the button and what ends
// the trouble. A null button marks the cases that leave only quitting; the test then clicks
// LeftButton and expects the wish to quit.
INSTANTIATE_TEST_SUITE_P(
    Cases, HotUpdateTrouble,
    testing::Values(
        Trouble{"Maintenance", Answering(2), "VersionServerErrorMaintain", "RightButton", Healthy},
        Trouble{"VersionServerFails", Answering(1), "VersionServerError", "RightButton", Healthy},
        Trouble{"AnswerOfTomorrow", Answering(17), "VersionServerError : [2, 17]", "RightButton", Healthy},
        Trouble{"ReplyWithoutVersions",
                [](Publisher& p) { p.ChangeReply([](auto& reply) { reply.version_info = {}; }); }, "VersionServerError",
                "RightButton", Healthy},
        Trouble{"Review", // the review server is the same one
                [](Publisher& p) {
                    // The counter lives in the lambda, hence mutable: the first question is
                    // answered with 3 and the host and port below, and each later one with 0,
                    // which lets the download begin.
                    p.ChangeReply([&p, asked = 0](auto& reply) mutable {
                        reply.ret = asked++ == 0 ? 3 : 0;
                        reply.verify_bulletin_info.host = "127.0.0.1";
                        reply.verify_bulletin_info.port = p.VersionPort();
                    });
                },
                "OnNoticeBeginDownload", "RightButton"},
        Trouble{"ReviewNowhere", Answering(3), "VersionServerErrorIsVerify", nullptr}, // the reply names no server
        Trouble{"OlderResources",
                [](Publisher& p) { p.ChangeReply([](auto& reply) { reply.version_info.res_version = "0.9"; }); },
                "LocalResTooHigh", nullptr},
        Trouble{"NoManifest", Failing("manifest"), "OnNoticeGetManifestError", "RightButton", Healthy},
        Trouble{"MobileData", [](Publisher&) { Facts::Now().Application.Reachability = 1; }, "OnNoticeNotUseWifi",
                "RightButton"},
        Trouble{"NoSpace", [](Publisher&) { Facts::Now().SystemInfo.FreeDiskSpace = 5; }, "OnNoticeSpaceNotEnough",
                nullptr},
        Trouble{"NecessaryFileFails", Failing("@a.txt"), "NecessaryResDownloadError", "RightButton", Healthy},
        Trouble{"OtherFileFails", Failing("@rest.txt"), " DownloadError", "RightButton", Healthy}),
    [](const auto& c) { return std::string(c.param.name); });

TEST_F(HotUpdateRun, SendsOldApplicationsToTheStore)
{
    m_Phone.Publish(Sources("1.0.1", {}));
    // Both rounds demand an application of 2.0.0 and show the box, but only the https address is
    // opened. For the file address the list of opened ones stays empty, and in neither round does
    // the game become ready.
    for (const char* address : {"https://store.example/nalvora", "file:///etc/passwd"}) {
        m_Publisher.ChangeReply([address](auto& reply) {
            reply.version_info.min_app_version = reply.version_info.app_version = "2.0.0";
            reply.version_info.app_url_android = address;
        });
        tessel::Application::s_Opened.clear();
        Restart();
        ASSERT_TRUE(Logs("NeedUpdateApp"));
        Click("LeftButton");
        EXPECT_EQ(tessel::Application::s_Opened.size(), address[0] == 'h' ? 1u : 0u);
        EXPECT_FALSE(HotUpdateManager::Instance()->Ready());
    }
}

TEST_F(HotUpdateRun, PatchesRunBeforeTheGame)
{
    struct Shop {
        static int Price() { return 1; }
    };
    tessel::Describe<Shop>("PatchedShop").Static("Price", &Shop::Price);
    const std::string patch = R"(Patch("PatchedShop", "Price", function() return 2 end))";
    m_Phone.Publish(
        Sources("1.0.1", {{"files/shop-patch.bytes", patch}}, R"({"Name": "*-patch.bytes", "Patch": true})"));
    // Stands for mobile data, as in the case above. The release holds nothing but the patch, so
    // the notice can only come if patches count towards the download.
    Facts::Now().Application.Reachability = 1;
    Run();
    ASSERT_TRUE(Logs("OnNoticeNotUseWifi")); // they count as well
    Click("RightButton");
    ASSERT_TRUE(Until([] { return HotUpdateManager::Instance()->Ready(); }));
    EXPECT_EQ(tessel::Patches::Count(), 1);
    ASSERT_TRUE(Until([&] { return IsFinished(); }));

    // Cleared by hand, so the 1 after Start can only come from loading the stored patch again.
    // WaitFor has not been called at that point.
    tessel::Patches::Clear();
    Stop();
    Start();
    EXPECT_EQ(tessel::Patches::Count(), 1);
    tessel::Patches::Clear();
    const std::string path = ResourceConfig::ABPath() + "/" + Files::List(ResourceConfig::ABPath())[0];
    ASSERT_NE(path.find("patch"), path.npos);
    // This text is a valid patch too, but it no longer fits the digest in the file's name, so
    // LoadPatchs leaves it out and the count stays 0.
    Files::WriteAtomic(path, R"(Patch("PatchedShop", "Price", function() return 3 end))"); // somebody changed it
    K4vPatchManager::Instance()->LoadPatchs();
    EXPECT_EQ(tessel::Patches::Count(), 0);

    m_Phone.Publish(Sources("1.0.2", {{"files/b.txt", "b"}})); // taken back
    // Run and not Restart: Start was called above, and this manager has not had its WaitFor yet.
    Run();
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    EXPECT_FALSE(LocalDB::HasKey(K4vPatchManager::s_PatchDBKey));
}

TEST_F(HotUpdateRun, ADamagedPatchIsFetchedAgainAndNoneIsLost)
{
    m_Phone.Publish(Sources("1.0.1", {{"files/one-patch.bytes", "-- one"}, {"files/two-patch.bytes", "-- two"}},
                            R"({"Name": "*-patch.bytes", "Patch": true})"));
    Run();
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    const std::string saved = LocalDB::GetString(K4vPatchManager::s_PatchDBKey, "");
    const std::string path = K4vPatchManager::GetFilePath(tessel::Digest::Md5Hex("-- one") + "@one-patch.bytes");
    // As long as "-- one", 6 bytes, so the size alone does not give the damage away.
    ASSERT_TRUE(Files::WriteAtomic(path, "-- 0ne"));
    Restart();
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    EXPECT_EQ(Files::Read(path), "-- one");
    // The stored list must come out unchanged: mending one patch must not drop the other from it.
    EXPECT_EQ(LocalDB::GetString(K4vPatchManager::s_PatchDBKey, ""), saved);
    Fetched();
    Restart();
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    EXPECT_THAT(Fetched(), testing::IsEmpty());
}

TEST_F(HotUpdateRun, ANewApplicationLoadsThePatchThatItNeedsAsWell)
{
    const auto sources = [](const std::string& versions) {
        // The patch has the same content in both releases, so its digest and its name stay the
        // same. That is why the stored list can be expected to be equal at the end.
        return LaunchSources({{"files/one-patch.bytes", "-- one"}, {"pack.json", "{" + versions + R"(, "Entries": [
                                  {"Name": "*-patch.bytes", "Patch": true, "Place": "Server"}]})"}});
    };
    m_Phone.Publish(sources(R"("ResVersion": "1.0.1")"));
    Run();
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    const std::string saved = LocalDB::GetString(K4vPatchManager::s_PatchDBKey, "");
    EXPECT_NE(saved, "");
    const auto next = sources(R"("AppVersion": "1.1.0", "ResVersion": "1.0.2")");
    // The same sources are installed and published, so the phone and the server agree on 1.0.2 and
    // no newer release leads to the patch.
    m_Phone.Install(next);
    m_Phone.Publish(next);
    // A text that differs from the current version makes this look like the first start after the
    // application was replaced.
    LocalDB::SetString(K4vPatchManager::TESSEL_BUNDLE_VERSION_LOCAL_DB_KEY, "the version before");
    Restart();
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    EXPECT_EQ(LocalDB::GetString(K4vPatchManager::s_PatchDBKey, ""), saved);
}

// One way to spoil a file. m_Do is called for each downloaded file after the update has finished
// and before the client is started again.
struct Damage {
    friend void PrintTo(const Damage& damage, std::ostream* out) { *out << damage.name; }
    const char* name;
    std::function<void(const std::string& path)> m_Do;
};
class HotUpdateDamage : public HotUpdateRun, public testing::WithParamInterface<Damage> {
protected:
    // The package brings a k4v_shader bundle of its own, so the start has one to open while the
    // downloaded one is damaged or gone.
    HotUpdateDamage() : HotUpdateRun(Sources("1.0.0", {{"bundles/k4v_shader/note.txt", "old"}})) {}
};

// Whatever became of the files since the last start: the game begins with the right ones.
TEST_P(HotUpdateDamage, IsMendedBeforeTheGameStarts)
{
    const std::string later = R"({"Name": "later*", "Necessary": false})";
    m_Phone.Publish(Sources("1.0.1",
                            {{"files/a.txt", "new a"},
                             {"lua/shop.lua", "return 'the shop'"},
                             {"bundles/ui/panel.prefab", R"({"name": "Panel"})"}, // with the launch screen
                             {"bundles/k4v_shader/note.txt", "open before anybody could look"},
                             {"files/later.txt", "later"}},
                            later));
    Run();
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    const Names all = Downloaded();
    // These five have to be there; others may lie beside them, and all takes them in for the
    // comparisons below.
    EXPECT_THAT(all, testing::IsSupersetOf({"a.txt", "later.txt", "shop.luac", "ui.bundle", "k4v_shader"}));
    // The contents are read before anything is damaged. Files without @ stay out, so the manifest
    // is left whole and the client can tell from it what should be there.
    std::map<std::string, std::string> right;
    for (const std::string& name : Files::List(ResourceConfig::ABPath()))
        if (name.find('@') != name.npos)
            right[ResourceConfig::ABPath() + "/" + name] = *Files::Read(ResourceConfig::ABPath() + "/" + name);
    for (const auto& [path, content] : right)
        GetParam().m_Do(path);
    Fetched();
    Restart();
    EXPECT_TRUE(ResourceManager::Instance()->GetLoadedAB("k4v_shader")); // the package's, like the screen
    EXPECT_TRUE(tessel::Scenes::Find("LaunchUI"));
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    // Compared with == inside EXPECT_TRUE, so a failure prints the path and not the bytes of a
    // bundle.
    for (const auto& [path, content] : right)
        EXPECT_TRUE(Files::Read(path) == content) << path;
    EXPECT_EQ(Downloaded(), all);
    Names fetched = Fetched();
    // erase returns how many it removed, so the manifest was fetched exactly once. What remains
    // must equal all: each file came again, and none came twice.
    EXPECT_EQ(std::erase(fetched, "manifest"), 1u);
    EXPECT_EQ(fetched, all);
    Restart();
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    EXPECT_THAT(Fetched(), testing::IsEmpty());
}
INSTANTIATE_TEST_SUITE_P(Cases, HotUpdateDamage,
                         testing::Values(Damage{"OneByte",
                                                [](const std::string& path) {
                                                    std::string bytes = *Files::Read(path);
                                                    // Flips the lowest bit of the middle byte and keeps
                                                    // the size, so only the content shows it. In "new a"
                                                    // that is index 5 / 2 = 2, where w becomes v.
                                                    bytes[bytes.size() / 2] ^= 1;
                                                    Files::WriteAtomic(path, bytes);
                                                }},
                                         Damage{"Cut",
                                                [](const std::string& path) {
                                                    std::filesystem::resize_file(path, Files::Size(path) - 1);
                                                }},
                                         Damage{"Empty", [](const std::string& path) { Files::WriteAtomic(path, ""); }},
                                         Damage{"Gone", [](const std::string& path) { Files::Delete(path); }}),
                         [](const auto& c) { return std::string(c.param.name); });

TEST_F(HotUpdateRun, ADamagedListIsMadeAnewFromWhatIsThere)
{
    m_Phone.Publish(Sources("1.0.1", {{"files/a.txt", "new a"}, {"files/b.txt", "new b"}}));
    Run();
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    std::string bytes = *Files::Read(ResourceConfig::ManifestPath());
    // Only the list is spoiled. The files carry their digests in their names, so a.txt and b.txt
    // can be recognized and need no second download.
    bytes[bytes.size() / 2] ^= 1;
    Files::WriteAtomic(ResourceConfig::ManifestPath(), bytes);
    Fetched();
    Restart();
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    EXPECT_THAT(Fetched(), testing::ElementsAre("manifest"));
    EXPECT_EQ(ResourceManager::Instance()->LocalManifest()->Version(), "1.0.1");
}

TEST_F(HotUpdateRun, FoundDamagedWhileItPlaysItIsFetchedAgain)
{
    m_Phone.Publish(Sources("1.0.1", {{"files/a.txt", "new a"}}));
    Run();
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    const auto& manifest = ResourceManager::Instance()->LocalManifest();
    const std::string path = DownloadManager::PathOf(ResourceConfig::ABPath(), *manifest->GeFileMetaByName("a.txt"));
    // Five bytes like "new a", so the size still fits.
    Files::WriteAtomic(path, "new b");
    // No run is left by now, so HotUpdateManager::Update passes the frames to m_Repairer. The file
    // is gone as soon as this call returns and comes back some frames later.
    manifest->DelDamaged("a.txt", true);
    EXPECT_FALSE(Files::Exists(path));
    ASSERT_TRUE(Until([&] { return manifest->IsLoadedAb("a.txt"); }));
    EXPECT_EQ(Files::Read(path), "new a");
}

TEST_F(HotUpdateRun, AKillLosesNothingThatHadCome)
{
    std::vector<SourceFile> files;
    for (int i = 0; i < 20; ++i)
        files.push_back({"files/f" + std::to_string(i) + ".txt", "content " + std::to_string(i)});
    m_Phone.Publish(Sources("1.0.1", files));
    // f7.txt hangs, so the run cannot finish. The other 19 files are there when the restart breaks
    // it off, and they must count although no run was completed.
    m_Publisher.Content().SetFault("@f7.txt", {.m_StallAfter = 0});
    Run();
    ASSERT_TRUE(Until([] { return Downloaded().size() == 19; }));
    m_Publisher.Content().ClearFaults();
    Fetched();
    Restart();
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    EXPECT_THAT(Fetched(), testing::ElementsAre("f7.txt", "manifest"));
    EXPECT_EQ(Downloaded().size(), 20u);
}

// The phone was in the middle of 1.0.1 when the makers took it back.
TEST_F(HotUpdateRun, AWithdrawnReleaseLeavesNothing)
{
    const std::vector<SourceFile> before{{"files/a.txt", "a"}, {"files/b.txt", "b"}};
    // 1.0.0 is published first, so its files are on the server when the changed reply sends the
    // client back to that version.
    m_Phone.Publish(Sources("1.0.0", before));
    m_Phone.Publish(Sources("1.0.1", {{"files/a.txt", "new a"}, {"files/b.txt", "new b"}, {"files/later.txt", "later"}},
                            R"({"Name": "later*", "Necessary": false})"));
    m_Publisher.Content().SetFault("later", {.m_StallAfter = 0});
    Run();
    ASSERT_TRUE(Until([] { return HotUpdateManager::Instance()->Ready(); }));
    const auto withdraw = [this] {
        // The hanging file now gets a 404, and the reply names 1.0.0. That is below what the phone
        // had begun but not below its package, unlike 0.9 in OlderResources, so it is accepted.
        m_Publisher.Content().SetFault("later", {.m_Status = 404});
        m_Publisher.ChangeReply([](auto& reply) { reply.version_info.res_version = "1.0.0"; });
    };
    withdraw();
    Restart();
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    EXPECT_THAT(Downloaded(), testing::IsEmpty());
    const auto& manifest = ResourceManager::Instance()->LocalManifest();
    EXPECT_EQ(manifest->GetLongName("a.txt"), tessel::Digest::Md5Hex("a") + "@a.txt");
    EXPECT_FALSE(manifest->GeFileMetaByName("later.txt"));
}

// Its files go while a box is open: another try begins with the version server.
TEST_F(HotUpdateRun, AReleaseMayBeReplacedWhileTheBoxIsOpen)
{
    m_Speed = 10;
    // The first round loses the manifest and goes from 1.0.1 to 1.0.2, the second loses a.txt and
    // goes from 1.0.3 to 1.0.4. The first letter tells them apart.
    for (const char* missing : {"manifest", "@a.txt"}) {
        SCOPED_TRACE(missing);
        const std::string version = missing[0] == 'm' ? "1.0.1" : "1.0.3", next = missing[0] == 'm' ? "1.0.2" : "1.0.4";
        m_Phone.Publish(Sources(version, {{"files/a.txt", "a of " + version}}));
        m_Publisher.Content().SetFault(missing, {.m_Status = 404});
        Restart();
        ASSERT_TRUE(Logs(missing[0] == 'm' ? "OnNoticeGetManifestError" : "NecessaryResDownloadError"));
        // From here on the deleted files take the place of the fault. Another try at the same
        // release would fail again; the one after the click has to ask for the version first and
        // so finds the next release.
        m_Publisher.Content().ClearFaults();
        for (const std::string& name : Files::List(m_Phone.Server()))
            if (name.find(version + "/") != name.npos || name.ends_with("@a.txt"))
                Files::Delete(m_Phone.Server() + "/" + name);
        m_Phone.Publish(Sources(next, {{"files/a.txt", "a of " + next}}));
        Click("RightButton");
        ASSERT_TRUE(Until([&] { return IsFinished(); }));
        EXPECT_EQ(ResourceManager::Instance()->LocalManifest()->Version(), next);
        EXPECT_THAT(Downloaded(), testing::ElementsAre("a.txt"));
    }
}

TEST_F(HotUpdateRun, ScriptsHearThatTheBackgroundDownloadFailed)
{
    m_Phone.Publish(Sources("1.0.1", {{"files/later.txt", "later"}}, R"({"Name": "later*", "Necessary": false})"));
    m_Publisher.Content().SetFault("later", {.m_Status = 503});
    tessel::LuaState lua;
    lua.ExportAll();
    // The listener writes each kind as its number, with a ! when the update already counts as
    // finished at that moment.
    lua.Run(R"(trace = '' local proxy = HotUpdate.HotUpdateLuaProxy
               proxy.AddListener(function(kind) trace = trace .. kind .. (proxy.IsHotUpdateFinish() and '! ' or ' ') end))",
            "@test");
    const auto trace = [&] { return lua.Global("trace").To<std::string>(); };
    Run();
    // The numbers follow UpdateResCallbackType: 1 is Downloading, 0 is DownloadError.
    ASSERT_TRUE(Until([&] { return trace() == "1 0 "; }));
    m_Publisher.Content().ClearFaults();
    lua.Run("HotUpdate.HotUpdateLuaProxy.RetryDownload()", "@test");
    Click("RightButton"); // the launch screen still asks: that changes nothing
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    // The scripts' retry adds one more 1. The click adds none, since the download is at work again
    // and RetryDownload returns early. 3 is Finish, and by then the proxy already says that the
    // update is over.
    EXPECT_EQ(trace(), "1 0 1 3! ");
}

TEST_F(HotUpdateRun, AnUnreadableManifestIsNoWrongVersion)
{
    m_Phone.Publish(Sources("1.0.1", {}));
    // The server now answers with a web page, as some networks do before a sign-in. The log must
    // call that a parse error.
    for (const std::string& name : Files::List(m_Phone.Server()))
        if (name.ends_with("/manifest"))
            Files::WriteAtomic(m_Phone.Server() + "/" + name, "<html>Sign in</html>");
    Run();
    EXPECT_TRUE(Logs("ManifestService: Parse Error"));
}

// Package and server hold the same 1.0.0, so there is no newer release to fetch. Only the files
// placed in Zips are lacking, and they come in one.zip and two.zip.
class FirstAppRun : public HotUpdateRun {
protected:
    static constexpr int kLargest = 2 << 20; // of the zips' entries; it packs to almost nothing

    // The application comes without the files of its zips.
    static std::vector<SourceFile> Shipped()
    {
        return Sources("1.0.0",
                       {{"files/a.txt", "a"},
                        {"files/z1.txt", "z1"},
                        {"files/z1b.txt", TestBytes(90'000)},
                        {"files/z2.txt", std::string(kLargest, 'z')}},
                       R"({"Name": "z1*", "Place": "Zips", "Zip": "one", "Necessary": false},
                          {"Name": "z2*", "Place": "Zips", "Zip": "two", "Necessary": false})");
    }
    FirstAppRun() : HotUpdateRun(Shipped()) { m_Phone.Publish(Shipped()); }
};

TEST_F(FirstAppRun, BringsTheZipsOnce)
{
    Run();
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    EXPECT_TRUE(HotUpdateManager::Instance()->NeedReloadLua());
    EXPECT_THAT(Fetched(), testing::ElementsAre("hotupdate_cfg", "one.zip", "two.zip"));
    EXPECT_THAT(Downloaded(), testing::ElementsAre("z1.txt", "z1b.txt", "z2.txt"));
    EXPECT_THAT(Files::List(HotUpdateConfig::HotUpdateCfgDirPath()), testing::IsEmpty());
    // The step is over and its folder was swept. A list left behind must go at the next start
    // without anything being fetched.
    Files::WriteAtomic(HotUpdateConfig::ConfigPath(), "as a kill right before the sweep leaves it");
    Restart();
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    EXPECT_THAT(Fetched(), testing::IsEmpty());
    EXPECT_THAT(Files::List(HotUpdateConfig::HotUpdateCfgDirPath()), testing::IsEmpty());
}

TEST_F(FirstAppRun, ADamagedZipIsFetchedAgain)
{
    std::string path;
    for (const std::string& name : Files::List(m_Phone.Server()))
        if (name.ends_with("@one.zip"))
            path = m_Phone.Server() + "/" + name;
    const std::string good = *Files::Read(path);
    std::string bad = good;
    // The server itself hands out the spoiled zip, with one bit changed and the size kept, so
    // trying again helps only once the good one is back.
    bad[200] ^= 1;
    Files::WriteAtomic(path, bad);
    Run();
    ASSERT_TRUE(Logs("DownloadFirstAppZipsError"));
    Files::WriteAtomic(path, good);
    Click("RightButton");
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    EXPECT_THAT(Fetched(), testing::ElementsAre("hotupdate_cfg", "one.zip", "one.zip", "two.zip"));
    EXPECT_THAT(Downloaded(), testing::ElementsAre("z1.txt", "z1b.txt", "z2.txt"));
}

TEST_F(FirstAppRun, NeedsOnlyTheSpaceThatAnEntryTakes)
{
    // 2 << 20 is 2,097,152 bytes and one less is free, so z2.txt cannot be unpacked. After the
    // restart exactly its size is free, and that is enough.
    Facts::Now().SystemInfo.FreeDiskSpace = kLargest - 1;
    Run();
    ASSERT_TRUE(Logs("no space for"));
    ASSERT_TRUE(Logs("OnNoticeSpaceNotEnough"));
    Fetched();
    Restart();
    Facts::Now().SystemInfo.FreeDiskSpace = kLargest;
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    EXPECT_THAT(Fetched(), testing::IsEmpty()); // the zip was kept
}

TEST_F(FirstAppRun, WhatAnEarlierStartFetchedNeedsNoSpaceAgain)
{
    int64_t size = 0;
    for (const std::string& name : Files::List(m_Phone.Server()))
        if (name.ends_with("@one.zip"))
            size = Files::Size(m_Phone.Server() + "/" + name);
    // The first transfer of one.zip breaks off halfway, and what came is kept for the next start.
    m_Publisher.Content().SetFault("one.zip", {.m_CutAfter = size / 2, .m_Times = 1});
    Run();
    ASSERT_TRUE(Logs("DownloadFirstAppZipsError"));
    ASSERT_TRUE(Until([] { return Downloaded() == Names{"z2.txt"}; }));
    // In sizes of one.zip, 4 / 3 + 1 / 2 is about 1.83 and fits into 2. Counting the whole zip
    // again would make 4 / 3 + 1, about 2.33, and the start would stop for lack of space.
    Facts::Now().SystemInfo.FreeDiskSpace = size * 2; // its content needs 4 / 3, the rest of it 1 / 2
    Restart();
    EXPECT_TRUE(Logs("StartDownloadFirstAppZips"));
}

// The zip had come, the power was cut, and the disk had not written all of it.
TEST_F(FirstAppRun, AZipThatWasThereIsCheckedBeforeItIsUnpacked)
{
    // One byte too few for z2.txt: the step stops when two.zip has come but is not unpacked yet.
    Facts::Now().SystemInfo.FreeDiskSpace = kLargest - 1;
    Run();
    ASSERT_TRUE(Logs("OnNoticeSpaceNotEnough"));
    const std::string folder = HotUpdateConfig::HotUpdateCfgDirPath();
    // Zeros of the same length make the file look complete by its size; only its content tells.
    for (const std::string& name : Files::List(folder))
        if (name.ends_with("@two.zip"))
            Files::WriteAtomic(folder + name, std::string(size_t(Files::Size(folder + name)), '\0'));
    Fetched();
    Restart();
    Facts::Now().SystemInfo.FreeDiskSpace = kLargest;
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    EXPECT_THAT(Fetched(), testing::ElementsAre("two.zip"));
}

TEST_F(FirstAppRun, TheLogTellsWhatWasComparedFetchedAndFailed)
{
    ContentServer mirror(m_Phone.Server());
    for (const std::string& name : Files::List(m_Phone.Server()))
        if (name.ends_with("@one.zip"))
            m_Publisher.Content().SetFault("@one.zip",
                                           {.m_Redirect = mirror.Url() + name.substr(0, name.rfind('/') + 1)});
    m_Publisher.Content().SetFault("@two.zip", {.m_Status = 503, .m_Times = 1});
    Hear(BaseUtil::LogHelper::LogDebug);
    HearReports();
    Run();
    ASSERT_TRUE(Until([] { return tessel::Scenes::Find("LaunchUI/MessageBox/ButtonGroup/RightButton"); }));
    Click("RightButton");
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    // Log lines can come from other threads, so m_Log is read under its lock.
    std::lock_guard lock(m_LogLock);
    // These are regular expressions: [^\n]* keeps a match within one line, and the + after
    // "config, " asks for one or more blanks before the address.
    for (const std::string& line :
         Names{"LocalAppVersion= 1.0.0 .*ServerAppVersion= 1.0.0", "LocalResVersion= 1.0.0 .*serverResVersion= 1.0.0",
               "Begin Download Hotupdate config, +" + m_Publisher.Content().Url(),
               "Set Url To Redirect Url,[^\n]*" + mirror.Url(), "StatusCode 503[^\n]*@two.zip",
               "unzip, two.zip ,success"})
        EXPECT_THAT(m_Log, testing::ContainsRegex(line));
}

TEST_F(FirstAppRun, ReportsWhyTheListIsFetchedAgain)
{
    // Zips that hang keep the step open, so the saved list is not swept and can be taken away
    // below.
    m_Publisher.Content().SetFault(".zip", {.m_StallAfter = 0});
    Run();
    ASSERT_TRUE(Logs("StartDownloadFirstAppZips"));
    const std::string list = HotUpdateConfig::ConfigPath();
    Files::Delete(list);
    Restart();
    HearReports();
    ASSERT_TRUE(Logs("no hotupdate_cfg out of app and no tmp file"));
    ASSERT_TRUE(Logs("StartDownloadFirstAppZips"));

    // The list now lies under the temporary name that the database records, and a folder occupies
    // its proper place, so it cannot be moved back.
    Files::MoveOver(list, list + "7.tmp");
    LocalDB::SetString(HotUpdateConfig::c_ConfigTmpDBKey, list + "7.tmp");
    Files::MakeFolder(list); // in the way
    Restart();
    HearReports();
    EXPECT_TRUE(Logs("tmp help failed, " + list + "7.tmp"));
}

TEST_F(FirstAppRun, ReportsZipsThatCannotBeTakenOver)
{
    HearReports();
    Run();
    ASSERT_TRUE(Logs("StartUnZipFirstAppRes"));
    // Done while the unpacking goes on: a folder under the list's name keeps the list from being
    // written.
    Files::Delete(HotUpdateConfig::ConfigPath());
    Files::MakeFolder(HotUpdateConfig::ConfigPath()); // in the way
    EXPECT_TRUE(Logs("OnUnZippedBatchError"));
    EXPECT_TRUE(Logs("UnZip occur fatal error"));

    Files::DeleteFolder(HotUpdateConfig::HotUpdateCfgDirPath());
    Files::DeleteFolder(ResourceConfig::ABPath()); // else what was unpacked counts
    Restart();
    HearReports();
    ASSERT_TRUE(Logs("StartUnZipFirstAppRes"));
    // Taken away in the middle of the step: without a local manifest an unpacked file cannot be
    // entered, and the error for a single file comes instead of the one for a batch.
    ResourceManager::Instance()->SetLocalManifest(nullptr);
    EXPECT_TRUE(Logs("OnUnZippedOneError"));
}

TEST_F(FirstAppRun, OtherZipsMayBePublishedWhileTheStepIsBrokenOff)
{
    m_Publisher.Content().SetFault("@two.zip", {.m_StallAfter = 0});
    Hear(BaseUtil::LogHelper::LogDebug);
    Run();
    ASSERT_TRUE(Logs("unzip, one.zip"));
    m_Publisher.Content().ClearFaults();
    for (const std::string& name : Files::List(m_Phone.Server()))
        if (name.ends_with("@two.zip"))
            Files::Delete(m_Phone.Server() + "/" + name);
    auto sources = Shipped();
    // find runs for each source, but its result is used for pack.json alone, where Shipped is sure
    // to have put the text. "two" with its quotes is 5 characters long.
    for (SourceFile& source : sources)
        if (const size_t at = source.m_Bytes.find(R"("two")"); source.m_Path == "pack.json")
            source.m_Bytes.replace(at, 5, R"("three")");
    m_Phone.Publish(sources);
    Fetched();
    Restart();
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    // The list saved on the phone still names two.zip, so that is asked for first and fails; the
    // new list then brings three.zip. one.zip had been unpacked and is not fetched again.
    EXPECT_THAT(Fetched(), testing::ElementsAre("hotupdate_cfg", "three.zip", "two.zip")); // the old one in vain
}

// The makers' switch for the zips is turned while a phone is at it.
TEST_F(FirstAppRun, MayBeSwitchedOffAndOnAgain)
{
    m_Publisher.Content().SetFault("@two.zip", {.m_StallAfter = 0});
    Run();
    ASSERT_TRUE(Logs("StartUnZipFirstAppRes"));
    m_Publisher.Content().ClearFaults();
    // With the switch off, the files of the zips still have to arrive, z2.txt among them, and the
    // folder of the step must be swept.
    m_Publisher.ChangeReply([](auto& reply) { reply.version_info.enable_first_app_update = false; });
    Restart();
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    EXPECT_THAT(Downloaded(), testing::ElementsAre("z1.txt", "z1b.txt", "z2.txt"));
    EXPECT_THAT(Files::List(HotUpdateConfig::HotUpdateCfgDirPath()), testing::IsEmpty());
    m_Publisher.ChangeReply(nullptr);
    Fetched();
    Restart();
    ASSERT_TRUE(Until([&] { return IsFinished(); }));
    EXPECT_THAT(Fetched(), testing::IsEmpty()); // everything is there
}

TEST_F(FirstAppRun, AStartThatFailsIsTold)
{
    // The exception leaves the logging call in the middle of the step. This depends on the text
    // below: if the logged line changes, nothing is thrown and the test fails.
    BaseUtil::LogHelper::LogError.Add([](std::string_view line) { // stands for anything that throws on the way
        if (line.find("首包预计下载总大小") != line.npos)
            throw std::runtime_error("no thread");
    });
    Run();
    EXPECT_TRUE(Logs("CheckFirstAppUpdate occur fatal error in NecessaryFinish"));
    EXPECT_FALSE(HotUpdateManager::Instance()->Ready());
}

} // namespace
} // namespace HotUpdate
