/*
 * Turns loaded templates into inactive copies, one per handle, and spreads the copying of queued
 * loads over frames. The shared counter m_Loadn in LocalLoader is what the loads compete for: a
 * queued load waits while it has reached the limit, then adds itself and makes its copy. Loads
 * served from memory add to the counter without waiting, so they leave less room for the queue.
 */
#include "src/resource/loaders/game_object_loader.h"

#include "engine/core/clock.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/local_loader.h"
#include "src/resource/settings/resource_config.h"

using tessel::Asset, tessel::NextFrame, tessel::Routine, tessel::Value;

namespace {
// With a limit of 3 and five copies due together, three are made in one frame and the other two
// have to wait.
bool IsBudgetSpent()
{
    return LocalLoader::Instance()->m_Loadn >= ResourceConfig::s_FrameInstantiateNum;
}

void LogDebugStep(const char* what, const std::string& name)
{
    if (ResourceConfig::s_LoaderLogSwitch)
        LogWrapper::LogDebug(what + name);
}
} // namespace

GameObjectLoader::GameObjectLoader() : AssetLoader(LoadType::SceneObject, tessel::AssetKind::Template)
{
    // If there is no such object, copies simply stay where Clone has put them.
    if (auto* object = tessel::Scenes::Find("Hidden"))
        hidden = object->GetTransform();
}

Value GameObjectLoader::GetObj(Asset* asset)
{
    auto* made = dynamic_cast<tessel::Template*>(asset);
    if (!made || !made->Root())
        return nullptr;
    const std::string name = made->Root()->GetName();
    const int64_t begin = tessel::Clock::Nanoseconds();
    const tessel::Ref<tessel::SceneObject> copy = tessel::Clone(*made->Root());
    // Whole milliseconds: a copy that took 2,900,000 nanoseconds is noted as 2.
    if (ResourceConfig::s_SpeedStatistics)
        m_LoadTimes[name].push_back((tessel::Clock::Nanoseconds() - begin) / 1'000'000);
    if (copy) // its own callbacks may end it, in either step
        copy->SetActive(false);
    if (!copy)
        return nullptr;
    if (hidden)
        copy->GetTransform()->SetParent(hidden.Get(), false);
    // Gives the copy its template's name, whatever Clone has called it.
    copy->SetName(name);
    return copy;
}

Routine GameObjectLoader::LoadAssetAsync(std::shared_ptr<AssetInfo> asset)
{
    // A loose template waits before its file is loaded, because its copies are made later, by
    // GetAsset.
    while (IsBudgetSpent())
        co_await NextFrame{};
    LogDebugStep("[res] GameObjectLoader LoadAssetAsync start ", asset->m_Name);
    auto loading = asset->LoadAssetAsync(m_Kind);
    co_await std::move(loading);
    LogDebugStep("[res] GameObjectLoader LoadAssetAsync end ", asset->m_Name);
}

bool GameObjectLoader::LoadMem(ABInfo& ab, const AssetBack& back)
{
    const bool isThere = AssetLoader::LoadMem(ab, back);
    LocalLoader::Instance()->m_Loadn += isThere;
    return isThere;
}

void GameObjectLoader::LoadAssetSyn(ABInfo& ab, const AssetBack& back)
{
    AssetLoader::LoadAssetSyn(ab, back);
    if (back.StillNeedsObj())
        LogWrapper::LogWarning("Loss Asset", back.m_Request->m_Name);
}

Routine GameObjectLoader::LoadAssetAsync(std::shared_ptr<ABInfo> ab, AssetBack back)
{
    const std::string name = back.m_Request->m_Name;
    auto loading = ab->LoadAssetAsync(m_Kind, name);
    co_await std::move(loading);
    // Asked again after every frame, so that a handle dropped while it waits neither uses up the
    // budget nor gets a copy.
    while (back.IsWanted() && IsBudgetSpent())
        co_await NextFrame{};
    if (!back.IsWanted())
        co_return;
    // Taken before the copy is made, and kept even if that fails.
    ++LocalLoader::Instance()->m_Loadn;
    back.Deliver([&] { return GetObj(ab->GetAsset(m_Kind, name)); });
    if (back.StillNeedsObj())
        LogWrapper::LogError("[res] GameObjectLoader LoadAssetAsync GetAsset2 error " + name);
    else
        LogDebugStep("[res ] GameObjectLoader LoadAssetAsync GetAsset2 success ", name);
}
