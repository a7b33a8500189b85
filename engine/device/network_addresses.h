// The device's own network addresses.
#pragma once
#include <string>
#include <vector>

namespace tessel {

struct NetworkAddress {
    std::string m_Text;
    bool m_IsV6 = false;
};

struct NetworkAddresses {
    static std::vector<NetworkAddress> OfInterfaces(); // those that lead outside: no loopback, a gateway behind it
    static std::vector<NetworkAddress> OfHostName(); // what the device's own name resolves to; throws when it does not
};

} // namespace tessel
