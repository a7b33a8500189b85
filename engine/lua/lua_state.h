// A script machine with the described classes that are exported to it.
//
//   LuaState lua(LuaJit());
//   lua.Export(TypeOf<Shop>());                                   // scripts: Shop.New("Corner"):Price()
//   lua.Run("function double(n) return 2 * n end", "@test");
//   int four = lua.Global("double").To<Script>()->Invoke<int>(2);
//
// An error of a host function becomes an error of the script that called it; one that no script catches arrives in C++
// as a ScriptError. References into a closed machine are none everywhere and never called. Main thread only; references
// may be dropped on any.
#pragma once
#include "engine/core/log.h"
#include "engine/core/value.h"

namespace tessel {

struct LuaApi;
const LuaApi& LuaJit(); // 5.1 interface: the game's scripts
const LuaApi& Lua53();

struct ScriptError : TracedError {
    ScriptError(const std::string& text, std::string traceback, std::exception_ptr inner = nullptr)
        : TracedError(text, std::move(traceback)), m_Inner(std::move(inner))
    {
    }
    std::exception_ptr m_Inner; // the host's exception that began it, or none
};

class LuaState {
public:
    explicit LuaState(const LuaApi& machine = LuaJit());
    ~LuaState(); // also from inside one of its calls: the machine then ends with the outermost one

    // Its constructors, operations, constants and static fields as a global table; "Space.Name" makes the spaces.
    void Export(const Type* type, const std::string& path = "");
    void ExportAll(); // every described class under its name

    Script Load(std::string_view bytes, const std::string& chunkName); // text or compiled; throws ScriptError
    // The same for a host function, into the machine that calls it.
    static Script Load(Stack& stack, std::string_view bytes, const std::string& chunkName);
    List Run(std::string_view bytes, const std::string& chunkName) { return Load(bytes, chunkName)->Call({}); }
    Script NewTable();
    Value Global(const std::string& path) const; // "A.B.f"; none when a part is missing
    void SetGlobal(const std::string& path, const Value& value);

    void Collect(); // frees what was referred to until now; once a frame
    size_t BytesInUse() const;
    int StackHeight() const; // stays the same from frame to frame
    std::string TopType() const;
    void* RawHandle() const; // the bare machine, for a native library

    // The objects that scripts were shown and still hold, none for destroyed ones.
    void Objects(const std::function<void(int32_t id, Object* object)>& visit) const;
    int ForgetDestroyed(); // how many

    // For host functions: an argument as the machine writes it, "table:0x7F…" for what has no text.
    static std::string TextOf(Stack& stack, int i);
    static int32_t IdOf(Stack& stack, int i); // of an engine object, also of a destroyed one; else 0

private:
    std::shared_ptr<LuaCore> m_Core;
};

} // namespace tessel
