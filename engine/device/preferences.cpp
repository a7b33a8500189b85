#include "engine/device/preferences.h"

#include "engine/core/log.h"
#include "engine/core/type.h"
#include "engine/data/files.h"
#include "engine/data/json.h"
#include "engine/device/descriptions.h"

#include <map>
#include <variant>

namespace tessel {

namespace {
using Entry = std::variant<int32_t, float, std::string>;
std::map<std::string, Entry> s_Entries;
std::string s_File;
bool s_Changed = false;

template <class T>
T GetOr(const std::string& key, const T& fallback)
{
    auto found = s_Entries.find(key);
    auto* value = found == s_Entries.end() ? nullptr : std::get_if<T>(&found->second);
    return value ? *value : fallback;
}

void Put(const std::string& key, Entry value)
{
    auto [entry, isNew] = s_Entries.try_emplace(key, value);
    if (!isNew && entry->second == value)
        return;
    entry->second = std::move(value);
    s_Changed = true;
}
} // namespace

void Preferences::Load(const std::string& file)
{
    s_Entries.clear();
    s_File = file;
    s_Changed = false;
    if (!Files::Exists(file))
        return;
    std::string reason;
    auto text = Files::Read(file, &reason);
    auto stored = text ? Json::Parse(*text, &reason) : std::nullopt;
    auto* entries = stored ? stored->As<Map>() : nullptr;
    if (!entries) {
        Log::Error("The preferences in " + file + " are damaged (" + reason +
                   "); they begin anew, the old file is kept as " + file + ".damaged");
        Files::MoveOver(file, file + ".damaged");
        return;
    }
    for (auto& [key, value] : entries->Entries()) {
        if (auto* whole = value.As<int64_t>())
            s_Entries[key] = static_cast<int32_t>(*whole);
        else if (auto* number = value.As<double>())
            s_Entries[key] = static_cast<float>(*number);
        else if (auto* string = value.As<std::string>())
            s_Entries[key] = *string;
    }
}

int32_t Preferences::GetInt(const std::string& key, int32_t fallback)
{
    return GetOr(key, fallback);
}
float Preferences::GetFloat(const std::string& key, float fallback)
{
    return GetOr(key, fallback);
}
std::string Preferences::GetString(const std::string& key, const std::string& fallback)
{
    return GetOr(key, fallback);
}
void Preferences::Set(const std::string& key, int32_t value)
{
    Put(key, value);
}
void Preferences::Set(const std::string& key, float value)
{
    Put(key, value);
}
void Preferences::Set(const std::string& key, std::string value)
{
    Put(key, std::move(value));
}
bool Preferences::Has(const std::string& key)
{
    return s_Entries.contains(key);
}
void Preferences::Delete(const std::string& key)
{
    s_Changed |= s_Entries.erase(key) > 0;
}
void Preferences::DeleteAll()
{
    s_Changed |= !s_Entries.empty();
    s_Entries.clear();
}

bool Preferences::Save()
{
    if (!s_Changed || s_File.empty())
        return true;
    Map entries;
    for (auto& [key, entry] : s_Entries)
        entries.Add(key, std::visit([](auto& value) { return Value(value); }, entry));
    std::string reason;
    if (!Files::WriteAtomic(s_File, Json::Write(entries), &reason)) {
        Log::Error("The preferences were not saved: " + reason);
        return false;
    }
    s_Changed = false;
    return true;
}

void DescribePreferences()
{
    Describe<Preferences>("Preferences")
        .Static("GetInt", &Preferences::GetInt, Defaults(0))
        .Static("GetFloat", &Preferences::GetFloat, Defaults(0))
        .Static("GetString", &Preferences::GetString, Defaults(""))
        .Static<void, const std::string&, int32_t>("SetInt", &Preferences::Set)
        .Static<void, const std::string&, float>("SetFloat", &Preferences::Set)
        .Static<void, const std::string&, std::string>("SetString", &Preferences::Set)
        .Static("Has", &Preferences::Has)
        .Static("Delete", &Preferences::Delete)
        .Static("DeleteAll", &Preferences::DeleteAll)
        .Static("Save", &Preferences::Save);
}

} // namespace tessel
