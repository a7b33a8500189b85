// LoginManager: from the player's region, over the agreements that it demands, to age and the consent of a parent.
// Every branch ends in the start panel, in a screen that asks for more, or in a toast.
#include "engine/data/text.h"
#include "src/app/app_config.h"
#include "src/app/local_db.h"
#include "src/base/log/log_wrapper.h"
#include "src/login/account/extra_json.h"
#include "src/login/login_key_name.h"
#include "src/login/login_manager.h"
#include "src/login/login_report.h"
#include "src/login/login_road.h"
#include "src/login/ui_login_controller.h"
#include "src/sdk/modules/qova_api.h"

using namespace QOVA;
using tessel::Format;

namespace {

// As the SDK numbers them.
enum class Certificate : int32_t { None = 0, Self = 1, Mail = 3 };
enum class ParentConsent : int32_t { Refused = -1, NotAsked = 0, Given = 1, MailPending = 10, CardFailed = 11 };

// Answers are stored per account, so another account on the same device is asked anew. OpenId must
// be set before any of these keys is read or written.
std::string AccountKey(const char* name)
{
    return name + LoginManager::OpenId;
}

std::string StoredRegion()
{
    return LocalDB::GetString(AccountKey(LoginKeyName::StateRegion), "");
}

// Missing, unreadable and negative times all count as 0. As no result is below 0, the difference
// of two of them cannot overflow.
int64_t SecondsOf(const Text& time)
{
    return std::max<int64_t>(0, tessel::ToNumber<int64_t>(time.value_or("")).value_or(0));
}

// Takes the result by value: the secrets are removed from the copy, and the caller's handler still
// sees the original ExtraJson.
void LogResult(const char* call, QOVAComplianceResult result)
{
    result.ExtraJson = ExtraJson::WithoutSecrets(result.ExtraJson.value_or(""));
    LogWrapper::LogInfo(Format("[QOVA] {0}:{1}", call, result.ToJsonString()));
}

void ShowErrorCodeTipUI(const QOVABaseResult& result)
{
    FireLoginEvent(LoginEventArgs(
        LoginEventType::ShowToastError,
        Format("ecode:{0} {1} {2}", result.RetCode, result.RetMsg.value_or(""), result.ThirdMsg.value_or(""))));
}

// Only raises the event; the SDK is asked in QueryUserStatus, and its answer comes back through
// OnComplianceResultEvent to handleQueryUserInfo.
void QueryUserStatusLock()
{
    FireLoginEvent(LoginEventType::QueryUserLock);
}

void ShowStartButton()
{
    LoginRoad::Begin(LoginStep::Start);
}

// Set by SendSetAdulthood and cleared when the SDK answers, so that a failed answer takes back
// exactly that claim.
bool s_ClaimsAdulthood = false; // the player says so; the SDK has not answered

void EEAOrQuery(const std::string& regNum)
{
    const auto region = LoginManager::StateTable().Get(regNum);
    if (!region)
        return LogWrapper::LogError("[QOVA] EEAOrQuery  StateTable.Get(" + regNum + ") == null");
    // The profile goes out before both branches, so the SDK has the account and region before it
    // is told of the EU agreement or asked for the user's status.
    LoginManager::ComplianceProfile();
    if (region->EEA && LocalDB::GetInt(AccountKey(LoginKeyName::EuAgree), 0) == 0) {
        LogWrapper::LogInfo("[QOVA] EEAOrQuery 1");
        LoginManager::OpenEEAUI();
    } else {
        LogWrapper::LogInfo("[QOVA] EEAOrQuery 2");
        QueryUserStatusLock();
    }
}

// With HMT_GV the player goes straight to the start step, without agreements, profile or age
// query. Korea's own agreement comes first; AgreeKorea then joins the common path at EEAOrQuery.
void CheckEEA(const std::string& regNum)
{
    if (AppConfig::GameVersion() == AppConfig::HMT_GV)
        ShowStartButton();
    else if (regNum == StateRegionStringTable::Korea && LocalDB::GetInt(AccountKey(LoginKeyName::Korea), 0) == 0)
        LoginManager::OpenKoreaUI();
    else
        EEAOrQuery(regNum);
}

// The stored flag becomes 1 only when the SDK reports success; until then EEAOrQuery opens the
// agreement again. A failure sends it once more, and that answer returns here. With EEARetryCount
// at 3 and EEACount at 0, three failures lead to another attempt and the fourth is only logged.
void EEAAgreeRet(bool isSuc)
{
    LogWrapper::LogInfo(Format("[QOVA] EEAAgreeRet {0}", isSuc));
    if (isSuc) {
        LocalDB::SetInt(AccountKey(LoginKeyName::EuAgree), 1);
        QueryUserStatusLock();
    } else if (LoginManager::EEACount < LoginManager::EEARetryCount) {
        ++LoginManager::EEACount;
        LoginManager::SendEEAAgree(true);
    } else {
        LogWrapper::LogError("[QOVA] EEAAgreeRet：EEACount >= EEARetryCount");
    }
}

void SendMailRet(bool isSuc)
{
    FireLoginToast(isSuc ? "str_login_parents_mail_secc" : "str_login_parents_mail_fail");
    // The mail screen was closed when the answer arrived, so after a failure it has to be opened
    // again.
    if (!isSuc)
        LoginManager::OpenMailUI(false);
}

// Chooses how a parent proves consent. The case None is reached from handleCommitBirthday alone,
// since handleQueryUserInfo already treats None as adult and never gets to HandleMinor with it.
void handleAuthType(int32_t aType)
{
    switch (Certificate(aType)) {
    case Certificate::None:
        return ShowStartButton();
    case Certificate::Self:
        return LoginManager::OpenSelfAuthUI();
    case Certificate::Mail:
        return LoginManager::OpenMailUI(false);
    }
}

// Called once the age is known and is not adult; the parent's consent then decides the next
// screen.
void HandleMinor(const QOVAComplianceResult& result)
{
    switch (ParentConsent(result.ParentCertificateStatus)) {
    case ParentConsent::NotAsked:
        return LoginManager::OpenAgeUI();
    case ParentConsent::Given:
        // Consent lasts until its expiration, exclusive: with TS 1000 and AdultStatusExpiration
        // 1500 the player may start, with TS 1500 the adulthood screen opens. A missing expiration
        // counts as 0 and so as run out.
        if (SecondsOf(result.TS) < SecondsOf(result.AdultStatusExpiration))
            return ShowStartButton();
        return LoginManager::OpenAdulthoodUI();
    case ParentConsent::MailPending:
        return LoginManager::OpenMailUI(true);
    case ParentConsent::Refused:
        // A refusal holds for a time: an expiration of 5000 and a TS of 1400 leave 3600 seconds to
        // show. At 0 or less the parent may be asked again. The cap keeps a far-off expiration
        // from overflowing the screen's 32-bit number.
        if (const int64_t left = SecondsOf(result.ParentCertificateStatusExpiration) - SecondsOf(result.TS); left > 0)
            return LoginManager::OpenDenyTipUI(int32_t(std::min<int64_t>(left, INT32_MAX)));
        return handleAuthType(result.CertificateType);
    // CardFailed ends here too, as does a number that the enum does not know.
    default:
        return ShowErrorCodeTipUI(result);
    }
}

void handleQueryUserInfo(const QOVAComplianceResult& result)
{
    LogResult("QueryUserStatus", result);
    if (result.RetCode != QOVAErrorCode::SUCCESS)
        return ShowErrorCodeTipUI(result);
    const auto age = ComplianceAgeStatus(result.AdultStatus);
    // An account from which no certificate is demanded counts as adult, whatever its age status
    // says. This test must come before the one for UnKnown, or such a player would be asked for an
    // age.
    LoginManager::IsAdult =
        age == ComplianceAgeStatus::Adult || Certificate(result.CertificateType) == Certificate::None;
    if (LoginManager::IsAdult)
        ShowStartButton();
    else if (age == ComplianceAgeStatus::UnKnown)
        LoginManager::OpenAgeUI();
    else
        HandleMinor(result);
}

void handleCommitBirthday(const QOVAComplianceResult& result)
{
    LogResult("CommitBirthday", result);
    if (result.RetCode != QOVAErrorCode::SUCCESS) {
        // The age screen was closed when the answer arrived; it opens again before the toast, so
        // the player can enter the date once more.
        LoginManager::OpenAgeUI();
        return ShowErrorCodeTipUI(result);
    }
    const auto age = ComplianceAgeStatus(result.AdultStatus);
    const auto consent = ParentConsent(result.ParentCertificateStatus);
    // Unlike in handleQueryUserInfo, the age alone decides here. A minor without need of a
    // certificate still gets to the start step through handleAuthType, but with IsAdult false.
    LoginManager::IsAdult = age == ComplianceAgeStatus::Adult;
    if (LoginManager::IsAdult) {
        ShowStartButton();
    } else if (age == ComplianceAgeStatus::BelowGrade) {
        LoginManager::OpenAgeLowUI();
    } else if (age == ComplianceAgeStatus::UnKnown) {
        // The birthday has just been given, so an unknown age is an error here, not a reason to
        // ask again as in handleQueryUserInfo.
        ShowErrorCodeTipUI(result);
    } else if (consent == ParentConsent::Given) {
        LoginManager::OpenCreditCardUI();
    } else if (consent == ParentConsent::CardFailed) {
        LoginManager::OpenCreditCardFailUI();
    } else {
        handleAuthType(result.CertificateType);
    }
}

} // namespace

// Built on first use and kept, so the reference stays good for later callers.
const StateRegionStringTable& LoginManager::StateTable()
{
    return s_StateTable ? *s_StateTable : s_StateTable.emplace();
}

// Null means either that no region is stored or that the stored code is not in the table. IsEEA
// tells the two apart and logs the second.
std::shared_ptr<StateRegionInfo> LoginManager::GetStateRegionInfo()
{
    const std::string code = StoredRegion();
    return code.empty() ? nullptr : StateTable().Get(code);
}

std::string LoginManager::GetStateNumeric()
{
    return LBSInfo ? LBSInfo->Numeric : "";
}

bool LoginManager::IsEEA()
{
    const auto region = GetStateRegionInfo();
    if (!region && !StoredRegion().empty())
        LogWrapper::LogError("[QOVA] IsEEA  StateTable.Get(" + StoredRegion() + ") == null");
    return region && region->EEA;
}

// A stored region wins. If there is only one to choose, it is taken without asking, and
// SetStateRegion stores it, so the next check finds it.
void LoginManager::CheckStateRegion()
{
    const std::string code = StoredRegion();
    LogWrapper::LogInfo("[QOVA] CheckStateRegion id:" + code);
    if (!code.empty())
        CheckEEA(code);
    else if (GetStateRegionList().size() == 1)
        SetStateRegion(GetStateRegionList().front()->Numeric);
    else
        OpenRegionUI();
}

void LoginManager::SetStateRegion(const std::string& regNum)
{
    LogWrapper::LogInfo("[QOVA] SetStateRegion: StateRegion" + OpenId + "  " + regNum);
    // Must be stored before CheckEEA: ComplianceProfile reads the region back from LocalDB and
    // would otherwise send the old one or none.
    LocalDB::SetString(AccountKey(LoginKeyName::StateRegion), regNum);
    CheckEEA(regNum);
}

void LoginManager::AgreeKorea()
{
    LogWrapper::LogInfo("[QOVA] AgreeKorea: Korea" + OpenId);
    // Stored before going on, so that CheckEEA does not open Korea's agreement again at the next
    // sign-in.
    LocalDB::SetInt(AccountKey(LoginKeyName::Korea), 1);
    EEAOrQuery(StateRegionStringTable::Korea);
}

void LoginManager::ComplianceProfile()
{
    IsAdult = false; // until the SDK says so
    const std::string gameId = AppConfig::GameID(), region = StoredRegion();
    // The token goes to the SDK but is left out of the log line below.
    QOVAAPI::ComplianceSetUserProfile(gameId, OpenId, Token, ChannelId, region);
    LogWrapper::LogInfo("[QOVA] ComplianceProfile:", gameId, OpenId, ChannelId, region);
}

void LoginManager::SendEEAAgree(bool isAgree)
{
    LogWrapper::LogInfo(Format("[QOVA] SendEEAAgree: {0}", isAgree));
    QOVAAPI::ComplianceSetEUAgreeStatus(isAgree ? ComplianceAgreeStatus::Agree : ComplianceAgreeStatus::Deny);
}

void LoginManager::QueryUserStatus()
{
    LogWrapper::LogInfo("[QOVA] QueryUserStatus");
    QOVAAPI::ComplianceQueryUserStatus();
}

void LoginManager::OpenMailUI(bool isAuthIng)
{
    FireLoginEvent(isAuthIng ? LoginEventType::ShowAuthingMail : LoginEventType::ShowAuthMail);
}

void LoginManager::OpenSelfAuthUI()
{
    ReportLogin("ParentProcessSelf");
    FireLoginEvent(LoginEventType::ShowSelfAuth);
}

void LoginManager::ComplianceCommitBirthday(const std::string& birthday)
{
    LogWrapper::LogInfo("[QOVA] ComplianceCommitBirthday " + birthday);
    QOVAAPI::ComplianceCommitBirthday(birthday);
}

// Does not wait for the SDK: the claim counts at once and the start step begins. Both flags are
// set before the call, so even an immediate answer finds them. If the SDK then reports a failure,
// OnComplianceResultEvent sets IsAdult back to false.
void LoginManager::SendSetAdulthood(bool isV)
{
    LogWrapper::LogInfo(Format("[QOVA] SendSetAdulthood {0}", isV));
    IsAdult = s_ClaimsAdulthood = isV;
    QOVAAPI::ComplianceSetAdulthood(isV ? ComplianceAgeStatus::Adult : ComplianceAgeStatus::Minor);
    ReportLogin("Adult", {isV ? "True" : "False"});
    ShowStartButton();
}

void LoginManager::ComplianceSendEmail(const std::string& email, const std::string& userName)
{
    LogWrapper::LogInfo("[QOVA] ComplianceSendEmail " + email + "  " + userName);
    QOVAAPI::ComplianceSendEmail(email, userName);
}

void LoginManager::SetSelfAtuh(bool isV)
{
    LogWrapper::LogInfo(Format("[QOVA] SetSelfAtuh {0}", isV));
    ReportLogin(isV ? "PassParentProcessSelf" : "FailParentProcessSelf");
    // A failed check is only reported: the SDK is told nothing and the start step does not begin.
    if (!isV)
        return;
    QOVAAPI::ComplianceSetParentCertificateStatus(ComplianceParentCertificateStatus::Agree);
    ShowStartButton();
}

// Sends each of the SDK's compliance answers to its handler by method id. The pointer must not be
// null. Methods without a case, such as the setting of the parent's certificate in SetSelfAtuh,
// are passed over silently.
void LoginManager::OnComplianceResultEvent(std::shared_ptr<QOVAComplianceResult> complianceRet)
{
    const QOVAComplianceResult& result = *complianceRet;
    const bool isSuc = result.RetCode == QOVAErrorCode::SUCCESS;
    switch (QOVAMethodID(result.MethodId)) {
    // Nobody waits for these two: the player has gone on.
    case QOVAMethodID::QOVA_COMPLIANCE_SET_USER_PROFILE:
        return LogResult("SetUserProfile", result);
    case QOVAMethodID::QOVA_COMPLIANCE_SET_ADULTHOOD:
        // The exchange clears the claim on success as well, so a later failure cannot undo it.
        // After a claim to be a minor the flag is false, and IsAdult stays as it is.
        if (std::exchange(s_ClaimsAdulthood, false) && !isSuc)
            IsAdult = false;
        return LogResult("SetAdulthood", result);

    case QOVAMethodID::QOVA_COMPLIANCE_QUERY_USER_STATUS:
        // Closing comes before the handler here and in the cases below, since the handler may open
        // the next screen, which a later CloseUI would close again.
        FireLoginEvent(LoginEventType::CloseUI);
        return handleQueryUserInfo(result);
    case QOVAMethodID::QOVA_COMPLIANCE_SET_EU_AGREE_STATUS:
        FireLoginEvent(LoginEventType::CloseUI);
        LogResult("SetEUAgreeStatus", result);
        return EEAAgreeRet(isSuc);
    case QOVAMethodID::QOVA_COMPLIANCE_SEND_EMAIL:
        FireLoginEvent(LoginEventType::CloseUI);
        LogResult("SendEmail", result);
        return SendMailRet(isSuc);
    case QOVAMethodID::QOVA_COMPLIANCE_COMMIT_BIRTHDAY:
        FireLoginEvent(LoginEventType::CloseUI);
        return handleCommitBirthday(result);
    default:
        return;
    }
}
