// The key of a label, and its one look-up in the scripts' string table.
#pragma once
#include "engine/core/value.h"

#include <optional>
#include <string>

namespace tessel {
class Component;
} // namespace tessel

tessel::Script LuaStringTable_Get(); // "StringTable.Get"; none while no scripts run, or when they have none

struct StringTableKey {
    // The text of the key, or of `authored` when there is no key. None when the label is to stay as it is: it was
    // localised before, there are no scripts yet, or they fail.
    std::optional<std::u16string> LookUp(const std::u16string& authored, bool blank = false);
    void MarkLocalized();
    // A text that code sets before the look-up takes its place. Without a key it is one itself.
    void ReplaceLookUp(const tessel::Component& label);
    const std::string& KeyString() const { return m_KeyString; }
    void SetKeyString(std::string key); // until the first show it replaces a text that was set

    std::string m_KeyString;
    bool m_HasBeenLocalized = false; // clones carry it: a ready text is no key
    bool m_HasOwnText = false;       // in place of the look-up; clones carry it
};
