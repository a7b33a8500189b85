/*
 * Stands in for the platform's Java side. A call on a JavaObject becomes a name such as
 * "Activity.runOnUiThread", is logged, and is answered by a script, a fact or a ready answer on
 * the caller's thread. Calls in the other direction go through JavaProxy into one queue, which a
 * detached thread works off in order. s_Lock guards the shared state but is never held while an
 * answer or a handler runs.
 */
#include "engine/device/android.h"

#include "engine/core/log.h"
#include "engine/data/json.h"
#include "engine/device/android_answers.h"
#include "engine/device/facts.h"

#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>
#include <stdexcept>
#include <thread>

namespace tessel {

namespace {
std::mutex s_Lock; // guards the next four
std::map<std::string, Android::Answer> s_Answers;
std::vector<std::string> s_Calls;
std::deque<std::function<void()>> s_FromPlatform; // calls that wait for their turn
bool s_IsCalling = false;                         // on a thread that nobody joins, while there are some
std::condition_variable s_AllCalled;

// Points at the constructor arguments of the object being asked on this thread, and only while its
// answer runs.
thread_local const List* s_Self = nullptr;

void CallAll()
{
    std::unique_lock lock(s_Lock);
    while (!s_FromPlatform.empty()) {
        auto call = std::move(s_FromPlatform.front());
        s_FromPlatform.pop_front();
        // Handlers may ask objects or queue further calls, and both take s_Lock.
        lock.unlock();
        call();
        call = nullptr; // what it held is gone when somebody has waited for it
        lock.lock();
    }
    // Cleared under the same lock that saw the empty queue. A call queued later finds false and
    // starts a new thread, so none is left lying.
    s_IsCalling = false;
    s_AllCalled.notify_all();
}
} // namespace

JavaObject::JavaObject(std::string className, List arguments)
    : m_Class(std::move(className)), m_Made(std::move(arguments))
{
}

JavaObject JavaObject::Class(std::string name)
{
    return JavaObject(std::move(name));
}

Value JavaObject::Ask(const std::string& member, const List& arguments) const
{
    const std::string name = m_Class + "." + member;
    Android::Answer answer;
    {
        std::lock_guard lock(s_Lock);
        // Keeps the log bounded: at 1000 entries the oldest 500 go.
        if (s_Calls.size() >= 1000)
            s_Calls.erase(s_Calls.begin(), s_Calls.begin() + 500);
        s_Calls.push_back(name + Json::Write(arguments));
        if (auto found = s_Answers.find(name); found != s_Answers.end())
            answer = found->second;
    }
    // An empty function set by SetAnswer counts as no answer, too.
    if (!answer) {
        if (const Value* fact = Facts::Now().Android.Find(name))
            return *fact;
        auto ready = ReadyAnswers().find(name);
        if (ready == ReadyAnswers().end())
            throw std::runtime_error("the platform has no " + name);
        answer = ready->second;
    }
    // Puts the outer object's arguments back when a nested answer ends, also when it ends with an
    // exception.
    struct Restore {
        ~Restore() { s_Self = m_Before; }
        const List* m_Before = s_Self; // an answer may ask another object
    } restore;
    s_Self = &m_Made;
    return answer(arguments);
}

Value JavaObject::Call(const std::string& method, List arguments) const
{
    return Ask(method, arguments);
}
Value JavaObject::Get(const std::string& field) const
{
    return Ask(field, {});
}
JavaObject::operator Value() const
{
    return Record{TypeOf<JavaObject>(), std::make_shared<JavaObject>(*this)};
}

void JavaProxy::CallFromPlatform(std::string method, List arguments) const
{
    if (!m_Handler)
        return;
    std::lock_guard lock(s_Lock);
    // The queued call shares the handler, so the proxy itself may be gone by then. An exception
    // that left the thread would end the program, hence the catch.
    s_FromPlatform.push_back([handler = m_Handler, method = std::move(method), arguments = std::move(arguments)] {
        try {
            (*handler)(method, arguments);
        } catch (...) {
            Log::CurrentException("the platform's call of " + method);
        }
    });
    if (!std::exchange(s_IsCalling, true))
        std::thread(CallAll).detach();
}

JavaProxy::operator Value() const
{
    return Record{TypeOf<JavaProxy>(), std::make_shared<JavaProxy>(*this)};
}

JavaObject Android::CurrentActivity()
{
    return JavaObject::Class("Activity");
}

void Android::SetAnswer(const std::string& classAndMember, Answer answer)
{
    std::lock_guard lock(s_Lock);
    s_Answers[classAndMember] = std::move(answer);
}

// For use inside an answer only; elsewhere the pointer is null.
const List& Android::Self()
{
    return *s_Self;
}

std::vector<std::string> Android::GetCalls()
{
    std::lock_guard lock(s_Lock);
    return s_Calls;
}

void Android::Reset()
{
    // Both come before the lock: JoinThreads takes s_Lock itself, and the calls still running need
    // it to finish.
    JoinThreads();
    ForgetListeners();
    std::lock_guard lock(s_Lock);
    s_Calls.clear();
    s_Answers.clear();
}

// Not for use in a handler: s_IsCalling stays true until that handler returns, so it would wait
// for itself.
void Android::JoinThreads()
{
    std::unique_lock lock(s_Lock);
    s_AllCalled.wait(lock, [] { return !s_IsCalling; });
}

void DescribeAndroid()
{
    Describe<JavaObject>("JavaObject");
    Describe<JavaProxy>("JavaProxy");
}

} // namespace tessel
