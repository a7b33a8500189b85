/*
 * Turns the device's reachability number into a kind of network, and registers the queries and
 * their constants under the names that scripts use. Nothing is stored: each query asks the device
 * again, so two in a row may differ.
 */
#include "src/net/transport/net_state.h"

#include "engine/core/type.h"
#include "engine/device/application.h"

namespace BaseUtil {

NetState::WayType NetState::Way()
{
    const int reachability = tessel::Application::GetReachability();
    // The cast relies on WayType keeping 0 to 2 in the device's order: 2 becomes LocalArea.
    // Anything else, such as -1 or 7, becomes Other, for which UseNetwork() is true.
    return reachability >= 0 && reachability <= 2 ? static_cast<WayType>(reachability) : WayType::Other;
}

void DescribeNetState()
{
    using Way = NetState::WayType;
    tessel::Describe<NetState>("BaseUtil.NetState")
        .Static("Way", &NetState::Way)
        .Static("UseNetwork", &NetState::UseNetwork)
        .Static("UseCarrierData", &NetState::UseCarrierData)
        .Static("UseLocalArea", &NetState::UseLocalArea);
    // A value added to WayType needs a line here before scripts can name it.
    tessel::Describe<Way>("BaseUtil.NetState.WayType")
        .Constant("None", Way::None)
        .Constant("CarrierData", Way::CarrierData)
        .Constant("LocalArea", Way::LocalArea)
        .Constant("Other", Way::Other);
}

} // namespace BaseUtil
