#include "src/sdk/services/custom_http_dns_service.h"

#include "engine/core/type.h"
#include "src/base/log/log_wrapper.h"

#include <arpa/inet.h>
#include <atomic>
#include <netdb.h>
#include <thread>

namespace {

constexpr int32_t kIpv4 = 2, kIpv6 = 23; // as the scripts number them

struct Lookup {
    struct Answer { // the worker's until it is done
        std::string m_Address, m_Reason;
        std::atomic<bool> m_IsDone{false};
    };
    std::string m_Domain;
    CustomHttpDnsService::Callback m_Callback;
    std::shared_ptr<Answer> m_Answer = std::make_shared<Answer>();
};
std::optional<Lookup> s_Running;

// The first address of the family, or of any; empty when there is none. A failure gives its reason.
std::string Resolve(const std::string& domain, int family, std::string& reason)
{
    addrinfo wanted{}, *found = nullptr;
    wanted.ai_socktype = SOCK_STREAM;
    if (int error = ::getaddrinfo(domain.c_str(), nullptr, &wanted, &found)) {
        reason = ::gai_strerror(error);
        return "";
    }
    char text[NI_MAXHOST] = {};
    const addrinfo* address = found;
    while (address && family != AF_UNSPEC && address->ai_family != family)
        address = address->ai_next;
    if (address)
        ::getnameinfo(address->ai_addr, address->ai_addrlen, text, sizeof text, nullptr, 0, NI_NUMERICHOST);
    ::freeaddrinfo(found);
    return text;
}

} // namespace

void CustomHttpDnsService::GetAddrByName(const std::string& domain, const Callback& func)
{
    if (s_Running) {
        if (func)
            func("", 1);
        return;
    }
    Lookup lookup{domain, func};
    // Nobody joins it: a name server may take half a minute, and the game must be able to end meanwhile.
    std::thread([domain, answer = lookup.m_Answer] {
        answer->m_Address = Resolve(domain, AF_UNSPEC, answer->m_Reason);
        answer->m_IsDone = true;
    }).detach();
    s_Running = std::move(lookup); // last: a device without room for another thread throws, and may be asked again
}

void CustomHttpDnsService::Update()
{
    if (!s_Running || !s_Running->m_Answer->m_IsDone)
        return;
    const Lookup done = std::move(*s_Running);
    s_Running.reset(); // the callback may ask for the next one
    if (!done.m_Answer->m_Reason.empty())
        LogWrapper::LogError("Dns.GetHostEntry ", done.m_Domain, done.m_Answer->m_Reason);
    if (done.m_Callback)
        done.m_Callback(done.m_Answer->m_Address, 0);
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
    unsigned char bytes[sizeof(in6_addr)];
    return ::inet_pton(AF_INET, address.c_str(), bytes) == 1 || ::inet_pton(AF_INET6, address.c_str(), bytes) == 1;
}

void DescribeHttpDnsService()
{
    using S = CustomHttpDnsService;
    tessel::Describe<S>("CustomHttpDnsService")
        .Static("GetAddrByName", &S::GetAddrByName, tessel::Defaults(nullptr))
        .Static("Update", &S::Update)
        .Static("AgainAnalysis", &S::AgainAnalysis)
        .Static("Ip4or6IsValid", &S::Ip4or6IsValid)
        .Static("IpIsValid", &S::IpIsValid);
}
