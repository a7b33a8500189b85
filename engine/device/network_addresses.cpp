/*
 * Collects the device's own IP addresses as text, in two independent ways. OfInterfaces walks the
 * system's interface list and keeps the interfaces that have a gateway in the kernel's routing
 * tables, while OfHostName asks the resolver for the machine's own name. Both hand their socket
 * addresses to Add, which turns them into text. A failed interface listing gives an empty result,
 * a failed name lookup throws.
 */
#include "engine/device/network_addresses.h"

#include <arpa/inet.h>
#include <fstream>
#include <ifaddrs.h>
#include <iterator>
#include <map>
#include <memory>
#include <net/if.h>
#include <netdb.h>
#include <set>
#include <sstream>
#include <stdexcept>
#include <unistd.h>

namespace tessel {

namespace {

// Appends nothing for a null address or for a family other than IPv4 and IPv6, so callers can pass
// on whatever the system lists.
void Add(std::vector<NetworkAddress>& to, const sockaddr* address)
{
    char text[INET6_ADDRSTRLEN];
    if (address && address->sa_family == AF_INET)
        inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in*>(address)->sin_addr, text, sizeof text);
    else if (address && address->sa_family == AF_INET6)
        inet_ntop(AF_INET6, &reinterpret_cast<const sockaddr_in6*>(address)->sin6_addr, text, sizeof text);
    else
        return;
    to.push_back({text, address->sa_family == AF_INET6});
}

// The kernel's routing tables: a line a route, columns between blanks, gateways in hexadecimal.
std::set<std::string> InterfacesWithGateway()
{
    std::set<std::string> names;
    auto read = [&](const char* file, size_t gatewayColumn, auto nameOf) {
        std::ifstream table(file);
        for (std::string line; std::getline(table, line);) {
            std::istringstream words(line);
            std::vector<std::string> columns{std::istream_iterator<std::string>(words), {}};
            // A gateway of zeros means that the route has none: 00000000 is passed over, 0101A8C0
            // counts. A table that cannot be opened has no lines and adds no names.
            if (columns.size() > gatewayColumn && columns[gatewayColumn].find_first_not_of('0') != std::string::npos)
                names.insert(nameOf(columns));
        }
    };
    read("/proc/net/route", 2, [](auto& columns) { return columns.front(); });
    read("/proc/net/ipv6_route", 4, [](auto& columns) { return columns.back(); });
    return names;
}

} // namespace

std::vector<NetworkAddress> NetworkAddresses::OfInterfaces()
{
    ifaddrs* list = nullptr;
    if (getifaddrs(&list) != 0)
        return {};
    // Holds the head of the list for freeing, since the loop below moves list on until it is null.
    std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> owner(list, freeifaddrs);
    const std::set<std::string> outside = InterfacesWithGateway();
    std::map<unsigned, std::vector<NetworkAddress>> byInterface; // the system lists all of one family first
    for (; list; list = list->ifa_next)
        if (!(list->ifa_flags & IFF_LOOPBACK) && outside.contains(list->ifa_name))
            Add(byInterface[if_nametoindex(list->ifa_name)], list->ifa_addr);
    // The map runs by rising interface index, so the IPv4 and IPv6 addresses of one interface end
    // up side by side.
    std::vector<NetworkAddress> all;
    for (auto& [index, addresses] : byInterface)
        all.insert(all.end(), addresses.begin(), addresses.end());
    return all;
}

std::vector<NetworkAddress> NetworkAddresses::OfHostName()
{
    char name[256] = "";
    // The buffer starts zeroed and its last byte is never offered, so a name that was cut off
    // still ends in a zero.
    gethostname(name, sizeof name - 1);
    addrinfo hints{}, *list = nullptr;
    hints.ai_socktype = SOCK_STREAM; // otherwise each address comes once a protocol
    if (const int error = getaddrinfo(name, nullptr, &hints, &list); error != 0)
        throw std::runtime_error(std::string("cannot look up ") + name + ": " + gai_strerror(error));
    std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> owner(list, freeaddrinfo);
    std::vector<NetworkAddress> all;
    for (; list; list = list->ai_next)
        Add(all, list->ai_addr);
    return all;
}

} // namespace tessel
