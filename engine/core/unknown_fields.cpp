/*
 * Compares a value written by hand with the Form that it is meant for, and puts into words what
 * does not match. Collect walks the whole value and gathers lines about keys and numbers that have
 * no place in it. FieldToBlame serves values that were refused: it tries the fields on a scratch
 * record until one fails, and goes inside that one. Both read through Written, so a script's table
 * is walked like a List or Map. The outcome is a warning told once, or text for an error message.
 */
#include "engine/core/unknown_fields.h"

#include "engine/core/log.h"
#include "engine/core/name_hints.h"

#include <algorithm>
#include <limits>
#include <optional>
#include <stdexcept>

namespace tessel {

namespace {

// A value of a template, or a table of a script in the same form.
class Written {
public:
    explicit Written(const Value& value) : m_Value(&value)
    {
        const Script* table = value.As<Script>();
        // Functions and scripts that are no longer alive are not of kind Table, so they stay as
        // they are and give neither a list nor a map.
        if (!table || value.Kind() != ValueKind::Table)
            return;
        List items;
        Map fields;
        (*table)->Each([&](const Value& key, const Value& item) {
            if (const std::string* name = key.As<std::string>())
                fields.Add(*name, item);
            else
                items.push_back(item);
        });
        // A single key that is not text makes the whole table a List, and its named entries are
        // left out: {1, 2, name = "a"} gives two items. An empty table becomes an empty Map, even
        // where a list is due, which is why Collect asks for Size() > 0 before it calls a map
        // misplaced.
        m_Table = items.empty() ? Value(std::move(fields)) : Value(std::move(items));
        m_Value = &m_Table;
    }
    // m_Value may point to m_Table of the same object; a copy would point into the one it was
    // copied from. The Value given to the constructor must outlive this too, as it is not copied
    // unless it is a table.
    Written(const Written&) = delete;
    const List* AsList() const { return m_Value->As<List>(); }
    const Map* AsMap() const { return m_Value->As<Map>(); }

private:
    const Value* m_Value;
    Value m_Table;
};

// None also for a class that is not described. An Optional is not looked through, so callers
// unwrap it first.
const Type* ClassOf(const Form& form)
{
    return form.m_Kind == Form::Kind::Class ? Type::Of(*form.m_Class) : nullptr;
}

std::string StoredHint(const Type& type, const std::string& wrong)
{
    // Only stored fields are offered, since a property or an operation would not be accepted as a
    // key either.
    std::vector<std::string> names;
    type.EachData([&](const Field& field) { names.push_back(field.m_Name); });
    return WhatThereIs(wrong, names);
}

struct Range {
    const std::type_info& m_Type;
    int64_t m_Least, m_Most;
};
template <class T>
constexpr Range kRange{typeid(T), std::numeric_limits<T>::min(), std::numeric_limits<T>::max()};

// The range of the whole numbers that fit, when this one lies outside.
const Range* RangeLeft(const Form& form, const Value& value)
{
    // 64-bit types are absent, so no range is told for them.
    static constexpr const Range* ranges[] = {&kRange<int8_t>,   &kRange<uint8_t>, &kRange<int16_t>,
                                              &kRange<uint16_t>, &kRange<int32_t>, &kRange<uint32_t>};
    // Only a value held as a whole number is tested: for a uint8_t, 300 gives the range 0 to 255,
    // while 300.0 gives none.
    const int64_t* whole = value.As<int64_t>();
    if (whole && form.m_Whole)
        for (const Range* range : ranges)
            if (range->m_Type == *form.m_Whole && (*whole < range->m_Least || *whole > range->m_Most))
                return range;
    return nullptr;
}

// "LightType: 0 Spot, 1 Directional", for files give the number; "integer from 0 to 255" for one that is too large.
std::string Wanted(const Form& form, const Value& value)
{
    std::string text = form.Text();
    if (const Range* range = RangeLeft(form, value))
        text += " from " + std::to_string(range->m_Least) + " to " + std::to_string(range->m_Most);
    // `name` refers into m_Constants, so its address tells whether it is the first one, which
    // follows a colon instead of a comma.
    if (const Type* type = ClassOf(form); type && type->m_IsEnum)
        for (auto& [name, number] : type->m_Constants)
            text +=
                (&name == &type->m_Constants[0].first ? ": " : ", ") + std::to_string(number.To<int>()) + " " + name;
    return text;
}

bool HasValue(const Type& type, int64_t asked) // or is a union of its bits
{
    int64_t bits = 0;
    // With no value above 2 an enumeration is taken as a plain list: for 0, 1, 2 the number 3 is
    // unknown, and not 1 and 2 together.
    bool areBits = type.m_MostValue > 2;
    for (auto& [name, constant] : type.m_Constants) {
        const int64_t value = constant.To<int64_t>();
        if (value == asked)
            return true;
        bits |= value;
        // True for 0 and powers of two. One constant such as 3 or -1 ends the reading as bits.
        areBits &= (value & (value - 1)) == 0;
    }
    // With the constants 1, 2 and 4, 5 passes because both its bits occur, and 8 does not. An
    // enumeration without constants accepts any number.
    return type.m_Constants.empty() || (areBits && (asked & ~bits) == 0);
}

std::string Names(const Map& map)
{
    std::string text;
    for (auto& [key, item] : map.Entries())
        text += (text.empty() ? "\"" : ", \"") + key + "\"";
    return text;
}

// Adds to `to` and never clears it, so that one list can serve several arguments. A value whose
// shape matches none of the cases, such as a text where a list is due, adds no line.
void Collect(const Form& form, const Value& value, std::vector<std::string>& to)
{
    if (form.m_Kind == Form::Kind::Optional)
        return Collect(*form.m_Parts[0], value, to);
    const Type* type = ClassOf(form);
    // An enumeration ends here whatever the value is; one given as text gets no line.
    if (const int64_t* number = value.As<int64_t>(); type && type->m_IsEnum) {
        if (number && !HasValue(*type, *number))
            to.push_back("there is no value " + std::to_string(*number) + " of " + Wanted(form, value));
        return;
    }
    const Written written(value);
    const List* list = written.AsList();
    const Map* map = written.AsMap();
    if (form.m_Kind == Form::Kind::List && list) {
        for (const Value& item : *list)
            Collect(*form.m_Parts[0], item, to);
    } else if (form.m_Kind == Form::Kind::List && map && map->Size() > 0) {
        to.push_back("a list of " + form.m_Parts[0]->Text() + " is due, and not a record with " + Names(*map));
    } else if (form.m_Kind == Form::Kind::Map && map) {
        // The keys of a Map are data and not names of fields, so only the items are checked.
        for (auto& [key, item] : map->Entries())
            Collect(*form.m_Parts[1], item, to);
    } else if (type && type->IsObject() && map && map->Size() > 0) {
        to.push_back("a " + type->Name() + " is named by \"ref\" or \"asset\", and not by " + Names(*map));
    } else if (type && map) {
        // m_Copy marks stored Data. A key that names a property is therefore told as unknown, just
        // like a misspelt one.
        for (auto& [key, item] : map->Entries())
            if (const Field* field = type->FindField(key); field && field->m_Copy)
                Collect(*field->m_Form, item, to);
            else
                to.push_back(type->Name() + " has no field \"" + key + "\"" + StoredHint(*type, key));
    }
}

std::string FieldToBlame(const Form& form, const Value& value) // empty: it is not inside
{
    if (form.m_Kind == Form::Kind::Optional)
        return FieldToBlame(*form.m_Parts[0], value);
    const Written written(value);
    const List* list = written.AsList();
    const Map* map = written.AsMap();
    std::string blamed;
    // Stops at the first item with something to blame.
    if (form.m_Kind == Form::Kind::List && list)
        for (size_t i = 0; blamed.empty() && i < list->size(); ++i)
            blamed = FieldToBlame(*form.m_Parts[0], (*list)[i]);
    const Type* type = map ? ClassOf(form) : nullptr;
    // The fields are tried on a new record, so the real one is not touched. A class that makes no
    // record is passed over, and the caller then blames the value as a whole.
    if (const Record tried = type ? type->MakeRecord() : Record(); tried.m_Data)
        type->EachData([&](const Field& field) {
            const Value* item = map->Find(field.m_Name);
            // EachData cannot be stopped, so once a field is blamed the rest fall through here.
            // The Cast is needed because a field expects `self` to point to the class that
            // describes it, which may be a base class.
            if (!blamed.empty() || !item || field.Set(type->Cast(tried.m_Data.get(), field.m_Type), *item))
                return;
            // The innermost field is named: when a list of Items is refused for a count of "many",
            // the answer is Item.count and not the field that holds the list.
            blamed = FieldToBlame(*field.m_Form, *item);
            if (blamed.empty())
                blamed = type->Name() + "." + field.m_Name + " takes " + Wanted(*field.m_Form, *item);
        });
    return blamed;
}

void TellOdd(const std::string& where, const std::vector<std::string>& lines)
{
    for (const std::string& line : lines)
        Log::Once(LogKind::Warning, where + ": " + line);
}

} // namespace

std::vector<std::string> UnknownFields(const Form& form, const Value& value)
{
    std::vector<std::string> lines;
    Collect(form, value, lines);
    return lines;
}

std::string WhatItTakes(const Form& form, const Value& value)
{
    const std::string blamed = FieldToBlame(form, value);
    return blamed.empty() ? "it takes " + Wanted(form, value) : blamed;
}

void TellOddArguments(const Procedure& procedure, Stack& stack)
{
    std::optional<std::vector<std::string>> lines; // of the overload that has the fewest: it may have been another one
    for (const Procedure::Overload& overload : procedure.m_Overloads) {
        // Without forms there is nothing to compare with, and an overload that does not take this
        // count cannot have been called.
        if (!overload.m_Forms || stack.m_Count < overload.m_Least || stack.m_Count > overload.m_Most)
            continue;
        std::vector<std::string> own;
        // The form of the result comes first, so argument i has form i + 1.
        for (int i = 0; i < stack.m_Count; ++i)
            Collect(*overload.m_Forms[i + 1], stack.m_Do->ToValue(stack, i), own);
        // An overload that finds nothing odd leaves no warning at all, whatever the others found.
        if (!lines || own.size() < lines->size())
            lines = std::move(own);
    }
    if (lines)
        TellOdd(procedure.m_Type->Name() + "." + procedure.m_Name, *lines);
}

void TellOddValue(const Field& field, Stack& stack)
{
    TellOdd(field.m_Type->Name() + "." + field.m_Name, UnknownFields(*field.m_Form, stack.m_Do->ToValue(stack, 0)));
}

std::string WhyUnfit(const Procedure& procedure, Stack& stack)
{
    const Procedure::Overload& overload = procedure.m_Overloads.front();
    // With several overloads it is unknown which one was meant, so nothing is said.
    if (procedure.m_Overloads.size() != 1 || !overload.m_Forms)
        return "";
    // Arguments beyond m_Most have no form to read.
    for (int i = 0; i < std::min(stack.m_Count, overload.m_Most); ++i) {
        const Form& form = *overload.m_Forms[i + 1];
        const Value value = stack.m_Do->ToValue(stack, i);
        if (const std::string blamed = FieldToBlame(form, value); !blamed.empty())
            return "; " + blamed;
        const Type* type = ClassOf(form);
        // These two cases need the range or the constants spelt out. Arguments are counted from 1
        // in the message.
        if (RangeLeft(form, value) || (type && type->m_IsEnum && value.Kind() == ValueKind::Text))
            return "; argument " + std::to_string(i + 1) + " takes " + Wanted(form, value);
    }
    return "";
}

void detail::TellBits(int64_t written, int64_t arrives)
{
    if (written > 0) // -1 stands for all bits
        Log::Once(LogKind::Warning, std::to_string(written) + " is too large for a whole number here: it arrives as " +
                                        std::to_string(arrives));
}

void detail::RefuseEnded()
{
    throw std::runtime_error("the object of this function is destroyed");
}

void detail::TellAnswer(ScriptRef& function, std::string_view method, Stack& answer, const Form& wanted)
{
    // A function that answers nothing is no mistake.
    if (answer.m_Do->Kind(answer, 0) == ValueKind::None)
        return;
    // Only the first answer was wanted, so only that one is to be named.
    answer.m_Count = 1;
    const std::string place = function.Place(method);
    // The empty Value holds no number, so no range is added; the constants of an enumeration still
    // are.
    Log::Once(LogKind::Error, (place.empty() ? "" : place + ": ") + "this function answers with " +
                                  NameOfArguments(answer) + ", the client takes " + Wanted(wanted, Value()));
}

} // namespace tessel
