/*
 * Counts the users of each clip and keeps an entry just as long as its count is above zero. The
 * first request of a name starts the load, and both ways of loading end in Arrive, which stores
 * the clip or settles a failure by m_Kind. Releasing a name during its load removes the entry, and
 * Arrive then lets the late result go.
 */
#include "src/audio/clips/clip_table.h"

#include "engine/assets/data_asset.h"
#include "src/audio/audio_common.h"
#include "src/base/log/log_wrapper.h"

tessel::Routine ClipTable::Request(std::string res)
{
    if (++m_Entries[res].m_Count > 1)
        co_return;
    ResRequestPtr request = LoadAudioAsync(res, LoadType::Audio);
    co_await request;
    Arrive(res, std::move(request));
}

void ClipTable::RequestSync(const std::string& res)
{
    // While an asynchronous load of the name is under way this just adds to the count, and Clip
    // stays null until that load arrives.
    if (++m_Entries[res].m_Count == 1)
        Arrive(res, LoadAudioSync(res, LoadType::Audio));
}

void ClipTable::Arrive(const std::string& res, ResRequestPtr request)
{
    const bool hasFailed = !ClipOf(request);
    if (hasFailed)
        LogFailure(res);
    // Released meanwhile, or released, requested anew and loaded twice.
    if (!IsLoading(res))
        return ReleaseRequest(request);
    Entry& entry = m_Entries[res];
    // IsEntered therefore does not promise a clip: for the in-game kinds Clip may still be null.
    if (!hasFailed || m_Kind == Kind::InnerSound || m_Kind == Kind::InnerVoice) {
        entry.m_State = State::Entered;
        entry.m_Request = std::move(request);
        return;
    }
    // Where references remain, the entry stays Failed, and new requests do not retry the load
    // until the count has dropped to zero.
    entry.m_State = State::Failed;
    ReleaseRequest(request);
    if (m_Kind == Kind::UIVoice)
        Release(res);
}

void ClipTable::LogFailure(const std::string& res) const
{
    switch (m_Kind) {
    case Kind::UISound:
        return LogWrapper::LogError("音效资源 [" + res + "] 加载失败");
    case Kind::UIVoice:
        return LogWrapper::LogError("语音资源 [" + res + "] 加载失败");
    case Kind::InnerSound:
        return LogWrapper::LogError("[Audio] load sound res error, res:" + res);
    case Kind::InnerVoice:
        return LogWrapper::LogError("[Audio] load voice res error, res:" + res);
    }
}

void ClipTable::Release(const std::string& res)
{
    const auto found = m_Entries.find(res);
    if (found != m_Entries.end() && --found->second.m_Count == 0)
        ReleaseRequest(m_Entries.extract(found).mapped().m_Request);
}

void ClipTable::Clear()
{
    // Counts are ignored here. A load still under way finds its name gone when it arrives.
    for (auto& [res, entry] : std::exchange(m_Entries, {}))
        ReleaseRequest(entry.m_Request);
}

bool ClipTable::IsIn(const std::string& res, State state) const
{
    const auto found = m_Entries.find(res);
    return found != m_Entries.end() && found->second.m_State == state;
}

tessel::AudioClip* ClipTable::Clip(const std::string& res) const
{
    const auto found = m_Entries.find(res);
    return found == m_Entries.end() ? nullptr : ClipOf(found->second.m_Request);
}

float ClipTable::Length(const std::string& res, float fallback) const
{
    const tessel::AudioClip* clip = Clip(res);
    return clip ? clip->GetLength() : fallback;
}
