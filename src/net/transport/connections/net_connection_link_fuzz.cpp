// A link and two pipes against a peer, and an owner, who do anything in any order.
#include "src/net/transport/connections/net_connection_pipe.h"
#include "src/net/transport/fake_transport.h"
#include "src/net/transport/log_net.h"

using namespace BaseUtil;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    LogNet::enable_net_log_debug = false;
    SteppedNet net;
    net.m_Context.MaxFrameSize = 3000;
    auto link =
        std::make_shared<NetConnectionLink>(net.m_Context, NetAddrInfo("host", 1), std::make_shared<NetToken>(), "");
    std::vector<std::shared_ptr<NetConnection>> all{link};
    for (int i = 0; i < 2; ++i) // unknown tokens: the easiest to hit
        all.push_back(
            std::make_shared<NetConnectionPipe>(net.m_Context, NetToken(NetTokenType::TOKEN_UNKNOW, i, 0), link, ""));
    for (auto& connection : all) {
        connection->RecvDoneCallback.Add([](NetConnection& from, NetBuffer& payload) {
            if (payload.length() > 40)
                from.Disconnect("long");
        });
        connection->ConnectClosedCallback.Add([](NetConnection& from, const std::string& reason) {
            if (reason == "long")
                from.Connect();
        });
        connection->Init();
    }

    // Each step is one byte: what happens in its upper half, to which connection in its lower one.
    while (size > 0) {
        const int what = *data >> 4, which = *data & 15;
        ++data;
        --size;
        auto& one = *all[which % all.size()];
        auto peer = net.m_Service->m_Latest;
        if (what == 0)
            one.Connect();
        else if (what == 1)
            one.Disconnect("owner");
        else if (what == 2)
            net.Wait(which * 1000);
        else if (what == 3 && link->IsConnecting())
            peer->Connected();
        else if (what == 4 && peer)
            peer->Fail("peer");
        else if (what == 5)
            one.Send(std::make_shared<NetBuffer>());
        else if (peer && link->IsConnected()) {
            const size_t length = std::min<size_t>(size, what == 15 ? size : which * 5);
            peer->Receive({data, data + length});
            data += length;
            size -= length;
        }
    }
    for (auto& connection : all)
        connection->Dispose();
    return 0;
}
