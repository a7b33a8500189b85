/*
 * Loads assets through records and keeps what came, so the same kind and path is not loaded twice
 * from one record. An AssetInfo holds a single asset; an ABInfo holds a bundle, uses of the
 * bundles it depends on, and its loaded assets and atlas sprites. Coroutines leave their operation
 * in the record while it is in flight, where a synchronous load finds it and takes its result
 * instead of starting another. Dispose stops the serving routine, then OnDispose empties the
 * record and reports it to the resource manager.
 */
#include "src/resource/resource_info.h"

#include "engine/assets/builtin_store.h"
#include "engine/assets/bundle.h"
#include "engine/assets/sprite.h"
#include "engine/core/clock.h"
#include "src/resource/loaders/asset_loader_mgr.h"
#include "src/resource/loaders/i_can_load_resource.h"
#include "src/resource/log_step.h"
#include "src/resource/res_request.h"
#include "src/resource/resource_manager.h"

#include <algorithm>
#include <unordered_set>

using tessel::Asset, tessel::AssetKind, tessel::Routine;

void ResourceInfo::Dispose()
{
    // Marked first, so whatever the release leads to already finds the record disposed.
    if (std::exchange(m_Disposed, true))
        return;
    tessel::Component::StopRoutine(m_Load);
    OnDispose();
}

void ResourceInfo::Abandon()
{
    // OnDispose is left out because it calls the manager. When the count reaches zero later,
    // Dispose sees the mark and returns.
    m_Disposed = true;
    tessel::Component::StopRoutine(m_Load);
    m_Backs.clear();
}

std::optional<AssetBack> ResourceInfo::FirstBack()
{
    // Handles that were disposed or armed anew while waiting are removed here. The one returned is
    // a copy and stays in the queue.
    while (!m_Backs.empty() && !m_Backs.front().IsWanted())
        m_Backs.pop_front();
    return m_Backs.empty() ? std::nullopt : std::optional(m_Backs.front());
}

bool AssetInfo::AssetObjIsValid() const
{
    return m_LoadType == LoadType::CueSheetAudio ? !m_AssetObj.IsNone() : bool(m_Asset);
}

void AssetInfo::LoadAsset(AssetKind kind)
{
    if (m_Asset)
        return;
    const std::string path = m_ResourceMgr.GetResourcePath(m_Name);
    m_Asset = m_Request ? m_Request->Result() : tessel::BuiltinStore::Load(kind, path);
    if (!m_Asset)
        LogWrapper::LogWarning("LoadAsset Failed", path);
}

Routine AssetInfo::LoadAssetAsync(AssetKind kind)
{
    const std::string path = m_ResourceMgr.GetResourcePath(m_Name);
    if (ResourceConfig::s_LoaderLogSwitch)
        LogWrapper::LogDebug("[res] AssetInfo LoadAssetAsync Object start" + m_Name);
    m_Request = tessel::BuiltinStore::LoadAsync(kind, path);
    co_await m_Request;
    // Taken out before the test below, so that m_Request does not keep a finished operation,
    // whichever way this ends.
    const auto request = std::exchange(m_Request, nullptr);
    // Other code ran during the wait and may have disposed the record. An asset stored now would
    // stay, as OnDispose does not run twice.
    if (IsDisposed())
        co_return;
    m_Asset = request->Result();
    if (!m_Asset)
        LogWrapper::LogError("[res] AssetInfo LoadAssetAsync Failed", path);
    if (ResourceConfig::s_LoaderLogSwitch)
        LogWrapper::LogDebug("[res] AssetInfo LoadAssetAsync Object end" + m_Name);
}

void AssetInfo::OnDispose()
{
    if (m_LoadType != LoadType::SceneObject && m_LoadType != LoadType::SpriteAtlas)
        tessel::BuiltinStore::Unload(m_Asset.Get());
    m_Asset = nullptr;
    if (IAssetLoader* loader = m_AssetObj.IsNone() ? nullptr : AssetLoaderMgr::GetLoader(m_LoadType)) {
        // Comes before m_AssetObj is cleared, since the loader gets only the record to work from.
        loader->DisposeAsset(*this);
        LogWrapper::LogInfo("Middleware Dispose Audio : " + m_Name);
    }
    m_AssetObj = nullptr;
    m_ResourceMgr.DelAssetInfo(*this);
}

ABInfo::ABInfo(std::string abname, bool isAB, ICanLoadResource& resourceMgr)
    : ResourceInfo(std::move(abname), resourceMgr), m_IsAB(isAB), m_Needs{this}
{
}

ABInfo::~ABInfo() = default;

void ABInfo::SetDepends(const std::vector<std::shared_ptr<ABInfo>>& depends)
{
    // Each dependency must have its own needs set already. If this bundle depends on A and B,
    // which both depend on C, their lists are C, A and C, B, and this one becomes C, A, B, itself.
    std::unordered_set<ABInfo*> seen{this};
    m_Needs.clear();
    for (auto& depend : depends) {
        m_Depends.emplace_back(depend);
        for (ABInfo* needed : depend->m_Needs)
            if (seen.insert(needed).second)
                m_Needs.push_back(needed);
    }
    m_Needs.push_back(this);
}

ABInfo::State ABInfo::GetState() const
{
    return m_State == State::Open && !m_AB ? State::Closed : m_State; // the engine may unload it behind our back
}

void ABInfo::SetOpened(tessel::Bundle* ab)
{
    m_AB = ab;
    m_Opening = nullptr;
    m_State = ab ? State::Open : State::Closed;
}

bool ABInfo::HasAllItNeeds() const
{
    return std::ranges::all_of(m_Needs, [&](const ABInfo* needed) {
        return needed == this || !needed->m_IsAB || needed->GetState() == State::Open;
    });
}

Asset* ABInfo::GetAsset(AssetKind kind, const std::string& path) const
{
    auto found = m_Assets.find({kind, path});
    return found == m_Assets.end() ? nullptr : found->second.Get();
}

namespace {
bool IsOpenFor(const std::string& path, const ABInfo& ab) // a bundle that is closed has its line in the log already
{
    if (!ab.m_IsAB)
        LogWrapper::LogError("[res] ABInfo LoadAsset is null " + path + ": it is a plain file, for the type Txt");
    return ab.GetBundle();
}

// A whole path that the bundle does not know may still name one of its files.
std::string StoredName(const tessel::Bundle& bundle, AssetKind kind, const std::string& path)
{
    // An unknown ui/icon.png becomes icon.png. Without a separator, npos + 1 wraps to 0 and the
    // name stays whole.
    return bundle.Has(kind, path) ? path : path.substr(path.find_last_of("/\\") + 1);
}
} // namespace

Asset* ABInfo::LoadAsset(AssetKind kind, const std::string& path)
{
    if (!IsOpenFor(path, *this))
        return nullptr;
    if (Asset* asset = GetAsset(kind, path))
        return asset;
    const int64_t begin = tessel::Clock::Nanoseconds();
    const Key key{kind, path};
    auto inFlight = m_Requests.find(key);
    // The copied pointer keeps the operation alive should finishing it resume LoadAssetAsync,
    // which erases the entry.
    Asset* asset = inFlight != m_Requests.end() ? std::shared_ptr(inFlight->second)->Result()
                                                : m_AB->Load(kind, StoredName(*m_AB, kind, path));
    Note(key, asset, begin, false);
    return asset;
}

Routine ABInfo::LoadAssetAsync(AssetKind kind, std::string path)
{
    if (!IsOpenFor(path, *this) || GetAsset(kind, path))
        co_return;
    const int64_t begin = tessel::Clock::Nanoseconds();
    const Key key{kind, path};
    auto request = m_AB->LoadAsync(kind, StoredName(*m_AB, kind, path));
    // Kept under the path that was asked for, since LoadAsset looks there, even when the bundle
    // was asked for a shorter name.
    m_Requests[key] = request;
    co_await request;
    m_Requests.erase(key);
    if (!IsDisposed())
        Note(key, request->Result(), begin, true);
}

void ABInfo::Note(const Key& key, Asset* asset, int64_t begin, bool isAsync)
{
    // In milliseconds; for an asynchronous load this includes the frames it waited.
    if (ResourceConfig::s_SpeedStatistics)
        m_ResourceMgr.AddAssetLoadTime(key.second, (tessel::Clock::Nanoseconds() - begin) / 1'000'000, isAsync);
    if (!asset && m_AB && m_AB->Has(key.first, StoredName(*m_AB, key.first, key.second)))
        ResourceManager::Instance()->LocalManifest()->DelDamaged(m_Name); // it is there, and cannot be read
    if (!asset)
        return LogWrapper::LogError(
            (isAsync ? "[res] ABInfo LoadAssetAsync is null " : "[res] ABInfo LoadAsset is null ") + key.second);
    // Only a success is kept, so a path that failed is tried again on the next request.
    m_Assets[key] = asset;
    LogStep(isAsync ? "ABInfo LoadAssetAsync is success " : "ABInfo LoadAsset is success ", key.second);
}

const ABInfo::SpriteMap* ABInfo::GetAtlas(const std::string& path) const
{
    auto found = m_Atlas.find(path);
    return found == m_Atlas.end() ? nullptr : &found->second;
}

const ABInfo::SpriteMap* ABInfo::LoadAtlas(const std::string& path)
{
    if (auto* known = GetAtlas(path))
        return known;
    auto* atlas = dynamic_cast<tessel::SpriteAtlas*>(LoadAsset(AssetKind::Atlas, path));
    if (!atlas)
        return nullptr;
    SpriteMap& sprites = m_Atlas[path];
    for (tessel::Sprite* sprite : atlas->All()) {
        const std::string name = sprite->GetName();
        // Files coin(Clone) under coin. A name without the suffix gives npos, and substr then
        // keeps all of it.
        sprites[name.substr(0, name.rfind("(Clone)"))] = sprite;
    }
    return &sprites;
}

Routine ABInfo::LoadAtlasAsync(std::string path)
{
    if (GetAtlas(path))
        co_return;
    auto loading = LoadAssetAsync(AssetKind::Atlas, path);
    co_await std::move(loading);
    // LoadAtlas now finds the asset in m_Assets and only has to build the sprite map. Without this
    // test it would repeat a load that has just failed.
    if (GetAsset(AssetKind::Atlas, path))
        LoadAtlas(path);
}

void ABInfo::OnDispose()
{
    m_Assets.clear();
    for (auto& [path, sprites] : std::exchange(m_Atlas, {}))
        for (auto& [name, sprite] : sprites)
            tessel::Destroy(sprite.Get());
    if (const auto opening = std::exchange(m_Opening, nullptr); opening && opening->IsDone())
        m_AB = opening->Result(); // our routine ended before it saw it; one that is not done is forgotten
    m_State = State::Dropped;
    // Called while m_AB is still set, so the manager can reach the bundle through GetBundle.
    m_ResourceMgr.DelABInfo(*this);
    m_AB = nullptr;
    // These are bare pointers that m_Depends keeps alive, so they go first.
    m_Needs.clear();
    m_Depends.clear(); // after it: bundles are unloaded before those they need
}
