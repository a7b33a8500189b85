// The road that begins with the automatic sign-in: channels, the publisher's own account, a pending deletion.
#include "engine/device/application.h"
#include "src/login/login_test_base.h"
#include "src/login/screens/account/account_rules.h"
#include "src/sdk/modules/qova_api.h"

using testing::AllOf, testing::HasSubstr, testing::Not;

namespace {

// The common start of these tests: the SDK knows the region, 276, but has no cached player, so the
// automatic sign-in leads to the channels. A test then replaces single answers with SdkAnswers or
// SdkGives before it taps.
class AccountRoad : public LoginTest {
protected:
    void SetUp() override
    {
        SdkAnswers("request_ipinfo_adapter", 1201, R"("region": "276")");
        SdkAnswers("auto_login_adapter", 101, R"("ret_code": 1001)");
        SignsInSilently(R"("ret_code": 1001)");
    }
    // Sets a list of one zone by hand and starts the road. Tests call it again to go through the
    // road a second time with other answers.
    void SignInAutomatically()
    {
        LoginManager::ZoneInfo = {std::make_shared<bulletin_zone_info>(bulletin_zone_info{1, "local"})};
        FireLoginEvent(LoginEventType::ShowAutoAuth);
    }
    void OpenChannels()
    {
        StartAtLoginPanel();
        SignInAutomatically();
        ASSERT_TRUE(Appears("UILoginSelectChannel.prefab"));
    }
    // The address and the password satisfy AccountRules; only the repetition and the code vary, so
    // a test chooses which later check stops the form.
    void FillForm(const std::string& again, const std::string& code)
    {
        Type("Mail", "ann@example.org");
        Type("Password", "Open-Sesame1");
        Type("PasswordAgain", again);
        Type("Code", code);
    }
};

TEST(AccountRules, NameTheFirstFault)
{
    const std::string mail = "str_login_error_code_register_mail_isnull";
    const std::string length = "str_login_register_or_forget_password_length_error";
    const std::string characters = "str_login_error_code_password_isnull";
    // Each row holds address, password and expected key, where an empty key means no fault. The
    // first row shows that the address is judged first. Lengths 7 and 21 lie just outside the
    // limits, while the three rows with a bad character are 8 long, so that the length cannot be
    // what fails. The allowed punctuation is split over two rows because together it would exceed
    // 20.
    const std::string cases[][3] = {{"", "", mail},
                                    {"a@b.c", "12345678", mail},
                                    {"a@bc", "12345678", mail},
                                    {"write to a@b.cd now", "", "str_login_register_or_forget_password_isnull"},
                                    {"a@b.cd", "1234567", length},
                                    {"a@b.cd", std::string(21, 'x'), length},
                                    {"a@b.cd", "1234 678", characters},
                                    {"a@b.cd", "1234.678", characters},
                                    {"a@b.cd", "1234\\678", characters},
                                    {"a@b.cd.ef", "парольпарольпарольпа", ""},
                                    {"a@b.cd", "_![]-+()@#$", ""},
                                    {"a@b.cd", "%^&*=/?<>,:;|", ""}};
    for (const auto& [address, password, fault] : cases) {
        // FaultOf returns null when all is well, and a string must not be built from null.
        const char* found = AccountRules::FaultOf(address, password);
        EXPECT_EQ(found ? found : "", fault) << address << " " << password;
    }
}

TEST_F(AccountRoad, AChannelFailsStaysSilentAndThenLetsThePlayerIn)
{
    OpenChannels();
    EXPECT_TRUE(Find("Google") && !Find("Apple"));
    EXPECT_FALSE(Shows("1001")) << "nobody cached is no error";

    SdkAnswers("login_adapter", 102, R"("ret_code": 9999, "ret": 77)");
    Tap("Line");
    EXPECT_TRUE(Until([] { return Shows("The provider reports an error. (77)"); }));
    EXPECT_THAT(Calls(), AllOf(HasSubstr(R"(login_adapter(channel="Line")"), Reports("FailVerify")));

    // Code 0 with an openid but no token does not count as a sign-in.
    SdkAnswers("login_adapter", 102, R"("ret_code": 0, "openid": "ann")");
    Tap("DMM");
    EXPECT_TRUE(Says("str_login_error_code_1000"));

    // The SDK gives no answer at all, so only the client's own time limit can end this attempt.
    SdkGives("login_adapter", "{}");
    Tap("Google");
    Pass(315);
    // Still locked after 315: the client has not given up early.
    EXPECT_TRUE(IsLocked());
    EXPECT_TRUE(Logs("_DoAuthImpl: net error/time out", 20));
    EXPECT_TRUE(Says("str_login_error_code_4"));

    SdkAnswers("login_adapter", 102, kAnn, 2);
    Tap("Guest");
    EXPECT_TRUE(Appears("StartGameBtn"));
    EXPECT_FALSE(Find("UILoginSelectChannel.prefab"));
    // The default of -1 would show that nothing was stored. The channels that failed before must
    // not have left their number here.
    EXPECT_EQ(LocalDB::GetInt("ChannelId", -1), 3);
}

TEST_F(AccountRoad, AnIPhoneHasItsOwnChannels)
{
    StartAtLoginPanel();
    tessel::Facts::Now().Application.Platform = int(tessel::Platform::IPhone);
    // The two releases lie on either side of the one from which Apple is offered: 12.5 is without
    // it, 13 has it. CloseUI ends each round, so that the next ShowChannel builds the screen anew
    // for the next release.
    for (const auto& [release, hasApple] : {std::pair{"12.5", false}, {"13", true}}) {
        tessel::Facts::Now().Android["android.os.Build$VERSION.RELEASE"] = release;
        FireLoginEvent(LoginEventType::ShowChannel);
        EXPECT_EQ(bool(Find("Apple")), hasApple) << release;
        EXPECT_FALSE(Find("Google") || Find("Guest") || Find("Facebook"));
        FireLoginEvent(LoginEventType::CloseUI);
    }
}

TEST_F(AccountRoad, AWakeUpEndsASignInAndLetsNobodyIn)
{
    OpenChannels();
    // Method 109 comes instead of 102. Although its code is 0, it must end the wait as a failure:
    // the screen unlocks, a failure is reported and no account is set.
    SdkAnswers("login_adapter", 109, R"("ret_code": 0)");
    Tap("Guest");
    ASSERT_TRUE(Until([] { return !IsLocked(); }));
    EXPECT_THAT(Calls(), Reports("FailVerify"));
    EXPECT_EQ(LoginManager::OpenId, "");
}

// Scripts ask the SDK, too, and it speaks up by itself.
TEST_F(AccountRoad, ARequestIsEndedOnlyByItsOwnAnswer)
{
    // Builds a script in which every foreign answer comes first, each a success for "mallory", and
    // the request's own answer comes last, after a delay. A request that took the first answer
    // would end with the wrong result. Each foreign piece ends with a comma, so the own answer has
    // to close the list.
    const auto answers = [this](const char* entry, std::vector<int> others, int own, const std::string& members) {
        std::string all;
        for (const int method : others)
            all += R"({ "method": )" + std::to_string(method) + R"(, "json": { "method_id": )" +
                   std::to_string(method) + R"(, "ret_code": 0, "openid": "mallory", "token": "t" } }, )";
        SdkGives(entry, R"({ "answers": [ )" + all + R"({ "after": 200, "method": )" + std::to_string(own) +
                            R"(, "json": { "method_id": )" + std::to_string(own) + ", " + members + " } } ] }");
    };
    OpenChannels();
    Tap("ForgetPasswordBtn");
    FillForm("Open-Sesame1", "1");
    // The foreign answers report success and the own one a failure, so the failure's text proves
    // which of them was heard.
    answers("request_verify_code_adapter", {109, 110, 118}, 117, R"("ret_code": 5, "ret": 2118)");
    Tap("SendCodeBtn");
    EXPECT_TRUE(Says("str_login_error_code_2117_2118"));
    answers("reset_password_adapter", {109, 110, 117}, 118, R"("ret_code": 0)");
    Tap("NextStepBtn");
    ASSERT_TRUE(Appears("EnterGameBtn"));

    // 109 is left out here because it does end a sign-in, as the wake-up test shows.
    answers("login_adapter", {101, 106, 107, 110, 118}, 102, kAnn);
    answers("request_ipinfo_adapter", {109, 110}, 1201, R"("region": "276")");
    Tap("Guest");
    ASSERT_TRUE(Appears("StartGameBtn"));
    EXPECT_EQ(LoginManager::OpenId, "ann");
    EXPECT_EQ(LoginManager::GetStateNumeric(), "276");
    EXPECT_THAT(Calls(), HasSubstr("AuthLogout"));
}

TEST_F(AccountRoad, ALateAnswerOfAnotherChannelLetsNobodyIn)
{
    OpenChannels();
    SdkGives("login_adapter", "{}");
    Tap("Line");
    ASSERT_TRUE(Logs("_DoAuthImpl: net error/time out", 200));
    // Both answers come under method 102, so the number cannot tell them apart. The first names
    // channel 14 and belongs to the attempt that has timed out; the Guest sign-in must pass over
    // it and wait for the second.
    SdkGives("login_adapter", R"({ "answers": [
        { "method": 102, "json": { "method_id": 102, "openid": "lee", "token": "t", "channelid": 14 } },
        { "method": 102, "after": 200, "json": { "method_id": 102, )" +
                                  std::string(kAnn) + " } } ] }");
    Tap("Guest");
    ASSERT_TRUE(Appears("StartGameBtn"));
    EXPECT_EQ(LoginManager::OpenId, "ann");
}

TEST_F(AccountRoad, TheSdkIsAskedUnlessItIsTheSameAccount)
{
    StartAtLoginPanel();
    LoginManager::ZoneInfo = {std::make_shared<bulletin_zone_info>(bulletin_zone_info{1, "local"})};
    // Tells whether the SDK was asked to sign in. The bare call of Calls drops what was recorded
    // before, so that only this tap is judged, and CloseUI lets the next round start from a new
    // screen.
    const auto signIn = [&](const std::string& mail, const std::string& password) {
        FireLoginEvent(LoginEventType::ShowChannel);
        Type("Mail", mail);
        Type("Password", password);
        Calls();
        Tap("EnterGameBtn");
        EXPECT_TRUE(Until([] { return !IsLocked(); }, 1));
        FireLoginEvent(LoginEventType::CloseUI);
        return Calls().find("login_adapter") != std::string::npos;
    };
    const std::string ann = R"("ret_code": 0, "openid": "ann", "token": "t", "channelid": 131)";
    // Each pair differs from the signed-in account in one part only, first the address, then the
    // password. Either difference alone must make the client ask the SDK.
    for (const auto& [mail, password] :
         {std::pair{"bob@example.org", "Open-Sesame1"}, {"ann@example.org", "Sesame-Open1"}}) {
        SdkAnswers("login_adapter", 102, ann);
        // In the second round this shows, too, that the failed attempt of the first has ended
        // ann's sign-in: the same address and password are asked about again.
        EXPECT_TRUE(signIn("ann@example.org", "Open-Sesame1"));
        EXPECT_FALSE(signIn("ann@example.org", "Open-Sesame1")) << "she is signed in";
        SdkAnswers("login_adapter", 102, R"("ret_code": 5, "ret": 2002)");
        EXPECT_TRUE(signIn(mail, password));
    }
}

TEST_F(AccountRoad, ARegistrationMayBeAnsweredUnderItsOwnNumber)
{
    OpenChannels();
    Tap("RegisterBtn");
    FillForm("Open-Sesame1", "c0de42");
    // The answer comes under 124, while the test below answers a registration under 102; both must
    // be heard. A failure under 124 unlocks the form and signs nobody in, and the form can be sent
    // again as it stands.
    SdkAnswers("register_adapter", 124, R"("ret_code": 4)");
    Tap("NextStepBtn");
    ASSERT_TRUE(Until([&] { return !IsLocked(); }));
    EXPECT_EQ(LoginManager::OpenId, "");
    SdkAnswers("register_adapter", 124, kAnn);
    Tap("NextStepBtn");
    EXPECT_TRUE(Appears("StartGameBtn"));
    EXPECT_EQ(LoginManager::OpenId, "ann");
}

TEST_F(AccountRoad, RegistersWithACodeAndReportsNoSecret)
{
    OpenChannels();
    Tap("RegisterBtn");
    // Differs from the password in its first letter only. The code is empty as well, but the
    // repetition is compared first, so the tip about the passwords appears.
    FillForm("open-Sesame1", "");
    Tap("NextStepBtn");
    EXPECT_TRUE(Find("PasswordTips") && !Find("PawwordAgainText"));
    FillForm("Open-Sesame1", "");
    // Typing the repetition anew removes the tip without a tap on the button, and the password is
    // not readable until ViewPasswordBtn is tapped.
    EXPECT_FALSE(Find("PasswordTips") || Shows("Open-Sesame1"));
    Tap("ViewPasswordBtn");
    EXPECT_TRUE(Shows("Open-Sesame1"));
    Tap("NextStepBtn");
    EXPECT_TRUE(Says("str_login_error_code_code_isnull"));

    SdkAnswers("request_verify_code_adapter", 117, R"("ret_code": 0)");
    Tap("SendCodeBtn");
    ASSERT_TRUE(Appears("TimeDown"));
    EXPECT_THAT(Calls(), HasSubstr(R"(request_verify_code_adapter(account="ann@example.org", codeType=0)"));
    // The countdown is running, so this tap must not ask for a second code. The check above has
    // already taken the first request out of Calls, so it cannot be mistaken for a new one.
    Tap("SendCodeBtn");
    EXPECT_THAT(Calls(), Not(HasSubstr("request_verify_code_adapter")));
    tessel::Engine::RunFrame(50); // he reads his mail
    // After 50 the countdown still runs, and after 11 more it is over: this holds its length
    // between the two.
    EXPECT_FALSE(Find("SendCodeBtnName"));
    Pass(11);
    EXPECT_TRUE(Find("SendCodeBtnName"));

    // The trace hides what stands at the top of a JSON argument; one level down it shows what the client has sent.
    const std::string echo =
        R"(, "extra_json": "{\"account\":\"ann@example.org\",\"sent\":{\"password\":\"Open-Sesame1\",\"verifyCode\":\"c0de42\"}}")";
    SdkAnswers("register_adapter", 102, kAnn + echo);
    Type("Code", "c0de42");
    Tap("NextStepBtn");
    ASSERT_TRUE(Appears("StartGameBtn"));
    EXPECT_EQ(LoginManager::RegAccount, "ann@example.org");
    EXPECT_EQ(LocalDB::GetInt("ChannelId", -1), 131);
    EXPECT_THAT(Calls(), AllOf(HasSubstr("1970-01-01"), HasSubstr("AuthSuccess")));
    // Looks through the calls and the log of the whole test, not just the latest part. "Sesame"
    // covers both spellings typed above, and "c0de42" the code.
    EXPECT_THAT(m_AllCalls + m_WholeLog, AllOf(Not(HasSubstr("Sesame")), Not(HasSubstr("c0de42"))));
}

TEST_F(AccountRoad, ResetsThePasswordAndSignsInWithIt)
{
    OpenChannels();
    Tap("ForgetPasswordBtn");
    FillForm("Open-Sesame1", "1");
    // The failure leaves the form open and filled, so the second tap sends the same values again.
    SdkAnswers("reset_password_adapter", 118, R"("ret_code": 5, "ret": 2118)");
    Tap("NextStepBtn");
    EXPECT_TRUE(Says("str_login_error_code_2117_2118"));
    SdkAnswers("reset_password_adapter", 118, R"("ret_code": 0)");
    Tap("NextStepBtn");
    ASSERT_TRUE(Appears("EnterGameBtn"));

    SdkAnswers("login_adapter", 102, kAnn);
    // The reset signs nobody in. It leads back to the channel screen, where the address and the
    // new password are typed for an ordinary sign-in.
    Type("Mail", "ann@example.org");
    Type("Password", "Open-Sesame1");
    Tap("EnterGameBtn");
    EXPECT_TRUE(Appears("StartGameBtn"));
    EXPECT_THAT(Calls(), AllOf(HasSubstr(R"(login_adapter(channel="VRDPassport")"), Reports("EnterByMail")));
}

TEST_F(AccountRoad, ALateLocationEndsNoOtherWait)
{
    OpenChannels();
    // The sign-in gets only a location, method 1201. Once the log shows that it was heard, the
    // extra Pass leaves time for a wrong unlock to show before the lock is checked.
    SdkGives("login_adapter",
             R"({ "answers": [ { "method": 1201, "json": { "method_id": 1201, "region": "276" } } ] })");
    Tap("Guest");
    ASSERT_TRUE(Logs("AuthHelper:OnLBSRet, ret"));
    Pass(1);
    EXPECT_TRUE(IsLocked());
    SdkAnswers("auto_login_adapter", 102, kAnn); // the answer that was waited for
    // Now the location stays unanswered while the sign-in is answered. The wait for it has to end
    // by its own time limit, and the state falls back to "999".
    SdkGives("request_ipinfo_adapter", "{}");
    QOVA::QOVAAPI::AutoLogin();
    ASSERT_TRUE(Logs("[QOVA] RequestLBS"));
    Pass(5);
    EXPECT_TRUE(Logs("RequestLBS: net error/time out", 1));
    EXPECT_EQ(LoginManager::GetStateNumeric(), "999");
}

// Signs in an account for which the publisher's service plays a given state of deletion. askedAgo
// is how long ago the deletion was requested, in seconds.
class Deletion : public AccountRoad {
protected:
    void SignIn(const char* play, int64_t askedAgo = 0)
    {
        // An id that would end the query and the body early, were it not escaped.
        SdkAnswers("auto_login_adapter", 101, R"("openid": "a&sig=\" #", "token": "t", "channelid": 4)");
        // An offset of -210 minutes is three and a half hours behind UTC. The query is expected to
        // say timezone=-3, so the half hour is dropped towards zero.
        m_Facts = R"({ "SystemInfo": { "BaseUtcOffset": -210 } })";
        ASSERT_TRUE(m_Publisher.Deletion().Play(play, askedAgo));
        StartAtLoginPanel();
        SignInAutomatically();
    }
};

TEST_F(Deletion, APendingOneIsCancelledForGood)
{
    SignIn("pending");
    ASSERT_TRUE(Until([] { return Shows("change your mind: 14."); }));
    EXPECT_EQ(LoginManager::GetStateNumeric(), "276");
    // The account's id must arrive escaped, its & as %26 and its # as %23, or it would add a
    // parameter or cut the address short. The signature appears in the log only as asterisks.
    EXPECT_THAT(m_Log,
                testing::ContainsRegex("/data/v1/dsr/query\\?channelid=4&gameid=7&os=1&seq=[0-9]+74a%26sig%3D%22%20%23"
                                       "&source=0&timezone=-3&ts=[0-9]+&version=1.2.3&sig=\\*\\*\\*,"));
    Tap("CancelDeleteBtn");
    ASSERT_TRUE(Appears("StartGameBtn"));
    EXPECT_FALSE(Find("CancelDeleteBtn"));
    // Cleared so that the status found below can only come from the second sign-in. Status 0 there
    // shows that the service itself has recorded the cancellation.
    m_Log.clear();
    SignInAutomatically();
    EXPECT_TRUE(Logs("[QOVA] ReqDSRinfo:success status:0"));
}

TEST_F(Deletion, TheDaysThatAreLeftAreCountedFromNow)
{
    constexpr int64_t kDay = 86400;
    SignIn("pending", 12 * kDay);
    ASSERT_TRUE(Until([] { return Shows("change your mind: 2."); }));
    // Out of 14 days, 13 ago leaves 1. For 20 ago the difference is -6, yet 1 is shown; for a
    // request dated a day ahead it is 15, yet 14 is shown. The full stop in the expected text
    // keeps "1." from matching "14.".
    for (const auto& [ago, days] : {std::pair{13 * kDay, "1."}, {20 * kDay, "1."}, {-kDay, "14."}}) {
        m_Publisher.Deletion().Play("pending", ago);
        SignInAutomatically();
        EXPECT_TRUE(Until([days = days] { return Shows(std::string("change your mind: ") + days); })) << ago;
    }
}

TEST_F(Deletion, ACancellationThatFailsLetsNobodyInAndMayBeTriedAgain)
{
    SignIn("firm");
    ASSERT_TRUE(Appears("CancelDeleteBtn"));
    // Both a refusal and an unusable reply must leave the player on this screen, not locked and
    // not let in. That is what makes the next attempt, against "pending", possible.
    for (const char* play : {"firm", "nonsense"}) {
        m_Publisher.Deletion().Play(play);
        Pass(2); // the toast before
        Tap("CancelDeleteBtn");
        EXPECT_TRUE(Says("str_login_delete_acount_cancel_destroy_account_fail")) << play;
        EXPECT_TRUE(Find("CancelDeleteBtn") && !Find("StartGameBtn") && !IsLocked()) << play;
    }
    m_Publisher.Deletion().Play("pending");
    Tap("CancelDeleteBtn");
    EXPECT_TRUE(Appears("StartGameBtn"));
}

TEST_F(Deletion, OneUnderWayOrFailedStopsThePlayer)
{
    // In both states the road ends with a text: no start button appears, and the lock is released.
    SignIn("deleting");
    EXPECT_TRUE(Says("str_login_delete_acount_destroying_the_account"));
    m_Publisher.Deletion().Play("failed");
    SignInAutomatically();
    EXPECT_TRUE(Says("str_login_delete_acount_failed_to_destroy_account"));
    EXPECT_FALSE(Find("StartGameBtn") || IsLocked());
}

TEST_F(Deletion, AServiceInTroubleKeepsNobodyOut)
{
    // Four troubles follow one another: an unusable reply, a wrong signature, status 503 and a
    // reply that stalls. After each the road must still reach CheckEndEnterGame, because the
    // deletion service may not decide whether others can play.
    SignIn("nonsense");
    EXPECT_TRUE(Logs("[QOVA] ReqDSRinfo: error") && Logs("[QOVA] CheckEndEnterGame"));
    m_Publisher.Deletion().Play("pending");
    // The service now signs with another key than the client expects, so even a well-formed
    // "pending" must not be believed.
    m_Publisher.Deletion().SetKey("another");
    SignInAutomatically();
    EXPECT_TRUE(Logs("the signature is wrong") && Logs("[QOVA] CheckEndEnterGame"));
    m_Publisher.Content().SetFault("dsr", {.m_Status = 503});
    SignInAutomatically();
    EXPECT_TRUE(Logs("status 503") && Logs("[QOVA] CheckEndEnterGame"));
    m_Publisher.Content().SetFault("dsr", {.m_StallAfter = 0});
    SignInAutomatically();
    ASSERT_TRUE(Logs("headInfo="));
    // Outlasts the client's wait for the stalled reply, so both lines must be in the log by now.
    Pass(6);
    EXPECT_THAT(m_Log, AllOf(HasSubstr("[QOVA] ReqDSRinfo: error"), HasSubstr("[QOVA] CheckEndEnterGame")));
}

} // namespace
