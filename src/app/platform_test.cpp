/*
 * Checks the platform facade, the local store and the Android helper against a simulated device. A
 * test sets the facts, answers or hooks that stand for the platform and the layers above, calls
 * the facade, and compares the results with files below m_Folder and with the error entries
 * gathered in m_Errors. Tests that choose no platform expect Android's answers. Where the platform
 * answers on its own thread, that thread is joined before its results are read.
 */
#include "src/app/android_platform_helper.h"
#include "src/app/app_test_base.h"
#include "src/app/engine_game_helper.h"
#include "src/app/local_db.h"
#include "src/app/platform_tool.h"
#include "src/base/containers/object_pool.h"

#include "engine/device/input.h"
#include "engine/scene/scene_object.h"

#include <netdb.h>
#include <unistd.h>

namespace {

using E = EngineGameHelper;
using tessel::Files;

class PlatformTest : public AppTest {};

TEST_F(PlatformTest, FoldersKeepTheirExactTexts)
{
    // The doubled separator belongs to the expected text; it still names the folder that the next
    // check finds on disk.
    EXPECT_EQ(E::StoragePath(), m_Folder + "/files//K4V_Mobile/");
    EXPECT_TRUE(std::filesystem::is_directory(m_Folder + "/files/K4V_Mobile"));
    EXPECT_EQ(E::TempCachePath(), m_Folder + "/cache/K4V_Mobile/");
    EXPECT_EQ(E::PersistentUrl(), "file://" + m_Folder + "/files/");
    EXPECT_EQ(E::StreamingAssetsPath(), "jar:file://" + m_Folder + "/app!/assets/");
    EXPECT_EQ(E::StreammingAssetsUrl(), E::StreamingAssetsPath());
    EXPECT_EQ(E::StreamingAssetsLocalABUrl(), m_Folder + "/app!assets/");
}

// What one platform should answer: `storage` and `cache` follow m_Folder, while `url` comes before
// it. `isFullDiskEnough` is the answer to a request for zero bytes when nothing is free.
struct PlatformCase {
    tessel::Platform platform;
    RunningPlatform running;
    ClientRuntimeOS os;
    const char *storage, *cache, *url;
    bool isFullDiskEnough;
};

TEST_F(PlatformTest, OtherPlatformsReadWhatIsShippedLikeFiles)
{
    Files::WriteAtomic(m_Folder + "/app", tessel::PackFile::Write({{tessel::AssetKind::Any, "a.txt", "shipped"}}));
    // The data path is the package file itself, so a folder beside the data lies directly in
    // m_Folder.
    tessel::Application::SetPaths(m_Folder + "/app", m_Folder);
    // Files need strictly more free space than they take, and 0 < 0 is false; only the editor's
    // helper says yes regardless.
    tessel::Facts::Now().SystemInfo.FreeDiskSpace = 0;
    using P = tessel::Platform;
    for (const PlatformCase& c : {PlatformCase{P::IPhone, RunningPlatform::Platform_IPhone, ClientRuntimeOS::CRO_IOS,
                                               "/files/K4V_Mobile/", "/cache/K4V_Mobile/", "file://", false},
                                  {P::Windows, RunningPlatform::Platform_Editor, ClientRuntimeOS::CRO_PC,
                                   "/K4V_Mobile/", "/cache/", "file:///", false},
                                  {P::Linux, RunningPlatform::Platform_Editor, ClientRuntimeOS::CRO_Editor,
                                   "/LocalStorage/K4V_Mobile/", "/cache/", "file://", true}}) {
        // The platform changes with each pass, so a helper kept from the pass before would fail
        // the next check.
        tessel::Facts::Now().Application.Platform = int(c.platform);
        EXPECT_EQ(E::PlatformHelper().GetRunningPlatform(), c.running);
        EXPECT_EQ(PlatformTool::GetPlatformOS(), c.os);
        EXPECT_EQ(E::StoragePath(), m_Folder + c.storage);
        EXPECT_EQ(E::TempCachePath(), m_Folder + c.cache);
        EXPECT_EQ(E::PersistentUrl(), c.url + m_Folder + "/files/");
        EXPECT_EQ(E::IsSpaceEnough(0), c.isFullDiskEnough);

        const std::string folder = E::TempCachePath() + "new", target = folder + "/a.txt";
        EXPECT_TRUE(E::IsFileExistInStreamingAssets("a.txt"));
        // Both refusals come first, because the check after them needs a folder that no copy has
        // made yet.
        EXPECT_FALSE(E::CopyStreamingAssetFile("missing.txt", target, true));
        EXPECT_FALSE(E::CopyStreamingAssetFile("a.txt", target, false));
        EXPECT_FALSE(std::filesystem::exists(folder));
        EXPECT_TRUE(E::CopyStreamingAssetFile("a.txt", target, true));
        // Passes without `needCreate` only because the copy before it made the folder.
        EXPECT_TRUE(E::CopyStreamingAssetFile("a.txt", target, false)); // over the old one
        EXPECT_EQ(Files::Read(target), "shipped");
        EXPECT_TRUE(E::IsFileExist(target));
        // Windows and Linux share one cache folder; a leftover "new" would break the Linux pass,
        // which expects it to be absent.
        Files::DeleteFolder(folder);
    }
}

TEST_F(PlatformTest, AFailedRenameLeavesTheTarget)
{
    const std::string old = m_Folder + "/old", fresh = m_Folder + "/fresh";
    EXPECT_TRUE(E::PlatformHelper().SaveFile(old, "old"));
    EXPECT_FALSE(E::RenameFile(fresh, old));
    EXPECT_EQ(Files::Read(old), "old");
    EXPECT_TRUE(E::PlatformHelper().SaveFile(fresh, "fresh"));
    // The target's folder does not exist, so the move fails and the source must keep its content.
    EXPECT_FALSE(E::RenameFile(fresh, m_Folder + "/missing/name"));
    EXPECT_EQ(Files::Read(fresh), "fresh");
    EXPECT_TRUE(E::RenameFile(fresh, old));
    EXPECT_EQ(Files::Read(old), "fresh");
    EXPECT_FALSE(Files::Exists(fresh));
    EXPECT_EQ(E::GetMD5String(old), tessel::Digest::Md5Hex("fresh"));
    EXPECT_TRUE(E::DeleteFile(old));
    EXPECT_FALSE(E::DeleteFile(old));
    EXPECT_EQ(E::GetMD5String(old), "");
    EXPECT_THROW(E::GetMD5UInt(old), std::runtime_error);
}

TEST_F(PlatformTest, ASpaceThatNobodyTellsIsNone)
{
    tessel::Facts::Now().SystemInfo.FreeDiskSpace = 100;
    // The limit is strict: with 100 bytes free, 99 fit and 100 do not.
    EXPECT_TRUE(E::IsSpaceEnough(99));
    EXPECT_FALSE(E::IsSpaceEnough(100));
    // A negative answer has to end as zero, not as a huge unsigned number, so that even zero bytes
    // do not fit.
    tessel::Android::SetAnswer("Activity.GetFreeDiskSpace", [](const tessel::List&) { return -1; });
    EXPECT_EQ(E::GetFreeSpace(), 0u);
    EXPECT_FALSE(E::IsSpaceEnough(0));
    EXPECT_EQ(m_Errors.size(), 2u);
}

// One long name and its expected parts; `block` is the folder, in lower case even if the digest is
// not.
struct LongNameCase {
    const char *longName, *block, *md5, *name;
};

TEST_F(PlatformTest, LongNamesAreSplitAtTheFirstSign)
{
    // "AB12@x@y" is cut at the first "@", so the name keeps the second. Without a digest before
    // the sign, as in "@abc", the name is empty too.
    for (const LongNameCase& c : {LongNameCase{"AB12@x@y", "ab", "AB12", "x@y"},
                                  {"@abc", "", "", ""},
                                  {"abc", "", "", ""},
                                  {"", "", "", ""},
                                  {"zz@name", "", "zz", "name"}}) {
        std::string md5, name;
        E::GetNameAndMd5OfLongName(c.longName, md5, name);
        EXPECT_EQ(md5, c.md5);
        EXPECT_EQ(name, c.name);
        EXPECT_EQ(E::GetName(c.longName), c.name);
        EXPECT_EQ(E::GetBlockNameOfLongName(c.longName), c.block);
    }
    EXPECT_EQ(m_Errors.size(), 1u); // "zz" is no hexadecimal
}

TEST_F(PlatformTest, TextHelpers)
{
    // A line feed is byte 10 and gives "%a" without a leading zero; "A" is 65 and gives "%41".
    EXPECT_EQ(E::UrlEncode("\nA"), "%a%41");
    EXPECT_EQ(E::Urlcode(E::UrlEncode("灯 100%")), "灯 100%");
    // Text without any "%" decodes to nothing, while a piece above one byte ("%100" is 256) or an
    // empty one throws.
    EXPECT_EQ(E::Urlcode("abc"), "");
    EXPECT_THROW(E::Urlcode("%100"), std::invalid_argument);
    EXPECT_THROW(E::Urlcode("%"), std::invalid_argument);
    EXPECT_EQ(E::GetUTF8String("\xEF\xBB\xBF"), "\xEF\xBB\xBF");
    // The literal is split because "A" is a hexadecimal digit and would otherwise be read as part
    // of the last escape.
    EXPECT_EQ(E::GetUTF8String("\xEF\xBB\xBF"
                               "A"),
              "A");
    // Counts UTF-16 units, not bytes: each of the two signs is one unit but three bytes in UTF-8.
    EXPECT_EQ(E::SubString("灯火abc", 1, 2), "火a");
    EXPECT_EQ(E::SubString("灯火abc", 2, 0), "abc");
    // Units 2 and 3 are asked for, but the last is 2; a range past the end throws instead of being
    // shortened.
    EXPECT_THROW(E::SubString("abc", 2, 2), std::out_of_range);
    EXPECT_THROW(E::SubString("abc", -1, 1), std::out_of_range);
    // 120 gives "x1x2x0" and 0 still gives one digit, while a negative value adds nothing.
    EXPECT_EQ(E::ConvertIntToRichXml(120, "x") + E::ConvertIntToRichXml(0, "y") + E::ConvertIntToRichXml(-5, "z"),
              "x1x2x0y0");
}

TEST_F(PlatformTest, VersionsAreNoneUntilTheResourceSystemKnows)
{
    EXPECT_EQ(E::GetCurrentAppVersion(), std::nullopt);
    std::string version = "1.43.0";
    // The hook holds `version` by reference, so assigning to it below changes the next answer.
    g_AppAbove.m_LocalAppVersion = [&] { return version; };
    EXPECT_EQ(E::GetCurrentAppVersion()->ToString(), "1.43.0");
    // An unknown version is no error; only the malformed "1" below leaves an entry.
    EXPECT_TRUE(m_Errors.empty());
    version = "1";
    EXPECT_EQ(E::GetCurrentAppVersion(), std::nullopt);
    EXPECT_EQ(m_Errors.size(), 1u);
    EXPECT_LT(Version::Parse("1.0"), Version::Parse("1.0.0"));
    // Parts compare as numbers; as text, "1.10" would come before "1.9".
    EXPECT_LT(Version::Parse("1.9"), Version::Parse("1.10"));
}

TEST_F(PlatformTest, ATouchFindsWhatLiesBelowIt)
{
    auto* ok = new tessel::SceneObject("Ok");
    EXPECT_FALSE(E::IsTouchOverUI(1, 2));
    // Reports a hit at exactly (1, 2), so any other point must come back as free of UI.
    g_AppAbove.m_RaycastUI = [ok](tessel::Vec2 at, auto& hits) {
        if (at == tessel::Vec2(1, 2))
            hits.push_back(ok);
    };
    EXPECT_TRUE(E::IsTouchOverUI(1, 2));
    EXPECT_FALSE(E::IsTouchOverUI(2, 2));
    EXPECT_TRUE(E::IsTouchUINamed("Ok", 1, 2));
    EXPECT_FALSE(E::IsTouchUINamed("ok", 1, 2));
    tessel::Input::PutTouch(3, {5, 6});
    tessel::Input::NewFrame();
    // The index is the finger's own number, not its place in a list: finger 3 is the only one
    // down, and 0 finds none.
    EXPECT_EQ(E::GetMousePosition(3), tessel::Vec2(5, 6));
    EXPECT_EQ(E::GetMousePosition(0), tessel::Vec2(0, 0));
}

TEST_F(PlatformTest, DisplayChangesArriveOnAThreadOfThePlatform)
{
    std::vector<std::pair<int, int>> sizes; // guarded by the lock it is called under
    g_AppAbove.m_OnDefaultScreen = [&](int w, int h) { sizes.emplace_back(w, h); };
    AndroidPlatformHelper::InitConfigurationChangedCallBack();
    // The comma expression writes the file first and then yields its path to the loader.
    tessel::Facts::LoadFile(
        (Files::WriteAtomic(m_Folder + "/facts", R"({"events":[{"at":1,"set":{"Screen.Width":1000}}]})"),
         m_Folder + "/facts"));
    tessel::Engine::RunFrame(0.5f);
    EXPECT_TRUE(sizes.empty());
    // The clock reaches 1.1 here and passes the event at 1; after the first frame it stood at 0.5.
    tessel::Engine::RunFrame(0.6f);
    // The callback runs on another thread, so `sizes` may be read without the lock only after this
    // wait.
    tessel::Android::JoinThreads();
    EXPECT_EQ(sizes, (std::vector<std::pair<int, int>>{{1000, 1080}}));
    // The hook refers to the local `sizes` and must be gone before that is destroyed.
    g_AppAbove.m_OnDefaultScreen = nullptr;
}

TEST_F(PlatformTest, AToastIsShownOnTheThreadOfThePlatform)
{
    AndroidPlatformHelper::ShowAndroidToast("Hello");
    tessel::Android::JoinThreads();
    std::string shown;
    // Added after the wait, so an entry written by the calling thread itself would be missed; the
    // toast must come from the frame below.
    tessel::Log::s_OnEntry.Add([&](const tessel::LogEntry& entry) { shown += entry.m_Text; });
    tessel::Engine::RunFrame();
    EXPECT_EQ(shown, "Toast: Hello");
    // The listener refers to the local `shown`, which ends with this test.
    tessel::Log::s_OnEntry.Clear();
}

TEST_F(PlatformTest, TheDeviceHasAnAddress)
{
    // Only an address of this machine can be bound to.
    addrinfo hints{.ai_flags = AI_NUMERICHOST, .ai_socktype = SOCK_DGRAM}, *address = nullptr;
    // Takes only a numeric address, so no name lookup can hide a wrong text; port 0 lets the
    // system choose a free one.
    ASSERT_EQ(getaddrinfo(E::GetLocalIp().c_str(), "0", &hints, &address), 0) << E::GetLocalIp();
    const int bound = socket(address->ai_family, SOCK_DGRAM, 0);
    EXPECT_EQ(bind(bound, address->ai_addr, address->ai_addrlen), 0) << E::GetLocalIp();
    // Binding would also succeed with this wildcard address, so it is ruled out separately.
    EXPECT_NE(E::GetLocalIp(), "0.0.0.0");
    close(bound);
    freeaddrinfo(address);
}

TEST_F(PlatformTest, ChangesOfTheLocalStoreAreOnDiskAtOnce)
{
    auto reload = [&] { tessel::Preferences::Load(m_Folder + "/preferences.json"); }; // as after a kill
    LocalDB::SetInt("FirstLogin", 1);
    LocalDB::SetString("LanguageKey", "us");
    reload();
    EXPECT_EQ(LocalDB::GetInt("FirstLogin", 0), 1);
    // The type is part of the match: a stored text read as a number gives the default 7.
    EXPECT_EQ(LocalDB::GetInt("LanguageKey", 7), 7); // holds a text
    LocalDB::Delete("FirstLogin");
    reload();
    EXPECT_FALSE(LocalDB::HasKey("FirstLogin"));
    EXPECT_TRUE(LocalDB::HasKey("LanguageKey"));
    LocalDB::ClearDB();
    reload();
    EXPECT_FALSE(LocalDB::HasKey("LanguageKey"));
}

} // namespace
