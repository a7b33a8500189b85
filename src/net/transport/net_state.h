// What network the device has, for scripts.
#pragma once
#include <cstdint>

namespace BaseUtil {

struct NetState {
    enum class WayType : int32_t { None = 0, CarrierData = 1, LocalArea = 2, Other = 3 };

    static WayType Way();
    static bool UseNetwork() { return Way() != WayType::None; }
    static bool UseCarrierData() { return Way() == WayType::CarrierData; }
    static bool UseLocalArea() { return Way() == WayType::LocalArea; }
};

void DescribeNetState();

} // namespace BaseUtil
