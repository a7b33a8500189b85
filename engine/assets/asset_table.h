// The assets of one pack under their names, each made at its first use and shared from then on.
#pragma once
#include "engine/assets/pack_file.h"

namespace tessel {

class AssetTable {
public:
    AssetTable() = default;
    explicit AssetTable(std::shared_ptr<const PackFile> pack, bool isBuiltin = false);

    // Letter case does not count: names are asked for by their key.
    static std::string KeyOf(std::string_view name);

    // By full path or whole file name; a scene also by its file name alone, a built-in asset by its path without
    // extension. None when there is no such asset of this kind or its bytes are bad.
    Asset* Find(AssetKind kind, const std::string& key);
    bool Has(AssetKind kind, const std::string& key) const { return Place(kind, key) < m_Slots.size(); }

    static AssetTable* Making() { return s_Making; } // whose asset is being made right now, or none

    std::vector<Asset*> All();
    std::vector<std::string> Paths() const;                     // lower-case, in stored order
    void ListFiles(std::vector<std::string_view>& names) const; // without their folders, as they are written
    void Release(bool objectsToo); // the table is empty then; assets that stay belong to the engine

private:
    struct Slot {
        const PackEntry* m_Entry;
        Ref<Asset> m_Asset;
        bool m_Making = false;
    };
    size_t Place(AssetKind kind, const std::string& key) const; // of several, the one stored first
    Asset* Take(Slot& slot);
    inline static AssetTable* s_Making = nullptr;

    std::shared_ptr<const PackFile> m_Pack;
    std::vector<Slot> m_Slots;
    std::unordered_multimap<std::string, size_t> m_Index;
    bool m_IsBuiltin = false;
};

} // namespace tessel
