/*
 * Composes ids from the application, the clock and an atomic counter.
 */
#include "src/base/lifetime/id_generater.h"

#include "src/base/time/time_helper.h"

#include <unistd.h>

namespace BaseUtil {

namespace {
std::atomic<int64_t> s_AppId{::getpid()};
std::atomic<uint16_t> s_Value{0};
} // namespace

int64_t IdGenerater::GetAppId()
{
    return s_AppId;
}
void IdGenerater::SetAppId(int64_t id)
{
    s_AppId = id;
}

int64_t IdGenerater::GenerateId()
{
    const uint64_t seconds = static_cast<uint64_t>(TimeHelper::NowSeconds());
    // The counter wraps from 65535 to 0 without a carry into the seconds, and the shift keeps the
    // low 16 bits of the application id.
    return static_cast<int64_t>((static_cast<uint64_t>(s_AppId.load()) << 48) + (seconds << 16) + uint16_t(++s_Value));
}

} // namespace BaseUtil
