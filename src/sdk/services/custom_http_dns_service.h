// Looks one host name up at a time without holding a frame, and tells the scripts in a later one.
#pragma once
#include "engine/core/delegate.h"

#include <string>

struct CustomHttpDnsService {
    using Callback = tessel::Delegate<void(const std::string& address, int32_t busy)>;

    // ("", 1) at once while another look-up runs; else (address or "", 0) in a later frame.
    static void GetAddrByName(const std::string& domain, const Callback& func);
    static void Update(); // each frame while scripts run

    // Waits for the answer. The first address of the family: 2 is IPv4, 23 is IPv6.
    static std::string AgainAnalysis(const std::string& domain, int32_t addr_type);
    static bool Ip4or6IsValid(const std::string& address);
    static bool IpIsValid(const std::string& address) { return Ip4or6IsValid(address); }
};

void DescribeHttpDnsService();
