/*
 * Runs activity downloads from Lua scripts against a test publisher and compares what the
 * listeners heard with what was served. The fixture brings the phone from 1.0.0 to 1.0.1 first,
 * which leaves the activities' files missing. Each test then slows, breaks or changes something
 * and reads the trace, a text of kind:id pairs in the order of the calls.
 */
#include "engine/device/facts.h"
#include "engine/lua/lua_state.h"
#include "src/app/local_db.h"
#include "src/hotupdate/downloaders/activity_downloader.h"
#include "src/hotupdate/downloaders/activity_mod_helper.h"
#include "src/hotupdate/hot_update_test_base.h"
#include "src/hotupdate/manifest_service.h"

#include <gmock/gmock.h>

namespace {

// The rules in pack.json assign files to activities by name and mark them as not necessary, so the
// hot update passes them over. Version 1.0.0 has the rules only; later ones add the files. The
// order counts: one test rewrites files[1], which is spring1.
std::vector<SourceFile> Activities(const std::string& version)
{
    std::vector<SourceFile> files{
        {"pack.json", R"({"ResVersion": ")" + version + R"(", "Languages": ["us", "de"], "Entries": [
        {"Name": "spring*", "Activity": 12, "Necessary": false}, {"Name": "summer*", "Activity": 7, "Necessary": false},
        {"Name": "de_*", "Activity": 8, "Necessary": false}]})"}};
    if (version != "1.0.0")
        for (const char* name : {"files/spring1", "files/spring2", "files/summer", "localization/de/files/words"})
            files.push_back({name, "content of " + std::filesystem::path(name).filename().string()});
    return files;
}

class ActivityTest : public HotUpdateTest {
protected:
    ActivityTest() : HotUpdateTest(Activities("1.0.0"))
    {
        m_Phone.Publish(Activities("1.0.1"));
        HotUpdateManager::Instance()->WaitFor(nullptr);
        EXPECT_TRUE(Until([&] { return IsFinished(); }));
        // Forgets what the hot update itself fetched, so that later counts cover the activities'
        // files alone.
        m_Publisher.Content().TakeServed();
        m_Lua.emplace();
        m_Lua->ExportAll();
        // A Finish of activity 12 adds '2:12 '. Only NotUseWifi comes with an answer function,
        // which is kept as question for the test to call.
        Script("trace = '' function listen(kind, id, answer) trace = trace .. kind .. ':' .. id .. ' ' if answer then "
               "question = answer end end");
    }
    // The Lua state goes here, before any destructor of the fixture runs.
    void TearDown() override { m_Lua.reset(); }
    void Script(const std::string& text) { m_Lua->Run(text, "@test"); }
    std::string Trace() { return m_Lua->Global("trace").To<std::string>(); }
    ::testing::AssertionResult Traces(const std::string& text)
    {
        // For ends that come after a download. Where nothing is to be fetched, the tests read
        // Trace() at once, which also proves that the listener was called within StartDownload.
        return Until([&] { return Trace() == text; });
    }
    std::optional<tessel::LuaState> m_Lua;
};

TEST_F(ActivityTest, FetchesOneActivityAtATimeForScripts)
{
    // Both spring files hold 18 bytes, 36 together, the same figure that the listener reads below.
    EXPECT_EQ(ActivityLuaProxy::GetTotalSize(12), std::to_string(2 * std::string("content of spring1").size()));
    EXPECT_FALSE(ActivityLuaProxy::HasDownloadList(0));
    // The next request is made while the scripts are being told of the last one's end.
    Script(R"(ActivityLuaProxy.AddListener(function(kind, id)
                  assert(not ActivityLuaProxy.Downloader.IsBusy)
                  assert(ActivityLuaProxy.GetProgress() == 1 and ActivityLuaProxy.GetDownloadedSize() == '36')
                  listen(kind, id)
                  ActivityLuaProxy.AddListener(listen)
                  ActivityLuaProxy.StartDownload(7)
                  ActivityLuaProxy.StartDownload(12) -- it is busy
              end)
              ActivityLuaProxy.StartDownload(12))");
    // The end of 12 starts 7 from within the listener. The request for 12 right after it is
    // ignored, so no third pair appears.
    ASSERT_TRUE(Traces("2:12 2:7 "));
    // Two spring files and summer, none of them twice.
    EXPECT_EQ(m_Publisher.Content().TakeServed().size(), 3u);
    EXPECT_THAT(ActivityModHelper::GetDownloadedActivityModList(), testing::ElementsAre(0, 12, 7));
    EXPECT_FALSE(ActivityLuaProxy::HasDownloadList(12));
    Script("trace = '' ActivityLuaProxy.AddListener(listen) ActivityLuaProxy.StartDownload(12)"); // at once
    EXPECT_EQ(Trace(), "2:12 ");
    Script("trace = '' ActivityLuaProxy.AddListener(listen) ActivityLuaProxy.StartDownload(8)"); // German words only
    EXPECT_EQ(Trace(), "2:8 ");
    Script("trace = '' ActivityLuaProxy.AddListener(listen) ActivityLuaProxy.StartDownload(99)"); // there is none
    EXPECT_EQ(Trace(), "0:99 ");
    Script("trace = '' ActivityLuaProxy.AddListener(listen) ActivityLuaProxy.StartDownload(0)"); // what belongs to none
    EXPECT_EQ(Trace(), "2:0 ");
}

TEST_F(ActivityTest, EndsWithTheProgram)
{
    // The download hangs before its first byte, so it is surely still running when it is disposed
    // of.
    m_Publisher.Content().SetFault("summer", {.m_StallAfter = 0});
    Script("ActivityLuaProxy.AddListener(listen) ActivityLuaProxy.StartDownload(7)");
    EXPECT_TRUE(ActivityLuaProxy::IsDownloaderBusy());
    ActivityLuaProxy::Dispose();
    tessel::DestroyNow(tessel::Scenes::Find("Boot"));
    // The proxy makes a new downloader for this, although the last one was disposed of.
    Script("ActivityLuaProxy.StartDownload(7)"); // when the scripts say goodbye, nobody steps it any more
    Stop();
    Start();
    // The proxy's pointers are static and outlive the stop, so the new start could find a busy
    // downloader in them.
    EXPECT_FALSE(ActivityLuaProxy::IsDownloaderBusy());
}

TEST_F(ActivityTest, AsksBeforeItUsesMobileDataAndReportsFailures)
{
    // Any network state but 2 makes the downloader ask.
    tessel::Facts::Now().Application.Reachability = 1;
    m_Publisher.Content().SetFault("summer", {.m_Status = 500});
    Script("ActivityLuaProxy.AddListener(listen) ActivityLuaProxy.StartDownload(7)");
    EXPECT_EQ(Trace(), "4:7 ");
    Script("question(false)");
    EXPECT_FALSE(ActivityLuaProxy::IsDownloaderBusy()); // another may be asked for
    Script("question(true)");                           // he had his say
    EXPECT_FALSE(ActivityLuaProxy::IsDownloaderBusy());
    // Declining left the listener in place, so it need not be added again. The first true starts
    // the download, the second finds its turn over, hence one request below.
    Script("ActivityLuaProxy.StartDownload(7) question(true) question(true)");
    ASSERT_TRUE(Traces("4:7 4:7 0:7 "));
    EXPECT_FALSE(ActivityLuaProxy::IsDownloaderBusy());
    EXPECT_EQ(m_Publisher.Content().TakeServed().size(), 1u);
    // The network would still call for a question, but space is checked before it: the trace has 3
    // and no 4.
    tessel::Facts::Now().SystemInfo.FreeDiskSpace = 1;
    Script("trace = '' ActivityLuaProxy.AddListener(listen) ActivityLuaProxy.StartDownload(7)");
    EXPECT_EQ(Trace(), "3:7 ");
    std::lock_guard lock(m_LogLock);
    EXPECT_THAT(m_Log, testing::Not(testing::HasSubstr("EventName: ActivityDownloader"))); // it needs no row
}

TEST_F(ActivityTest, EachPanelHearsOfItsOwnRequest)
{
    // At this speed the 18 bytes of spring1 take about 0.09 seconds, long enough for all the calls
    // below to find activity 12 busy.
    m_Publisher.Content().SetFault("spring1", {.m_BytesPerSecond = 200});
    Script(R"(function panel(name) return function(kind, id) trace = trace .. name .. kind .. ':' .. id .. ' ' end end
              first = panel('first ')
              ActivityLuaProxy.AddListener(first) ActivityLuaProxy.StartDownload(12)
              ActivityLuaProxy.AddListener(first) ActivityLuaProxy.StartDownload(12) -- tapped twice
              ActivityLuaProxy.AddListener(panel('second ')) ActivityLuaProxy.StartDownload(12)
              ActivityLuaProxy.AddListener(panel('other ')) ActivityLuaProxy.StartDownload(7)
              ActivityLuaProxy.StartDownload(7)
              ActivityLuaProxy.AddListener(panel('opened again ')))");
    // The second 'first' is the same function and is told once. 'other' leaves with the request
    // for 7, and the repeated request for 7 must not take 'second' along. 'opened again' made no
    // request and stays.
    EXPECT_TRUE(Traces("first 2:12 second 2:12 opened again 2:12 "));
    std::lock_guard lock(m_LogLock);
    EXPECT_EQ(m_Publisher.Content().TakeServed().size(), 2u);
}

// The record of what was downloaded and what is there may differ: a kill came in between, the language was changed, or
// a release changed a file.
TEST_F(ActivityTest, GoesByWhatIsThere)
{
    Script("ActivityLuaProxy.AddListener(listen) ActivityLuaProxy.StartDownload(7)");
    ASSERT_TRUE(Traces("2:7 "));
    // Only the record is taken away, the file stays. The next request finds nothing missing, ends
    // at once and writes the record again.
    ActivityModHelper::NotifyDownloadedActivityModFlag(7, false);
    Script("trace = '' ActivityLuaProxy.AddListener(listen) ActivityLuaProxy.StartDownload(7)");
    EXPECT_EQ(Trace(), "2:7 ");
    EXPECT_THAT(ActivityModHelper::GetDownloadedActivityModList(), testing::ElementsAre(0, 7));

    const auto& manifest = ResourceManager::Instance()->LocalManifest();
    manifest->DelAB("summer"); // as a release does that brings another one
    m_Publisher.Content().TakeServed();
    Script("trace = '' ActivityLuaProxy.AddListener(listen) ActivityLuaProxy.StartDownload(7)");
    // Still empty, as the record alone does not count: summer has to be fetched again.
    EXPECT_EQ(Trace(), "");
    ASSERT_TRUE(Traces("2:7 "));
    EXPECT_TRUE(manifest->IsLoadedAb("summer"));
}

TEST_F(ActivityTest, AReleaseMayChangeItMeanwhile)
{
    // Publishes a version with a changed spring1, a new spring3 and a bundle, then merges its
    // manifest into the local one directly, without running a hot update.
    const auto release = [this](const std::string& version, const std::string& panel) {
        auto files = Activities(version);
        files[1].m_Bytes = "newer spring1";
        files.push_back({"files/spring3", "content of spring3"});
        files.push_back({"bundles/spring_panel/panel.txt", panel});
        m_Phone.Publish(files);
        const auto manifest = tessel::Files::Read(m_Phone.Server() + "/1.0.0/Android/" + version + "/manifest");
        bool hasPatchDelete = false;
        std::map<std::string, FileMetaPtr> stale;
        ResourceManager::Instance()->LocalManifest()->Merge(*ABManifest::ParseManifest(manifest.value()),
                                                            hasPatchDelete, stale);
    };
    const auto load = [](const char* name, LoadType loadType = LoadType::Txt) {
        return ResourceManager::Instance()->SyncLoadAsset(name, loadType);
    };
    m_Publisher.Content().SetFault("spring1", {.m_BytesPerSecond = 200});
    Script("ActivityLuaProxy.AddListener(listen) ActivityLuaProxy.StartDownload(12)");
    // Comes while the list of 1.0.1 is being fetched. At its end the versions differ, so the
    // changed and new files follow before the single Finish.
    release("1.0.2", "old");
    ASSERT_TRUE(Traces("2:12 "));
    EXPECT_EQ(load("spring1")->Obj().To<std::string>(), "newer spring1");
    EXPECT_EQ(load("spring3")->Obj().To<std::string>(), "content of spring3");

    const auto held = load("panel.txt", LoadType::Text); // its bundle is open when the next release comes
    EXPECT_EQ(held->Obj().To<std::string>(), "old");
    release("1.0.3", "new");
    Script("trace = '' ActivityLuaProxy.AddListener(listen) ActivityLuaProxy.StartDownload(12)");
    ASSERT_TRUE(Traces("2:12 "));
    // The old bundle is still held, yet a new load must get the new text: the downloader sets
    // replaced files aside before it tells of the end.
    EXPECT_EQ(load("panel.txt", LoadType::Text)->Obj().To<std::string>(), "new");
}

TEST_F(ActivityTest, KnowsWhatTheHotUpdateBringsMeanwhile)
{
    // Marks one file as downloaded, as if the hot update had fetched it.
    const auto bring = [](const char* name) { HotUpdate::ManifestService::DirtyManifestOnDownloadedOne(name); };
    EXPECT_TRUE(ActivityLuaProxy::HasDownloadList(7));
    bring("summer");
    // The manifest's version is the same, so the list is not made anew; GetTotalSize leaves out
    // the file that has arrived.
    EXPECT_FALSE(ActivityLuaProxy::HasDownloadList(7));
    Script("ActivityLuaProxy.AddListener(listen) ActivityLuaProxy.StartDownload(7)");
    EXPECT_EQ(Trace(), "2:7 ");

    tessel::Facts::Now().Application.Reachability = 1;
    Script("trace = '' ActivityLuaProxy.AddListener(listen) ActivityLuaProxy.StartDownload(12)");
    bring("spring1"); // before the player has answered
    Script("question(true)");
    ASSERT_TRUE(Traces("4:12 2:12 "));
    // Only spring2: the list was made again after the answer, when spring1 was there.
    EXPECT_EQ(m_Publisher.Content().TakeServed().size(), 1u);
}

TEST_F(ActivityTest, RemembersActivitiesInTheirOrder)
{
    const auto stored = [] { return LocalDB::GetString(ActivityModHelper::GetDownloadActivityDBKey(), ""); };
    for (int id : {12, 7, 12, 0, 300})
        ActivityModHelper::NotifyDownloadedActivityModFlag(uint16_t(id), true);
    // The second 12 changes nothing, not even the order, and 0 is refused.
    EXPECT_EQ(stored(), "12|7|300|");
    for (int id : {7, 5, 0})
        ActivityModHelper::NotifyDownloadedActivityModFlag(uint16_t(id), false);
    // Only 7 goes: 5 was never in the list, and 0 is refused here, too.
    EXPECT_EQ(stored(), "12|300|");
}

} // namespace
