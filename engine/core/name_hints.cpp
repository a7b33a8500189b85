/*
 * Builds the tail of an error message about an unknown name. Candidates pass cheap length tests
 * first, and only the survivors reach the edit distance. One limit serves both and shrinks with
 * each better match, so a long list gets cheaper as it goes. The listing of names is the fallback
 * when nothing is near.
 */
#include "engine/core/name_hints.h"

#include "engine/core/type.h"

#include <algorithm>
#include <numeric>

namespace tessel {

namespace {

constexpr size_t kMostListed = 12;

// As people remember a name: "m_Name" and "Name" are the same. Not much longer than `most`, which is too long already.
void MakePlain(std::string_view name, std::string& plain, size_t most = std::string::npos)
{
    // The prefix goes before the underscores do: "m_Title" must become "title", not "mtitle".
    if (name.starts_with("m_"))
        name.remove_prefix(2);
    plain.clear();
    // The limit counts kept letters, so a result of exactly `most` letters means "this long or
    // longer".
    for (size_t i = 0; i < name.size() && plain.size() < most; ++i)
        if (const char unit = name[i]; unit != '_' && unit != ' ')
            plain += char(unit >= 'A' && unit <= 'Z' ? unit - 'A' + 'a' : unit);
}

// Letters to add, drop, change or swap with their neighbour. There may be 50,000 names to compare: it gives up at
// `most`, leaves out what both have in common at their ends, and keeps its memory.
class Distance {
public:
    size_t operator()(std::string_view a, std::string_view b, size_t most)
    {
        for (; !a.empty() && !b.empty() && a.front() == b.front(); b.remove_prefix(1))
            a.remove_prefix(1);
        for (; !a.empty() && !b.empty() && a.back() == b.back(); b.remove_suffix(1))
            a.remove_suffix(1);
        for (auto* line : {&m_BeforeLast, &m_Last, &m_Now})
            line->resize(b.size() + 1);
        // The row for an empty `a`: reaching the first j letters of `b` takes j additions. The
        // first swap below makes it m_Last.
        std::iota(m_Now.begin(), m_Now.end(), 0);
        size_t least = 0;
        for (size_t i = 1; i <= a.size(); ++i) {
            // The two swaps move each row back by one and hand the oldest buffer to m_Now, where
            // every cell is overwritten.
            m_BeforeLast.swap(m_Last);
            m_Last.swap(m_Now);
            const size_t lastLeast = std::exchange(least, i);
            m_Now[0] = i;
            for (size_t j = 1; j <= b.size(); ++j) {
                size_t& now = m_Now[j];
                now = std::min({m_Last[j] + 1, m_Now[j - 1] + 1, m_Last[j - 1] + (a[i - 1] != b[j - 1])});
                if (i > 1 && j > 1 && a[i - 1] == b[j - 2] && a[i - 2] == b[j - 1])
                    now = std::min(now, m_BeforeLast[j - 2] + 1);
                least = std::min(least, now);
            }
            // One row at the limit is not enough to give up: a swap of neighbours reaches back two
            // rows and adds 1, so the row before must be at `most` - 1 or more too.
            if (least >= most && lastLeast + 1 >= most)
                return most;
        }
        return m_Now.back();
    }

private:
    std::vector<size_t> m_BeforeLast, m_Last, m_Now;
};

size_t MostSlips(size_t length)
{
    return length < 3 ? 0 : length < 6 ? 1 : length < 12 ? 2 : 3;
}

} // namespace

std::string DidYouMean(std::string_view wrong, const std::vector<std::string_view>& names)
{
    std::string asked, known;
    MakePlain(wrong, asked);
    // One more than is allowed, since all tests against it are strict. With "Ro" it is 1, so only
    // a name with the same plain form passes.
    size_t least = MostSlips(asked.size()) + 1;
    std::string_view nearest;
    Distance distance;
    for (const std::string_view name : names) {
        // Plain forms are never longer than the names, so a name too short here can be dropped
        // unconverted.
        if (name == wrong || asked.size() >= name.size() + least)
            continue;
        // A name cut off at this limit is refused by the next test, so the distance never sees
        // half a name.
        MakePlain(name, known, asked.size() + least);
        if (known.size() >= asked.size() + least || asked.size() >= known.size() + least)
            continue;
        // Of equally near names the first stays. After a match with 0 slips the length tests turn
        // down every later name.
        if (const size_t slips = distance(asked, known, least); slips < least) {
            least = slips;
            nearest = name;
        }
    }
    return nearest.empty() ? "" : "; did you mean \"" + std::string(nearest) + "\"?";
}

std::string DidYouMean(std::string_view wrong, const std::vector<std::string>& names)
{
    return DidYouMean(wrong, std::vector<std::string_view>(names.begin(), names.end()));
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
    // Own members come before inherited ones, so on a tie the hint names the most derived class's
    // member.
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
