// A small file from the content server, whole in memory. To be awaited on the main thread; `onProgress` is not called
// any more once nobody holds the answer.
#pragma once
#include "engine/http/http_client.h"

#include <functional>
#include <limits>

namespace HotUpdate {

inline std::shared_ptr<tessel::HttpRequest> WebFetch(const std::string& url, size_t mostBytes,
                                                     std::function<void(float)> onProgress)
{
    const auto request = std::make_shared<tessel::HttpRequest>(url);
    request->m_Timeout = std::numeric_limits<double>::infinity(); // a slow line may take as long as it needs
    request->m_Standstill = 60;
    request->m_MostBytes = mostBytes;
    request->m_OnProgress = [onProgress = std::move(onProgress)](int64_t got, int64_t expected) {
        if (expected > 0)
            onProgress(float(double(got) / double(expected)));
    };
    tessel::HttpClient::Shared().Send(request);
    return {request.get(), [request](tessel::HttpRequest*) {
                request->m_OnProgress = nullptr;
                request->Abort();
            }};
}

} // namespace HotUpdate
