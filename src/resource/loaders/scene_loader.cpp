#include "src/resource/loaders/scene_loader.h"

#include "engine/core/clock.h"
#include "engine/data/text.h"
#include "engine/scene/scenes.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/loaders/i_can_load_resource.h"
#include "src/resource/settings/resource_config.h"

using tessel::Routine;

namespace {

// "levels/battle_01.tessel" → "battle_01"
std::string SceneName(const std::string& resource)
{
    const std::string file = resource.substr(resource.find_last_of("/\\") + 1);
    return file.substr(0, file.rfind('.'));
}

void NoteTime(const char* pattern, const std::string& name, int64_t begin, bool isAsync, ICanLoadResource& resourceMgr)
{
    if (!ResourceConfig::s_SpeedStatistics)
        return;
    const int64_t milliseconds = (tessel::Clock::Nanoseconds() - begin) / 1'000'000;
    LogWrapper::LogProf([&] { return tessel::Format(pattern, name, double(milliseconds) / 1000); });
    resourceMgr.AddAssetLoadTime(name, milliseconds, isAsync);
}

} // namespace

void SceneLoader::Load(const std::string& name, ICanLoadResource& resourceMgr)
{
    const int64_t begin = tessel::Clock::Nanoseconds();
    tessel::Scenes::Load(SceneName(name));
    tessel::Scenes::RunLoads(); // now: its handle is ready, and whoever disposes that closes the bundle
    NoteTime("LoadScene {0} {1}s", name, begin, false, resourceMgr);
}

Routine SceneLoader::LoadAsync(std::string name, ICanLoadResource* resourceMgr)
{
    const int64_t begin = tessel::Clock::Nanoseconds();
    auto loading = tessel::Scenes::LoadAsync(SceneName(name));
    co_await loading;
    NoteTime("LoadSceneAsync {0} {1}s", name, begin, true, *resourceMgr);
}

Routine SceneLoader::LoadAssetAsync(std::shared_ptr<AssetInfo> asset)
{
    return LoadAsync(asset->m_Name, &asset->m_ResourceMgr);
}

Routine SceneLoader::LoadAssetAsync(std::shared_ptr<ABInfo> ab, AssetBack back)
{
    return LoadAsync(back.m_Request->m_Name, &ab->m_ResourceMgr);
}
