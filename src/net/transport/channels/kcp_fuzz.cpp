// One end of a KCP conversation against a peer who sends any blocks.
#include "src/net/transport/channels/kcp.h"

#include <cstring>

using BaseUtil::Kcp;

// The input steers one conversation: each round takes a length byte and at most that many bytes
// after it, so the input shrinks by at least one and the loop ends.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    constexpr uint32_t kConv = 7;
    size_t sent = 0;
    Kcp kcp(kConv, [&](const uint8_t* block, int32_t length) { sent += block[length - 1]; });
    std::vector<uint8_t> block, message;
    for (uint32_t now = 0; size > 0;) {
        const size_t length = std::min<size_t>(size - 1, data[0]);
        block.assign(data + 1, data + 1 + length);
        // Only the low byte of `len` is kept, so a length of 10 puts the next header at 34.
        for (size_t at = 0; at + Kcp::kOverhead <= block.size(); at += Kcp::kOverhead + block[at + 20]) {
            std::memcpy(&block[at], &kConv, sizeof(kConv)); // else hardly anything gets past the first test
            block[at + 4] = 81 + block[at + 4] % 4;
            std::memset(&block[at + 21], 0, 3);
        }
        kcp.Input(block.data(), static_cast<int32_t>(length));
        // The length also steers the round: 6 sends and takes messages, 9 sends but leaves them
        // unread, so that they can pile up.
        if (length % 3 == 0)
            kcp.Send(data, static_cast<int32_t>(size));
        kcp.Update(now += static_cast<uint32_t>(length) * 5);
        while (length % 2 == 0 && kcp.PeekSize() >= 0)
            kcp.Recv(message);
        data += 1 + length;
        size -= 1 + length;
    }
    return 0;
}
