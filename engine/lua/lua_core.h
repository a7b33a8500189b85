// The inside of a LuaState, shared with everything that refers to it and outlives it.
#pragma once
#include "engine/lua/lua_api.h"
#include "engine/lua/lua_state.h"

#include <atomic>
#include <deque>
#include <mutex>

namespace tessel {

// The userdata of an engine object, and of a record that scripts share with others.
struct ObjectBox : LuaBox {
    Ref<Object> m_Object;
};
struct HeldBox : LuaBox {
    std::shared_ptr<void> m_Owner;
};

struct LuaCore : std::enable_shared_from_this<LuaCore> {
    explicit LuaCore(const LuaApi& api) : m_Api(api) {}

    // Runs a function of the registry. Nothing happens when the machine is closed or another thread calls. What runs
    // may end the machine, and drop every reference to this. When `read` sets m_Results, what is there stays on the
    // stack.
    void Run(int ref, StackStep push, StackStep read);
    Stack At(int first) { return {&m_Api.m_Stack, m_Now, this, first, 0}; }
    bool MayCall() const;
    struct Restore { // the height of the stack, whatever happens
        explicit Restore(LuaCore& core) : m_Core(core), m_At(core.m_Now), m_Top(core.m_Api.Top(m_At)) {}
        ~Restore() { m_Core.m_Api.SetTop(m_At, m_Top); }
        LuaCore& m_Core;
        void* const m_At;
        int m_Top;
    };
    void FreeReleased();
    Script Take(); // a reference to the top value, which it takes
    ScriptError TakeError();

    // What a host function does between the machine and C++: `call` answers the number of results.
    template <class F>
    int Guard(Stack& s, F call) noexcept
    {
        void* before = std::exchange(m_Now, s.m_At);
        int results = -1;
        try {
            results = call();
        } catch (const ScriptError& error) { // of a script that we called: it has its place already
            m_LastError = std::current_exception();
            PushError(s, error.what());
        } catch (const std::exception& error) {
            m_LastError = std::current_exception();
            PushError(s, (m_Api.Where(s.m_At) + error.what()).c_str());
        } catch (...) {
            PushError(s, "an unknown error");
        }
        m_Now = before;
        return results;
    }
    void PushError(Stack& s, const char* text) noexcept;
    void PushFunction(decltype(HostFunction::m_Run) run, const void* what); // lives as long as the machine
    void PushCallable(const Callable& callable);
    void PushAsItWas(const Procedure& procedure); // without its patch
    void PushAsItWas(const Field& field, bool written);

    // References to what scripts see of a described class; made at first need.
    struct Class {
        int m_Parts = 0; // a table of tables, one for each kind of member
        int m_Value = 0; // metatable of values that lie in their userdata
        int m_Held = 0;  // of those that hold on to something
    };
    Class ClassOf(const Type& type);
    void OpenClasses();
    // What scripts find under `path` in the table `space`, or among all globals.
    void Place(const Type& type, const std::string& path, const Script& space);

    const LuaApi& m_Api;
    void* m_At = nullptr;              // its main coroutine
    void* m_Now = nullptr;             // the coroutine that is calling us, or the main one
    int m_Depth = 0;                   // calls into scripts that are running
    std::atomic<bool> m_Alive{true};   // until the end of its LuaState
    std::shared_ptr<LuaCore> m_Ending; // this, when that came inside a call: until the outermost one returns
    std::exception_ptr m_LastError;    // what a host function raised last

    // References into the registry.
    int m_Handler = 0;   // for Call
    int m_Cache = 0;     // address of an object or record → its userdata, weak
    int m_Callables = 0; // metatable of what holds a Callable
    // Functions of OpenClasses.
    int m_MakeClass = 0, m_Find = 0, m_Place = 0, m_Index = 0, m_Method = 0, m_OpenPatches = 0;
    std::vector<Class> m_Classes; // by Type::m_Index
    std::deque<HostFunction> m_Functions;

    std::mutex m_Lock;
    std::vector<int> m_Released; // guarded by m_Lock: references that nobody holds any more
    unsigned m_Taken = 0;        // references ever
};

class LuaRef final : public ScriptRef {
public:
    LuaRef(std::shared_ptr<LuaCore> core, int ref, const void* address, ScriptKind kind)
        : m_Core(std::move(core)), m_Ref(ref), m_Address(address), m_Kind(kind)
    {
    }
    ~LuaRef() override;
    bool Alive() const override { return m_Core->m_Alive.load(std::memory_order_relaxed); }
    bool Same(const ScriptRef& other) const override;
    ScriptKind Kind() const override { return m_Kind; }
    std::string Place(std::string_view method) override;
    void Run(StackStep push, StackStep read) override;
    void RunMethod(std::string_view name, StackStep push, StackStep read) override;
    List Call(const List& arguments) override;
    Value Get(const Value& key) override;
    void Set(const Value& key, const Value& value) override;
    void Each(const std::function<void(const Value& key, const Value& value)>& visit) override;

    const std::shared_ptr<LuaCore> m_Core;
    const int m_Ref;
    const void* const m_Address; // of the script's value, which does not move
    const ScriptKind m_Kind;
};

} // namespace tessel
