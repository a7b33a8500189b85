// The resource manager's deferred work, and the two ways everything is let go.
#include "engine/assets/bundle.h"
#include "src/resource/group_loader.h"
#include "src/resource/local_loader.h"
#include "src/resource/log_step.h"
#include "src/resource/resource_manager.h"

#include <algorithm>
#include <functional>

bool ResourceManager::Init()
{
    if (!StartUp())
        return false;
    DoubtDownloads();
    PinShaders();
    return true;
}

void ResourceManager::Update(float deltaMs)
{
    LocalLoader::Instance()->Update();

    // The copies also own the loaders, so one that unregisters itself in its own Update lives
    // until the step is over. One registered meanwhile has its first Update in the next frame.
    m_SteppedLoaders = m_Loaders; // they come and go during the step
    for (auto& loader : m_SteppedLoaders)
        loader->Update();
    m_SteppedLoaders.clear();

    constexpr float kSaveTick = 2000;
    m_UsedTime += deltaMs;
    // The count starts again at zero even without a manifest. With frames of 16 ms, 125 of them
    // make exactly 2000, which is not over the tick yet, so the 126th offers the save.
    if (m_UsedTime > kSaveTick) {
        m_UsedTime = 0;
        if (IsReady())
            LocalManifest()->Save();
    }
    // At least one waiting bundle goes in a frame, even with s_AssetBundleNum at 0; with 3 it is
    // up to three. The rest waits, which spreads the cost of unloading.
    for (int unloaded = 0; !m_UnloadAbInfos.empty() && (unloaded == 0 || unloaded < ResourceConfig::s_AssetBundleNum);
         ++unloaded)
        UnloadOldest();
    ResRequest::DisposeDropped();
}

void ResourceManager::UnloadOldest()
{
    const UnloadAbInfo oldest = std::move(m_UnloadAbInfos.front());
    m_UnloadAbInfos.pop_front();
    LogStep("ab unload true ", oldest.abname);
    if (oldest.ab)
        oldest.ab->Unload(true);
}

void ResourceManager::DelAssetInfo(AssetInfo& record)
{
    auto found = m_Assets.find(record.m_Name);
    if (found != m_Assets.end() && found->second.get() == &record) // else a newer one has its place
        m_Assets.erase(found);
}

void ResourceManager::DelABInfo(ABInfo& record)
{
    // A bundle whose objects are to stay is unloaded at once and leaves them alive. Others only
    // join the queue, and until their turn comes SaveFromUnloading can give them back to a record.
    if (tessel::Bundle* ab = record.GetBundle(); ab && record.m_KeepsObjects)
        ab->Unload(false);
    else if (ab)
        m_UnloadAbInfos.push_back({record.m_Name, ab, record.m_IsReplaced});
    std::erase(m_SetAside, record.shared_from_this());
    auto found = m_ABs.find(record.m_Name);
    // A replaced record can share its name with a newer one, so the address decides.
    if (found != m_ABs.end() && found->second.get() == &record)
        m_ABs.erase(found);
}

void ResourceManager::DisposeAll()
{
    m_Caches.clear();
    m_Kept.clear();
    while (!m_UnloadAbInfos.empty())
        UnloadOldest();
    if (ResourceConfig::s_Profiler)
        return ResRequest::DisposeAll(); // records go as far as their counts reach zero
    ResRequest::DisposeDropped();

    // Waiting handles are answered only after the records are disposed, so their callbacks do not
    // run in the middle of the sweep.
    std::vector<AssetBack> waiting;
    auto dispose = [&](std::shared_ptr<ResourceInfo> record) {
        for (AssetBack& back : record->TakeBacks())
            waiting.push_back(std::move(back));
        record->Dispose();
    };
    // Dispose has to take the record out of the map, through DelAssetInfo; one that stayed would
    // keep this loop going for ever. The lambda's own shared_ptr keeps the record alive meanwhile.
    while (!m_Assets.empty())
        dispose(m_Assets.begin()->second);
    std::vector<std::shared_ptr<ABInfo>> bundles = m_SetAside;
    for (auto& [name, record] : m_ABs)
        if (!m_Shaders || !std::ranges::count(m_Shaders->Needs(), record.get()))
            bundles.push_back(record);
    const auto needs = [](auto& record) { return record->Needs().size(); };
    // If A needs B and C, and B needs C, the counts 2, 1 and 0 give the order A, B, C.
    std::ranges::stable_sort(bundles, std::greater(), needs); // a bundle goes before those that it needs
    for (auto& record : bundles)
        dispose(record);
    for (const AssetBack& back : waiting)
        End(back);
}

void ResourceManager::Dispose()
{
    if (IsDisposed())
        return;
    ASingleton::Dispose();
    m_Caches.clear();
    m_Shaders = {};
    m_Kept.clear();
    ResRequest::DisposeDropped(); // those of the scripts, whose machine has ended
    while (!m_UnloadAbInfos.empty())
        UnloadOldest();
    // Abandon must leave m_Assets alone, as this walks the map itself; it is cleared further down.
    for (auto& [name, record] : m_Assets) {
        LogWrapper::LogWarning("Loss Release Resource " + name);
        record->Abandon();
    }
    for (auto& [name, record] : m_ABs)
        m_SetAside.push_back(record);
    for (auto& record : m_SetAside) {
        LogWrapper::LogWarning("Lose Release Resource " + record->m_Name);
        record->Abandon();
    }
    m_Assets.clear();
    m_ABs.clear();
    m_SetAside.clear();
    m_Loaders.clear();
    m_OnLoadResource.Clear();
    m_OnLoadedResource.Clear();
}

void ResourceManager::UnregLoader(const GroupLoader* loader)
{
    std::erase_if(m_Loaders, [&](auto& other) { return other.get() == loader; });
}

void ResourceManager::SetLast(const GroupLoader* loader)
{
    // With A, B, C, D, setting B last gives A, C, D, B: the others keep their order. During a step
    // this counts from the next frame, as Update walks a copy.
    auto place = std::find_if(m_Loaders.begin(), m_Loaders.end(), [&](auto& other) { return other.get() == loader; });
    if (place != m_Loaders.end())
        std::rotate(place, place + 1, m_Loaders.end());
}

std::vector<std::string> ResourceManager::GetAssets() const
{
    std::vector<std::string> names;
    for (auto& [name, record] : m_Assets)
        names.push_back(name);
    return names;
}

std::vector<std::string> ResourceManager::GetABs() const
{
    std::vector<std::string> names;
    for (auto& [name, record] : m_ABs)
        names.push_back(name);
    // A replaced bundle can share its name with the new one, so a name may come twice.
    for (auto& record : m_SetAside)
        names.push_back(record->m_Name);
    return names;
}

std::map<int32_t, std::string> ResourceManager::GetResRequests() const
{
    if (!ResourceConfig::s_Profiler)
        LogWrapper::LogError("please turn on the Profiler switch in switch.lua");
    return ResRequest::GetResRequests();
}

void ResourceManager::AddAssetLoadTime(const std::string& path, int64_t milliseconds, bool isAsync)
{
    (isAsync ? m_AssetAsyncLoadTimes : m_AssetLoadTimes)[path].push_back(milliseconds);
}
