/*
 * Opens a scene if the request for it is still the newest one wanted. OnAsked queues each request,
 * and Open compares its scene with the end of that queue and loads it on the spot. The engine's
 * loaded event then leads to OnOpened, which clears the requests this opening has settled. The
 * sync and async paths all end in Open and differ only in how the time is labelled.
 */
#include "src/resource/loaders/scene_loader.h"

#include "engine/core/clock.h"
#include "engine/data/text.h"
#include "engine/scene/scenes.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/loaders/i_can_load_resource.h"
#include "src/resource/settings/resource_config.h"

#include <algorithm>

using tessel::Routine, tessel::Scenes;

namespace {

// "levels/battle_01.tessel" → "battle_01"
std::string SceneName(const std::string& resource)
{
    const std::string file = resource.substr(resource.find_last_of("/\\") + 1);
    return file.substr(0, file.rfind('.'));
}

void NoteTime(const std::string& name, int64_t begin, bool isAsync, ICanLoadResource& resourceMgr)
{
    if (!ResourceConfig::s_SpeedStatistics)
        return;
    const int64_t milliseconds = (tessel::Clock::Nanoseconds() - begin) / 1'000'000;
    LogWrapper::LogProf([&] {
        return tessel::Format(isAsync ? "LoadSceneAsync {0} {1}s" : "LoadScene {0} {1}s", name,
                              double(milliseconds) / 1000);
    });
    resourceMgr.AddAssetLoadTime(name, milliseconds, isAsync);
}

} // namespace

SceneLoader::SceneLoader()
{
    // Run after such a script, OnOpened would also erase the request the script had just made, if
    // it was for the same scene.
    Scenes::s_OnLoaded.AddFront({this, &SceneLoader::OnOpened}); // before a script that asks for the next one there
}

SceneLoader::~SceneLoader()
{
    Scenes::s_OnLoaded.Remove({this, &SceneLoader::OnOpened});
}

void SceneLoader::OnAsked(const AssetBack& back)
{
    m_Asked.push_back({SceneName(back.m_Request->m_Name), back.m_Turn});
}

void SceneLoader::OnOpened(const std::string& scene, bool isAdded)
{
    // With A, B, A asked for, the search from the back finds the second A, so its opening removes
    // all three and the handles still to come open nothing. A scene nobody asked for leaves last
    // at rend(), whose base() is begin(), so nothing is erased.
    const auto last = std::ranges::find(m_Asked.rbegin(), m_Asked.rend(), scene, &Asked::m_Scene);
    // A scene added beside the others settles no request, so the queue stays as it is.
    if (!isAdded)
        m_Asked.erase(m_Asked.begin(), last.base());
}

bool SceneLoader::IsLastAskedFor(const std::string& scene)
{
    // A request whose turn is gone must not hold back an older one: with A and then B asked for
    // and B given up, A counts as the last again.
    std::erase_if(m_Asked, [](const Asked& asked) { return !asked.m_Turn; });
    return !m_Asked.empty() && m_Asked.back().m_Scene == scene;
}

void SceneLoader::Open(const std::string& name, bool isAsync, ICanLoadResource& resourceMgr)
{
    if (!IsLastAskedFor(SceneName(name)))
        return;
    const int64_t begin = tessel::Clock::Nanoseconds();
    Scenes::Load(SceneName(name));
    Scenes::RunLoads(); // now: a moment later another one may be asked for, or its bundle closed
    NoteTime(name, begin, isAsync, resourceMgr);
}

Routine SceneLoader::LoadAssetAsync(std::shared_ptr<AssetInfo> asset)
{
    Open(asset->m_Name, true, asset->m_ResourceMgr);
    co_return;
}

Routine SceneLoader::LoadAssetAsync(std::shared_ptr<ABInfo> ab, AssetBack back)
{
    Open(back.m_Request->m_Name, true, ab->m_ResourceMgr);
    co_return;
}
