/*
 * Loads assets of the engine's own kinds, from loose files or out of bundles, and turns them into
 * what handles carry. Whichever way a load goes, the asset passes through the virtual GetObj, so
 * that a derived loader changes the result by overriding that alone. Loads out of a bundle end in
 * Deliver and then TellUnfit, which explains a handle that got nothing.
 */
#include "src/resource/loaders/asset_loader.h"

#include "engine/assets/data_asset.h"
#include "engine/core/log.h"
#include "src/base/log/log_wrapper.h"

using tessel::Asset, tessel::Routine, tessel::Value;

Routine AssetLoader::LoadAssetAsync(std::shared_ptr<AssetInfo> asset)
{
    auto loading = asset->LoadAssetAsync(m_Kind);
    co_await std::move(loading);
}

bool AssetLoader::LoadMem(ABInfo& ab, const AssetBack& back)
{
    Asset* asset = ab.GetAsset(m_Kind, back.m_Request->m_Name);
    if (asset)
        back.Deliver([&] { return GetObj(asset); });
    return asset != nullptr;
}

void AssetLoader::LoadAssetSyn(ABInfo& ab, const AssetBack& back)
{
    // A failed load reaches GetObj as none, so every override has to accept a null asset.
    back.Deliver([&] { return GetObj(ab.LoadAsset(m_Kind, back.m_Request->m_Name)); });
    TellUnfit(ab, back);
}

// The name is there: it was asked for as something else, or its file is damaged.
void AssetLoader::TellUnfit(ABInfo& ab, const AssetBack& back) const
{
    const std::string& asset = back.m_Request->m_Name;
    if (!ab.GetBundle() || !back.StillNeedsObj() || ab.GetAsset(m_Kind, asset))
        return; // one without a bundle has told why
    // If the enum is described to the engine, Mat reads as "LoadType.Mat"; otherwise the message
    // shows its number, 9.
    std::string kind = std::to_string(int(m_LoadType));
    if (const tessel::Type* kinds = tessel::TypeOf<LoadType>())
        for (auto& [name, value] : kinds->m_Constants)
            if (value.To<int>() == int(m_LoadType))
                kind = "LoadType." + name;
    tessel::Log::Once(tessel::LogKind::Warning, "\"" + asset + "\" cannot be loaded as " + kind);
}

Routine AssetLoader::LoadAssetAsync(std::shared_ptr<ABInfo> ab, AssetBack back)
{
    // Copied before the wait: a script may write into m_Name meanwhile, and the lookup afterwards
    // must use the name that was loaded.
    const std::string name = back.m_Request->m_Name;
    auto loading = ab->LoadAssetAsync(m_Kind, name);
    co_await std::move(loading);
    if (back.IsWanted())
        back.Deliver([&] { return GetObj(ab->GetAsset(m_Kind, name)); });
    TellUnfit(*ab, back);
    if (m_LoadType == LoadType::Mat && back.StillNeedsObj())
        LogWrapper::LogError("[res] MaterialLoader LoadAssetAsync null " + name);
}

Value TextLoader::GetObj(Asset* asset)
{
    // The cast gives null for no asset as well as for one of another class; both end as an empty
    // value.
    auto* text = dynamic_cast<tessel::TextAsset*>(asset);
    return text ? Value(text->Bytes()) : Value();
}

std::string TextLoader::GetUTF8String(std::string_view buffer)
{
    if (buffer.size() > 3 && buffer.starts_with("\xef\xbb\xbf")) {
        LogWrapper::LogDebug("文本资源[] 有BOM头！！");
        buffer.remove_prefix(3);
    }
    return std::string(buffer);
}
