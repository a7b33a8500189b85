/*
 * Tests a mail address and a password and names the first fault by the key of its text. FaultOf
 * sets the order: address, empty password, length, characters. Both pattern tests go through
 * Holds, which is content with a match anywhere in the text.
 */
#include "src/login/screens/account/account_rules.h"

#include "engine/data/pattern.h"
#include "engine/data/text.h"

namespace {

constexpr size_t kShortestPassword = 8, kLongestPassword = 20; // UTF-16 units

// Narrower than the \w of patterns, which also takes joiners and spacing marks.
const std::u16string kWordCharacters = uR"(\p{L}\p{Nd}\p{Mn}\p{Pc})";

bool Holds(const std::string& text, const std::u16string& pattern)
{
    return tessel::Pattern::Compile(pattern)->IsFoundIn(tessel::ToUtf16(text));
}

} // namespace

bool AccountRules::CheckMail(const std::string& mailStr)
{
    return Holds(mailStr, uR"([A-Za-z0-9.%+\-]@[A-Za-z0-9.%+\-]+\.[)" + kWordCharacters + u"]{2}");
}

bool AccountRules::CheckPassword(const std::string& passwordStr)
{
    // Searches for one character outside the set, so a single space is enough to refuse.
    return !passwordStr.empty() && !Holds(passwordStr, u"[^" + kWordCharacters + uR"(!\[\]\-+()@#\$%\^\&*=/?<>,\:;|])");
}

const char* AccountRules::FaultOf(const std::string& mail, const std::string& password)
{
    if (!CheckMail(mail))
        return kMailFault;
    if (password.empty())
        return "str_login_register_or_forget_password_isnull";
    // Twenty Cyrillic letters are 40 bytes but 20 units, and pass.
    if (const size_t length = tessel::ToUtf16(password).size(); length < kShortestPassword || length > kLongestPassword)
        return "str_login_register_or_forget_password_length_error";
    return CheckPassword(password) ? nullptr : "str_login_error_code_password_isnull";
}
