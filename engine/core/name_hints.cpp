#include "engine/core/name_hints.h"

#include "engine/core/type.h"

#include <algorithm>
#include <numeric>

namespace tessel {

namespace {

constexpr size_t kMostListed = 12;

// As people remember a name: "m_Name" and "Name" are the same.
std::string Plain(std::string_view name)
{
    if (name.starts_with("m_"))
        name.remove_prefix(2);
    std::string plain;
    for (const char unit : name)
        if (unit != '_' && unit != ' ')
            plain += char(unit >= 'A' && unit <= 'Z' ? unit - 'A' + 'a' : unit);
    return plain;
}

// Letters to add, drop, change or swap with their neighbour.
size_t Distance(std::string_view a, std::string_view b)
{
    std::vector<size_t> beforeLast, last, now(b.size() + 1);
    std::iota(now.begin(), now.end(), 0);
    for (size_t i = 1; i <= a.size(); ++i) {
        beforeLast = std::exchange(last, now);
        now[0] = i;
        for (size_t j = 1; j <= b.size(); ++j) {
            now[j] = std::min({last[j] + 1, now[j - 1] + 1, last[j - 1] + (a[i - 1] != b[j - 1])});
            if (i > 1 && j > 1 && a[i - 1] == b[j - 2] && a[i - 2] == b[j - 1])
                now[j] = std::min(now[j], beforeLast[j - 2] + 1);
        }
    }
    return now.back();
}

size_t MostSlips(size_t length)
{
    return length < 3 ? 0 : length < 6 ? 1 : length < 12 ? 2 : 3;
}

} // namespace

std::string DidYouMean(std::string_view wrong, const std::vector<std::string>& names)
{
    const std::string asked = Plain(wrong);
    size_t least = MostSlips(asked.size()) + 1;
    const std::string* nearest = nullptr;
    for (const std::string& name : names) {
        const std::string known = Plain(name);
        if (name == wrong || known.size() >= asked.size() + least || asked.size() >= known.size() + least)
            continue;
        if (const size_t distance = Distance(asked, known); distance < least) {
            least = distance;
            nearest = &name;
        }
    }
    return nearest ? "; did you mean \"" + *nearest + "\"?" : "";
}

std::string WhatThereIs(std::string_view wrong, const std::vector<std::string>& names)
{
    std::string text = DidYouMean(wrong, names);
    if (!text.empty() || names.size() > kMostListed)
        return text;
    for (const std::string& name : names)
        text += (text.empty() ? "; there are \"" : ", \"") + name + "\"";
    return text.empty() ? "; there are none" : text;
}

std::string MemberHint(const Type& type, std::string_view wrong)
{
    std::vector<std::string> names;
    for (const Type* at = &type; at; at = at->Base()) {
        for (const auto& field : at->m_Fields)
            names.push_back(field->m_Name);
        for (const auto& procedure : at->m_Procedures)
            if (!procedure->m_Name.starts_with("__"))
                names.push_back(procedure->m_Name);
        for (const auto& constant : at->m_Constants)
            names.push_back(constant.first);
    }
    return DidYouMean(wrong, names);
}

} // namespace tessel
