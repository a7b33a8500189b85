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
    explicit JavaObject(std::string className, List arguments = {}); // a new object of that class
    static JavaObject Class(std::string name);                       // the class itself: static members
    // Both throw std::runtime_error for an unknown member.
    Value Call(const std::string& method, List arguments = {}) const;
    Value Get(const std::string& field) const;
    void Release() {} // the platform's reference; nothing hangs on it here

private:
    JavaObject() = default;
    friend struct Android;
    std::string m_Class;
};

// An object of ours that the platform calls, on a FOREIGN thread.
class JavaProxy {
public:
    using Handler = std::function<Value(const std::string& method, const List& arguments)>;
    JavaProxy(std::string interfaceName, Handler handler)
        : m_Interface(std::move(interfaceName)), m_Handler(std::make_shared<Handler>(std::move(handler)))
    {
    }
    const std::string& Interface() const { return m_Interface; }
    void CallFromPlatform(std::string method, List arguments) const; // starts a thread, as the platform does
    operator Value() const;                                          // as an argument of JavaObject::Call

private:
    std::string m_Interface;
    std::shared_ptr<Handler> m_Handler;
};

struct Android {
    static JavaObject CurrentActivity();
    using Answer = std::function<Value(const List& arguments)>;
    static void SetAnswer(const std::string& classAndMember, Answer answer);
    static void Reset(); // the ready answers only
    static void JoinThreads(); // those that platform calls came on; before the engine stops
    inline static std::vector<std::string> s_Calls; // "class.member(arguments)", the newest last
};

} // namespace tessel
