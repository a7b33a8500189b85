// What scripts see of described classes: tables of their members.
#include "engine/lua/lua_core.h"

#include "engine/core/class_argument.h"
#include "engine/core/name_hints.h"
#include "engine/core/unknown_fields.h"

#include <stdexcept>

namespace tessel {

namespace {

// Turns described types into Lua tables and metatables, and runs the host functions behind them.
// PushParts sorts the members of a type into one table per kind, the Lua chunk in kClasses merges
// in those of the base and attaches the lookup rules, and ClassOf keeps references to the result.
// A script's call arrives at a Run function with the HostFunction whose m_What points to the
// procedure or field; SelfOf then finds the instance and moves the argument window past it.
// Exceptions on the way end in LuaCore::Guard, which makes them script errors. OpenClasses has to
// run before ClassOf or Place, since both call functions whose references it takes.
struct CallableBox : HostFunction {
    Callable m_Callable;
};

[[noreturn]] void Refuse(const std::string& name, const std::string& why)
{
    throw std::runtime_error(name + ": " + why);
}

// What `self` of a member is: an Object* for engine objects, else the record as the class that describes the member.
template <class Member>
void* SelfOf(Stack& s, const Member& member)
{
    const Type& wanted = *member.m_Type;
    LuaBox* box = s.m_Core->m_Api.ToBox(s.m_At, s.m_First);
    // A null box, which is a value that is no userdata of ours, has to be caught before m_Type is
    // read. A derived type passes as well, because inherited members keep the host function of the
    // base.
    if (!box || !(box->m_Type == &wanted || box->m_Type->IsA(&wanted)))
        Refuse(wanted.Name() + "." + member.m_Name,
               "the first argument is no " + wanted.Name() + "; is it called with ':'?");
    // Argument 0 now means the first one after `self`. For `thing:Move(7)` with m_First 1 and
    // m_Count 2, they become 2 and 1, and index 0 reads the 7.
    ++s.m_First;
    --s.m_Count;
    // The box may hold a derived record, so the address is converted to the part that the member's
    // class describes. Objects take the path below instead, which also notices when they are gone.
    if (!wanted.IsObject())
        return box->m_Type->Cast(box->m_Data, &wanted);
    Object* object = static_cast<ObjectBox*>(box)->m_Object.Get();
    if (!object)
        Refuse(wanted.Name() + "." + member.m_Name, "the object is destroyed");
    return object;
}

// A member as patches have it, or as it was before them.
template <bool Patched = true>
int RunMethod(const HostFunction& f, Stack& s) noexcept
{
    return f.m_Core->Guard(s, [&] {
        auto& procedure = *static_cast<const Procedure*>(f.m_What);
        void* self = SelfOf(s, procedure);
        const int results = procedure.Call(s, self, Patched);
        if (s.m_IsOdd) [[unlikely]]
            TellOddArguments(procedure, s);
        // kItself is a marker and not a count of results: the method gave back its own instance.
        if (results != Procedure::kItself)
            return results;
        // Pushes the userdata that the script passed in, so the script gets the same value and not
        // a second box. It lies at m_First - 1 because SelfOf moved m_First by one.
        s.m_Core->m_Api.PushCopy(s.m_At, s.m_First - 1);
        return 1;
    });
}
template <bool Patched = true>
int RunStatic(const HostFunction& f, Stack& s) noexcept
{
    return f.m_Core->Guard(s, [&] {
        auto& procedure = *static_cast<const Procedure*>(f.m_What);
        // No SelfOf here: scripts call these with '.', so the window already starts at the first
        // real argument.
        const int results = procedure.Call(s, nullptr, Patched);
        if (s.m_IsOdd) [[unlikely]]
            TellOddArguments(procedure, s);
        return results;
    });
}

template <bool Patched = true>
int RunGetter(const HostFunction& f, Stack& s) noexcept
{
    return f.m_Core->Guard(s, [&] {
        auto& field = *static_cast<const Field*>(f.m_What);
        // Must agree with make_class, which calls static getters without arguments and the others
        // with the value. SelfOf on a static field would refuse the call.
        void* self = field.m_Static ? nullptr : SelfOf(s, field);
        // A replacement that answers kUnfit declines, and the field's own getter runs after all.
        // With Patched false it is not asked, which is how PushAsItWas reaches the plain field.
        if (Patched && field.m_GetReplacement) [[unlikely]]
            if (int results = (*field.m_GetReplacement)(s, self); results != Procedure::kUnfit)
                return results;
        field.m_Get(field, s, self);
        return 1;
    });
}
template <bool Patched = true>
int RunSetter(const HostFunction& f, Stack& s) noexcept
{
    return f.m_Core->Guard(s, [&] {
        auto& field = *static_cast<const Field*>(f.m_What);
        void* self = field.m_Static ? nullptr : SelfOf(s, field);
        if (Patched && field.m_SetReplacement) [[unlikely]]
            if (int results = (*field.m_SetReplacement)(s, self); results != Procedure::kUnfit)
                return results;
        // The new value is argument 0 in both cases: for instance fields SelfOf has stepped over
        // the instance, and static setters get nothing but the value.
        if (!field.m_Set(field, s, 0, self)) {
            // Second attempt, with looser conversion. Strict comes first so that a value which
            // fits exactly is not converted loosely; the error is raised when both attempts fail.
            s.m_Loose = true;
            if (!field.m_Set(field, s, 0, self))
                Refuse(field.m_Type->Name() + "." + field.m_Name,
                       "does not take " + NameOfArguments(s) + "; " +
                           WhatItTakes(*field.m_Form, s.m_Do->ToValue(s, 0)));
        }
        if (s.m_IsOdd) [[unlikely]]
            TellOddValue(field, s);
        return 0;
    });
}

int RunCallable(const HostFunction& f, Stack& s) noexcept
{
    return f.m_Core->Guard(s, [&] {
        // The cast holds because PushCallable is what pairs RunCallable with a CallableBox. m_What
        // is null here, the target lies in the box itself.
        const Callable& callable = static_cast<const CallableBox&>(f).m_Callable;
        int results = (*callable)(s);
        if (results == Procedure::kUnfit) { // a delegate, which was not called
            // Trying again cannot run the target twice, since kUnfit means that the first attempt
            // did not reach it.
            s.m_Loose = true;
            results = (*callable)(s);
        }
        if (results != Procedure::kUnfit)
            return results;
        throw std::runtime_error("this function of the client does not take (" + NameOfArguments(s) + ")");
    });
}

// The finalizer of everything that holds on to something.
int Release(const HostFunction& f, Stack& s) noexcept
{
    return f.m_Core->Guard(s, [&] {
        if (LuaBox* box = f.m_Core->m_Api.ToBox(s.m_At, 1)) {
            box->m_Mark = nullptr;
            // The type tells which box was built in this memory. Plain values, which are a bare
            // LuaBox, do not come here: their metatable from make_class has no __gc. The memory
            // belongs to the machine, so the destructor runs but nothing is freed.
            if (box->m_Type->IsObject())
                std::destroy_at(static_cast<ObjectBox*>(box));
            else
                std::destroy_at(static_cast<HeldBox*>(box));
        } else if (auto* callable =
                       static_cast<CallableBox*>(f.m_Core->m_Api.ToUserdata(s.m_At, 1, sizeof(CallableBox)));
                   callable && callable->m_Run == RunCallable) {
            callable->m_Run = nullptr;
            std::destroy_at(callable);
        }
        return 0;
    });
}

// Enumerations are whole numbers for scripts.
int IntToEnum(const HostFunction& f, Stack& s) noexcept
{
    return f.m_Core->Guard(s, [&] {
        int64_t value = 0;
        // Any whole number passes through unchanged; it is not compared with the constants of an
        // enumeration.
        if (!s.m_Do->ToInteger(s, 0, value))
            Refuse("IntToEnum", std::string("does not take ") + NameOf(s.m_Do->Kind(s, 0)));
        PushResult(s, value);
        return 1;
    });
}

int TextOfBox(const HostFunction& f, Stack& s) noexcept
{
    return f.m_Core->Guard(s, [&] {
        const Type* type = nullptr;
        // A destroyed object fails both tests, as ToObject finds no object and ToData refuses
        // object boxes, so it reads as "null".
        if (Object* object = LuaObjects::ToObject(s, 0, type))
            PushResult(s, object->GetName() + " (" + type->Name() + ")");
        else if (LuaObjects::ToData(s, 0, type))
            PushResult(s, type->Name());
        else
            PushResult(s, "null");
        return 1;
    });
}

int HintAtMember(const HostFunction& f, Stack& s) noexcept
{
    return f.m_Core->Guard(s, [&] {
        const Type* type = Type::Find(s.m_Do->ToValue(s, 0).To<std::string>());
        // An unknown class gives an empty text and not nil, because no_member appends the answer
        // to its message.
        PushResult(s, type ? MemberHint(*type, s.m_Do->ToValue(s, 1).To<std::string>()) : "");
        return 1;
    });
}

// A table of tables, each from the names of one kind of member to what scripts get for them.
void PushParts(LuaCore& core, Stack& s, const Type& type)
{
    // Fills the table on top of the stack, so each caller has to leave that table there. The raw
    // pointer in `what` is kept for as long as the machine lives; the described type has to last
    // as long.
    auto add = [&](const std::string& name, decltype(HostFunction::m_Run) run, const void* what) {
        core.PushFunction(run, what);
        s.m_Do->SetField(s, name);
    };
    auto addProcedures = [&](bool operators) {
        for (auto& procedure : type.m_Procedures)
            if (procedure->m_Name.starts_with("__") == operators)
                add(procedure->m_Name, procedure->m_Static ? RunStatic<> : RunMethod<>, procedure.get());
    };
    auto addConstants = [&] {
        for (auto& [name, value] : type.m_Constants) {
            s.m_Do->PushValue(s, value);
            s.m_Do->SetField(s, name);
        }
    };
    auto addMembers = [&] {
        // As plain entries of the members table they are found without the __index fallback. The
        // "constants" part stays empty for enumerations in return.
        if (type.m_IsEnum) // scripts read them all the time
            addConstants();
        // Every class stores its own name, and inherit does not overwrite keys that a class has,
        // so a derived class does not show the name of its base.
        s.m_Do->PushText(s, type.Name());
        s.m_Do->SetField(s, ClassArgument::kNameKey);
        addProcedures(false);
        // inherit treats New as own even when it is absent. A class without m_New therefore has no
        // New at all, instead of one that makes an instance of its base.
        if (type.m_New)
            add("New", RunStatic<>, type.m_New.get());
        if (type.m_IsEnum)
            add("IntToEnum", IntToEnum, nullptr);
    };
    auto part = [&](const std::string& kind, auto fill) {
        // The table is made even when nothing goes into it: the Lua side indexes all the parts
        // without a test for nil.
        s.m_Do->NewTable(s, -1);
        fill();
        s.m_Do->SetField(s, kind);
    };
    s.m_Do->NewTable(s, -1);
    part("members", addMembers);
    part("constants", [&] {
        if (!type.m_IsEnum)
            addConstants();
    });
    part("operators", [&] { addProcedures(true); });
    for (const bool isStatic : {false, true}) {
        part(isStatic ? "static_getters" : "getters", [&] {
            for (auto& field : type.m_Fields)
                if (field->m_Static == isStatic)
                    add(field->m_Name, RunGetter<>, field.get());
        });
        part(isStatic ? "static_setters" : "setters", [&] {
            // A field without m_Set gets no setter. Since it is still among the getters, no_setter
            // reports a write as read-only and not as an unknown member.
            for (auto& field : type.m_Fields)
                if (field->m_Static == isStatic && field->m_Set)
                    add(field->m_Name, RunSetter<>, field.get());
        });
    }
}

// Members are looked up here, in the machine itself: a method costs no call of ours, a property one.
constexpr const char* kClasses = R"lua(
local release, text_of, hint = ...
local error, next, pairs, pcall, tostring, type = error, next, pairs, pcall, tostring, type
local rawget, rawset, setmetatable = rawget, rawset, setmetatable
local assert, load, unpack = assert, load, unpack or table.unpack
local getinfo, globals, parts_of = debug.getinfo, _G, string.gmatch
local here = getinfo(1, "S").source

local function fail(text) -- at the line of the script, not at ours
    local level, info = 1
    repeat
        level = level + 1
        info = getinfo(level, "S")
    until not info or info.source ~= here
    error(text, level)
end

local function inherit(parts, base)
    local own = { New = true }
    for _, part in pairs(parts) do
        for key in pairs(part) do own[key] = true end
    end
    for kind, part in pairs(base) do
        for key, value in pairs(part) do
            if not own[key] then parts[kind][key] = value end
        end
    end
end

-- Constants do not lie among the members, where a write would go through: pairs finds them here.
local constants_of = {} -- by the classes that have nothing else
function globals.pairs(value)
    return pairs(constants_of[value] or value)
end

-- `parts`: see PushParts. Gives the metatables of values that lie in their userdata, and of those that hold something.
local function make_class(name, parts, base, has_constants_only)
    inherit(parts, base or {})
    local members, getters, setters, operators = parts.members, parts.getters, parts.setters, parts.operators
    local constants = parts.constants
    local static_getters, static_setters = parts.static_getters, parts.static_setters
    local get_item, set_item = operators.__get, operators.__set

    local function no_member(key)
        fail(name .. " has no member '" .. tostring(key) .. "'" .. hint(name, tostring(key)))
    end
    local function no_setter(key, readable)
        if readable[key] or rawget(constants, key) ~= nil or rawget(members, key) ~= nil then
            fail(name .. "." .. key .. " is read-only")
        end
        no_member(key)
    end

    local function as_handler(_, handler) -- the class of an event: scripts may say of what kind a function is
        if type(handler) ~= "function" then fail(name .. " takes a function, not " .. type(handler)) end
        return handler
    end

    if has_constants_only then constants_of[members] = constants end
    setmetatable(members, {
        __call = operators.__call and as_handler,
        __index = next(static_getters) and function(_, key)
            local get = static_getters[key]
            if get then return get() end
            local constant = constants[key]
            if constant == nil then no_member(key) end
            return constant
        end or setmetatable(constants, { __index = function(_, key) no_member(key) end }),
        __newindex = function(_, key, value)
            (static_setters[key] or no_setter(key, static_getters))(value)
        end })
    local meta = { __metatable = name, __tostring = rawget(members, "ToString") or text_of }
    for key, operator in pairs(operators) do
        -- The machine passes the operand of these twice.
        meta[key] = (key == "__unm" or key == "__len") and function(value) return operator(value) end or operator
    end
    meta.__index = not next(getters) and not get_item and members or function(value, key)
        local get = getters[key]
        if get then return get(value) end
        if get_item and rawget(members, key) == nil then return get_item(value, key) end
        return members[key]
    end
    meta.__newindex = function(value, key, new)
        if set_item and not getters[key] then return set_item(value, key, new) end
        (setters[key] or no_setter(key, getters))(value, new)
    end
    local held = { __gc = release }
    for key, value in pairs(meta) do held[key] = value end
    return meta, held
end

local function index(value, key)
    return value[key]
end

local function find(path)
    local found, at = true, globals
    for part in parts_of(path, "[^.]+") do
        if type(at) ~= "table" then return nil end
        found, at = pcall(index, at, part)
        if not found then return nil end -- scripts may make unknown globals an error
    end
    return at
end

local function place(path, value, is_class, space)
    local at, last = space or globals
    if is_class then value = value.members end
    for part in parts_of(path, "[^.]+") do
        if last then
            if type(rawget(at, last)) ~= "table" then rawset(at, last, {}) end
            at = rawget(at, last)
        end
        last = part
    end
    if is_class and type(rawget(at, last)) == "table" then -- a class may come after the classes inside it
        for key, inner in pairs(rawget(at, last)) do rawset(value, key, inner) end
    end
    rawset(at, last, value)
end

local function method(value, name, ...)
    local call = value[name]
    if call then return call(value, ...) end
end

-- `own`: the globals of patch files, with the classes as they are, whatever the machine has under their names. They see
-- what else it has. Gives the function that runs a file.
local function open_patches(own, patch)
    own.Patch, own.unpack = patch, unpack
    setmetatable(own, { __index = function(_, name) return rawget(globals, name) end })
    return function(bytes, name) assert(load(bytes, name, "bt", own))() end
end

return make_class, find, place, index, method, open_patches
)lua";

} // namespace

void LuaCore::PushFunction(decltype(HostFunction::m_Run) run, const void* what)
{
    // The machine keeps the address of this entry. A deque leaves its elements in place when it
    // grows at the end; a vector would move them and leave the earlier functions pointing at freed
    // memory.
    m_Api.PushPointer(m_Now, &m_Functions.emplace_back(HostFunction{run, this, what}));
    m_Api.PushThunk(m_Now);
}

void LuaCore::PushCallable(const Callable& callable)
{
    // Builds the box in memory of the machine, with its own copy of the callable. The metatable
    // follows after that, so its finalizer cannot meet a box that is not built yet.
    new (m_Api.NewUserdata(m_Now, sizeof(CallableBox))) CallableBox{{RunCallable, this, nullptr}, callable};
    m_Api.PushRef(m_Now, m_Callables);
    m_Api.SetMeta(m_Now, -2);
    m_Api.PushThunk(m_Now);
}

void LuaCore::OpenClasses()
{
    Stack s = At(1);
    auto refer = [&](int& to) { to = m_Api.TakeRef(m_At); };
    // Objects that no script holds any more leave the cache on their own.
    s.m_Do->NewTable(s, -1);
    // This is the metatable of the table just made. Mode "v" makes the values weak, so an entry
    // does not keep its userdata from being collected.
    s.m_Do->NewTable(s, -1);
    s.m_Do->PushText(s, "v");
    s.m_Do->SetField(s, "__mode");
    m_Api.SetMeta(m_At, -2);
    refer(m_Cache);
    s.m_Do->NewTable(s, -1);
    PushFunction(Release, nullptr);
    s.m_Do->SetField(s, "__gc");
    refer(m_Callables);

    int start = 0;
    // The chunk name matters: `fail` in the chunk skips every frame with this source to blame the
    // line of the script, and FailDeep does the same.
    if (m_Api.Load(m_At, kClasses, kOwnChunk) != 0)
        throw TakeError();
    refer(start);
    Run(
        start,
        [&](Stack&) {
            // The order has to match `local release, text_of, hint = ...` at the start of the
            // chunk.
            PushFunction(Release, nullptr);
            PushFunction(TextOfBox, nullptr);
            PushFunction(HintAtMember, nullptr);
        },
        [&](Stack&) {
            // The results are taken from the top of the stack, so this list is the chunk's return
            // statement backwards: open_patches was returned last and is taken first. A change to
            // one needs the same change to the other.
            for (int* function : {&m_OpenPatches, &m_Method, &m_Index, &m_Place, &m_Find, &m_MakeClass})
                refer(*function);
        });
    // The chunk itself is done; the functions it returned keep its locals alive.
    m_Api.FreeRef(m_At, start);
}

LuaCore::Class LuaCore::ClassOf(const Type& type)
{
    // m_Parts 0 marks a class that is not made yet. The same goes for one whose Run did nothing,
    // so it is tried again the next time.
    if (type.m_Index < m_Classes.size() && m_Classes[type.m_Index].m_Parts)
        return m_Classes[type.m_Index];
    // Bases come first, and one level is enough: with C from B from A, the tables of B already
    // contain what it took from A. The entries are copied, so what is added to a base later does
    // not reach classes already made.
    const Class base = type.Base() ? ClassOf(*type.Base()) : Class();
    Class made;
    auto push = [&](Stack& s) {
        s.m_Do->PushText(s, type.Name());
        PushParts(*this, s, type);
        // TakeRef removes what it refers to, so it gets a copy and the table itself stays as the
        // second argument.
        m_Api.PushCopy(m_Now, -1);
        made.m_Parts = m_Api.TakeRef(m_Now);
        base.m_Parts ? m_Api.PushRef(m_Now, base.m_Parts) : s.m_Do->PushNone(s);
        // Tells make_class to let `pairs` list the constants, for a class that has these but no
        // fields, procedures or base. Enumerations are left out because theirs are ordinary
        // members.
        s.m_Do->PushBool(s, !type.m_Constants.empty() && !type.m_IsEnum && type.m_Procedures.empty() &&
                                type.m_Fields.empty() && !type.Base());
    };
    Run(m_MakeClass, push, [&](Stack&) {
        // make_class returns the plain metatable and then the one with __gc, so the latter is on
        // top and comes off first.
        made.m_Held = m_Api.TakeRef(m_Now);
        made.m_Value = m_Api.TakeRef(m_Now);
    });
    // Grows to the number of known types at once. With 300 types, a first request for index 12
    // makes 300 entries, all with m_Parts 0.
    if (type.m_Index >= m_Classes.size())
        m_Classes.resize(Type::All().size());
    return m_Classes[type.m_Index] = made;
}

void LuaCore::Place(const Type& type, const std::string& path, const Script& space)
{
    const Class placed = ClassOf(type);
    // Missing tables along the path are created: "UI.Button.State" may be placed before
    // "UI.Button". When the latter comes, the entries of the stand-by table move into its members
    // with rawset, past the __newindex that would take them for static fields.
    Run(
        m_Place,
        [&](Stack& s) {
            s.m_Do->PushText(s, path);
            m_Api.PushRef(s.m_At, placed.m_Parts);
            s.m_Do->PushBool(s, true);
            s.m_Do->PushScript(s, space);
        },
        [](Stack&) {});
}

void LuaCore::PushAsItWas(const Procedure& procedure)
{
    // Each call adds another entry to m_Functions, which stays until the machine goes.
    PushFunction(procedure.m_Static ? RunStatic<false> : RunMethod<false>, &procedure);
}

void LuaCore::PushAsItWas(const Field& field, bool written)
{
    // With `written` the field needs an m_Set, because RunSetter calls it without a test.
    PushFunction(written ? RunSetter<false> : RunGetter<false>, &field);
}

void LuaState::Export(const Type* type, const std::string& path)
{
    // Dots in the name or path become nested tables.
    m_Core->Place(*type, path.empty() ? type->Name() : path, nullptr);
}

void LuaState::ExportAll()
{
    // The order of the types does not matter: ClassOf makes a missing base itself, and `place`
    // accepts inner classes before outer ones.
    for (const Type* type : Type::All())
        Export(type);
}

} // namespace tessel
