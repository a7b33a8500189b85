#include "src/resource/resource_manager.h"

#include "engine/assets/bundle.h"
#include "engine/core/log.h"
#include "engine/lua/lua_state.h"
#include "src/resource/loaders/asset_loader_mgr.h"
#include "src/resource/local_loader.h"
#include "src/resource/log_step.h"

#include <algorithm>

using tessel::Bundle, tessel::Routine;
using State = ABInfo::State;

namespace {

void Fire(const ResourceManager::OnLoadResource& event, const ResRequestPtr& request)
{
    event.Each([&](auto& handler) {
        try {
            handler(request);
        } catch (...) {
            tessel::Log::CurrentException("a callback of the load of " + request->m_Name);
        }
    });
}

} // namespace

LocalLoader& ResourceManager::Queue()
{
    LocalLoader* queue = LocalLoader::Instance();
    queue->ReportTo(*this);
    return *queue;
}

ILoadQueueOwner::BundleFile ResourceManager::FileOfBundle(const std::string& abname)
{
    bool isStream = false;
    return {GetEntryFilePath(abname, isStream, false), GetOffset(abname)};
}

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

ResRequestPtr ResourceManager::SyncLoadAsset(const std::string& name, LoadType loadType)
{
    return Load(name, loadType, false, nullptr);
}

ResRequestPtr ResourceManager::AsyncLoadAsset(const std::string& name, LoadType loadType)
{
    LogStep("AsyncLoadAsset start ", name);
    return Load(name, loadType, true, nullptr);
}

Routine ResourceManager::SyncLoadAsset(std::string name, LoadType loadType, ResRequestPtr request)
{
    if (!Load(name, loadType, false, request))
        End(request);
    co_return;
}

Routine ResourceManager::AsyncLoadAsset(std::string name, LoadType loadType, ResRequestPtr request)
{
    if (!Load(name, loadType, true, request))
        End(request);
    co_await request;
}

ResRequestPtr ResourceManager::Load(const std::string& asked, LoadType loadType, bool isAsync, ResRequestPtr request)
{
    const std::string name = PrepareName(asked, loadType);
    const bool isCueSheet = loadType == LoadType::CueSheetAudio; // its player reads the files itself
    const bool isInBundle = !isCueSheet && !GetABPath(name).empty();
    const bool isLoose = isCueSheet || !GetResourcePath(name).empty();
    if ((!isInBundle && !isLoose) || !AssetLoaderMgr::GetLoader(loadType)) {
        LogWrapper::LogError("can not find asset :" + name);
        return nullptr;
    }
    if (!request)
        request = std::make_shared<ResRequest>();
    if (isInBundle && (ResourceConfig::s_PUBLIC || !isLoose))
        LoadFromAB(request, name, loadType, isAsync);
    else
        LoadFromResource(request, name, loadType, isAsync);
    return request;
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

void ResourceManager::Begin(const ResRequestPtr& request)
{
    if (ResourceConfig::s_LoaderLogSwitch)
        LogStep("Load Resource Begin: ", request->GetPath());
    Fire(m_OnLoadResource, request);
}

void ResourceManager::End(const ResRequestPtr& request)
{
    if (!request->CheckNotNull())
        return;
    request->SetReady();
    if (ResourceConfig::s_LoaderLogSwitch)
        LogStep("Load Resource End: ", request->GetPath());
    Fire(m_OnLoadedResource, request);
}

void ResourceManager::onLoadAsset(const AssetBack& back)
{
    if (back.IsWanted())
        End(back.m_Request);
}

void ResourceManager::LoadFromResource(const ResRequestPtr& request, const std::string& name, LoadType loadType,
                                       bool isAsync)
{
    auto& slot = m_Assets[name];
    if (!slot)
        slot = std::make_shared<AssetInfo>(name, loadType, *this);
    const std::shared_ptr<AssetInfo> record = slot;
    request->SetAsset(name, loadType, record);
    const AssetBack back(request);
    Begin(request);
    if (!back.IsWanted())
        return; // a callback disposed it, or uses it for another load
    record->AddBack(back);
    if (isAsync && !record->AssetObjIsValid() && AssetLoaderMgr::GetLoader(loadType)->CanLoadAsync())
        return Queue().LoadAsset(record);
    if (!record->AssetObjIsValid())
        LocalLoader::LoadAssetSync(*record);
    OnLoadAssetInfo(record);
}

void ResourceManager::OnLoadAssetInfo(const std::shared_ptr<AssetInfo>& record)
{
    while (auto back = record->TakeFirstBack()) {
        IAssetLoader* loader = AssetLoaderMgr::GetLoader(back->m_Request->m_LoadType);
        back->m_Request->Deliver([&] { return loader->GetAsset(*record); });
        onLoadAsset(*back);
    }
}

void ResourceManager::LoadFromAB(const ResRequestPtr& request, const std::string& name, LoadType loadType, bool isAsync)
{
    LogStep("LoadFromAB start ", name);
    const std::shared_ptr<ABInfo> record = LoadAB(GetABPath(name));
    request->SetABInfo(name, loadType, record);
    const AssetBack back(request);
    Begin(request);
    if (!back.IsWanted())
        return; // a callback disposed it, or uses it for another load
    if (isAsync) {
        OpenAsync(*record);
        record->AddBack(back);
        if (std::ranges::none_of(m_WaitingABs, [&](auto& waiting) { return waiting.lock() == record; }))
            HandleBacks(record);
        return;
    }
    OpenNow(*record);
    LocalLoader::LoadAssetFromABSync(*record, back);
    onLoadAsset(back);
    HandleWaiting(); // others may have waited for what was opened here
}

std::shared_ptr<ABInfo> ResourceManager::LoadAB(const std::string& abname)
{
    LogStep("LoadABEx start ", abname);
    auto& slot = m_ABs[abname];
    if (slot)
        return slot;
    auto meta = LocalManifest()->GeFileMetaByName(abname);
    const auto record = slot = std::make_shared<ABInfo>(abname, !meta || meta->IsAB(), *this);
    if (!record->m_IsAB) // nobody opens it, and finds out
        LocalManifest()->DelDamaged(abname);
    std::vector<std::shared_ptr<ABInfo>> depends;
    for (const std::string& depend : LocalManifest()->GetDepend(abname))
        depends.push_back(LoadAB(depend));
    record->SetDepends(depends);
    return record;
}

bool ResourceManager::CheckDownloaded(const std::string& abname) const
{
    const bool isThere = IsLoadedAb(abname);
    LogStep("LoadABEx############ ", abname + (isThere ? " True" : " False"));
    if (!isThere)
        LogWrapper::LogError("Resources not downloaded!", abname);
    return isThere;
}

void ResourceManager::OpenAsync(const ABInfo& record)
{
    for (ABInfo* needed : record.Needs()) {
        if (needed->GetState() != State::Closed || !CheckDownloaded(needed->m_Name) || !needed->m_IsAB)
            continue;
        LogStep("ResourceManager::LoadAssetBundle ", needed->m_Name);
        if (!SaveFromUnloading(*needed))
            Queue().LoadAssetBundle(m_ABs.at(needed->m_Name));
    }
}

void ResourceManager::OpenNow(const ABInfo& record)
{
    for (ABInfo* needed : record.Needs()) {
        if (needed->GetState() == State::Open)
            continue;
        CheckDownloaded(needed->m_Name); // the file is tried either way
        if (needed->m_IsAB && !SaveFromUnloading(*needed))
            SetOpened(needed->m_Name, Queue().LoadAssetBundleSync(needed->m_Name));
    }
}

bool ResourceManager::SaveFromUnloading(ABInfo& record)
{
    const auto queued = std::ranges::find(m_UnloadAbInfos, record.m_Name, &UnloadAbInfo::abname);
    if (queued == m_UnloadAbInfos.end())
        return false;
    record.SetOpened(queued->ab.Get());
    m_UnloadAbInfos.erase(queued);
    return record.GetState() == State::Open;
}

void ResourceManager::SetOpened(const std::string& abname, Bundle* ab)
{
    LogStep(ab ? "LoadAssetBundleFinish " : "LoadAssetBundleFailed ", abname);
    if (ab)
        ab->SetLanguage(LocalManifest()->GetLanguage(abname));
    if (auto found = m_ABs.find(abname); found != m_ABs.end())
        found->second->SetOpened(ab);
    else if (ab) // its last user let go meanwhile
        m_UnloadAbInfos.push_back({abname, ab});
    if (!ab)
        LocalManifest()->DelDamaged(abname);
}

void ResourceManager::OnLoadAB(const std::string& abname, Bundle* ab)
{
    SetOpened(abname, ab);
    HandleWaiting();
}

void ResourceManager::HandleWaiting()
{
    for (auto& waiting : std::exchange(m_WaitingABs, {}))
        if (auto record = waiting.lock())
            HandleBacks(record);
}

void ResourceManager::HandleBacks(const std::shared_ptr<ABInfo>& record)
{
    if (std::ranges::any_of(record->Needs(), [](ABInfo* needed) { return needed->GetState() == State::Opening; }))
        m_WaitingABs.push_back(record);
    else
        Queue().LoadAssetFromAB(record);
}

void ResourceManager::CacheAB(const std::string& abname)
{
    if (m_Caches.contains(abname))
        return;
    const std::shared_ptr<ABInfo> record = LoadAB(abname);
    m_Caches.emplace(abname, Use<ABInfo>(record));
    OpenNow(*record);
    HandleWaiting();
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
