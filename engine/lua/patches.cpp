#include "engine/lua/patches.h"

#include "engine/core/log.h"
#include "engine/core/type.h"
#include "engine/lua/lua_state.h"

#include <algorithm>
#include <memory>
#include <stdexcept>
#include <vector>

namespace tessel {

namespace {

std::unique_ptr<LuaState> s_Machine;
std::vector<Procedure*> s_Replaced; // descriptions stay where they are for the life of the process

// `self` of a call as a script sees it. A record is borrowed for the length of the call: a patch must not keep it.
Value SelfOf(const Procedure& procedure, void* self)
{
    if (procedure.m_Type->IsObject())
        return Value(Ref<Object>(static_cast<Object*>(self)));
    return Value(Record{procedure.m_Type, std::shared_ptr<void>(std::shared_ptr<void>(), self)});
}

void Replace(const std::string& className, const std::string& operation, const Script& function)
{
    Procedure* procedure = nullptr;
    if (const Type* type = Type::Find(className))
        for (auto& own : type->m_Procedures) // an inherited one is patched where it is described
            if (own->m_Name == operation)
                procedure = own.get();
    if (!procedure)
        throw std::runtime_error("there is no operation " + className + "." + operation + " to patch");
    if (!function || function->Kind() != ScriptKind::Function)
        throw std::runtime_error("the patch of " + className + "." + operation + " is no function");
    procedure->m_Replacement =
        std::make_shared<const std::function<int(Stack&, void*)>>([procedure, function](Stack& s, void* self) {
            List arguments;
            if (!procedure->m_Static)
                arguments.push_back(SelfOf(*procedure, self));
            for (int i = 0; i < s.m_Count; ++i)
                arguments.push_back(s.m_Do->ToValue(s, i));
            const List results = function->Call(arguments);
            for (const Value& result : results)
                s.m_Do->PushValue(s, result);
            return int(results.size());
        });
    if (std::find(s_Replaced.begin(), s_Replaced.end(), procedure) == s_Replaced.end())
        s_Replaced.push_back(procedure);
    Log::Write(LogKind::Message, "patched " + className + "." + operation + " for calls through the class tables");
}

} // namespace

void Patches::Load(std::string_view bytes, const std::string& name)
{
    if (!s_Machine) {
        auto machine = std::make_unique<LuaState>(LuaJit());
        machine->ExportAll();
        machine->SetGlobal("Patch", Callable(std::make_shared<const std::function<int(Stack&)>>([](Stack& s) {
                               std::string className, operation;
                               if (s.m_Count != 3 || !Pass<std::string>::Read(s, 0, className) ||
                                   !Pass<std::string>::Read(s, 1, operation))
                                   throw std::runtime_error("Patch takes a class, an operation and a function");
                               Replace(className, operation, s.m_Do->ToScript(s, 2));
                               return 0;
                           })));
        s_Machine = std::move(machine);
    }
    s_Machine->Run(bytes, "@" + name);
}

int Patches::Count()
{
    return int(s_Replaced.size());
}

void Patches::Clear()
{
    for (Procedure* procedure : std::exchange(s_Replaced, {}))
        procedure->m_Replacement = nullptr;
    s_Machine.reset();
}

} // namespace tessel
