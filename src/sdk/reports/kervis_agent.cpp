/*
 * Starts the native crash library and feeds it from the log, from uncaught exceptions and with
 * answers to its questions during a crash. Requests reach the library through Call, which looks up
 * the entry by name. InitWithAppId hooks into the log and the terminate handler, while callbacks
 * are registered separately.
 */
#include "src/sdk/reports/kervis_agent.h"

#include "engine/core/log.h"
#include "engine/data/text.h"
#include "engine/native/native_library.h"

#include <cstdlib>
#include <cstring>
#include <exception>
#include <mutex>
#include <vector>

namespace {

bool s_IsInitialized = false;
std::string s_CrashUploadUrl;
std::terminate_handler s_TerminateBefore = nullptr;
std::mutex s_Lock;
std::vector<std::shared_ptr<KervisCallback>> s_Callbacks; // guarded by s_Lock: a crashing thread asks them

template <class... A>
void Diagnose(const char* pattern, const A&... arguments)
{
    if (KervisAgent::s_DebugMode)
        tessel::Log::Write(tessel::LogKind::Message, tessel::Format(pattern, arguments...));
}

// A client without its crash library goes on without crash reports.
template <class... A>
void Call(const char* entry, A... arguments)
{
    // Never deleted, so it outlasts the static objects destroyed at exit. Each list of argument
    // types has its own.
    static auto* library = new tessel::NativeLibrary("ZYQMCrash");
    try {
        library->Entry<void(A...)>(entry)(arguments...);
    } catch (const std::exception& e) {
        // Only a warning, because OnLogEntry forwards errors: logging one here would lead back
        // into Call and, with the library missing, go round without end.
        tessel::Log::Warning(std::string("Crash reports: ") + e.what());
    }
}

char* OnQuestion(int32_t methodId, int32_t crashType)
{
    std::string answer;
    try {
        std::lock_guard lock(s_Lock);
        // Answers are joined in the order of registration. If a callback throws, those before it
        // are kept.
        for (auto& callback : s_Callbacks)
            answer += callback->OnCrashBaseRetEvent(methodId, crashType);
    } catch (...) { // a report with less is better than none
    }
    // A copy from malloc, since answer is destroyed on return.
    return ::strdup(answer.c_str());
}

void OnLogEntry(const tessel::LogEntry& entry)
{
    if (entry.m_Kind == tessel::LogKind::Error || entry.m_Kind == tessel::LogKind::Exception)
        Call("zyqm_report", entry.m_Kind == tessel::LogKind::Error ? "error" : "exception", entry.m_Text.c_str(),
             entry.m_Stack.c_str());
}

[[noreturn]] void OnUncaught()
{
    const auto error = std::current_exception();
    Call("zyqm_report", "uncaught", tessel::TextOf(error).c_str(), tessel::TracebackOf(error).c_str());
    // The handler that was set before still gets its turn; abort ends the program should it
    // return.
    s_TerminateBefore();
    std::abort();
}

} // namespace

void KervisAgent::ConfigCrashServerUrl(const std::string& crashServerUrl)
{
    s_CrashUploadUrl = crashServerUrl;
    Diagnose("Config crashServerUrl:{0}", crashServerUrl);
    Call("zyqm_set_server_url", crashServerUrl.c_str());
}

void KervisAgent::InitWithAppId(const std::string& appId)
{
    // A second run would get OnUncaught back from set_terminate as the earlier handler, which
    // would then call itself endlessly.
    if (s_IsInitialized)
        return Diagnose("KervisAgent has already been initialized.");
    if (appId.empty())
        return;
    Call("zyqm_init", appId.c_str());
    Diagnose("Initialized with app id: {0} crashUploadUrl: {1}", appId, s_CrashUploadUrl);
    tessel::Log::s_OnEntry.Add(OnLogEntry);
    s_TerminateBefore = std::set_terminate(OnUncaught);
    s_IsInitialized = true;
}

void KervisAgent::ReRegistAllMonitors()
{
    Call("zyqm_register_monitors");
    Diagnose("ReRegistAllMonitors");
}

void KervisAgent::RegisterCrashCallback(std::shared_ptr<KervisCallback> callback)
{
    if (!callback)
        return Diagnose("RegisterCallback failed: callback is null.");
    {
        // Released before the library is called: if it asks at once on this thread, OnQuestion has
        // to take the lock itself.
        std::lock_guard lock(s_Lock);
        s_Callbacks.push_back(std::move(callback));
    }
    Call("zyqm_set_callback", reinterpret_cast<const void*>(&OnQuestion));
}

void KervisAgent::SetAppVersion(const std::string& appVersion)
{
    Call("zyqm_set_app_version", appVersion.c_str());
}

void KervisAgent::TestJavaCrash()
{
    if (!s_IsInitialized)
        return;
    Diagnose("test java crash");
    Call("zyqm_test_java_crash");
}

void KervisAgent::TestNativeCrash()
{
    if (!s_IsInitialized)
        return;
    Diagnose("test native crash");
    Call("zyqm_test_native_crash");
}
