/*
 * Plays the login as a player would: a test prepares files, settings and SDK answers, starts the
 * login, taps objects by name, lets time pass, and then checks the screen, the stored keys and the
 * log. Since checks often search the log, several tests empty it first so that older lines cannot
 * satisfy or spoil them. The parameterised suite at the end walks through the screens on three
 * devices and looks for missing texts, missing objects and labels that are too small. Most of its
 * steps depend on the screen left by the step before, so their order matters.
 */
#include "engine/device/application.h"
#include "engine/testing/picture.h"
#include "src/login/login_test_base.h"
#include "src/login/screens/main/ui_login_main.h"
#include "src/sdk/modules/qova_message_center.h"

using testing::HasSubstr, testing::Not;

namespace {

using LoginMain = LoginTest;

// Skipping leads to a dialog: LeftBtn plays the movie again, RightBtn goes on.
TEST_F(LoginMain, TheMovieCanBePausedSkippedAndSeenAgain)
{
    Start(false);
    Pass(0.4f);
    EXPECT_TRUE(Shows("When the sun went down"));
    Tap("PlayVideo");
    Tap("SkipAudioBtn");
    Pass(10);
    // The skipped movie must not come back or leave its button behind, even after ten seconds.
    EXPECT_FALSE(Find("SkipAudioBtn"));
    Tap("LeftBtn");
    Tap("PlayVideo");
    EXPECT_TRUE(Shows("one fire was still burning"));
    // Skipping alone does not count as having seen the movie; the key is stored once RightBtn is
    // tapped.
    EXPECT_FALSE(LocalDB::HasKey("FirstLogin"));
    Tap("SkipAudioBtn");
    Tap("RightBtn");
    EXPECT_EQ(LocalDB::GetInt("FirstLogin", 0), 1);
    ASSERT_TRUE(Appears("StartGameBtn"));

    Pass(1.1f);
    // The replay from the start panel is judged by its own log lines, so those of the first run
    // are dropped here.
    m_Log.clear();
    Tap("PlayAudioBtn");
    EXPECT_TRUE(Find("PlayVideo"));
    // Long enough for the replay to end by itself, without a tap on the skip button.
    Pass(3.5f);
    EXPECT_FALSE(Find("PlayVideo"));
    EXPECT_THAT(m_Log, Not(HasSubstr("ShowPU")));
}

// Two replays in quick succession. Whatever the first one had scheduled for its skip button must
// not hide the button of the second.
TEST_F(LoginMain, TheSkipButtonGoesWithItsMovie)
{
    StartSignedIn();
    Tap("PlayAudioBtn");
    Pass(2);
    // The tap comes two seconds into the movie, which ends within the next second, sooner than the
    // button would have to go.
    Tap("PlayVideo");
    EXPECT_TRUE(Find("SkipAudioBtn"));
    Pass(1);
    ASSERT_FALSE(Find("PlayVideo")) << "it has ended by itself";
    Tap("PlayAudioBtn");
    Tap("PlayVideo");
    Pass(2);
    // Tapped at the very start this time, so the movie is still running after two seconds and the
    // button must be too.
    EXPECT_TRUE(Find("SkipAudioBtn"));
}

TEST_F(LoginMain, AMissingMovieAndTableKeepNobodyOut)
{
    // An entry without a value stands for a file that does not load.
    m_Changes["op.usme"] = m_Changes["login_ui_cs.json"] = std::nullopt;
    Start(false);
    EXPECT_TRUE(Appears("StartGameBtn"));
    // Without the text table a label shows the key itself.
    EXPECT_TRUE(Shows("str_login_start_btn_name"));
}

TEST_F(LoginMain, ATemplateWithoutItsObjectsStillReachesTheZones)
{
    // A rectangle and a UIView are all that UILoginBase::Init demands, so the screen is built
    // although it lists no objects.
    m_Changes["bundles/login/UILoginMainNew.prefab"] = R"({ "rect": {}, "components": [ { "type": "UIView" } ] })";
    // With the zone screen's template gone, its error toast is the proof that the login got as far
    // as the zones.
    m_Changes["UILoginSelectZone.prefab"] = std::nullopt;
    m_Publisher.SetZones({{"North"}, {"South"}});
    Start(false);
    EXPECT_TRUE(Logs("PlayOpVideo mVideoPlayer == null"));
    EXPECT_TRUE(Says("str_login_screen_error_tips"));
    // A screen that cannot be built must not leave the input locked.
    EXPECT_FALSE(IsLocked());
}

TEST_F(LoginMain, WithoutItsTemplateThePlayerIsTold)
{
    // Unlike the test before, Init has nothing to build from here, so the message has to appear
    // without the main screen.
    m_Changes["UILoginMainNew.prefab"] = std::nullopt;
    Start();
    EXPECT_TRUE(Shows("A part of the game is missing"));
}

// The count runs 2, 1, 0, stays 0 at the surplus unlock, and is 1 after the last lock. If the
// surplus call took it to -1, that last lock would only bring it back to 0 and lock nothing.
TEST_F(LoginMain, TheLockCountsAndShowsItselfAfterHalfASecond)
{
    StartAtLoginPanel();
    UILoginController& login = *UILoginController::Instance();
    login.Lock();
    login.Lock();
    Pass(0.4f);
    EXPECT_FALSE(Find("LockPanel"));
    login.UnLock(false);
    Tap("Privacy");
    EXPECT_TRUE(Find("LockPanel"));
    // One of the two locks is still held, so the tap must not reach the consent button below.
    EXPECT_FALSE(Find("UILoginProtocol.prefab"));
    login.UnLock(false);
    login.UnLock(false); // one too many
    EXPECT_FALSE(Find("LockPanel") || IsLocked());
    login.Lock();
    EXPECT_TRUE(IsLocked());
}

TEST_F(LoginMain, ConsentIsGivenWithdrawnAndExpires)
{
    // The setting and the package together describe the United States edition, which the link and
    // the protocol text are then checked against.
    m_Settings["GameVersion"] = "usa";
    m_Facts = R"({ "Application": { "PackageId": "com.ostrevo.nalvoraus" } })";
    StartAtLoginPanel();
    Tap("PrivacyTitle1");
    EXPECT_EQ(tessel::Application::s_Opened.back(), "https://nalvora.example/us/privacy");
    Tap("Privacy");
    EXPECT_TRUE(Shows("The law of the United States"));
    Tap("YesBtn");
    // The two consents are stored separately; agreeing to the first leaves the other without a
    // key.
    EXPECT_FALSE(LocalDB::HasKey("LoginUser"));
    Tap("User");
    Tap("YesBtn");
    // A tap on a consent already given asks whether to withdraw it, and RightBtn confirms.
    Tap("User");
    EXPECT_TRUE(Says("str_login_protocol_cancel_user_tips"));
    Tap("RightBtn");
    EXPECT_TRUE(Find("PrivacyOn") && !Find("UserOn"));
    EXPECT_THAT(Calls(), testing::AllOf(Reports("PassPrivacy"), Reports("PassAgreement")));

    const auto daysAgo = [](int days) {
        return tessel::Format("{0:yyyy-MM-dd HH:mm:ss}", tessel::DateTime{tessel::DateTime::Now().m_Ticks -
                                                                          days * tessel::DateTime::kTicksPerDay});
    };
    // The limit lies between 179 and 181 days: the younger consent holds, the older one is
    // dropped, and so is one whose time cannot be read, such as "soon".
    for (const auto& [time, holds] :
         {std::pair{daysAgo(179), true}, {"", true}, {daysAgo(181), false}, {"soon", false}}) {
        LocalDB::SetInt("LoginPrivacy", 1);
        LocalDB::SetString("LoginPUTime", time);
        // The stored time is judged when the start panel is shown, so each case fires the event
        // again.
        FireLoginEvent(LoginEventType::ShowStartGameUI);
        EXPECT_EQ(bool(Find("StartGamePrivacyOn")), holds) << time;
        // An expired consent must also be written back as 0. The default of -1 tells a stored 0
        // from a missing key.
        EXPECT_EQ(LocalDB::GetInt("LoginPrivacy", -1), holds) << time;
    }
}

TEST_F(LoginMain, TheConsentsAreAskedForInTurnAndOnlyBothLeadOn)
{
    StartAtLoginPanel();
    UILoginController::Instance()->CloseLoginUI(); // it hands its own screen to nobody
    // Built by hand instead of through CreateUI, so the list of open screens does not hold it and
    // the test has to destroy it at the end.
    const tessel::Ref screen = new UILoginMain;
    ASSERT_TRUE(screen->Init());
    // Taps the buttons in order, expects no dialog to be left, and tells whether the login was led
    // on. Taking the log away each time keeps one round's result out of the next.
    const auto answer = [&](std::vector<const char*> buttons) {
        for (const char* button : buttons)
            Tap(button);
        EXPECT_FALSE(Find("UILoginProtocol.prefab"));
        return std::exchange(m_Log, "").find("AcceptPrivacyAndUser") != std::string::npos;
    };
    screen->ShowLoginProtocolUI();
    // One refusal is enough: the second dialog is still asked, but agreeing to it alone does not
    // lead on.
    EXPECT_FALSE(answer({"NoBtn", "YesBtn"}));
    screen->ShowStartGameProtocolUI();
    EXPECT_FALSE(answer({"YesBtn"}));
    // With this consent alone taken back, a single dialog is left to answer, and Yes then leads
    // on.
    LocalDB::SetInt("LoginUser", 0);
    screen->ShowLoginProtocolUI();
    EXPECT_TRUE(answer({"YesBtn"}));
    screen->Destroy();
}

TEST_F(LoginMain, TheDialogsBeforeTheZonesLeadOnOrOut)
{
    StartAtLoginPanel();
    // No zones are needed here, as the test looks for the request and not for the list.
    m_Publisher.SetZones({});
    // True when zones were requested since the last check, the lock is released in time and no
    // dialog remains. The log is read before it is cleared, so each call judges just the taps
    // since the previous one.
    const auto asksForZones = [&] {
        const bool asks = m_Log.find("LoginEventHandler:ReqZone") != std::string::npos;
        m_Log.clear();
        return Until([] { return !IsLocked(); }) && asks && !Find("UILoginTips.prefab");
    };
    m_Log.clear();
    FireLoginEvent(LoginEventType::ShowBindUserDataUI);
    Tap("RightBtn");
    EXPECT_TRUE(Says("str_login_bind_confirm_content"));
    Tap("LeftBtn"); // back
    // Going back from the confirmation must return to the first dialog without asking for zones.
    EXPECT_FALSE(asksForZones());
    Tap("LeftBtn"); // a new game
    EXPECT_TRUE(asksForZones());
    FireLoginEvent(LoginEventType::ShowBindUserDataConfirmUI);
    Tap("RightBtn");
    EXPECT_TRUE(asksForZones());

    FireLoginEvent(LoginEventType::ShowVolumeControlUI);
    Tap("VolumeTips");
    EXPECT_TRUE(asksForZones() && !Find("VolumeTips"));

    FireLoginEvent(LoginEventType::ShowLoginMethodErrorUI);
    Tap("RightBtn");
    EXPECT_TRUE(tessel::Application::WantsToQuit());
}

// Builds one notice as JSON. The extra data and the zone list are JSON texts inside JSON, hence
// written as strings, which also lets a test pass broken ones. An empty title gives a notice
// without content; other titles go in unescaped and must hold no quotes.
std::string Notice(const std::string& title, const std::string& extra, const std::string& zones = "[]")
{
    return R"({ "extra_data": )" + tessel::Json::Write(extra) + R"(, "area_list": )" + tessel::Json::Write(zones) +
           R"(, "content_list": [)" + (title.empty() ? "" : R"({ "title": ")" + title + "\" }") + "] }";
}

// Each notice before "Good news" fails for one reason: it is null, lacks the mark, has unreadable
// extra data or an unreadable zone list, names another zone, is meant for another platform, or has
// no content. "later" would fit as well but comes after the first match.
TEST_F(LoginMain, TheFirstNoticeThatFitsIsShownOnce)
{
    const std::string marked = R"({"when":"beforeEnter"})";
    SdkAnswers("load_notice_data_adapter", 501,
               R"("seq": "seq-1", "notice_list": [ null, )" + Notice("unmarked", "{}") + "," +
                   Notice("broken", "beforeEnter") + "," + Notice("broken too", marked, "{") + "," +
                   Notice("elsewhere", marked, R"(["2"])") + "," +
                   Notice("on a desk", R"({"beforeEnter":1,"platform":"pc"})") + "," + Notice("", marked) + "," +
                   Notice("Good news", marked, R"(["7","1"])") + "," + Notice("later", marked) + "]",
               2);
    Start();
    ASSERT_TRUE(Logs("noticeResult.SeqID : seq-1")); // the second answer
    // The SDK answers twice, yet one notice may be open.
    EXPECT_EQ(FindAll("sure").size(), 1u);
    EXPECT_TRUE(Shows("Good news"));
    // The start is allowed while the notice is still open; pressing the start button closes it.
    EXPECT_TRUE(LoginManager::CanStartGame && !IsLocked());
    EXPECT_THAT(Calls(), HasSubstr(R"(load_notice_data_adapter(region="392", langType="en")"));
    Tap("sure");
    EXPECT_FALSE(Find("sure"));
}

// The notice is a screen of its own, so closing the login has to take it along, and reopening the
// login soon after must not bring it back.
TEST_F(LoginMain, ANoticeGoesWithTheLoginThatTheGameCloses)
{
    SdkAnswers("load_notice_data_adapter", 501,
               R"("seq": "seq-1", "notice_list": [)" + Notice("News", R"({"beforeEnter":1})") + "]");
    Start();
    ASSERT_TRUE(Appears("sure"));
    UILoginController::Instance()->CloseLoginUI();
    UILoginController::Instance()->ShowUI();
    Pass(0.1f);
    EXPECT_FALSE(Find("sure"));
}

TEST_F(LoginMain, ALateNoticeIsNotShownToWhomItWasNotMeant)
{
    // The call itself returns just the sequence id; the test delivers the list by hand later,
    // under the same id.
    SdkGives("load_notice_data_adapter", R"({ "result": "seq-1" })");
    StartSignedIn();
    SignsInSilently(R"("ret_code": 1001)");
    Tap("LogoutBtn");
    Tap("RightBtn");
    // Arrives after the logout, when the player who caused the request is gone.
    QOVA::QOVAMessageCenter::OnQOVAResult(501, R"({ "method_id": 501, "seq": "seq-1", "notice_list": [)" +
                                                   Notice("News", R"({"beforeEnter":1})") + "] }");
    ASSERT_TRUE(Appears("Guest"));
    // The late answer must neither open the notice nor allow the start.
    EXPECT_FALSE(Find("sure") || LoginManager::CanStartGame);
}

// With "pt" the texts are the Chinese ones. NALVORA_PICTURES=FOLDER leaves a picture of every screen there.
struct Device {
    const char* name;
    // The language is the engine's enumeration as a number, since it is written into the JSON
    // facts.
    int width, language;
};
// Runs the same walk once for each Device; the helpers below check whatever is on screen at that
// moment.
class EveryLoginScreen : public LoginTest, public testing::WithParamInterface<Device> {
protected:
    // Checks the screen as it stands: no label may show a raw text key or need more height than
    // its rectangle has, with one unit to spare. The moment's name marks failures and picture
    // files.
    void Inspect(const std::string& moment)
    {
        Pass(0.1f);
        if (const char* folder = std::getenv("NALVORA_PICTURES"))
            tessel::Picture::OfScreen().Save(tessel::Format("{0}/{1}_{2}.png", folder, GetParam().name, moment));
        for (tessel::Text* label : Find("UILoginRoot")->AllInChildren<tessel::Text>()) {
            const std::string text = tessel::ToUtf8(label->GetText());
            EXPECT_THAT(text, Not(HasSubstr("str_login"))) << moment;
            EXPECT_LE(label->GetPreferredHeight(), tessel::RectOf(label->GetTransform()->Place()).height + 1) << text;
        }
        // "lists no" is what UILoginBase::Part logs for an object that a template lacks. The log
        // is not emptied, so a line from an earlier step fails here too.
        EXPECT_THAT(m_Log, Not(testing::AnyOf(HasSubstr("Template \""), HasSubstr("lists no"), HasSubstr("is Null"))));
    }
    // Opens a screen by its event, inspects it, and fires both closing events, so the caller need
    // not know which of them that screen obeys.
    void InspectAndClose(const LoginEventArgs& event)
    {
        FireLoginEvent(event);
        Inspect(NameOf(event.EventType));
        FireLoginEvent(LoginEventType::CloseUI);
        FireLoginEvent(LoginEventType::CloseDeleteAcountUI);
    }
};

TEST_P(EveryLoginScreen, HasItsObjectsItsTextsAndRoomForThem)
{
    // Doubled braces are literal ones for Format; the width and the language are filled in, the
    // height stays 720.
    m_Facts =
        tessel::Format(R"({{ "Screen": {{ "Width": {0}, "Height": 720 }}, "Application": {{ "Language": {1} }} }})",
                       GetParam().width, GetParam().language);
    // Thirty zones with a fairly long name, so that the list and its labels are well filled.
    std::vector<Publisher::Zone> zones(30, {"Highlands", false, true});
    zones[1].m_IsRecommended = true;
    m_Publisher.SetZones(zones);
    SdkAnswers("load_notice_data_adapter", 501,
               R"("seq": "seq-1", "notice_list": [)" + Notice("News", R"({"beforeEnter":1})") + "]");
    Start(false);
    // Brings up the skip button, so that its label is inspected as well.
    Tap("PlayVideo");
    Inspect("Movie");
    // The movie is left to end by itself, which leads on to the zones.
    Pass(3);
    ASSERT_TRUE(Appears("UILoginSelectZone.prefab"));
    Inspect("Zones");
    FireLoginEvent(LoginEventType::CloseUI);
    Inspect("LoginPanel");
    // Choosing a zone takes the login from the login panel to the start panel, where the notice
    // appears.
    LoginManager::CacheZoneId(2);
    ASSERT_TRUE(Appears("sure"));
    Inspect("Notice");
    Tap("sure");
    Tap("StartGamePrivacy");
    Inspect("Privacy");
    Tap("YesBtn");
    Inspect("StartPanel");

    for (LoginEventType type :
         {LoginEventType::ShowChannel, LoginEventType::ShowStateRegion, LoginEventType::ShowEEA,
          LoginEventType::ShowAge, LoginEventType::ShowRefuse, LoginEventType::ShowAskAdult,
          LoginEventType::ShowAuthingMail, LoginEventType::ShowAuthMail, LoginEventType::ShowMinorUI,
          LoginEventType::ShowSelfAuth, LoginEventType::DSRShowUI, LoginEventType::ShowBindUserDataUI,
          LoginEventType::ShowBindUserDataConfirmUI, LoginEventType::ShowLoginMethodErrorUI})
        InspectAndClose(LoginEventArgs(type, 200'000));
    InspectAndClose(MErrorEventArgs(LoginEventType::ErrorMessageBox, 3));
    FireLoginEvent(LoginEventType::ShowChannel);
    Tap("RegisterBtn");
    Inspect("Register");
    FireLoginEvent(LoginEventType::CloseUI);
    FireLoginEvent(LoginEventType::ShowAge);
    // Opens the list of months, which the loop above does not show.
    Tap("Month");
    Inspect("Months");
    FireLoginEvent(LoginEventType::CloseUI);
    FireLoginEvent(LoginEventType::ShowKorea);
    Tap("manYes");
    Inspect("Korea");
    Tap("manReview");
    Inspect("KoreaDetails");
    // Closes the open screens except the main one, which is not in that list.
    UILoginBase::DestroyAll();
    FireLoginEvent(LoginEventType::ShowVolumeControlUI);
    Inspect("Volume");
}
INSTANTIATE_TEST_SUITE_P(Devices, EveryLoginScreen,
                         testing::Values(Device{"English", 1280, int(tessel::Language::English)},
                                         Device{"WideEnglish", 1680, int(tessel::Language::English)},
                                         Device{"Chinese", 1280, int(tessel::Language::Portuguese)}),
                         [](const auto& c) { return std::string(c.param.name); });

} // namespace
