// Which ways to sign in this build offers on this device.
#pragma once

struct ChannelSwitches {
    static bool ShowBtnGuest(); // always while a store examines the build
    static bool ShowBtnFacebook(), ShowBtnDMM(), ShowBtnGoogle(), ShowBtnApple(), ShowBtnLine(), ShowBtnTwitter();
    static bool ShowBtnMV(), ShowBtnJX();
    static bool ShowBtnCusAcc(), ShowBtnRegCus(); // the publisher's own account: signing in, registering

    static bool IsInlandSDK(), IsInternationalSDK();
};
