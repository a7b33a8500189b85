// Connections over WebSocket: every send is one binary message, and where a message ends means nothing to the layers
// above. "wss" checks the server's certificate against the system's roots, and its name.
#pragma once
#include "src/net/transport/channels/stream_service.h"

namespace BaseUtil {

class WService : public AStreamService {
public:
    using AStreamService::AStreamService;
    std::shared_ptr<AChannel> AddChannel(const std::string& address) override; // "wss://game.example:443"

private:
    void OnAccepted(tcp::socket socket) override;
    void OnAcceptFailed(const ErrorCode& error) override;
};

} // namespace BaseUtil
