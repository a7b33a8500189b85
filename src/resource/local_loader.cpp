#include "src/resource/local_loader.h"

#include "engine/assets/bundle.h"
#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "src/base/tasks/task_manager.h"
#include "src/resource/loaders/asset_loader_mgr.h"
#include "src/resource/log_step.h"

#include <algorithm>

using tessel::Bundle, tessel::Routine;

namespace {

IAssetLoader& LoaderOf(LoadType loadType)
{
    return *AssetLoaderMgr::GetLoader(loadType);
}

// Without a bundle that it needs an asset would come with holes, and stay so in memory after that bundle has arrived.
bool CanBeWhole(const ABInfo& ab, const AssetBack& back)
{
    return !LoaderOf(back.m_Request->m_LoadType).UsesOtherBundles() || ab.HasAllItNeeds();
}

void NoteTime(LocalLoader::LoadTimes& times, const std::string& abname, int64_t begin)
{
    if (ResourceConfig::s_SpeedStatistics)
        times[abname].push_back((tessel::Clock::Nanoseconds() - begin) / 1'000'000);
}

} // namespace

void LocalLoader::Dispose()
{
    ASingleton::Dispose();
    m_Reses.clear();
    m_ABs.clear();
    m_CreateABs.clear();
}

void LocalLoader::LoadAsset(const std::shared_ptr<AssetInfo>& asset)
{
    if (!std::exchange(asset->m_IsQueued, true))
        m_Reses.push_back(Use<AssetInfo>(asset));
}

void LocalLoader::LoadAssetBundle(const std::shared_ptr<ABInfo>& ab)
{
    ab->BeginOpening();
    m_Reses.push_back(std::weak_ptr(ab));
}

bool LocalLoader::IsAnswering(const ABInfo& ab) const
{
    return std::ranges::any_of(m_ABs, [&](const Answering& answering) { return &*answering.m_AB == &ab; });
}

void LocalLoader::LoadAssetFromAB(const std::shared_ptr<ABInfo>& ab)
{
    if (IsAnswering(*ab))
        return; // whoever answers this chain goes on until it is empty
    m_ABs.push_back({Use<ABInfo>(ab)});
    // What memory holds costs no turn.
    while (auto back = ab->TakeFirstBack()) {
        LoaderOf(back->m_Request->m_LoadType).LoadMem(*ab, *back->m_Request);
        if (back->StillNeedsObj() && CanBeWhole(*ab, *back)) {
            ab->PutBack(std::move(*back));
            return;
        }
        m_Owner->onLoadAsset(*back);
    }
    Finish(ab);
}

void LocalLoader::LoadAssetSync(AssetInfo& asset)
{
    LoaderOf(asset.m_LoadType).LoadAssetSyn(asset);
    LogStep("LoadAssetSync ", asset.m_Name);
}

Bundle* LocalLoader::LoadAssetBundleSync(const std::string& abname)
{
    if (auto inFlight = m_CreateABs.extract(abname))
        return inFlight.mapped()->Result();
    const int64_t begin = tessel::Clock::Nanoseconds();
    const auto file = m_Owner->FileOfBundle(abname);
    Bundle* ab = Bundle::Open(file.m_Path, 0, file.m_Offset);
    NoteTime(m_ABLoadTimes, abname, begin);
    LogStep("LoadAssetBundleSync ", abname);
    return ab;
}

void LocalLoader::LoadAssetFromABSync(ABInfo& ab, const AssetBack& back)
{
    IAssetLoader& loader = LoaderOf(back.m_Request->m_LoadType);
    loader.LoadMem(ab, *back.m_Request);
    if (back.StillNeedsObj() && CanBeWhole(ab, back))
        loader.LoadAssetSyn(ab, *back.m_Request);
}

std::optional<LocalLoader::Queued> LocalLoader::TakeNewest()
{
    while (!m_Reses.empty()) {
        Queued newest = std::move(m_Reses.back());
        m_Reses.pop_back();
        auto* bundle = std::get_if<std::weak_ptr<ABInfo>>(&newest);
        auto ab = bundle ? bundle->lock() : nullptr;
        if (!bundle || (ab && ab->GetState() == ABInfo::State::Opening && !m_CreateABs.contains(ab->m_Name)))
            return newest;
    }
    return std::nullopt;
}

void LocalLoader::Update()
{
    m_Loadn = 0;
    if (m_SyncLoadNum > 0)
        StepAtOnce();
    else
        for (Answering& begun : m_ABs) // while there was a number; now a routine goes on with them
            if (begun.m_Mode == LoadMode::Sync)
                begun.m_Mode = LoadMode::None;
    const auto idle = std::count_if(m_ABs.begin(), m_ABs.end(), [](auto& ab) { return ab.m_Mode == LoadMode::None; });
    if (m_Reses.size() + idle > m_SyncLoadNum)
        StartAsync();
}

void LocalLoader::StepAtOnce()
{
    if (auto newest = TakeNewest()) {
        if (auto* asset = std::get_if<Use<AssetInfo>>(&*newest)) {
            if (!(*asset)->AssetObjIsValid())
                LoadAssetSync(**asset);
            (*asset)->m_IsQueued = false;
            m_Owner->OnLoadAssetInfo(asset->Record());
        } else {
            const std::string abname = std::get<std::weak_ptr<ABInfo>>(*newest).lock()->m_Name;
            LogStep("LoadABSyn ", abname);
            m_Owner->OnLoadAB(abname, LoadAssetBundleSync(abname));
        }
        return;
    }
    auto next = std::find_if(m_ABs.begin(), m_ABs.end(), [](auto& ab) { return ab.m_Mode == LoadMode::Sync; });
    if (next == m_ABs.end())
        next = std::find_if(m_ABs.begin(), m_ABs.end(), [](auto& ab) { return ab.m_Mode == LoadMode::None; });
    if (next == m_ABs.end())
        return;
    next->m_Mode = LoadMode::Sync;
    AnswerOne(std::shared_ptr(next->m_AB.Record()));
}

void LocalLoader::AnswerOne(const std::shared_ptr<ABInfo>& ab)
{
    if (auto back = ab->TakeFirstBack()) {
        LoadAssetFromABSync(*ab, *back);
        m_Owner->onLoadAsset(*back);
    }
    if (!ab->HasBacks())
        Finish(ab);
}

void LocalLoader::StartAsync()
{
    TaskManager* tasks = TaskManager::Instance();
    if (!tasks)
        return; // it comes with the boot scene
    auto start = [&](Routine routine) { tasks->StartTask(std::move(routine)); };
    if (auto newest = TakeNewest()) {
        if (auto* asset = std::get_if<Use<AssetInfo>>(&*newest))
            start(LoadAsync(std::move(*asset)));
        else
            start(OpenAsync(std::get<std::weak_ptr<ABInfo>>(*newest).lock()->m_Name));
        return;
    }
    for (Answering& next : m_ABs)
        if (next.m_Mode == LoadMode::None) {
            next.m_Mode = LoadMode::Async;
            start(AnswerAsync(next.m_AB.Record()));
            return;
        }
}

Routine LocalLoader::OpenAsync(std::string abname)
{
    const int64_t begin = tessel::Clock::Nanoseconds();
    const auto file = m_Owner->FileOfBundle(abname);
    auto opening = Bundle::OpenAsync(file.m_Path, 0, file.m_Offset);
    m_CreateABs[abname] = opening;
    co_await opening;
    auto found = m_CreateABs.find(abname);
    if (found == m_CreateABs.end() || found->second != opening)
        co_return; // somebody could not wait, and took the bundle
    m_CreateABs.erase(found);
    NoteTime(m_ABAsyncLoadTimes, abname, begin);
    m_Owner->OnLoadAB(abname, opening->Result());
}

Routine LocalLoader::LoadAsync(Use<AssetInfo> asset)
{
    try {
        if (!asset->AssetObjIsValid()) {
            auto loading = LoaderOf(asset->m_LoadType).LoadAssetAsync(asset.Record());
            co_await std::move(loading);
        }
    } catch (...) {
        tessel::Log::CurrentException("loading " + asset->m_Name);
    }
    asset->m_IsQueued = false;
    m_Owner->OnLoadAssetInfo(asset.Record());
}

Routine LocalLoader::AnswerAsync(std::shared_ptr<ABInfo> ab)
{
    while (auto back = ab->TakeFirstBack()) {
        try {
            IAssetLoader& loader = LoaderOf(back->m_Request->m_LoadType);
            loader.LoadMem(*ab, *back->m_Request);
            if (back->StillNeedsObj() && CanBeWhole(*ab, *back)) {
                auto loading = loader.LoadAssetAsync(ab, *back);
                co_await std::move(loading);
            }
        } catch (...) {
            tessel::Log::CurrentException("loading " + back->m_Request->m_Name);
        }
        m_Owner->onLoadAsset(*back);
    }
    Finish(ab);
}

void LocalLoader::Finish(const std::shared_ptr<ABInfo>& ab)
{
    std::erase_if(m_ABs, [&](auto& answering) { return answering.m_AB.Record() == ab; });
}
