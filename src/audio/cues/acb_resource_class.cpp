/*
 * Tells the state of a cue sheet by the maps its name is in: a held sheet has a request in
 * m_Name2AcbRes and a count, a pooled one just a request in m_Name2AutoReleaseAcbRes, and a name
 * with only a count is still loading. The last release moves a held sheet to the pool, where
 * LateUpkeep disposes of it once it is old and unused. Releases during a load change just the
 * count, which LoadAcbAsync reads when the sheet arrives.
 */
#include "src/audio/cues/acb_resource_class.h"

#include "engine/audio/cue_sheet.h"
#include "engine/scene/time.h"
#include "src/audio/cues/cue_sheet_audio_loader.h"
#include "src/audio/middleware_audio_manager.h"
#include "src/base/log/log_wrapper.h"

using tessel::Routine;

const char* NameOf(ResState state)
{
    constexpr const char* names[] = {"Invalid",      "Valid",        "AutoRelease",
                                     "AsyncLoading", "AsyncRelease", "AsyncForceRelease"};
    // The enum starts at -1, so AsyncLoading, which is 2, is the fourth name.
    return names[static_cast<int>(state) + 1];
}

ResState AcbResourceClass::GetResourceState(const std::string& acb) const
{
    // Must come before the look at the counts: a held sheet has a count too and would pass for one
    // still loading.
    if (m_Name2AcbRes.contains(acb))
        return ResState::Valid;
    if (m_Name2AutoReleaseAcbRes.contains(acb))
        return ResState::AutoRelease;
    const auto count = m_Name2Ref.find(acb);
    if (count == m_Name2Ref.end())
        return ResState::Invalid;
    if (count->second >= 1)
        return ResState::AsyncLoading;
    return count->second == C_FORCERELEASETAG ? ResState::AsyncForceRelease : ResState::AsyncRelease;
}

ResRequestPtr AcbResourceClass::GetResRequest(const std::string& acb) const
{
    for (auto* requests : {&m_Name2AcbRes, &m_Name2AutoReleaseAcbRes})
        if (const auto found = requests->find(acb); found != requests->end())
            return found->second;
    return nullptr;
}

int32_t AcbResourceClass::GetRetainCount(const std::string& acb) const
{
    const auto count = m_Name2Ref.find(acb);
    return count == m_Name2Ref.end() ? 0 : count->second;
}

int32_t AcbResourceClass::SyncLoadAcb(const std::string& acb, bool bAutoRelease)
{
    if (acb.empty()) {
        LogWrapper::LogError("SyncLoadAcb acb资源名错误");
        return -1;
    }
    switch (GetResourceState(acb)) {
    case ResState::Invalid:
        return LoadAcbSync(acb, bAutoRelease);
    case ResState::Valid:
        // With bAutoRelease a held sheet stays held and no reference is added.
        if (!bAutoRelease)
            ++m_Name2Ref[acb];
        return 0;
    case ResState::AutoRelease:
        return bAutoRelease ? 0 : StopAutoRelease(acb);
    default:
        LogWrapper::LogError("SyncLoadAcb acb资源[" + acb + "]正在异步加载中");
        return -1;
    }
}

int32_t AcbResourceClass::LoadAcbSync(const std::string& acb, bool bAutoRelease)
{
    ResRequestPtr request = LoadAudioSync(acb, LoadType::CueSheetAudio);
    if (!SheetOf(request)) {
        LogWrapper::LogError("acb资源[" + acb + "]加载失败");
        ReleaseRequest(request);
        return -1;
    }
    request->m_nCustomParam = GetAudioManagerSecTick();
    if (bAutoRelease)
        m_Name2AutoReleaseAcbRes[acb] = std::move(request);
    else
        AddResource(acb, std::move(request));
    return 0;
}

Routine AcbResourceClass::AsyncLoadAcb(std::string acb, bool bAutoRelease)
{
    if (acb.empty()) {
        LogWrapper::LogError("AsyncLoadAcb acb资源名错误");
        co_return;
    }
    const ResState state = GetResourceState(acb);
    if (state == ResState::AutoRelease) {
        if (!bAutoRelease)
            StopAutoRelease(acb);
        co_return;
    }
    // A new name gets a count of 0 here, which marks it as loading before the load begins. The C++
    // reference must not be used after a wait, as the entry may be erased by then.
    int32_t& count = m_Name2Ref[acb];
    // A new request calls off the forced release. Counting on from -9999 would give -9998, and the
    // sheet would be pooled in spite of its reference.
    if (state == ResState::AsyncForceRelease)
        count = 0;
    if (!bAutoRelease)
        ++count;
    // Just the first request loads. The others wait in the loop below, which also ends when the
    // load fails, as the count is then erased.
    if (state == ResState::Invalid)
        co_await LoadAcbAsync(acb);
    while (IsLoading(acb)) // by an earlier request
        co_await tessel::NextFrame{};
}

Routine AcbResourceClass::LoadAcbAsync(std::string acb)
{
    ResRequestPtr request = LoadAudioAsync(acb, LoadType::CueSheetAudio);
    LogWrapper::LogInfo("LoadAcbAsync begin acb:" + acb);
    co_await request;
    LogWrapper::LogInfo("LoadAcbAsync end acb:" + acb);

    // Read after the wait, since requests and releases may have changed it: 2 means held, 0
    // pooled, and the tag disposed of.
    const int32_t count = GetRetainCount(acb);
    const bool isLoaded = SheetOf(request) != nullptr;
    if (!isLoaded)
        LogWrapper::LogError("acb资源[" + acb + "]加载失败");
    if (!isLoaded || count < 1)
        m_Name2Ref.erase(acb);
    if (!isLoaded || count == C_FORCERELEASETAG) {
        ReleaseRequest(request);
        co_return;
    }
    request->m_nCustomParam = GetAudioManagerSecTick();
    (count < 1 ? m_Name2AutoReleaseAcbRes : m_Name2AcbRes)[acb] = std::move(request);
}

void AcbResourceClass::AddResource(const std::string& acb, ResRequestPtr request)
{
    ++m_Name2Ref[acb];
    m_Name2AcbRes[acb] = std::move(request);
}

int32_t AcbResourceClass::StopAutoRelease(const std::string& acb)
{
    auto pooled = m_Name2AutoReleaseAcbRes.extract(acb);
    if (!pooled) {
        LogWrapper::LogError("StopAutoRelease acb:" + acb + " not in autorelease pool");
        return -1;
    }
    AddResource(acb, std::move(pooled.mapped()));
    return 0;
}

void AcbResourceClass::ReleaseAcb(const std::string& acb, bool bForceRelease)
{
    const ResState state = GetResourceState(acb);
    // A sheet on its way cannot be disposed of yet, so the tag leaves that to LoadAcbAsync.
    if (bForceRelease && IsLoading(acb))
        m_Name2Ref[acb] = C_FORCERELEASETAG;
    else if (bForceRelease)
        DisposeAcb(acb);
    else if (state == ResState::Valid || state == ResState::AsyncLoading)
        ReleaseRetainCount(acb);
}

void AcbResourceClass::ReleaseRetainCount(const std::string& acb)
{
    const auto count = m_Name2Ref.find(acb);
    if (count == m_Name2Ref.end())
        return LogWrapper::LogError("ReleaseRetainCount resource not load name:" + acb);
    if (--count->second > 0)
        return;
    // Without a sheet to move, the count stays at 0 and sends the sheet to the pool when it
    // arrives. A moved one keeps its load stamp, so it may be due at the next check.
    if (auto held = m_Name2AcbRes.extract(acb)) {
        m_Name2Ref.erase(count);
        m_Name2AutoReleaseAcbRes.insert(std::move(held));
    }
}

void AcbResourceClass::DisposeAcb(const std::string& acb)
{
    auto pooled = m_Name2AutoReleaseAcbRes.extract(acb), held = m_Name2AcbRes.extract(acb);
    m_Name2Ref.erase(acb);
    if (pooled && held)
        LogWrapper::LogError("acb 资源同时被自动释放池和非自动释放池加载！ acb:" + acb);
    if (pooled)
        pooled.mapped()->Dispose();
    if (held)
        held.mapped()->Dispose();
}

void AcbResourceClass::ClearAllAcbResource()
{
    for (auto& [acb, request] : std::exchange(m_Name2AutoReleaseAcbRes, {}))
        request->Dispose();
    for (auto& [acb, request] : std::exchange(m_Name2AcbRes, {})) {
        m_Name2Ref.erase(acb);
        request->Dispose();
    }
    // The names left here are those still loading, as the held ones were erased above.
    for (auto& [acb, count] : m_Name2Ref)
        count = C_FORCERELEASETAG;
}

void AcbResourceClass::LateUpkeep()
{
    // The clock stands still while the pool is empty.
    if (m_nCheckDeltaTime == kNever || m_Name2AutoReleaseAcbRes.empty())
        return;
    m_fDeltaTime += tessel::Time::Delta();
    if (m_fDeltaTime >= static_cast<float>(m_nCheckDeltaTime)) {
        CheckAndReleaseRes();
        m_fDeltaTime = 0;
    }
}

void AcbResourceClass::CheckAndReleaseRes()
{
    const int32_t tick = GetAudioManagerSecTick();
    // Collected first because DisposeAcb erases from the map that is walked here.
    std::vector<std::string> due;
    for (auto& [acb, request] : m_Name2AutoReleaseAcbRes) {
        const int32_t stamp = request->m_nCustomParam;
        // With a dispose time of 60, a sheet stamped 100 is due from tick 160 on, but not while it
        // is in use.
        if ((stamp == -1 || tick - stamp >= m_nAcbCanDisposeTime) &&
            request->Obj().To<std::shared_ptr<tessel::CueSheet>>()->IsUnused()) // as it is: SheetOf would load it again
            due.push_back(acb);
    }
    for (const std::string& acb : due) {
        LogWrapper::LogInfo("自动释放acb资源[" + acb + "]");
        DisposeAcb(acb);
    }
}

int32_t AcbResourceClass::GetAudioManagerSecTick()
{
    const auto* manager = MiddlewareAudioManager::Instance();
    return manager ? manager->UpdateSecTick() : 0;
}
