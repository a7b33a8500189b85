/*
 * Decides for each sprite whether it comes from a file of its own or from an atlas. AtlasOf asks
 * the manifest; an empty answer sends the request on to the AssetLoader base, any other has the
 * atlas fetched and DeliverFrom pick the part out of it.
 */
#include "src/resource/loaders/sprite_loader.h"

#include "engine/assets/sprite.h"
#include "engine/data/text.h"
#include "src/resource/resource_manager.h"

#include <algorithm>

namespace {

// Also empty while the resource manager is absent or not ready, so sprites asked for that early
// take the path of a plain file.
std::string AtlasOf(const AssetBack& back) // empty: it is in none
{
    const ResourceManager* resources = ResourceManager::Instance();
    return resources && resources->IsReady() ? resources->LocalManifest()->GetAtlasOf(back.m_Request->m_Name) : "";
}

// True also when the atlas is there but has no such part; nothing is delivered then.
bool DeliverFrom(const ABInfo::SpriteMap* atlas, const AssetBack& back) // false without an atlas
{
    if (!atlas)
        return false;
    const std::string wanted = tessel::Lower(back.m_Request->m_Name); // as the manifest found it
    // Part names keep their own case in the map, so both sides are lowered and the search runs
    // through the entries one by one.
    const auto part = std::ranges::find_if(*atlas, [&](auto& entry) { return tessel::Lower(entry.first) == wanted; });
    if (part != atlas->end())
        back.Deliver([&] { return part->second.Get(); });
    return true;
}

} // namespace

bool SpriteLoader::LoadMem(ABInfo& ab, const AssetBack& back)
{
    const std::string atlas = AtlasOf(back);
    return atlas.empty() ? AssetLoader::LoadMem(ab, back) : DeliverFrom(ab.GetAtlas(atlas), back);
}

void SpriteLoader::LoadAssetSyn(ABInfo& ab, const AssetBack& back)
{
    const std::string atlas = AtlasOf(back);
    if (atlas.empty())
        AssetLoader::LoadAssetSyn(ab, back);
    else
        DeliverFrom(ab.LoadAtlas(atlas), back);
}

tessel::Routine SpriteLoader::LoadAssetAsync(std::shared_ptr<ABInfo> ab, AssetBack back)
{
    const std::string atlas = AtlasOf(back);
    auto loading = atlas.empty() ? AssetLoader::LoadAssetAsync(ab, back) : ab->LoadAtlasAsync(atlas);
    co_await std::move(loading);
    // The request may have been dropped during the wait. Without an atlas the base routine was
    // given back itself, so nothing is left to do here.
    if (!atlas.empty() && back.IsWanted())
        DeliverFrom(ab->GetAtlas(atlas), back);
}
