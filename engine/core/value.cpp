/*
 * Holds the values that pass between C++, templates and scripts, and a Stack that keeps them in a
 * List. Map and Value do the storing; Value::Kind decides what a value counts as at this moment.
 * The functions in s_ListApi let code that works on a Stack read and push on a ListStack, so a
 * described operation can be called with a plain List. Arguments lie at the front from index 0,
 * pushed values follow them, and Results takes the last ones. The stack's m_Loose decides whether
 * numbers and texts are converted with loss or refused.
 */
#include "engine/core/value.h"

#include "engine/core/type.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <stdexcept>

namespace tessel {

// Map holds Values and a Value can hold a Map, so these are defined where both types are complete.
Map::Map() = default;
Map::Map(const Map&) = default;
Map::Map(Map&&) noexcept = default;
Map& Map::operator=(const Map&) = default;
Map& Map::operator=(Map&&) noexcept = default;
Map::~Map() = default;

// A missing key is added with a none, so even reading through this makes the Map grow; Find does
// not.
Value& Map::operator[](std::string_view key)
{
    // The entry belongs to this Map, which is not const here; the cast only takes off what Find
    // has put on.
    if (const Value* value = Find(key))
        return const_cast<Value&>(*value);
    return m_Entries.emplace_back(std::string(key), Value()).second;
}

const Value* Map::Find(std::string_view key) const
{
    // From the back, so that of two entries with the same key the later one counts.
    for (auto entry = m_Entries.rbegin(); entry != m_Entries.rend(); ++entry)
        if (entry->first == key)
            return &entry->second;
    return nullptr;
}

size_t Map::Size() const
{
    return m_Entries.size();
}

// Does not look for the key. Adding "a" twice leaves two entries, and Size() is 2, though Find
// sees only the second.
void Map::Add(std::string key, Value value)
{
    m_Entries.emplace_back(std::move(key), std::move(value));
}

Value::Value() = default;
Value::Value(const Value&) = default;
Value::Value(Value&&) noexcept = default;
Value& Value::operator=(const Value&) = default;
Value& Value::operator=(Value&&) noexcept = default;
Value::~Value() = default;

Value::Value(bool value) : m_Data(value) {}
Value::Value(int64_t value) : m_Data(value) {}
Value::Value(double value) : m_Data(value) {}
// Without this one a literal would turn into a bool, as C++ prefers that conversion to making a
// string. The text must not be null.
Value::Value(const char* text) : m_Data(std::string(text)) {}
Value::Value(std::string text) : m_Data(std::move(text)) {}
Value::Value(std::string_view text) : m_Data(std::string(text)) {}
Value::Value(Record record) : m_Data(std::move(record)) {}
Value::Value(Callable callable) : m_Data(std::move(callable)) {}
Value::Value(Pointer pointer) : m_Data(pointer) {}
Value::Value(List list) : m_Data(std::move(list)) {}
Value::Value(Map map) : m_Data(std::move(map)) {}

Value::Value(Object* object)
{
    // A null pointer leaves the Value as none instead of an empty reference.
    if (object)
        m_Data = Ref<Object>(object);
}

Value::Value(Script script)
{
    if (script)
        m_Data = std::move(script);
}

ValueKind Value::Kind() const
{
    // Indexed by the alternative that m_Data holds, so the order must follow that of the variant.
    // The entries for objects and scripts are not reached, as both are decided below.
    constexpr ValueKind kinds[] = {ValueKind::None,     ValueKind::Bool,    ValueKind::Integer, ValueKind::Number,
                                   ValueKind::Text,     ValueKind::Object,  ValueKind::Record,  ValueKind::Function,
                                   ValueKind::Function, ValueKind::Pointer, ValueKind::Table,   ValueKind::Table};
    // Asked anew each time: a Value turns to none when its object is destroyed, without being
    // written to.
    if (auto* object = As<Ref<Object>>())
        return *object ? ValueKind::Object : ValueKind::None;
    if (auto* script = As<Script>()) {
        if (!*script || !(*script)->Alive())
            return ValueKind::None;
        // In the order of the script's own kinds, which index it.
        constexpr ValueKind scripts[] = {ValueKind::Function, ValueKind::Table, ValueKind::Pointer};
        return scripts[static_cast<int>((*script)->Kind())];
    }
    return kinds[m_Data.index()];
}

namespace {

Value& At(Stack& s, int i)
{
    // Shared by all reads outside the stack. It is emptied at each use because callers get a
    // reference that they could write to.
    static Value none;
    auto& values = static_cast<ListStack&>(s).m_Values;
    if (i >= 0 && size_t(i) < values.size())
        return values[i];
    return none = Value();
}
void Push(Stack& s, Value value)
{
    static_cast<ListStack&>(s).m_Values.push_back(std::move(value));
}

bool ToInteger(Stack& s, int i, int64_t& to)
{
    Value& value = At(s, i);
    if (auto* whole = value.As<int64_t>()) {
        to = *whole;
        return true;
    }
    if (auto* number = value.As<double>()) {
        // This is 2^63. The lower end is itself an int64_t and the upper one is not, hence >= and
        // <. The condition is negated as a whole so that NaN is refused as well.
        constexpr double kLimit = 9223372036854775808.0;
        if (!(*number >= -kLimit && *number < kLimit) || (*number != std::trunc(*number) && !s.m_Loose))
            return false;
        // Cuts toward zero: 5.5 becomes 5 and -5.5 becomes -5, both only when loose.
        to = static_cast<int64_t>(*number);
        return true;
    }
    if (auto* text = value.As<std::string>(); text && s.m_Loose) {
        auto [end, error] = std::from_chars(text->data(), text->data() + text->size(), to);
        // The whole text must be the number: "12" fits, "12a", " 12" and "" do not. For "12a" `to`
        // already holds 12, so it means nothing after false.
        return error == std::errc() && end == text->data() + text->size();
    }
    return false;
}

bool ToNumber(Stack& s, int i, double& to)
{
    Value& value = At(s, i);
    if (auto* number = value.As<double>()) {
        to = *number;
        return true;
    }
    if (auto* whole = value.As<int64_t>()) {
        to = static_cast<double>(*whole);
        // The way there and back must give the same number: 2^53 + 1 comes back as 2^53 and is
        // refused. The limit is tested first, since casting 2^63 to int64_t is undefined.
        return s.m_Loose || (to < 0x1p63 && static_cast<int64_t>(to) == *whole); // the largest round up beyond it
    }
    if (auto* text = value.As<std::string>(); text && s.m_Loose) {
        auto [end, error] = std::from_chars(text->data(), text->data() + text->size(), to);
        return error == std::errc() && end == text->data() + text->size();
    }
    return false;
}

// Answers with the index of the new value, by which it can be read like an argument until it is
// popped. `value` is a copy, as the part may lie within a value that moves when the stack grows.
int PushPart(Stack& s, Value value)
{
    Push(s, std::move(value));
    return static_cast<int>(static_cast<ListStack&>(s).m_Values.size()) - 1;
}

const StackApi s_ListApi = {
    .Kind = [](Stack& s, int i) { return At(s, i).Kind(); },
    .ToBool =
        [](Stack& s, int i) {
            auto* truth = At(s, i).As<bool>();
            // Only false and none are untrue; 0 and an empty text count as true.
            return truth ? *truth : !At(s, i).IsNone();
        },
    .ToInteger = ToInteger,
    .ToNumber = ToNumber,
    .ToText =
        [](Stack& s, int i, std::string_view& to) {
            Value& value = At(s, i);
            // The text is written back to the stack because the view needs an owner. The argument
            // stays a Text from then on, and the view holds only while that value is neither
            // changed nor moved.
            if (s.m_Loose && value.Kind() == ValueKind::Integer)
                value = std::to_string(*value.As<int64_t>());
            auto* text = value.As<std::string>();
            if (text)
                to = *text;
            return text != nullptr;
        },
    .ToObject = [](Stack& s, int i, const Type*& type) -> Object* {
        auto* object = At(s, i).As<Ref<Object>>();
        if (!object || !*object)
            return nullptr;
        // `type` is none for an object whose class is not described, though the object itself is
        // still returned.
        type = Type::Of(**object);
        return object->Get();
    },
    .ToData = [](Stack& s, int i, const Type*& type) -> void* {
        auto* record = At(s, i).As<Record>();
        if (!record || !record->m_Type)
            return nullptr;
        type = record->m_Type;
        // Points into the record on the stack, not to a copy.
        return record->m_Data.get();
    },
    .ToRecord =
        [](Stack& s, int i) {
            auto* record = At(s, i).As<Record>();
            return record ? *record : Record();
        },
    .ToScript = [](Stack& s, int i) -> Script {
        auto* script = At(s, i).As<Script>();
        return script ? *script : nullptr;
    },
    .ToValue = [](Stack& s, int i) { return At(s, i); },
    .Length =
        [](Stack& s, int i) {
            Value& value = At(s, i);
            if (auto* list = value.As<List>())
                return static_cast<int>(list->size());
            if (auto* script = value.As<Script>()) { // a script's own table
                int length = 0;
                // Counts up from 1 to the first gap: the keys 1, 2 and 4 give 2. A Map has no such
                // items, so its length is 0.
                while (!(*script)->Get(length + 1).IsNone())
                    ++length;
                return length;
            }
            return 0;
        },
    .CountAll =
        [](Stack& s, int i) {
            int count = 0;
            if (auto* script = At(s, i).As<Script>())
                (*script)->Each([&](const Value&, const Value&) { ++count; });
            auto* map = At(s, i).As<Map>();
            // For a table with the keys 1, 2 and "name" this is 3 where Length gives 2. A List is
            // neither script nor Map, so its Length is what remains.
            return map ? static_cast<int>(map->Size()) : std::max(count, s.m_Do->Length(s, i));
        },
    .PushItem =
        [](Stack& s, int i, int item) {
            Value& value = At(s, i);
            // `item` counts from 0 and scripts count from 1.
            if (auto* script = value.As<Script>())
                return PushPart(s, (*script)->Get(item + 1));
            auto* list = value.As<List>();
            // As size_t a negative item becomes huge, so it gives none like one past the end.
            return PushPart(s, list && size_t(item) < list->size() ? (*list)[item] : Value());
        },
    .PushField =
        [](Stack& s, int i, std::string_view name) {
            Value& value = At(s, i);
            if (auto* script = value.As<Script>())
                return PushPart(s, (*script)->Get(name));
            auto* map = value.As<Map>();
            const Value* field = map ? map->Find(name) : nullptr;
            // A none is pushed when the field is missing, so the caller has one value to pop in
            // either case.
            return PushPart(s, field ? *field : Value());
        },
    .Pop =
        [](Stack& s, int count) {
            auto& values = static_cast<ListStack&>(s).m_Values;
            // `count` must not exceed the number of values.
            values.resize(values.size() - count);
        },
    .PushNone = [](Stack& s) { Push(s, {}); },
    .PushBool = [](Stack& s, bool value) { Push(s, value); },
    .PushInteger = [](Stack& s, int64_t value) { Push(s, value); },
    .PushNumber = [](Stack& s, double value) { Push(s, value); },
    .PushText = [](Stack& s, std::string_view value) { Push(s, value); },
    .PushObject = [](Stack& s, Object* object, const Type*) { Push(s, object); },
    .PushRecord =
        [](Stack& s, const Type* type, const void* data, const std::shared_ptr<void>& owner) {
            if (!type)
                throw std::runtime_error("a value of a class that is not described cannot be passed on");
            // With an owner the record is shared, and changes are seen on both sides. Without one
            // the data may not last, so it is copied.
            Push(s, Record{type, owner ? owner : type->CopyRecord(data)});
        },
    .PushScript = [](Stack& s, const Script& script) { Push(s, script); },
    .PushValue = [](Stack& s, const Value& value) { Push(s, value); },
    .NewTable = [](Stack& s, int items) { Push(s, items >= 0 ? Value(List(items)) : Value(Map())); },
    .SetItem =
        [](Stack& s, int item) {
            // The item lies on top and its table beneath, where it stays for the next item. The
            // List must have been made with enough items, as [] does not make it grow.
            auto& values = static_cast<ListStack&>(s).m_Values;
            Value top = std::move(values.back());
            values.pop_back();
            (*values.back().As<List>())[item] = std::move(top);
        },
    .SetField =
        [](Stack& s, std::string_view name) {
            // The same order as in SetItem, but the table must be a Map, which NewTable makes for
            // a negative count. A name that is already there gets the new value.
            auto& values = static_cast<ListStack&>(s).m_Values;
            Value top = std::move(values.back());
            values.pop_back();
            (*values.back().As<Map>())[name] = std::move(top);
        },
};

} // namespace

// The size is read before the List is moved away, because the base class is initialized before
// m_Values.
ListStack::ListStack(List arguments)
    : Stack{&s_ListApi, nullptr, nullptr, 0, static_cast<int>(arguments.size())}, m_Values(std::move(arguments))
{
}

List ListStack::Results() const
{
    // The arguments are still in front, so the results are counted from the end.
    return List(m_Values.end() - m_Results, m_Values.end());
}

} // namespace tessel
