/*
 * Hands out turns to waiting loads, at most two a frame. Await registers a step under its load's
 * number, and Update later sets the mode on a chosen step, which ends that load's wait.
 */
#include "src/resource/local_loader.h"

#include "engine/core/clock.h"
#include "src/resource/settings/resource_config.h"

std::shared_ptr<LocalLoader::Step> LocalLoader::Await(uint32_t load)
{
    auto step = std::make_shared<Step>();
    // The map holds only a weak pointer, so the caller must keep the step. A load has one place
    // here: a second Await under the same number displaces the first step.
    m_Waiting[load] = step;
    return step;
}

void LocalLoader::Update()
{
    m_Loadn = 0;
    std::erase_if(m_Waiting, [](auto& entry) { return entry.second.expired(); });
    if (m_SyncLoadNum > 0)
        GiveTurn(LoadMode::Sync);
    // Counted after the sync turn: with m_SyncLoadNum 3 and 5 waiting, one goes at once and the 4
    // left allow an async turn; with 3 waiting, only the sync one goes.
    if (m_Waiting.size() > m_SyncLoadNum)
        GiveTurn(LoadMode::Async);
}

void LocalLoader::GiveTurn(LoadMode mode)
{
    if (m_Waiting.empty())
        return;
    // Flipped only when a turn is really given, and shared by both modes. It starts false, so the
    // newest load goes first.
    const bool isOldest = std::exchange(m_IsOldestNext, !m_IsOldestNext);
    const auto next = isOldest ? m_Waiting.begin() : std::prev(m_Waiting.end());
    // Relies on Update having just removed the expired entries; otherwise lock() could give null.
    next->second.lock()->m_Mode = mode;
    m_Waiting.erase(next);
}

void LocalLoader::NoteOpening(const std::string& abname, int64_t begin, LoadMode mode)
{
    if (ResourceConfig::s_SpeedStatistics)
        (mode == LoadMode::Sync ? m_ABLoadTimes : m_ABAsyncLoadTimes)[abname].push_back(
            (tessel::Clock::Nanoseconds() - begin) / 1'000'000);
}
