#include "src/resource/local_loader.h"

#include "engine/core/clock.h"
#include "src/resource/settings/resource_config.h"

std::shared_ptr<LocalLoader::Step> LocalLoader::Join(Steps& steps)
{
    auto step = std::make_shared<Step>();
    steps.push_back(step);
    return step;
}

std::shared_ptr<LocalLoader::Step> LocalLoader::AwaitFile()
{
    return Join(m_Files);
}
std::shared_ptr<LocalLoader::Step> LocalLoader::AwaitAssets()
{
    return Join(m_Assets);
}

void LocalLoader::Update()
{
    m_Loadn = 0;
    for (Steps* steps : {&m_Files, &m_Assets})
        std::erase_if(*steps, [](auto& step) { return step.expired(); });
    if (m_SyncLoadNum > 0)
        GiveTurn(LoadMode::Sync);
    if (m_Files.size() + m_Assets.size() > m_SyncLoadNum)
        GiveTurn(LoadMode::Async);
}

void LocalLoader::GiveTurn(LoadMode mode)
{
    std::shared_ptr<Step> next;
    if (!m_Files.empty()) {
        next = m_Files.back().lock();
        m_Files.pop_back();
    } else if (!m_Assets.empty()) {
        next = m_Assets.front().lock();
        m_Assets.pop_front();
    }
    if (next)
        next->m_Mode = mode;
}

void LocalLoader::NoteOpening(const std::string& abname, int64_t begin, LoadMode mode)
{
    if (ResourceConfig::s_SpeedStatistics)
        (mode == LoadMode::Sync ? m_ABLoadTimes : m_ABAsyncLoadTimes)[abname].push_back(
            (tessel::Clock::Nanoseconds() - begin) / 1'000'000);
}
