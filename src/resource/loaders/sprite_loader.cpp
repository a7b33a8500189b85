#include "src/resource/loaders/sprite_loader.h"

#include "engine/assets/sprite.h"
#include "engine/data/text.h"
#include "src/resource/resource_manager.h"

namespace {

std::string AtlasOf(const ResRequest& request) // empty: it is in none
{
    const ResourceManager* resources = ResourceManager::Instance();
    return resources && resources->IsReady() ? resources->LocalManifest()->GetAtlasOf(request.m_Name) : "";
}

void DeliverFrom(const ABInfo::SpriteMap* atlas, ResRequest& request)
{
    if (!atlas)
        return;
    const std::string wanted = tessel::Lower(request.m_Name); // as the manifest found it
    for (const auto& part : *atlas)
        if (tessel::Lower(part.first) == wanted)
            return request.Deliver([&] { return part.second.Get(); });
}

} // namespace

void SpriteLoader::LoadMem(ABInfo& ab, ResRequest& request)
{
    const std::string atlas = AtlasOf(request);
    atlas.empty() ? AssetLoader::LoadMem(ab, request) : DeliverFrom(ab.GetAtlas(atlas), request);
}

void SpriteLoader::LoadAssetSyn(ABInfo& ab, ResRequest& request)
{
    const std::string atlas = AtlasOf(request);
    atlas.empty() ? AssetLoader::LoadAssetSyn(ab, request) : DeliverFrom(ab.LoadAtlas(atlas), request);
}

tessel::Routine SpriteLoader::LoadAssetAsync(std::shared_ptr<ABInfo> ab, AssetBack back)
{
    const std::string atlas = AtlasOf(*back.m_Request);
    auto loading = atlas.empty() ? AssetLoader::LoadAssetAsync(ab, back) : ab->LoadAtlasAsync(atlas);
    co_await std::move(loading);
    if (!atlas.empty() && back.IsWanted())
        DeliverFrom(ab->GetAtlas(atlas), *back.m_Request);
}
