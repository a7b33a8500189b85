// What the version server answers: versions and addresses of the application and its resources, and a server to go to.
#pragma once
#include "src/net/message/proto_buf_fields.h"

#include <cstdint>
#include <string>

// Not a message itself: it has no class id and travels as field 2 of both version replies. The
// void in Fields stands where messages name their base class, as there is none here.
struct HotUpdateVersionInfo {
    std::string min_app_version;
    bool app_force_full_update = false;
    std::string app_version;
    std::string app_url_android;
    // With 64 bits, values above 4,294,967,295 fit too.
    uint64_t app_size_android = 0;
    std::string app_url_ios;
    std::string res_version;
    std::string res_url;
    int32_t redirect_optimize_period = 0;
    std::string zip_res_version;
    bool enable_multi_hotupdate = false;
    // The only switch here that starts as true, so a reply without field 12 leaves it on.
    bool enable_first_app_update = true; // an older server leaves it out
    std::string res_root_name;

    using T = HotUpdateVersionInfo;
    using Fields =
        BaseUtil::ProtoBufLevel<void, 1, &T::min_app_version, 2, &T::app_force_full_update, 3, &T::app_version, 4,
                                &T::app_url_android, 5, &T::app_size_android, 6, &T::app_url_ios, 7, &T::res_version, 8,
                                &T::res_url, 9, &T::redirect_optimize_period, 10, &T::zip_res_version, 11,
                                &T::enable_multi_hotupdate, 12, &T::enable_first_app_update, 13, &T::res_root_name>;
};

// Travels as field 3 of both version replies.
struct BulletinInfo {
    int32_t id = 0;
    std::string name;
    std::string host;
    // Covers the range of a TCP port, 0 to 65535; 0 until a reply fills it in.
    uint16_t port = 0;

    using T = BulletinInfo;
    using Fields = BaseUtil::ProtoBufLevel<void, 1, &T::id, 2, &T::name, 3, &T::host, 4, &T::port>;
};
