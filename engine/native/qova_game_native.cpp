// The native component of the publisher's panels. Its scripted answers are
//
//   { "method": 1, "json": { "code": 0, "seq_id": "7", "text": "…" } }     1: of a post, 2: of a download
//
// and wait, in their order, while their callback is none. The "result" of GameNative_GetFramePath is the cached frame.
#include "engine/native/scripted_library.h"

#include <mutex>
#include <utility>
#include <vector>

extern const char* const kLibraryName = "QOVAGameNative";

namespace {

using ResultCallback = void (*)(uint32_t code, Text seq_id, Text text);

class Outlet {
public:
    void Set(ResultCallback callback)
    {
        std::lock_guard lock(m_Lock);
        m_Callback = callback;
        Flush();
    }
    void Send(std::string answer)
    {
        std::lock_guard lock(m_Lock);
        m_Waiting.push_back(std::move(answer));
        Flush();
    }

private:
    void Flush()
    {
        if (!m_Callback)
            return;
        for (const std::string& answer : std::exchange(m_Waiting, {}))
            m_Callback(scripted::FieldOf(answer.c_str(), "code").As<uint32_t>(),
                       scripted::FieldOf(answer.c_str(), "seq_id").m_Text.c_str(),
                       scripted::FieldOf(answer.c_str(), "text").m_Text.c_str());
    }

    std::mutex m_Lock; // guards the rest, also during a callback: none runs once it is unregistered
    ResultCallback m_Callback = nullptr;
    std::vector<std::string> m_Waiting;
};

Outlet s_Posts, s_Downloads;

char* OnAnswer(int32_t method, Text answer)
{
    (method == 2 ? s_Downloads : s_Posts).Send(answer);
    return nullptr;
}

} // namespace

extern "C" void GameNative_Init(void* state)
{
    scripted::SetHandler(OnAnswer);
    Run<void>("GameNative_Init", "state", static_cast<const void*>(state));
}

extern "C" void GameNative_SetPostCallback(ResultCallback callback)
{
    s_Posts.Set(callback);
    Run<void>("GameNative_SetPostCallback", "callback", reinterpret_cast<const void*>(callback));
}

extern "C" void GameNative_SetDownloadCallback(ResultCallback callback)
{
    s_Downloads.Set(callback);
    Run<void>("GameNative_SetDownloadCallback", "callback", reinterpret_cast<const void*>(callback));
}

extern "C" void GameNative_GetFramePath(void (*callback)(Text file_path))
{
    char* path = Run<char*>("GameNative_GetFramePath", "callback", reinterpret_cast<const void*>(callback));
    if (callback)
        callback(path);
    else
        scripted::Forget("GameNative_GetFramePath");
    std::free(path);
}

ENTRY(void, GameNative_ReportGameNativeSDKEvent,
      (int32_t step, Text step_name, bool result, int32_t error_code, Text error_msg), step, step_name, result,
      error_code, error_msg)
ENTRY(void, GameNative_ReportGameNativeSDKError, (Text error_name, int32_t error_code, Text error_msg, Text extra_json),
      error_name, error_code, error_msg, extra_json)
