/*
 * Ties a component to an instance of a script class. On creation the class table is looked up, its
 * New is called, and the stored values are turned from JSON into script values in the table
 * "__ex"; later events of the component are passed on to the instance. Stored data that does not
 * fit is logged and replaced by an empty value instead of stopping the component. JsonToValue
 * shares this reading, but knows no component to name in its messages.
 */
#include "src/luahost/lua_behaviour.h"

#include "engine/core/log.h"
#include "engine/core/name_hints.h"
#include "engine/data/json.h"
#include "engine/scene/component_faults.h"
#include "engine/scene/scene_object.h"
#include "src/luahost/script_manager.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <set>

using namespace tessel;

namespace {

// Whose stored value is read. Nobody's, when a script asks.
struct Whose {
    const Component* m_Component = nullptr;
    std::string_view m_Key;

    // ` (in "count" of LuaBehaviour, /Shop(Clone)/Row)`
    std::string Text() const
    {
        std::string path;
        for (const Transform* at = m_Component ? m_Component->GetTransform() : nullptr; at; at = at->GetParent())
            path = "/" + at->GetOwner()->GetName() + path;
        return m_Component
                   ? " (in \"" + std::string(m_Key) + "\" of " + ClassName(typeid(*m_Component)) + ", " + path + ")"
                   : "";
    }
};

void TellUnfit(const Value& value, const std::string& due, const Whose& whose)
{
    Log::Once(LogKind::Warning,
              "The stored value " + Json::Write(value).substr(0, 80) + " is no " + due + whose.Text());
}

// Reads a value as T through Pass, which wants a ListStack, hence the list of one. None gives T's
// empty value without a word, for a value may be left unset; anything else that does not fit gives
// it with a warning.
template <class T>
Value As(const Value& value, const Whose& whose)
{
    T stored{};
    ListStack one({value});
    if (Pass<T>::Read(one, 0, stored) || value.IsNone())
        return stored;
    TellUnfit(value, kForm<T>.Text(), whose);
    return T{};
}

using Conversion = Value (*)(const Value&, const Whose&);
const std::map<std::string, Conversion>& StoredTypes()
{
    static const std::map<std::string, Conversion> types = {
        {"String", As<std::string>}, {"Bool", As<bool>},       {"Char", As<uint16_t>}, {"Byte", As<uint8_t>},
        {"Short", As<int16_t>},      {"UShort", As<uint16_t>}, {"Int", As<int32_t>},   {"UInt", As<uint32_t>},
        {"Long", As<int64_t>},       {"ULong", As<uint64_t>},  {"Float", As<float>},   {"Double", As<double>},
        {"LayerMask", As<int32_t>},
    };
    return types;
}

std::string HintAtType(const std::string& wrong)
{
    std::vector<std::string> names;
    for (auto& plain : StoredTypes())
        names.push_back(plain.first);
    // Types of objects are no use as a hint, since Convert refuses them.
    for (const Type* type : Type::All())
        if (!type->IsObject())
            names.emplace_back(type->ShortName());
    return DidYouMean(wrong, names);
}

// No result means that the type is unknown, not that the value is wrong: a wrong value is warned
// of and becomes an empty one. Each "[]" takes one more call: "Int[][]" reads its items as
// "Int[]", and theirs as "Int". An empty list is accepted whatever stands before the brackets,
// because no item asks for that type.
std::optional<Value> Convert(const Value& value, const std::string& type, const Whose& whose)
{
    if (type.ends_with("[]")) {
        List items;
        const Map* table = value.As<Map>(); // a script's empty one is written as one without fields
        if (auto* list = value.As<List>())
            for (const Value& item : *list) {
                auto converted = Convert(item, type.substr(0, type.size() - 2), whose);
                if (!converted)
                    return std::nullopt;
                items.push_back(std::move(*converted));
            }
        else if (!value.IsNone() && !(table && table->Size() == 0))
            TellUnfit(value, "list", whose);
        return items;
    }
    if (auto found = StoredTypes().find(type); found != StoredTypes().end())
        return found->second(value, whose);
    const Type* described = Type::Find(type);
    if (described && described->m_IsEnum)
        return As<int32_t>(value, whose);
    Record record = described && !described->IsObject() ? described->MakeRecord() : Record();
    // Catches unknown names and object types alike; below it `described` is not null.
    if (!record.m_Data)
        return std::nullopt;
    const Map* byName = value.As<Map>();
    const List* inOrder = value.As<List>(); // as templates write a vector
    size_t place = 0;
    described->EachData([&](const Field& field) {
        const Value* item = byName ? byName->Find(field.m_Name) : nullptr;
        // A list fills the fields by position: [3, 4] sets the first two. Fields beyond its end
        // keep what MakeRecord gave them, as do fields that a map does not name.
        if (inOrder && place < inOrder->size())
            item = &(*inOrder)[place++];
        if (item && !field.Set(described->Cast(record.m_Data.get(), field.m_Type), *item))
            TellUnfit(*item, field.m_Form->Text(), whose);
    });
    return record;
}

// Takes the value out of its holder and converts it: {"obj":5} as "Int" gives 5. A missing "obj"
// or an empty text goes on as none and gives the type's empty value without an entry; a bare 5
// does so too, but with a warning.
Value ReadStored(const std::string& json, const std::string& type, const Whose& whose)
{
    std::string reason;
    const auto parsed = Json::Parse(json, &reason);
    if (!parsed && !json.empty())
        Log::Once(LogKind::Error,
                  "The stored " + type + " value " + json.substr(0, 80) + " is no JSON: " + reason + whose.Text());
    const Map* holder = parsed ? parsed->As<Map>() : nullptr;
    const Value* held = holder ? holder->Find("obj") : nullptr;
    if (parsed && !holder)
        TellUnfit(*parsed, "{ \"obj\": value }", whose);
    if (auto value = Convert(held ? *held : Value(), type, whose))
        return *value;
    Log::Error("msut register " + type + " in wrapTypeDict, because it is value type!");
    Log::Once(LogKind::Warning, "\"" + type + "\" is no type of a stored value" + whose.Text(),
              [&] { return HintAtType(type); });
    return {};
}

// "name[n]": its two parts.
bool IsPlace(const std::string& key, std::string& name, int& place)
{
    // "slots[3]" gives "slots" and 3. Without a bracket, or with one at the very start, the key is
    // a plain one. "slots[x]", "slots[3" and "slots[1][2]" throw, since the number has to reach
    // exactly to the closing bracket at the end.
    const size_t bracket = key.find('[');
    name = key.substr(0, bracket);
    if (bracket == 0 || bracket == std::string::npos)
        return false;
    const char *begin = key.data() + bracket + 1, *end = key.data() + key.size() - 1;
    // For a key that ends with its opening bracket, `end` lies before `begin`; the max makes that
    // an empty range, which from_chars refuses.
    auto [stop, error] = std::from_chars(begin, std::max(begin, end), place);
    if (error != std::errc() || stop != end || *end != ']')
        throw std::runtime_error("the key '" + key + "' has no number between its brackets");
    return true;
}

std::string HintAtClass(const LuaState& lua, const std::string& wrong)
{
    std::vector<std::string> names;
    if (const Script globals = lua.Global("_G").To<Script>())
        globals->Each([&](const Value& key, const Value& value) {
            if (value.Kind() == ValueKind::Table)
                names.push_back(key.To<std::string>());
        });
    return DidYouMean(wrong, names);
}

// A function that nobody calls, for its name is nearly that of one which the client calls.
void CheckCallbacks(const Component& component, const std::string& name, const Script& luaClass)
{
    static const std::vector<std::string> callbacks = {"Start", "OnEnable", "OnDisable", "OnDestroy"};
    static std::set<std::string> s_Checked; // rows of a list have all the same class
    if (!s_Checked.insert(name).second)
        return;
    luaClass->Each([&](const Value& key, const Value& value) {
        const std::string function = key.To<std::string>();
        if (value.Kind() == ValueKind::Function && function.starts_with("On") &&
            std::ranges::find(callbacks, function) == callbacks.end())
            if (const std::string hint = DidYouMean(function, callbacks); !hint.empty())
                WarnOfFault(component, "nobody calls " + name + "." + function + hint);
    });
}

const char* LuaTypeOf(const Value& value)
{
    // Indexed by the number of the ValueKind, so the order has to follow that enumeration and a
    // new kind needs an entry here.
    constexpr const char* names[] = {"LUA_TNIL",      "LUA_TBOOLEAN",  "LUA_TNUMBER",   "LUA_TNUMBER", "LUA_TSTRING",
                                     "LUA_TUSERDATA", "LUA_TUSERDATA", "LUA_TFUNCTION", "LUA_TTABLE",  "LUA_TUSERDATA"};
    return names[static_cast<int>(value.Kind())];
}

} // namespace

Value LuaBehaviour::JsonToValue(const std::string& json, const std::string& type)
{
    return ReadStored(json, type, {});
}

std::string LuaBehaviour::ValueToJson(const Value& value)
{
    // Even a plain value goes under "obj", because ReadStored looks for it there: 5 becomes
    // {"obj":5}.
    Map holder;
    holder["obj"] = value;
    return Json::Write(holder);
}

void LuaBehaviour::InitLuaInstance()
{
    LuaState* lua = ScriptManager::HasInstance() ? ScriptManager::Instance()->GetLuaState() : nullptr;
    // Returns without an entry when there is no game or script machine yet. The component then has
    // no instance, and Call passes no events on.
    if (m_SelfBehaviourInitialized || globalLuaClass.empty() || !IGameMain::Instance() || !lua)
        return;
    const Value luaClass = lua->Global(globalLuaClass);
    if (luaClass.Kind() != ValueKind::Table) {
        LogWrapper::LogError("not found lua class:" + globalLuaClass);
        WarnOfFault(*this, "no script has a global table \"" + globalLuaClass + "\"",
                    [&] { return HintAtClass(*lua, globalLuaClass); });
        // Only a missing class disables the component; when New fails it stays enabled, and Call
        // finds no instance.
        SetEnabled(false);
        return;
    }
    CheckCallbacks(*this, globalLuaClass, luaClass.To<Script>());
    luaInstance = MakeInstance(luaClass.To<Script>());
    if (!luaInstance)
        return;
    m_SelfBehaviourInitialized = true;
    m_Ex = lua->NewTable();
    FillEx();
    // New has returned by now, so a constructor cannot see these fields yet; the later callbacks
    // can.
    luaInstance->Set("__ex", m_Ex);
    luaInstance->Set("__cs", this);
    luaInstance->Set("gameObject", GetOwner());
    luaInstance->Set("transform", GetTransform());
}

// Calls New with the class as its argument, as a script does with a colon. An exception is caught
// and logged, so a broken class leaves this component without an instance instead of disturbing
// whoever created it.
Script LuaBehaviour::MakeInstance(const Script& luaClass)
{
    Value made;
    try {
        const Script create = luaClass->Get("New").To<Script>();
        if (!create)
            throw std::runtime_error(globalLuaClass + " has no function 'New'");
        const List results = create->Call({luaClass});
        made = results.empty() ? Value() : results[0];
    } catch (const std::exception& error) {
        LogWrapper::LogError("create class(" + globalLuaClass + ") instance fail ...");
        LogWrapper::LogError(error.what());
        return nullptr;
    }
    if (made.Kind() == ValueKind::Table)
        return made.To<Script>();
    LogWrapper::LogError(std::string("invalid class instance, that type is ") + LuaTypeOf(made));
    return nullptr;
}

void LuaBehaviour::FillEx()
{
    LuaState& lua = *ScriptManager::Instance()->GetLuaState();
    std::map<std::string, Script> tables;
    std::string name;
    int place = 0;
    // The try is inside the loop, so that a bad key costs one entry and the others still arrive.
    for (const auto& entry : serializedObjValues)
        try {
            const auto& [key, value] = *entry;
            if (!IsPlace(key, name, place)) {
                m_Ex->Set(key, value);
                continue;
            }
            // "slots[1]" and "slots[2]" end up in one table, at places 1 and 2 as written. It is
            // kept aside until the objects are read, and then replaces an object stored under the
            // plain key "slots".
            Script& table = tables[name];
            if (!table)
                table = lua.NewTable();
            table->Set(place, value);
        } catch (const std::exception& error) {
            LogWrapper::LogError(globalLuaClass + ": " + error.what());
        }
    for (auto& [key, table] : tables)
        m_Ex->Set(key, table);
    // The loop runs over a copy of the list, so it stays valid when such a script changes
    // serializedValues.
    for (const auto& entry : std::vector(serializedValues.Items())) // an error entry may run a script
        m_Ex->Set(entry->key, ReadStored(entry->jsonStr, entry->type, {this, entry->key}));
}

void LuaBehaviour::Call(const char* method)
{
    // The local copy keeps hold of the instance while its method runs, even if that method sets
    // luaInstance anew. Without an instance, or with one no longer alive, nothing happens.
    if (Script instance = luaInstance; instance && instance->Alive())
        instance->InvokeMethod(method);
}

void LuaBehaviour::OnDestroy()
{
    // The flag lets the script's OnDestroy run once at most, however often the component is told.
    if (std::exchange(m_Destroyed, true))
        return;
    const Script instance = std::exchange(luaInstance, nullptr); // also gone when its last method fails
    m_Ex = nullptr;
    if (instance && instance->Alive())
        instance->InvokeMethod("OnDestroy");
}

void DescribeLuaBehaviour()
{
    Describe<LuaBehaviourValue>("LuaBehaviourValue")
        .New<>()
        .Data("type", &LuaBehaviourValue::type)
        .Data("key", &LuaBehaviourValue::key)
        .Data("jsonStr", &LuaBehaviourValue::jsonStr);
    Describe<LuaBehaviourObjValue>("LuaBehaviourObjValue")
        .New<>()
        .Data("key", &LuaBehaviourObjValue::key)
        .Data("value", &LuaBehaviourObjValue::value);
    DescribeSharedList<SharedRecord<LuaBehaviourValue>>("LuaBehaviourValueList");
    DescribeSharedList<SharedRecord<LuaBehaviourObjValue>>("LuaBehaviourObjValueList");
    // luaInstance is a property and no data, for it is made at run time; a script may set another,
    // which then gets the later calls.
    Describe<LuaBehaviour, Component>("LuaBehaviour")
        .Data("globalLuaClass", &LuaBehaviour::globalLuaClass)
        .Data("serializedValues", &LuaBehaviour::serializedValues)
        .Data("serializedObjValues", &LuaBehaviour::serializedObjValues)
        .Property("luaInstance", &LuaBehaviour::GetLuaInstance, &LuaBehaviour::SetLuaInstance)
        .Static("JsonToValue", &LuaBehaviour::JsonToValue)
        .Static("ValueToJson", &LuaBehaviour::ValueToJson);
}
