/*
 * Brings sprite atlases when the engine asks for them by tag. Both components listen to the same
 * event from OnCreate to OnDestroy, and start a routine for each request that waits for the load,
 * calls the taker and disposes of the handle. If both are in the scene, both answer.
 */
#include "src/resource/components/sprite_atlas_binding.h"

#include "engine/core/type.h"
#include "engine/scene/time.h"
#include "src/resource/resource_manager.h"

using tessel::SpriteAtlas;

namespace {
ResRequestPtr Request(const std::string& tag) // none when there is no such atlas
{
    ResourceManager* manager = ResourceManager::Instance();
    // The tag "icons" loads "icons.spriteatlas". Without a manager the result is none as well.
    return manager ? manager->AsyncLoadAsset(tag + ".spriteatlas", LoadType::SpriteAtlas) : nullptr;
}
} // namespace

void SpriteAtlasLateBindingManager::OnCreate()
{
    LogWrapper::LogDebug("[SpriteAtlas] SpriteAtlasLateBindingManager Awake ");
    // A later component takes the place of an earlier one. OnDestroy needn't reset this, since the
    // reference gives null once its component is destroyed.
    m_Instance = this;
    SpriteAtlas::s_OnNeeded.Add({this, &SpriteAtlasLateBindingManager::OnAtlasRequested});
}

void SpriteAtlasLateBindingManager::OnDestroy()
{
    // Must name the same object and method as Add did, for that pair is what identifies the
    // listener.
    SpriteAtlas::s_OnNeeded.Remove({this, &SpriteAtlasLateBindingManager::OnAtlasRequested});
}

void SpriteAtlasLateBindingManager::OnAtlasRequested(const std::string& tag, const SpriteAtlas::Taker& action)
{
    if (EnableDebugLog)
        LogWrapper::LogDebug("[SpriteAtlas] Tessel OnAtlasRequested ", tag, ",frame:", tessel::Time::Frame());
    StartRoutine(Load(tag, action));
}

// Both parameters are taken by value: the routine goes on after the event has returned, when
// references to its arguments could dangle.
tessel::Routine SpriteAtlasLateBindingManager::Load(std::string tag, SpriteAtlas::Taker action)
{
    const ResRequestPtr request = Request(tag);
    if (!request)
        co_return;
    co_await request;
    auto* atlas = request->ObjAs<SpriteAtlas>();
    // Stands before the test, so that a load that gave no atlas is disposed of too.
    request->Dispose(); // what uses the sprites holds the atlas
    if (!atlas)
        co_return;
    if (EnableDebugLog)
        LogWrapper::LogDebug("[SpriteAtlas] Tessel 延迟加载 SpriteAtlas Finish, ", atlas->GetName(), // loaded late
                             ", frame:", tessel::Time::Frame());
    action(atlas);
}

void LoadSpriteAtlas::OnCreate()
{
    SpriteAtlas::s_OnNeeded.Add({this, &LoadSpriteAtlas::OnAtlasRequest});
}
void LoadSpriteAtlas::OnDestroy()
{
    SpriteAtlas::s_OnNeeded.Remove({this, &LoadSpriteAtlas::OnAtlasRequest});
}

void LoadSpriteAtlas::OnAtlasRequest(const std::string& tag, const SpriteAtlas::Taker& action)
{
    StartRoutine(Load(tag, action));
}

tessel::Routine LoadSpriteAtlas::Load(std::string tag, SpriteAtlas::Taker action)
{
    const ResRequestPtr request = Request(tag);
    co_await request;
    // Unlike the manager's routine, this one keeps the handle until the taker has returned.
    action(request ? request->ObjAs<SpriteAtlas>() : nullptr);
    if (request)
        request->Dispose();
}

void DescribeSpriteAtlasBinding()
{
    tessel::Describe<SpriteAtlasLateBindingManager, tessel::Component>("SpriteAtlasLateBindingManager")
        .Data("EnableDebugLog", &SpriteAtlasLateBindingManager::EnableDebugLog);
    tessel::Describe<LoadSpriteAtlas, tessel::Component>("LoadSpriteAtlas");
}
