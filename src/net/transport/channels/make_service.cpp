/*
 * Maps a protocol to its service class and, given an address, has the service listen before the
 * caller gets it.
 */
#include "src/net/transport/channels/k_service.h"
#include "src/net/transport/channels/t_service.h"
#include "src/net/transport/channels/w_service.h"
#include "src/net/transport/connections/net_context.h"

namespace BaseUtil {

namespace {
template <class Service>
std::shared_ptr<AService> Make(NetThreadSync& thread, const IPEndPoint* listenAt)
{
    // The shared_ptr must exist before Listen, because AStreamService calls shared_from_this for
    // its first accept.
    auto service = std::make_shared<Service>(thread);
    if (listenAt)
        service->Listen(*listenAt);
    return service;
}
} // namespace

std::shared_ptr<AService> MakeService(NetThreadSync& thread, NetworkProtocol protocol, const IPEndPoint* listenAt)
{
    switch (protocol) {
    case NetworkProtocol::TCP:
        return Make<TService>(thread, listenAt);
    case NetworkProtocol::KCP:
        return Make<KService>(thread, listenAt);
    case NetworkProtocol::WebSocket:
        return Make<WService>(thread, listenAt);
    }
    // Reached only by a number outside the enum.
    return nullptr;
}

} // namespace BaseUtil
