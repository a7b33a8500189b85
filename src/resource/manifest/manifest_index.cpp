/*
 * Builds the tables of a manifest in one go: names first, then the links between entries in both
 * directions, then sprites. Entries are known by their position in the shared entry list, which
 * links and name tables store in place of pointers. Names and sprites are kept as views, so the
 * texts behind them must live as long as the tables. Links that would send a recursive load round
 * in a ring or too deep are cut before the backward table is made, so both directions agree.
 */
#include "src/resource/manifest/manifest_index.h"

#include "engine/data/text.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/settings/localization.h"

#include <algorithm>
#include <stdexcept>

using Links = std::vector<std::pair<uint32_t, uint32_t>>;

// Sorts the links by their first entry by counting. With 3 entries and the links 0-2, 2-1, 0-1,
// m_Begins becomes 0, 2, 2, 3 and m_To becomes 2, 1, 1: entry 0 has 2 and 1, entry 1 has none,
// entry 2 has 1. Both ends are positions, and the first must be below `entries`, since nothing
// checks it here.
EntryLinks::EntryLinks(size_t entries, const Links& links) : m_Begins(entries + 1), m_To(links.size())
{
    // Counted one place further on, so that the sums below turn the counts into beginnings, with
    // the total at the end.
    for (auto& [from, to] : links)
        ++m_Begins[from + 1];
    for (size_t i = 1; i <= entries; ++i)
        m_Begins[i] += m_Begins[i - 1];
    // A copy, since filling moves each beginning forward and m_Begins must stay as it is for Of().
    std::vector<uint32_t> next(m_Begins);
    for (auto& [from, to] : links)
        m_To[next[from]++] = to;
}

size_t EntryLinks::CountNotEmpty() const
{
    size_t count = 0;
    // An entry is empty when its list begins where the next one does. Links made by default have
    // no beginnings at all and count as 0.
    for (size_t i = 1; i < m_Begins.size(); ++i)
        count += m_Begins[i] != m_Begins[i - 1];
    return count;
}

namespace {

constexpr uint32_t kLongestChain = 1000; // loading one goes down it by recursion

// The links that close a ring or make a chain too long, found by walking down from every entry; without recursion,
// since here a chain may be as long as the list.
Links FindBad(const EntryLinks& depends, size_t entries)
{
    // Open entries are those on the path being walked, so a link to one of them closes a ring.
    // That covers an entry that needs itself.
    enum : char { New, Open, Done };
    std::vector<char> state(entries, New);
    std::vector<uint32_t> below(entries); // the longest chain that begins there
    struct Step {
        uint32_t entry;
        size_t next;
    };
    std::vector<Step> path;
    Links bad;
    for (uint32_t root = 0; root < entries; ++root) {
        if (state[root] == New && !depends.Of(root).empty())
            path.push_back({root, 0});
        while (!path.empty()) {
            // Both refer into the path, so they must not be used once push_back has run. `next` is
            // kept in the step, which lets the walk go on where it stopped when the entry comes up
            // again.
            auto& [entry, next] = path.back();
            state[entry] = Open;
            const auto needs = depends.Of(entry);
            if (next == needs.size()) {
                // All that is needed has been walked by now, so the lengths are final. In a chain
                // of 1002 entries the last has 0 below it and the second has 1000, so the link
                // from the first to the second is cut and the first begins again at 0. Entries
                // still open are passed over, because their links were noted as rings already.
                for (uint32_t to : needs)
                    if (below[to] == kLongestChain)
                        bad.emplace_back(entry, to);
                    else if (state[to] == Done)
                        below[entry] = std::max(below[entry], below[to] + 1);
                state[entry] = Done;
                path.pop_back();
            } else if (const uint32_t to = needs[next++]; state[to] == Open) {
                bad.emplace_back(entry, to);
            } else if (state[to] == New) {
                path.push_back({to, 0});
            }
        }
    }
    return bad;
}

} // namespace

// The names are indexed while `args` is still whole; the links and atlases are moved out of it
// afterwards.
ManifestIndex::ManifestIndex(ABManifestArgs args) : m_Entries(args.entries)
{
    IndexNames(args);
    Link(std::move(args.depends));
    m_Atlas.reserve(args.totalPng);
    for (auto& atlas : args.atlas) {
        atlas.name = tessel::Lower(atlas.name);
        // The number stored is the place that the atlas takes when it is moved in below. One
        // without sprites is not kept, and no sprite refers to it. A sprite repeated within one
        // atlas throws too.
        for (std::string_view sprite : atlas.sprites)
            if (!m_Atlas.emplace(sprite, m_Atlases.size()).second)
                throw std::runtime_error("the sprite " + std::string(sprite) + " is in two atlases");
        if (!atlas.sprites.empty())
            m_Atlases.push_back(std::move(atlas));
    }
}

void ManifestIndex::IndexNames(const ABManifestArgs& args)
{
    auto& metas = m_Entries->m_FileMetas;
    auto offers = [&](const std::string& language) {
        return std::find(args.curLanguages.begin(), args.curLanguages.end(), language) != args.curLanguages.end();
    };
    // When the language in use is not among those offered, the first offered one decides, so that
    // list must not be empty.
    const std::string current =
        offers(Localization::s_CurLanguage) ? Localization::s_CurLanguage : Localization::Spoken(args.curLanguages[0]);
    m_FileMetaNames.reserve(metas.size());
    m_Name2path.reserve(args.name2pathn);
    for (uint32_t i = 0; i < metas.size(); ++i) {
        if (!m_FileMetaNames.emplace(metas[i].LongNameCompose().Name, i).second)
            LogWrapper::LogError("duplicate file " + metas[i].Name());
        const std::string& language = args.languages[metas[i].m_LanguageType];
        if (language != current && language != Localization::s_DevelopLanguage)
            continue;
        metas[i].EachFile([&](std::string_view file) {
            // A file of the current language replaces one of the development language, whichever
            // comes first in the list. Between two entries of the current language the later one
            // wins.
            if (auto [place, isNew] = m_Name2path.emplace(file, i); !isNew && language == current)
                place->second = i;
        });
    }
}

// The links are positions in the entry list, used without a check.
void ManifestIndex::Link(Links depends)
{
    auto& metas = m_Entries->m_FileMetas;
    // The shader bundle is always open, so nobody counts as needing it.
    std::erase_if(depends, [&](auto& link) {
        return metas[link.second].LongNameCompose().Name == ResourceConfig::s_ShaderABName;
    });
    m_Depends = EntryLinks(metas.size(), depends);
    if (Links bad = FindBad(m_Depends, metas.size()); !bad.empty()) {
        auto& [from, to] = bad[0];
        LogWrapper::LogError("Dependencies in the manifest form rings or endless chains; " +
                             std::to_string(bad.size()) + " of them were dropped, the first from " +
                             metas[from].Name() + " to " + metas[to].Name());
        // Sorted for the binary search, and only after the log has named the first link that was
        // found. A link that is listed twice goes with all its copies.
        std::sort(bad.begin(), bad.end());
        std::erase_if(depends, [&](auto& link) { return std::binary_search(bad.begin(), bad.end(), link); });
        m_Depends = EntryLinks(metas.size(), depends);
    }
    // Made from the links that are left. Entries are passed in rising order, so the list of those
    // that need an entry rises too.
    Links backwards;
    backwards.reserve(depends.size());
    for (uint32_t i = 0; i < metas.size(); ++i)
        for (uint32_t needed : m_Depends.Of(i))
            backwards.emplace_back(needed, i);
    m_Dependrs = EntryLinks(metas.size(), backwards);
}
