/*
 * Finds assets of the application package in one table, which the first lookup opens and Close
 * drops; a lookup after that opens it again from the data path of that moment. Load and LoadAsync
 * turn a path into a key and end in Find. UnloadUnused works on the list of all assets instead, so
 * it also reaches those that never came from the package.
 */
#include "engine/assets/builtin_store.h"

#include "engine/assets/asset_table.h"
#include "engine/assets/assets.h"
#include "engine/assets/sprite.h"
#include "engine/core/type.h"
#include "engine/device/application.h"

#include <optional>

namespace tessel {

namespace {

std::optional<AssetTable> s_Table;

AssetTable& Table()
{
    // Without a path, or when the package does not open, an empty table is kept, and the path is
    // not tried again until Close.
    if (!s_Table) {
        const std::string package = Application::GetDataPath();
        auto pack = package.empty() ? nullptr : PackFile::OpenPackage(package);
        s_Table = pack ? AssetTable(std::move(pack), true) : AssetTable();
    }
    return *s_Table;
}

bool IsUsed(const Asset& asset)
{
    if (auto* atlas = dynamic_cast<const SpriteAtlas*>(&asset)) // its sprites end with it
        for (const Value& sprite : atlas->GetSprites())
            if (sprite.To<Sprite*>() && sprite.To<Sprite*>()->Holders() > 2) // more than the atlas and this list
                return true;
    return asset.Holders() > 0;
}

} // namespace

Asset* BuiltinStore::Find(AssetKind kind, const std::string& key)
{
    return Table().Find(kind, key);
}

Asset* BuiltinStore::Load(AssetKind kind, const std::string& pathWithoutExtension)
{
    return Find(kind, AssetTable::KeyOf(pathWithoutExtension));
}

std::shared_ptr<Operation<Asset*>> BuiltinStore::LoadAsync(AssetKind kind, std::string pathWithoutExtension)
{
    return Assets::Later<Asset*>([kind, path = std::move(pathWithoutExtension)] { return Load(kind, path); });
}

void BuiltinStore::LoadAll(AssetKind kind)
{
    for (const std::string& path : Table().Paths())
        Find(kind, path);
}

void BuiltinStore::UnloadUnused()
{
    // Goes through a copy, since destroying one asset can end others: an atlas takes its sprites
    // with it, and Alive then skips those that come later.
    for (Asset* asset : std::vector<Asset*>(Asset::All().begin(), Asset::All().end()))
        if (asset->Alive() && !asset->BelongsToBundle() && !IsUsed(*asset))
            DestroyNow(asset);
}

void BuiltinStore::Close()
{
    s_Table.reset();
}

void DescribeBuiltinStore()
{
    Describe<BuiltinStore>("BuiltinStore")
        .Static(
            "Load", +[](const std::string& path) { return BuiltinStore::Load(AssetKind::Any, path); })
        .Static("Unload", &BuiltinStore::Unload)
        .Static("UnloadUnused", &BuiltinStore::UnloadUnused);
}

} // namespace tessel
