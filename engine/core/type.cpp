/*
 * Keeps the process-wide table of described classes and does the work on it that needs no
 * template: lookup by name or C++ type, walks along the chain of base classes, choice of an
 * overload, and reading and writing of fields. Descriptions enter through Type::Enlist and are
 * then filled with fields, procedures and constants. A call goes from CallByName or a script to
 * Procedure::Call, which offers the arguments on a Stack to one overload after another until one
 * does not answer kUnfit. Field::Get and Field::Set use a ListStack for the same kind of exchange
 * with a single value. The registry has no lock, so describing must not overlap with lookups on
 * other threads.
 */
#include "engine/core/type.h"

#include "engine/core/name_hints.h"
#include "engine/core/unknown_fields.h"

#include <algorithm>
#include <cassert>
#include <charconv>
#include <cstdlib>
#include <cxxabi.h>
#include <stdexcept>
#include <typeindex>

namespace tessel {

namespace {

struct Registry {
    std::vector<Type*> m_All;                      // live as long as the process
    std::vector<std::unique_ptr<Type>> m_Replaced; // open script machines may still hold their members
    // Holds full names and short names alike; Enlist decides who gets a short name that several
    // classes share.
    std::unordered_map<std::string, Type*> m_ByName;
    std::unordered_map<std::type_index, Type*> m_ByCpp;
};
Registry& Types()
{
    // Never deleted, so descriptions can still be reached while other static objects are being
    // destroyed.
    static Registry* registry = new Registry;
    return *registry;
}

std::string_view LastPart(std::string_view name)
{
    // Without a dot rfind gives npos, and npos + 1 wraps to 0, which keeps the whole name.
    // "A.Lamp" gives "Lamp".
    return name.substr(name.rfind('.') + 1);
}

// Runs an overload with its defaults in place of the arguments that were left out.
int Try(const Procedure::Overload& overload, Stack& stack, void* self)
{
    const int given = stack.m_Count;
    if (given < overload.m_Least || given > overload.m_Most)
        return Procedure::kUnfit;
    // Without defaults, least equals most, so a smaller count gets this far only for an overload
    // that takes any number; it has to see just what was given.
    if (given == overload.m_Most || overload.m_Defaults.empty())
        return overload.m_Run(overload, stack, self);
    // Defaults belong to the last arguments. With 3 arguments and 2 defaults, least is 1; a call
    // with 2 gets m_Defaults[2 - 1], the second one, as its third argument.
    for (; stack.m_Count < overload.m_Most; ++stack.m_Count)
        stack.m_Do->PushValue(stack, overload.m_Defaults[stack.m_Count - overload.m_Least]);
    const int results = overload.m_Run(overload, stack, self);
    // The next overload must find the stack as the caller left it, so the pushed defaults go
    // again.
    if (results == Procedure::kUnfit) {
        stack.m_Do->Pop(stack, stack.m_Count - given);
        stack.m_Count = given;
    }
    return results;
}

// A record that is written in part keeps the rest as its owner has it, which need not be the start values of its class.
// `whole` is set to the record, unless that has no fields and reads the map in its own way.
bool FillPart(const Record& record, const Map& part, Value& whole)
{
    // A none in the map counts as not given and leaves the field alone. Set stands before `&&
    // fits` so that the fields after a misfit are still tried.
    bool fits = true;
    record.m_Type->EachData([&](const Field& field) {
        whole = record;
        if (const Value* given = part.Find(field.m_Name); given && !given->IsNone())
            fits = field.Set(record.m_Type->Cast(record.m_Data.get(), field.m_Type), *given) && fits;
    });
    return fits;
}

} // namespace

const Type* Type::Find(std::string_view name)
{
    auto found = Types().m_ByName.find(std::string(name));
    return found == Types().m_ByName.end() ? nullptr : found->second;
}

const Type* Type::Of(const Object& object)
{
    // typeid gives the dynamic class. An object whose own class is not described yields nullptr,
    // even if a base class is described.
    return Of(typeid(object));
}

const Type* Type::Of(const std::type_info& cpp)
{
    auto found = Types().m_ByCpp.find(cpp);
    return found == Types().m_ByCpp.end() ? nullptr : found->second;
}

const std::vector<Type*>& Type::All()
{
    return Types().m_All;
}

std::string_view Type::ShortName() const
{
    return LastPart(m_Name);
}

bool Type::IsA(const Type* other) const
{
    // A class is also its own kind. nullptr for `other` gives false, since the loop ends before it
    // would compare a null.
    for (const Type* type = this; type; type = type->m_Base)
        if (type == other)
            return true;
    return false;
}

const Procedure* Type::FindProcedure(std::string_view name) const
{
    // Starts at the class itself, so its procedure hides one of the same name in a base class,
    // with all overloads of that one.
    for (const Type* type = this; type; type = type->m_Base)
        for (auto& procedure : type->m_Procedures)
            if (procedure->m_Name == name)
                return procedure.get();
    return nullptr;
}

const Field* Type::FindField(std::string_view name) const
{
    for (const Type* type = this; type; type = type->m_Base)
        for (auto& field : type->m_Fields)
            if (field->m_Name == name)
                return field.get();
    return nullptr;
}

void Type::EachData(const std::function<void(const Field&)>& visit) const
{
    // Base classes come first, so their fields are set before those of the derived class. Fields
    // without m_Copy, such as plain properties, static fields and event handlers, are passed over.
    if (m_Base)
        m_Base->EachData(visit);
    for (auto& field : m_Fields)
        if (field->m_Copy)
            visit(*field);
}

void* Type::Cast(void* data, const Type* to) const
{
    // Each step moves the pointer to the base class part, which may lie at another address. Engine
    // objects have no m_ToBase, as they are passed as Object* throughout. nullptr means that `to`
    // is not in the chain.
    for (const Type* type = this; type; type = type->m_Base) {
        if (type == to)
            return data;
        data = type->m_ToBase ? type->m_ToBase(data) : data;
    }
    return nullptr;
}

Type* Type::Enlist(const std::type_info& cpp, std::string name, Type*& slot)
{
    auto& types = Types();
    if (!slot) {
        slot = new Type;
        slot->m_Index = types.m_All.size();
        types.m_All.push_back(slot);
        types.m_ByCpp[cpp] = slot;
    } else { // described again, as tests do: the new description counts
        // The swap empties the Type but keeps its address, so the m_Base of derived classes and
        // the slot stay valid. The index is copied first, because the swap would otherwise reset
        // it.
        auto old = std::make_unique<Type>();
        old->m_Index = slot->m_Index;
        std::swap(*slot, *old);
        types.m_Replaced.push_back(std::move(old));
    }
    slot->m_Name = std::move(name);
    // A full name goes to whoever was described last, a short name to whoever had it first: after
    // "A.Lamp" and "B.Lamp", "Lamp" still finds the first.
    types.m_ByName[slot->m_Name] = slot;
    types.m_ByName.try_emplace(std::string(slot->ShortName()), slot);
    return slot;
}

Procedure& Type::AddProcedure(std::string name, bool isStatic)
{
    // A name that is there already gives the same procedure, which is how a second Method of that
    // name becomes an overload. Only this class is searched, so a derived class never adds to a
    // procedure of its base.
    for (auto& procedure : m_Procedures)
        if (procedure->m_Name == name)
            return *procedure;
    m_Procedures.emplace_back(new Procedure{std::move(name), this, isStatic, {}, nullptr});
    return *m_Procedures.back();
}

void Type::AddValue(std::string name, int64_t value)
{
    // The first value sets both bounds. It is recognised by the empty list, so the value may be
    // appended only afterwards.
    m_LeastValue = m_Constants.empty() ? value : std::min(m_LeastValue, value);
    m_MostValue = m_Constants.empty() ? value : std::max(m_MostValue, value);
    m_Constants.emplace_back(std::move(name), value);
}

void Procedure::Add(decltype(Overload::m_Run) run, StoredFunction function, int arguments, const List& defaults,
                    const Form* const* forms)
{
    // Two arguments with two defaults may be called with 0 to 2; without defaults the count must
    // match exactly.
    const int least = arguments == kAnyNumber ? 0 : arguments - static_cast<int>(defaults.size());
    assert(least >= 0 && "more defaults than arguments");
    m_Overloads.push_back({run, function, least, arguments, defaults, forms});
}

std::string NameOfArguments(Stack& stack)
{
    std::string text;
    for (int i = 0; i < stack.m_Count; ++i) {
        // Stays null for plain values. A type together with the kind None is how an object that
        // has been destroyed shows.
        const Type* type = nullptr;
        if (!stack.m_Do->ToData(stack, i, type))
            stack.m_Do->ToObject(stack, i, type);
        const ValueKind kind = stack.m_Do->Kind(stack, i);
        // A number beyond 32 bits is spelled out, since "integer" alone would not tell why it did
        // not fit: 3000000000 appears as its digits.
        int64_t whole = 0;
        text += i ? ", " : "";
        if (kind == ValueKind::None)
            text += type ? "a destroyed " + type->Name() : "nil";
        else if (kind == ValueKind::Integer && stack.m_Do->ToInteger(stack, i, whole) && whole != int32_t(whole))
            text += std::to_string(whole);
        else
            text += type ? type->Name() : NameOf(kind);
    }
    return text;
}

int Procedure::Call(Stack& stack, void* self, bool patched) const
{
    // A replacement that does not take the arguments leaves the call to the described overloads.
    if (m_Replacement && patched) [[unlikely]]
        if (int results = (*m_Replacement)(stack, self); results != kUnfit)
            return results;
    // Overloads are tried in the order of their description, and the first that fits wins.
    auto tryAll = [&] {
        for (auto& overload : m_Overloads)
            if (int results = Try(overload, stack, self); results != kUnfit)
                return results;
        return kUnfit;
    };
    if (int results = tryAll(); results != kUnfit)
        return results;
    // Trailing nones are dropped one by one, so that defaults can take their place: (1, nil, nil)
    // is tried with 3, then 2, then 1 argument.
    const int count = stack.m_Count;
    while (stack.m_Count > 0 && stack.m_Do->Kind(stack, stack.m_Count - 1) == ValueKind::None) {
        stack.m_Do->Pop(stack, 1);
        --stack.m_Count;
        if (int results = tryAll(); results != kUnfit)
            return results;
    }
    // The dropped nones come back, so that the loose round and the error message see as many
    // arguments as the caller gave.
    for (; stack.m_Count < count; ++stack.m_Count)
        stack.m_Do->PushNone(stack);
    // Comes last, so a loose match never wins over an overload that takes the arguments strictly.
    stack.m_Loose = true;
    if (int results = tryAll(); results != kUnfit)
        return results;
    std::string text = m_Type->Name() + "." + m_Name + " does not take (" + NameOfArguments(stack) + "); it takes ";
    for (auto& overload : m_Overloads)
        text += (&overload == &m_Overloads.front() ? "" : " or ") + overload.Text();
    throw std::runtime_error(text + WhyUnfit(*this, stack));
}

size_t CheckIndex(int64_t index, size_t count)
{
    // The negative case is tested before the cast to an unsigned type. An empty range gets its own
    // text, because count - 1 would wrap around.
    if (index < 0 || size_t(index) >= count)
        throw std::out_of_range("index " + std::to_string(index) + " is out of range: " +
                                (count ? "0 to " + std::to_string(count - 1) : "there is nothing"));
    return size_t(index);
}

bool Pass<Map>::Read(Stack& s, int i, Map& to)
{
    // Starts from an empty map, which is also the result for none. Anything that is neither a map,
    // a table nor none is refused.
    to = Map();
    Value value = s.m_Do->ToValue(s, i);
    // A record with a ToTable operation, as a SharedMap has, is first turned into what that
    // returns.
    if (const Record* shared = value.As<Record>())
        if (const Procedure* toTable = shared->m_Type->FindProcedure("ToTable")) {
            ListStack table;
            toTable->Call(table, shared->m_Data.get());
            value = table.Results().at(0);
        }
    if (Map* map = value.As<Map>())
        to = std::move(*map);
    else if (Script* script = value.As<Script>(); script && (*script)->Kind() == ScriptKind::Table)
        (*script)->Each([&](const Value& key, const Value& item) {
            // Entries of a script table under other keys, such as its numbered items, are left
            // out.
            if (auto* name = key.As<std::string>())
                to.Add(*name, item);
        });
    else
        return value.IsNone();
    return true;
}

bool detail::ReadKey(const Value& key, std::string& to)
{
    const std::string* text = key.As<std::string>();
    if (text)
        to = *text;
    return text;
}

bool detail::ReadKey(const Value& key, int32_t& to)
{
    // Maps hold their keys as text, so the number is parsed back. The whole text must be used up:
    // "12" fits, while "12a", an empty text or a number beyond 32 bits does not.
    if (const std::string* text = key.As<std::string>()) {
        const auto [end, error] = std::from_chars(text->data(), text->data() + text->size(), to);
        return error == std::errc() && end == text->data() + text->size();
    }
    ListStack one({key});
    return Pass<int32_t>::Read(one, 0, to);
}

void detail::SetEntry(Stack& s, const std::string& key)
{
    s.m_Do->SetField(s, key);
}

void detail::SetEntry(Stack& s, int32_t key)
{
    // INT32_MIN is kept out because key - 1 would overflow. Where the key is stored as text,
    // ReadKey can turn it back.
    if (s.m_Core && key != INT32_MIN) // a script machine: its items count from 1, and may lie anywhere
        s.m_Do->SetItem(s, key - 1);
    else
        s.m_Do->SetField(s, std::to_string(key));
}

Value Field::Get(void* self) const
{
    // `self` must point to the class that describes the field, or be an Object* for engine
    // objects; a static field ignores it.
    ListStack stack;
    m_Get(*this, stack, self);
    return std::move(stack.m_Values.back());
}

bool Field::Set(void* self, const Value& value) const
{
    if (!m_Set)
        return false;
    // A map meant for a field that now holds a record is merged into that record; other values go
    // to the setter as they are. The merge needs the present value, so it runs the getter.
    Value whole = value;
    if (const Map* part = value.As<Map>())
        if (Value now = Get(self); const Record* record = now.As<Record>())
            if (!FillPart(*record, *part, whole))
                return false;
    ListStack stack({whole});
    return m_Set(*this, stack, 0, self);
}

std::string ClassName(const std::type_info& cpp)
{
    if (const Type* type = Type::Of(cpp))
        return type->Name();
    int state = 0;
    // The demangled text comes from malloc and must go back through free. If demangling fails the
    // pointer is null and the raw name is used.
    std::unique_ptr<char, void (*)(void*)> readable(abi::__cxa_demangle(cpp.name(), nullptr, nullptr, &state),
                                                    std::free);
    std::string name = readable ? readable.get() : cpp.name();
    // Gives the dotted form of described names: "tessel::Lamp" becomes "tessel.Lamp".
    for (size_t at; (at = name.find("::")) != std::string::npos;)
        name.replace(at, 2, ".");
    return name;
}

List CallByName(Object& object, std::string_view name, List arguments)
{
    // The class of the object itself decides, so operations of a derived class are found through a
    // reference to its base.
    const Type* type = Type::Of(object);
    const Procedure* procedure = type ? type->FindProcedure(name) : nullptr;
    if (!procedure)
        throw std::runtime_error((type ? type->Name() : object.GetName()) + " has no operation " + std::string(name) +
                                 (type ? MemberHint(*type, name) : ""));
    ListStack stack(std::move(arguments));
    // Call returns how many results it left, and Results needs that number to pick them out.
    stack.m_Results = procedure->Call(stack, &object);
    return stack.Results();
}

} // namespace tessel
