/*
 * Takes account operations in a form that is easy to call and rewrites them for the more general
 * Login, ResetPassword, ModifyAccount and QOVAAuth calls. The account's type is worked out here
 * through TypeOf, logins are packed into a JSON object, and a profile becomes text after its
 * birthday has been put together. Where one general call serves several kinds of proof, a ProvedBy
 * number says which, and the proofs that do not apply are passed as empty texts.
 */
#include "src/sdk/modules/qova_api.h"

#include "engine/data/text.h"

#include <chrono>
#include <stdexcept>

namespace QOVA {

void QOVAAPI::InitSDK()
{
    QOVASDK::Init();
}
void QOVAAPI::ShutdownSDK()
{
    QOVASDK::notifyTesselShutdown();
}

bool QOVAAPI::UpdateConfigs(const TextMap& configsDic, const std::string& project)
{
    return QOVATools::UpdateConfigs(configsDic, project.empty() ? "QOVA" : project);
}

void QOVAAPI::SetKervisAppVersion(const Text& version)
{
    ExtendInvoke("Kervis", "setKervisAppVersion", version);
}

namespace {
int32_t TypeOf(const Account& account)
{
    return QOVAAPIUtils::GetAccountType(account);
}

class Object { // a JSON object in the order of writing
public:
    // Callers wrap literals, as in Text("login"), so that T is Text and not an array of
    // characters.
    template <class T>
    Object& Add(const char* key, const T& value)
    {
        // The opening brace is one character, so a longer text already holds a member and needs a
        // comma.
        m_Text += m_Text.size() > 1 ? "," : "";
        mapper::Put(m_Text, key);
        m_Text += ':';
        // The key and its colon are already written, so when mapper::Add returns false, null has
        // to fill the place of the value.
        if (!mapper::Add(m_Text, value, false))
            m_Text += "null";
        // The callers chain on a temporary that lives to the end of the full expression; do not
        // keep the reference beyond it.
        return *this;
    }
    // Closes a copy: Object().Add("type", Text("login")).Text() gives {"type":"login"}. Inside
    // this class Text means this method, so the type would have to be written QOVA::Text.
    std::string Text() const { return m_Text + "}"; }

private:
    std::string m_Text = "{";
};

// Changes the caller's profile: Birthday is overwritten from the three parts, so a text set by
// hand is lost, and untouched parts give "1970-01-01". A null profile or an impossible date throws
// before anything is sent.
std::string ProfileText(const std::shared_ptr<AccountProfile>& profile)
{
    if (!profile)
        throw std::invalid_argument("the profile is missing");
    profile->Birthday =
        QOVAAPIUtils::GetBirthdayString(profile->BirthdayYear, profile->BirthdayMonth, profile->BirthdayDay);
    return profile->ToString();
}
} // namespace

void QOVAAPI::LoginWithPassword(const Text& channel, const Account& account, const Text& password,
                                const Text& phoneAreaCode, const std::string& permissionList)
{
    Login(channel, permissionList,
          Object()
              .Add("type", Text("login"))
              .Add("account", Text(account))
              .Add("password", password)
              .Add("accountType", TypeOf(account))
              .Add("phoneAreaCode", phoneAreaCode)
              .Text());
}

void QOVAAPI::LoginWithVerifyCode(const Text& channel, const Account& account, const Text& password,
                                  const Text& verifyCode, const Text& phoneAreaCode, const std::string& permissionList,
                                  int32_t onlyLoginType)
{
    Login(channel, permissionList,
          Object()
              .Add("type", Text("loginWithCode"))
              .Add("account", Text(account))
              .Add("password", password)
              .Add("verifyCode", verifyCode)
              .Add("accountType", TypeOf(account))
              .Add("phoneAreaCode", phoneAreaCode)
              .Add("onlyLoginType", onlyLoginType)
              .Text());
}

void QOVAAPI::LoginWithConfirmCode(int32_t actionType)
{
    QOVAAuth::LoginWithConfirmCode(actionType, "", "");
}

void QOVAAPI::QueryCanBind(int32_t channelId, int32_t accountPlatType, const Account& account,
                           const Text& phoneAreaCode, const JsonText& extraJson)
{
    QOVAAuth::QueryCanBind(channelId, TypeOf(account), accountPlatType, account, phoneAreaCode, extraJson);
}

void QOVAAPI::Register(const Account& account, const Text& password, const Text& verifyCode, const Text& phoneAreaCode,
                       const std::shared_ptr<AccountProfile>& userProfile, const JsonText& extraJson)
{
    QOVAAuth::Register(account, password, TypeOf(account), verifyCode, phoneAreaCode, ProfileText(userProfile),
                       extraJson);
}

void QOVAAPI::ModifyProfile(const std::shared_ptr<AccountProfile>& userProfile)
{
    QOVAAuth::ModifyProfile(ProfileText(userProfile));
}

// Here the code type comes before the account type, in QueryVerifyCodeStatus after it. Both are
// passed as int32_t, so mixing them up still compiles.
void QOVAAPI::RequestVerifyCode(const Account& account, VerifyCodeType codeType, const Text& phoneAreaCode,
                                const JsonText& extraJson)
{
    QOVAAuth::RequestVerifyCode(account, static_cast<int32_t>(codeType), TypeOf(account), phoneAreaCode, extraJson);
}

void QOVAAPI::QueryVerifyCodeStatus(const Account& account, const Text& verifyCode, VerifyCodeType codeType,
                                    const Text& phoneAreaCode, const JsonText& extraJson)
{
    QOVAAuth::QueryVerifyCodeStatus(account, TypeOf(account), verifyCode, static_cast<int32_t>(codeType), phoneAreaCode,
                                    extraJson);
}

namespace {
// Tells the general calls which proof comes along. The numbers are handed on as arguments, so
// changing one changes what the receiver is told.
enum ProvedBy : int32_t { ByVerifyCode = 1, ByPassword = 2, ByLogin = 3 };
}

void QOVAAPI::ResetPasswordWithVerifyCode(const Account& account, const Text& verifyCode, const Text& phoneAreaCode,
                                          const Text& newPassword, const JsonText& extraJson)
{
    // Position decides the meaning: the empty text is the old password, which this kind of proof
    // does without.
    ResetPassword(ByVerifyCode, account, newPassword, "", TypeOf(account), verifyCode, phoneAreaCode, extraJson);
}

void QOVAAPI::ResetPasswordWithOldPassword(const Account& account, const Text& oldPassword, const Text& phoneAreaCode,
                                           const Text& newPassword, const JsonText& extraJson)
{
    ResetPassword(ByPassword, account, newPassword, oldPassword, TypeOf(account), "", phoneAreaCode, extraJson);
}

void QOVAAPI::ModifyAccountWithVerifyCode(const Account& oldAccount, const Text& oldAccountVerifyCode,
                                          const Text& oldPhoneAreaCode, const Account& newAccount,
                                          const Text& newAccountVerifyCode, const Text& newPhoneAreaCode,
                                          const JsonText& extraJson)
{
    // Each account goes with its own type, code and area code; the empty text after the old
    // account is the password.
    ModifyAccount(ByVerifyCode, oldAccount, "", TypeOf(oldAccount), oldAccountVerifyCode, newAccount,
                  newAccountVerifyCode, TypeOf(newAccount), oldPhoneAreaCode, newPhoneAreaCode, extraJson);
}

void QOVAAPI::ModifyAccountWithPassword(const Account& oldAccount, const Text& oldPhoneAreaCode, const Text& password,
                                        const Account& newAccount, const Text& newAccountVerifyCode,
                                        const Text& newPhoneAreaCode, const JsonText& extraJson)
{
    ModifyAccount(ByPassword, oldAccount, password, TypeOf(oldAccount), "", newAccount, newAccountVerifyCode,
                  TypeOf(newAccount), oldPhoneAreaCode, newPhoneAreaCode, extraJson);
}

void QOVAAPI::ModifyAccountWithLoginState(const Text& oldPhoneAreaCode, const Account& newAccount,
                                          const Text& newAccountVerifyCode, const Text& newPhoneAreaCode,
                                          const JsonText& extraJson)
{
    // With no old account given there is nothing to derive a type from, so 0 is passed among the
    // empty texts.
    ModifyAccount(ByLogin, "", "", 0, "", newAccount, newAccountVerifyCode, TypeOf(newAccount), oldPhoneAreaCode,
                  newPhoneAreaCode, extraJson);
}

void QOVAAPI::QueryRegisterStatus(const Account& account, const Text& phoneAreaCode, const JsonText& extraJson)
{
    QOVAAuth::QueryRegisterStatus(account, TypeOf(account), phoneAreaCode, extraJson);
}

void QOVAAPI::QueryIsReceiveEmail(const Account& account, const Text& phoneAreaCode, const JsonText& extraJson)
{
    QOVAAuth::QueryIsReceiveEmail(account, TypeOf(account), phoneAreaCode, extraJson);
}

void QOVAAPI::ModifyDataProtectionAcceptance(const std::string& tos_ver, const std::string& pp_ver)
{
    QOVAAuth::ModifyDataProtectionAcceptance(tos_ver, pp_ver);
}

std::string QOVAAPIUtils::GetBirthdayString(int32_t year, int32_t month, int32_t day)
{
    // Parts out of range, such as month 13 or year 0, give an empty text and no error. The test
    // also has to come before chrono, whose month and day hold small unsigned numbers and could
    // not keep a value such as 257.
    if (year < 1 || year > 9999 || month < 1 || month > 12 || day < 1 || day > 31)
        return "";
    // Each part may be in range and the day still not exist: 2023, 2, 29 throws, while 2024, 2, 29
    // gives "2024-02-29".
    if (!std::chrono::year_month_day(std::chrono::year(year), std::chrono::month(month), std::chrono::day(day)).ok())
        throw std::invalid_argument(tessel::Format("{0:0000}-{1:00}-{2:00} is no date", year, month, day));
    return tessel::Format("{0:0000}-{1:00}-{2:00}", year, month, day);
}

} // namespace QOVA
