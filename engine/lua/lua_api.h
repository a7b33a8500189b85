// One script machine as a table of functions: everything above it is written once and serves both.
//
// Only lua_machine.inc knows the machines' headers; it is compiled for each. Nothing here but Call and Load runs a
// script or a metamethod, so nothing else can raise an error (running out of memory ends the process).
#pragma once
#include "engine/core/type.h"

namespace tessel {

struct LuaCore;

constexpr const char* kOwnChunk = "=classes"; // our own lines in a machine: no error is said to be there

// A host function as a machine calls it. It catches everything itself: C++ objects are gone when the machine raises.
struct HostFunction {
    int (*m_Run)(const HostFunction&, Stack&) noexcept; // results, or -1 with the error value on top
    LuaCore* m_Core;
    const void* m_What; // the Procedure, Field… it stands for
};

// The head of every userdata that stands for a value of ours.
struct LuaBox {
    static constexpr char s_Ours = 0;
    const void* m_Mark = &s_Ours; // tells it from the machine's own userdata
    const Type* m_Type;
    void* m_Data = nullptr; // of a record; it may lie right behind the box
};

struct LuaApi {
    StackApi m_Stack;
    const char* m_Name;

    void* (*Open)(); // with the standard libraries
    void (*Close)(void* at);
    int (*Load)(void* at, std::string_view bytes, const char* chunkName); // 0: the function is on top, else the reason
    int (*Call)(void* at, int arguments, int handler); // protected; 0: the results are there, else the error's text
    void (*PushHandler)(void* at);                     // for Call: makes a text of any error and keeps the traceback,
    void (*PushTraceback)(void* at);                   // which this one takes
    std::string (*Where)(void* at);                    // "shop.lua:12: " of the innermost script, or empty
    std::string (*PlaceOf)(void* at); // "shop.lua:12", where the function on top begins, which it takes; or empty

    int (*Top)(void* at);
    void (*SetTop)(void* at, int top);  // negative: that many less one go
    bool (*Room)(void* at, int values); // there is, or it is made
    int (*LuaType)(void* at, int i);    // as the machines number them
    const char* (*TypeName)(void* at, int i);
    const void* (*Address)(void* at, int i);
    void (*PushCopy)(void* at, int i);
    bool (*PushMeta)(void* at, int i);   // false: has none, nothing pushed
    void (*SetMeta)(void* at, int i);    // takes the top value
    void (*RawGet)(void* at, int table); // the key on top becomes the value
    void (*RawSet)(void* at, int table); // takes value and key
    bool (*Next)(void* at, int table);   // the key on top becomes the next pair

    int (*TakeRef)(void* at); // takes the top value into the registry
    void (*PushRef)(void* at, int ref);
    void (*FreeRef)(void* at, int ref);

    void* (*NewUserdata)(void* at, size_t size);
    void* (*ToUserdata)(void* at, int i, size_t least); // a full one of at least that size, else none
    LuaBox* (*ToBox)(void* at, int i);                  // ours, else none
    void (*PushPointer)(void* at, const void* address);
    void (*PushThunk)(void* at); // a host function; its HostFunction is the top userdata or pointer, which it takes
    // The userdata that stands for an address in the weak table `cache`.
    LuaBox* (*PushCached)(void* at, int cache, const void* key); // none: nothing pushed
    void (*Remember)(void* at, int cache, const void* key);      // the top value

    size_t (*BytesInUse)(void* at);
    void (*SetCollecting)(void* at, bool on);
};

const LuaApi& LuaJit(); // 5.1 interface, the game's scripts
const LuaApi& Lua53();

// The part of a StackApi that does not depend on the machine. Indices count as in StackApi.
struct LuaObjects {
    static Object* ToObject(Stack& s, int i, const Type*& type);
    static void* ToData(Stack& s, int i, const Type*& type);
    static Record ToRecord(Stack& s, int i);
    static Script ToScript(Stack& s, int i);
    static Value ToValue(Stack& s, int i);
    static void PushObject(Stack& s, Object* object, const Type* type);
    static void PushRecord(Stack& s, const Type* type, const void* data, const std::shared_ptr<void>& owner);
    static void PushScript(Stack& s, const Script& script);
    static void PushValue(Stack& s, const Value& value);
    static void PushInherited(Stack& s, int table, std::string_view name); // by its metatable: may run a script
    static ValueKind KindOf(const LuaBox* box);                            // of any userdata
    [[noreturn]] static void Panic(const char* text);
};

} // namespace tessel
