/*
 * Tests the device layer through its static functions: facts, screen, preferences, input, platform
 * services and paths. The state behind them belongs to the whole process, so the fixture describes
 * the types and resets the facts before each test, while input and platform services are reset in
 * the tests that need it. Platform calls arrive on other threads, so what a listener heard is
 * compared only after JoinThreads.
 */
#include "engine/core/log.h"
#include "engine/data/files.h"
#include "engine/device/android.h"
#include "engine/device/application.h"
#include "engine/device/facts.h"
#include "engine/device/input.h"
#include "engine/device/preferences.h"
#include "engine/device/screen.h"
#include "tests/fixtures/deadline.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <stdexcept>
#include <thread>

namespace tessel {
namespace {

class Device : public testing::Test {
protected:
    // The process id keeps the folders of test processes that run at once apart.
    Device() : m_Folder(std::filesystem::temp_directory_path() / ("nalvora-device-" + std::to_string(::getpid())))
    {
        DescribeGeometry();
        DescribeFacts();
        DescribeAndroid();
        Facts::Reset();
    }
    ~Device() override { Files::DeleteFolder(m_Folder); }
    std::string m_Folder;
};

TEST_F(Device, FactsComeFromAFileAndChangeWithTime)
{
    const std::string file = m_Folder + "/facts.json";
    Files::WriteAtomic(file, R"({ "Screen": { "Width": 2400, "SafeArea": [100, 0, 2200, 1080] },
        "events": [ { "at": 2, "pause": true }, { "at": 1, "set": { "SystemInfo.Battery": 0.25 } } ] })");
    EXPECT_EQ(Facts::LoadFile(file), "");
    EXPECT_EQ(Screen::GetWidth(), 2400);
    EXPECT_EQ(Screen::GetSafeArea().x, 100);
    // The file lists the event at 2 before the one at 1, and loading sorts them. At 0.5 nothing is
    // due, at 1 the battery event comes and sets its fact, and at 9 just the pause remains.
    EXPECT_TRUE(Facts::TakeDue(0.5).empty());
    EXPECT_EQ(Facts::TakeDue(1).size(), 1u);
    EXPECT_FLOAT_EQ(Facts::Now().SystemInfo.Battery, 0.25f);
    const Facts::Event last = Facts::TakeDue(9).at(0);
    EXPECT_EQ(last.Pause, true);

    Files::WriteAtomic(file, R"({ "Screen": { "Widht": 1 } })");
    EXPECT_NE(Facts::LoadFile(file).find("Screen.Widht"), std::string::npos);
}

TEST_F(Device, ANewResolutionShowsInTheNextFrameAndMovesTheNotch)
{
    // Half of 1920 by 1080 is asked for, so the safe area halves too: 192 becomes 96, 1728 becomes
    // 864 and 1080 becomes 540.
    Facts::Now().Screen.SafeArea = {192, 0, 1728, 1080};
    Screen::SetResolution(960, 540, true);
    EXPECT_EQ(Screen::GetWidth(), 1920);
    Screen::ApplyResolution();
    EXPECT_EQ(Screen::GetWidth(), 960);
    EXPECT_EQ(Screen::GetSafeArea(), (Rect{96, 0, 864, 540}));
}

TEST_F(Device, PreferencesSurviveAndKeepTheirKinds)
{
    const std::string file = m_Folder + "/preferences.json";
    Preferences::Load(file);
    Preferences::Set("i", -5);
    // A whole number stored as a float must come back as a float, and JSON has no number for
    // infinity, so both need care in the file.
    Preferences::Set("f", 2.0f);
    Preferences::Set("best", -INFINITY);
    Preferences::Set("s", "x\"y");
    EXPECT_TRUE(Preferences::Save());
    Preferences::Set("i", 6); // not saved
    Preferences::Load(file);
    EXPECT_EQ(Preferences::GetInt("i"), -5);
    EXPECT_EQ(Preferences::GetFloat("f"), 2.0f);
    EXPECT_EQ(Preferences::GetFloat("best"), -INFINITY);
    EXPECT_EQ(Preferences::GetInt("f", 7), 7); // another kind
    EXPECT_EQ(Preferences::GetString("s"), "x\"y");

    // Texts that are not all valid UTF-8 must come back byte for byte, as names and as values. The
    // one with a zero byte inside needs its length given, or the string would end there.
    const std::string odd[] = {"\xff", std::string("a\0b", 3),      "caf\xe9", "\xe4\xbd\xa0\xe5",
                               "",     "\xf4\x8f\xbf\xbf and \xf4", "你好",    "\xed\xa0\xbd"};
    for (const std::string& text : odd)
        Preferences::Set("odd " + text, text);
    EXPECT_TRUE(Preferences::Save());
    Preferences::Load(file);
    // The default "gone" tells a lost entry from an empty text.
    for (const std::string& text : odd)
        EXPECT_EQ(Preferences::GetString("odd " + text, "gone"), text);

    // A file that cannot be parsed leaves the preferences empty, and its text is kept beside it
    // under another name. Printing is off just for this load.
    Files::WriteAtomic(file, "{ damaged");
    Log::s_Print = false;
    Preferences::Load(file);
    Log::s_Print = true;
    EXPECT_FALSE(Preferences::Has("i"));
    EXPECT_EQ(Files::Read(file + ".damaged"), "{ damaged");
}

TEST_F(Device, AQuickTapIsSeenInTwoFrames)
{
    Input::Reset();
    // Both changes come before the first frame. The first NewFrame shows the start, the second the
    // end with the touch still listed, and the third removes it.
    Input::PutTouch(0, {5, 6});
    Input::EndTouch(0);
    Input::NewFrame();
    EXPECT_EQ(Input::GetTouch(0).m_Phase, TouchPhase::Began);
    EXPECT_EQ(Input::GetMousePosition(), Vec2(5, 6));
    Input::NewFrame();
    EXPECT_EQ(Input::GetTouch(0).m_Phase, TouchPhase::Ended);
    Input::NewFrame();
    EXPECT_EQ(Input::GetTouchCount(), 0);
}

TEST_F(Device, PlatformServicesAnswerAsScripted)
{
    Android::Reset();
    Android::SetAnswer("Activity.GetFreeDiskSpace", [](const List&) { return Value(123); });
    EXPECT_EQ(Android::CurrentActivity().Call("GetFreeDiskSpace").To<int>(), 123);
    EXPECT_THROW(Android::CurrentActivity().Call("Unknown"), std::runtime_error);
    std::string got, sent;
    JavaProxy proxy("Listener", [&](const std::string& method, const List& arguments) {
        got += method + arguments[0].To<std::string>();
        return Value();
    });
    // The two texts are equal only if all fifty calls arrive in the order in which they were made.
    for (int number = 0; number < 50; ++number) {
        proxy.CallFromPlatform("OnPart", {std::to_string(number)});
        sent += "OnPart" + std::to_string(number);
    }
    Android::JoinThreads();
    EXPECT_EQ(got, sent);
}

TEST_F(Device, CallsOfThePlatformLeaveNothingBehind)
{
    auto mappedPages = [] {
        int64_t pages = 0;
        std::ifstream("/proc/self/statm") >> pages;
        return pages;
    };
    std::atomic<int> done = 0;
    JavaProxy proxy("Listener", [&](const std::string&, const List&) {
        ++done;
        return Value();
    });
    const int64_t before = mappedPages();
    // If each call left its stack mapped, 500 times 2048 would add 1024000 pages; the limit is
    // half of that, 512000, which leaves room for other growth.
    constexpr int kCalls = 500, kStack = 2048; // pages of a thread's stack
    for (int i = 0; i < kCalls; ++i) {
        proxy.CallFromPlatform("OnDone", {});
        for (const Deadline deadline; done <= i; deadline.Check())
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    // Measured before JoinThreads, since the stacks must be gone without its help.
    EXPECT_LT(mappedPages() - before, kCalls * kStack / 2);
    Android::JoinThreads();
}

TEST_F(Device, UnscriptedPlatformServicesAnswerFromFactsAndFolders)
{
    Android::Reset();
    const JavaObject version = JavaObject::Class("android.os.Build$VERSION");
    // The default OperatingSystem ends in "API-31", hence 31. A name without such a number gives
    // 0, and an entry in Facts::Android goes before what the name says.
    EXPECT_EQ(version.Get("SDK_INT").To<int>(), 31);
    Facts::Now().SystemInfo.OperatingSystem = "Another system";
    EXPECT_EQ(version.Get("SDK_INT").To<int>(), 0);
    Facts::Set("Android", Map());
    Facts::Now().Android["android.os.Build$VERSION.SDK_INT"] = 17;
    EXPECT_EQ(version.Get("SDK_INT").To<int>(), 17);

    // Each object answers for what it was made with.
    JavaObject data("android.os.StatFs", {"/data"}), system("android.os.StatFs", {"/system"});
    EXPECT_GT(data.Call("getBlockCountLong").To<int64_t>(), system.Call("getBlockCountLong").To<int64_t>());

    std::string heard;
    std::mutex lock; // each call comes on a thread of its own
    JavaProxy listener("Listener", [&](const std::string& method, const List&) {
        std::lock_guard guard(lock);
        heard += method + " ";
        return Value();
    });
    Application::SetPaths(m_Folder + "/app", m_Folder);
    const JavaObject activity = Android::CurrentActivity();
    // The folder app.main beside the package does not exist yet, so this mount fails and the
    // listener hears OnMountError.
    EXPECT_FALSE(activity.Call("InitOBBMount", {listener}).To<bool>());
    const std::string file = m_Folder + "/app.main/01/01ab@x";
    Files::WriteAtomic(m_Folder + "/app.main/AssetDataInfo", "");
    Files::WriteAtomic(file, "x");
    EXPECT_TRUE(activity.Call("InitOBBMount", {listener}).To<bool>());
    // The file is found by its name alone, in the subfolder named by its first two characters,
    // "01". A name that leads out of the folder gives an empty path.
    EXPECT_EQ(activity.Call("GetAssetOBBAccessPath", {"01ab@x"}).To<std::string>(), file);
    EXPECT_EQ(activity.Call("GetAssetOBBAccessPath", {"../x"}).To<std::string>(), "");
    Android::JoinThreads();
    EXPECT_NE(heard.find("OnMountError"), std::string::npos);
    EXPECT_NE(heard.find("OnFinishMount"), std::string::npos);
}

TEST_F(Device, PathsFollowThePhonesRules)
{
    Application::SetPaths("/data/app.apk", "/data/store");
    EXPECT_EQ(Application::GetStreamingPath(), "jar:file:///data/app.apk!/assets");
    std::string package, name;
    EXPECT_TRUE(PackagePath::Split(Application::GetStreamingPath() + "/a/b.ab", package, name));
    EXPECT_EQ(package + "|" + name, "/data/app.apk|a/b.ab");
    EXPECT_FALSE(PackagePath::Split("/data/file", package, name));
}

} // namespace
} // namespace tessel
