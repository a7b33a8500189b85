/*
 * Looks up the assets of one pack by name and makes them on demand. The constructor gives each
 * entry a slot and several keys in m_Index; Find picks a slot through Place and lets Take make the
 * asset or return the one already there. Slots point to entries of the pack, so m_Pack has to be
 * held as long as they are.
 */
#include "engine/assets/asset_table.h"

#include "engine/assets/assets.h"
#include "engine/core/log.h"
#include "engine/data/text.h"

namespace tessel {

namespace {
std::string_view FileName(std::string_view path)
{
    // Without a slash, rfind gives npos and adding 1 wraps to 0, which leaves the whole path.
    return path.substr(path.rfind('/') + 1);
}
std::string_view Bare(std::string_view name)
{
    const size_t dot = name.rfind('.');
    // A dot in a folder's name is no extension: "a.b/c" stays as it is.
    return dot == std::string_view::npos || dot < name.rfind('/') + 1 ? name : name.substr(0, dot);
}
} // namespace

std::string AssetTable::KeyOf(std::string_view name)
{
    return Lower(name);
}

AssetTable::AssetTable(std::shared_ptr<const PackFile> pack, bool isBuiltin)
    : m_Pack(std::move(pack)), m_IsBuiltin(isBuiltin)
{
    for (const PackEntry& entry : m_Pack->Entries()) {
        if (entry.m_Kind == AssetKind::Any) // a plain file
            continue;
        const std::string path = KeyOf(entry.m_Name);
        // A scene "Maps/Town.scene" gets the keys "maps/town.scene", "town.scene" and "town". They
        // are views into path, and the index stores copies.
        std::vector<std::string_view> keys{path, FileName(path)};
        if (entry.m_Kind == AssetKind::Scene)
            keys.push_back(Bare(FileName(path)));
        if (isBuiltin)
            keys.push_back(Bare(path));
        // The slot is added after its keys, so the current size is already its index.
        for (std::string_view key : keys)
            m_Index.emplace(key, m_Slots.size());
        m_Slots.push_back({&entry, nullptr});
    }
}

size_t AssetTable::Place(AssetKind kind, const std::string& key) const
{
    size_t first = m_Slots.size();
    auto [from, to] = m_Index.equal_range(key);
    // The multimap promises no useful order among equal keys, so the smallest index is searched
    // for. The size of m_Slots stands for no match.
    for (; from != to; ++from)
        if (kind == AssetKind::Any || m_Slots[from->second].m_Entry->m_Kind == kind)
            first = std::min(first, from->second);
    return first;
}

Asset* AssetTable::Find(AssetKind kind, const std::string& key)
{
    const size_t place = Place(kind, key);
    return place < m_Slots.size() ? Take(m_Slots[place]) : nullptr;
}

Asset* AssetTable::Take(Slot& slot)
{
    if (slot.m_Asset)
        return slot.m_Asset.Get();
    const std::string name(slot.m_Entry->m_Name);
    // Making an asset may ask for others. Coming back to a slot still being made means a circle,
    // which ends here with an error and no asset.
    if (std::exchange(slot.m_Making, true)) {
        Log::Error("Asset \"" + name + "\": it needs itself");
        return nullptr;
    }
    // Puts back the previous table when the scope ends, since making an asset may lead into
    // another table and back.
    struct Outer {
        AssetTable* m_Table;
        ~Outer() { s_Making = m_Table; }
    } const outer{std::exchange(s_Making, this)};
    // If this yields nothing the slot stays empty, and the next request tries again.
    slot.m_Asset = Assets::Make(slot.m_Entry->m_Kind, std::string(Bare(FileName(name))), slot.m_Entry->m_Bytes);
    slot.m_Making = false;
    if (slot.m_Asset)
        slot.m_Asset->SetBelongsToBundle(!m_IsBuiltin);
    return slot.m_Asset.Get();
}

// Makes whatever has not been made yet and leaves out what fails.
std::vector<Asset*> AssetTable::All()
{
    std::vector<Asset*> all;
    for (Slot& slot : m_Slots)
        if (Asset* asset = Take(slot))
            all.push_back(asset);
    return all;
}

std::vector<std::string> AssetTable::Paths() const
{
    std::vector<std::string> paths;
    for (const Slot& slot : m_Slots)
        paths.push_back(KeyOf(slot.m_Entry->m_Name));
    return paths;
}

void AssetTable::ListFiles(std::vector<std::string_view>& names) const
{
    // The views borrow the names of the entries and are not copies.
    for (const Slot& slot : m_Slots)
        names.push_back(FileName(slot.m_Entry->m_Name));
}

void AssetTable::Release(bool objectsToo)
{
    // The table is emptied first, so a lookup during the destruction finds nothing here; the old
    // content, pack included, lives until the end of the function.
    const AssetTable old = std::exchange(*this, AssetTable());
    for (const Slot& slot : old.m_Slots) {
        if (objectsToo)
            DestroyNow(slot.m_Asset.Get(), true);
        else if (slot.m_Asset)
            slot.m_Asset->SetBelongsToBundle(false);
    }
}

} // namespace tessel
