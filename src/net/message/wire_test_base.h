// Bytes as the tests write them down: "07 00 00 00 09".
#pragma once
#include "src/net/transport/streams/net_in_stream.h"
#include "src/net/transport/streams/net_out_stream.h"

#include <cstdio>
#include <sstream>

namespace BaseUtil {

// Ends at the first word that is no hex number. A word above FF keeps its low byte.
inline NetBuffer FromHex(const std::string& hex)
{
    NetBuffer buffer;
    std::istringstream words(hex);
    for (unsigned byte; words >> std::hex >> byte;) {
        const auto value = static_cast<uint8_t>(byte);
        buffer.Append(&value, 1);
    }
    return buffer;
}

// The reverse of FromHex, with a space before each byte but the first. A word needs four chars:
// the space, two digits and the closing zero.
inline std::string ToHex(const NetBuffer& buffer)
{
    std::string hex;
    char word[4];
    for (int32_t i = 0; i < buffer.length(); ++i) {
        std::snprintf(word, sizeof word, i ? " %02X" : "%02X", buffer.bytes()[i]);
        hex += word;
    }
    return hex;
}

} // namespace BaseUtil
