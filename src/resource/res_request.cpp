/*
 * Carries a handle from arming to release. SetAsset or SetABInfo arms it with a use of a record,
 * an AssetBack takes its turn and delivers the object, SetReady answers it, and Dispose or the
 * destructor gives the use back. What has to be released is moved into a Held, so disposal at once
 * and the late release through s_Dropped share their code. DisposeDropped has to run regularly on
 * the main thread, or dropped handles keep their records in use.
 */
#include "src/resource/res_request.h"

#include "engine/core/log.h"
#include "engine/core/type.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/time.h"
#include "src/base/log/invoked.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/resource_manager.h"
#include "src/resource/settings/resource_config.h"

#include <mutex>

namespace {

// Holds the handle weakly, so that profiling does not keep a dropped one alive.
struct Profile {
    std::string m_Name, m_Trace;
    float m_Time;
    std::weak_ptr<ResRequest> m_Request;
};
std::map<int32_t, Profile> s_Profiles; // main thread

} // namespace

ResRequest::ResRequest(std::string name, LoadType loadType, std::shared_ptr<AssetInfo> assetInfo)
{
    SetAsset(std::move(name), loadType, std::move(assetInfo));
}

ResRequest::ResRequest(std::string name, LoadType loadType, std::shared_ptr<ABInfo> abinfo)
{
    SetABInfo(std::move(name), loadType, std::move(abinfo));
}

void ResRequest::Arm(std::string name, LoadType loadType)
{
    // Ends the previous load first. It also resets type and state, so both are set after it.
    Dispose();
    m_Name = std::move(name);
    m_LoadType = loadType;
    m_Obj = nullptr;
    m_State = State::Waiting;
    // s_Depth is above 0 only while a Deliver runs its make, so a handle armed by callbacks in
    // there lies one deeper than the one being delivered.
    m_Depth = s_Depth;
    if (ResourceConfig::s_Profiler) {
        static int32_t s_LastId = 0;
        // Ids start at 1: 0 keeps meaning not profiled, and erasing 0 in Release removes nothing.
        m_ProfileId = ++s_LastId;
        s_Profiles[m_ProfileId] = {m_Name, tessel::Log::WithCaller(BaseUtil::Invoked::Stack()),
                                   float(tessel::Time::SinceStart()), weak_from_this()};
    }
}

void ResRequest::SetAsset(std::string name, LoadType loadType, std::shared_ptr<AssetInfo> assetInfo)
{
    Use<AssetInfo> use(std::move(assetInfo)); // before the old record goes: this one may live only through it
    Arm(std::move(name), loadType);
    m_AssetInfo = std::move(use);
}

void ResRequest::SetABInfo(std::string name, LoadType loadType, std::shared_ptr<ABInfo> abinfo)
{
    Use<ABInfo> use(std::move(abinfo));
    Arm(std::move(name), loadType);
    m_ABInfo = std::move(use);
}

bool ResRequest::IsUpToDate() const
{
    // A handle that is disposed or was never armed has neither record, and so is not up to date.
    return (m_AssetInfo && !m_AssetInfo->IsDisposed()) ||
           (m_ABInfo && !m_ABInfo->IsDisposed() && !m_ABInfo->m_IsReplaced);
}

std::string ResRequest::GetPath() const
{
    auto* manager = ResourceManager::Instance();
    return m_AssetInfo ? manager->GetResourcePath(m_Name) : manager->GetABPath(m_Name);
}

int64_t ResRequest::GetSize() const
{
    return m_AssetInfo ? 0 : ResourceManager::Instance()->GetSize(m_Name);
}

void ResRequest::SetReady()
{
    // Ends the turn, so the AssetBack of this load is no longer wanted and a late delivery cannot
    // replace the object.
    m_Loads.End();
    m_State = State::Ready;
}

void ResRequest::SetLoadType(LoadType loadType)
{
    if (!m_Loads.IsTaken())
        m_LoadType = loadType;
}

void ResRequest::MarkReady(bool ready)
{
    // Changes the state alone; the turn in m_Loads goes on, unlike in SetReady. A disposed handle
    // comes back only by arming.
    if (m_State != State::Disposed)
        m_State = ready ? State::Ready : State::Waiting;
}

// m_Turn is made from m_Request, so m_Request must stay declared before it.
AssetBack::AssetBack(ResRequestPtr request) : m_Request(std::move(request)), m_Turn(m_Request->m_Loads.Take()) {}

bool AssetBack::StillNeedsObj() const
{
    return IsWanted() && m_Request->Obj().IsNone();
}

void AssetBack::Deliver(const std::function<tessel::Value()>& make) const
{
    constexpr int kDeepest = 10;
    // A load started outside a delivery has depth 0, one started by its callbacks depth 1, and so
    // on. Depths 0 to 9 run make; depth 10 is refused, so a template that loads itself ends after
    // ten nested instances.
    if (m_Request->m_Depth == kDeepest)
        return LogWrapper::LogError("[res] the templates that lead to " + m_Request->m_Name +
                                    " load each other without end");
    struct Outer {
        int m_Depth;
        ~Outer() { ResRequest::s_Depth = m_Depth; }
    } const outer{std::exchange(ResRequest::s_Depth, m_Request->m_Depth + 1)};
    tessel::Value object = make();
    // Asked only after make, whose callbacks may have disposed this handle or armed it anew. The
    // instance then has no handle that would end it later, so it ends here.
    if (IsWanted())
        m_Request->m_Obj = std::move(object);
    else
        tessel::Destroy(object.To<tessel::SceneObject*>());
}

void ResRequest::Held::Release()
{
    s_Profiles.erase(m_ProfileId);
    // The instance goes before the uses, so that its assets are still loaded while it is
    // destroyed.
    if (m_LoadType == LoadType::SceneObject)
        tessel::Destroy(m_Obj.To<tessel::SceneObject*>());
    m_AssetInfo = {};
    m_ABInfo = {};
}

ResRequest::Held ResRequest::TakeHeld()
{
    // Moving a Use leaves the count of its record alone, which is why the destructor may do this
    // on any thread.
    Held held{m_LoadType, std::exchange(m_ProfileId, 0), {}, std::move(m_AssetInfo), std::move(m_ABInfo)};
    if (m_LoadType == LoadType::SceneObject)
        held.m_Obj = std::exchange(m_Obj, {});
    return held;
}

void ResRequest::Dispose()
{
    // Marked before anything is released: callbacks of the dying instance that dispose the handle
    // again return here.
    if (std::exchange(m_State, State::Disposed) == State::Disposed)
        return;
    m_Loads.End();
    Held held = TakeHeld();
    // Comes after TakeHeld, which still needs the type. Unknown also keeps the destructor from
    // queueing a handle that has nothing left to release.
    m_LoadType = LoadType::Unknown;
    held.Release();
}

ResRequestPtr ResRequest::Share() const
{
    auto twin = std::make_shared<ResRequest>();
    // The twin takes a use of its own, so either handle may be disposed first. Two handles of one
    // template instance would both destroy it.
    if (m_AssetInfo)
        twin->SetAsset(m_Name, m_LoadType, GetAssetInfo());
    else
        twin->SetABInfo(m_Name, m_LoadType, GetABInfo());
    twin->m_Obj = m_Obj;
    twin->m_State = State::Ready;
    return twin;
}

struct ResRequest::ReleaseStack {
    std::mutex m_Lock; // guards the list
    // Never destroyed: what a script stored somewhere may hold a handle until the very end of the process.
    std::vector<Held>& m_Held = *new std::vector<Held>;
    std::atomic<bool> m_HasSome{false}; // spares an idle frame the lock
};
ResRequest::ReleaseStack ResRequest::s_Dropped;

ResRequest::~ResRequest()
{
    if (!m_AssetInfo && !m_ABInfo && m_LoadType != LoadType::SceneObject)
        return;
    std::lock_guard lock(s_Dropped.m_Lock);
    s_Dropped.m_Held.push_back(TakeHeld());
    s_Dropped.m_HasSome = true;
}

void ResRequest::DisposeDropped()
{
    while (s_Dropped.m_HasSome) {
        std::unique_lock lock(s_Dropped.m_Lock);
        // Entries are removed only here, so once m_HasSome was seen true the list cannot be empty.
        Held held = std::move(s_Dropped.m_Held.back());
        s_Dropped.m_Held.pop_back();
        s_Dropped.m_HasSome = !s_Dropped.m_Held.empty();
        // Unlocked before Release, which may drop further handles: their destructors take the same
        // lock. What they add is released by this same loop.
        lock.unlock();
        held.Release();
    }
}

std::map<int32_t, std::string> ResRequest::GetResRequests()
{
    std::map<int32_t, std::string> names;
    for (auto& [id, profile] : s_Profiles)
        names[id] = profile.m_Name;
    return names;
}

std::optional<std::string> ResRequest::GetTrace(const std::string& name, int32_t guid)
{
    // The guid is a key from GetResRequests; if the name does not belong to it, the answer is
    // nullopt.
    auto found = s_Profiles.find(guid);
    return found != s_Profiles.end() && found->second.m_Name == name ? std::optional(found->second.m_Trace)
                                                                     : std::nullopt;
}

float ResRequest::GetTime(const std::string& name)
{
    float latest = 0;
    for (auto& [id, profile] : s_Profiles)
        if (profile.m_Name == name)
            latest = std::max(latest, profile.m_Time);
    return latest;
}

void ResRequest::DisposeAll()
{
    // Walks a copy, because Dispose erases the entry from s_Profiles. Handles that are already
    // gone fail to lock and are passed over.
    for (auto& [id, profile] : std::map(s_Profiles))
        if (auto request = profile.m_Request.lock())
            request->Dispose();
}

void DescribeResRequest()
{
    auto type = tessel::Describe<LoadType>("LoadType");
    constexpr const char* names[] = {"SceneObject", "EngineObject", "Sprite",   "SpriteAtlas",   "Text",   "Audio",
                                     "Txt",         "Lua",          "LuaBytes", "Mat",           "CSV",    "Texture",
                                     "Config",      "VideoClip",    "Asset",    "CueSheetAudio", "Unknown"};
    // Names and values are matched by position, so a new LoadType needs its name at the same
    // index.
    for (int value = 0; value <= int(LoadType::Unknown); ++value)
        type.Constant(names[value], value);

    tessel::Describe<AssetInfo>("AssetInfo");
    tessel::Describe<ABInfo>("ABInfo");
    tessel::Describe<ResRequest>("ResRequest")
        .New<>()
        .New<std::string>()
        .New<std::string, LoadType, std::shared_ptr<AssetInfo>>()
        .New<std::string, LoadType, std::shared_ptr<ABInfo>>()
        .Data("m_Name", &ResRequest::m_Name)
        .Property("m_LoadType", &ResRequest::GetLoadType, &ResRequest::SetLoadType)
        .Property("m_Ready", &ResRequest::GetReady, &ResRequest::MarkReady)
        .Data("m_RemoteInfo", &ResRequest::m_RemoteInfo)
        .Property("m_AssetInfo", &ResRequest::GetAssetInfo, &ResRequest::UseAssetInfo)
        .Property("m_ABInfo", &ResRequest::GetABInfo, &ResRequest::UseABInfo)
        .Property("Obj", &ResRequest::Obj, &ResRequest::SetObj)
        .Method("Ready", &ResRequest::Ready)
        .Property("keepWaiting", &ResRequest::keepWaiting)
        .Method("SetAsset", &ResRequest::SetAsset)
        .Method("SetABInfo", &ResRequest::SetABInfo)
        .Method("CheckNotNull", &ResRequest::CheckNotNull)
        .Method("GetPath", &ResRequest::GetPath)
        .Method("GetSize", &ResRequest::GetSize)
        .Method("Dispose", &ResRequest::Dispose)
        .Static("GetTrace", &ResRequest::GetTrace)
        .Static("GetTime", &ResRequest::GetTime);
}
