#include "engine/device/android.h"

#include "engine/core/log.h"
#include "engine/data/json.h"
#include "engine/device/facts.h"

#include <map>
#include <mutex>
#include <stdexcept>
#include <thread>

namespace tessel {

namespace {
constexpr const char* kActivity = "Activity";
std::map<std::string, Android::Answer> s_Answers;
std::mutex s_ThreadsLock;
std::vector<std::thread> s_Threads; // guarded by s_ThreadsLock

Value Ask(const std::string& className, const std::string& member, const List& arguments)
{
    const std::string name = className + "." + member;
    if (Android::s_Calls.size() >= 1000)
        Android::s_Calls.erase(Android::s_Calls.begin(), Android::s_Calls.begin() + 500);
    Android::s_Calls.push_back(name + Json::Write(arguments));
    if (auto answer = s_Answers.find(name); answer != s_Answers.end())
        return answer->second(arguments);
    auto& facts = Facts::Now().Android;
    if (auto fact = facts.find(name); fact != facts.end())
        return fact->second;
    throw std::runtime_error("the platform has no " + name);
}
} // namespace

JavaObject::JavaObject(std::string className, List arguments) : m_Class(std::move(className))
{
    if (s_Answers.contains(m_Class + ".new"))
        Ask(m_Class, "new", arguments);
}

JavaObject JavaObject::Class(std::string name)
{
    JavaObject object;
    object.m_Class = std::move(name);
    return object;
}

Value JavaObject::Call(const std::string& method, List arguments) const { return Ask(m_Class, method, arguments); }
Value JavaObject::Get(const std::string& field) const { return Ask(m_Class, field, {}); }

void JavaProxy::CallFromPlatform(std::string method, List arguments) const
{
    std::lock_guard lock(s_ThreadsLock);
    s_Threads.emplace_back([handler = m_Handler, method = std::move(method), arguments = std::move(arguments)] {
        try {
            (*handler)(method, arguments);
        } catch (...) {
            Log::CurrentException("the platform's call of " + method);
        }
    });
}

JavaProxy::operator Value() const { return Record{TypeOf<JavaProxy>(), std::make_shared<JavaProxy>(*this)}; }

JavaObject Android::CurrentActivity() { return JavaObject::Class(kActivity); }

void Android::SetAnswer(const std::string& classAndMember, Answer answer) { s_Answers[classAndMember] = std::move(answer); }

void Android::Reset()
{
    JoinThreads();
    s_Calls.clear();
    s_Answers.clear();
}

void Android::JoinThreads()
{
    std::vector<std::thread> threads;
    {
        std::lock_guard lock(s_ThreadsLock);
        threads.swap(s_Threads);
    }
    for (auto& thread : threads)
        thread.join();
}

} // namespace tessel
