/*
 * Loads a template by name, puts the instance below the loader's object and removes the former
 * instance when the new one arrives. Load compares the name with the wanted one and starts the
 * load; Finish receives the result. While a load is under way m_Wanted runs ahead of m_ShowName,
 * and it falls back to it when that load fails or is given up. The skeleton loader adds its tint
 * and a pending animation through the hooks that Finish and GiveUpLoad call.
 */
#include "src/ui/core/components/template_loaders.h"

#include "engine/data/text.h"
#include "engine/device/application.h"
#include "engine/scene/component_faults.h"
#include "engine/scene/time.h"
#include "src/app/i_game_main.h"
#include "src/base/game_tool.h"
#include "src/base/log/log_wrapper.h"
#include "src/resource/renew.h"
#include "src/resource/settings/resource_config.h"
#include "src/ui/core/models/ui_3d_module.h"

using tessel::SceneObject;

namespace {
template <class... A>
void LogStep(const A&... message)
{
    if (ResourceConfig::s_LoaderLogSwitch)
        LogWrapper::LogInfo(message...);
}
} // namespace

void ATemplateLoader::OnCreate()
{
    // A clone brings along a copy of what its original showed; that copy goes before the clone
    // loads an instance of its own.
    tessel::DestroyNow(m_CopyOfShown.Get());
    if (m_ResReq || m_Load.IsUnderWay())
        return; // scripts have asked before the object is first shown
    // m_Wanted is emptied before the call, since Load would otherwise take the name for one
    // already on its way and return.
    if (const std::string name = std::exchange(m_Wanted, ""); !name.empty())
        Load(name);
    else if (m_AutoLoad)
        Load(m_Name);
}

// What the copy of the shown instance is made of goes with our handle.
void ATemplateLoader::OnCloned(tessel::Component& copy, tessel::CopyMap& copies) const
{
    auto& twin = static_cast<ATemplateLoader&>(copy);
    twin.m_Wanted = m_Wanted;
    // An original that is itself a clone not yet created has no request, just the copy it brought.
    const SceneObject* shown = m_ResReq ? m_ResReq->ObjAs<SceneObject>() : m_CopyOfShown.Get();
    if (const auto found = shown ? copies.find(shown->Id()) : copies.end(); found != copies.end())
        twin.m_CopyOfShown = static_cast<SceneObject*>(found->second);
}

void ATemplateLoader::LoadNow(const std::string& name)
{
    m_asyncLoad = false;
    Load(name);
}

void ATemplateLoader::LoadLater(const std::string& name, Callback onAysncLoad)
{
    m_asyncLoad = true;
    // Stays for later loads too, also those of LoadNow, until another call replaces it; null
    // removes it. When the name is shown already, Load returns early and the callback does not
    // run.
    mOnAysncLoad = std::move(onAysncLoad);
    Load(name);
}

void ATemplateLoader::Load(std::string name)
{
    // The same name is loaded again if its instance is gone or has lost assets and no load is
    // under way.
    const bool hasEnded = !m_Load.IsUnderWay() && m_ResReq &&
                          (!m_ResReq->ObjAs<SceneObject>() || HasLostAssets(m_ResReq)); // an effect ends itself
    if (name == m_Wanted && !hasEnded)
        return LogStep("[res] same " + tessel::Lower(m_Kind) + " ", name);
    LogStep(std::string("[res] _Load") + m_Kind + " ", name);
    GiveUpLoad();
    // Comes after GiveUpLoad, which sets m_Wanted back, and before the start, because Finish
    // copies m_Wanted to m_ShowName.
    m_Wanted = m_Name = name;
    m_Load.Start(name + ".prefab", LoadType::SceneObject, m_asyncLoad,
                 [this](const ResRequestPtr& request, const tessel::Turn& turn) { Finish(request, turn); });
}

void ATemplateLoader::Finish(const ResRequestPtr& request, const tessel::Turn& turn)
{
    const tessel::Ref<SceneObject> object = request ? request->ObjAs<SceneObject>() : nullptr;
    if (!object) {
        m_Wanted = m_ShowName; // what has failed is tried again when it is asked for again
        if (!m_Name.empty())
            WarnOfFault(*this, "nothing to show is loaded from \"" + m_Name + ".prefab\"");
        if (ResourceConfig::s_LoaderLogSwitch)
            LogWrapper::LogError(std::string("[res] OnLoad") + m_Kind + " error", m_Name);
        return;
    }
    m_ShowName = m_Wanted;
    // The new request is in place before the old instance is destroyed, so scripts that run
    // meanwhile find the new state. The instance goes before its request is disposed of.
    if (const ResRequestPtr old = std::exchange(m_ResReq, request)) {
        tessel::DestroyNow(old->ObjAs<SceneObject>());
        old->Dispose();
    }
    tessel::DestroyNow(m_CopyOfShown.Get()); // a clone that waits for its creation may be cloned itself
    // Scripts run in each of these steps: they may ask for another template, or end all this.
    const tessel::Ref<ATemplateLoader> self = this;
    const auto isShown = [&] { return self && m_ResReq == request && object; };
    if (isShown())
        object->GetTransform()->SetParent(GetTransform(), false);
    if (isShown() && UI3DModuleBase::Holds(*GetOwner()))
        GameTool::SetLayer(object.Get(), GetOwner()->GetLayer());
    // Comes after parent and layer, so that the object's scripts wake up where it belongs.
    if (isShown())
        object->SetActive(true);
    if (isShown())
        OnArrived(*object);
    if (turn && mOnAysncLoad)
        mOnAysncLoad(m_Name);
    // The callback may have asked for another template; OnFinished would then use up an animation
    // that is meant for that one.
    if (!turn)
        return;
    OnFinished();
    LogStep(std::string("[res] OnLoad") + m_Kind + " success", m_Name);
}

// With A shown and B on its way, m_Wanted goes back from B to A, so a later request for B starts a
// new load instead of counting as the same.
void ATemplateLoader::GiveUpLoad()
{
    if (!m_Load.IsUnderWay())
        return;
    m_Load.GiveUp();
    m_Wanted = m_ShowName;
    OnGivenUp();
}

// With A shown and B on its way, A goes and B stays wanted; a second call finds nothing shown and
// gives up B. If nothing else is on its way, the configured name is emptied too.
void ATemplateLoader::DestroyCurrent()
{
    if ((tessel::Application::IsPlaying() && GlobalData::bApplicationQuit) || m_Wanted.empty())
        return;
    const ResRequestPtr shown = std::exchange(m_ResReq, nullptr);
    if (!shown || m_Wanted == m_ShowName) { // else the next one stays wanted
        GiveUpLoad();
        m_Wanted = m_Name = "";
    }
    m_ShowName = "";
    if (shown) {
        tessel::DestroyNow(shown->ObjAs<SceneObject>());
        shown->Dispose();
    }
}

void ATemplateLoader::OnDestroy()
{
    // Must come first: with another template on its way, DestroyCurrent would remove what is shown
    // and let that load go on. It also returns at once when the application quits.
    GiveUpLoad();
    DestroyCurrent();
}

void SkeletonLoader::OnStart()
{
    skeletonObject = GetOwner()->Get("SkeletonObject");
}

void SkeletonLoader::OnArrived(SceneObject& shown)
{
    m_Skeleton = shown.GetInChildren<tessel::SkeletonGraphic>(true);
    if (!m_Skeleton)
        m_Skeleton = shown.GetInChildren<tessel::SkeletonMultiGraphic>(true);
    if (m_Skeleton)
        m_Skeleton->Step(tessel::Time::Delta());
    // A tint other than white is built in at once; later changes of the colour are picked up by
    // OnFrame.
    ApplyColor(color != tessel::Color::White());
}

void SkeletonLoader::ApplyColor(bool isAtOnce)
{
    if (skeletonObject || !m_Skeleton)
        return;
    if (auto* multi = CurrentMultiSkeleton())
        multi->SetOwnMaterials(true);
    m_Skeleton->SetTint(color);
    if (isAtOnce) {
        m_Skeleton->Rebuild();
        m_Skeleton->Step(0);
    }
}

std::shared_ptr<tessel::SkeletonState> SkeletonLoader::AnimationState() const
{
    return m_Skeleton ? m_Skeleton->GetState() : nullptr;
}

// While B loads over a shown A, the animation is kept for B and A does not play it. There is room
// for one: a second call before the arrival replaces the first, even on another track.
void SkeletonLoader::SetAnimation(int32_t trackIndex, const std::string& animationName, bool loop)
{
    const auto state = AnimationState();
    if (state && !m_Load.IsUnderWay())
        state->SetAnimation(trackIndex, animationName, loop);
    else
        m_Pending = {trackIndex, animationName, loop};
}

void SkeletonLoader::OnFinished()
{
    const auto state = AnimationState();
    // Taken out whether or not there is a skeleton to play it, so it does not wait for a later
    // template. Track -1 or an empty name means that nothing was asked for.
    const Animation pending = std::exchange(m_Pending, {});
    if (state && pending.m_trackIndex != -1 && !pending.m_animationName.empty())
        state->SetAnimation(pending.m_trackIndex, pending.m_animationName, pending.m_loop);
}

void DescribeTemplateLoaders()
{
    using E = EffectLoader;
    using S = SkeletonLoader;
    tessel::Describe<ATemplateLoader, tessel::Component>("TemplateLoader")
        .Data("m_AutoLoad", &ATemplateLoader::m_AutoLoad)
        .Data("m_asyncLoad", &ATemplateLoader::m_asyncLoad)
        .Data("mOnAysncLoad", &ATemplateLoader::mOnAysncLoad);
    tessel::Describe<E, ATemplateLoader>("EffectLoader")
        .Data("m_EffectName", &E::m_EffectName)
        .Method("LoadEffect", &E::LoadNow)
        .Method("AsyncLoadEffect", &E::LoadLater, tessel::Defaults(nullptr))
        .Method("DestroyCurrentEffect", &E::DestroyCurrent);
    tessel::Describe<S, ATemplateLoader>("SkeletonLoader")
        .Data("m_SkeletonName", &S::m_SkeletonName)
        .Data("color", &S::color)
        .Method("LoadSkeleton", &S::LoadNow)
        .Method("AsyncLoadSkeleton", &S::LoadLater, tessel::Defaults(nullptr))
        .Method("SetAnimation", &S::SetAnimation)
        .Method("DestroyCurrentSkeleton", &S::DestroyCurrent)
        .Property("CurrentSkeleton", &S::CurrentSkeleton)
        .Property("CurrentMultiSkeleton", &S::CurrentMultiSkeleton)
        .Property("AnimationState", &S::AnimationState);
}
