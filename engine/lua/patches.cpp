#include "engine/lua/patches.h"

#include "engine/core/log.h"
#include "engine/core/type.h"
#include "engine/lua/lua_core.h"

#include <algorithm>
#include <list>
#include <stdexcept>
#include <unordered_map>

namespace tessel {

namespace {

struct File {
    std::string m_Bytes, m_Name;
    bool m_Failed = false; // and that was told
};

// What the files have done in one script machine.
struct Patched {
    std::shared_ptr<LuaCore> m_Core;
    Script m_Run; // (bytes, name)
    size_t m_Ran = 0;
    std::unordered_map<const Replacement*, Script> m_Functions; // by what they replace
};

std::unique_ptr<LuaState> s_Own; // runs each file first, and patches for callers that are no script
std::vector<File> s_Files;
std::list<Patched> s_Machines;        // first that one
std::vector<Replacement*> s_Replaced; // descriptions stay where they are for the life of the process

int Patch(Stack& s);

Patched& MachineOf(LuaCore& core)
{
    auto machine = std::ranges::find(s_Machines, &core, [](const Patched& one) { return one.m_Core.get(); });
    if (machine == s_Machines.end()) {
        std::erase_if(s_Machines, [](const Patched& one) { return !one.m_Core->m_Alive; });
        Stack s = core.At(1);
        s.m_Do->NewTable(s, -1);
        const Script own = core.Take();
        for (const Type* type : Type::All())
            core.Place(*type, type->Name(), own);
        const Callable patch = std::make_shared<const std::function<int(Stack&)>>(Patch);
        Script run;
        core.Run(
            core.m_OpenPatches, [&](Stack& to) { to.m_Do->PushScript(to, own), core.PushCallable(patch); },
            [&](Stack& results) { run = results.m_Do->ToScript(results, 0); });
        machine = s_Machines.insert(machine, {core.shared_from_this(), run});
    }
    // One that runs may call what another one has replaced.
    for (size_t i = std::exchange(machine->m_Ran, s_Files.size()); i < s_Files.size(); ++i) {
        try {
            machine->m_Run->Call({s_Files[i].m_Bytes, s_Files[i].m_Name});
        } catch (const std::exception& error) {
            if (!s_Files[i].m_Failed)
                Log::Once(LogKind::Error, std::string("A patch fails in ") + core.m_Api.m_Name + ": " + error.what());
        }
    }
    return *machine;
}

// The object of a call that comes from elsewhere than the script machine that runs the patch.
Value SelfOf(const Type& type, Stack& s, void* self)
{
    if (s.m_Core)
        return s.m_Do->ToValue(s, -1);
    return type.IsObject() ? Value(Ref<Object>(static_cast<Object*>(self)))
                           : Value(Record{&type, type.CopyRecord(self)});
}

int Run(const Replacement* replaced, const Type& type, bool isStatic, Stack& s, void* self)
{
    if (s.m_Core && s.m_Core->m_Alive) {
        const auto& functions = MachineOf(*s.m_Core).m_Functions;
        if (const auto found = functions.find(replaced); found != functions.end()) {
            const Script function = found->second; // it may be replaced while it runs
            function->Run(
                [&](Stack&) {
                    if (!s.m_Core->m_Api.Room(s.m_At, s.m_Count + 1))
                        throw std::runtime_error("there are too many arguments");
                    for (int i = isStatic ? 0 : -1; i < s.m_Count; ++i)
                        s.m_Core->m_Api.PushCopy(s.m_At, s.m_First + i);
                },
                [&](Stack& results) { s.m_Results = results.m_Results = results.m_Count; });
            return s.m_Results;
        }
    }
    const auto& functions = s_Machines.front().m_Functions;
    const auto found = functions.find(replaced);
    if (found == functions.end())
        return Procedure::kUnfit;
    const Script function = found->second;
    List arguments;
    if (!isStatic)
        arguments.push_back(SelfOf(type, s, self));
    for (int i = 0; i < s.m_Count; ++i)
        arguments.push_back(s.m_Do->ToValue(s, i));
    for (const Value& result : function->Call(arguments))
        PushResult(s, result);
    return s.m_Results;
}

template <class Member>
void Replace(Replacement& replaced, const Member& member, Stack& s, int function)
{
    MachineOf(*s.m_Core).m_Functions[&replaced] = s.m_Do->ToScript(s, function);
    if (replaced)
        return;
    replaced = std::make_shared<const std::function<int(Stack&, void*)>>([&replaced, &member](Stack& call, void* self) {
        return Run(&replaced, *member.m_Type, member.m_Static, call, self);
    });
    s_Replaced.push_back(&replaced);
}

template <class Members>
auto* FindOwn(const Members& members, const std::string& name) // an inherited one is patched where it is described
{
    const auto found = std::ranges::find(
        members, name, [](auto& member) -> auto& { return member->m_Name; });
    return found == members.end() ? nullptr : found->get();
}

int Patch(Stack& s)
{
    std::string className, name;
    if (s.m_Count < 3 || s.m_Count > 4 || !Pass<std::string>::Read(s, 0, className) ||
        !Pass<std::string>::Read(s, 1, name))
        throw std::runtime_error("Patch takes a class, an operation and a function");
    const Type* type = Type::Find(className);
    Procedure* operation = type ? FindOwn(type->m_Procedures, name) : nullptr;
    Field* property = type && !operation ? FindOwn(type->m_Fields, name) : nullptr;
    if (!operation && !property)
        throw std::runtime_error("there is no operation " + className + "." + name + " to patch");
    const ValueKind first = s.m_Do->Kind(s, 2), second = s.m_Do->Kind(s, 3);
    const auto isPart = [](ValueKind kind) { return kind == ValueKind::Function || kind == ValueKind::None; };
    if (operation ? first != ValueKind::Function : !isPart(first) || !isPart(second))
        throw std::runtime_error("the patch of " + className + "." + name + " is no function");
    if (property && !property->m_Set && second == ValueKind::Function)
        throw std::runtime_error(className + "." + name + " is read-only");
    if (operation)
        Replace(operation->m_Replacement, *operation, s, 2);
    if (property && first == ValueKind::Function)
        Replace(property->m_GetReplacement, *property, s, 2);
    if (property && second == ValueKind::Function)
        Replace(property->m_SetReplacement, *property, s, 3);
    if (s.m_Core == s_Machines.front().m_Core.get())
        Log::Write(LogKind::Message, "patched " + className + "." + name + " for calls through the class tables");
    if (operation)
        return s.m_Core->PushAsItWas(*operation), 1;
    s.m_Core->PushAsItWas(*property, false);
    if (property->m_Set)
        s.m_Core->PushAsItWas(*property, true);
    return property->m_Set ? 2 : 1;
}

} // namespace

void Patches::Load(std::string_view bytes, const std::string& name)
{
    if (!s_Own) {
        auto machine = std::make_unique<LuaState>(LuaJit());
        machine->ExportAll();
        s_Own = std::move(machine);
    }
    Patched& own = MachineOf(*static_cast<LuaRef&>(*s_Own->NewTable()).m_Core);
    s_Files.push_back({std::string(bytes), "@" + name});
    own.m_Ran = s_Files.size();
    try {
        own.m_Run->Call({bytes, s_Files.back().m_Name});
    } catch (...) {
        s_Files.back().m_Failed = true;
        throw;
    }
}

int Patches::Count()
{
    return int(s_Replaced.size());
}

void Patches::Clear()
{
    for (Replacement* replaced : std::exchange(s_Replaced, {}))
        replaced->reset();
    s_Machines.clear();
    s_Files.clear();
    s_Own.reset();
}

} // namespace tessel
