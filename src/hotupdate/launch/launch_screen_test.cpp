/*
 * Drives the launch screen the way the update does, through its notices, and reads the result back
 * from the texts under the scene object "LaunchUI". Button clicks reach the Actions recorder,
 * whose trace then tells which way out the player was given. The fixture opens one screen before
 * each test and closes it afterwards. The parameterized cases cover single boxes; the other tests
 * cover the precedence of boxes, the progress display, and the closing of the screen by a login
 * event.
 */
#include "engine/data/text.h"
#include "engine/testing/picture.h"
#include "engine/ui/text.h"
#include "src/hotupdate/hot_update_above.h"
#include "src/hotupdate/hot_update_test_base.h"
#include "src/hotupdate/launch/hot_update_ui_cs_callback.h"

namespace HotUpdate {
namespace {

using Type = UpdateCallbackType;

// Records what the screen asks for instead of doing it. Each call appends a word to one string, so
// a comparison also catches a call too many or a wrong order.
struct Actions : ILaunchScreenActions {
    void RetryGetVersion() override { m_Trace += "version "; }
    // The two words keep the values of `notifyUI` apart: the retry button of a download box has to
    // pass false, which leaves "download ".
    void RetryDownload(bool notifyUI) override { m_Trace += notifyUI ? "notify " : "download "; }
    void FirstAppProcessorRetryDownload() override { m_Trace += "zips "; }
    void InstallApp(const std::string& appPath) override { m_Trace += "install " + appPath; }
    void OpenStore() override { m_Trace += "store "; }
    std::string m_Trace;
};

class LaunchScreenTest : public HotUpdateTest {
protected:
    // m_Actions is already constructed when this body runs, so the screen can be given a reference
    // to it.
    LaunchScreenTest() : HotUpdateTest(LaunchSources()) { m_Screen = HotUpdateUICSCallback::Open(m_Actions); }
    // A test may have closed the screen itself, as the login test does, so OnFinish has to bear a
    // second call.
    void TearDown() override { m_Screen->OnFinish(); }

    tessel::Transform* Part(const std::string& path)
    {
        // Looked up anew on each call, because the screen may have gone since the last one; a
        // missing root gives null, just like a missing part.
        auto* root = tessel::Scenes::Find("LaunchUI");
        return root ? root->GetTransform()->Find(path) : nullptr;
    }
    std::string Shown(const std::string& path) // its text, or nothing when it is hidden
    {
        auto* part = Part(path);
        // Activity counts through the parents too, so a text inside a closed box reads as nothing.
        // An active part needs a Text on itself or below it.
        return part && part->GetOwner()->IsActiveInHierarchy()
                   ? tessel::ToUtf8(part->GetOwner()->GetInChildren<tessel::Text>()->GetText())
                   : "";
    }
    // Joins content, left button and right button with bars. "||" therefore means that no box is
    // open, and "…|OK|" a box with the left button alone.
    std::string Box()
    {
        return Shown("MessageBox/Content") + "|" + Shown("MessageBox/ButtonGroup/LeftButton") + "|" +
               Shown("MessageBox/ButtonGroup/RightButton");
    }

    Actions m_Actions;
    std::shared_ptr<HotUpdateUICSCallback> m_Screen;
};

struct BoxCase {
    // GoogleTest finds this by argument lookup and prints the type's name for a failing case, not
    // the raw bytes.
    friend void PrintTo(const BoxCase& c, std::ostream* out) { *out << NameOf(c.type); }
    Type type;
    // `box` is compared with Box(). `afterRight` is the whole trace expected after the right
    // button; when empty, the box has no such button and the left one is clicked.
    const char *box, *afterRight;
};
class LaunchBox : public LaunchScreenTest, public testing::WithParamInterface<BoxCase> {};

TEST_P(LaunchBox, OffersTheWayOut)
{
    m_Screen->OnNotice(GetParam().type, "", nullptr);
    EXPECT_EQ(Box(), GetParam().box);
    if (*GetParam().afterRight) {
        Click("RightButton");
        EXPECT_EQ(m_Actions.m_Trace, GetParam().afterRight);
        EXPECT_EQ(Box(), "||");
    } else {
        Click("LeftButton");
        // Of the cases with only an OK button, the timeout is the one whose click closes the box
        // and lets the game go on.
        EXPECT_EQ(tessel::Application::WantsToQuit(), GetParam().type != Type::TaskTimeOut);
        EXPECT_EQ(Box(), "||");
    }
}
INSTANTIATE_TEST_SUITE_P(
    Cases, LaunchBox,
    testing::Values(
        BoxCase{Type::FatalError, "Something went wrong. Please start the game again.|OK|", ""},
        BoxCase{Type::VersionServerErrorMaintain,
                "The servers are being maintained. Please come back later.|Quit|Try again", "version "},
        BoxCase{Type::LocalResTooHigh, "This game is newer than the server. Please install it again.|OK|", ""},
        BoxCase{Type::DownloadFirstAppZipsError, "Some game data could not be fetched.|Quit|Try again", "zips "},
        BoxCase{Type::TaskTimeOut, "The download makes no progress. Please check your network.|OK|", ""},
        BoxCase{Type::NecessaryResDownloadError, "Some files could not be fetched.|Quit|Try again", "download "},
        BoxCase{Type::DownloadError, "Some files could not be fetched.|Quit|Try again", "download "}));

TEST_F(LaunchScreenTest, AnOrdinaryBoxNeverHidesAFatalOne)
{
    m_Screen->OnNotice(Type::VersionServerError, "", nullptr);
    m_Screen->OnNotice(Type::FatalError, "x", nullptr);
    // The text is kept for comparison because the next notice must leave the open box exactly as
    // it is.
    const std::string fatal = Box();
    m_Screen->OnNotice(Type::DownloadError, "", nullptr);
    EXPECT_EQ(Box(), fatal);
    Click("LeftButton");
    // Once the fatal box has been clicked away it no longer blocks, and the same notice now gets
    // its box.
    m_Screen->OnNotice(Type::DownloadError, "", nullptr);
    EXPECT_TRUE(Box().starts_with("Some files"));

    for (const auto type : {Type::NeedUpdateApp, Type::LocalAppTooHigh}) {
        int confirmed = 0;
        m_Screen->OnNotice(type, "", [&](tessel::SceneObject*) { ++confirmed; });
        const std::string box = Box();
        Click("LeftButton");
        Click("LeftButton");
        EXPECT_EQ(confirmed, 2); // the player may come back from the store
        EXPECT_EQ(Box(), box);
    }
}

TEST_F(LaunchScreenTest, ShowsProgressAndSizes)
{
    m_Screen->OnNoticeNotUseWifi(12.34f, [this] { m_Actions.m_Trace += "agreed "; });
    EXPECT_EQ(Box(), "12.3MB have to be downloaded.\nYou are using mobile data. Go on?|Quit|OK");
    Click("RightButton");
    EXPECT_EQ(m_Actions.m_Trace, "agreed ");
    // 3 << 20 of 4 << 20 bytes is 75%. The speed is one byte short of a megabyte, so it stays in
    // KB and 1023.999 rounds up to 1024.0.
    m_Screen->OnAppZipDownloadProgressInfo(Type::StartDownloadFirstAppZips, 3 << 20, 4 << 20, 1'048'575, false);
    EXPECT_EQ(Shown("UI/txtProgress") + " " + Shown("UI/InfoPanel/DownloadSize") + " " +
                  Shown("UI/InfoPanel/TotalSize") + " " + Shown("UI/InfoPanel/Speed"),
              "75% 3.0MB 4.0MB 1024.0KB/s");
    EXPECT_EQ(m_Screen->GetDownloadSpeedString(1'048'576), "1.0MB/s");
    m_Screen->OnAppZipDownloadProgressInfo(Type::StartDownloadFirstAppZips, 1, 0, 0,
                                           false); // no total: nothing changes
    EXPECT_EQ(Shown("UI/txtProgress"), "75%");
    // The fraction is above 1 on purpose and has to end at 100%. Nothing follows the percentage in
    // the joined text, since the download size is hidden while unpacking.
    m_Screen->OnAppZipUnCompressInfo(Type::StartUnZipFirstAppRes, 1.5f);
    EXPECT_EQ(Shown("UI/txtProgress") + Shown("UI/InfoPanel/DownloadSize"), "100%");
    EXPECT_EQ(Shown("UI/InfoPanel/txtLaunch"), "Preparing game data…");
    // Runs only with the variable set, so an ordinary run writes no file. Save answers with an
    // empty string when it worked.
    if (const char* path = std::getenv("NALVORA_PICTURE")) { // to look at it
        m_Screen->OnNotice(Type::DownloadError, "", nullptr);
        Frame();
        EXPECT_EQ(tessel::Picture::OfScreen().Save(path), "");
    }
}

struct TestLoginEvent : BaseEventArgs {
    int32_t Id() const override { return 77; }
    bool m_Closes = false;
};

TEST_F(LaunchScreenTest, StaysUntilTheLoginClosesIt)
{
    // The fixture's own screen goes first, so that the "LaunchUI" found below is the one opened
    // here.
    m_Screen->OnFinish();
    // The cast holds because the event fired under id 77 in this test is a TestLoginEvent.
    g_HotUpdateAbove = {.m_LoginEventId = 77, .m_ClosesLaunchUI = [](const BaseEventArgs& e) {
                            return static_cast<const TestLoginEvent&>(e).m_Closes;
                        }};
    // The returned pointer is dropped, so the screen has to keep itself alive until the event
    // closes it.
    HotUpdateUICSCallback::Open(m_Actions); // nobody else holds it
    TestLoginEvent event;
    // m_Closes is still false here: the event arrives, but the screen must stay.
    EventManager::Instance()->FireNow({}, &event);
    Frame();
    EXPECT_EQ(Shown("UI/InfoPanel/txtLaunch"), "Starting…");
    event.m_Closes = true;
    EventManager::Instance()->FireNow({}, &event);
    Frame();
    Frame();
    EXPECT_FALSE(Part("UI"));
    // The closed screen must have taken its handler away, or a later login event would call into
    // it.
    EXPECT_EQ(EventManager::Instance()->Count(77), 0);
    // The hooks are global and would otherwise reach into the tests that run after this one.
    g_HotUpdateAbove = {};
}

} // namespace
} // namespace HotUpdate
