// Maps with whole-number keys, plain and shared, for class tables: include this where one is described. Scripts see
// tables with those very numbers as keys; JSON, whose keys are texts, writes them in decimal: { "7": … }.
#pragma once
#include "engine/core/type.h"

#include <charconv>

namespace tessel {

namespace detail {
inline bool ReadKey(const Value& key, int32_t& to)
{
    if (const std::string* text = key.As<std::string>()) {
        const auto [end, error] = std::from_chars(text->data(), text->data() + text->size(), to);
        return error == std::errc() && end == text->data() + text->size();
    }
    ListStack one({key});
    return Pass<int32_t>::Read(one, 0, to);
}
} // namespace detail

template <class T>
struct Pass<std::map<int32_t, T>> {
    static bool Read(Stack& s, int i, std::map<int32_t, T>& to)
    {
        if (const auto* shared = detail::RecordAt<SharedMap<int32_t, T>>(s, i)) {
            to = shared->Items();
            return true;
        }
        to.clear();
        bool fits = true;
        auto take = [&](const Value& key, const Value& item) {
            int32_t number = 0;
            ListStack one({item});
            fits = fits && detail::ReadKey(key, number) && Pass<T>::Read(one, 0, to[number]);
        };
        const Value value = s.m_Do->ToValue(s, i);
        if (const Map* map = value.As<Map>())
            for (auto& [name, item] : map->Entries())
                take(name, item);
        else if (const Script* script = value.As<Script>(); script && (*script)->Kind() == ScriptKind::Table)
            (*script)->Each(take);
        else
            return value.IsNone();
        return fits;
    }

    static void Write(Stack& s, const std::map<int32_t, T>& value)
    {
        s.m_Do->NewTable(s, -1);
        for (auto& [key, item] : value) {
            Pass<T>::Write(s, item);
            if (s.m_Core && key != INT32_MIN) // a script machine: its items count from 1, and may lie anywhere
                s.m_Do->SetItem(s, key - 1);
            else
                s.m_Do->SetField(s, std::to_string(key));
        }
    }
};

} // namespace tessel
