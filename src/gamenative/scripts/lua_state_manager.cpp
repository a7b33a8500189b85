/*
 * Keeps one Lua 5.3 machine in a static pointer and runs chunks and global functions in it.
 * Initialize binds the functions, readies the timers and adds a component whose frames collect
 * garbage, advance the timers and watch the stack. The pointer doubles as the sign of life:
 * without it, running a chunk or calling a function gives none.
 */
#include "src/gamenative/scripts/lua_state_manager.h"

#include "engine/data/text.h"
#include "engine/lua/lua_state.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"
#include "src/gamenative/runtime/asset_manager.h"
#include "src/gamenative/runtime/qova_game_native.h"
#include "src/gamenative/runtime/qovagn_logger.h"
#include "src/gamenative/runtime/timer_extent.h"
#include "src/gamenative/scripts/lua_bindings.h"

using tessel::Script, tessel::Value;

namespace {

// A Lua function may return several values or none; the first is kept and the rest are dropped.
Value FirstOf(tessel::List results)
{
    return results.empty() ? Value() : std::move(results[0]);
}

} // namespace

// The machine's step of each frame.
class LuaStateManager::Stepper : public tessel::Component {
public:
    void OnFrame() override
    {
        // EndOfRun by itself leaves this component in place, so a frame can come without a
        // machine.
        if (!_luaSvr)
            return;
        _luaSvr->Collect();
        TimerExtent::tick(tessel::Time::Delta());
        if (!Alive()) // a timer has ended the machine
            return;
        // Logs when the height differs from that of the frame before, not while it stays the same:
        // heights 0, 2, 2, 0 log at the second frame and the fourth.
        if (const int height = _luaSvr->StackHeight(); std::exchange(m_StackHeight, height) != height)
            QOVAGNLogger::LogError(tessel::Format(
                "Some function not remove temp value({0}) from lua stack. You should fix it.", _luaSvr->TopType()));
    }
    void OnDestroy() override { QOVAGNLogger::Log("[LuaState Destroy] LuaState Component is destroyed!"); }

private:
    int m_StackHeight = 0;
};

void LuaStateManager::Initialize()
{
    if (IsInitialized())
        return;
    auto lua = std::make_shared<tessel::LuaState>(tessel::Lua53());
    BindGameNativeScripts(lua);
    TimerExtent::InitTimer();
    // Stored after the binding, so IsInitialized stays false if that throws.
    _luaSvr = std::move(lua);
    s_Stepper = QOVAGameNative::GetGameNativeObject()->Add<Stepper>();
    QOVAGNLogger::Log("Lua虚拟机初始化成功");
}

void LuaStateManager::Destory()
{
    QOVAGNLogger::LogWarning("----------LuaStateManager::Destroy!!!");
    if (!IsInitialized())
        return;
    tessel::DestroyNow(s_Stepper.Get());
    QOVAGNLogger::Log("Finalizing Lua State.");
    EndOfRun();
}

void LuaStateManager::EndOfRun()
{
    _luaSvr.reset();
    TimerExtent::DeleteAll();
}

void* LuaStateManager::RawHandle()
{
    return _luaSvr ? _luaSvr->RawHandle() : nullptr;
}

Value LuaStateManager::DoFile(const std::string& chunkName)
{
    return DoBuffer(AssetManager::GetLuaBytes(chunkName).value_or(""), chunkName);
}

Value LuaStateManager::DoBuffer(std::string_view bytes, const std::string& chunkName)
{
    // Empty bytes count as a missing file, so a chunk that holds nothing is reported as not found
    // too.
    if (bytes.empty()) {
        QOVAGNLogger::LogError("没有找到Lua文件： " + chunkName);
        return {};
    }
    try {
        // By Lua's convention "@" marks the chunk name as a file name, which error messages then
        // show in place of a piece of the source.
        return _luaSvr ? FirstOf(_luaSvr->Run(bytes, "@" + chunkName)) : Value();
    } catch (...) {
        QOVAGNLogger::LogCurrentError();
        return {};
    }
}

bool LuaStateManager::HasFunction(const std::string& name)
{
    return _luaSvr && _luaSvr->Global(name).Kind() == tessel::ValueKind::Function;
}

Value LuaStateManager::CallQOVALuaFunction(const std::string& name, const tessel::List& arguments)
{
    const Value found = _luaSvr ? _luaSvr->Global(name) : Value();
    if (found.IsNone())
        return {};
    // Stands outside the try, so this error reaches the caller, while errors from within the
    // function are logged and become none.
    if (found.Kind() != tessel::ValueKind::Function)
        throw std::runtime_error(name + " is no function but a " + NameOf(found.Kind()));
    try {
        return FirstOf(found.To<Script>()->Call(arguments));
    } catch (...) {
        QOVAGNLogger::LogCurrentError();
        return {};
    }
}
