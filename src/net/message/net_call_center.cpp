/*
 * Finds callers by key and steps them all. AddCaller puts a new caller into m_Callers4Add;
 * CheckCallers moves it to m_Callers and drops the disposed ones. Whatever concerns all callers
 * walks the copy that CheckCallers returns, so callbacks may add or delete callers meanwhile.
 * DelCaller only disposes; the list entry goes with the next CheckCallers. Update also counts who
 * has messages waiting, and HandOutTime divides the time by that count.
 */
#include "src/net/message/net_call_center.h"

#include "engine/core/log.h"
#include "src/net/message/net_caller_lua.h"
#include "src/net/message/net_center.h"
#include "src/net/transport/log_net.h"

#include <algorithm>

namespace BaseUtil {

constexpr int64_t kHandOutTime = 4'000'000; // nanoseconds: a quarter of a frame, for all callers

NetCallCenter* NetCallCenter::GetInstance()
{
    auto* center = NetCenter::Instance();
    return center ? &center->CallCenter() : nullptr;
}

std::shared_ptr<NetCaller> NetCallCenter::GetCaller(const std::string& key) const
{
    // A disposed caller stays listed until the next CheckCallers, perhaps beside its successor
    // with the same key, so it has to be skipped here.
    for (const auto* callers : {&m_Callers4Add, &m_Callers})
        for (const auto& caller : *callers)
            if (caller->Key() == key && !caller->IsDisposed())
                return caller;
    return nullptr;
}

void NetCallCenter::LogAdd(const std::string& key) const
{
    LogNet::Trace("{0}.AddCaller key {1}", *this, key);
}

bool NetCallCenter::DelCaller(const std::string& key, const std::string& reason)
{
    LogNet::Trace("{0}.DelCaller key {1} reason {2}", *this, key, reason);
    auto caller = GetCaller(key);
    if (caller)
        caller->Dispose();
    return caller != nullptr;
}

/// @calls BaseUtil.NetCallCenter:New(caller): of the table that AddCallerLua got. It keeps the caller and calls
/// caller:Bind(table).
void NetCallCenter::AddCallerLua(const tessel::Script& table, const std::string& key)
{
    // Checked before AddCaller runs, so that a class without New leaves no caller behind that has
    // no script object.
    const auto make = table ? table->Get("New").To<tessel::Script>() : nullptr;
    if (!make)
        throw std::invalid_argument("a class without New for caller " + key);
    make->Invoke<void>(table, AddCaller<NetCallerLua>(key));
}

tessel::Script NetCallCenter::GetCallerLua(const std::string& key) const
{
    // Also null when the key belongs to a caller of another kind.
    auto caller = std::dynamic_pointer_cast<NetCallerLua>(GetCaller(key));
    return caller ? caller->Lua() : nullptr;
}

NetCallCenter::Callers NetCallCenter::CheckCallers()
{
    std::ranges::move(std::exchange(m_Callers4Add, {}), std::back_inserter(m_Callers));
    // Comes after the move, so that a caller deleted before its first step is dropped too.
    std::erase_if(m_Callers, [](const auto& caller) { return caller->IsDisposed(); });
    return m_Callers;
}

int64_t NetCallCenter::HandOutTime() const
{
    // With 4 busy callers each gets 4'000'000 / 4 = 1'000'000 nanoseconds. Update keeps m_Busy at
    // 1 or more, so this never divides by zero.
    return kHandOutTime / m_Busy;
}

void NetCallCenter::Update(const tick_t& curTick)
{
    const Callers callers = CheckCallers();
    // Counted before the walk, so that every caller of this frame gets the same share.
    m_Busy = std::max<int64_t>(1, std::ranges::count_if(callers, &NetCaller::HasReceived));
    // A caller may be disposed by one that was stepped before it, hence the check inside the loop.
    for (const auto& caller : callers) {
        try {
            if (!caller->IsDisposed())
                caller->Update(curTick);
        } catch (...) { // the others go on
            tessel::Log::CurrentException(caller->ToString());
        }
    }
}

void NetCallCenter::Init()
{
    LogNet::Trace("{0}.Init", *this);
    Reset(ToString() + ".Init");
}

void NetCallCenter::Reset(const std::string& reason)
{
    LogNet::Trace("{0}.Reset reason {1}", *this, reason);
    for (const auto& caller : CheckCallers())
        caller->Dispose();
    // Lets go of the callers just disposed now rather than at the next Update.
    CheckCallers();
}

void NetCallCenter::Dispose()
{
    if (IsDisposed())
        return;
    ADisposableObject::Dispose();
    Reset(ToString() + ".Dispose");
}

void NetCallCenter::ResetCallers(const std::string& reason)
{
    LogNet::Trace("{0}.ResetCallers reason {1}", *this, reason);
    for (const auto& caller : CheckCallers())
        caller->Reset(reason);
}

void NetCallCenter::InitCallers()
{
    LogNet::Trace("{0}.InitCallers", *this);
    for (const auto& caller : CheckCallers())
        caller->Init();
}

void NetCallCenter::ResetCallersCall(const std::string& reason)
{
    // The reason goes only into the log; those who wait see CallReset.
    LogNet::Trace("{0}.ResetCallersCall reason {1}", *this, reason);
    for (const auto& caller : CheckCallers())
        caller->ResetCall(CallResultType::CallReset);
}

void DescribeNetCallCenter()
{
    using T = NetCallCenter;
    tessel::Describe<T, ADisposableObject>("BaseUtil.NetCallCenter")
        .New<>()
        .Static("GetInstance", &T::GetInstance)
        .Method("Init", &T::Init)
        .Method(
            "Update", +[](T& self, uint32_t curTick) { self.Update(curTick); })
        .Method("Reset", &T::Reset)
        .Method("AddCallerLua", &T::AddCallerLua)
        .Method("GetCallerLua", &T::GetCallerLua)
        .Method("DelCaller", &T::DelCaller)
        .Method("ResetCallers", &T::ResetCallers)
        .Method("InitCallers", &T::InitCallers)
        .Method("ResetCallersCall", &T::ResetCallersCall);
}

} // namespace BaseUtil
