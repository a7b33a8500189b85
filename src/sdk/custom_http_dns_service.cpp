/*
 * Resolves host names to address texts for scripts, either in the background or while the caller
 * waits. GetAddrByName starts a worker and parks it with its callback in s_Running; Update later
 * finds it done and hands the address over. AgainAnalysis calls the same Resolve directly and
 * blocks until it returns. One background lookup runs at a time.
 */
#include "src/sdk/custom_http_dns_service.h"

#include "engine/core/operation.h"
#include "engine/core/type.h"
#include "src/base/log_wrapper.h"

#include <arpa/inet.h>
#include <netdb.h>

namespace {

// The value of AF_INET6 differs between platforms, so AgainAnalysis translates these numbers
// instead of passing them on.
constexpr int32_t kIpv4 = 2, kIpv6 = 23; // as the scripts number them

struct Lookup {
    std::shared_ptr<tessel::AsyncOp> m_Work;
    std::shared_ptr<std::string> m_Address; // the worker's until it is done
    CustomHttpDnsService::Callback m_Callback;
};
std::optional<Lookup> s_Running;

// The first address of the family, or of any; an empty text and the reason when there is none.
std::string Resolve(const std::string& domain, int family, std::string& reason)
{
    addrinfo wanted{}, *found = nullptr;
    wanted.ai_family = family;
    // Without a socket type getaddrinfo may list the same address once for each type.
    wanted.ai_socktype = SOCK_STREAM;
    if (int error = ::getaddrinfo(domain.c_str(), nullptr, &wanted, &found)) {
        reason = ::gai_strerror(error);
        return "";
    }
    char text[NI_MAXHOST] = {};
    // NI_NUMERICHOST asks for the address in digits instead of a reverse lookup of its name.
    if (found)
        ::getnameinfo(found->ai_addr, found->ai_addrlen, text, sizeof text, nullptr, 0, NI_NUMERICHOST);
    ::freeaddrinfo(found);
    return text;
}

} // namespace

void CustomHttpDnsService::GetAddrByName(const std::string& domain, const Callback& func)
{
    if (s_Running) {
        // The 1 tells the caller at once that another lookup is running; the request is dropped,
        // not queued.
        if (func)
            func("", 1);
        return;
    }
    auto address = std::make_shared<std::string>();
    // The worker holds its own copy of the domain and a share of the address, so neither depends
    // on the caller's stack.
    auto work = tessel::RunInBackground([domain, address] {
        std::string reason;
        *address = Resolve(domain, AF_UNSPEC, reason);
        if (!reason.empty())
            LogWrapper::LogError("Dns.GetHostEntry ", domain, reason);
    });
    s_Running = {std::move(work), std::move(address), func};
}

void CustomHttpDnsService::Update()
{
    if (!s_Running || !s_Running->m_Work->IsDone())
        return;
    Lookup done = std::move(*s_Running);
    s_Running.reset(); // the callback may ask for the next one
    // The 0 means that the lookup has ended; a failed one also brings 0, with an empty address.
    if (done.m_Callback)
        done.m_Callback(*done.m_Address, 0);
}

std::string CustomHttpDnsService::AgainAnalysis(const std::string& domain, int32_t addr_type)
{
    if (addr_type != kIpv4 && addr_type != kIpv6)
        return "";
    std::string reason;
    std::string address = Resolve(domain, addr_type == kIpv4 ? AF_INET : AF_INET6, reason);
    if (!reason.empty())
        LogWrapper::LogError("CustomHttpDnsService.AgainAnalysis api exception " + reason);
    return address;
}

bool CustomHttpDnsService::Ip4or6IsValid(const std::string& address)
{
    // Sized for IPv6, the larger of the two. The bytes are dropped, as only the return value
    // counts: "::1" passes, a host name or "1.2.3" does not.
    unsigned char bytes[sizeof(in6_addr)];
    return ::inet_pton(AF_INET, address.c_str(), bytes) == 1 || ::inet_pton(AF_INET6, address.c_str(), bytes) == 1;
}

void DescribeHttpDnsService()
{
    using S = CustomHttpDnsService;
    tessel::Describe<S>("CustomHttpDnsService")
        .Static("GetAddrByName", &S::GetAddrByName, 1)
        .Static("AgainAnalysis", &S::AgainAnalysis)
        .Static("Ip4or6IsValid", &S::Ip4or6IsValid)
        .Static("IpIsValid", &S::IpIsValid);
}
