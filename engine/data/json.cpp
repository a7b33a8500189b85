/*
 * Turns JSON text into Value trees and writes values, script tables and records back as JSON.
 * Parsing is driven by events: Builder keeps the open containers on its own stack and hands each
 * finished one to its parent. Writing recurses through WriteTo, passing a chain of Level objects
 * that counts the depth and remembers the tables being written. A text that fails to parse gets a
 * second try after halves of surrogate pairs are replaced.
 */
#include "engine/data/json.h"

#include "engine/data/text.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>

namespace tessel {

namespace {

// Receives the parser's events: no recursion, so that deep nesting cannot exhaust the stack.
class Builder : public nlohmann::json_sax<nlohmann::json> {
public:
    bool null() override { return Put({}); }
    bool boolean(bool value) override { return Put(value); }
    bool number_integer(int64_t value) override { return Put(value); }
    bool number_unsigned(uint64_t value) override
    {
        // Integers without a minus sign arrive here. Those above INT64_MAX, such as
        // 9223372036854775808, become doubles and may lose digits.
        return Put(value <= uint64_t(INT64_MAX) ? Value(int64_t(value)) : Value(double(value)));
    }
    bool number_float(double value, const std::string&) override { return Put(value); }
    bool string(std::string& value) override { return Put(std::move(value)); }
    bool binary(nlohmann::json::binary_t&) override { return false; }
    bool start_object(size_t) override { return Open(Map()); }
    bool start_array(size_t) override { return Open(List()); }
    bool key(std::string& name) override
    {
        // The name arrives before its value and waits here until Put takes it, even while a nested
        // container is read.
        m_Open.back().m_Key = std::move(name);
        return true;
    }
    bool end_object() override { return Close(); }
    bool end_array() override { return Close(); }
    bool parse_error(size_t position, const std::string&, const nlohmann::json::exception& error) override
    {
        m_Position = position;
        m_Reason = error.what();
        if (size_t text = m_Reason.find("syntax error"); text != std::string::npos)
            m_Reason = m_Reason.substr(text);
        return false;
    }

    Value m_Root;
    std::string m_Reason;
    size_t m_Position = 0;

private:
    struct Level {
        Value m_Value;
        std::string m_Key; // of the member being read
    };

    // Stores a finished value in the innermost open container, or as the root when none is open.
    bool Put(Value value)
    {
        if (m_Open.empty())
            m_Root = std::move(value);
        else if (auto* list = m_Open.back().m_Value.As<List>())
            list->push_back(std::move(value));
        else
            m_Open.back().m_Value.As<Map>()->Add(std::move(m_Open.back().m_Key), std::move(value));
        return true;
    }
    bool Open(Value container)
    {
        m_Open.push_back({std::move(container), {}});
        if (m_Open.size() <= Json::kMostLevels)
            return true;
        // Returning false stops the parser without a call to parse_error, so the reason has to be
        // set here.
        m_Reason = "more than " + std::to_string(Json::kMostLevels) + " levels";
        return false;
    }
    bool Close()
    {
        // The container leaves the stack before Put, which then finds its parent on top: in [[1]]
        // the inner list goes into the outer one.
        Value value = std::move(m_Open.back().m_Value);
        m_Open.pop_back();
        return Put(std::move(value));
    }

    std::vector<Level> m_Open;
};

void WriteText(std::string& to, std::string_view text)
{
    // A script may have cut a character in two, and no reader takes a file with half of one.
    std::string whole;
    // Plain ASCII skips the round trip through UTF-16. Otherwise text points into whole, which
    // therefore has to outlive the loop.
    if (std::any_of(text.begin(), text.end(), [](char c) { return static_cast<unsigned char>(c) >= 0x80; }))
        text = whole = ToUtf8(ToUtf16(text));
    to += '"';
    for (char c : text) {
        switch (c) {
        case '"':
            to += "\\\"";
            break;
        case '\\':
            to += "\\\\";
            break;
        case '\n':
            to += "\\n";
            break;
        case '\r':
            to += "\\r";
            break;
        case '\t':
            to += "\\t";
            break;
        case '\b':
            to += "\\b";
            break;
        case '\f':
            to += "\\f";
            break;
        default:
            if (static_cast<unsigned char>(c) < 0x20)
                to += Format("\\u{0:x4}", int(c));
            else
                to += c;
        }
    }
    to += '"';
}

// Lives on the call stack and points to its caller's Level, so it must not be kept after the call.
struct Level { // of what is being written: an object may hold itself
    const Level* m_Outer = nullptr;
    const ScriptRef* m_Table = nullptr;
    int m_Number = 0;

    Level Inner(const ScriptRef* table = nullptr) const { return {this, table, m_Number + 1}; }
    // Walks outward through the tables still being written. A table that appears twice side by
    // side is written twice; one inside itself is found here.
    bool IsIn(const ScriptRef& table) const
    {
        return (m_Table && m_Table->Same(table)) || (m_Outer && m_Outer->IsIn(table));
    }
};

void WriteTo(std::string& to, const Value& value, const Level& level);

// Values do not tell a float from a double. A field that takes 0.1 for 0.1f is written as 0.1.
Value ValueOf(const Record& record, const Field& field)
{
    Value value = field.Get(record.m_Type->Cast(record.m_Data.get(), field.m_Type));
    const double* number = value.As<double>();
    if (!number || static_cast<float>(*number) != *number)
        return value;
    // A float field set to 0.1f reads as 0.10000000149011612, whose float text is "0.1". The
    // double 0.1 is set in a fresh record: if the field reads back the old number, the short form
    // loses nothing and is written. A double field would read back 0.1 itself, so it keeps the
    // long form. The original record stays untouched.
    const double shortest = ToNumber<double>(NumberText(static_cast<float>(*number))).value_or(*number);
    const Record trial = shortest != *number ? record.m_Type->MakeRecord() : Record();
    void* self = trial.m_Data ? record.m_Type->Cast(trial.m_Data.get(), field.m_Type) : nullptr;
    return self && field.Set(self, shortest) && field.Get(self).To<double>() == *number ? Value(shortest) : value;
}

// A script's table is a list when it has a first item, else an object of its text keys.
void WriteTable(std::string& to, ScriptRef& table, const Level& level)
{
    const char* before = "";
    // Script tables count from 1. A list ends at its first gap: with items 1, 2 and 4 two are
    // written, and text keys beside them are left out.
    if (!table.Get(1).IsNone()) {
        to += '[';
        Value item;
        for (int i = 1; !(item = table.Get(i)).IsNone(); ++i) {
            to += std::exchange(before, ",");
            WriteTo(to, item, level);
        }
        to += ']';
        return;
    }
    to += '{';
    table.Each([&](const Value& key, const Value& item) {
        if (auto* name = key.As<std::string>()) {
            to += std::exchange(before, ",");
            WriteText(to, *name);
            to += ':';
            WriteTo(to, item, level);
        }
    });
    to += '}';
}

void WriteTo(std::string& to, const Value& value, const Level& level)
{
    // Also ends a chain of records that leads back to itself, which IsIn cannot notice because it
    // knows tables only.
    if (level.m_Number > Json::kMostLevels) {
        to += "null";
    } else if (auto* truth = value.As<bool>()) {
        to += *truth ? "true" : "false";
    } else if (auto* whole = value.As<int64_t>()) {
        to += std::to_string(*whole);
    } else if (auto* number = value.As<double>()) {
        // JSON has no form for NaN or infinity; they come out as 0.0.
        const std::string text = std::isfinite(*number) ? NumberText(*number) : "0";
        to += text;
        // The added ".0" keeps the kind: 3.0 written as "3" would be parsed as an integer.
        if (text.find_first_of(".E") == std::string::npos)
            to += ".0";
    } else if (auto* text = value.As<std::string>()) {
        WriteText(to, *text);
    } else if (auto* list = value.As<List>()) {
        to += '[';
        for (size_t i = 0; i < list->size(); ++i) {
            to += i ? "," : "";
            WriteTo(to, (*list)[i], level.Inner());
        }
        to += ']';
    } else if (auto* map = value.As<Map>()) {
        to += '{';
        bool first = true;
        for (auto& [name, item] : map->Entries()) {
            to += std::exchange(first, false) ? "" : ",";
            WriteText(to, name);
            to += ':';
            WriteTo(to, item, level.Inner());
        }
        to += '}';
    } else if (auto* script = value.As<Script>(); script && value.Kind() == ValueKind::Table && !level.IsIn(**script)) {
        // Registers the table for IsIn. One found inside itself fails the condition above and ends
        // as null.
        WriteTable(to, **script, level.Inner(script->get()));
    } else if (auto* record = value.As<Record>(); record && record->m_Type && record->m_Data) {
        to += '{';
        bool first = true;
        record->m_Type->EachData([&](const Field& field) {
            to += std::exchange(first, false) ? "" : ",";
            WriteText(to, field.m_Name);
            to += ':';
            WriteTo(to, ValueOf(*record, field), level.Inner());
        });
        to += '}';
    } else {
        to += "null";
    }
}

// Whoever cuts a text to so many 16-bit units may leave half of a pair: "Ann\ud83d". Each half becomes U+FFFD.
std::string WithoutHalfPairs(std::string_view text)
{
    auto halfAt = [&](size_t at, unsigned first) {
        if (at + 6 > text.size() || text.substr(at, 2) != "\\u")
            return false;
        // The mask keeps the upper six bits, which mark the half: 0xd83d gives 0xd800, a first
        // half. Digits that are not hexadecimal count as 0 and match neither.
        return (ToNumber<uint16_t>(text.substr(at + 2, 4), 16).value_or(0) & 0xfc00u) == first;
    };
    std::string mended(text);
    // Steps over a backslash and the character behind it, so an escaped backslash followed by
    // "ud83d" is not taken for a half. For a whole pair 6 more are skipped. Replacements keep the
    // length, so positions in text also hold in mended.
    for (size_t at = 0; (at = text.find('\\', at)) != text.npos; at += 2) {
        if (halfAt(at, 0xd800) && halfAt(at + 6, 0xdc00))
            at += 6;
        else if (halfAt(at, 0xd800) || halfAt(at, 0xdc00))
            mended.replace(at + 2, 4, "fffd");
    }
    return mended;
}

} // namespace

std::optional<Value> Json::Parse(std::string_view text, std::string* reason)
{
    if (text.starts_with("\xef\xbb\xbf"))
        text.remove_prefix(3);
    Builder builder;
    // The last two arguments refuse anything behind the value and allow comments.
    if (nlohmann::json::sax_parse(text.begin(), text.end(), &builder, nlohmann::json::input_format_t::json, true, true))
        return std::move(builder.m_Root);
    // Mending leaves whole pairs alone and no halves, so the second call finds nothing more to
    // change and the recursion ends.
    if (const std::string mended = WithoutHalfPairs(text); mended != text)
        return Parse(mended, reason);
    if (reason) {
        // The position may lie behind the last byte when the text ends too early, hence the limit.
        auto lines = 1 + std::count(text.begin(), text.begin() + std::min(builder.m_Position, text.size()), '\n');
        *reason = "line " + std::to_string(lines) + ": " + builder.m_Reason;
    }
    return std::nullopt;
}

std::string Json::Write(const Value& value)
{
    std::string text;
    WriteTo(text, value, {});
    return text;
}

std::string Json::FirstMisfit(const Type* type, const Value& value)
{
    auto* map = value.As<Map>();
    if (!type || !map)
        return "no object";
    std::string name;
    Record record = type->MakeRecord();
    // Tries the members one by one on a scratch record. Missing and none values are passed over,
    // and after the first refusal name is no longer empty, so later fields are not set.
    type->EachData([&](const Field& field) {
        const Value* item = map->Find(field.m_Name);
        if (name.empty() && item && !item->IsNone() && !field.Set(type->Cast(record.m_Data.get(), field.m_Type), *item))
            name = field.m_Name;
    });
    return "\"" + name + "\" has a value of the wrong type";
}

} // namespace tessel
