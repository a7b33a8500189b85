// A small file from the content server, whole in memory. To be awaited on the main thread; `onProgress` is not called
// any more once nobody holds the answer.
#pragma once
#include "engine/core/clock.h"
#include "engine/http/http_client.h"

#include <functional>

namespace HotUpdate {

inline std::shared_ptr<tessel::HttpRequest> WebFetch(const std::string& url, size_t mostBytes,
                                                     std::function<void(float)> onProgress)
{
    constexpr double kStandstill = 60; // seconds without a byte; a slow line may take as long as it needs
    const auto request = std::make_shared<tessel::HttpRequest>(url);
    request->m_Timeout = kStandstill;
    request->m_MostBytes = mostBytes;
    request->m_OnProgress = [onProgress = std::move(onProgress), r = request.get()](int64_t got, int64_t expected) {
        r->m_Timeout = double(tessel::Clock::Nanoseconds()) / 1e9 - r->StartedAt() + kStandstill;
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
