/*
 * Describes the player's data to the engine, so that game scripts can create and fill it and the
 * runtime can write it as JSON. Names and order here match the struct's, and the scripts' side
 * expects exactly these keys.
 */
#include "src/gamenative/qova_user_data.h"

#include "engine/core/type.h"

void DescribeQovaUserData()
{
    // New takes no arguments: a script gets the defaults and sets what it knows.
    tessel::Describe<QOVAUserData>("QOVAUserData")
        .New<>()
        .Data("gameId", &QOVAUserData::gameId)
        .Data("channelId", &QOVAUserData::channelId)
        .Data("openId", &QOVAUserData::openId)
        .Data("token", &QOVAUserData::token)
        .Data("roleId", &QOVAUserData::roleId)
        .Data("region", &QOVAUserData::region)
        .Data("areaId", &QOVAUserData::areaId)
        .Data("zoneId", &QOVAUserData::zoneId)
        .Data("os", &QOVAUserData::os)
        .Data("langType", &QOVAUserData::langType)
        .Data("defLangType", &QOVAUserData::defLangType)
        .Data("appVersion", &QOVAUserData::appVersion)
        .Data("extraJson", &QOVAUserData::extraJson)
        .Data("roleName", &QOVAUserData::roleName)
        .Data("payToken", &QOVAUserData::payToken)
        .Data("headUrl", &QOVAUserData::headUrl)
        .Data("playerLevel", &QOVAUserData::playerLevel);
}
