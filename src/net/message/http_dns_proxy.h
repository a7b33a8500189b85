// Where an HTTP client asks for addresses from a DNS service over HTTP. There is none: clients resolve names
// themselves.
#pragma once
#include "engine/core/delegate.h"

#include <string>

namespace BaseUtil {

struct HttpDnsProxy {
    static bool UseHttpDns() { return false; }
    static std::vector<std::string> ResolveHost(const std::string&) { return {}; }
    static void ResolveHostAsync(const std::string&, const tessel::Delegate<void(const std::string&)>&) {}
};

} // namespace BaseUtil
