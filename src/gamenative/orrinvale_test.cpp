// The plugin with the windows that the client ships, and with scripts that only listen.
#include "src/gamenative/orrinvale.h"

#include "engine/assets/bundle.h"
#include "engine/core/clock.h"
#include "engine/device/application.h"
#include "engine/lua/lua_state.h"
#include "engine/testing/picture.h"
#include "engine/ui/widgets/input_field.h"
#include "src/gamenative/game_native_test_base.h"
#include "src/gamenative/orrinvale_report.h"
#include "src/gamenative/runtime/native_component.h"
#include "src/gamenative/runtime/timer_extent.h"
#include "src/sdk/modules/qova_api.h"

namespace {

using QOVA::QOVAAPI, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::Not;
using enum OVEventType;

// Fixture over scripts that only listen: tests play the scripts' part by calling OnGameNativeEvent
// and look at the events that come out. m_Json keeps only the latest event's JSON, while m_Events
// collects the types until TakeEvents empties it.
class PluginTest : public GameNativeTest {
protected:
    explicit PluginTest(const std::vector<SourceFile>& sources = {kListeningFrame}) : GameNativeTest(sources)
    {
        // The name lets a script find this font with Font.Find("Lato").
        m_Font->SetName("Lato");
        Orrinvale::SetUIRoot(m_Canvas);
        Orrinvale::AddOVEventObserver({this, &PluginTest::OnEvent});
    }
    // The fixture is no engine object, so it has to take itself off the static list; a delegate
    // built anew from the same object and method stands for the one added.
    ~PluginTest() override { Orrinvale::RemoveOVEventObserver({this, &PluginTest::OnEvent}); }

    void OnEvent(const OVBaseEventResult& event)
    {
        m_Events.push_back(event.ovEventType);
        m_Json = event.extraJson;
    }
    // The user data leaves os at 0, which the runtime replaces, and the token is a word that a
    // test can search the log for.
    void Start(const std::string& host = "https://panels.example")
    {
        Orrinvale::Init(host, {.gameId = 7, .token = "hunter2", .langType = "en"}, {m_Font.Get()}, false);
    }
    std::vector<OVEventType> TakeEvents() { return std::exchange(m_Events, {}); }

    tessel::Ref<tessel::Font> m_Font = new tessel::Font;
    std::vector<OVEventType> m_Events;
    std::string m_Json;
};

// Carries no is_cdn_asset: the plugin adds that itself, depending on which SDK event came.
const std::string kPanelReady = R"({"module":"QOVAGN_Orrinvale","extraParams":{"asset_version":"3"}})";

TEST_F(PluginTest, IsReadyOnceAfterBothEventsInEitherOrder)
{
    Start();
    const auto tell = Orrinvale::OnGameNativeEvent;
    tell("OnGameNativeSDKReady", "");
    // The same half told twice does not stand for the missing other half.
    tell("OnGameNativeSDKReady", "");
    // Neither another module's event nor broken JSON counts as the panel half; only the broken one
    // is logged.
    tell("OnPanelReady", R"({"module":"Another"})");
    tell("OnPanelReady", "{");
    EXPECT_THAT(m_Errors, HasSubstr("On OnReadyAsset Error. msg:"));
    EXPECT_THAT(TakeEvents(), IsEmpty());
    tell("OnPanelReady", kPanelReady);
    EXPECT_THAT(TakeEvents(), ElementsAre(GN_READY));
    // The JSON is written anew from the parsed struct, so isPopPanel appears with its default
    // although the script never sent it.
    EXPECT_EQ(
        m_Json,
        R"({"module":"QOVAGN_Orrinvale","isPopPanel":false,"extraParams":{"asset_version":"3","is_cdn_asset":true}})");

    // The other order now: the panel half comes first, twice, and raises nothing until an SDK
    // event joins it. GN_READY has cleared both halves, otherwise one of these calls would raise
    // it again.
    tell("OnPanelReady", kPanelReady);
    tell("OnPanelReady", kPanelReady);
    EXPECT_THAT(TakeEvents(), IsEmpty());
    // An SDK error completes the pair as well. The plugin still becomes ready, but with
    // is_cdn_asset false.
    tell("OnGameNativeSDKError", "");
    EXPECT_THAT(m_Json, HasSubstr(R"("is_cdn_asset":false)"));
    tell("OnGameNativeSDKDisabled", "");
    // Being disabled does not undo the start, so this Init is answered with GN_REPEAT.
    Start();
    EXPECT_THAT(TakeEvents(), ElementsAre(GN_READY, GN_DISABLED, GN_REPEAT));
}

TEST_F(PluginTest, SendsItsCommandsAndReportsAsAgreed)
{
    Script(kSdk, R"({ "get_auth_result_adapter": { "result": { "email": "ada@example.org" } } })");
    Start();
    // Drops what the start itself sent, so that the next look shows the three commands alone.
    TakeHeard();
    Orrinvale::OpenLoginPanel();
    Orrinvale::OpenAccountCenter();
    Orrinvale::AutoLogin();
    EXPECT_EQ(TakeHeard(), R"(command {"type":"Open", "content":"QOVAGN_Orrinvale", "panel":"auth"}
command {"type":"Open", "content":"QOVAGN_Orrinvale", "panel":"account_setting"}
command {"type":"AutoLogin", "content":"QOVAGN_Orrinvale", "parentPath":""})");
    // A change of language sends the whole user data again with langType replaced. The os of 1 is
    // the runtime's, as Start gave none.
    Orrinvale::SetLanguage("ja");
    EXPECT_EQ(TakeHeard(),
              R"(user {"gameId":7,"channelId":"","openId":"","token":"hunter2","roleId":"","region":"","areaId":0,)"
              R"("zoneId":0,"os":1,"langType":"ja","defLangType":"","appVersion":"","extraJson":"","roleName":"",)"
              R"("payToken":"","headUrl":"","playerLevel":""})");
    // Equals the reported stamp only while the test's clock stands still, so no frames may run
    // between Start and this line.
    const std::string now = std::to_string(tessel::Clock::WallMilliseconds());
    EXPECT_THAT(TakeTrace(kSdk), testing::AllOf(HasSubstr(R"(report_event_adapter(eventName="ov_monitor")"),
                                                HasSubstr(R"("method_name":"StartLoadAssets")"),
                                                HasSubstr(R"("reserved_1":")" + now + '"')));
    EXPECT_EQ(QOVA::WriteJson(OrrinvaleReport::Fields(ReportStep::EndLoadAssets, "{}", "a", "b", "c")), // a trace sorts
              R"({"source":"1","report_tag":")" + OrrinvaleReport::REPORTTAG() +
                  R"(","user_email":"ada@example.org","method_name":"EndLoadAssets","method_id":"10401",)"
                  R"("ret_code":"0","ret_msg":"","third_code":"0","third_msg":"","reserved_1":"a",)"
                  R"("reserved_2":"b","reserved_3":"c","extra_json":"{}"})");
    EXPECT_THAT(m_Log, Not(HasSubstr("hunter2")));
}

// Two ways to fail, a library that cannot be loaded and a blank host, and then a start that works.
// Both failures are reported with -1 in reserved_2.
TEST_F(PluginTest, AFailedStartIsReportedAndMayBeTriedAgain)
{
    tessel::NativeLibrary missing("QOVAGameNativeMissing");
    // The library is a local object, so the pointer must be set back before the test ends.
    NativeComponent::s_Library = &missing;
    Start();
    // A direct call into the runtime while the library is missing: it logs the error instead of
    // throwing.
    QOVAGameNative::GetFramePath(nullptr);
    NativeComponent::s_Library = &NativeComponent::s_Installed;
    EXPECT_THAT(m_Errors, HasSubstr("GetFramePath error,detail is the library QOVAGameNativeMissing cannot be loaded"));
    EXPECT_THAT(TakeTrace(kSdk), HasSubstr(R"("reserved_2":"-1")"));
    Start(" ");
    EXPECT_THAT(TakeTrace(kSdk), HasSubstr(R"("reserved_2":"-1")"));
    Start();
    EXPECT_THAT(TakeHeard(), HasSubstr("start Orrinvale"));
    // No GN_REPEAT among the events shows that neither failed start counted as one, and no
    // GN_READY comes because these scripts never report a panel.
    EXPECT_THAT(TakeEvents(), IsEmpty());
}

TEST_F(PluginTest, UnreadableWindowEventsAreLoggedAndAClosingOneFailsItsScript)
{
    Start();
    // pcall shows whether the error reaches the calling script: an unreadable created event is
    // only logged, an unreadable closed one is logged and raised.
    EXPECT_EQ(Run("return pcall(GN.CallGame, 'OnPanelCreated', '[')"), "true");
    EXPECT_EQ(Run("return pcall(GN.CallGame, 'OnPanelClosed', '[')"), "false");
    // Readable, and with a window name, but from another module: it must not be taken for the
    // login window opening.
    Run(R"(GN.CallGame('OnPanelCreated', '{"module":"Another","extraParams":{"panel_name":"AuthWindow"}}'))");
    EXPECT_THAT(m_Errors, HasSubstr("On CALL_GAME_ON_PANEL_CREATED Error. msg:"));
    EXPECT_THAT(m_Errors, HasSubstr("On CALL_GAME_ON_PANEL_CLOSED Error. msg:"));
    EXPECT_THAT(TakeEvents(), IsEmpty());
}

// Plays the game's own scripts in a second Lua machine, apart from the runtime's, which is why
// QOVAGameNative is nil there.
TEST_F(PluginTest, TheGamesScriptsDriveItAndOneFailingObserverStarvesNoOther)
{
    tessel::LuaState game;
    game.ExportAll();
    // Of the four observers the first throws, and removing note once leaves two of its three
    // entries. The first Init starts the plugin and raises nothing, the second raises GN_REPEAT,
    // so the two remaining entries write "repeat repeat". The closing 4 is OPEN_LOGIN.
    const auto results = game.Run(R"(
        local seen = {}
        local function note(event) seen[#seen + 1] = event.ovEventType == OVEventType.GN_REPEAT and "repeat" or "?" end
        for _, observer in ipairs { function() error("broken") end, note, note, note } do
            Orrinvale.AddOVEventObserver(observer)
        end
        Orrinvale.RemoveOVEventObserver(note)
        for i = 1, 2 do Orrinvale.Init("host", QOVAUserData.New(), { Font.Find("Lato") }, true) end
        Orrinvale.SendBindReward("17", "{}")
        Orrinvale.Close()
        return table.concat(seen, " ") .. " " .. Orrinvale.Version .. " " .. tostring(QOVAGameNative) .. " " ..
               OVBaseEventResult.New(OVEventType.OPEN_LOGIN, "x").ovEventType)",
                                  "=game");
    EXPECT_EQ(results.at(0).To<std::string>(), "repeat repeat 1.17.02 nil 4");
    EXPECT_THAT(m_Errors, HasSubstr("broken"));
    EXPECT_THAT(TakeTrace(kSdk), HasSubstr(R"("17")"));
}

TEST_F(PluginTest, ObserversOfClosedMachinesDoNotPileUp)
{
    for (int machine = 0; machine < 3; ++machine) {
        // The machine dies at the end of each round and leaves its observer behind. Without
        // clearing, the list would hold four entries; as the last dead one is still there, the
        // clearing happens when the next observer is added.
        tessel::LuaState game;
        game.Export(tessel::Type::Find("Orrinvale"));
        game.Run("Orrinvale.AddOVEventObserver(function() end)", "=game");
    }
    EXPECT_EQ(OrrinvaleEvent::OVBaseEvents.size(), 2u); // the last one, and the fixture's
}

// Runs the shipped scripts and windows against a scripted SDK. Results are noted as the SDK's
// observers hear them, apart from the plugin's events.
class WindowsTest : public PluginTest {
protected:
    WindowsTest() : PluginTest(Content::ReadFolder(ContentPath("gamenative"), "gamenative"))
    {
        QOVAAPI::InitSDK();
        QOVAAPI::AddAuthResultObserver({this, &WindowsTest::OnAuthResult});
        Start();
        // The shipped scripts report both halves by themselves within one frame, so every test
        // here begins ready and with no events waiting.
        Frames(1);
        EXPECT_THAT(TakeEvents(), ElementsAre(GN_READY));
    }
    ~WindowsTest() override
    {
        // Each test on this fixture thereby also requires that nothing was logged as an error on
        // the way.
        EXPECT_EQ(m_Errors, "");
        QOVAAPI::RemoveAuthResultObserver({this, &WindowsTest::OnAuthResult});
    }

    void OnAuthResult(std::shared_ptr<QOVA::QOVAAuthResult> result)
    {
        m_Results.push_back(std::to_string(result->MethodId) + ":" + std::to_string(result->RetCode));
    }
    // Observers are called in the order of their adding, so leaving and joining again puts this
    // one behind the scripts' own.
    void HearLast()
    {
        QOVAAPI::RemoveAuthResultObserver({this, &WindowsTest::OnAuthResult});
        QOVAAPI::AddAuthResultObserver({this, &WindowsTest::OnAuthResult});
    }
    // Scripts one SDK entry to answer with the given method and code, and a stored login for
    // whoever asks afterwards. Only the first piece goes through Format and needs doubled braces;
    // its outermost brace is closed by the second piece.
    void SdkAnswers(const char* entry, int method, int code)
    {
        Script(
            kSdk,
            tessel::Format(
                R"({{ "{0}": {{ "answers": [ {{ "method": {1}, "json": {{ "method_id": {1}, "ret_code": {2} }} }} ] }},)",
                entry, method, code) +
                R"("get_auth_result_adapter": { "result": { "openid": "4711", "user_name": "Ada", "channel": "Guest" } } })");
    }
    void OpenLogin()
    {
        // Opening loads a bundle over several frames; three are enough for the window to stand on
        // the canvas.
        Orrinvale::OpenLoginPanel();
        Frames(3);
    }
    std::string TextAt(const std::string& path) { return tessel::ToUtf8(At(path)->Get<tessel::Text>()->GetText()); }

    const std::string kLogin = "auth_copy(Clone)/Window/", kAccount = "account_setting_copy(Clone)/Window/";
    std::vector<std::string> m_Results; // "method:code"
};

TEST_F(WindowsTest, ATapSignsInAsAGuest)
{
    OpenLogin();
    EXPECT_THAT(TakeEvents(), ElementsAre(OPEN_LOGIN));
    // A point on the window itself, to prove that it is drawn and not merely created.
    EXPECT_EQ(tessel::Picture::OfScreen().At(700, 304), tessel::Color32(tessel::Color{0.87f, 0.6f, 0.2f}));
    EXPECT_EQ(At(kLogin + "Brand")->Get<tessel::Text>()->GetFont(), m_Font.Get());
    SdkAnswers("login_adapter", 102, 0);
    Tap(kLogin + "Guest");
    // Two results make one sign-in: the SDK's own answer, 102, and then 13100, which the window's
    // script hands in. Waiting for the first alone would check too early.
    ASSERT_TRUE(FramesUntil([&] { return m_Results.size() == 2; }));
    EXPECT_THAT(TakeTrace(kSdk), HasSubstr(R"(login_adapter(channel="Guest")"));
    EXPECT_THAT(m_Results, ElementsAre("102:0", "13100:0"));
    EXPECT_THAT(TakeEvents(), ElementsAre(CLOSE_LOGIN));
    EXPECT_FALSE(At(kLogin + "Guest"));
}

// A refused sign-in ends at the window: it shows the code and stays open, and no 13100 follows.
// The typed password must not turn up in the log.
TEST_F(WindowsTest, AWrongPasswordKeepsTheWindowUntilItIsClosed)
{
    OpenLogin();
    SdkAnswers("login_adapter", 102, 5);
    At(kLogin + "Account")->Get<tessel::InputField>()->Type(u"ada@example.org");
    At(kLogin + "Password")->Get<tessel::InputField>()->Type(u"swordfish");
    Tap(kLogin + "SignIn");
    ASSERT_TRUE(FramesUntil([&] { return !m_Results.empty(); }));
    EXPECT_THAT(TakeTrace(kSdk), HasSubstr(R"("account":"ada@example.org")"));
    EXPECT_THAT(TextAt(kLogin + "Status"), HasSubstr("error 5"));
    EXPECT_THAT(m_Log, Not(HasSubstr("swordfish")));
    tessel::PointerPlayer::Tap({995, 199}); // "Terms"
    // The address is built on the host that Start passed to Init.
    EXPECT_THAT(tessel::Application::s_Opened, testing::Contains("https://panels.example/terms"));
    Tap(kLogin + "Close");
    EXPECT_THAT(TakeEvents(), ElementsAre(OPEN_LOGIN, CLOSE_LOGIN));
    EXPECT_THAT(m_Results, ElementsAre("102:5"));
}

TEST_F(WindowsTest, ASilentSignInEndsAtTheSdksObserversEitherWay)
{
    // Failing twice before succeeding shows that a failed silent sign-in leaves nothing behind
    // that blocks the next.
    for (const int code : {1001, 1001, 0}) {
        SdkAnswers("auto_login_for_ov_adapter", 163, code);
        Orrinvale::AutoLogin();
        ASSERT_TRUE(FramesUntil([&] { return m_Results.size() == 2; }));
        const std::string end = ":" + std::to_string(code);
        // Compared without order: once this observer stands behind the scripts' one, 13101 may be
        // handed in before it has heard 163. The exchange empties the list for the next round.
        EXPECT_THAT(std::exchange(m_Results, {}), testing::UnorderedElementsAre("163" + end, "13101" + end));
        HearLast(); // as the game's scripts do
    }
    Orrinvale::OpenAccountCenter();
    Frames(3);
    // The value comes from the stored login that SdkAnswers scripted, not from the answer to the
    // sign-in.
    EXPECT_EQ(TextAt(kAccount + "OpenId/Value"), "4711");
    Tap(kAccount + "SignOut");
    EXPECT_THAT(TakeTrace(kSdk), HasSubstr("logout_adapter("));
    EXPECT_THAT(TakeEvents(), ElementsAre(OPEN_ACCOUNT_CENTER, CLOSE_ACCOUNT_CENTER));
}

TEST_F(WindowsTest, OneThatTheGameDestroysIsClosedAndOpensAgain)
{
    OpenLogin();
    tessel::Destroy(At("auth_copy(Clone)"));
    // Time for the scripts to notice the loss and report CLOSE_LOGIN, which the game would
    // otherwise never get.
    Frames(2);
    OpenLogin();
    EXPECT_THAT(TakeEvents(), ElementsAre(OPEN_LOGIN, CLOSE_LOGIN, OPEN_LOGIN));
    tessel::Destroy(At("auth_copy(Clone)"));
    Frames(1); // the scripts have yet to look whether it is gone
    OpenLogin();
    EXPECT_TRUE(At("auth_copy(Clone)"));
}

// Opening under an inactive root still succeeds and raises its event, but leaves a note in the
// log, since the player would see nothing.
TEST_F(WindowsTest, OneUnderAHiddenRootIsToldOfAndMovesToTheNextRoot)
{
    auto* hidden = tessel::ShowTemplate(R"({ "rect": {}, "active": false })", m_Canvas->GetTransform());
    Orrinvale::SetUIRoot(hidden);
    Orrinvale::OpenAccountCenter();
    Frames(3);
    EXPECT_THAT(m_Log, HasSubstr("Nobody sees account_setting_copy"));
    Orrinvale::SetUIRoot(m_Canvas);
    // The window exists already, so this moves it under the new root at once, without frames for
    // loading, and raises a second open event.
    Orrinvale::OpenAccountCenter();
    Tap(kAccount + "Close");
    EXPECT_THAT(TakeEvents(), ElementsAre(OPEN_ACCOUNT_CENTER, OPEN_ACCOUNT_CENTER, CLOSE_ACCOUNT_CENTER));
}

TEST_F(WindowsTest, CloseLeavesNothingWheneverItComes)
{
    // Counts after three frames, so that objects whose destruction waits for a frame are not
    // counted as left over.
    auto assets = [] {
        Frames(3);
        return tessel::Asset::All().size();
    };
    OpenLogin();
    Orrinvale::Close();
    tessel::Picture::OfScreen(); // as the frame will draw it
    EXPECT_THAT(m_Log, Not(HasSubstr("has ended")));
    const size_t before = assets();
    for (const tessel::Asset* asset : tessel::Asset::All())
        EXPECT_THAT(asset->GetName(), Not(testing::AnyOf(HasSubstr("ov_"), HasSubstr("_copy"), HasSubstr(".lua"))));
    for (int frames = 1; frames <= 4; ++frames) { // the bundle is opening, open, read; the window is shown
        // Each round starts afresh after the Close of the round before, so it also proves that the
        // plugin can be started again.
        Start();
        Frames(1);
        Orrinvale::OpenLoginPanel();
        // The timer counts down once a frame. With frames at 3 it acts in the third: it raises the
        // disabled event, whose observer closes everything, and then still asks for a panel. That
        // late request must not bring anything back to life.
        Run(tessel::Format("local left = {0} QOVAGameNative.TimerLoop('', 0, function() left = left - 1 "
                           "if left == 0 then QOVAGameNative.CallGame('OnGameNativeSDKDisabled', '') "
                           "QOVAGameNative.CreatePanel('1', 'auth', 'orrinvale') end end)",
                           frames));
        // Replaces the whole list, so the fixture's own observer hears nothing during these
        // rounds.
        OrrinvaleEvent::OVBaseEvents = {[](const OVBaseEventResult& event) {
            if (event.ovEventType == GN_DISABLED)
                Orrinvale::Close(); // from inside the script's call
        }};
        Frames(frames);
        // What may outlive a Close, one by one: the Lua machine, open bundles, assets, timers,
        // windows and the runtime's scene object.
        EXPECT_FALSE(LuaStateManager::IsInitialized());
        EXPECT_THAT(tessel::Bundle::OpenNames(), IsEmpty()) << frames;
        EXPECT_EQ(assets(), before) << frames;
        EXPECT_EQ(TimerExtent::Count(), 0u);
        EXPECT_EQ(m_Canvas->GetTransform()->ChildCount(), 0);
        EXPECT_FALSE(tessel::Scenes::Find(QOVAGameNative::GAMENATIVE_OBJECT_NAME));
    }
}

} // namespace
