/*
 * Forwards the web view calls to the platform adapter and gives the JSON keys of the record that
 * carries page messages back. Such messages come through WebViewResultEvents in the header; of the
 * calls, only GetEncryptUrl returns something.
 */
#include "src/sdk/modules/qova_web_view.h"

#include "engine/data/text.h"

namespace QOVA {

const Properties QOVAWebViewResult::s_Properties = {
    Prop<&QOVAWebViewResult::MsgType>("MsgType", "msg_type_"),
    Prop<&QOVAWebViewResult::MsgJsonData>("MsgJsonData", "msg_json_data_"),
};

void QOVAWebView::OpenUrl(const Text& url, QOVAWebViewOrientation screenOrientation, bool fullScreenEnable,
                          bool encryptEnable, bool systemBrowserEnable, const Text& extraJson)
{
    Adapter::Guarded("OpenUrl", "open_url_adapter", url, screenOrientation, fullScreenEnable, encryptEnable,
                     systemBrowserEnable, extraJson);
}
Text QOVAWebView::GetEncryptUrl(const Text& url)
{
    return Adapter::Ask("GetEncryptUrl", Text(), "get_encrypt_url_adapter", url);
}
void QOVAWebView::CallJS(const Text& jsonJsParam)
{
    Adapter::Guarded("CallJS", "call_js_adapter", jsonJsParam);
}

// Opens no page: it logs the call and a warning. The pointer and the bool stay unnamed because
// neither is used, so the callback is not called from here.
void QOVAWebView::OpenUrlInsideGame(const Text& url, int32_t left, int32_t top, int32_t width, int32_t height,
                                    tessel::Pointer, bool, const Text& extraJson)
{
    QOVALog::Log(tessel::Format("OpenUrl url={0} left={1} top={2} width={3} height={4} extraJson={5}", url.value_or(""),
                                left, top, width, height, extraJson.value_or("")));
    QOVALog::LogWarning("function not support");
}

} // namespace QOVA
