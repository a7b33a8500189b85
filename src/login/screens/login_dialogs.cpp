/*
 * Turns login events into screens and dialogs. ShowLoginDialog picks by the type of the event:
 * some cases open a screen, others put up a question whose buttons carry the next step, such as
 * going to the zones, firing a further event or giving the answer to LoginManager. Nothing is
 * remembered here between events; details such as seconds or an error text come with the event
 * itself.
 */
#include "src/login/screens/login_dialogs.h"

#include "engine/data/text.h"
#include "src/app/engine_game_helper.h"
#include "src/base/log/log_wrapper.h"
#include "src/login/login_manager.h"
#include "src/login/login_report.h"
#include "src/login/login_road.h"
#include "src/login/screens/account/ui_login_delete_acount.h"
#include "src/login/screens/account/ui_login_select_channel.h"
#include "src/login/screens/compliance/ui_login_eea.h"
#include "src/login/screens/compliance/ui_login_korea.h"
#include "src/login/screens/compliance/ui_login_parent_mail.h"
#include "src/login/screens/compliance/ui_login_select_country.h"
#include "src/login/screens/ui_login_select_zone.h"
#include "src/login/screens/ui_login_tips.h"

#include <algorithm>

using Type = LoginEventType;

namespace {

std::string DialogText(const char* key)
{
    return UILoginBase::GetString(key);
}

template <class T>
void Open()
{
    UILoginBase::CreateUI<T>();
}

// Whole days, rounded down but at least 1: 200000 seconds give 2, while 3600 seconds, and also 0
// or a negative number, give 1.
int32_t Days(int32_t seconds)
{
    return std::max(1, seconds / 86400);
}

// Has a name of its own because several dialogs pass it as the action of a button.
void AskForZones()
{
    LoginRoad::Begin(LoginStep::Zones);
}

void ShowServerError(const LoginEventArgs& event)
{
    // Null when the event carries no error details; the text then ends in "[1, 0]".
    const auto* error = dynamic_cast<const MErrorEventArgs*>(&event);
    const std::string code = tessel::Format("[{0}, {1}]", 1, error ? -error->GetErrorParam() : 0);
    UILoginTips::Ask(DialogText("str_login_server_error_tips") + code, {"str_login_cancel_btn_name"},
                     {"str_login_server_error_tips_btn_name", AskForZones});
}

void CloseDeleteAccount()
{
    // Goes through every open screen of that name, and does nothing if there is none.
    for (const auto& screen : UILoginBase::GetUI(UILoginUIName::UILoginDeleteAcount))
        UILoginBase::DestroyUI(screen.Get());
}

void ShowDeleteAccount(int32_t seconds)
{
    // An older screen goes first, so that two do not lie on top of each other and the days shown
    // are those of the latest event.
    CloseDeleteAccount();
    if (auto* screen = UILoginBase::CreateUI<UILoginDeleteAcount>())
        screen->SetData(Days(seconds));
}

// Both buttons send an answer, the left one that the player is a minor and the right one that he
// is an adult.
void ShowAskAdult()
{
    UILoginTips::Ask(DialogText("str_login_ask_adult_tips_des"),
                     {"str_login_ask_adult_tips_no_btn_name", [] { LoginManager::SendSetAdulthood(false); }},
                     {"str_login_ask_adult_tips_yes_btn_name", [] { LoginManager::SendSetAdulthood(true); }});
}

// The left button has no action; the right one opens the mail screen, where an address can be
// given once more.
void ShowAuthingMail()
{
    UILoginTips::Ask(DialogText("str_login_authing_mail_tips_des"), {"str_login_authing_mail_tips_no_btn_name"},
                     {"str_login_authing_mail_tips_yes_btn_name", Open<UILoginParentMail>});
}

void ShowSelfAuth()
{
    // The toast belongs to the confirmation alone. Refusing is passed on as well, but without a
    // message.
    const auto confirm = [] {
        UILoginBase::Toast("str_login_auth_success");
        LoginManager::SetSelfAtuh(true);
    };
    UILoginTips::Ask(DialogText("str_login_self_auth_tips"),
                     {"str_login_self_auth_cancel_btn", [] { LoginManager::SetSelfAtuh(false); }},
                     {"str_login_self_auth_confirm_btn", confirm});
}

void ShowBindUserDataUI()
{
    // Goes through an event, since the function that asks the second question is defined further
    // down. Refusing there leads back to this dialog, so a player can go to and fro until he
    // starts a new game or confirms the binding; both of those lead to the zones.
    const auto confirm = [] { FireLoginEvent(Type::ShowBindUserDataConfirmUI); };
    if (auto* tips = UILoginBase::CreateUI<UILoginTips>())
        tips->SetMessage(DialogText("str_login_sync_title"), DialogText("str_login_sync_content"), true,
                         DialogText("str_login_new_game"), AskForZones, DialogText("str_login_mobile_sync"), confirm,
                         UILoginTips::kMiddleLeft);
}

void CheckShowBindUserDataUI()
{
    LogWrapper::LogInfo("[QOVA] CheckShowBindUserDataUI");
    // Players who pass this check go straight to the zones and are not asked about binding.
    LoginManager::CheckUserEnterGame() ? AskForZones() : ShowBindUserDataUI();
}

void ShowBindUserDataConfirmUI()
{
    UILoginTips::Ask(DialogText("str_login_bind_confirm_content"), {"str_login_not_bind", ShowBindUserDataUI},
                     {"str_login_has_bind", AskForZones});
}

} // namespace

void ShowLoginDialog(const LoginEventArgs& event)
{
    switch (event.EventType) {
    case Type::ErrorMessageBox:
        return ShowServerError(event);
    case Type::ShowSelectZone:
        ReportLogin("SelZone");
        return Open<UILoginSelectZone>();
    case Type::ShowToastError:
        return UILoginBase::ShowToast(event.ErrorMsg);

    // Channels and the deletion of an account
    case Type::ShowChannel:
        return Open<UILoginSelectChannel>();
    case Type::DSRShowUI:
        return ShowDeleteAccount(event.Seconds);
    case Type::CloseDeleteAcountUI:
        return CloseDeleteAccount();
    case Type::ShowBindUserDataUI:
        return CheckShowBindUserDataUI();
    case Type::ShowBindUserDataConfirmUI:
        return ShowBindUserDataConfirmUI();
    case Type::ShowLoginMethodErrorUI:
        // Offers a single button, and that one quits the application.
        UILoginTips::Tell(DialogText("str_login_method_error_tip"),
                          {"str_login_confirm_btn_name", EngineGameHelper::QuitApp});
        return;

    // Region and age
    case Type::ShowStateRegion:
        ReportLogin("SelRegion");
        return Open<UILoginSelectCountry>();
    case Type::ShowKorea:
        // A lock left by an earlier step is released before the screen opens, as the player has to
        // act on it. The same goes for the age screen.
        UILoginBase::UnLock(true);
        return Open<UILoginKorea>();
    case Type::ShowAge:
        UILoginBase::UnLock(true);
        ReportLogin("SetBirth");
        return Open<UILoginEEA>();
    case Type::ShowAskAdult:
        return ShowAskAdult();
    case Type::ShowMinorUI:
        UILoginTips::Tell(DialogText("str_login_minor_tips_des"), {"str_login_minor_tips_btn_name"});
        return;
    case Type::ShowRefuse:
        // Rounded by Days, so 200000 seconds are shown as 2, and less than a day still as 1.
        UILoginTips::Tell(tessel::Format(DialogText("str_login_refuse_tips_des"), Days(event.Seconds)),
                          {"str_login_refuse_tips_btn_name"});
        return;
    case Type::ShowAuthMail:
        return Open<UILoginParentMail>();
    case Type::ShowAuthingMail:
        return ShowAuthingMail();
    case Type::ShowSelfAuth:
        return ShowSelfAuth();
    // Other event types pass without effect, so the caller need not sort them out first.
    default:
        return;
    }
}
