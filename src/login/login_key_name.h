// The login's keys in the local store.
#pragma once

struct LoginKeyName {
    static constexpr const char* FirstLogin = "FirstLogin";     // 1: the opening movie was seen
    static constexpr const char* LoginPrivacy = "LoginPrivacy"; // 0 refused, 1 accepted; absent: never asked
    static constexpr const char* LoginUser = "LoginUser";       // likewise
    static constexpr const char* LoginPUTime = "LoginPUTime";   // local time of the last of these answers
    static constexpr const char* ChannelId = "ChannelId";
    static constexpr const char* OpenIdTest = "OpenIdTest"; // the last open id
    static constexpr const char* FirstLaunchApp = "FirstLaunchApp";
    static constexpr const char* LastEnterGameUserId = "LastEnterGameUserId"; // the scripts write it

    // Of one account: its open id follows the name.
    static constexpr const char* StateRegion = "StateRegion";
    static constexpr const char* EuAgree = "EuAgree";
    static constexpr const char* ZoneId = "ZoneId";
    static constexpr const char* Korea = "Korea";
};
