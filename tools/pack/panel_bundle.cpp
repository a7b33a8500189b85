#include "tools/pack/panel_bundle.h"

#include "engine/assets/pack_seal.h"
#include "engine/data/text.h"
#include "engine/lua/lua_state.h"
#include "tools/pack/asset_source.h"

#include <deque>
#include <filesystem>

std::string MakePanelBundle(const std::vector<const SourceFile*>& files)
{
    auto nameOf = [](const SourceFile* file) { return std::filesystem::path(file->m_Path).filename().string(); };
    std::set<std::string> names;
    for (const SourceFile* file : files)
        if (!names.insert(tessel::Lower(nameOf(file))).second)
            FailAt(file->m_Path, 0, "there is another " + nameOf(file) + ": names count without their folder");

    tessel::LuaState lua(tessel::Lua53());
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
                FailAt(file->m_Path, reference.m_Line, "there is no asset \"" + reference.m_Name + "\" in this bundle");
        const std::string& name = texts.emplace_back(nameOf(file));
        entries.push_back({asset.m_Kind, name, texts.emplace_back(std::move(asset.m_Bytes))});
    }
    return tessel::PackSeal::Write(std::move(entries));
}
