// The publisher's SDK for game code and scripts: every module's operations under one name. What stands here itself
// prepares its arguments first, or has another name than in its module.
//
//   for                                                          read
//   start, end, configuration                                    here
//   signing in, binding, own accounts, profiles, documents       qova_auth.h; with passwords and codes: here
//   events, crashes, sessions, funnels, the device's level       qova_analytics.h
//   age, parents' consent, regions                               here, as Compliance…; answers in qova_compliance.h
//   short and deep links, DNS, network tests, rewards, the notch qova_tools.h
//   permissions, the directory tree, location, extensions        qova_services.h
//   customer service; push; friends and groups; notices          qova_customer.h, qova_push.h, qova_friend.h,
//                                                                qova_notice.h
//   web pages                                                    qova_web_view.h
//
// An operation returns at once; its answer comes to those who registered with the module's Add…Observer. Every name
// that scripts may call stands in qova_api_description.cpp.
#pragma once
#include "src/sdk/adapter/text_map.h"
#include "src/sdk/modules/qova_analytics.h"
#include "src/sdk/modules/qova_auth.h"
#include "src/sdk/modules/qova_compliance.h"
#include "src/sdk/modules/qova_customer.h"
#include "src/sdk/modules/qova_friend.h"
#include "src/sdk/modules/qova_notice.h"
#include "src/sdk/modules/qova_push.h"
#include "src/sdk/modules/qova_sdk.h"
#include "src/sdk/modules/qova_services.h"
#include "src/sdk/modules/qova_tools.h"
#include "src/sdk/modules/qova_web_view.h"

namespace QOVA {

// The numbers follow the order: Register is 0, ResetPassword 1, and so on to UnBindThirdChannel,
// 5. Add a new value at the end; put in the middle, it would renumber those behind it for callers
// that hold the plain number.
enum class VerifyCodeType : int32_t { Register, ResetPassword, Login, ModifyAccount, UnBindOV, UnBindThirdChannel };

// An e-mail address or phone number. Nil from a script does not fit: it would pass for the phone number "".
struct Account : std::string {
    // Has to be written out, because the constructor template below suppresses the implicit one.
    // It gives the empty Account that a reader such as Pass::Read then fills by reference.
    Account() = default;
    // Not explicit, so a caller may hand a literal or a std::string straight to a parameter of
    // type Account. Whatever does not convert to std::string, such as a plain number, is refused
    // at compile time. A char pointer must not be null, as for std::string itself.
    template <class T>
    requires std::is_convertible_v<T, std::string> Account(const T& text) : std::string(text) {}
};

// Public bases make the static functions of the modules callable as QOVAAPI::Name. Two rules
// follow. A name declared in two bases is ambiguous as soon as someone uses it through the facade.
// A name declared again here hides every overload of it in the bases. QOVACompliance, QOVAExtend
// and QOVASDK are not bases, so their functions are reached only through the forwarding functions
// below, and general names such as Init or Invoke stay out of the facade.
struct QOVAAPI : QOVAAuth,
                 QOVATools,
                 QOVAAnalytics,
                 QOVACustomer,
                 QOVAPush,
                 QOVAFriend,
                 QOVAGroup,
                 QOVANotice,
                 QOVAPermission,
                 QOVADir,
                 QOVADeepLink,
                 QOVALBS,
                 QOVAWebView {
    inline static bool IsDebug = false; // before InitSDK: the SDK's log speaks

    static void InitSDK();
    static void UpdateSDK() { QOVASDK::notifyTesselUpdate(); }
    static void ShutdownSDK();
    static void SetSDKDefaultUserStorage(const Text& dir) { QOVASDK::SetDefaultUserStorage(dir); }
    static void SetSDKDefaultSharedStorage(const Text& dir) { QOVASDK::SetDefaultSharedStorage(dir); }

    // An empty project is "QOVA".
    template <class T>
    static T GetConfig(const std::string& key, const T& defValue, const std::string& project = "")
    {
        // T comes from the default, so GetConfig("key", 5) returns an int. A bare literal as the
        // default does not compile, since T would be an array type: pass a std::string or name T.
        // The project is replaced both when it is left out and when the caller passes "". The
        // qualified call is needed because this function hides the module's own GetConfig.
        return QOVATools::GetConfig<T>(key, defValue, project.empty() ? "QOVA" : project);
    }
    static bool UpdateConfigs(const TextMap& configsDic, const std::string& project = "");
    static void SetKervisAppVersion(const Text& version);

    // Account types (1 e-mail, 2 phone) and birthdays are found here.
    static void LoginWithPassword(const Text& channel, const Account& account, const Text& password,
                                  const Text& phoneAreaCode, const std::string& permissionList = "");
    // Password, code and area code are neighbours of the same type, so swapping two of them still
    // compiles. The order here is password, verifyCode, phoneAreaCode, the same as in Register.
    static void LoginWithVerifyCode(const Text& channel, const Account& account, const Text& password,
                                    const Text& verifyCode, const Text& phoneAreaCode,
                                    const std::string& permissionList = "", int32_t onlyLoginType = 0);
    static void LoginWithConfirmCode(int32_t actionType);
    static void QueryCanBind(int32_t channelId, int32_t accountPlatType, const Account& account,
                             const Text& phoneAreaCode, const JsonText& extraJson = {});
    static void Register(const Account& account, const Text& password, const Text& verifyCode,
                         const Text& phoneAreaCode, const std::shared_ptr<AccountProfile>& userProfile,
                         const JsonText& extraJson = {});
    static void ModifyProfile(const std::shared_ptr<AccountProfile>& userProfile);
    static void RequestVerifyCode(const Account& account, VerifyCodeType codeType, const Text& phoneAreaCode,
                                  const JsonText& extraJson = {});
    static void QueryVerifyCodeStatus(const Account& account, const Text& verifyCode, VerifyCodeType codeType,
                                      const Text& phoneAreaCode, const JsonText& extraJson = {});
    // The new password comes last here, behind the area code, while Register and
    // LoginWithVerifyCode take their password right after the account. The compiler does not
    // notice a mix-up, as all three are Text.
    static void ResetPasswordWithVerifyCode(const Account& account, const Text& verifyCode, const Text& phoneAreaCode,
                                            const Text& newPassword, const JsonText& extraJson = {});
    static void ResetPasswordWithOldPassword(const Account& account, const Text& oldPassword, const Text& phoneAreaCode,
                                             const Text& newPassword, const JsonText& extraJson = {});
    // Old and new account each bring their own area code, so the two may be of different kinds,
    // one an e-mail address and the other a phone number. The three ModifyAccount… functions
    // differ in what they take for the old account: a code, a password, or, with
    // ModifyAccountWithLoginState, only its area code.
    static void ModifyAccountWithVerifyCode(const Account& oldAccount, const Text& oldAccountVerifyCode,
                                            const Text& oldPhoneAreaCode, const Account& newAccount,
                                            const Text& newAccountVerifyCode, const Text& newPhoneAreaCode,
                                            const JsonText& extraJson = {});
    // The order differs from the function above: there the old account's code stands before its
    // area code, here the area code stands before the password.
    static void ModifyAccountWithPassword(const Account& oldAccount, const Text& oldPhoneAreaCode, const Text& password,
                                          const Account& newAccount, const Text& newAccountVerifyCode,
                                          const Text& newPhoneAreaCode, const JsonText& extraJson = {});
    static void ModifyAccountWithLoginState(const Text& oldPhoneAreaCode, const Account& newAccount,
                                            const Text& newAccountVerifyCode, const Text& newPhoneAreaCode,
                                            const JsonText& extraJson = {});
    static void QueryRegisterStatus(const Account& account, const Text& phoneAreaCode, const JsonText& extraJson = {});
    static void QueryIsReceiveEmail(const Account& account, const Text& phoneAreaCode, const JsonText& extraJson = {});
    // Both version defaults are written a second time in qova_api_description.cpp, for scripts.
    // Change them together.
    static void ModifyDataProtectionAcceptance(const std::string& tos_ver = "0.1", const std::string& pp_ver = "0.1");

    // Tools.
    static bool ConvertShortUrl(const Text& url, const std::string& typeMark = "A")
    {
        // Without QOVATools:: the name would find this very function, and the call would recurse
        // without end.
        return QOVATools::ConvertShortUrl(url, typeMark);
    }
    static bool StartUdpSocket(const Text& id, uint32_t count = 3, const JsonText& extraJson = {})
    {
        // Qualified for the same reason as ConvertShortUrl. The count is unsigned: a C++ caller's
        // -1 would arrive as 4294967295.
        return QOVATools::StartUdpSocket(id, count, extraJson);
    }
    // Called without an argument, it passes on a default-built JsonText. The module's name
    // differs, so no qualification is needed here.
    static void SetRewardExtraJson(const JsonText& extraJson = {}) { SetRewardExJson(extraJson); }
    static Text GetRewardExtraJson() { return GetRewardExJson(); }

    // Compliance.
    static bool ComplianceSetUserProfile(const Text& gameID, const Text& openID, const Text& token, int32_t channelID,
                                         const Text& region)
    {
        // The only one of the compliance setters here that takes identity, channel and region in
        // one call. ComplianceInitWithParams takes the same values without the region.
        return QOVACompliance::SetUserProfile(gameID, openID, token, channelID, region);
    }
    static void ComplianceQueryUserStatus() { QOVACompliance::QueryUserStatus(); }
    static void ComplianceSetAdulthood(ComplianceAgeStatus status) { QOVACompliance::SetAdulthood(status); }
    static void ComplianceSetEUAgreeStatus(ComplianceAgreeStatus status) { QOVACompliance::SetEUAgreeStatus(status); }
    static void ComplianceSendEmail(const Text& email, const Text& userName)
    {
        QOVACompliance::SendEmail(email, userName);
    }
    static void ComplianceCommitBirthday(const Text& birthday) { QOVACompliance::CommitBirthday(birthday); }
    static void ComplianceSetParentCertificateStatus(ComplianceParentCertificateStatus status)
    {
        QOVACompliance::SetParentCertificateStatus(status);
    }
    static void QueryIsEEA(const Text& region) { QOVACompliance::QueryIsEEA(region); }
    static void ComplianceVerifyCreditCard() { QOVACompliance::VerifyCreditCard(); }
    static bool ComplianceInit() { return QOVACompliance::Init(); }
    static bool ComplianceInitWithParams(const Text& gameID, const Text& openID, const Text& token, int32_t channelID)
    {
        // The module overloads Init, with and without arguments. The facade gives each form its
        // own name, because &QOVAAPI::Name in the description must mean exactly one function.
        return QOVACompliance::Init(gameID, openID, token, channelID);
    }
    static void ComplianceSetUserInfoWithAgeStatus(const Text& region, ComplianceAgeStatus status)
    {
        // The module's SetUserInfo is chosen by the type of the second argument: an age status
        // leads here, a birthday text to the function below.
        QOVACompliance::SetUserInfo(region, status);
    }
    static void ComplianceSetUserInfoWithBirthday(const Text& region, const Text& birthday)
    {
        QOVACompliance::SetUserInfo(region, birthday);
    }
    static void ComplianceQueryUserInfo() { QOVACompliance::QueryUserInfo(); }
    static void ComplianceQueryStrategy(const Text& region) { QOVACompliance::QueryStrategy(region); }
    static void ComplianceVerifyRealName() { QOVACompliance::VerifyRealName(); }
    static void ComplianceVerifyParentAndCertificate() { QOVACompliance::VerifyParentAndCertificate(); }
    static void QueryUserInfoWithOpenId(const Text& openid, bool isOpenId, int32_t channelId)
    {
        QOVACompliance::QueryUserInfoWithOpenId(openid, isOpenId, channelId);
    }
    // Both functions work on the module's own event list; the facade keeps none. An observer added
    // through the facade therefore sits beside those added through QOVACompliance directly.
    QOVA_OBSERVERS(AddComplianceResultObserver, RemoveComplianceResultObserver, QOVACompliance::ComplianceResultEvents)

    // Extensions, and observers that have another name here.
    static Text ExtendInvoke(const Text& channel, const Text& extendMethodName, const Text& paramsJson)
    {
        // Returns a Text from the call itself, unlike the void operations, whose answers arrive
        // only through observers.
        return QOVAExtend::Invoke(channel, extendMethodName, paramsJson);
    }
    QOVA_OBSERVERS(AddExtendResultObserver, RemoveExtendResultObserver, QOVAExtend::ExtendEvents)
    static void RemoveCutoutInfoObserver(const decltype(CutoutResultEvents)::Handler& callback)
    {
        // Only the removal is renamed here. The parameter takes its type from the event list by
        // decltype, so it follows when the event's arguments change. Pass the handler that was
        // added.
        CutoutResultEvents.Remove(callback);
    }
    // The module spells its list Accelerator…, the facade Accelerate…; the description uses the
    // facade's spelling, so that is what scripts know.
    QOVA_OBSERVERS(AddAccelerateTestLogObserver, RemoveAccelerateTestLogObserver, QOVATools::AcceleratorTestLogEvents)
};

struct QOVAAPIUtils {
    // Looks for '@' and nothing else: "@" alone gives 1, "555-0100" gives 2, and so does the empty
    // text. It is no check that the address or number is well formed.
    static int32_t GetAccountType(const Account& account) { return account.find('@') == std::string::npos ? 2 : 1; }
    // "2001-02-03"; empty for parts out of range. Throws for a day that the month does not have.
    static std::string GetBirthdayString(int32_t year, int32_t month, int32_t day);
    // Takes the call and does nothing. The parameter names are commented out because the body does
    // not use them.
    static void AddFireWallRuleWindows(int32_t /*port*/, const Text& /*ruleName*/) {}
};

void DescribeQovaApi();

} // namespace QOVA

// This and the Pass below are specialisations and must be visible before anything uses these
// templates with Account. In this header, every file that describes a function taking an Account
// sees them in time.
template <>
inline constexpr tessel::Form tessel::kForm<QOVA::Account> = Word("account");
// Only reading is defined, from script to C++: in the facade an Account is always an argument,
// never a result.
template <>
struct tessel::Pass<QOVA::Account> {
    static bool Read(Stack& s, int i, QOVA::Account& to)
    {
        // The kind is tested first, and && stops there for nil, so the string reader never sees it
        // and the target stays as it was. Otherwise the cast hands the std::string base to the
        // ordinary reader, which fills the Account in place.
        return s.m_Do->Kind(s, i) != ValueKind::None && Pass<std::string>::Read(s, i, static_cast<std::string&>(to));
    }
};
