// What scripts see of described classes: the tables of their members, and the userdata that stand for their objects.
#include "engine/lua/lua_core.h"

#include <stdexcept>

namespace tessel {

namespace {

struct ObjectBox : LuaBox {
    Ref<Object> m_Object;
};
struct HeldBox : LuaBox {
    std::shared_ptr<void> m_Owner;
};
struct CallableBox : HostFunction {
    Callable m_Callable;
};

// Members are looked up here, in the machine itself: a method costs no call of ours, a property one.
constexpr const char* kClasses = R"lua(
local release, text_of = ...
local error, ipairs, pairs, pcall, rawget, rawset, tostring, type = error, ipairs, pairs, pcall, rawget, rawset, tostring, type
local getinfo, globals, next, parts_of, setmetatable = debug.getinfo, _G, next, string.gmatch, setmetatable
local here = getinfo(1, "S").source

local function fail(name, key) -- at the line of the script, not at ours
    local level, info = 1
    repeat
        level = level + 1
        info = getinfo(level, "S")
    until not info or info.source ~= here
    error(name .. " has no member '" .. tostring(key) .. "'", level)
end

-- parts: members, getters, setters, static getters, static setters, operators
local function make_class(name, parts, base)
    local own = {}
    for _, part in ipairs(parts) do
        for key in pairs(part) do own[key] = true end
    end
    for i, part in ipairs(base or {}) do
        for key, value in pairs(part) do
            if not own[key] and key ~= "New" then parts[i][key] = value end
        end
    end
    local members, getters, setters, static_getters, static_setters, operators = parts[1], parts[2], parts[3], parts[4], parts[5], parts[6]
    setmetatable(members, {
        __index = function(_, key)
            local get = static_getters[key]
            if get then return get() end
            fail(name, key)
        end,
        __newindex = function(_, key, value)
            (static_setters[key] or fail(name, key))(value)
        end })
    local meta = { __metatable = name, __tostring = rawget(members, "ToString") or text_of }
    for key, operator in pairs(operators) do
        -- The machine passes the operand of these twice.
        meta[key] = (key == "__unm" or key == "__len") and function(value) return operator(value) end or operator
    end
    meta.__index = not next(getters) and members or function(value, key)
        local get = getters[key]
        if get then return get(value) end
        return members[key]
    end
    meta.__newindex = function(value, key, new)
        (setters[key] or fail(name, key))(value, new)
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

local function place(path, value, is_class)
    local at, last = globals
    if is_class then value = value[1] end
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

return make_class, find, place, index, method
)lua";

[[noreturn]] void Refuse(const std::string& name, const std::string& why) { throw std::runtime_error(name + ": " + why); }

// What `self` of a member is: an Object* for engine objects, else the record as the class that describes the member.
template <class Member>
void* SelfOf(Stack& s, const Member& member)
{
    const Type& wanted = *member.m_Type;
    LuaBox* box = s.m_Core->m_Api.ToBox(s.m_At, s.m_First);
    if (!box || !(box->m_Type == &wanted || box->m_Type->IsA(&wanted)))
        Refuse(wanted.Name() + "." + member.m_Name, "the first argument is no " + wanted.Name() + "; is it called with ':'?");
    ++s.m_First;
    --s.m_Count;
    if (!wanted.IsObject())
        return box->m_Type->Cast(box->m_Data, &wanted);
    Object* object = static_cast<ObjectBox*>(box)->m_Object.Get();
    if (!object)
        Refuse(wanted.Name() + "." + member.m_Name, "the object is destroyed");
    return object;
}

int RunMethod(const HostFunction& f, Stack& s) noexcept
{
    return f.m_Core->Guard(s, [&] {
        auto& procedure = *static_cast<const Procedure*>(f.m_What);
        void* self = SelfOf(s, procedure);
        return procedure.Call(s, self);
    });
}
int RunStatic(const HostFunction& f, Stack& s) noexcept
{
    return f.m_Core->Guard(s, [&] { return static_cast<const Procedure*>(f.m_What)->Call(s, nullptr); });
}

int RunGetter(const HostFunction& f, Stack& s) noexcept
{
    return f.m_Core->Guard(s, [&] {
        auto& field = *static_cast<const Field*>(f.m_What);
        field.m_Get(field, s, field.m_Static ? nullptr : SelfOf(s, field));
        return 1;
    });
}
int RunSetter(const HostFunction& f, Stack& s) noexcept
{
    return f.m_Core->Guard(s, [&] {
        auto& field = *static_cast<const Field*>(f.m_What);
        void* self = field.m_Static ? nullptr : SelfOf(s, field);
        if (field.m_Set(field, s, 0, self))
            return 0;
        s.m_Loose = true;
        if (!field.m_Set(field, s, 0, self))
            Refuse(field.m_Type->Name() + "." + field.m_Name, std::string("does not take ") + NameOf(s.m_Do->Kind(s, 0)));
        return 0;
    });
}

int RunCallable(const HostFunction& f, Stack& s) noexcept
{
    return f.m_Core->Guard(s, [&] { return (*static_cast<const CallableBox&>(f).m_Callable)(s); });
}

// The finalizer of everything that holds on to something.
int Release(const HostFunction& f, Stack& s) noexcept
{
    return f.m_Core->Guard(s, [&] {
        if (LuaBox* box = f.m_Core->m_Api.ToBox(s.m_At, 1)) {
            box->m_Mark = nullptr;
            if (box->m_Type->IsObject())
                std::destroy_at(static_cast<ObjectBox*>(box));
            else
                std::destroy_at(static_cast<HeldBox*>(box));
        } else if (auto* callable = static_cast<CallableBox*>(f.m_Core->m_Api.ToUserdata(s.m_At, 1, sizeof(CallableBox)));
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
        if (Object* object = LuaObjects::ToObject(s, 0, type))
            PushResult(s, object->GetName() + " (" + type->Name() + ")");
        else if (LuaObjects::ToData(s, 0, type))
            PushResult(s, type->Name());
        else
            PushResult(s, "null");
        return 1;
    });
}

// Every object that is in the cache; `keep` answers whether it stays there.
template <class F>
void EachBox(LuaCore& core, F keep)
{
    const LuaApi& api = core.m_Api;
    LuaCore::Restore restore(core);
    Stack s = core.At(restore.m_Top + 1);
    api.PushRef(s.m_At, core.m_Cache);
    s.m_Do->PushNone(s);
    for (; api.Next(s.m_At, s.m_First); s.m_Do->Pop(s, 1)) {
        LuaBox* box = api.ToBox(s.m_At, -1);
        if (!box || !box->m_Type->IsObject() || keep(static_cast<ObjectBox*>(box)->m_Object))
            continue;
        api.PushCopy(s.m_At, -2);
        s.m_Do->PushNone(s);
        api.RawSet(s.m_At, s.m_First);
    }
}

} // namespace

void LuaCore::PushFunction(decltype(HostFunction::m_Run) run, const void* what)
{
    m_Api.PushPointer(m_Now, &m_Functions.emplace_back(HostFunction{run, this, what}));
    m_Api.PushThunk(m_Now);
}

void LuaCore::PushCallable(const Callable& callable)
{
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
    if (m_Api.Load(m_At, kClasses, "=classes") != 0)
        throw TakeError();
    refer(start);
    Run(
        start, [&](Stack&) { PushFunction(Release, nullptr), PushFunction(TextOfBox, nullptr); },
        [&](Stack&) { refer(m_Method), refer(m_Index), refer(m_Place), refer(m_Find), refer(m_MakeClass); });
    m_Api.FreeRef(m_At, start);
}

LuaCore::Class LuaCore::ClassOf(const Type& type)
{
    if (type.m_Index < m_Classes.size() && m_Classes[type.m_Index].m_Parts)
        return m_Classes[type.m_Index];
    const Class base = type.Base() ? ClassOf(*type.Base()) : Class();
    Class made;
    auto push = [&](Stack& s) {
        s.m_Do->PushText(s, type.Name());
        s.m_Do->NewTable(s, 6);
        int part = 0;
        auto table = [&](auto fill) {
            s.m_Do->NewTable(s, -1);
            fill();
            s.m_Do->SetItem(s, part++);
        };
        auto add = [&](const std::string& name, decltype(HostFunction::m_Run) run, const void* what) {
            PushFunction(run, what);
            s.m_Do->SetField(s, name);
        };
        auto fields = [&](bool isStatic, bool isSetter) {
            for (auto& field : type.m_Fields)
                if (field->m_Static == isStatic && (!isSetter || field->m_Set))
                    add(field->m_Name, isSetter ? RunSetter : RunGetter, field.get());
        };
        auto procedures = [&](bool operators) {
            for (auto& procedure : type.m_Procedures)
                if (procedure->m_Name.starts_with("__") == operators)
                    add(procedure->m_Name, procedure->m_Static ? RunStatic : RunMethod, procedure.get());
        };
        table([&] {
            for (auto& [name, value] : type.m_Constants) {
                s.m_Do->PushValue(s, value);
                s.m_Do->SetField(s, name);
            }
            procedures(false);
            if (type.m_New)
                add("New", RunStatic, type.m_New.get());
            if (type.m_IsEnum)
                add("IntToEnum", IntToEnum, nullptr);
        });
        table([&] { fields(false, false); });
        table([&] { fields(false, true); });
        table([&] { fields(true, false); });
        table([&] { fields(true, true); });
        table([&] { procedures(true); });
        m_Api.PushCopy(m_Now, -1);
        made.m_Parts = m_Api.TakeRef(m_Now);
        base.m_Parts ? m_Api.PushRef(m_Now, base.m_Parts) : s.m_Do->PushNone(s);
    };
    Run(m_MakeClass, push, [&](Stack&) {
        made.m_Held = m_Api.TakeRef(m_Now);
        made.m_Value = m_Api.TakeRef(m_Now);
    });
    if (type.m_Index >= m_Classes.size())
        m_Classes.resize(Type::All().size());
    return m_Classes[type.m_Index] = made;
}

void LuaState::Export(const Type* type, const std::string& path)
{
    const LuaCore::Class exported = m_Core->ClassOf(*type);
    m_Core->Run(
        m_Core->m_Place,
        [&](Stack& s) {
            s.m_Do->PushText(s, path.empty() ? type->Name() : path);
            m_Core->m_Api.PushRef(s.m_At, exported.m_Parts);
            s.m_Do->PushBool(s, true);
        },
        [](Stack&) {});
}

void LuaState::ExportAll()
{
    for (const Type* type : Type::All())
        Export(type);
}

void LuaState::Objects(const std::function<void(int32_t id, Object* object)>& visit) const
{
    std::vector<Ref<Object>> objects;
    EachBox(*m_Core, [&](const Ref<Object>& object) {
        objects.push_back(object);
        return true;
    });
    for (auto& object : objects)
        visit(object.Id(), object.Get());
}

int LuaState::ForgetDestroyed()
{
    int forgotten = 0;
    EachBox(*m_Core, [&](const Ref<Object>& object) {
        forgotten += !object;
        return bool(object);
    });
    return forgotten;
}

// Userdata that stand for our values.

ValueKind LuaObjects::KindOf(const LuaBox* box)
{
    if (!box)
        return ValueKind::Pointer;
    if (!box->m_Type->IsObject())
        return ValueKind::Record;
    return static_cast<const ObjectBox*>(box)->m_Object ? ValueKind::Object : ValueKind::None;
}

Object* LuaObjects::ToObject(Stack& s, int i, const Type*& type)
{
    LuaBox* box = s.m_Core->m_Api.ToBox(s.m_At, s.m_First + i);
    if (!box || !box->m_Type->IsObject())
        return nullptr;
    type = box->m_Type;
    return static_cast<ObjectBox*>(box)->m_Object.Get();
}

void* LuaObjects::ToData(Stack& s, int i, const Type*& type)
{
    LuaBox* box = s.m_Core->m_Api.ToBox(s.m_At, s.m_First + i);
    if (!box || box->m_Type->IsObject())
        return nullptr;
    type = box->m_Type;
    return box->m_Data;
}

Record LuaObjects::ToRecord(Stack& s, int i)
{
    const Type* type = nullptr;
    void* data = ToData(s, i, type);
    if (!data)
        return {};
    LuaBox* box = s.m_Core->m_Api.ToBox(s.m_At, s.m_First + i);
    return {type, data == box + 1 ? type->CopyRecord(data) : static_cast<HeldBox*>(box)->m_Owner};
}

Script LuaObjects::ToScript(Stack& s, int i)
{
    const ValueKind kind = s.m_Do->Kind(s, i);
    if (kind != ValueKind::Function && kind != ValueKind::Table && kind != ValueKind::Pointer)
        return nullptr;
    s.m_Core->m_Api.PushCopy(s.m_At, s.m_First + i);
    return s.m_Core->Take();
}

Value LuaObjects::ToValue(Stack& s, int i)
{
    int64_t whole = 0;
    double number = 0;
    std::string_view text;
    const Type* type = nullptr;
    switch (s.m_Do->Kind(s, i)) {
    case ValueKind::None: return {};
    case ValueKind::Bool: return s.m_Do->ToBool(s, i);
    case ValueKind::Integer: s.m_Do->ToInteger(s, i, whole); return whole;
    case ValueKind::Number: s.m_Do->ToNumber(s, i, number); return number;
    case ValueKind::Text: s.m_Do->ToText(s, i, text); return text;
    case ValueKind::Object: return ToObject(s, i, type);
    case ValueKind::Record: return ToRecord(s, i);
    default: break;
    }
    constexpr int kLight = 2;
    if (s.m_Core->m_Api.LuaType(s.m_At, s.m_First + i) == kLight)
        return Pointer{const_cast<void*>(s.m_Core->m_Api.Address(s.m_At, s.m_First + i))};
    return ToScript(s, i);
}

void LuaObjects::PushObject(Stack& s, Object* object, const Type* known)
{
    if (!object || !object->Alive())
        return s.m_Do->PushNone(s);
    LuaCore& core = *s.m_Core;
    if (LuaBox* box = core.m_Api.PushCached(s.m_At, core.m_Cache, object)) {
        if (box->m_Type->IsObject() && static_cast<ObjectBox*>(box)->m_Object.Get() == object)
            return;
        s.m_Do->Pop(s, 1); // of an object that lay here before
    }
    const Type* type = Type::Of(*object);
    if (!type && !(type = known))
        throw std::runtime_error(ClassName(typeid(*object)) + " is not described, scripts cannot get one");
    const int meta = core.ClassOf(*type).m_Held;
    auto* box = new (core.m_Api.NewUserdata(s.m_At, sizeof(ObjectBox))) ObjectBox;
    box->m_Type = type;
    box->m_Object = object;
    core.m_Api.PushRef(s.m_At, meta);
    core.m_Api.SetMeta(s.m_At, -2);
    core.m_Api.Remember(s.m_At, core.m_Cache, object);
}

void LuaObjects::PushRecord(Stack& s, const Type* type, const void* data, const std::shared_ptr<void>& owner)
{
    if (!type)
        throw std::runtime_error("a value of a class that is not described cannot be given to scripts");
    LuaCore& core = *s.m_Core;
    const LuaCore::Class known = core.ClassOf(*type);
    if (!owner && type->m_PlainSize) {
        auto* box = new (core.m_Api.NewUserdata(s.m_At, sizeof(LuaBox) + type->m_PlainSize)) LuaBox;
        box->m_Type = type;
        box->m_Data = std::memcpy(box + 1, data, type->m_PlainSize);
        core.m_Api.PushRef(s.m_At, known.m_Value);
        core.m_Api.SetMeta(s.m_At, -2);
        return;
    }
    std::shared_ptr<void> held = owner ? owner : type->CopyRecord(data);
    if (!held)
        throw std::runtime_error("a " + type->Name() + " cannot be copied, scripts can only share one");
    if (LuaBox* box = core.m_Api.PushCached(s.m_At, core.m_Cache, held.get())) {
        if (box->m_Type == type && (static_cast<HeldBox*>(box)->m_Owner.use_count() || !held.use_count()))
            return;
        s.m_Do->Pop(s, 1);
    }
    auto* box = new (core.m_Api.NewUserdata(s.m_At, sizeof(HeldBox))) HeldBox;
    box->m_Type = type;
    box->m_Data = held.get();
    box->m_Owner = std::move(held);
    core.m_Api.PushRef(s.m_At, known.m_Held);
    core.m_Api.SetMeta(s.m_At, -2);
    core.m_Api.Remember(s.m_At, core.m_Cache, box->m_Data);
}

void LuaObjects::PushScript(Stack& s, const Script& script)
{
    auto* ref = dynamic_cast<LuaRef*>(script.get());
    if (!script || !script->Alive())
        return s.m_Do->PushNone(s);
    if (ref && ref->m_Core.get() == s.m_Core)
        return s.m_Core->m_Api.PushRef(s.m_At, ref->m_Ref);
    if (script->Kind() != ScriptKind::Function)
        throw std::runtime_error("a table of one script machine cannot be given to another");
    s.m_Core->PushCallable(std::make_shared<const std::function<int(Stack&)>>([script](Stack& call) {
        List arguments;
        for (int i = 0; i < call.m_Count; ++i)
            arguments.push_back(call.m_Do->ToValue(call, i));
        for (const Value& result : script->Call(arguments))
            PushResult(call, result);
        return call.m_Results;
    }));
}

void LuaObjects::PushValue(Stack& s, const Value& value)
{
    if (!s.m_Core->m_Api.Room(s.m_At, 20))
        throw std::runtime_error("values are nested too deep");
    const StackApi& to = *s.m_Do;
    if (auto* truth = value.As<bool>()) {
        to.PushBool(s, *truth);
    } else if (auto* whole = value.As<int64_t>()) {
        to.PushInteger(s, *whole);
    } else if (auto* number = value.As<double>()) {
        to.PushNumber(s, *number);
    } else if (auto* text = value.As<std::string>()) {
        to.PushText(s, *text);
    } else if (auto* object = value.As<Ref<Object>>()) {
        to.PushObject(s, object->Get(), nullptr);
    } else if (auto* record = value.As<Record>(); record && record->m_Data) {
        // Vectors and other plain values are copied also here: nobody else sees what a script does to its own.
        to.PushRecord(s, record->m_Type, record->m_Data.get(), record->m_Type->m_PlainSize ? nullptr : record->m_Data);
    } else if (auto* script = value.As<Script>()) {
        to.PushScript(s, *script);
    } else if (auto* callable = value.As<Callable>(); callable && *callable) {
        s.m_Core->PushCallable(*callable);
    } else if (auto* pointer = value.As<Pointer>()) {
        s.m_Core->m_Api.PushPointer(s.m_At, pointer->m_Address);
    } else if (auto* list = value.As<List>()) {
        to.NewTable(s, static_cast<int>(list->size()));
        for (size_t i = 0; i < list->size(); ++i) {
            PushValue(s, (*list)[i]);
            to.SetItem(s, static_cast<int>(i));
        }
    } else if (auto* map = value.As<Map>()) {
        to.NewTable(s, -1);
        for (auto& [name, item] : map->Entries()) {
            PushValue(s, item);
            to.SetField(s, name);
        }
    } else {
        to.PushNone(s);
    }
}

void LuaObjects::PushInherited(Stack& s, int table, std::string_view name)
{
    Value value;
    s.m_Core->Run(
        s.m_Core->m_Index,
        [&](Stack& to) { s.m_Core->m_Api.PushCopy(s.m_At, s.m_First + table), to.m_Do->PushText(to, name); },
        [&](Stack& from) { value = from.m_Do->ToValue(from, 0); });
    PushValue(s, value);
}

void LuaObjects::Panic(const char* text)
{
    throw ScriptError(std::string("PANIC: unprotected error in call to Lua API (") + text + ")", "");
}

} // namespace tessel
