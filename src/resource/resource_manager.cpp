#include "src/resource/resource_manager.h"

#include "engine/assets/bundle.h"
#include "engine/lua/lua_state.h"
#include "src/resource/loaders/asset_loader_mgr.h"

using tessel::Bundle;

std::string ResourceManager::PrepareName(const std::string& asked, LoadType loadType) const
{
    std::string name = asked;
    if (ResourceConfig::s_LodLevel != LodLevel::normal) {
        auto& others = ResourceConfig::s_LodLevel == LodLevel::high ? m_HighReses : m_LowReses;
        if (auto other = others.find(asked); other != others.end())
            name = other->second;
    }
    if (loadType == LoadType::Unknown)
        LogWrapper::LogWarning("Unknown loadtype Error");
    if (name.find_first_of("/\\") != std::string::npos)
        LogWrapper::LogError("Load Asset only support name, but got path :" + name);
    return name;
}

void ResourceManager::LoadLods(tessel::LuaState& lua)
{
    m_HighReses.clear();
    m_LowReses.clear();
    const auto require = lua.Global("require").To<tessel::Script>();
    const auto table = require ? require->Invoke<tessel::Script>("cfg_lod") : nullptr;
    if (!table)
        return;
    table->Each([&](const tessel::Value&, const tessel::Value& entry) {
        auto row = entry.To<tessel::Script>();
        auto text = [&](const char* field) {
            const tessel::Value value = row ? row->Get(field) : nullptr;
            return value.As<std::string>() ? *value.As<std::string>() : "";
        };
        const std::string normal = text("normal");
        if (m_HighReses.contains(normal))
            return LogWrapper::LogError("dumplicate res " + normal + " in cfg_lod");
        auto put = [&](auto& names, const std::string& other) { names[normal] = other.empty() ? normal : other; };
        if (!normal.empty()) {
            put(m_HighReses, text("high"));
            put(m_LowReses, text("low"));
        }
    });
}

std::string ResourceManager::LoadAsset(const std::string& asked, LoadType loadType, bool bDontSetAndroidStreamingPath)
{
    const std::string name = PrepareName(asked, loadType);
    const IAssetLoader* loader = AssetLoaderMgr::GetLoader(loadType);
    LogWrapper::LogAssert(loader && loader->CanLoadAsync(), "Can Only SyncLoad " + name);
    const std::string loose = GetResourcePath(name);
    if (bool isStream = false; !GetABPath(name).empty() && (ResourceConfig::s_PUBLIC || loose.empty()))
        return GetFilePath(name, isStream, bDontSetAndroidStreamingPath);
    const bool isOptional =
        loadType == LoadType::CueSheetAudio && name.ends_with(".awb"); // not every sheet has a wave bank
    if (loose.empty() && !isOptional)
        LogWrapper::LogError("can not find asset :" + name);
    return loose;
}

void ResourceManager::CacheAB(const std::string& abname)
{
    if (m_Caches.contains(abname))
        return;
    const std::shared_ptr<ABInfo> record = LoadAB(abname);
    m_Caches.emplace(abname, Use<ABInfo>(record));
    OpenNow(*record);
}

tessel::Asset* ResourceManager::LoadABAsset(const std::string& abname, const std::string& assetName)
{
    auto pinned = m_Caches.find(abname);
    if (pinned == m_Caches.end()) {
        LogWrapper::LogError("LoadABAsset m_Caches.ContainsKey cant find " + abname);
        return nullptr;
    }
    Bundle* ab = pinned->second->GetBundle();
    return ab ? ab->Load(tessel::AssetKind::Any, assetName) : nullptr;
}

void ResourceManager::DiposeAB(const std::string& abname)
{
    const auto pin = m_Caches.extract(abname); // the bundle is closed with its last use, which may be this one
    if (!pin)
        return;
    m_Unpinned.insert(abname);
    for (const ABInfo* needed : pin.mapped()->Needs())
        if (needed->m_Name != abname)
            m_Kept.try_emplace(needed->m_Name, m_ABs.at(needed->m_Name));
}

bool ResourceManager::IsLoaded(const std::string& name)
{
    return IsReady() && (!GetResourcePath(name).empty() || IsLoadedAb(GetABPath(name)));
}

bool ResourceManager::IsLoadedAb(const std::string& abname) const
{
    auto meta = IsReady() ? LocalManifest()->GeFileMetaByName(abname) : nullptr;
    return meta && ((ResourceConfig::s_UseStreamAssets && IsInStreamAssets(meta->LongNameCompose())) ||
                    LocalManifest()->IsLoadedAb(abname));
}

Bundle* ResourceManager::GetLoadedAB(const std::string& abname) const
{
    auto found = m_ABs.find(abname);
    return found == m_ABs.end() ? nullptr : found->second->GetBundle();
}
