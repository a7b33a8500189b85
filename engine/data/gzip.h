// Gzip in memory. Any thread.
#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace tessel {

struct Gzip {
    static std::string Pack(std::string_view bytes, int level = 6);
    // None when the bytes are damaged or would unpack to more than `limit`: a few kB may claim gigabytes.
    static std::optional<std::string> Unpack(std::string_view bytes, size_t limit);
};

} // namespace tessel
