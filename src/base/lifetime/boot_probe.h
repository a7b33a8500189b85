// What the base library asks of the boot component, which fills it.
#pragma once
#include <atomic>

namespace BaseUtil {

enum class BootPhase { NotStarted, Running, Quitting };

struct BootProbe {
    inline static std::atomic<BootPhase> s_Phase{BootPhase::NotStarted};
};

} // namespace BaseUtil
