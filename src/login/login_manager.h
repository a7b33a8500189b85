// The state of the login, and what its road (login_road.h) and its screens do with it. Nothing here calls a screen: it
// fires a login event, and the screens call back. Main thread.
#pragma once
#include "engine/core/routine.h"
#include "engine/core/type.h"
#include "src/login/account/auth_helper.h"
#include "src/login/account/channel_switches.h"
#include "src/login/login_events.h"
#include "src/login/texts/state_region_string_table.h"

struct bulletin_zone_info;
namespace QOVA {
struct QOVABaseResult;
struct QOVAAuthResult;
struct QOVAComplianceResult;
} // namespace QOVA

enum class LoginUIState : int32_t { Invalid, Open, Close };
enum class PrivacyUserType : int32_t { UnDB, No, Yes }; // UnDB: never answered

class LoginManager : public ChannelSwitches {
public:
    using Zone = std::shared_ptr<bulletin_zone_info>;

    static constexpr float NetWaitTime = 1; // seconds after a zone request that failed
    static constexpr int32_t EEARetryCount = 3;
    static constexpr const char* OtherStateNum = "999"; // the region of any other place

    inline static LoginUIState UIState = LoginUIState::Invalid;
    inline static std::vector<Zone> ZoneInfo; // in the server's order, one for each id
    inline static std::string m_viewerId;

    // InitData resets these.
    inline static bool IsInitOv = false; // the account portal runs
    inline static std::string OpenId, Token;
    inline static int32_t ChannelId = MCLC_NONE;
    inline static std::string RegChannelDis, RegAccount;
    inline static tessel::SharedList<int32_t> BindChannelList;
    inline static std::shared_ptr<StateRegionInfo> LBSInfo; // where the player's address lies
    inline static int32_t UIZoneId = -1;                    // chosen
    inline static int32_t m_nErrorCode = 0; // of the zone request: 1 no connection, 2 closed, 3 no answer
    inline static bool CanStartGame = false;
    inline static bool IsAdult = true;
    inline static int32_t EEACount = 0; // agreements sent again

    // Start, consent and end (login_manager.cpp)
    static void Init();
    static void LoginStart();
    static void InitData();
    static void OpUIEnd(); // the opening movie was seen, or cannot be
    static void GetPrivacyAndUser(PrivacyUserType& privacyV, PrivacyUserType& userV); // withdraws what has expired
    static void PUUIEnd(PrivacyUserType privacyV, PrivacyUserType userV, bool isDB);  // isDB: the time is renewed
    static void AcceptPrivacyAndUser();
    static bool IsSkipAuth();
    static bool IsSkipAuthByConfig();
    static bool IsOpenIdUI();
    static void SetEndEnterGameUI() { CanStartGame = true; }
    static bool EnterGame(); // false, with an error entry: the scripts did not take over
    static void Dispose();
    static void Forget(); // everything, when the engine stops

    // Zones (login_zones.cpp)
    static tessel::Routine ReqZoneInfo();
    static const std::vector<Zone>& GetZoneInfo() { return ZoneInfo; }
    static Zone GetSelectZone();        // the chosen one, else the account's remembered one, else none
    static int32_t GetRememberedZone(); // the account's, while it is listed; else -1
    static bool IsSkipStateRegion();
    static void CacheZoneId(int32_t zId); // the choice: the road waits for it
    static void SaveZone();

    // Signing in and out (login_sign_in.cpp)
    static AuthHelper::Request<SignInAnswer> Login(int32_t channelID, const CustomAccountForm& customAccountInfo);
    static void LoginEnd(const SignInAnswer& account, const CustomAccountForm& customAccountInfo); // it went well
    static std::string GetLoginString(const std::string& account, const std::string& password,
                                      const std::string& phoneAreaCode);
    static void InitAuth(const SignInAnswer& account); // takes the signed-in account over
    static void SetOpenIdEditor(const std::string& openID);
    static void SetChannel(int32_t cId); // and asks whether its account is about to be deleted
    static void LoginOut(bool isLogin);  // isLogin: the login begins again
    static void OnAuthRet(const QOVA::QOVAAuthResult& ret);
    static void AuthLogout(const QOVA::QOVABaseResult& baseRet);
    static bool CheckBindTargetChanel(int32_t channel);
    static bool CheckUserEnterGame();
    static std::optional<std::string> GetViewerId();
    static bool CheckUserLoginByExe();

    // Region, age and the parents' consent (login_compliance.cpp). Whoever wants these steps calls CheckStateRegion
    // and makes OnComplianceResultEvent an observer of the SDK; the login does neither.
    static const StateRegionStringTable& StateTable(); // read at the first use
    static const StateRegionStringTable::Rows& GetStateRegionList() { return StateTable().GetInfo(); }
    static std::shared_ptr<StateRegionInfo> GetStateRegionInfo(); // that the account has chosen
    static std::string GetStateNumeric();                         // that of LBSInfo
    static bool IsEEA();
    static void CheckStateRegion();
    static void SetStateRegion(const std::string& regNum);
    static void AgreeKorea();
    static void ComplianceProfile();
    static void SendEEAAgree(bool isAgree);
    static void QueryUserStatus();
    static void ComplianceCommitBirthday(const std::string& birthday);
    static void SendSetAdulthood(bool isV);
    static void ComplianceSendEmail(const std::string& email, const std::string& userName);
    static void SetSelfAtuh(bool isV);
    static void OnComplianceResultEvent(std::shared_ptr<QOVA::QOVAComplianceResult> complianceRet);

    // The screens and dialogs of those steps.
    static void OpenRegionUI() { FireLoginEvent(LoginEventType::ShowStateRegion); }
    static void OpenKoreaUI() { FireLoginEvent(LoginEventType::ShowKorea); }
    static void OpenEEAUI() { FireLoginEvent(LoginEventType::ShowEEA); }
    static void OpenAgeUI() { FireLoginEvent(LoginEventType::ShowAge); }
    static void OpenAgeLowUI() { FireLoginEvent(LoginEventType::ShowMinorUI); }
    static void OpenAdulthoodUI() { FireLoginEvent(LoginEventType::ShowAskAdult); }
    static void OpenDenyTipUI(int32_t sec) { FireLoginEvent(LoginEventArgs(LoginEventType::ShowRefuse, sec)); }
    static void OpenMailUI(bool isAuthIng);
    static void OpenSelfAuthUI();
    static void OpenCreditCardUI() {} // a parent's consent by credit card has no screens
    static void OpenCreditCardFailUI() {}

private:
    inline static std::optional<StateRegionStringTable> s_StateTable;
};
