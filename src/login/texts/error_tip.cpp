/*
 * Turns a pair of error codes into a text key and the number shown in that text. For decides by
 * the SDK's code, and for a server error passes the second code on to ServerTip. Codes without a
 * text of their own share one with others or end at "tips".
 */
#include "src/login/texts/error_tip.h"

#include "src/sdk/adapter/qova_codes.h"

#include <map>
#include <set>

using QOVA::QOVAErrorCode;

namespace {

constexpr int32_t kServerError = 5; // the account service has said no; its own code tells why

ErrorTip Tip(const std::string& keyEnd, int32_t number)
{
    return {"str_login_error_code_" + keyEnd, number};
}

ErrorTip ServerTip(int32_t code)
{
    static const std::set<int32_t> s_WithOwnText{2002, 2021, 2022, 2023, 2114, 2120,
                                                 2125, 2126, 2136, 2148, 2149, 2155};
    static const std::map<std::string, std::set<int32_t>> s_SharingAText{
        {"2001", {1105, 2001, 2003}}, {"2011", {2011, 2012, 2013, 2103, 2104}},
        {"2143", {2112, 2143}},       {"2117_2118", {2117, 2118}},
        {"2121", {2121, 2122}},       {"2127", {2127, 2128}},
        {"2129", {2129, 2130, 2131}}};
    // The number remains the code that came in, even under a shared text: 2003 gives the key
    // ending in "2001" with the number 2003.
    for (const auto& [text, codes] : s_SharingAText)
        if (codes.contains(code))
            return Tip(text, code);
    return Tip(s_WithOwnText.contains(code) ? std::to_string(code) : "tips", code);
}

} // namespace

std::optional<ErrorTip> ErrorTip::For(int32_t retCode, int32_t thirdCode)
{
    static const std::set<int32_t> s_WithOwnText{1, 2, 3, 6, 8, 14, 20, 21, 22, 1000, 1001, 1600};
    switch (retCode) {
    case QOVAErrorCode::SUCCESS:
        return std::nullopt;
    case QOVAErrorCode::NETWORK_ERROR:
        return Tip("4", thirdCode);
    case kServerError:
        return thirdCode == 0 ? std::nullopt : std::optional(ServerTip(thirdCode));
    case QOVAErrorCode::THIRD_ERROR:
        return Tip(thirdCode == 2000 ? "2000" : "9999", thirdCode);
    default:
        // Here the second code is dropped: (7, 3) gives "tips" with the number 7.
        return Tip(s_WithOwnText.contains(retCode) ? std::to_string(retCode) : "tips", retCode);
    }
}
