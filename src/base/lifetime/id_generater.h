// 64-bit ids: 16 bits of the application, 32 bits of epoch seconds, 16 bits of a counter. Any thread.
#pragma once
#include <atomic>
#include <cstdint>

namespace BaseUtil {

struct IdGenerater {
    static int64_t GetAppId();
    static void SetAppId(int64_t id);
    static int64_t GenerateId(); // unique as long as at most 65536 are drawn in a second
    static int32_t GetAppIdFromId(int64_t id) { return static_cast<int32_t>(id >> 48); }
};

} // namespace BaseUtil
