// Values on the stack of a script machine: engine objects and records as userdata, scripts, lists and maps.
#include "engine/lua/lua_core.h"

#include <stdexcept>

namespace tessel {

// Moves values between the stack of a script machine and C++. Reading goes by the kind of the
// value, with ToValue choosing among the other readers; writing goes through PushValue, which
// calls itself for lists and maps. Engine objects and shared records lie in userdata that the
// core's weak cache finds by address, so pushing one again can give scripts the same userdata,
// while plain records are copied into a new one. EachBox walks that cache to list objects or to
// drop destroyed ones.
ValueKind LuaObjects::KindOf(const LuaBox* box)
{
    // Userdata that is not ours counts as Pointer. ToValue later separates bare addresses from the
    // rest.
    if (!box)
        return ValueKind::Pointer;
    if (!box->m_Type->IsObject())
        return ValueKind::Record;
    // A destroyed object looks like nil to whoever asks for the kind, although its userdata still
    // exists.
    return static_cast<const ObjectBox*>(box)->m_Object ? ValueKind::Object : ValueKind::None;
}

Object* LuaObjects::ToObject(Stack& s, int i, const Type*& type)
{
    LuaBox* box = s.m_Core->m_Api.ToBox(s.m_At, s.m_First + i);
    if (!box || !box->m_Type->IsObject())
        return nullptr;
    // Set even when the object is destroyed and the result is null, so the result has to be
    // tested, not the type.
    type = box->m_Type;
    return static_cast<ObjectBox*>(box)->m_Object.Get();
}

void* LuaObjects::ToData(Stack& s, int i, const Type*& type)
{
    LuaBox* box = s.m_Core->m_Api.ToBox(s.m_At, s.m_First + i);
    if (!box || box->m_Type->IsObject())
        return nullptr;
    // The address belongs to exactly this type; a caller that wants a base has to convert it, as
    // SelfOf does.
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
    // Data right behind the box lies in the machine's memory and may be collected, so it is
    // copied. Otherwise the owner is shared, and C++ and the script see the same record.
    return {type, data == box + 1 ? type->CopyRecord(data) : static_cast<HeldBox*>(box)->m_Owner};
}

Script LuaObjects::ToScript(Stack& s, int i)
{
    const ValueKind kind = s.m_Do->Kind(s, i);
    if (kind != ValueKind::Function && kind != ValueKind::Table && kind != ValueKind::Pointer)
        return nullptr;
    // Take removes the top value, so it gets a copy and the argument keeps its place.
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
    case ValueKind::None:
        return {};
    case ValueKind::Bool:
        return s.m_Do->ToBool(s, i);
    case ValueKind::Integer:
        s.m_Do->ToInteger(s, i, whole);
        return whole;
    case ValueKind::Number:
        s.m_Do->ToNumber(s, i, number);
        return number;
    case ValueKind::Text:
        s.m_Do->ToText(s, i, text);
        return text;
    case ValueKind::Object:
        return ToObject(s, i, type);
    case ValueKind::Record:
        return ToRecord(s, i);
    default:
        break;
    }
    constexpr int kLight = 2;
    // 2 is Lua's type number for light userdata, a bare address with nothing to keep alive. Full
    // userdata, tables and functions are held by reference instead.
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
        // An address can be used again, by a record as well as by another object. The type is
        // tested before the cast, and the reference has to lead to this very object.
        if (box->m_Type->IsObject() && static_cast<ObjectBox*>(box)->m_Object.Get() == object)
            return;
        s.m_Do->Pop(s, 1); // of an object that lay here before
    }
    // The described type of the object itself comes first; `known` serves when there is none.
    const Type* type = Type::Of(*object);
    if (!type && !(type = known))
        throw std::runtime_error(ClassName(typeid(*object)) + " is not described, scripts cannot get one");
    const int meta = core.ClassOf(*type).m_Held;
    auto* box = new (core.m_Api.NewUserdata(s.m_At, sizeof(ObjectBox))) ObjectBox;
    box->m_Type = type;
    box->m_Object = object;
    // Set after the box is filled, because this metatable's finalizer destroys an ObjectBox.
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
    // The bytes go into the userdata itself: a record of 12 bytes takes sizeof(LuaBox) + 12. There
    // is nothing to release and no entry in the cache, so two pushes give two independent values.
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
        // A record and its first member can share an address, hence the test of the type. A use
        // count of 0 means a pointer that owns nothing: such a box is good enough for another such
        // pointer, but an owning one needs a new box that keeps the record alive.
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
    // Uses m_Data, as `held` is empty after the move above.
    core.m_Api.Remember(s.m_At, core.m_Cache, box->m_Data);
}

void LuaObjects::PushScript(Stack& s, const Script& script)
{
    auto* ref = dynamic_cast<LuaRef*>(script.get());
    if (!script || !script->Alive())
        return s.m_Do->PushNone(s);
    // In its own machine the script gets the original value, not a wrapper, so comparisons still
    // hold.
    if (ref && ref->m_Core.get() == s.m_Core)
        return s.m_Core->m_Api.PushRef(s.m_At, ref->m_Ref);
    if (script->Kind() != ScriptKind::Function)
        throw std::runtime_error("a table of one script machine cannot be given to another");
    // A function of another machine is wrapped. The lambda holds the reference, and arguments and
    // results cross as Values.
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
    // Each level of nesting leaves its table on the stack while its items are pushed, so every
    // call asks for room again.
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
        // Also reached by a Record without data and an empty Callable, whose branches test the
        // content too.
        to.PushNone(s);
    }
}

void LuaObjects::PushInherited(Stack& s, int table, std::string_view name)
{
    Value value;
    // The lookup runs in the machine, so __index applies. The result passes through a Value
    // because Run restores the stack.
    s.m_Core->Run(
        s.m_Core->m_Index,
        [&](Stack& to) { s.m_Core->m_Api.PushCopy(s.m_At, s.m_First + table), to.m_Do->PushText(to, name); },
        [&](Stack& from) { value = from.m_Do->ToValue(from, 0); });
    PushValue(s, value);
}

void LuaObjects::Panic(const char* text)
{
    // Throwing leaves the panic handler; if it returned, Lua would end the process.
    throw ScriptError(std::string("PANIC: unprotected error in call to Lua API (") + text + ")", "");
}

// Every object that is in the cache; `keep` answers whether it stays there.
template <class F>
static void EachBox(LuaCore& core, F keep)
{
    const LuaApi& api = core.m_Api;
    LuaCore::Restore restore(core);
    Stack s = core.At(restore.m_Top + 1);
    api.PushRef(s.m_At, core.m_Cache);
    s.m_Do->PushNone(s);
    // Next replaces the key with the next key and its value. Popping the value leaves the key for
    // the following step.
    for (; api.Next(s.m_At, s.m_First); s.m_Do->Pop(s, 1)) {
        LuaBox* box = api.ToBox(s.m_At, -1);
        if (!box || !box->m_Type->IsObject() || keep(static_cast<ObjectBox*>(box)->m_Object))
            continue;
        // Assigning nil to an existing key is allowed during a traversal. RawSet consumes the
        // copied key and the nil, so the loop finds its own key and value as before.
        api.PushCopy(s.m_At, -2);
        s.m_Do->PushNone(s);
        api.RawSet(s.m_At, s.m_First);
    }
}

void LuaState::Objects(const std::function<void(int32_t id, Object* object)>& visit) const
{
    // Collected first and visited afterwards, so a visitor may push objects without changing the
    // cache under the traversal. It can receive null for objects that are destroyed but not
    // forgotten.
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
        // False drops the cache entry. Userdata that a script still holds remains, and reads as
        // None.
        return bool(object);
    });
    return forgotten;
}

int32_t LuaState::IdOf(Stack& stack, int i)
{
    LuaBox* box = stack.m_Core ? stack.m_Core->m_Api.ToBox(stack.m_At, stack.m_First + i) : nullptr;
    // 0 stands for anything that is no engine object. The id comes from the reference, without
    // asking whether the object still exists.
    return box && box->m_Type->IsObject() ? static_cast<ObjectBox*>(box)->m_Object.Id() : 0;
}

} // namespace tessel
