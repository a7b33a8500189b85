// The publisher's network acceleration.
#pragma once
#include <cstdint>

namespace QOVA {
enum class DRUVModule : int32_t { DialTest = 1, Accelerator, All };
}

namespace DRUV {

struct DRUVAPI { // failures are logged
    static void Init(QOVA::DRUVModule module_);
    static void SetDialTestEnabled(bool isEnabled);
};

} // namespace DRUV
