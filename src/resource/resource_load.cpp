// The way of a load, from the name to the handle that is ready.
#include "engine/assets/bundle.h"
#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "src/base/tasks/task_manager.h"
#include "src/resource/loaders/asset_loader_mgr.h"
#include "src/resource/local_loader.h"
#include "src/resource/log_step.h"
#include "src/resource/resource_manager.h"

#include <algorithm>

using tessel::Bundle, tessel::Routine;
using State = ABInfo::State;

namespace {

// Each handler runs inside its own try, so one that throws costs a log entry, and neither the
// remaining handlers nor the load itself are cut short.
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

// There is no test for null here: Load turns away a type without a loader before a handle gets as
// far as a back.
IAssetLoader& LoaderOf(const AssetBack& back)
{
    return *AssetLoaderMgr::GetLoader(back.m_Request->m_LoadType);
}

// Without a bundle that it needs an asset would come with holes, and stay so in memory after that bundle has arrived.
bool CanBeWhole(const ABInfo& ab, const AssetBack& back)
{
    return !LoaderOf(back).UsesOtherBundles() || ab.HasAllItNeeds();
}

bool IsOpening(const ABInfo* ab)
{
    return ab->GetState() == State::Opening;
}

} // namespace

ResRequestPtr ResourceManager::SyncLoadAsset(const std::string& name, LoadType loadType)
{
    return Load(name, loadType, false, nullptr);
}

ResRequestPtr ResourceManager::AsyncLoadAsset(const std::string& name, LoadType loadType)
{
    LogStep("AsyncLoadAsset start ", name);
    return Load(name, loadType, true, nullptr);
}

// The name is taken by value because this is a coroutine: its frame keeps its own copy, while a
// reference could outlive the caller's string. When Load finds nothing and returns null, the
// handle is still passed to End, since no load will do that for it.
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

// Picks one of two ways for a name and returns null if neither has it. A handle that was passed in
// is reused, so a script can wait on one that it made itself.
ResRequestPtr ResourceManager::Load(const std::string& asked, LoadType loadType, bool isAsync, ResRequestPtr request)
{
    const std::string name = PrepareName(asked, loadType);
    const bool isCueSheet = loadType == LoadType::CueSheetAudio; // its player reads the files itself
    const bool isInBundle = !isCueSheet && !GetABPath(name).empty();
    const bool isLoose = isCueSheet || !GetResourcePath(name).empty();
    if ((!isInBundle && !isLoose) || !AssetLoaderMgr::GetLoader(loadType)) {
        TellMissing(name, loadType);
        return nullptr;
    }
    if (!request)
        request = std::make_shared<ResRequest>();
    // A name may be in both places. With s_PUBLIC the bundle wins, without it the loose resource
    // does; a name that is only in a bundle goes there either way. Cue sheets count as loose and
    // not as bundled, so they take the second branch.
    if (isInBundle && (ResourceConfig::s_PUBLIC || !isLoose))
        LoadFromAB(request, name, loadType, isAsync);
    else
        LoadFromResource(request, name, loadType, isAsync);
    return request;
}

// Runs foreign callbacks before anything is loaded. They may dispose the handle or start another
// load with it, so both callers must ask IsWanted right afterwards.
void ResourceManager::Begin(const AssetBack& back)
{
    LoaderOf(back).OnAsked(back);
    if (ResourceConfig::s_LoaderLogSwitch)
        LogStep("Load Resource Begin: ", back.m_Request->GetPath());
    Fire(m_OnLoadResource, back.m_Request);
}

// The handle becomes ready before the event fires, so listeners see it in its final state. One
// that fails CheckNotNull neither becomes ready nor is announced.
void ResourceManager::End(const ResRequestPtr& request)
{
    if (!request->CheckNotNull())
        return;
    request->SetReady();
    if (ResourceConfig::s_LoaderLogSwitch)
        LogStep("Load Resource End: ", request->GetPath());
    Fire(m_OnLoadedResource, request);
}

// A back whose handle was disposed or went to another load must not mark that handle as ready, so
// it is dropped in silence.
void ResourceManager::End(const AssetBack& back)
{
    if (back.IsWanted())
        End(back.m_Request);
}

// Starts the routine that serves the waiting handles of a record. The flag goes up first because
// the routine may run to its end within StartRoutine; if the flag is down again afterwards, the
// finished routine is not stored.
template <class Record>
void ResourceManager::LoadOverFrames(const std::shared_ptr<Record>& record)
{
    record->m_IsLoading = true;
    TaskManager* tasks = TaskManager::Instance(); // none once the client ends
    const auto load = tasks ? tasks->StartRoutine(LoadForBacks(record)) : nullptr;
    if (record->m_IsLoading) // else it had nothing to wait for
        record->m_Load = load;
}

// ---- loose resources

void ResourceManager::LoadFromResource(const ResRequestPtr& request, const std::string& name, LoadType loadType,
                                       bool isAsync)
{
    auto& slot = m_Assets[name];
    if (!slot)
        slot = std::make_shared<AssetInfo>(name, loadType, *this);
    // A pointer of its own rather than the slot: the callbacks in Begin may load other things and
    // so change m_Assets.
    const std::shared_ptr<AssetInfo> record = slot;
    request->SetAsset(name, loadType, record);
    const AssetBack back(request);
    Begin(back);
    if (!back.IsWanted())
        return; // a callback disposed it, or uses it for another load
    record->AddBack(back);
    // An asset that is already there, or a loader that cannot work over frames, makes even an
    // async request end within this call. If a routine is already under way, the back just added
    // waits for it instead of starting a second one.
    if (isAsync && !record->AssetObjIsValid() && LoaderOf(back).CanLoadAsync()) {
        if (!record->m_IsLoading)
            LoadOverFrames(record);
        return;
    }
    if (!record->AssetObjIsValid())
        LoadNow(*record);
    // This answers all who wait for the asset, including earlier async requests. Their routine
    // later finds the asset valid and loads nothing.
    Answer(*record);
}

void ResourceManager::LoadNow(AssetInfo& asset)
{
    AssetLoaderMgr::GetLoader(asset.m_LoadType)->LoadAssetSyn(asset);
    LogStep("LoadAssetSync ", asset.m_Name);
}

// Asks for the first back anew in each round instead of walking a list, because End runs callbacks
// that may add requests for the same asset or dispose waiting ones.
void ResourceManager::Answer(AssetInfo& asset)
{
    while (const auto back = asset.FirstBack()) {
        back->Deliver([&] { return LoaderOf(*back).GetAsset(asset); });
        End(*back);
    }
}

Routine ResourceManager::LoadForBacks(std::shared_ptr<AssetInfo> asset)
{
    LocalLoader& queue = *LocalLoader::Instance();
    const auto step = queue.Await(queue.NewLoad());
    co_await step;
    try {
        // The state is looked at again after the wait: a sync request may have loaded the asset in
        // the meantime, or nobody may want it any more.
        if (asset->AssetObjIsValid() || !asset->FirstBack()) {
            // somebody could not wait
        } else if (step->m_Mode == LoadMode::Sync) {
            LoadNow(*asset);
        } else {
            auto loading = AssetLoaderMgr::GetLoader(asset->m_LoadType)->LoadAssetAsync(asset);
            co_await std::move(loading);
        }
    } catch (...) {
        tessel::Log::CurrentException("loading " + asset->m_Name);
    }
    // Reached after an exception too, so the handles of a failed load are answered as well and do
    // not wait forever.
    asset->EndLoad();
    Answer(*asset);
}

// ---- bundles

void ResourceManager::LoadFromAB(const ResRequestPtr& request, const std::string& name, LoadType loadType, bool isAsync)
{
    LogStep("LoadFromAB start ", name);
    const std::shared_ptr<ABInfo> record = LoadAB(GetABPath(name));
    request->SetABInfo(name, loadType, record);
    const AssetBack back(request);
    Begin(back);
    if (!back.IsWanted())
        return; // a callback disposed it, or uses it for another load
    // The sync way never joins the backs of the record. Memory is asked first, and if the asset
    // cannot be whole, nothing is loaded, yet the handle still ends.
    if (!isAsync) {
        OpenNow(*record);
        if (!LoaderOf(back).LoadMem(*record, back) && CanBeWhole(*record, back))
            LoaderOf(back).LoadAssetSyn(*record, back);
        return End(back);
    }
    OpenOverFrames(*record);
    record->AddBack(back);
    // If a routine runs already, perhaps started by OpenOverFrames just above, it will come to the
    // new back. Otherwise the flag goes up before FirstToLoad, whose callbacks may ask for this
    // bundle again and must not start a routine of their own.
    if (std::exchange(record->m_IsLoading, true))
        return;
    // A routine is needed only if something is still opening or an asset has to be read. Otherwise
    // FirstToLoad has answered all backs from memory and the handle is ready on return.
    if (std::ranges::any_of(record->Needs(), IsOpening) || FirstToLoad(*record))
        LoadOverFrames(record);
    else
        record->m_IsLoading = false;
}

// Makes or finds the record of a bundle and, through itself, those of its needs; no file is opened
// yet.
std::shared_ptr<ABInfo> ResourceManager::LoadAB(const std::string& abname)
{
    LogStep("LoadABEx start ", abname);
    auto& slot = m_ABs[abname];
    if (slot)
        return slot;
    auto meta = LocalManifest()->GeFileMetaByName(abname);
    // The record enters m_ABs before its needs are followed, which ends circles: if a needs b and
    // b needs a, the inner call for a finds the slot filled and returns it. An entry without meta
    // counts as a bundle.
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

void ResourceManager::OpenOverFrames(const ABInfo& record)
{
    for (ABInfo* needed : record.Needs()) {
        // SaveFromUnloading stands last because it changes things: it takes the bundle out of the
        // unload queue, which must not happen for a record that the earlier tests skip.
        if (needed->GetState() != State::Closed || !CheckDownloaded(needed->m_Name) || !needed->m_IsAB ||
            needed->m_IsLoading || SaveFromUnloading(*needed))
            continue;
        LogStep("ResourceManager::LoadAssetBundle ", needed->m_Name);
        // The state must be set before the routine starts, since LoadForBacks opens the file only
        // for a record that is Opening.
        needed->SetOpening();
        LoadOverFrames(m_ABs.at(needed->m_Name));
    }
}

// Unlike OpenOverFrames this also takes records that are Opening, and finishes them on the spot.
// Their routines notice it by the changed state.
void ResourceManager::OpenNow(const ABInfo& record)
{
    for (ABInfo* needed : record.Needs()) {
        if (needed->GetState() == State::Open)
            continue;
        CheckDownloaded(needed->m_Name); // the file is tried either way
        if (needed->m_IsAB && !SaveFromUnloading(*needed))
            FinishOpening(*needed);
    }
}

// Takes a bundle back from the unload queue, which spares opening its file again. Replaced entries
// are passed over, as they belong to an outdated file. The result is the state reached, so the
// caller still turns to the file if the record did not become Open.
bool ResourceManager::SaveFromUnloading(ABInfo& record)
{
    const auto queued = std::ranges::find_if(
        m_UnloadAbInfos, [&](const auto& entry) { return entry.abname == record.m_Name && !entry.isReplaced; });
    if (queued == m_UnloadAbInfos.end())
        return false;
    record.SetOpened(queued->ab.Get());
    m_UnloadAbInfos.erase(queued);
    return record.GetState() == State::Open;
}

void ResourceManager::BeginOpening(ABInfo& ab)
{
    bool isStream = false;
    ab.m_Opening = Bundle::OpenAsync(GetEntryFilePath(ab.m_Name, isStream, false), 0, GetOffset(ab.m_Name),
                                     LocalManifest()->GetLanguage(ab.m_Name));
}

void ResourceManager::FinishOpening(ABInfo& ab)
{
    // Without an opening under way, one is begun and finished while the caller waits, and its time
    // is noted as Sync. An async opening is noted by LoadForBacks instead.
    if (!ab.m_Opening) {
        const int64_t begin = tessel::Clock::Nanoseconds();
        BeginOpening(ab);
        ab.m_Opening->FinishNow();
        LocalLoader::Instance()->NoteOpening(ab.m_Name, begin, LoadMode::Sync);
    }
    Bundle* bundle = ab.m_Opening->Result();
    LogStep(bundle ? "LoadAssetBundleFinish " : "LoadAssetBundleFailed ", ab.m_Name);
    ab.SetOpened(bundle);
    if (!bundle)
        LocalManifest()->DelDamaged(ab.m_Name);
}

// Answers what memory can answer, which costs no turn, until one has to be loaded.
std::optional<AssetBack> ResourceManager::FirstToLoad(ABInfo& ab)
{
    // With A in memory, B not and C in memory, A is ended, B is returned, and C has its turn at
    // the next call. Backs whose loader throws or whose asset cannot be whole are ended too, so
    // they do not hold up those behind them.
    while (auto back = ab.FirstBack()) {
        try {
            if (!LoaderOf(*back).LoadMem(ab, *back) && CanBeWhole(ab, *back))
                return back;
        } catch (...) {
            tessel::Log::CurrentException("loading " + back->m_Request->m_Name);
        }
        End(*back);
    }
    return std::nullopt;
}

Routine ResourceManager::LoadForBacks(std::shared_ptr<ABInfo> ab)
{
    LocalLoader& queue = *LocalLoader::Instance();
    // One number serves for the opening and the assets, so the queue sees both waits as the same
    // load.
    const uint32_t load = queue.NewLoad();
    if (IsOpening(ab.get())) {
        const auto step = queue.Await(load);
        co_await step;
        // A sync request may have opened the bundle during either wait, so the state is tested
        // after each. In Sync mode nothing is begun here, and FinishOpening does it all.
        if (IsOpening(ab.get()) && step->m_Mode == LoadMode::Async) {
            const int64_t begin = tessel::Clock::Nanoseconds();
            BeginOpening(*ab);
            co_await ab->m_Opening;
            queue.NoteOpening(ab->m_Name, begin, LoadMode::Async);
        }
        if (IsOpening(ab.get())) // else somebody could not wait
            FinishOpening(*ab);
    }
    // Each need has a routine of its own, so this one just waits until none is Opening. A need
    // that failed does not block it; CanBeWhole decides later. The raw pointer holds because the
    // coroutine's parameter owns the record.
    tessel::Until settled([ab = ab.get()] { return std::ranges::none_of(ab->Needs(), IsOpening); });
    co_await std::move(settled);

    std::shared_ptr<LocalLoader::Step> step;
    while (const auto back = FirstToLoad(*ab)) {
        // For three assets an Async step is awaited once and then reused, while Sync steps are
        // awaited three times, one per asset.
        if (!step || step->m_Mode == LoadMode::Sync) { // one that may take its time serves all
            step = queue.Await(load);
            co_await step;
        }
        try {
            if (!back->IsWanted()) {
                // disposed meanwhile
            } else if (step->m_Mode == LoadMode::Sync) {
                LoaderOf(*back).LoadAssetSyn(*ab, *back);
            } else {
                auto loading = LoaderOf(*back).LoadAssetAsync(ab, *back);
                co_await std::move(loading);
            }
        } catch (...) {
            tessel::Log::CurrentException("loading " + back->m_Request->m_Name);
        }
        End(*back);
    }
    ab->EndLoad();
}
