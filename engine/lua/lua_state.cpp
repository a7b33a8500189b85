/*
 * Runs scripts in a Lua machine for C++ and hands out references to their functions and tables.
 * Calls into scripts go through LuaCore::Run, which lays handler, function and arguments on the
 * stack and turns a failure into a ScriptError. Values that C++ keeps become LuaRefs in Take; a
 * dropped one only queues its number under m_Lock, and FreeReleased gives the queue back on the
 * main thread. LuaState and its references share one LuaCore, so a reference may outlive the
 * machine and learns from m_Alive that it has ended.
 */
#include "engine/lua/lua_state.h"

#include "engine/core/main_thread.h"
#include "engine/lua/lua_core.h"

#include <cmath>
#include <cstdio>

namespace tessel {

namespace {

std::vector<LuaCore*> s_Open; // main thread

// Asks the open machines from the newest to the oldest until one names a place; the answer is
// empty when none does. A place like [string "shop"]:12: is cut at its last colon and space, then
// loses the frame around the name, which leaves shop:12.
std::string FindCaller()
{
    std::string place;
    for (size_t i = s_Open.size(); place.empty() && i-- > 0;)
        place = s_Open[i]->m_Api.Where(s_Open[i]->m_Now);
    place = place.substr(0, place.rfind(": "));
    if (constexpr std::string_view open = "[string \""; place.starts_with(open)) // a chunk that is named without "@"
        place.erase(place.find("\"]"), 2).erase(0, open.size());
    return place;
}

// Scripts and host may call each other this deep: less than either machine and the thread's stack can take.
constexpr int kMostDepth = 150;

// Lua raises an error when nil or NaN is the key of a write, and Set pushes its key outside of a
// protected call. So the key is refused with a C++ exception before it is pushed.
void PushKey(Stack& s, const Value& key)
{
    auto* number = key.As<double>();
    if (key.IsNone() || (number && std::isnan(*number)))
        throw std::runtime_error("none is no key of a table");
    s.m_Do->PushValue(s, key);
}

} // namespace

bool LuaCore::MayCall() const
{
    // A closed machine refuses quietly on whatever thread; only a living one called off the main
    // thread is logged.
    if (!m_Alive)
        return false;
    if (MainThread::IsCurrent())
        return true;
    Log::Error("Can't call lua function in bg thread");
    return false;
}

void LuaCore::Run(int ref, StackStep push, StackStep read)
{
    if (!MayCall())
        return;
    void* at = m_Now;
    // Thrown before m_Depth is raised and before running exists, so a refused call has no count to
    // take back.
    if (m_Depth >= kMostDepth || !m_Api.Room(at, 40))
        throw ScriptError("stack overflow: scripts and host call each other too deep", "");
    // Declared before restore and so destroyed after it: the stack is put back while the machine
    // is still open.
    struct Running {
        ~Running()
        {
            if (--m_Core.m_Depth > 0 || m_Core.m_Alive)
                return;
            // m_Ending may be the last owner of the core. As a local it outlasts Close, and the
            // core no longer holds itself.
            const auto last = std::move(m_Core.m_Ending);
            m_Core.m_Api.Close(m_Core.m_At);
        }
        LuaCore& m_Core;
    } running{*this};
    ++m_Depth;
    Restore restore(*this);

    const int top = restore.m_Top;
    m_Api.PushRef(at, m_Handler);
    m_Api.PushRef(at, ref);
    Stack stack = At(top + 3);
    push(stack);
    // With top 0 the handler is at 1, the function at 2 and two arguments at 3 and 4, so 4 - 0 - 2
    // = 2 are passed. Results start in the function's place: three of them end at 4, and 4 - 0 - 1
    // = 3 are counted below.
    if (m_Api.Call(at, m_Api.Top(at) - top - 2, top + 1) != 0)
        throw TakeError();
    stack = At(top + 2);
    stack.m_Count = m_Api.Top(at) - top - 1;
    read(stack);
    // The reader wants the results to stay on the stack, so the height to return to is raised
    // above them.
    if (stack.m_Results)
        restore.m_Top = m_Api.Top(at);
}

void LuaCore::FreeReleased()
{
    std::vector<int> released;
    {
        std::lock_guard lock(m_Lock);
        released.swap(m_Released);
    }
    for (int ref : released)
        m_Api.FreeRef(m_Now, ref);
}

Script LuaCore::Take()
{
    // Also when the owner has no frames, or this one makes thousands: each may keep a whole chunk from the collector.
    if (++m_Taken % 64 == 0)
        FreeReleased();
    // C++ doesn't fix the order in which the arguments below are evaluated, so type and address
    // are read before TakeRef takes the value.
    const int type = m_Api.LuaType(m_Now, -1);
    constexpr int kTable = 5, kFunction = 6;
    const void* address = m_Api.Address(m_Now, -1);
    return std::make_shared<LuaRef>(shared_from_this(), m_Api.TakeRef(m_Now), address,
                                    type == kFunction ? ScriptKind::Function
                                    : type == kTable  ? ScriptKind::Table
                                                      : ScriptKind::Other);
}

ScriptError LuaCore::TakeError()
{
    m_Api.PushTraceback(m_Now);
    // The traceback now lies on top of the error, so index 0 is the error and index 1 the
    // traceback.
    Stack s = At(m_Api.Top(m_Now) - 1);
    std::string_view text = "an error without a text", traceback;
    s.m_Do->ToText(s, 0, text);
    s.m_Do->ToText(s, 1, traceback);
    // A script may have caught the host's error and raised another one since.
    std::exception_ptr inner = std::exchange(m_LastError, nullptr);
    // "sold out" is found in "test:2: sold out" and stays as the inner error; under a later "a
    // slip" it is dropped.
    if (inner && text.find(tessel::TextOf(inner)) == std::string_view::npos)
        inner = nullptr;
    return ScriptError(std::string(text), std::string(traceback), inner);
}

void LuaCore::PushError(Stack& s, const char* text) noexcept
{
    m_Api.SetCollecting(s.m_At, false); // a collection could raise here, where nobody catches
    s.m_Do->PushText(s, text);
    m_Api.SetCollecting(s.m_At, true);
}

LuaRef::~LuaRef()
{
    // ~LuaState clears m_Alive and the queue under the same lock, so no number can be queued for a
    // machine that has ended.
    std::lock_guard lock(m_Core->m_Lock);
    if (Alive())
        m_Core->m_Released.push_back(m_Ref);
}

bool LuaRef::Same(const ScriptRef& other) const
{
    // The same function taken twice gives two LuaRefs with different numbers, so the address
    // decides. It can't pass to another value meanwhile, because the references keep theirs from
    // the collector.
    auto* same = dynamic_cast<const LuaRef*>(&other);
    return same && same->m_Core == m_Core && same->m_Address == m_Address;
}

std::string LuaRef::Place(std::string_view method)
{
    if (!m_Core->MayCall())
        return "";
    if (const Value function = method.empty() ? Value() : Get(method); const Script* script = function.As<Script>())
        return (*script)->Place();
    LuaCore::Restore restore(*m_Core);
    m_Core->m_Api.PushRef(m_Core->m_Now, m_Ref);
    return m_Core->m_Api.PlaceOf(m_Core->m_Now);
}

void LuaRef::Run(StackStep push, StackStep read)
{
    m_Core->Run(m_Ref, push, read);
}

void LuaRef::RunMethod(std::string_view name, StackStep push, StackStep read)
{
    auto pushAll = [&](Stack& s) {
        m_Core->m_Api.PushRef(s.m_At, m_Ref);
        s.m_Do->PushText(s, name);
        push(s);
    };
    m_Core->Run(m_Core->m_Method, pushAll, read);
}

List LuaRef::Call(const List& arguments)
{
    List results;
    m_Core->Run(
        m_Ref,
        [&](Stack& s) {
            for (const Value& argument : arguments)
                s.m_Do->PushValue(s, argument);
        },
        [&](Stack& s) {
            for (int i = 0; i < s.m_Count; ++i)
                results.push_back(s.m_Do->ToValue(s, i));
        });
    return results;
}

Value LuaRef::Get(const Value& key)
{
    if (!m_Core->MayCall())
        return {};
    const LuaApi& api = m_Core->m_Api;
    Value value;
    // A table is first read raw, without running a script. Only a missing key in a table with a
    // metatable goes on to the protected call, and by then the inner scope has put the stack back.
    // Other kinds go there at once.
    if (m_Kind == ScriptKind::Table) {
        LuaCore::Restore restore(*m_Core);
        Stack s = m_Core->At(restore.m_Top + 1);
        api.PushRef(s.m_At, m_Ref);
        PushKey(s, key);
        api.RawGet(s.m_At, s.m_First);
        value = s.m_Do->ToValue(s, 1);
        if (!value.IsNone() || !api.PushMeta(s.m_At, s.m_First))
            return value;
    }
    m_Core->Run( // what stands behind "__index" may be a script
        m_Core->m_Index, [&](Stack& to) { api.PushRef(to.m_At, m_Ref), PushKey(to, key); },
        [&](Stack& from) { value = from.m_Do->ToValue(from, 0); });
    return value;
}

void LuaRef::Set(const Value& key, const Value& value)
{
    if (!m_Core->MayCall() || m_Kind != ScriptKind::Table)
        return;
    // The write is raw, so no "__newindex" runs. Restore also clears the stack when PushKey or
    // PushValue throws.
    LuaCore::Restore restore(*m_Core);
    Stack s = m_Core->At(restore.m_Top + 1);
    m_Core->m_Api.PushRef(s.m_At, m_Ref);
    PushKey(s, key);
    s.m_Do->PushValue(s, value);
    m_Core->m_Api.RawSet(s.m_At, s.m_First);
}

void LuaRef::Each(const std::function<void(const Value& key, const Value& value)>& visit)
{
    if (!m_Core->MayCall() || m_Kind != ScriptKind::Table)
        return;
    std::vector<std::pair<Value, Value>> pairs; // a visitor may change the table
    {
        LuaCore::Restore restore(*m_Core);
        Stack s = m_Core->At(restore.m_Top + 1);
        m_Core->m_Api.PushRef(s.m_At, m_Ref);
        s.m_Do->PushNone(s);
        // Next replaces the key on top by the following key and its value. Popping only the value
        // leaves that key for the next step; none starts the walk.
        for (; m_Core->m_Api.Next(s.m_At, s.m_First); s.m_Do->Pop(s, 1))
            pairs.emplace_back(s.m_Do->ToValue(s, 1), s.m_Do->ToValue(s, 2));
    }
    for (auto& [key, value] : pairs)
        visit(key, value);
}

LuaState::LuaState(const LuaApi& machine) : m_Core(std::make_shared<LuaCore>(machine))
{
    m_Core->m_At = m_Core->m_Now = machine.Open();
    if (!m_Core->m_At)
        throw std::runtime_error(std::string("there is no memory for ") + machine.m_Name);
    // Run pushes the handler under each function, so it has to exist before SetGlobal makes the
    // first calls below.
    machine.PushHandler(m_Core->m_At);
    m_Core->m_Handler = machine.TakeRef(m_Core->m_At);
    s_Open.push_back(m_Core.get());
    Log::s_FindCaller = FindCaller;
    m_Core->OpenClasses();
    /// @gives null: nothing, where a list needs a place for it.
    /// @gives IsDestroyed(object) -> bool: also true for nil. A destroyed object isn't nil, but using it is an error.
    SetGlobal("null", Pointer());
    SetGlobal("IsDestroyed", Callable(std::make_shared<const std::function<int(Stack&)>>([](Stack& s) {
                  PushResult(s, s.m_Do->Kind(s, 0) == ValueKind::None);
                  return 1;
              })));
}

LuaState::~LuaState()
{
    // Taken out first, so that FindCaller can't ask a machine that is closing.
    std::erase(s_Open, m_Core.get());
    {
        std::lock_guard lock(m_Core->m_Lock);
        m_Core->m_Alive = false;
        m_Core->m_Released.clear();
    }
    if (m_Core->m_Depth == 0)
        m_Core->m_Api.Close(m_Core->m_At);
    else
        m_Core->m_Ending = m_Core;
}

Script LuaState::Load(std::string_view bytes, const std::string& chunkName)
{
    Stack s = m_Core->At(1);
    return Load(s, bytes, chunkName);
}

Script LuaState::Load(Stack& stack, std::string_view bytes, const std::string& chunkName)
{
    LuaCore& core = *stack.m_Core;
    LuaCore::Restore restore(core);
    if (core.m_Api.Load(core.m_Now, bytes, chunkName.c_str()) != 0)
        throw core.TakeError();
    return core.Take();
}

Script LuaState::NewTable()
{
    Stack s = m_Core->At(1);
    s.m_Do->NewTable(s, -1);
    return m_Core->Take();
}

Value LuaState::Global(const std::string& path) const
{
    Value value;
    m_Core->Run(
        m_Core->m_Find, [&](Stack& s) { s.m_Do->PushText(s, path); }, [&](Stack& s) { value = s.m_Do->ToValue(s, 0); });
    return value;
}

void LuaState::SetGlobal(const std::string& path, const Value& value)
{
    m_Core->Run(
        m_Core->m_Place, [&](Stack& s) { s.m_Do->PushText(s, path), s.m_Do->PushValue(s, value); }, [](Stack&) {});
}

void LuaState::Collect()
{
    // Starts no collection: it gives up the queued references, and the machine's own collector
    // finds their values later.
    m_Core->FreeReleased();
}

size_t LuaState::BytesInUse() const
{
    return m_Core->m_Api.BytesInUse(m_Core->m_At);
}
int LuaState::StackHeight() const
{
    return m_Core->m_Api.Top(m_Core->m_At);
}
std::string LuaState::TopType() const
{
    return StackHeight() ? m_Core->m_Api.TypeName(m_Core->m_At, -1) : "none";
}

void* LuaState::RawHandle() const
{
    return m_Core->m_At;
}

std::string LuaState::TextOf(Stack& stack, int i)
{
    std::string_view text;
    switch (stack.m_Do->Kind(stack, i)) {
    case ValueKind::None:
        return "nil";
    case ValueKind::Bool:
        return stack.m_Do->ToBool(stack, i) ? "true" : "false";
    case ValueKind::Integer:
    case ValueKind::Number:
    case ValueKind::Text: {
        Stack loose = stack;
        // Set on a copy, so that numbers are taken as text here while the caller's stack keeps its
        // own strictness.
        loose.m_Loose = true;
        loose.m_Do->ToText(loose, i, text);
        return std::string(text);
    }
    default: {
        const LuaApi& api = stack.m_Core->m_Api;
        // The longest text is ":0x" with 16 digits and the closing zero, 20 characters in all.
        char address[24];
        std::snprintf(
            address, sizeof address, ":0x%llX",
            static_cast<unsigned long long>(reinterpret_cast<uintptr_t>(api.Address(stack.m_At, stack.m_First + i))));
        return api.TypeName(stack.m_At, stack.m_First + i) + std::string(address);
    }
    }
}

} // namespace tessel
