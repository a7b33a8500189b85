// What the publisher's scripts are told of the player. They get it as JSON: these keys, in this order.
#pragma once
#include <string>

struct QOVAUserData {
    int gameId = 0;
    std::string channelId;
    std::string openId;
    std::string token;
    std::string roleId;
    std::string region;
    int areaId = 0;
    int zoneId = 0;
    int os = 0; // below 1: the runtime fills in this platform's code
    std::string langType;
    std::string defLangType;
    std::string appVersion;
    std::string extraJson;
    std::string roleName;
    std::string payToken;
    std::string headUrl;
    std::string playerLevel;
};

void DescribeQovaUserData();
