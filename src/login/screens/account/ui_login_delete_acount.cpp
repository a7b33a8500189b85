/*
 * Shows how many days are left before the account is deleted and connects the two buttons, one to
 * the step that keeps the account, one to quitting.
 */
#include "src/login/screens/account/ui_login_delete_acount.h"

#include "engine/data/text.h"
#include "src/app/engine_game_helper.h"
#include "src/login/login_road.h"

void UILoginDeleteAcount::SetData(int32_t day)
{
    SetLabel("Des", tessel::Format(GetString("str_login_delete_acount_des"), day));
    OnClick("CancelDeleteBtn", [] { LoginRoad::Begin(LoginStep::KeepAccount); });
    OnClick("QuitBtn", EngineGameHelper::QuitApp);
}
