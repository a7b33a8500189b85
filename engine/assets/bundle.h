// A file of assets. Whoever opens one unloads it; until then the bundle owns what was loaded from it.
//
// Nothing here throws: what cannot be opened or loaded is none, with an error entry.
#pragma once
#include "engine/assets/asset_table.h"
#include "engine/core/operation.h"

namespace tessel {

class Bundle : public Object {
public:
    // An ordinary file, or one inside an application package ("jar:file://…"). `checksum`: the CRC-32 of the bundle, 0
    // for no check; `offset`: where it begins in the file. An open bundle is not opened again.
    static Bundle* Open(const std::string& path, uint32_t checksum = 0, uint64_t offset = 0);
    static std::shared_ptr<Operation<Bundle*>> OpenAsync(std::string path, uint32_t checksum = 0, uint64_t offset = 0,
                                                         std::string language = "");

    // Of one language, or empty for all. The same names may stand in bundles of several languages.
    void SetLanguage(std::string language) { m_Language = std::move(language); }

    // By full path or whole file name, in any letter case; twice gives the same asset. What it refers to is found in
    // its own bundle, else in the open ones, those of its language first.
    Asset* Load(AssetKind kind, const std::string& name) { return m_Assets.Find(kind, AssetTable::KeyOf(name)); }
    bool Has(AssetKind kind, const std::string& name) const { return m_Assets.Has(kind, AssetTable::KeyOf(name)); }
    std::shared_ptr<Operation<Asset*>> LoadAsync(AssetKind kind, std::string name);
    std::vector<Asset*> LoadAll() { return m_Assets.All(); } // in stored order, without those whose bytes are bad
    std::shared_ptr<Operation<std::vector<Ref<Asset>>>> LoadAllAsync();
    std::vector<std::string> GetAssetNames() const { return m_Assets.Paths(); } // lower-case full paths in stored order

    void Unload(bool objectsToo); // false: assets that were loaded stay

    // Newer ones take their places: these bundles themselves still find assets in each other, all others only what
    // no newer one has. Their files may be opened once more.
    static void SetAside(const std::vector<Bundle*>& bundles);

    static std::vector<std::string> OpenNames();        // paths, oldest first
    static std::vector<std::string_view> FilesInOpen(); // the assets of all open ones, without their folders

    // For the engine: for the asset that is being made, or else for a script, whose own language goes first.
    static Asset* FindInOpen(AssetKind kind, const std::string& key);
    static void UnloadAll();

protected:
    void OnDying() override;

private:
    explicit Bundle(std::string path, std::shared_ptr<const PackFile> pack);

    AssetTable m_Assets;
    std::string m_Language;
    int m_Aside = 0; // the same for all that were set aside together; 0: it was not
};

} // namespace tessel
