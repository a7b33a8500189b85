// What a server sends, as wild as the fuzzer can make it: whole envelopes, and fields behind their checksum, which it
// would never guess.
#include "src/net/message/event_packet.h"
#include "src/net/message/lua_messages.h"
#include "src/net/message/net_message_factory.h"
#include "src/net/transport/log_net.h"

using namespace BaseUtil;

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    LogNet::enable_net_log_debug = false;
    MessageRegister::RegisterEvents();
    NetMessageFactoryLua::RegisterMessage(3000, LuaEventType::LMT_CallReplyEvent, false, true, "Any");
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    static constexpr int32_t ids[] = {11, 12, 2011, 2013, 2017};
    if (size == 0 || size > 1 << 20)
        return 0;
    NetBuffer buffer(static_cast<int32_t>(size - 1)); // no spare byte: a read beyond the end is seen
    buffer.Append(data + 1, static_cast<int32_t>(size - 1));
    NetInStream ins(buffer);
    if (*data >= std::size(ids)) {
        EventPacket().FromStream(ins);
        return 0;
    }
    const auto msg = NetMessageFactory::CreateMessage(ids[*data]);
    try {
        msg->LoadFields(ins);
    } catch (const std::exception&) {
        return 0;
    }
    NetBuffer again; // what was read can be sent
    NetOutStream outs(again);
    msg->SaveFields(outs);
    return 0;
}
