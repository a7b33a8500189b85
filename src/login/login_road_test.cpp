// From the zone list through the portal to the scripts.
#include "src/login/login_test_base.h"
#include "src/luahost/script_manager.h"
#include "src/resource/resource_manager.h"
#include "src/sdk/modules/qova_message_center.h"

using testing::HasSubstr, testing::Not;

namespace {

// Plays the way from the zone list through the portal to the scripts, with taps on the running
// client. A test scripts the publisher's zones, the SDK's answers and the files that differ, then
// starts the client and waits for an object, a text or a log line. Settings, changed files, the
// zone port and the portal host go into the installed package, so they have to be set before the
// first Start; zones and SDK answers may still change between taps. Waiting for a log line drops
// the log up to that line, so such waits stand in the order of the events.
class LoginRoad : public LoginTest {
protected:
    // The hot update needs time to pass.
    testing::AssertionResult Enters(const std::string& line) { return Logs(line, 1); }
    // Lua's loadstring turns the text into a function, which is called at once. It runs among the
    // globals of the client's own scripts, so it can replace StarGameNew or pause the game.
    static void RunScript(const std::string& text)
    {
        ScriptManager::GetFunction("loadstring")->Invoke<tessel::Script>(text)->Invoke<void>();
    }
};

TEST_F(LoginRoad, AsksForAZoneOnceAndRemembersItWithTheStartButton)
{
    // Zones are numbered from 1 in this order, and the second member marks a recommended one. East
    // and West are both recommended, and the list opens with the first of them, East, selected.
    m_Publisher.SetZones({{"North"}, {"East", true}, {"South"}, {"West", true}});
    Start();
    ASSERT_TRUE(Appears("UILoginSelectZone.prefab"));
    const auto rows = FindAll("UILoginZoneItem");
    ASSERT_EQ(rows.size(), 4u);
    EXPECT_EQ(FindAll("Selected"), std::vector{rows[1]->GetTransform()->Find("Selected")->GetOwner()});
    Tap(rows[2]);
    EXPECT_EQ(FindAll("Selected").size(), 1u);
    Tap("ConfirmBtn");
    EXPECT_TRUE(Shows("South"));
    EXPECT_THAT(Calls(), HasSubstr(R"("custom_event_name":"SetZone","param_1":"3")"));
    // Confirming picks the zone but does not store it yet. The start button does that, under
    // ZoneId plus the openid ann, and so the next start shows South without a list.
    EXPECT_FALSE(LocalDB::HasKey("ZoneIdann"));
    Pass(1.1f);
    Tap("StartGameBtn");
    ASSERT_TRUE(Enters("AfterStartBtn"));
    EXPECT_EQ(ScriptManager::Instance()->GetLuaState()->Global("entered").To<int>(), 1);
    EXPECT_FALSE(IsLocked());

    StartSignedIn();
    EXPECT_TRUE(Shows("South"));

    // Two zones have the ids 1 and 2, so the stored 3 matches neither and the player has to choose
    // again.
    m_Publisher.SetZones({{"North"}, {"East"}}); // the remembered one is gone
    Start();
    EXPECT_TRUE(Appears("UILoginSelectZone.prefab"));
    EXPECT_TRUE(Logs("[QOVA] SelectZoneUI invalid id:3"));
}

TEST_F(LoginRoad, ThirtyZonesScrollByTheirRows)
{
    std::vector<Publisher::Zone> zones;
    for (int number = 1; number <= 30; ++number)
        zones.push_back({"Zone " + std::to_string(number)});
    m_Publisher.SetZones(zones);
    Start();
    ASSERT_TRUE(Appears("UILoginSelectZone.prefab"));
    Pass(0.1f);
    const auto rows = FindAll("UILoginZoneItem");
    const tessel::Vec2 from = CentreOf(rows[8]);
    // Four drags of 450 units upwards bring the end of the list into sight. The tap on the last
    // row goes to a place on the screen, so it needs the row to be there.
    for (int swipe = 0; swipe < 4; ++swipe) {
        tessel::PointerPlayer::Drag(from, from + tessel::Vec2(0, 450));
        Pass(1);
    }
    // No zone is recommended here, so the first row holds the selection from the beginning and
    // keeps it through the drags.
    EXPECT_EQ(Find("Selected")->GetTransform()->GetParent(), rows[0]->GetTransform()) << "a drag is no choice";
    Tap(rows[29]);
    Tap("ConfirmBtn");
    EXPECT_EQ(LoginManager::UIZoneId, 30);
}

TEST_F(LoginRoad, TheChosenZoneIsInSight)
{
    // Just the last of 31 zones is recommended, so the list has to open scrolled down to its end.
    std::vector<Publisher::Zone> zones(31, {"Zone"});
    zones.back().m_IsRecommended = true;
    m_Publisher.SetZones(zones);
    Start();
    ASSERT_TRUE(Appears("UILoginSelectZone.prefab"));
    Pass(0.1f);
    const auto lowerEdge = [](const char* name) {
        return Find(name)->Get<tessel::UiTransform>()->GetWorldCorners()[0].y;
    };
    // The last row touches the bottom of the view when the list is scrolled fully down, so the two
    // lower edges meet.
    EXPECT_NEAR(lowerEdge("Selected"), lowerEdge("ScrollView"), 0.1f);
}

TEST_F(LoginRoad, AListWithoutMeasureIsCutAndSaysSo)
{
    std::string name;
    // A word with its space is 8 characters but 9 bytes in UTF-8, so a name has 900 bytes. The cut
    // at 300 bytes leaves 33 words (297 bytes) and the 3 bytes of "Mä", which ends between two
    // characters.
    for (int word = 0; word < 100; ++word)
        name += "Märchen ";
    std::vector<Publisher::Zone> zones(1200, {name});
    m_Publisher.SetZones(zones);
    Start();
    ASSERT_TRUE(Logs("of 1200 zones the first 1000 count") && Logs("1000 names are cut to 300 bytes"));
    ASSERT_TRUE(Appears("UILoginSelectZone.prefab"));
    EXPECT_EQ(FindAll("UILoginZoneItem").size(), 1000u);
    // The label shortens the name once more: 300 bytes go in, and fewer than 80 come out, with the
    // dots at their end. The same holds for the row and for the chosen zone on the panel.
    const auto endsWithDots = [](const char* label) {
        const std::string text = tessel::ToUtf8(Find(label)->Get<tessel::Text>()->GetText());
        return text.starts_with("Märchen Märchen") && text.ends_with("…") && text.size() < 80;
    };
    EXPECT_TRUE(endsWithDots("Name"));
    Tap("ConfirmBtn");
    EXPECT_TRUE(endsWithDots("Country"));
}

TEST_F(LoginRoad, WithoutAZoneThePlayerIsTold)
{
    StartAtLoginPanel();
    // StartAtLoginPanel leaves one zone behind for the next request, so the list is emptied again.
    m_Publisher.SetZones({});
    Pass(2); // the toast of the first request
    // The first request has already failed in the same way. With its toast gone and its lines
    // cleared, what is found below comes from the tap.
    m_Log.clear();
    Tap("LoginBtn");
    EXPECT_TRUE(Says("str_login_no_zone_tips"));
    EXPECT_THAT(m_Log, HasSubstr("there is no zone"));
}

TEST_F(LoginRoad, AWakeUpDoesNotEndTheStartOfThePortal)
{
    // One call is answered twice, by method 109 and then by 110, and the second answer must not
    // stop the road before the start button.
    SdkGives("set_account_info_adapter", R"({ "answers": [ { "method": 109, "json": { "method_id": 109 } },
                                                           { "method": 110, "json": { "method_id": 110 } } ] })");
    Start();
    EXPECT_TRUE(Appears("StartGameBtn"));
}

TEST_F(LoginRoad, UnderReviewTheZoneServesTheHotUpdateAndIsNotStored)
{
    m_Publisher.SetZones({{"Review"}}, true);
    StartSignedIn();
    Tap("StartGameBtn");
    EXPECT_EQ(ResourceManager::Instance()->AppleVerifyBulletin.To<BulletinInfo>().name, "Review");
    // In the first test the start button stores the chosen zone. Here it hands the zone to the
    // ResourceManager and leaves no key behind.
    EXPECT_FALSE(LocalDB::HasKey("ZoneIdann"));
}

TEST_F(LoginRoad, AZoneWithTheSkipFlagTakesATypedOpenId)
{
    // The third member is the skip flag, which makes the start button take its openid from the
    // input field.
    m_Publisher.SetZones({{"Test", false, true}});
    StartSignedIn();
    // Signing in has put ann into the field's stored value, so the field is emptied to reach the
    // message about a missing id.
    Type("OpenId", "");
    Tap("StartGameBtn");
    EXPECT_TRUE(Shows("****, fill in this OpenId"));
    Type("OpenId", "bob");
    Tap("StartGameBtn");
    EXPECT_EQ(LocalDB::GetString("OpenIdTest", ""), "bob");
    // The zone is stored under the typed id and not under ann, whom the portal signed in. 1 is the
    // id of the first zone.
    EXPECT_EQ(LocalDB::GetInt("ZoneIdbob", -1), 1);
}

TEST_F(LoginRoad, AZoneServerThatHangsUpIsAskedOnceMore)
{
    MessageServer server(BaseUtil::NetworkProtocol::TCP);
    server.m_Zones->zone_info = {{.id = 9, .zone_name = "There"}};
    std::atomic<bool> isFirst = true;
    // The capture copies the server's own handler before the assignment replaces it. A handler
    // that called server.OnPayload instead would call itself without end.
    server.OnPayload = [&, answer = server.OnPayload](GamePeer& peer, const BaseUtil::NetToken& service,
                                                      BaseUtil::NetBuffer& payload) {
        // exchange returns the old value, so the first request sees true and loses its connection,
        // and later ones see false and are answered.
        isFirst.exchange(false) ? peer.Close() : answer(peer, service, payload);
    };
    server.Start();
    // The port is known once the server runs, and it has to be set before Start writes it into
    // app_config.json.
    m_ZonePort = server.Address().port;
    Start();
    EXPECT_TRUE(Until([] { return Shows("There"); }));
    // Locals are destroyed in reverse order, so isFirst goes before the server. Stopping the
    // server here keeps its handler from using a variable that is gone.
    server.Stop();
}

// The numbers count from 1 because the box shows them negated: Dead gives "[1, -1]", HangsUp "[1,
// -2]" and Silent "[1, -3]".
enum class Trouble { Dead = 1, HangsUp, Silent };
class ZoneServerTrouble : public LoginTest, public testing::WithParamInterface<Trouble> {};

TEST_P(ZoneServerTrouble, EndsInABoxFromWhichThePlayerTriesAgain)
{
    MessageServer server(BaseUtil::NetworkProtocol::TCP);
    server.m_Zones->zone_info = {{.id = 9, .zone_name = "Back again"}};
    const auto answer = server.OnPayload;
    std::atomic<bool> isWell = false;
    // Until isWell is set, HangsUp closes without a reply, while Silent neither replies nor closes
    // and so runs into the client's time-out.
    server.OnPayload = [&](GamePeer& peer, const BaseUtil::NetToken& service, BaseUtil::NetBuffer& payload) {
        if (isWell)
            answer(peer, service, payload);
        if (isWell || GetParam() == Trouble::HangsUp) // right behind a reply it is no error
            peer.Close();
    };
    server.Start();
    m_ZonePort = server.Address().port;
    // The server ran first to get a port, so the client now calls a real address at which nobody
    // listens.
    if (GetParam() == Trouble::Dead)
        server.Stop();
    Start();
    // A silent server shows itself by a time-out alone. At speed 30 one real second is 30 seconds
    // of the game; at the usual 0.01 the wait would give up long before.
    if (GetParam() == Trouble::Silent)
        ASSERT_TRUE(Logs("[ReqZoneInfo] call failed", 30));
    else
        ASSERT_TRUE(Logs("[ReqZoneInfo] call failed"));
    Pass(1.1f);
    EXPECT_TRUE(Shows("[1, -" + std::to_string(int(GetParam())) + "]")) << m_WholeLog;

    // The server has to be well before the tap, because RightBtn sends the request again.
    isWell = true;
    if (GetParam() == Trouble::Dead)
        server.Start();
    Tap("RightBtn");
    EXPECT_TRUE(Until([] { return Shows("Back again"); }));
    EXPECT_FALSE(Find("UILoginTips.prefab"));
    server.Stop();
}
INSTANTIATE_TEST_SUITE_P(Login, ZoneServerTrouble, testing::Values(Trouble::Dead, Trouble::HangsUp, Trouble::Silent));

TEST_F(LoginRoad, ThePortalsWindowLetsInOnlySomebodyWithIdAndToken)
{
    // A silent sign-in that fails makes the road open the portal's window, where Guest is one of
    // the buttons.
    SignsInSilently(R"("ret_code": 1001)");
    Start();
    ASSERT_TRUE(Appears("Guest"));
    Tap("Close");
    ASSERT_TRUE(Logs("LoginEventHandler:OvDialogClose"));
    Tap("LoginBtn");
    ASSERT_TRUE(Appears("Guest"));

    // The answer to the tap names ann with her token in both rounds. What get_auth_result_adapter
    // gives afterwards decides: first a success without a token, then a full record with the error
    // code 3. Neither lets the player in.
    SdkAnswers("login_adapter", 102, kAnn);
    for (const char* current :
         {R"("ret_code": 0, "openid": "ann")", R"("ret_code": 3, "openid": "ann", "token": "t")"}) {
        SdkGives("get_auth_result_adapter", std::string(R"({ "result": { )") + current + " } }");
        // Empties the trace, so that the AuthFailed found below belongs to this round.
        Calls();
        Tap("Guest");
        ASSERT_TRUE(Logs("OV_LOGIN_ENTER_GAME"));
        Pass(1);
        EXPECT_EQ(LoginManager::OpenId, "");
        EXPECT_FALSE(Find("StartGameBtn"));
        EXPECT_THAT(Calls(), HasSubstr("AuthFailed"));
        ASSERT_TRUE(Appears("Guest")) << "the window comes back by itself";
    }
    SdkGives("get_auth_result_adapter", std::string(R"({ "result": { )") + kAnn + " } }");
    Tap("Guest");
    EXPECT_TRUE(Appears("StartGameBtn"));
    EXPECT_EQ(LoginManager::Token, kToken);
}

TEST_F(LoginRoad, ASilentSignInThatFailsTwiceLeavesThePortalsWindowAlone)
{
    SdkAnswers("auto_login_for_ov_adapter", 163, R"("ret_code": 1001)", 3);
    Start();
    ASSERT_TRUE(Appears("Guest"));
    // With the window open and the log cleared, another OvAutoAuthority would mean that the road
    // had gone back to the silent sign-in behind the window.
    m_Log.clear();
    Pass(1);
    EXPECT_THAT(m_Log, Not(HasSubstr("OvAutoAuthority")));
    EXPECT_FALSE(IsLocked());
}

TEST_F(LoginRoad, ASilentSignInThatComesLateClosesThePortalsWindow)
{
    SignsInSilently(R"("ret_code": 1001)");
    Start();
    ASSERT_TRUE(Appears("Guest"));
    // kAnn has no braces of its own. The opening one is added here, and the two uses below close
    // it differently, the second after adding a method_id.
    const std::string ann = std::string("{ ") + kAnn;
    // The record has to be in place before the late answer is delivered by hand, since the sign-in
    // asks for it then.
    SdkGives("get_auth_result_adapter", R"({ "result": )" + ann + " } }");
    QOVA::QOVAMessageCenter::OnQOVAResult(163, ann + R"(, "method_id": 163 })");
    EXPECT_TRUE(Logs("EventType:CLOSE_LOGIN"));
    EXPECT_TRUE(Appears("StartGameBtn"));
}

TEST_F(LoginRoad, ANetworkErrorLeavesTheChannelOfThePlayerStored)
{
    StartAtLoginPanel();
    LocalDB::SetInt("ChannelId", 3);
    SdkAnswers("auto_login_adapter", 101, R"("ret_code": 4)");
    FireLoginEvent(LoginEventType::ShowAutoAuth);
    EXPECT_TRUE(Says("str_login_error_code_4"));
    // A cleared key would give the default -1, so 3 shows that the stored channel has outlived the
    // error.
    EXPECT_EQ(LocalDB::GetInt("ChannelId", -1), 3);
}

TEST_F(LoginRoad, APortalThatNeverAnswersLetsThePlayerTryAgain)
{
    // The SDK takes the call but has no answer scripted for it, so the road waits for its own
    // time-out.
    SdkGives("auto_login_for_ov_adapter", "{}");
    Start();
    ASSERT_TRUE(Logs("[QOVA] OvAutoAuthority"));
    // Pass makes 200 frames of 1.575 seconds of this. The screen is still locked afterwards, and
    // the rest of the wait runs at speed 20.
    Pass(315);
    EXPECT_TRUE(IsLocked());
    EXPECT_TRUE(Logs("the account portal has not answered", 20));
    EXPECT_TRUE(Says("str_login_portal_error_tips"));
    SignsInSilently(kAnn);
    Tap("LoginBtn");
    EXPECT_TRUE(Appears("StartGameBtn"));
}

struct BrokenPortal {
    const char *name, *missing; // files; none: its host
};
class APortalThatDoesNotStart : public LoginTest, public testing::WithParamInterface<BrokenPortal> {};

TEST_P(APortalThatDoesNotStart, SaysSoAtOnceEveryTime)
{
    // An entry without content takes away the files whose path contains the name, so
    // "frame_lua64/" removes a whole folder.
    if (GetParam().missing)
        m_Changes[GetParam().missing] = std::nullopt;
    else
        m_PortalHost = "";
    Start();
    for (int attempt = 1; attempt <= 2; ++attempt) {
        ASSERT_TRUE(Logs("[QOVA] OvInit"));
        Pass(0.5f);
        // Shows looks once, half a second after the start. Says would wait up to a minute and
        // could not tell whether the message came at once.
        EXPECT_TRUE(Shows(UILoginController::Instance()->Get("str_login_portal_error_tips"))) << attempt;
        ASSERT_FALSE(IsLocked()) << attempt;
        // The old toast and the old log must be gone, or the second round would pass on the first
        // one's message.
        Pass(2); // the toast goes
        m_Log.clear();
        Tap("LoginBtn");
    }
}
INSTANTIATE_TEST_SUITE_P(Login, APortalThatDoesNotStart,
                         testing::Values(BrokenPortal{"NoHost"}, BrokenPortal{"NoFrame", "frame_lua64/"},
                                         BrokenPortal{"NoMainScript", "GameNativeMain.lua"},
                                         BrokenPortal{"NoActivity", "orrinvale_lua64/"}),
                         [](const auto& c) { return std::string(c.param.name); });

TEST_F(LoginRoad, SigningOutForgetsThePlayerAndBeginsAgain)
{
    StartSignedIn();
    LocalDB::SetString("m_char_info", "Ann's hero");
    // The silent sign-in has to fail from here on, or signing out would lead straight back to ann
    // and not to the portal's window.
    SignsInSilently(R"("ret_code": 1001)");
    Tap("LogoutBtn");
    // LeftBtn refuses in the dialog, so the player's data stays; RightBtn below confirms.
    Tap("LeftBtn");
    EXPECT_TRUE(LocalDB::HasKey("m_char_info"));
    Tap("LogoutBtn");
    Tap("RightBtn");
    EXPECT_FALSE(LocalDB::HasKey("m_char_info"));
    EXPECT_EQ(LoginManager::Token, "");
    EXPECT_THAT(Calls(), HasSubstr("logout_adapter"));
    EXPECT_TRUE(Appears("Guest")); // the portal, which says that it runs already
}

TEST_F(LoginRoad, AScriptReadsTheLoginRetriesSignsOutAndOpensItAgain)
{
    // The first entry fails by ResetCanStartGame(true), the second reads what ann's sign-in left
    // and closes the login, and the third follows a new StartUI. A failed assert raises an error
    // before the print, so the test sees it as a missing "is done" line.
    m_Changes["lua/launch.lua"] = R"(
        local L, tries = LoginLuaHelper, 0
        StringTable = { Get = function(key) return "looked up" end }
        function StarGameNew()
            tries = tries + 1
            if tries == 1 then
                L.ResetCanStartGame(true)
            elseif tries == 2 then
                assert(L.GetUIState() == LoginUIState.Open and L.GetOpenId() == "ann" and L.GetChannelId() == 3)
                assert(#L.GetToken() == 12 and L.GetRegAccount() == "ann@example.org" and L.GetRegChannelDis() == "store")
                assert(L.IsAdult() and L.IsEEA() and L.GetStateRegionInfo().Name == "France")
                assert(L.GetLBSStateRegionInfo() == nil and LocalDB.GetInt(LoginKeyName.ZoneId .. "ann", -1) == 1)
                L.GetZoneInfo().status = 5
                assert(L.GetZoneInfo().status == 5 and bulletin_zone_info.New().port == 0 and StateRegionInfo.New().Name == "")

                local values = L.GetDataByJson('[{"k":1},{"j":2},{"k":"v"},{"k":true},{"k":null},7,{"k":8}]', "k")
                assert(table.concat(values:ToTable(), ",") == "1,v,True,")
                assert(#L.GetDataByJson("{}", "k") == 0 and #values == 0)
                assert(table.concat(L.GetChannelByJson('[{"channelid":4},{"channelid":"6"},{"channelid":"x"}]'):ToTable(), ",") == "4,6")
                assert(L.GetJsonString('int,level,12|bool,ok,True|str,name,"Änn') == [[{"level":12,"ok":true,"name":"\"\u00c4nn"}]])
                for _, faulty in ipairs({ "", "int,a,x", "bool,a,1", "str,a,b|str,a,c", "str,a,b,c" }) do
                    assert(L.GetJsonString(faulty) == "", faulty)
                end

                L.CancelChannel()
                L.CloseAllUI()
                L.CloseAllUI()
                assert(L.GetUIState() == LoginUIState.Close)
            end
            print("try " .. tries .. " is done")
        end)";
    // extra_json is a JSON text inside a JSON string, hence the escaped quotes. OnAuthRet takes
    // the account out of it, and the script reads it through GetRegAccount.
    SignsInSilently(std::string(kAnn) +
                    R"(, "reg_channel_dis": "store", "extra_json": "{\"account\":\"ann@example.org\"}")");
    StartSignedIn();
    LocalDB::SetString("StateRegionann", "250");
    Tap("StartGameBtn");
    ASSERT_TRUE(Enters("try 1 is done"));
    Pass(0.1f);
    EXPECT_FALSE(Find("LaunchUI"));
    // A second try after a failed entry goes straight to the scripts. The cleared log shows that
    // no VersionService comes in between.
    m_Log.clear();
    Tap("StartGameBtn");
    EXPECT_THAT(m_Log, Not(HasSubstr("VersionService")));
    ASSERT_THAT(m_Log, HasSubstr("try 2 is done"));
    // The script's GetChannelByJson kept 4 and the text "6" and dropped "x", and that list is what
    // this check reads.
    EXPECT_TRUE(LoginManager::CheckBindTargetChanel(6));
    EXPECT_THAT(Calls(), testing::AllOf(Reports("Loading"), HasSubstr("logout_adapter")));
    EXPECT_FALSE(Find("UILoginRoot"));

    // The login is opened, closed and opened twice more within one script. One panel must be left,
    // not one for each call.
    RunScript("LoginLuaHelper.StartUI() LoginLuaHelper.CloseAllUI() LoginLuaHelper.StartUI() LoginLuaHelper.StartUI()");
    ASSERT_TRUE(Appears("StartGameBtn"));
    Pass(1.1f);
    EXPECT_EQ(FindAll("UILoginMainNew.prefab").size(), 1u);
    EXPECT_FALSE(Shows("looked up"));
    Tap("StartGameBtn");
    EXPECT_TRUE(Enters("try 3 is done"));
}

TEST_F(LoginRoad, APlayerWhoComesBackFromTheGameEntersThroughAnotherHotUpdate)
{
    m_Changes["lua/launch.lua"] = "function StarGameNew() LoginLuaHelper.CloseAllUI() print('in the game') end";
    StartSignedIn();
    Tap("StartGameBtn");
    ASSERT_TRUE(Enters("in the game"));
    RunScript("Time.Scale = 0 LoginLuaHelper.CancelChannel() LoginLuaHelper.StartUI()"); // the game is paused
    ASSERT_TRUE(Appears("StartGameBtn"));
    Pass(1.1f);
    Tap("StartGameBtn");
    // Here the game had closed the login, so the new entry passes through the hot update again,
    // unlike the try after a failed entry.
    ASSERT_TRUE(Logs("VersionService") && Enters("in the game"));
    Pass(0.1f);
    EXPECT_FALSE(Find("UILoginRoot") || Find("LaunchUI"));
}

TEST_F(LoginRoad, AFailedEntryIsForgottenOnceTheGameHasClosedTheLogin)
{
    // Try 1 reports a failure, try 2 neither fails nor closes the login, and try 3 closes it.
    // Until then the start button skips the hot update; after it, try 4 needs one again.
    m_Changes["lua/launch.lua"] = R"(
        local tries = 0
        function StarGameNew()
            tries = tries + 1
            if tries == 1 then LoginLuaHelper.ResetCanStartGame(true) end
            if tries == 3 then LoginLuaHelper.CloseAllUI() end
            print("try " .. tries .. " is done")
        end)";
    StartSignedIn();
    Tap("StartGameBtn");
    ASSERT_TRUE(Enters("try 1 is done"));
    Tap("StartGameBtn");
    ASSERT_TRUE(Enters("try 2 is done")); // the game's server has not answered yet
    Tap("StartGameBtn");
    EXPECT_THAT(m_Log, Not(HasSubstr("VersionService")));
    ASSERT_TRUE(Enters("try 3 is done"));
    RunScript("LoginLuaHelper.StartUI()");
    ASSERT_TRUE(Appears("StartGameBtn"));
    Pass(1.1f);
    Tap("StartGameBtn");
    EXPECT_TRUE(Logs("VersionService") && Enters("try 4 is done"));
}

TEST_F(LoginRoad, ScriptsThatDoNotTakeOverLeaveThePlayerAtTheStartButton)
{
    m_Changes["lua/launch.lua"] = "-- nothing";
    StartSignedIn();
    Tap("StartGameBtn");
    ASSERT_TRUE(Enters("no global function StarGameNew"));
    EXPECT_TRUE(Says("str_login_enter_game_error_tips"));
    // StarGameNew now exists but raises an error. The error must reach the log and leave the
    // screen unlocked for another tap.
    RunScript("function StarGameNew() error('no camp') end");
    Tap("StartGameBtn");
    EXPECT_TRUE(Logs("no camp"));
    EXPECT_FALSE(IsLocked());
}

TEST_F(LoginRoad, OfflineTheStartButtonNeedsNoServerAndWaitsForTheScripts)
{
    m_Changes["pack.json"] = R"({ "AppVersion": "1.43.0", "ResVersion": "1.43.0", "Languages": ["us"] })";
    Start(false);
    // The value is stored while the client runs, and the second start finds it in the same
    // storage.
    LocalDB::SetString("SingleTime", "1");
    Start(false);
    tessel::PointerPlayer::Pinch(CentreOf(Find("StartGameBtn")), 40, 40); // two fingers press it once
    Pass(0.2f);
    // The shipped launch.lua counts its entries in this global, so 1 means that two fingers made
    // one entry.
    EXPECT_EQ(ScriptManager::Instance()->GetLuaState()->Global("entered").To<int>(), 1);
    EXPECT_THAT(m_Log, Not(HasSubstr("ReqZoneInfo")));
}

TEST_F(LoginRoad, SwitchedOffItStillServesTheScripts)
{
    m_Settings["TMPLoginSwitch"] = "false";
    // These lines run while the file is loaded and not inside StarGameNew, as there is no start
    // button to call it. A failed assert would keep the last line from being printed.
    m_Changes["lua/launch.lua"] = R"(
        local L = LoginLuaHelper
        assert(L.GetOpenId() == "" and L.GetChannelId() == -1 and L.GetZoneInfo() == nil and not L.IsEEA())
        L.ResetCanStartGame(false) L.CancelChannel() L.CloseAllUI() L.StartUI()
        print("the state is " .. L.GetUIState()))";
    Start();
    EXPECT_TRUE(Enters("the state is 1"));
    Pass(0.1f);
    EXPECT_FALSE(Find("UILoginRoot") || Find("LaunchUI"));
}

} // namespace
