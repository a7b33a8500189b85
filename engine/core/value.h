// Value, anything that passes between C++ and scripts, templates, JSON records and messages, and Stack, the arguments
// and results of one call, wherever they lie.
#pragma once
#include "engine/core/object.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace tessel {

class Type;
class Value;
struct Stack;
struct LuaCore;

using List = std::vector<Value>;

// Text keys in the order of their first writing.
class Map {
public:
    Map();
    Map(const Map&);
    Map(Map&&) noexcept;
    Map& operator=(const Map&);
    Map& operator=(Map&&) noexcept;
    ~Map();

    Value& operator[](std::string_view key); // adds none when absent
    void Add(std::string key, Value value);  // without looking: of two equal keys the later one counts
    const Value* Find(std::string_view key) const;
    size_t Size() const;
    const auto& Entries() const { return m_Entries; }

private:
    std::vector<std::pair<std::string, Value>> m_Entries;
};

// A described object that is no engine object.
struct Record {
    const Type* m_Type = nullptr;
    std::shared_ptr<void> m_Data;
};

struct Pointer {
    void* m_Address = nullptr;
};

// A host function for scripts: takes its arguments from the stack, gives results with PushResult, returns their number
// (stack.m_Results).
using Callable = std::shared_ptr<const std::function<int(Stack&)>>;

enum class ScriptKind { Function, Table, Other }; // others are passed on, no more: coroutines, the machine's own files

// One step of a script call that touches the stack: a closure, borrowed for the call, so that it allocates nothing.
class StackStep {
public:
    template <class F>
    requires(std::is_invocable_v<F&, Stack&>) StackStep(F&& step)
        : m_Do([](void* f, Stack& stack) { (*static_cast<std::remove_reference_t<F>*>(f))(stack); }),
          m_Step((void*)&step)
    {
    }
    void operator()(Stack& stack) const { m_Do(m_Step, stack); }

private:
    void (*m_Do)(void* step, Stack& stack);
    void* m_Step;
};

// A value of a script machine. Once the machine is closed it is not alive and no operation reaches it.
class ScriptRef {
public:
    virtual ~ScriptRef() = default;
    virtual bool Alive() const = 0;
    virtual bool Same(const ScriptRef& other) const = 0;
    virtual ScriptKind Kind() const = 0;
    // Where the function begins, or the table's function of that name: "shop.lua:12". Empty when nobody knows.
    virtual std::string Place(std::string_view /*method*/ = {}) { return ""; }
    // `push` puts the arguments on the stack, `read` takes the results; neither counts m_Results. Throws ScriptError.
    // Nothing happens when dead.
    virtual void Run(StackStep push, StackStep read) = 0;
    // The same with the table's function of that name, and the table as its first argument; nothing happens without
    // one.
    virtual void RunMethod(std::string_view name, StackStep push, StackStep read) = 0;
    virtual List Call(const List& arguments) = 0;
    virtual Value Get(const Value& key) = 0;
    virtual void Set(const Value& key, const Value& value) = 0;
    virtual void Each(const std::function<void(const Value& key, const Value& value)>& visit) = 0;

    template <class R, class... A>
    R Invoke(const A&... arguments); // a dead one answers R{}
    template <class R = void, class... A>
    R InvokeMethod(std::string_view name, const A&... arguments);
};
using Script = std::shared_ptr<ScriptRef>;

enum class ValueKind { None, Bool, Integer, Number, Text, Object, Record, Function, Table, Pointer };

// Everything that makes or ends one stands in the source: nearly every file includes this, and would compile the whole
// variant anew.
class Value {
public:
    using Data = std::variant<std::monostate, bool, int64_t, double, std::string, Ref<Object>, Record, Script, Callable,
                              Pointer, List, Map>;

    Value();
    Value(const Value&);
    Value(Value&&) noexcept;
    Value& operator=(const Value&);
    Value& operator=(Value&&) noexcept;
    ~Value();

    Value(std::nullptr_t) : Value() {}
    Value(bool value);
    Value(int64_t value);
    template <class T>
    requires(std::is_integral_v<T> && !std::is_same_v<T, bool>) Value(T value) : Value(static_cast<int64_t>(value)) {}
    Value(double value);
    Value(float value) : Value(static_cast<double>(value)) {}
    Value(const char* text);
    Value(std::string text);
    Value(std::string_view text);
    Value(Object* object);
    template <class T>
    Value(const Ref<T>& object) : Value(static_cast<Object*>(object.Get()))
    {
    }
    Value(Record record);
    Value(Script script);
    Value(Callable callable);
    Value(Pointer pointer);
    Value(List list);
    Value(Map map);

    template <class T>
    const T* As() const
    {
        return std::get_if<T>(&m_Data);
    }
    template <class T>
    T* As()
    {
        return std::get_if<T>(&m_Data);
    }
    ValueKind Kind() const;
    bool IsNone() const { return Kind() == ValueKind::None; }

    // The value as T, or T{} when it does not fit.
    template <class T>
    T To() const;
    template <class T>
    static Value From(const T& value);

    const Data& Get() const { return m_Data; }

private:
    Data m_Data;
};

inline const char* NameOf(ValueKind kind)
{
    constexpr const char* names[] = {"none",   "bool",   "integer",  "number", "text",
                                     "object", "record", "function", "table",  "pointer"};
    return names[static_cast<int>(kind)];
}

// What a Stack can do, filled once for each script machine and once for a List of Values. Indices count from 0, the
// first argument. Each Push adds one value on top; NewTable, then a push and SetItem or SetField, builds a table.
struct StackApi {
    ValueKind (*Kind)(Stack&, int i);
    bool (*ToBool)(Stack&, int i);
    bool (*ToInteger)(Stack&, int i,
                      int64_t& to); // a whole number, exactly; with m_Loose also what the machine converts
    bool (*ToNumber)(Stack&, int i, double& to);
    bool (*ToText)(Stack&, int i, std::string_view& to);   // valid until the value leaves the stack
    Object* (*ToObject)(Stack&, int i, const Type*& type); // type: a described class that it is, maybe none
    void* (*ToData)(Stack&, int i, const Type*& type);     // of a record, borrowed until the value leaves the stack
    Record (*ToRecord)(Stack&, int i); // the record, held; a copy when it lies inside the script's value
    Script (*ToScript)(Stack&, int i);
    Value (*ToValue)(Stack&, int i);

    int (*Length)(Stack&, int i);                           // of a table: its items
    int (*CountAll)(Stack&, int i);                         // its items and named fields
    int (*PushItem)(Stack&, int i, int item);               // from 0; the index of the value, now on top
    int (*PushField)(Stack&, int i, std::string_view name); // the same
    void (*Pop)(Stack&, int count);

    void (*PushNone)(Stack&);
    void (*PushBool)(Stack&, bool);
    void (*PushInteger)(Stack&, int64_t);
    void (*PushNumber)(Stack&, double);
    void (*PushText)(Stack&, std::string_view);
    void (*PushObject)(Stack&, Object*,
                       const Type* type); // type: the class it is known as, when its own is not described
    void (*PushRecord)(Stack&, const Type* type, const void* data,
                       const std::shared_ptr<void>& owner); // no owner: copied
    void (*PushScript)(Stack&, const Script&);
    void (*PushValue)(Stack&, const Value&);
    void (*NewTable)(Stack&, int items); // a list of that length; -1: a table with text keys
    void (*SetItem)(Stack&, int item);   // takes the top value into the table below it
    void (*SetField)(Stack&, std::string_view name);
};

// One call; plain data.
struct Stack {
    const StackApi* m_Do;
    void* m_At;
    LuaCore* m_Core;
    int m_First;          // where the arguments begin, in the machine's own counting
    int m_Count;          // arguments
    int m_Results = 0;    // pushed so far
    bool m_Loose = false; // the machine's own conversions are allowed: number from text, fractions cut
    bool m_IsOdd = false; // a value was read that says more than was understood: see unknown_fields.h
};

// A Stack over a List: templates, JSON records, clip events and messages go through the same functions as scripts.
class ListStack : public Stack {
public:
    explicit ListStack(List arguments = {});
    List Results() const; // the last m_Results values

    List m_Values;
};

} // namespace tessel

#include "engine/core/type.h" // defines To, From and Invoke
