/*
 * Runs the login's four Describe functions and hands the engine two clean-up functions to call
 * when it stops.
 */
#include "src/login/register.h"

#include "engine/scene/engine.h"
#include "src/login/account/dsr_request.h"
#include "src/login/login_lua_helper.h"
#include "src/login/screens/ui_login_base.h"

void RegisterLogin()
{
    DescribeStateRegionStringTable();
    DescribeDSRReplies();
    DescribeUILoginLocalization();
    DescribeLoginLuaHelper();
    tessel::Engine::AtStop(UILoginBase::DestroyAll);
    tessel::Engine::AtStop(LoginManager::Forget);
}
