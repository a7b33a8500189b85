/*
 * Starts the resource lookup repeatedly on a test phone and checks that it finds the same
 * resources whatever state the last run left. A test changes the storage folder, the preferences
 * or the installed package, calls Run for a fresh start, and then asks the returned lookup for
 * paths and contents. Files and preferences carry over from one Run to the next within a test, so
 * the order of the steps matters. Run expects success; starts that must fail call StartUp
 * directly. The language and the hot update switch are static, and tests that change them put them
 * back.
 */
#include "engine/core/operation.h"
#include "engine/device/facts.h"
#include "engine/device/preferences.h"
#include "src/resource/resource_lookup.h"
#include "src/resource/resource_test_base.h"
#include "src/resource/settings/hot_update_config.h"

#include <csignal>
#include <filesystem>
#include <sys/wait.h>
#include <unistd.h>

using tessel::Files, tessel::Preferences, testing::HasSubstr;

namespace {

class Lookup : public ResourceLookup { // the other half of the resource manager is not needed here
    void DelAssetInfo(AssetInfo&) override {}
    void DelABInfo(ABInfo&) override {}
    void AddAssetLoadTime(const std::string&, int64_t, bool) override {}
    std::string LoadAsset(const std::string&, LoadType, bool) override { return ""; }
};

// The version serves as both AppVersion and ResVersion, so the start-up can compare it. The text
// goes into away.txt and near.cfg: the same text under a new version leaves far.bundle unchanged,
// another one changes it. What matches far* has to be downloaded, and wide.cfg comes with the
// expansion file.
std::vector<SourceFile> Game(const std::string& version, const std::string& text = "hello")
{
    return {{"pack.json",
             R"({ "AppVersion": ")" + version + R"(", "ResVersion": ")" + version + R"(", "Languages": ["us", "jp"],
                               "Entries": [ { "Name": "far*", "Place": "Server" }, { "Name": "wide.cfg", "Place": "Expansion" } ] })"},
            {"bundles/ui/shop.prefab", R"({ "name": "Shop" })"},
            {"bundles/far/away.txt", text},
            {"files/near.cfg", text},
            {"files/wide.cfg", "wide"},
            {"localization/jp/files/near.cfg", "konnichiwa"},
            {"builtin/ui/logo.txt", "logo"}};
}

class ResourceStartUp : public PhoneTest {
protected:
    ResourceStartUp() : PhoneTest(Game("1.0.0")) {}

    // One run of the program, with whatever the last one left behind.
    std::unique_ptr<Lookup> Run()
    {
        // Cleared first, so the complaints that a test reads belong to this run alone.
        m_Complaints.clear();
        Restart();
        auto lookup = std::make_unique<Lookup>();
        EXPECT_TRUE(lookup->StartUp()) << m_Complaints;
        // Ends background work, such as the cache clearing that the start-up hands to a task,
        // before the test touches the files.
        tessel::StopBackground();
        Frames(2);
        return lookup;
    }
    void ExpectSameNames(Lookup& lookup)
    {
        bool isStream = false;
        const std::string path = lookup.GetFilePath("Shop.prefab", isStream, true);
        EXPECT_TRUE(isStream && path.ends_with("@ui.bundle")) << path;
        EXPECT_EQ(lookup.ReadAsset(lookup.GetFileName("near.cfg")), "hello");
        // isStream is still true from the lookup above, so false here shows that the call sets it.
        const std::string wide = lookup.GetFilePath("wide.cfg", isStream, true);
        EXPECT_TRUE(!isStream && wide.starts_with(m_Phone.Package() + ".main/")) << wide;
        EXPECT_EQ(Files::Read(wide), "wide");
        EXPECT_EQ(lookup.GetResourcePath("LOGO.txt"), "ui/logo");
        EXPECT_FALSE(lookup.HasResource("nowhere"));
    }
    const std::string m_Abs = m_Phone.Storage() + "/files/K4V_Mobile/abs";
};

TEST_F(ResourceStartUp, EveryRoadEndsWithTheSameNames)
{
    ExpectSameNames(*Run());
    EXPECT_EQ(Preferences::GetString("k4v_app_version_db_info"), "1.0.0;1.0.0");
    const std::string manifest = Files::Read(m_Abs + "/manifest").value();

    struct Road {
        const char* name;
        std::function<void()> prepare;
        const char* complaint;
    };
    // The roads follow one another on the same storage, each after a run that has put the manifest
    // right again.
    const Road roads[] = {
        {"again", [] {}, ""},
        {"the folder is gone", [&] { Files::DeleteFolder(m_Abs); }, ""},
        {"the manifest is gone", [&] { Files::Delete(m_Abs + "/manifest"); }, "ABPath Exist But Not Find Manifest"},
        {"it is damaged", [&] { Files::WriteAtomic(m_Abs + "/manifest", "nonsense"); }, "RetryLoadAppManifest"},
        {"it is cut off", [&] { Files::WriteAtomic(m_Abs + "/manifest", manifest.substr(0, manifest.size() / 2)); },
         "RetryLoadAppManifest"},
        {"only the older copy is there", [&] { std::filesystem::rename(m_Abs + "/manifest", m_Abs + "/manifest.tmp"); },
         ""},
        {"killed while the copy was written",
         [&] { Files::WriteAtomic(m_Abs + "/manifest9.tmp", manifest.substr(0, 100)); }, ""},
    };
    for (auto& [name, prepare, complaint] : roads) {
        SCOPED_TRACE(name);
        prepare();
        auto lookup = Run();
        ExpectSameNames(*lookup);
        // An empty complaint is found in any text, so those roads do not show that the run was
        // silent.
        EXPECT_THAT(m_Complaints, HasSubstr(complaint));
    }
}

TEST_F(ResourceStartUp, GoesOnFromTheCopyOfAnInterruptedSave)
{
    auto lookup = Run();
    // The package's manifest lacks this mark, so finding it after the next run proves that the
    // copy was used.
    lookup->LocalManifest()->GeFileMetaByName("far.bundle")->SetIsLoaded(true);
    ASSERT_TRUE(lookup->LocalManifest()->SaveImmediately());
    std::filesystem::rename(m_Abs + "/manifest",
                            Preferences::GetString("ManifestTmpFileKey")); // as if killed before the rename
    lookup = Run();
    EXPECT_TRUE(lookup->LocalManifest()->IsLoadedAb("far.bundle"));
    ExpectSameNames(*lookup);

    // A whole manifest wins over the copy, which is then deleted unread.
    Files::WriteAtomic(Preferences::GetString("ManifestTmpFileKey"), "killed before the rename, beside a whole one");
    Run();
    EXPECT_THAT(Files::List(m_Abs), testing::ElementsAre("manifest"));
}

TEST_F(ResourceStartUp, AKillAtAnyMomentOfASaveLosesNothing)
{
    auto lookup = Run();
    auto manifest = lookup->LocalManifest();
    manifest->GeFileMetaByName("far.bundle")->SetIsLoaded(true);
    ASSERT_TRUE(manifest->SaveImmediately());
    for (int round = 0; round < 20; ++round) {
        int ends[2];
        ASSERT_EQ(::pipe(ends), 0);
        const pid_t saver = ::fork();
        // The child writes a byte before each save and goes on until it is killed. Its new
        // versions change only its own memory, so the parent's manifest stays as it was saved
        // above.
        if (saver == 0)
            for (int version = 0; ::write(ends[1], ".", 1) == 1; ++version) {
                manifest->SetVersion(std::to_string(version)); // the same again would not be written
                manifest->SaveImmediately();
            }
        char begun;
        // Waits for one, two or three bytes by turns. The third comes after two finished saves, so
        // the kill falls at different points of the child's work.
        for (int saves = 0; saves <= round % 3; ++saves)
            ASSERT_EQ(::read(ends[0], &begun, 1), 1);
        ::kill(saver, SIGKILL);
        ::waitpid(saver, nullptr, 0);
        ::close(ends[0]);
        ::close(ends[1]);
        auto saved = ABManifest::LoadLocal();
        ASSERT_TRUE(saved) << m_Complaints;
        // Only the version may differ from the parent's manifest. It is made equal, so the
        // comparison covers all the rest.
        saved->SetVersion(manifest->Version());
        EXPECT_EQ(saved->ToString(), manifest->ToString());
    }
    lookup = Run();
    EXPECT_TRUE(lookup->LocalManifest()->IsLoadedAb("far.bundle"));
    ExpectSameNames(*lookup);
    EXPECT_THAT(Files::List(m_Abs), testing::ElementsAre("manifest"));
}

TEST_F(ResourceStartUp, ANewerPackageKeepsDownloadsThatStayedTheSame)
{
    auto lookup = Run();
    auto meta = lookup->LocalManifest()->GeFileMetaByName("far.bundle");
    const std::string path = m_Abs + "/" + meta->GetBlockName() + "/" + meta->GetLongName();
    Files::WriteAtomic(path, "downloaded");
    meta->SetIsInLocalHotUpdateDir(true);
    meta->SetIsLoaded(true);
    lookup->LocalManifest()->SaveImmediately();

    // The same text leaves far.bundle unchanged, and the stored 1.0.0;1.0.0 makes the change
    // compatible, so the download is kept.
    m_Phone.Install(Game("1.1.0"));
    lookup = Run();
    EXPECT_EQ(lookup->LocalAppVersion(), "1.1.0");
    EXPECT_EQ(lookup->LocalManifest()->Version(), "1.1.0");
    EXPECT_EQ(Preferences::GetString("k4v_app_version_db_info"), "1.1.0;1.1.0");
    bool isStream = true;
    EXPECT_EQ(lookup->GetFilePath("away.txt", isStream, false), path);
    EXPECT_FALSE(isStream);

    // The other text changes far.bundle, so its mark must be gone after the merge.
    m_Phone.Install(Game("1.2.0", "other"));
    lookup = Run();
    EXPECT_FALSE(lookup->LocalManifest()->IsLoadedAb("far.bundle"));
    EXPECT_EQ(lookup->ReadAsset(lookup->GetFileName("near.cfg")), "other");
}

TEST_F(ResourceStartUp, GoesOnWithoutExpansionFiles)
{
    // A line that is rejected as malformed. Run still expects a start, and wide.cfg is then
    // answered as a stream.
    Files::WriteAtomic(m_Phone.Package() + ".main/AssetDataInfo", "0123@a.bundle\n");
    auto lookup = Run();
    EXPECT_THAT(m_Complaints, HasSubstr("AssetDataInfo 格式错误：0123@a.bundle\nOBB files occur fatal error"));
    bool isStream = false;
    lookup->GetFilePath("wide.cfg", isStream, true);
    EXPECT_TRUE(isStream);
}

TEST_F(ResourceStartUp, FailsWithoutAPackageOrSpace)
{
    // One byte less than kSpaceNeeded, which is 51201.
    tessel::Facts::Now().SystemInfo.FreeDiskSpace = 51200;
    EXPECT_FALSE(Lookup().StartUp());
    EXPECT_THAT(m_Complaints, HasSubstr("local space not enough"));
    // The next complaint is about the manifest, so the space check lets -1 through.
    tessel::Facts::Now().SystemInfo.FreeDiskSpace = -1;
    Files::Delete(m_Phone.Package());
    EXPECT_FALSE(Lookup().StartUp());
    EXPECT_THAT(m_Complaints, HasSubstr("no file manifest"));
}

TEST_F(ResourceStartUp, WithoutHotUpdateThePackageManifestAlwaysCounts)
{
    auto lookup = Run();
    lookup->LocalManifest()->SetVersion("9.9");
    lookup->LocalManifest()->SaveImmediately();
    HotUpdate::HotUpdateConfig::EnableHotUpdate(false);
    EXPECT_EQ(Run()->LocalManifest()->Version(), "1.0.0");
    // The switch belongs to the process and not to the fixture, so it is put back by hand.
    HotUpdate::HotUpdateConfig::EnableHotUpdate(true);
}

TEST_F(ResourceStartUp, ManualFilesGoFirstAndLeaveNoTrace)
{
    Run();
    const std::string manual = m_Phone.Storage() + "/files/K4V_Mobile/manual/";
    // Manual names may differ in capitals, write _png for .png, lie in any folder, or stand for a
    // whole bundle, as ui does for shop.prefab.
    for (const char* name : {"Near.cfg", "ui", "New_thing_png", "any/where/Tool.lua", "localization/jp/near.cfg",
                             "localization/jp/fan_png", "localization/xx/lost.cfg"})
        Files::WriteAtomic(manual + name, "by hand");
    auto lookup = Run();
    EXPECT_THAT(m_Complaints, HasSubstr("Can not find xx in LanguageTypes, please check!"));
    auto path = [&](const std::string& name) {
        bool isStream = false;
        const std::string found = lookup->GetFilePath(name, isStream, true);
        EXPECT_FALSE(isStream) << name;
        return found;
    };
    EXPECT_EQ(path("near.cfg"), manual + "Near.cfg");
    EXPECT_EQ(path("shop.prefab"), manual + "ui");
    EXPECT_EQ(path("new_thing.png"), manual + "New_thing_png");
    EXPECT_TRUE(lookup->HasManualFile("Tool.luac"));
    // fan.png is there for jp only, which is not the current language yet.
    EXPECT_FALSE(lookup->HasResource("fan.png"));
    EXPECT_TRUE(lookup->HasManualLanguage("jp"));
    Localization::s_CurLanguage = "jp";
    EXPECT_EQ(path("near.cfg"), manual + "localization/jp/near.cfg");
    EXPECT_EQ(path("jp_fan_png.bundle"), manual + "localization/jp/fan_png");
    EXPECT_EQ(lookup->LocalManifest()->GetPath("fan.png"), "jp_fan_png.bundle");
    Localization::s_CurLanguage = "us";

    // Saved while the manual files are known, then their folder is deleted: the same names as at
    // first show that none of them stayed behind in the saved manifest.
    lookup->LocalManifest()->SaveImmediately();
    Files::DeleteFolder(manual);
    ExpectSameNames(*Run());
}

} // namespace
