// The login's state machine.
#pragma once
#include <string>

struct LoginManager {
    static void SetOpenIdEditor(const std::string& openId); // signs in with a test account
};
