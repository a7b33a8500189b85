// A small file from the content server, whole in memory. To be awaited on the main thread.
#pragma once
#include "engine/http/http_client.h"

#include <functional>

namespace HotUpdate {

inline std::shared_ptr<tessel::HttpRequest> WebFetch(const std::string& url, std::function<void(float)> onProgress)
{
    auto request = std::make_shared<tessel::HttpRequest>(url);
    request->m_OnProgress = [onProgress = std::move(onProgress)](int64_t got, int64_t expected) {
        if (expected > 0)
            onProgress(float(double(got) / double(expected)));
    };
    tessel::HttpClient::Shared().Send(request);
    return request;
}

} // namespace HotUpdate
