#include "src/base/stand_in.h"
#include "src/login/ui_login_controller.h"

UILoginController::UILoginController()
{
    StandIn::Note("UILoginController");
    BeforeHotUpdateLogic::Instance = this;
}
