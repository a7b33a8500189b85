// Game servers over every transport: calls, pushes, a lost connection and the next one.
#include "src/luahost/script_manager.h"
#include "src/net/message/lua_messages.h"
#include "src/net/message/net_center.h"
#include "tests/soak/soak_test_base.h"

using namespace BaseUtil;

namespace {

// Gives a message type its attribute with a fixed id, so that it can be made without arguments, as
// the server below does for its replies and pushes.
template <class Message, LuaEventType Type, int32_t Id>
struct Echo : Message {
    Echo() : Message(std::make_shared<LuaEventAttr>(Id, Type, false, true, "Echo")) {}
};
using Request = Echo<LuaCallRequestEvent, LuaEventType::LMT_CallRequestEvent, 9000>;
using Reply = Echo<LuaCallReplyEvent, LuaEventType::LMT_CallReplyEvent, 9001>;
using News = Echo<LuaSvrPushEvent, LuaEventType::LMT_SvrPushEvent, 9002>;

class SoakServer : public Soak, public testing::WithParamInterface<NetworkProtocol> {
protected:
    // Joins the three counts of the script into one text, so answers 1, news 1 and ends 0 read
    // "110". That is clear only while each count has a single digit. The counts are polled,
    // because messages arrive some frames after the call.
    void Hears(int answers, int news, int ends)
    {
        const auto counts = [] {
            return ScriptManager::Instance()
                ->GetLuaState()
                ->Run("return player.answers .. player.news .. player.ends", "=soak")
                .at(0)
                .To<std::string>();
        };
        const std::string expected = tessel::Format("{0}{1}{2}", answers, news, ends);
        EXPECT_TRUE(Until([&] { return counts() == expected; }, 1)) << counts() << " in place of " << expected;
    }
};

TEST_P(SoakServer, CallsPushesAndALostConnection)
{
    MessageServer server(GetParam());
    // Every call is answered by one push and one reply, so answers and news rise together.
    server.Answer<Request>([&server](const auto&) {
        server.Push(std::make_shared<News>());
        return std::make_shared<Reply>();
    });
    server.Start();
    auto patient = std::make_shared<NetworkCfgInfoDc>(); // the clock runs as fast as ours, and the machine may be busy
    patient->max_wait_tick4_connect = patient->max_wait_tick4_recv = 60'000;
    NetCenter::Instance()->SetCfgInfo(patient);
    // Taken once and used in all rounds, so the server has to come back on the same address after
    // each Stop.
    const NetAddrInfo address = server.Address();
    Run(R"(player = require "soak_player")");
    // The counts have to begin at zero with each Enter, as every round expects the same numbers.
    // Stop cuts a live connection and raises only the ends. The next Ask names no address: the
    // player has to connect again by itself. The server is running again at the end, ready for the
    // next round.
    ExpectNothingStays([&] {
        Run(tessel::Format(R"(player:Enter("{0}", {1}, {2}) player:Ask())", address.host, address.port,
                           int(address.protocol)));
        Hears(1, 1, 0);
        server.Stop();
        Hears(1, 1, 1);
        Interrupt();
        server.Start();
        Run("player:Ask()");
        Hears(2, 2, 1);
        Run("player:Leave()");
    });
}

INSTANTIATE_TEST_SUITE_P(, SoakServer,
                         testing::Values(NetworkProtocol::TCP, NetworkProtocol::KCP, NetworkProtocol::WebSocket),
                         [](const auto& protocol) { return ToString(protocol.param); });

} // namespace
