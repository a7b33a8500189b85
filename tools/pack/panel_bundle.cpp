/*
 * Builds one sealed bundle from a list of panel files. A first pass gathers the names, so that the
 * second can check references to files that stand later in the list. Scripts are checked in a
 * shared Lua 5.3 state and packed as they are; other files go through AssetSource, which yields
 * their kind, bytes and references.
 */
#include "tools/pack/panel_bundle.h"

#include "engine/assets/pack_seal.h"
#include "engine/data/text.h"
#include "engine/lua/lua_state.h"
#include "tools/pack/asset_source.h"
#include "tools/pack/complaint.h"

#include <deque>
#include <filesystem>
#include <map>

std::string MakePanelBundle(const std::vector<const SourceFile*>& files)
{
    auto nameOf = [](const SourceFile* file) { return std::filesystem::path(file->m_Path).filename().string(); };
    std::map<std::string, const SourceFile*> names;
    std::vector<std::string> known;
    // Names are compared in lower case: a/Icon.prefab and b/icon.prefab clash, and the later one
    // is refused.
    for (const SourceFile* file : files) {
        known.push_back(nameOf(file));
        if (auto [other, isNew] = names.emplace(tessel::Lower(known.back()), file); !isNew)
            FailAt(*file, 0,
                   "there is another " + known.back() + ", " + other->second->Title() +
                       ": names count without their folder");
    }

    tessel::LuaState lua(tessel::Lua53());
    // A deque leaves its strings in place when it grows. In a vector they could move, and the
    // entries would point at freed memory.
    std::deque<std::string> texts; // which the entries borrow
    std::vector<tessel::PackEntry> entries;
    for (const SourceFile* file : files) {
        if (tessel::Lower(file->m_Path).ends_with(".lua")) {
            CheckScript(lua, *file);
            // An asset's name loses its last suffix, and the runtime knows a script by ".lua".
            entries.push_back({tessel::AssetKind::Text, texts.emplace_back(nameOf(file) + ".txt"), file->m_Bytes});
            continue;
        }
        AssetSource asset(*file);
        for (const AssetReference& reference : asset.m_References)
            if (!names.contains(tessel::Lower(reference.m_Name)))
                FailAt(*file, reference.m_Line,
                       "there is no asset \"" + reference.m_Name + "\" in this bundle" +
                           FileHint(reference.m_Name, known));
        const std::string& name = texts.emplace_back(nameOf(file));
        entries.push_back({asset.m_Kind, name, texts.emplace_back(std::move(asset.m_Bytes))});
    }
    return tessel::PackSeal::Write(std::move(entries));
}
