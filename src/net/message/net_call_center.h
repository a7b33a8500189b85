// All callers, by key. It steps each of them every frame. A new one is stepped from the next frame on.
#pragma once
#include "src/net/message/net_caller.h"

namespace BaseUtil {

class NetCallCenter : public ADisposableObject {
public:
    static NetCallCenter* GetInstance(); // the hub's

    std::shared_ptr<NetCaller> GetCaller(const std::string& key) const;
    // The one that is there, if it is of this kind; another kind makes room for a new one.
    template <class T>
    std::shared_ptr<T> AddCaller(const std::string& key)
    {
        LogAdd(key);
        if (auto found = std::dynamic_pointer_cast<T>(GetCaller(key)))
            return found;
        while (DelCaller(key, "reset caller")) // whoever hears of its end may have put another one there
            ;
        auto caller = std::make_shared<T>(key);
        m_Callers4Add.push_back(caller);
        return caller;
    }
    // A caller for a script's class: "New"(class, caller) makes the script's object, which binds itself to the caller.
    void AddCallerLua(const tessel::Script& table, const std::string& key);
    tessel::Script GetCallerLua(const std::string& key) const;         // that object
    bool DelCaller(const std::string& key, const std::string& reason); // disposes it; false: no such caller

    void Init();
    void Update(const tick_t& curTick);
    void Reset(const std::string& reason); // disposes all
    void Dispose() override;
    void ResetCallers(const std::string& reason);
    void InitCallers();
    void ResetCallersCall(const std::string& reason); // ends every call; connections stay
    int64_t HandOutTime() const; // nanoseconds of a frame in which one caller hands out what it has received
    std::string ToString() const { return "BaseUtil.NetCallCenter"; }

private:
    using Callers = std::vector<std::shared_ptr<NetCaller>>;
    Callers CheckCallers(); // lets deleted ones go, takes new ones in; a copy, since callers come and go during a walk
    void LogAdd(const std::string& key) const;

    Callers m_Callers, m_Callers4Add;
    int64_t m_Busy = 1; // callers that share the time
};

void DescribeNetCallCenter();

} // namespace BaseUtil
