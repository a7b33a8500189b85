/*
 * Decides which sign-in buttons the player sees, from the SDK's status, the channel configuration,
 * the platform and, for some, the game version, store or OS version. Most answers go through IsOn,
 * which picks the flag for the platform and adds the conditions that the configured channels
 * share. Nothing is remembered here, so an answer follows the configuration as it stands at the
 * call.
 */
#include "src/login/account/channel_switches.h"

#include "src/app/app_config.h"
#include "src/app/device_info_hub.h"
#include "src/app/engine_game_helper.h"
#include "src/app/platform_tool.h"
#include "src/sdk/modules/qova_api.h"
#include "src/sdk/reports/k4v_cirrel_lua_helper.h"

namespace {

constexpr int32_t kStoreWithoutGoogle = 10;

using Config = ChannelConfigInfo;

// Takes a pointer to a flag in the configuration, so the test for the international SDK and for a
// missing configuration stands in one place. Without a configuration the button is hidden.
bool IsOn(bool Config::*channel)
{
    const auto config = EngineGameHelper::ChannelConfig();
    return ChannelSwitches::IsInternationalSDK() && config && *config.*channel;
}

bool IsOn(bool Config::*onApple, bool Config::*elsewhere)
{
    return IsOn(PlatformTool::IsIos() ? onApple : elsewhere);
}

} // namespace

bool ChannelSwitches::ShowBtnGuest()
{
    // During the review the guest button needs no flag, and so no configuration either. An inland
    // build shows it on iOS alone, and then only during the review.
    const bool isUnderReview = EngineGameHelper::EnableAppleVerifyBulletin();
    if (K4VCirrelLuaHelper::VorskStatus() == VORSKStatus::VS_Inland)
        return isUnderReview && PlatformTool::IsIos();
    return IsInternationalSDK() && (isUnderReview || IsOn(&Config::Apple_Guest, &Config::Other_Guest));
}

bool ChannelSwitches::ShowBtnFacebook()
{
    return IsOn(&Config::Apple_Facebook, &Config::Other_Facebook);
}

bool ChannelSwitches::ShowBtnDMM()
{
    return AppConfig::GameVersion() == AppConfig::QOVA_GV && IsOn(&Config::Apple_DMM, &Config::Other_DMM);
}

bool ChannelSwitches::ShowBtnGoogle()
{
    return PlatformTool::IsAndroid() && IsOn(&Config::Other_Google) &&
           QOVA::QOVAAPI::GetStoreChannel() != kStoreWithoutGoogle;
}

bool ChannelSwitches::ShowBtnApple()
{
    // Sign in with Apple exists from iOS 13 on: a device with 12.4 has Major 12 and gets no
    // button.
    return DeviceInfoHub::Platform() == tessel::Platform::IPhone && DeviceInfoHub::OSVersion().Major >= 13 &&
           IsOn(&Config::Apple_Apple);
}

bool ChannelSwitches::ShowBtnLine()
{
    return IsOn(&Config::Apple_Line, &Config::Other_Line);
}

bool ChannelSwitches::ShowBtnTwitter()
{
    return IsOn(&Config::Apple_Twitter, &Config::Other_Twitter);
}

bool ChannelSwitches::ShowBtnMV()
{
    return IsOn(&Config::Apple_MV, &Config::Other_MV);
}

bool ChannelSwitches::ShowBtnJX()
{
    return IsOn(&Config::Apple_JX, &Config::Other_JX);
}

bool ChannelSwitches::ShowBtnCusAcc()
{
    return IsOn(&Config::Apple_CustomAccount, &Config::Other_CustomAccount);
}

bool ChannelSwitches::ShowBtnRegCus()
{
    // No flag is asked, so registering can be on offer while ShowBtnCusAcc says no.
    return IsInternationalSDK();
}

bool ChannelSwitches::IsInlandSDK()
{
    // Whatever is not VS_International counts as inland here, while ShowBtnGuest compares with
    // VS_Inland itself.
    return !IsInternationalSDK();
}

bool ChannelSwitches::IsInternationalSDK()
{
    return K4VCirrelLuaHelper::VorskStatus() == VORSKStatus::VS_International;
}
