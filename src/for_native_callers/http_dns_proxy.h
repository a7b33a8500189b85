// Where an HTTP client could ask for host names to be resolved over HTTP. There is no such service: the client resolves
// them itself, and these look-ups find nothing.
#pragma once
#include "src/hotupdate/download/download_manager.h"

struct HttpDnsProxy {
    static bool UseHttpDns() { return DownloadManager::UseHttpDns(); }
    static std::vector<std::string> ResolveHost(const std::string& /*host*/) { return {}; }
    static void ResolveHostAsync(const std::string& /*host*/, const tessel::Delegate<void(const std::string&)>&) {}
};
