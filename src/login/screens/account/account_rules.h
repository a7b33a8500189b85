// What the address and the password of the publisher's own account must look like before they are sent.
#pragma once
#include <string>

struct AccountRules {
    static constexpr const char* kMailFault = "str_login_error_code_register_mail_isnull";

    static bool CheckMail(const std::string& mailStr);         // an address stands somewhere in it
    static bool CheckPassword(const std::string& passwordStr); // its characters only
    // The key of the text that names the first fault; none when there is none.
    static const char* FaultOf(const std::string& mail, const std::string& password);
};
