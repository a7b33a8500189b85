// The platform's own services, reached by class and member name as on a phone. Here they are scripted: an answer is a
// function registered for "class.member", or a text from the facts file.
#pragma once
#include "engine/core/value.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace tessel {

class JavaObject {
public:
    JavaObject() = default;                                          // none: every call throws
    explicit JavaObject(std::string className, List arguments = {}); // a new object of that class
    static JavaObject Class(std::string name);                       // the class itself: static members
    // Both throw std::runtime_error for an unknown member.
    Value Call(const std::string& method, List arguments = {}) const;
    Value Get(const std::string& field) const;
    void Release() {}       // the platform's reference; nothing hangs on it here
    operator Value() const; // as an argument or an answer; back with value.To<JavaObject>()

private:
    Value Ask(const std::string& member, const List& arguments) const;
    std::string m_Class;
    List m_Made; // constructor arguments
};

// An object of ours that the platform calls, on a FOREIGN thread.
class JavaProxy {
public:
    using Handler = std::function<Value(const std::string& method, const List& arguments)>;
    JavaProxy() = default; // none
    JavaProxy(std::string interfaceName, Handler handler)
        : m_Interface(std::move(interfaceName)), m_Handler(std::make_shared<Handler>(std::move(handler)))
    {
    }
    const std::string& Interface() const { return m_Interface; }
    void CallFromPlatform(std::string method, List arguments) const; // on its thread, one after the other
    operator Value() const;                                          // as an argument; back with value.To<JavaProxy>()

private:
    std::string m_Interface;
    std::shared_ptr<Handler> m_Handler;
};

// Members that have no answer of their own ask the facts, then the ready answers.
struct Android {
    static JavaObject CurrentActivity();
    using Answer = std::function<Value(const List& arguments)>;
    static void SetAnswer(const std::string& classAndMember, Answer answer); // any thread may be the one that asks
    static const List& Self();                  // in an answer: what the object that is asked was made with
    static void Reset();                        // the ready answers only
    static void JoinThreads();                  // waits for all calls of the platform
    static void ForgetListeners();              // that the client has handed over for later
    static std::vector<std::string> GetCalls(); // "class.member[arguments]", the newest last

    // Tells the client of the display's size, as the phone does when it is unfolded or turned.
    static void ReportDisplay();
};

void DescribeAndroid();

} // namespace tessel
