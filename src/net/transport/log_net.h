// The network's own log lines, with one switch for all of them.
#pragma once
#include "src/base/log_wrapper.h"

struct LogNet {
    inline static bool enable_net_log_debug = true;
};
