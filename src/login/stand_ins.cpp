/*
 * Each definition here only notes its own name; the string given to SetOpenIdEditor is ignored.
 */
#include "src/base/stand_in.h"
#include "src/login/login_manager.h"
#include "src/login/ui_login_controller.h"

UILoginController::UILoginController()
{
    StandIn::Note("UILoginController");
}

void LoginManager::SetOpenIdEditor(const std::string&) { StandIn::Note("LoginManager.SetOpenIdEditor"); }
