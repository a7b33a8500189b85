/*
 * Turns the number of a sign-in channel into readable text for the log, from a table that is built
 * on the first call and kept from then on.
 */
#include "src/login/account/auth_records.h"

#include <map>

std::string ChannelName(int32_t channel)
{
    static const std::map<int32_t, const char*> s_Names{
        {MCLC_NONE, "MCLC_NONE"},
        {MCLC_PC, "MCLC_PC"},
        {MCLC_MV, "MCLC_MV"},
        {MCLC_JX, "MCLC_JX"},
        {MCLC_GUEST, "MCLC_GUEST"},
        {MCLC_FACEBOOK, "MCLC_FACEBOOK"},
        {MCLC_GAME_CENTER, "MCLC_GAME_CENTER"},
        {MCLC_GOOGLE_PLAY, "MCLC_GOOGLE_PLAY"},
        {MCLC_TWITTER, "MCLC_TWITTER"},
        {MCLC_GARENA, "MCLC_GARENA"},
        {MCLC_SELF, "MCLC_SELF"},
        {MCLC_KESTROM, "MCLC_KESTROM"},
        {MCLC_NINTENDO, "MCLC_NINTENDO"},
        {MCLC_LINE, "MCLC_LINE"},
        {MCLC_APPLE, "MCLC_APPLE"},
        {MCLC_DMM, "MCLC_DMM"},
        {MCLC_QRCODE, "MCLC_QRCODE"},
        {MCLC_AUTO, "MCLC_AUTO"},
    };
    const auto found = s_Names.find(channel);
    // A number outside the table comes back as its digits, 77 as "77", so the log still tells
    // which channel it was.
    return found == s_Names.end() ? std::to_string(channel) : found->second;
}
