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
#include "engine/native/scripted_library.h"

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

namespace {

using nlohmann::json;
// Names of arguments, and of members of JSON arguments, that nobody may read in a trace.
bool IsSecret(std::string name)
{
    for (char& c : name)
        c = char(std::tolower(c));
    for (const char* open :
         {"errorcode", "error_code", "retcode", "ret_code", "thirdcode", "third_code", "codetype"}) // results and kinds
        if (name == open)
            return false;
    for (const char* part : {"password", "token", "code", "sign", "secret", "_key"})
        if (name.find(part) != std::string::npos && name.find("area") == std::string::npos)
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
};

Answer AnswerOf(const json& value)
{
    Answer answer{.m_Text = value.is_string() ? value.get<std::string>() : value.dump()};
    if (value.is_number_float())
        answer.m_Kind = Answer::Kind::Number, answer.m_Number = value.get<double>();
    else if (value.is_number() || value.is_boolean())
        answer.m_Kind = Answer::Kind::Whole,
        answer.m_Whole = value.is_boolean() ? value.get<bool>() : value.get<int64_t>();
    else if (!value.is_null())
        answer.m_Kind = Answer::Kind::Text;
    return answer;
}

class Library {
public:
    static Library& The();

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
            std::fprintf(stderr, "%s: the script %s is no JSON object\n", kLibraryName, script);
            m_Script = json::object();
        }
    }

    Answer Take(const std::string& entry, const std::string& line, Text firstText)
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
                                           Say(after, method, text, stop);
                                       *isOver = true;
                                   })});
            }
        }
        if (firstText)
            if (auto results = found->find("results"); results != found->end() && results->contains(firstText))
                return AnswerOf((*results)[firstText]);
        if (auto result = found->find("result"); result != found->end())
            return result->is_null() ? Answer{Answer::Kind::None} : AnswerOf(*result);
        return {};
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
        Open(std::getenv((kLibraryName + std::string("_SCRIPT")).c_str()),
             std::getenv((kLibraryName + std::string("_TRACE")).c_str()));
    }
    ~Library() { Stop(); }

    void Say(std::chrono::milliseconds after, int32_t method, const std::string& text, const std::stop_token& stop)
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

Library& Library::The()
{
    static Library library;
    return library;
}

} // namespace

TraceLine::TraceLine(const char* entry, std::string names)
    : m_Entry(entry), m_Text(entry + std::string("(")), m_Names(std::move(names))
{
}

std::string TraceLine::NextName()
{
    size_t comma = 0; // outside of parentheses: "Bytes(data, len)" is one
    for (int depth = 0; comma < m_Names.size() && (depth > 0 || m_Names[comma] != ','); ++comma)
        depth += m_Names[comma] == '(' ? 1 : m_Names[comma] == ')' ? -1 : 0;
    const std::string name = m_Names.substr(0, std::min(comma, m_Names.find('(')));
    m_Names.erase(0, comma + 2);
    return name;
}

void TraceLine::Write(const std::string& name, const std::string& value)
{
    m_Text += (m_Text.back() == '(' ? "" : ", ") + name + "=" + value;
}

void TraceLine::Add(Text text)
{
    const Show show{Library::The().KnownSecrets()};
    const std::string name = NextName();
    Write(name, show.Of(name, text));
    m_FirstText = m_FirstText ? m_FirstText : text;
}

void TraceLine::Add(Bytes bytes)
{
    std::string text;
    char digits[4];
    for (int32_t i = 0; bytes.m_Data && i < bytes.m_Size; ++i) {
        std::snprintf(digits, sizeof digits, "%02X", bytes.m_Data[i]);
        text += digits;
    }
    Write(NextName(), text);
}

void TraceLine::Add(const void* address)
{
    Write(NextName(), address ? "pointer" : "null");
}

void TraceLine::Add(bool truth)
{
    Write(NextName(), truth ? "true" : "false");
}

void TraceLine::AddNumber(double number)
{
    Write(NextName(), json(number).dump());
}

void TraceLine::AddNumber(int64_t number)
{
    Write(NextName(), std::to_string(number));
}

char* Answer::AsText() const
{
    return m_Kind == Kind::None ? nullptr : ::strdup(m_Kind == Kind::Unsaid ? "" : m_Text.c_str());
}

namespace scripted {

Answer Take(const TraceLine& line)
{
    return Library::The().Take(line.m_Entry, line.m_Text + ")", line.m_FirstText);
}

Answer FieldOf(Text text, const char* name)
{
    const json record = json::parse(text, nullptr, false);
    return AnswerOf(record.contains(name) ? record[name] : json());
}

void Forget(const std::string& entry)
{
    Library::The().Forget(entry);
}

void SetHandler(Handler handler)
{
    Library::The().SetHandler(handler);
}

void Stop()
{
    Library::The().Stop();
}

} // namespace scripted

// All else stays inside the stand-in: two of them may be loaded, each with a script of its own.
extern "C" __attribute__((visibility("default"))) void scripted_open(Text script, Text trace)
{
    Library::The().Open(script, trace);
}
