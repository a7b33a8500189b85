// Web pages in the SDK's view. Answers of page scripts come on the adapter's threads.
#pragma once
#include "src/sdk/adapter/qova_base_result.h"
#include "src/sdk/modules/result_events.h"

namespace QOVA {

struct QOVAWebViewResult : QOVABaseResult {
    QOVA_RECORD(QOVAWebViewResult, QOVABaseResult)
    int32_t MsgType = 0;
    // Stays text and is not parsed here; an observer that needs its content has to parse it.
    Text MsgJsonData;
};

// Counting starts at 1, so Portrait is 2 and Landscape is 3, and a zeroed value names none of
// them. An entry put in between would shift the numbers after it.
enum class QOVAWebViewOrientation : int32_t { Auto = 1, Portrait, Landscape };

struct QOVAWebView {
    static void OpenUrl(const Text& url, QOVAWebViewOrientation screenOrientation, bool fullScreenEnable,
                        bool encryptEnable, bool systemBrowserEnable, const Text& extraJson);
    static void OpenUrlInsideGame(const Text& url, int32_t left, int32_t top, int32_t width, int32_t height,
                                  tessel::Pointer callback, bool encryptEnable, const Text& extraJson);
    static Text GetEncryptUrl(const Text& url);
    static void CallJS(const Text& jsonJsParam);

    // Has to stand before QOVA_OBSERVERS, whose parameter types are taken from it.
    inline static ResultEvents<QOVAWebViewResult> WebViewResultEvents{"No callback for WebViewResultEvents !"};
    QOVA_OBSERVERS(AddWebViewResultObserver, RemoveWebViewResultObserver, WebViewResultEvents)
};

} // namespace QOVA
