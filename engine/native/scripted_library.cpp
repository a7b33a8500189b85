// Stands in place of a publisher's native library, as a real shared library with the same entries. A script file says
// what each entry answers at once and what comes later on the library's own threads; a trace file takes every call.
//
//   { "login_adapter": { "answers": [ { "after": 30, "method": 102, "json": { "ret_code": 0 }, "times": 2 } ] },
//     "get_config_adapter": { "results": { "ANALYTICS_CRASH_CHANNEL": "" } },
//     "get_battery_level_adapter": { "result": 80 } }
//
// "series", a list, may stand in place of "json": one thread gives these answers one after the other.
// "after" is in milliseconds; "results" chooses by the first text argument. The files come from the environment
// variables <library>_SCRIPT and <library>_TRACE, or later from scripted_open.
//
// Secrets read *** in the trace. Those that the script knows itself read as it says: "secrets": { "123456": "<code>" }.
#include <nlohmann/json.hpp>

#include <atomic>
#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#define SCRIPTED_TEXT_OF(name) #name
#define SCRIPTED_NAME(name) SCRIPTED_TEXT_OF(name)

namespace {

using nlohmann::json;
using Text = const char*;
using Handler = char* (*)(int32_t method, const char* answer);

struct Bytes {
    Bytes(const void* data, int32_t size) : m_Data(static_cast<const uint8_t*>(data)), m_Size(size) {}
    const uint8_t* m_Data;
    int32_t m_Size;
};

// Names of arguments, and of members of JSON arguments, that nobody may read in a trace.
bool IsSecret(std::string name)
{
    for (char& c : name)
        c = char(std::tolower(c));
    for (const char* part : {"password", "token", "code", "sign", "secret", "_key"})
        if (name.find(part) != std::string::npos && name.find("area") == std::string::npos && name != "errorcode" &&
            name != "error_code" && name != "codetype")
            return true;
    return false;
}

struct Show {
    json m_Known; // what stands for the secrets that the script knows

    std::string Masked(const json& secret) const
    {
        return secret.is_string() && m_Known.is_object() ? m_Known.value(secret.get<std::string>(), "***") : "***";
    }
    // At any depth, also in JSON that is carried as a text. True when something was hidden.
    bool Hide(json& value, int depth = 0) const
    {
        constexpr int kDeepest = 64;
        if (depth > kDeepest) {
            value = "***";
            return true;
        }
        if (value.is_string()) {
            json inside = json::parse(value.get<std::string>(), nullptr, false);
            if (!inside.is_structured() || !Hide(inside, depth + 1))
                return false;
            value = inside.dump();
            return true;
        }
        if (!value.is_structured())
            return false;
        bool isHidden = false;
        for (auto& [key, item] : value.items()) {
            const bool isSecret = IsSecret(key) && !item.is_null() && item != "";
            if (isSecret)
                item = Masked(item);
            isHidden |= isSecret || Hide(item, depth + 1);
        }
        return isHidden;
    }

    std::string Of(const std::string& name, Text text) const
    {
        if (!text)
            return "null";
        if (IsSecret(name) && *text)
            return Masked(text);
        json inside = json::parse(text, nullptr, false);
        const bool isHidden = inside.is_structured() && Hide(inside);
        return isHidden || inside.is_object() ? inside.dump() : '"' + std::string(text) + '"';
    }
    static std::string Of(const std::string&, Bytes bytes)
    {
        std::string text;
        char digits[4];
        for (int32_t i = 0; bytes.m_Data && i < bytes.m_Size; ++i) {
            std::snprintf(digits, sizeof digits, "%02X", bytes.m_Data[i]);
            text += digits;
        }
        return text;
    }
    static std::string Of(const std::string&, const void* address) { return address ? "pointer" : "null"; }
    template <class N>
    requires std::is_arithmetic_v<N>
    static std::string Of(const std::string&, N number) { return json(number).dump(); }
};

class Library {
public:
    static Library& The()
    {
        static Library library;
        return library;
    }

    void Open(Text script, Text trace)
    {
        std::lock_guard lock(m_Lock);
        m_Trace = trace ? trace : "";
        m_Script = json::object();
        if (!script || !*script)
            return;
        std::ifstream file(script);
        m_Script = json::parse(file, nullptr, false, true);
        if (!m_Script.is_object()) {
            std::fprintf(stderr, "%s: the script %s is no JSON object\n", SCRIPTED_NAME(SCRIPTED_LIBRARY), script);
            m_Script = json::object();
        }
    }

    // The value for the entry's immediate result; none when the script says nothing.
    json Take(const std::string& entry, const std::string& line, Text firstText)
    {
        std::lock_guard lock(m_Lock);
        if (!m_Trace.empty())
            std::ofstream(m_Trace, std::ios::app) << line << '\n';
        auto found = m_Script.find(entry);
        if (found == m_Script.end())
            return {};
        std::erase_if(m_Later, [](const Later& later) { return later.m_IsOver->load(); });
        for (auto& answer : found->value("answers", json::array())) {
            // Read here: a mistake in the script is an error of the call, not the end of a thread and so of the client.
            const auto after = std::chrono::milliseconds(answer.value("after", 0));
            const int32_t method = answer.value("method", 0);
            std::vector<std::string> texts;
            for (const json& data : answer.value("series", json::array({answer.value("json", json::object())})))
                texts.push_back(data.is_string() ? data.get<std::string>() : data.dump());
            for (int i = 0; i < answer.value("times", 1); ++i) {
                auto isOver = std::make_shared<std::atomic<bool>>(false);
                m_Later.push_back({isOver, std::jthread([=, this](std::stop_token stop) {
                                       for (const std::string& text : texts)
                                           Answer(after, method, text, stop);
                                       *isOver = true;
                                   })});
            }
        }
        if (firstText)
            if (auto results = found->find("results"); results != found->end() && results->contains(firstText))
                return (*results)[firstText];
        if (auto result = found->find("result"); result != found->end())
            return result->is_null() ? json(json::value_t::discarded) : *result;
        return json();
    }

    json KnownSecrets()
    {
        std::lock_guard lock(m_Lock);
        return m_Script.value("secrets", json());
    }

    void Forget(const std::string& entry) // the script says nothing of it from now on
    {
        std::lock_guard lock(m_Lock);
        m_Script.erase(entry);
    }

    void SetHandler(Handler handler)
    {
        std::lock_guard lock(m_Lock);
        m_Handler = handler;
    }

    void Stop()
    {
        std::vector<Later> later;
        {
            std::lock_guard lock(m_Lock);
            m_Handler = nullptr;
            later.swap(m_Later);
        }
        for (auto& [isOver, thread] : later) {
            thread.request_stop();
            if (thread.get_id() == std::this_thread::get_id()) // whoever hears the answer may end the library
                thread.detach();
        }
    }

private:
    struct Later { // an answer on its way
        std::shared_ptr<std::atomic<bool>> m_IsOver;
        std::jthread m_Thread;
    };

    Library()
    {
        Open(std::getenv(SCRIPTED_NAME(SCRIPTED_LIBRARY) "_SCRIPT"),
             std::getenv(SCRIPTED_NAME(SCRIPTED_LIBRARY) "_TRACE"));
    }
    ~Library() { Stop(); }

    void Answer(std::chrono::milliseconds after, int32_t method, const std::string& text, const std::stop_token& stop)
    {
        std::unique_lock lock(m_Lock);
        std::condition_variable_any end;
        end.wait_for(lock, stop, after, [] { return false; });
        Handler handler = m_Handler;
        lock.unlock();
        if (stop.stop_requested() || !handler)
            return;
        std::free(handler(method, text.c_str()));
    }

    std::mutex m_Lock; // guards the rest
    json m_Script = json::object();
    std::string m_Trace;
    Handler m_Handler = nullptr;
    std::vector<Later> m_Later;
};

template <class R>
R ResultOf(const json& value)
{
    if constexpr (std::is_same_v<R, char*>) {
        if (value.is_discarded()) // the script says "result": null
            return nullptr;
        if (value.is_null())
            return ::strdup("");
        return ::strdup((value.is_string() ? value.get<std::string>() : value.dump()).c_str());
    } else if constexpr (!std::is_void_v<R>) {
        return value.is_number() ? value.get<R>() : value.is_boolean() ? R(value.get<bool>()) : R{};
    }
}

// Writes "entry(name=value, …)" and answers as the script says. `names`: "channel, permissions, extraJson".
template <class R, class... A>
R Run(const char* entry, std::string names, A... arguments)
{
    std::string line = entry + std::string("(");
    Text first = nullptr;
    const Show show{Library::The().KnownSecrets()};
    [[maybe_unused]] auto add = [&](auto argument) {
        size_t comma = 0; // outside of parentheses: "Bytes(data, len)" is one
        for (int depth = 0; comma < names.size() && (depth > 0 || names[comma] != ','); ++comma)
            depth += names[comma] == '(' ? 1 : names[comma] == ')' ? -1 : 0;
        const std::string name = names.substr(0, std::min(comma, names.find('(')));
        names.erase(0, comma + 2);
        line += (line.back() == '(' ? "" : ", ") + name + "=" + show.Of(name, argument);
        if constexpr (std::is_same_v<decltype(argument), Text>)
            first = first ? first : argument;
    };
    (add(arguments), ...);
    return ResultOf<R>(Library::The().Take(entry, line + ")", first));
}

} // namespace

#define ENTRY(result, name, parameters, ...)                                                                           \
    extern "C" result name parameters                                                                                  \
    {                                                                                                                  \
        return Run<result>(#name, #__VA_ARGS__ __VA_OPT__(, ) __VA_ARGS__);                                            \
    }

extern "C" void scripted_open(Text script, Text trace)
{
    Library::The().Open(script, trace);
}

#include SCRIPTED_NAME(SCRIPTED_ENTRIES)
