/*
 * Handles JSON whose shape is not known beforehand. WithoutSecrets strips secret members at
 * whatever depth they sit, with Cleaned walking the tree and calling back into WithoutSecrets for
 * JSON held in strings. CollectMembers gathers one member from a list of objects, as text.
 */
#include "src/login/account/extra_json.h"

#include "engine/data/json.h"

#include <algorithm>

using tessel::Json, tessel::List, tessel::Map, tessel::Value;

namespace {

constexpr std::string_view kSecrets[] = {"password", "verifyCode", "token"};

// Builds a copy without the secret members: {"a":{"token":"x","b":1}} becomes {"a":{"b":1}}. Maps
// and lists recurse, other values are taken over as they are.
Value Cleaned(const Value& value)
{
    if (const Map* members = value.As<Map>()) {
        Map rest;
        for (const auto& [key, member] : members->Entries())
            if (std::ranges::count(kSecrets, key) == 0)
                rest.Add(key, Cleaned(member));
        return rest;
    }
    if (const List* items = value.As<List>()) {
        List rest;
        std::ranges::transform(*items, std::back_inserter(rest), Cleaned);
        return rest;
    }
    const std::string* text = value.As<std::string>();
    // The inner text stays a string in the result; if it names a secret but cannot be parsed, it
    // becomes "{}".
    return text && text->starts_with('{') ? Value(ExtraJson::WithoutSecrets(*text)) : value; // JSON inside of JSON
}

// Strings come without quotes and truth values as "True" or "False"; an empty value gives "", and
// the rest is written as JSON, so 12 gives "12".
std::string AsText(const Value& value)
{
    if (const bool* truth = value.As<bool>())
        return *truth ? "True" : "False";
    if (const std::string* text = value.As<std::string>())
        return *text;
    return value.IsNone() ? "" : Json::Write(value);
}

} // namespace

std::string ExtraJson::WithoutSecrets(const std::string& json)
{
    // Text that mentions none of the names goes back unparsed and unchanged, even when it is no
    // JSON.
    if (std::ranges::none_of(kSecrets, [&](std::string_view name) { return json.find(name) != json.npos; }))
        return json;
    const auto value = Json::Parse(json);
    return value ? Json::Write(Cleaned(*value)) : "{}"; // nobody can tell where the secret ends
}

bool ExtraJson::CollectMembers(const std::string& jsonList, const std::string& key, std::vector<std::string>& to)
{
    const auto parsed = Json::Parse(jsonList);
    if (!parsed || !parsed->As<List>())
        return false;
    // Objects without the key are passed over. What was appended before a wrong item stays:
    // [{"k":1},5] with key "k" adds "1" and then returns false.
    for (const Value& item : *parsed->As<List>()) {
        const Map* members = item.As<Map>();
        if (!members)
            return false;
        if (const Value* member = members->Find(key))
            to.push_back(AsText(*member));
    }
    return true;
}
