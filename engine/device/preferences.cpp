/*
 * Keeps key-value entries in memory and mirrors them in one JSON file. Load comes first: it names
 * the file, and until then Save reports success without writing. Reads go through GetOr and writes
 * through Put, which marks the store as changed only when something really differs, and Save
 * writes only then. Keys and texts are held raw in memory; ToStored and FromStored translate them
 * at the border to the file. The state is shared by the whole process and has no lock.
 */
#include "engine/device/preferences.h"

#include "engine/core/log.h"
#include "engine/core/type.h"
#include "engine/data/files.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/device/descriptions.h"

#include <algorithm>
#include <map>
#include <variant>

namespace tessel {

namespace {
using Entry = std::variant<int32_t, float, std::string>;
std::map<std::string, Entry> s_Entries;
std::string s_File;
// Whether memory differs from the file. It stays set when a save fails, so the next Save tries
// again.
bool s_Changed = false;

// The kind must match exactly, nothing is converted: a key set as the whole number 3 gives
// GetFloat its fallback.
template <class T>
T GetOr(const std::string& key, const T& fallback)
{
    auto found = s_Entries.find(key);
    auto* value = found == s_Entries.end() ? nullptr : std::get_if<T>(&found->second);
    return value ? *value : fallback;
}

// The file is JSON, which holds no text that is no UTF-8, and scripts store what they like. Each byte that belongs to
// no character is written as one of the last 256 characters there are, and so is each byte of those.
constexpr std::string_view kEscape = "\xf4\x8f";

// Byte 0xff becomes f4 8f bf bf, byte 0x80 becomes f4 8f be 80: the top two bits go into the third
// byte, the other six into the fourth. A character that itself begins with f4 8f is taken apart
// too, so that FromStored may read each such pair as an escape.
std::string ToStored(std::string_view text)
{
    auto isWhole = [](std::string_view part) { return ToUtf8(ToUtf16(part)) == part; };
    if (isWhole(text) && text.find(kEscape) == text.npos)
        return std::string(text);
    std::string stored;
    while (!text.empty()) {
        const auto first = static_cast<unsigned char>(text[0]);
        // The length that the first byte promises; substr shortens it at the end of the text.
        const std::string_view part = text.substr(0, first < 0x80 ? 1 : first < 0xe0 ? 2 : first < 0xf0 ? 3 : 4);
        const bool isKept = isWhole(part) && !part.starts_with(kEscape);
        if (isKept)
            stored += part;
        else
            stored.append(kEscape).append({char(0xbc | first >> 6), char(0x80 | (first & 0x3f))});
        // After a stray byte only that byte is skipped, so a good character right behind it is
        // still found: in e4 41 the e4 is escaped and the 41 stays an A.
        text.remove_prefix(isKept ? part.size() : 1);
    }
    return stored;
}

// The inverse of ToStored: bf bf gives 3 << 6 | 0x3f, which is 0xff again. Text without escapes
// passes through unchanged, and so does an escape cut off at the end, which has fewer than four
// bytes.
std::string FromStored(std::string_view stored)
{
    std::string text;
    for (size_t at; (at = stored.find(kEscape)) != stored.npos && at + 4 <= stored.size(); stored.remove_prefix(at + 4))
        text.append(stored.substr(0, at)) += char((stored[at + 2] & 3) << 6 | (stored[at + 3] & 0x3f));
    return text.append(stored);
}

// Variants are equal only when their kinds are, too, so replacing the whole number 1 by the float
// 1 counts as a change.
void Put(const std::string& key, Entry value)
{
    // Passes a copy, because the value is still needed for the comparison and the assignment
    // below.
    auto [entry, isNew] = s_Entries.try_emplace(key, value);
    if (!isNew && entry->second == value)
        return;
    entry->second = std::move(value);
    s_Changed = true;
}
} // namespace

// Drops what is in memory, unsaved changes included. A file that does not exist yet is no error:
// the store just starts empty.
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
    // JSON whose root is not a map counts as damaged as well.
    auto* entries = stored ? stored->As<Map>() : nullptr;
    if (!entries) {
        Log::Error("The preferences in " + file + " are damaged (" + reason +
                   "); they begin anew, the old file is kept as " + file + ".damaged");
        // Out of the way before the next Save, which writes to the same name.
        Files::MoveOver(file, file + ".damaged");
        return;
    }
    // Fills the map directly and not through Put, since what was just read is no change to save.
    // Values of other kinds, such as lists, are passed over and will be missing after the next
    // save that writes.
    for (auto& [name, value] : entries->Entries()) {
        const std::string key = FromStored(name);
        if (auto* whole = value.As<int64_t>())
            s_Entries[key] = static_cast<int32_t>(*whole);
        else if (auto* number = value.As<double>())
            s_Entries[key] = static_cast<float>(*number);
        else if (auto* string = value.As<std::string>())
            s_Entries[key] = FromStored(*string);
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
// Asks for the key alone, whatever its kind: it can be true while GetInt still gives the fallback.
bool Preferences::Has(const std::string& key)
{
    return s_Entries.contains(key);
}
void Preferences::Delete(const std::string& key)
{
    // Deleting an absent key leaves the mark as it was, so it causes no write.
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
    for (auto& [key, entry] : s_Entries) {
        Value value = std::visit([](auto& held) { return Value(held); }, entry);
        if (auto* text = value.As<std::string>())
            *text = ToStored(*text);
        // The largest float is about 3.4e38, so the clamp leaves finite values alone and only
        // touches the infinities.
        if (auto* number = value.As<double>())
            *number = std::clamp(*number, -1e39, 1e39); // JSON has no infinity: this reads as one
        entries.Add(ToStored(key), std::move(value));
    }
    std::string reason;
    if (!Files::WriteAtomic(s_File, Json::Write(entries), &reason)) {
        Log::Error("The preferences were not saved: " + reason);
        return false;
    }
    s_Changed = false;
    return true;
}

// Set is overloaded, so each of its kinds is picked by its signature and gets a name of its own.
void DescribePreferences()
{
    // LocalDB has the same entries, and writes each change at once. These reach the disk with Save, at a pause and at
    // the end.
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
