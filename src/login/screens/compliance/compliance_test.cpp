// Region, agreements, age and parents, as a game would wire them.
#include "engine/ui/widgets/dropdown.h"
#include "src/login/login_test_base.h"
#include "src/sdk/modules/qova_api.h"

#include <algorithm>

using testing::HasSubstr, testing::Not;

namespace {

// Connects the login code to the SDK's compliance results for the length of one test. The
// destructor removes the same function that the constructor added, so that it does not answer a
// second time in the next test.
class Compliance : public LoginTest {
protected:
    Compliance() { QOVA::QOVAAPI::AddComplianceResultObserver(LoginManager::OnComplianceResultEvent); }
    ~Compliance() override { QOVA::QOVAAPI::RemoveComplianceResultObserver(LoginManager::OnComplianceResultEvent); }

    // Brings the player "ann" to the list of regions, with her network address placed in
    // `located`, and confirms what is offered. The id is set first because the choice is stored
    // under "StateRegion" plus that id. A failing ASSERT in here leaves this helper but not the
    // test that called it.
    void ChooseRegion(const char* located)
    {
        StartAtLoginPanel();
        LoginManager::OpenId = "ann";
        LoginManager::LBSInfo = LoginManager::StateTable().Get(located);
        LoginManager::CheckStateRegion();
        Pass(1);
        ASSERT_TRUE(Find("Selected"));
        // A row outside the view can still be found by name, so the centre of its mark is tested
        // for a hit as well.
        const auto hits = tessel::EventSystem::HitsAt(CentreOf(Find("Selected")));
        EXPECT_TRUE(std::ranges::any_of(hits, [](auto& hit) { return hit.m_Object == Find("Selected"); }))
            << "it is not scrolled into view";
        // No row was tapped, so what gets stored below is the region chosen in advance.
        Tap("ConfirmBtn");
        EXPECT_EQ(LocalDB::GetString("StateRegionann", ""), located);
    }
};

TEST_F(Compliance, AMinorInTheEeaAgreesTellsTheBirthdayAndAsksAParent)
{
    SdkAnswers("set_eu_agree_status_adapter", 904, R"("ret_code": 0)");
    // Each answer is laid down before the step that will ask for it.
    SdkAnswers("query_user_status_adapter", 902, R"("certificate_type": 3)");
    SdkAnswers("commit_birthday_adapter", 906, R"("adult_check_status": -1, "certificate_type": 3)");
    ChooseRegion("724");
    EXPECT_THAT(Calls(), HasSubstr(R"(set_user_profile_adapter(gameid="7", openid="ann")"));
    Tap("YesBtn");
    ASSERT_TRUE(Appears("Year"));
    EXPECT_EQ(LocalDB::GetInt("EuAgreeann", 0), 1);

    auto *year = Find("Year")->Get<tessel::Dropdown>(), *day = Find("Day")->Get<tessel::Dropdown>();
    // The lists take positions that count from 0: 105 stands for 2015, and 30 for the 31st.
    year->SetValue(2015 - 1910);
    day->SetValue(30);
    Tap("Month");
    Tap("Option 2");
    // February 2015 has no position 30, so the day falls back to the first of the list.
    EXPECT_EQ(day->GetOptions().Count(), 28);
    Tap("Year"); // opens at its choice
    Tap("Option 2016");
    EXPECT_EQ(day->GetOptions().Count(), 29);
    Tap("ConfirmBtn");
    // The longer list of the leap year keeps position 0, which is why the day is 01 and not 29 or
    // 31.
    EXPECT_THAT(Calls(), HasSubstr(R"(commit_birthday_adapter(birthday="2016-02-01"))"));

    ASSERT_TRUE(Appears("SendBtn"));
    Type("Mail", "mum@home");
    // This address does not pass the check, so no countdown starts and the corrected one can be
    // sent at once.
    Tap("SendBtn");
    EXPECT_TRUE(Says("str_login_error_code_register_mail_isnull"));
    Type("Mail", "mum@home.example");
    Tap("SendBtn");
    EXPECT_THAT(Calls(), HasSubstr(R"(send_email_adapter(email="mum@home.example")"));
    Tap("SendBtn");
    // Calls() gives what was recorded since it was last read. The earlier mail is therefore gone
    // from it, and the tap during the countdown has added none.
    EXPECT_THAT(Calls(), Not(HasSubstr("send_email_adapter")));
    // Outlasts the countdown of 60 seconds, after which the button sends again.
    for (int second = 0; second < 64; ++second)
        Pass(1);
    SdkAnswers("send_email_adapter", 905, R"("ret_code": 4)");
    Tap("SendBtn");
    EXPECT_TRUE(Says("str_login_parents_mail_fail"));
    EXPECT_FALSE(LoginManager::IsAdult);
}

TEST_F(Compliance, KoreaNeedsFourAgreementsThatCannotBeTakenBack)
{
    SdkAnswers("query_user_status_adapter", 902, R"("adult_check_status": 1, "certificate_type": 1)");
    ChooseRegion("410");
    // The two taps on "conclick2" cancel out, as that item is optional. "othclick2" is left for
    // later, so three of the four required marks show and "AgreedBtn" must still be there.
    for (const char* control : {"manYes", "volNo1", "conclick1", "conclick2", "conclick2", "othclick1"})
        Tap(control);
    EXPECT_TRUE(Find("AgreedBtn") && Find("volNoChoice1") && !Find("conYesChoice2"));
    Tap("volReview");
    // A tap on the open panel must not reach "ABC" behind it, which would close the panel.
    Tap("B");
    EXPECT_TRUE(Find("B") && !Find("A"));
    // Beside the panel the tap does reach "ABC", and the details close.
    tessel::PointerPlayer::Tap({100, 100});
    Tap("othclick2");
    // The mark already shows, so this tap brings up the warning. Its left button withdraws
    // nothing.
    Tap("conclick1");
    Tap("LeftBtn");
    EXPECT_TRUE(Find("conYesChoice1") && !Find("AgreedBtn"));
    Tap("ConfirmBtn");
    EXPECT_TRUE(Appears("StartGameBtn"));
    EXPECT_EQ(LocalDB::GetInt("Koreaann", 0), 1);
    EXPECT_TRUE(LoginManager::IsAdult);
}

// One tap starts it, and the repeats follow without the player. When the counter reaches 3, the
// agreement must be left unstored and the lock released.
TEST_F(Compliance, ARefusedAgreementIsSentThreeMoreTimes)
{
    SdkAnswers("set_eu_agree_status_adapter", 904, R"("ret_code": 4)");
    ChooseRegion("040");
    Tap("YesBtn");
    ASSERT_TRUE(Logs("EEACount >= EEARetryCount"));
    EXPECT_EQ(LoginManager::EEACount, 3);
    EXPECT_FALSE(LocalDB::HasKey("EuAgreeann") || IsLocked());
}

// Both answers carry an adult status of 1, yet neither may make the player an adult or bring up
// the start button.
TEST_F(Compliance, AnswersAboutProfileAndAdulthoodLetNobodyIn)
{
    SdkAnswers("set_user_profile_adapter", 901, R"("ret_code": 0, "adult_check_status": 1)", 2);
    SdkAnswers("set_adulthood_adapter", 903, R"("ret_code": 4, "adult_check_status": 1)");
    ChooseRegion("040");
    EXPECT_TRUE(Logs("[QOVA] SetUserProfile:"));
    EXPECT_TRUE(Find("YesBtn")) << "the agreement is gone before the player could answer";
    QOVA::QOVAAPI::ComplianceSetAdulthood(QOVA::ComplianceAgeStatus(1));
    EXPECT_TRUE(Logs("[QOVA] SetAdulthood:"));
    EXPECT_FALSE(LoginManager::IsAdult || Find("StartGameBtn") || IsLocked());
}

// The status query has settled that the player is an adult. Neither a later profile answer without
// a status nor a failed adulthood answer may undo that.
TEST_F(Compliance, AnAdultStaysOneWhateverElseIsAnswered)
{
    SdkAnswers("query_user_status_adapter", 902, R"("adult_check_status": 1, "certificate_type": 1)");
    ChooseRegion("392");
    ASSERT_TRUE(Appears("StartGameBtn"));
    EXPECT_TRUE(LoginManager::IsAdult);
    SdkAnswers("set_user_profile_adapter", 901, R"("ret_code": 0)");
    QOVA::QOVAAPI::ComplianceSetUserProfile("7", "ann", "t", 3, "392"); // answered late, or asked for by a script
    EXPECT_TRUE(Logs("[QOVA] SetUserProfile:"));
    SdkAnswers("set_adulthood_adapter", 903, R"("ret_code": 4)");
    QOVA::QOVAAPI::ComplianceSetAdulthood(QOVA::ComplianceAgeStatus::Adult);
    EXPECT_TRUE(Logs("[QOVA] SetAdulthood:"));
    EXPECT_TRUE(LoginManager::IsAdult);
}

TEST_F(Compliance, WhoSaysThatHeIsOfAgeIsAnAdultUnlessThatIsRefused)
{
    // 0 accepts the player's claim and 5 refuses it.
    for (const int refused : {0, 5}) {
        StartAtLoginPanel();
        SdkAnswers("query_user_status_adapter", 902,
                   R"("adult_check_status": -1, "certificate_type": 1, "parent_certificate_status": 1)");
        SdkGives("set_adulthood_adapter", "{}"); // its answer takes a while
        FireLoginEvent(LoginEventType::QueryUserLock);
        ASSERT_TRUE(Says("str_login_ask_adult_tips_des"));
        EXPECT_FALSE(LoginManager::IsAdult);
        Tap("RightBtn");
        // The claim counts from the tap on, before any answer has come.
        EXPECT_TRUE(LoginManager::IsAdult);
        FireLoginEvent(LoginEventType::ShowMinorUI);
        // Another call delivers the delayed answer: it reports under 903, the number that answers
        // to set_adulthood carry in the other tests.
        SdkAnswers("verify_credit_card_adapter", 903, R"("ret_code": )" + std::to_string(refused));
        QOVA::QOVAAPI::ComplianceVerifyCreditCard(); // and now it comes
        EXPECT_TRUE(Logs("[QOVA] SetAdulthood:"));
        EXPECT_EQ(LoginManager::IsAdult, !refused);
        // The dialog opened between the tap and the answer has to outlive that answer.
        EXPECT_TRUE(Find("UILoginTips.prefab")) << "nobody waited for that answer";
    }
}

TEST_F(Compliance, TheEditionWithoutAgreementsGoesFromTheRegionToAStartButtonThatWorks)
{
    m_Settings["GameVersion"] = "hmt";
    m_Facts = R"({ "Application": { "PackageId": "any.edition" } })";
    StartAtLoginPanel();
    FireLoginEvent(LoginEventType::ShowStateRegion);
    Tap("ConfirmBtn");
    Pass(1.1f);
    EXPECT_TRUE(Find("StartGameBtn"));
    EXPECT_FALSE(IsLocked());
}

TEST_F(Compliance, AnAnswerThatNeverComesLocksNobodyOut)
{
    // The lock must hold for 315 seconds and come off within the next 10. Single seconds are used
    // there so that the wait ends close to the release, while the message can still be seen.
    const auto expectGivesUp = [&] {
        Pass(315);
        EXPECT_TRUE(IsLocked());
        for (int second = 0; second < 10 && IsLocked(); ++second)
            Pass(1);
        ASSERT_FALSE(IsLocked());
        EXPECT_TRUE(Says("str_login_error_code_4"));
        EXPECT_FALSE(Find("StartGameBtn"));
    };
    // No answer to the status query has been laid down, so it stays open.
    ChooseRegion("392"); // the player's status
    expectGivesUp();
    FireLoginEvent(LoginEventType::ShowEEA);
    Tap("YesBtn"); // the agreement
    expectGivesUp();
}

TEST_F(Compliance, ABirthdayThatIsNeverAnsweredMayBeSentAgain)
{
    StartAtLoginPanel();
    FireLoginEvent(LoginEventType::ShowAge);
    // The first Calls() empties the record, so the second one shows what this tap alone has
    // caused.
    const auto isSent = [&] {
        Calls();
        Tap("ConfirmBtn");
        return Calls().find("commit_birthday_adapter") != std::string::npos;
    };
    EXPECT_TRUE(isSent());
    Pass(315);
    // The wait is still running after 315 seconds, so the guard refuses this tap; 5 seconds later
    // it has been lifted.
    EXPECT_FALSE(isSent());
    Pass(5);
    EXPECT_TRUE(Says("str_login_error_code_4"));
    EXPECT_TRUE(isSent());
    // The repeated sending has set the guard again.
    EXPECT_FALSE(isSent());
}

TEST_F(Compliance, TheStatusOfAMinorDecidesWhatComesNext)
{
    StartAtLoginPanel();
    // In the third case 201000 - 1000 leaves 200000 seconds, which is 2 whole days. In the fourth
    // the time is no number and no expiry is given, and the player is asked about the permission.
    // In the last the expiry equals the present time, which already counts as reached, so
    // adulthood is asked about; the left button denies it with -1. Cases that name no button leave
    // `button` and `call` null.
    const struct {
        const char *status, *shown, *button, *call;
    } cases[] = {
        {R"("ret_code": 5, "msg": "M")", "ecode:5  M"},
        {R"("parent_certificate_status": 10)", "has not answered", "RightBtn", "ParentProcessMail"},
        {R"("parent_certificate_status": -1, "ts": "1000", "parent_certificate_status_expiration": "201000")",
         "again: 2."},
        {R"("parent_certificate_status": -1, "ts": "soon")", "allowed you to play", "RightBtn",
         "set_parent_certificate_status_adapter(status=1)"},
        {R"("parent_certificate_status": 1, "ts": "9", "adult_check_status_expiration": "9")", "come of age", "LeftBtn",
         "set_adulthood_adapter(status=-1)"},
    };
    for (const auto& c : cases) {
        SdkAnswers("query_user_status_adapter", 902,
                   std::string(R"("adult_check_status": -1, "certificate_type": 1, )") + c.status);
        FireLoginEvent(LoginEventType::QueryUserLock);
        ASSERT_TRUE(Until([&] { return Shows(c.shown); })) << c.status;
        // Reports are recorded among the calls too: "ParentProcessMail" is what the mail screen
        // reports when it opens.
        if (c.button) {
            Tap(c.button);
            EXPECT_THAT(Calls(), HasSubstr(c.call));
        }
    }
}

} // namespace
