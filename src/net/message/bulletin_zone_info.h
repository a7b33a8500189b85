// One zone (game world) of the list that players choose from.
#pragma once
#include "src/net/message/proto_buf_fields.h"

#include <cstdint>
#include <string>

struct bulletin_zone_info {
    static constexpr int32_t kMostInList = 10'000; // no game has so many: a longer list costs the phone its memory

    int32_t id = 0;
    std::string zone_name;
    std::string domain_name;
    int32_t port = 0;
    int32_t status = 0;
    int32_t type = 0;
    bool is_skip = false;

    using T = bulletin_zone_info;
    using Fields = BaseUtil::ProtoBufLevel<void, 1, &T::id, 2, &T::zone_name, 3, &T::domain_name, 4, &T::port, 5,
                                           &T::status, 6, &T::type, 7, &T::is_skip>;
};
