// The parameters of a report. Scripts may give numbers and truth values, too: { level = 12 }.
// They are sent in the order of their first writing.
#pragma once
#include "engine/core/type.h"

#include <string>
#include <vector>

namespace QOVA {

struct TextMap : std::vector<std::pair<std::string, std::string>> {
    using vector::vector;
    std::string& operator[](const std::string& key); // adds an empty text when absent
    const_iterator find(const std::string& key) const;
    TextMap OrEmpty() const; // the adapter reads {} where it would read null

    bool m_IsNone = false; // a script gave nil: the adapter reads null
};
std::string WriteJson(const TextMap& texts);

// Texts by name for scripts, which fill it entry by entry: unlike a table it keeps their order.
struct ParamsDic {
    TextMap m_Texts;
};
void DescribeParamsDic();

} // namespace QOVA

template <>
inline constexpr tessel::Form tessel::kForm<QOVA::TextMap> = Word("table or StringMap");
template <>
struct tessel::Pass<QOVA::TextMap> {
    static bool Read(Stack& s, int i, QOVA::TextMap& to);
    static void Write(Stack& s, const QOVA::TextMap& value);
};
