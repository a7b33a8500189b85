// The login's state machine. Stands in: there is nobody to sign in yet.
#pragma once
#include <string>

struct LoginManager {
    static void SetOpenIdEditor(const std::string&) {} // signs in with a test account
};
