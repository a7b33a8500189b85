// The network's timing settings. Scripts may install a record of their own, and change it later: every check reads it
// anew.
#pragma once
#include "engine/core/type.h"

#include <atomic>
#include <string>

namespace BaseUtil {

// A number that the main thread may change while the network thread reads it.
class SharedNumber {
public:
    SharedNumber(int32_t value = 0) : m_Value(value) {}
    SharedNumber(const SharedNumber& other) : m_Value(int32_t(other)) {}
    SharedNumber& operator=(const SharedNumber& other)
    {
        m_Value.store(other, std::memory_order_relaxed);
        return *this;
    }
    operator int32_t() const { return m_Value.load(std::memory_order_relaxed); }

private:
    std::atomic<int32_t> m_Value;
};

struct NetworkCfgInfoDc {
    std::string network_cfg_ver; // for the scripts only, like wait_tick4_report
    // Milliseconds.
    SharedNumber max_wait_tick4_send = 7000;        // between two keep-alives
    SharedNumber max_wait_tick4_recv = 25000;       // silence after which a connection closes
    SharedNumber max_wait_tick4_connect = 8000;     // after which a connect has failed
    SharedNumber max_wait_tick4_calltimelong = 500; // a synchronous call that takes longer is reported
    SharedNumber resend_delay_cd = 200;             // age at which an unacknowledged message goes out again
    SharedNumber wait_tick4_report = 30000;
};

} // namespace BaseUtil

template <>
inline constexpr tessel::Form tessel::kForm<BaseUtil::SharedNumber> = kForm<int32_t>;
template <>
struct tessel::Pass<BaseUtil::SharedNumber> {
    static bool Read(Stack& s, int i, BaseUtil::SharedNumber& to)
    {
        int32_t value = 0;
        const bool fits = Pass<int32_t>::Read(s, i, value);
        to = value;
        return fits;
    }
    static void Write(Stack& s, const BaseUtil::SharedNumber& value) { Pass<int32_t>::Write(s, value); }
};
