// Owns the script machine of the publisher's panels: Lua 5.3, which shares nothing with the game's own.
//
// Errors of scripts are logged and give none. Main thread only; the machine may be destroyed inside any of its calls.
#pragma once
#include "engine/core/value.h"

namespace tessel {
class Component;
class LuaState;
} // namespace tessel

class LuaStateManager {
public:
    static bool IsInitialized() { return _luaSvr != nullptr; }
    static void Initialize(); // nothing when it is
    static void Destory();
    static void EndOfRun(); // the same without a word
    static void* RawHandle();

    static tessel::Value DoFile(const std::string& chunkName); // of the asset pool
    static tessel::Value DoBuffer(std::string_view bytes, const std::string& chunkName);
    static bool HasFunction(const std::string& name);
    // "Table.Function"; none when a part is missing. Throws when something else stands there.
    static tessel::Value CallQOVALuaFunction(const std::string& name, const tessel::List& arguments);
    static void Release(tessel::Value&& result) { result = {}; }

private:
    class Stepper;

    inline static std::shared_ptr<tessel::LuaState> _luaSvr; // the only owner: bound functions watch for its end
    inline static tessel::Ref<tessel::Component> s_Stepper;
};
