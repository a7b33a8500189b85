/*
 * Connects stored bytes, names and delayed work to the rest of the engine. RegisterAssets installs
 * the makers, the lookups that templates and scenes use, and the frame hooks; LetGo undoes the
 * makers and lookups when the engine stops, so they have to be registered again for another run.
 * Operations queued by Enlist wait in s_Pending until FinishDue finds their frame reached.
 */
#include "engine/assets/assets.h"

#include "engine/assets/asset_table.h"
#include "engine/assets/builtin_store.h"
#include "engine/assets/bundle.h"
#include "engine/assets/data_asset.h"
#include "engine/assets/passing_assets.h"
#include "engine/assets/register.h"
#include "engine/assets/sprite.h"
#include "engine/core/log.h"
#include "engine/core/name_hints.h"
#include "engine/scene/engine.h"
#include "engine/scene/frame.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "engine/scene/time.h"

#include <filesystem>
#include <map>
#include <vector>

namespace tessel {

namespace {

std::map<AssetKind, Assets::Maker> s_Makers;

struct Pending {
    int m_DueFrame;
    std::shared_ptr<AsyncOp> m_Operation;
};
std::vector<Pending> s_Pending;

void FinishDue()
{
    // Due operations are moved out before any of them runs, because their work may enlist new ones
    // and so change s_Pending.
    std::vector<Pending> due;
    std::erase_if(s_Pending, [&](Pending& pending) {
        if (pending.m_DueFrame > Time::Frame())
            return false;
        due.push_back(std::move(pending));
        return true;
    });
    // The list itself holds one reference, so a count above 1 means that somebody else still wants
    // the result.
    for (auto& [frame, operation] : due)
        if (operation.use_count() > 1)
            operation->FinishNow();
}

// Searches the table whose asset is being made, then the open bundles, then the built-in store. If
// the first has the name but cannot make the asset, the result is none and the search does not go
// on to a namesake elsewhere.
Asset* FindAsset(const std::string& name)
{
    const std::string key = AssetTable::KeyOf(name);
    // The same name may stand in several bundles: what an asset refers to lies beside it first.
    if (AssetTable* own = AssetTable::Making(); own && own->Has(AssetKind::Any, key))
        return own->Find(AssetKind::Any, key);
    if (Asset* asset = Bundle::FindInOpen(AssetKind::Any, key))
        return asset;
    return BuiltinStore::Find(AssetKind::Any, key);
}

Object* FindPart(const std::string& name, const std::string& part)
{
    Asset* asset = FindAsset(name);
    if (part.empty())
        return asset;
    // With a part given, an atlas returns that sprite and any other asset gives none. If no asset
    // is found, a promise is returned under the bare file name: "ui/icons.atlas" is promised as
    // "icons".
    if (auto* atlas = dynamic_cast<SpriteAtlas*>(asset))
        return atlas->Get(part);
    return asset ? nullptr : SpriteAtlas::Promise(std::filesystem::path(name).stem(), part);
}

std::string HintAtAsset(const std::string& name, const std::string& part)
{
    // If the atlas is there, the part must be what was misspelt, so the hint comes from its
    // sprites; otherwise it comes from the file names in the open bundles.
    if (const auto* atlas = part.empty() ? nullptr : dynamic_cast<SpriteAtlas*>(FindAsset(name)))
        return atlas->HintAt(part);
    return DidYouMean(name, Bundle::FilesInOpen());
}

// Unlike FindAsset, this prefers a built-in scene to one of the same name in a bundle.
Template* FindScene(const std::string& name)
{
    const std::string key = AssetTable::KeyOf(name);
    Asset* scene = BuiltinStore::Find(AssetKind::Scene, key);
    return dynamic_cast<Template*>(scene ? scene : Bundle::FindInOpen(AssetKind::Scene, key));
}

void LetGo()
{
    s_Pending.clear();
    Bundle::UnloadAll();
    BuiltinStore::Close();
    // Destroys the assets that are left after the bundles and the store are closed. The loop walks
    // over a copy, since the set may change as assets go.
    for (Asset* asset : std::vector<Asset*>(Asset::All().begin(), Asset::All().end()))
        DestroyNow(asset, true);
    Template::s_FindAsset = nullptr;
    Template::s_HintAtAsset = nullptr;
    Scenes::s_Source = nullptr;
    SpriteAtlas::s_OnNeeded.Clear();
    s_Makers.clear();
}

} // namespace

void Assets::SetMaker(AssetKind kind, Maker maker)
{
    // A later maker for the same kind replaces the earlier one.
    s_Makers[kind] = maker;
}

Asset* Assets::Make(AssetKind kind, const std::string& name, std::string_view bytes)
{
    auto maker = s_Makers.find(kind);
    if (maker != s_Makers.end())
        return maker->second(name, bytes);
    Log::Error("Asset \"" + name + "\": nothing here reads the kind " + std::to_string(static_cast<int>(kind)));
    return nullptr;
}

void Assets::Enlist(std::shared_ptr<AsyncOp> operation)
{
    // Enlisted in frame 10 with a delay of 2, an operation is due in frame 13; without a delay, in
    // frame 11.
    s_Pending.push_back({Time::Frame() + 1 + s_DelayFrames, std::move(operation)});
}

void RegisterAssets()
{
    DescribeDataAssets();
    DescribeTextures();
    DescribeBuiltinStore();
    // A scene is stored like a template, so both kinds share a maker. The lambda captures nothing,
    // which lets it convert to the plain function pointer that Maker is.
    auto makeTemplate = [](const std::string& name, std::string_view bytes) -> Asset* {
        return Template::FromText(name, bytes);
    };
    Assets::SetMaker(AssetKind::Template, makeTemplate);
    Assets::SetMaker(AssetKind::Scene, makeTemplate);
    Template::s_FindAsset = FindPart;
    Template::s_HintAtAsset = HintAtAsset;
    Scenes::s_Source = FindScene;
    Frame::Hook(Frame::HandOver, FinishDue);
    Frame::Hook(Frame::Destruction, PassingAssets::EndUnheld);
    Engine::AtStop(LetGo);
}

} // namespace tessel
