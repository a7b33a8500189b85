#include "src/net/transport/net_state.h"

#include "engine/device/application.h"

namespace BaseUtil {

NetState::WayType NetState::Way()
{
    const int reachability = tessel::Application::GetReachability();
    return reachability >= 0 && reachability <= 2 ? static_cast<WayType>(reachability) : WayType::Other;
}

} // namespace BaseUtil
